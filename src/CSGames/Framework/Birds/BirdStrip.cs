using com.quorble.BGT.structs;

namespace CSGames;

/// <summary>
/// A score as figures that scroll past a cursor. Its own place is the cursor's on the lowest line. Only what is in sight exists; the
/// pieces come from the pools and go back there.
/// </summary>
public sealed class BirdStrip : Component
{
    /// <summary>Canvas units from the cursor: how far one sees, and where the first figure enters.</summary>
    const float Behind = 520, Ahead = 960, Entrance = 720;

    [TemplateField] SceneObject contentNode, beatContentNode, measureContentNode;

    [NotCopied] public readonly BGBeatNode ddBeatNode = new();
    readonly BGMeasureNode ddMeasureNode = new();
    readonly Dictionary<int, SceneObject> beatNodes = [], measureNodes = [];
    TrackRender track;
    BirdStaff staff;
    Predicate<int> isShown;
    /// <summary>By measure: the room that the changes of clef up to there have taken.</summary>
    float[] shifts = [];
    float[] beatPlaces = [], measurePlaces = [];
    (int First, int Last) beatRun, measureRun;
    MeasureRender shown;

    /// <summary>How far the score has passed the cursor.</summary>
    [NotCopied] public float Scroll { get; private set; }
    /// <summary>The beat that was reached last; the first one before that.</summary>
    public int curBeatIndex => RowSearch.IndexAt(beatPlaces, Scroll);

    public float PlaceOf(int beat) => beatPlaces[beat];
    public SceneObject NodeOf(int beat) => beatNodes.GetValueOrDefault(beat);

    /// <param name="shows">Whether a beat gets its figure.</param>
    public void spreadMusicScore(TrackRender score, BirdStaff lines, Predicate<int> shows)
    {
        (track, staff, isShown) = (score, lines, shows);
        MeasureRender[] measures = track.measureRenderArr;
        shifts = new float[measures.Length];
        for (int i = 1; i < shifts.Length; i++)
            shifts[i] = shifts[i - 1] + (BGMeasureNode.ChangesClef(measures, i) ? BGMeasureNode.ClefRoom : 0);
        beatPlaces = [.. track.beatRenderArr.Select(beat => beat.beatOffsetWidth + shifts[beat.measureRenderIndex])];
        measurePlaces = [.. measures.Select((measure, i) => measure.measureOffsetWidth + shifts[i])];
        ddBeatNode.spaceHeight = ddMeasureNode.spaceHeight = staff.spaceHeight;
        (ddMeasureNode.measureRenderArr, ddMeasureNode.beatRenderArr) = (measures, track.beatRenderArr);
        ddMeasureNode.baseNoteWidth = BirdGame.NoteWidth;
    }

    /// <summary>Draws all anew, with this beat about to enter.</summary>
    public void reload(int firstBeat)
    {
        BGSpriteSet.Clear(beatContentNode);
        BGSpriteSet.Clear(measureContentNode);
        beatNodes.Clear();
        measureNodes.Clear();
        beatRun = measureRun = (0, -1);
        staff.Show(shown = track.measureRenderArr[0]);
        MoveTo(beatPlaces[firstBeat] - Entrance);
    }

    public void MoveTo(float scroll)
    {
        Scroll = scroll;
        contentNode.Rect.AnchoredPosition = new(-scroll, 0);
        (int, int) beats = RunOf(beatPlaces), measures = RunOf(measurePlaces);
        if (beats != beatRun) Follow(ref beatRun, beats, beatNodes, createBeatNode);
        if (measures != measureRun) Follow(ref measureRun, measures, measureNodes, createMeasureNode);

        MeasureRender current = track.measureRenderArr[RowSearch.IndexAt(measurePlaces, scroll)];
        if (current.clef != shown.clef || current.key != shown.key) staff.Show(shown = current);
    }

    public void Remove(int beat)
    {
        if (beatNodes.Remove(beat, out SceneObject node)) BGSpriteSet.GiveBack(node);
    }

    (int, int) RunOf(float[] places) => (RowSearch.IndexAt(places, Scroll - Behind), RowSearch.IndexAt(places, Scroll + Ahead));

    static void Follow(ref (int First, int Last) run, (int First, int Last) now,
        Dictionary<int, SceneObject> nodes, Func<int, SceneObject> create)
    {
        for (int i = run.First; i <= run.Last; i++)
            if ((i < now.First || i > now.Last) && nodes.Remove(i, out SceneObject gone)) BGSpriteSet.GiveBack(gone);
        for (int i = now.First; i <= now.Last; i++)
            if ((i < run.First || i > run.Last) && create(i) is { } made) nodes[i] = made;
        run = now;
    }

    SceneObject createBeatNode(int index)
    {
        if (!isShown(index)) return null;
        BeatRender beat = track.beatRenderArr[index];
        (ddBeatNode.beatRender, ddBeatNode.measureRender) = (beat, track.measureRenderArr[beat.measureRenderIndex]);
        ddBeatNode.cursorOffsetWidth = shifts[beat.measureRenderIndex];
        ddBeatNode.initBeatNode();
        beatContentNode.addChild(ddBeatNode.gameObject);
        ddBeatNode.drawBeatNode();
        return ddBeatNode.gameObject;
    }

    SceneObject createMeasureNode(int index)
    {
        (ddMeasureNode.measureRender, ddMeasureNode.cursorOffsetWidth) = (track.measureRenderArr[index], shifts[index]);
        ddMeasureNode.initMeasureNode();
        measureContentNode.addChild(ddMeasureNode.gameObject);
        ddMeasureNode.drawMeasureNode();
        return ddMeasureNode.gameObject;
    }
}
