using com.quorble.BGT;
using com.quorble.BGT.structs;
using com.quorble.common;
using CSAppScripts;
using CSNotation;
using StageEngine;

namespace com.quorble.MusicalNotation;

/// <summary>One or two five-line staves on a strip: reading a score, choosing the hands, and choosing a beat by tapping it.</summary>
public abstract partial class StaffStrip : ScoreStrip
{
    /// <summary>The score engine holds one score; this reads ours again before each layout, since others use it too.</summary>
    Func<BgtInfor> read;
    /// <summary>The clef of each track.</summary>
    int[] _curCelfArr = [];
    StripMarker marker;

    [NotCopied] public MNSpriteSet spriteSet;
    /// <summary>Count-in measures before the score.</summary>
    public int headNum;
    /// <summary>1 writes repeats and jumps instead of playing them out.</summary>
    public int isNolinear;
    /// <summary>The score's pitches name bells or pictures, and nobody reads them. To be set before a score.</summary>
    public bool NamesThings { get; set; }
    /// <summary>The bar lines of a piano run through both staves. To be set before a score.</summary>
    public bool JoinsStaves { get; set; } = true;

    protected SceneObject spriteNode, cursorNode, staveLeftNode;
    protected StripStaff upper, lower;
    protected RenderInfor mnRenderInfor;
    protected BgtInfor _bgtInfor;
    /// <summary>Of all tracks, also those that a layout of two hands leaves out.</summary>
    protected string[] trackNames = [];
    /// <summary>Of a line; -1 for one endless line.</summary>
    protected float multipleWidth = -1;
    /// <summary>For each further voice its own index while it is shown, else -1.</summary>
    protected readonly int[] voiceShowArr = [-1, -1, -1];
    protected bool _enableSelectBeat;

    [NotCopied] public int Tempo { get; private set; }
    [NotCopied] public int rightHandTrackIndex { get; private set; } = -1;
    [NotCopied] public int leftHandTrackIndex { get; private set; } = -1;

    protected float Space => mnRenderInfor.spaceHeight;
    protected StripStaff StaffIn(int slot) => slot == 0 ? upper : lower;
    StripMarker Marker => marker ??= new StripMarker(NewMarker);

    /// <summary>Takes the scene's pictures and a share in the score engine.</summary>
    protected override void OnCreated()
    {
        SharedEngine.Scores.Claim(this);
        spriteSet = MNSpriteSet.Instance;
        Object.addChild(spriteSet.Object);
        spriteSet.Object.Active = false;
    }

    protected override void OnDestroyed() => SharedEngine.Scores.Release(this);

    /// <summary>For a strip on the fragment "staffTree": makes its pools and finds its parts.</summary>
    protected void TakeStaffTree()
    {
        StaffPools.Make("ccNode", 200, () => new SceneObject("ccNode"));
        StaffPools.Make("skimageNode", 500, ImagePen.NewImage);
        StaffPools.Make("mnChordNameNode", 20, () => ImagePen.NewText(30));
        // For what a host writes at the notes.
        StaffPools.Make("mnSimpleNameNode", 4, ImagePen.NewSimpleName);
        StaffPools.Make<Text>("lyricsNode", ImagePen.SpareTexts, 60, () => ImagePen.NewText(20));
        contentNode = Object.getChildByName("contentNode");
        upper = new StripStaff(Object.getChildByName("stringContentNode"), contentNode.getChildByName("part1ContentNode"));
        lower = new StripStaff(Object.getChildByName("stringContentNode2"), contentNode.getChildByName("part2ContentNode"), "2");
        staveLeftNode = contentNode.getChildByName("staveLeftNode");
        staveLeftNode.getChildByName("Brace").setSprite(spriteSet.staveLeft, false);
        cursorNode = Object.getChildByName("cursorNode");
        scrollViewRect = Object.getChildByName("scrollViewNode").Get<ScrollView>();
        scrollBar = scrollViewRect.HorizontalBar;
    }

    // The score

    protected void ReadFile(string path) => Read(() => BGTParse.parse(path, new BgtConfig(headNum) { isNolinear = isNolinear }));

    protected void Read(Func<BgtInfor> parse)
    {
        Marker.Remove();
        read = parse;
        initRender();
    }

    /// <summary>Lays out all tracks and shows the piano's staves, or the first track.</summary>
    public virtual void initRender()
    {
        if (read == null) return;
        ClearRows(0);
        ClearRows(1);
        (curTrackIndex, combineTrackIndex) = (0, -1);
        LayOut();
        TakeScore(musicScoreRender, BGTParse.currentMSRenderPtr(), headNum);
        Tempo = musicScoreRender.tempo;
        _curCelfArr = [.. musicScoreRender.trackRenderArr.Select(track => (int)track.measureRenderArr[0].clef)];
        trackNames = [.. musicScoreRender.trackRenderArr.Select(track => track.name)];
        processTrack();
    }

    /// <param name="tracks">All of them for null.</param>
    protected void LayOut(int[] tracks = null)
    {
        _bgtInfor = read();
        musicScoreRender = BGTParse.render(mnRenderInfor, tracks
            ?? [.. Enumerable.Range(0, _bgtInfor.trackNum)], voiceShowArr, multipleWidth);
        if (AsksForWritten) WrittenPitch.Take(musicScoreRender.trackRenderArr, NamesThings);
    }

    /// <summary>Nobody plays here on the guitar that the score may be for.</summary>
    protected virtual bool AsksForWritten => true;

    // Tracks

    /// <summary>
    /// The first piano shares the view with the next that is its other hand; without one the first track has it to itself.
    /// </summary>
    void processTrack()
    {
        int[] pianos = trackNum == 1 ? [0] : [.. Enumerable.Range(0, trackNum).Where(t => _bgtInfor.instrumentArr[t] <= 7)];
        curTrackIndex = pianos.Length > 0 ? pianos[0] : 0;
        combineTrackIndex = pianos.Skip(1).Where(IsOtherHand).FirstOrDefault(-1);
        combineTrack();
        (rightHandTrackIndex, leftHandTrackIndex) = (curTrackIndex, combineTrackIndex);
    }

    /// <summary>Whether a further piano may be the lower staff.</summary>
    protected virtual bool IsOtherHand(int trackIndex) => true;

    /// <summary>Shows one track alone.</summary>
    public void changeTrack(int index)
    {
        if (index >= trackNum) return;
        // What the last layout left out is laid out again.
        if (TrackOf(index).beatRenderArr is not { Length: > 0 }) LayOut();
        (curTrackIndex, combineTrackIndex) = (index, -1);
        Spread();
    }

    /// <summary>
    /// For who sings or blows: a tune of strings, voices or winds above a piano part has the view to itself, unless the words stand at
    /// the piano.
    /// </summary>
    public void ShowTune()
    {
        const int FirstString = 40, LastWind = 79;
        if (curTrackIndex == 0 || _bgtInfor.lyricsTrackIndex == curTrackIndex) return;
        if (_bgtInfor.instrumentArr[0] is >= FirstString and <= LastWind) changeTrack(0);
    }

    /// <summary>Shows the current track above and the combined one below.</summary>
    public void combineTrack()
    {
        if (!combineFlag)
        {
            changeTrack(curTrackIndex);
            return;
        }
        int words = _bgtInfor.lyricsTrackIndex;
        LayOut(words < 0 ? [curTrackIndex, combineTrackIndex] : [curTrackIndex, combineTrackIndex, words]);
        Spread();
    }

    /// <param name="mode">0 right hand, 1 left hand, 2 both.</param>
    public void setHandMode(int mode)
    {
        if (mode == 0 && rightHandTrackIndex >= 0) changeTrack(rightHandTrackIndex);
        if (mode == 1 && leftHandTrackIndex >= 0) changeTrack(leftHandTrackIndex);
        if (mode != 2 || rightHandTrackIndex < 0 || leftHandTrackIndex < 0) return;
        (curTrackIndex, combineTrackIndex) = (rightHandTrackIndex, leftHandTrackIndex);
        combineTrack();
    }

    protected override void Spread()
    {
        showPart2(combineFlag);
        base.Spread();
        PlaceStaveLeft();
    }

    // Staves

    /// <summary>From the middle of the upper staff to that of the lower one.</summary>
    protected abstract float StaffDistance { get; }
    protected virtual bool ShowsLines => true;
    protected virtual bool ShowsClefs => true;

    protected virtual void showPart2(bool isShow)
    {
        float half = isShow ? StaffDistance / 2 : 0;
        foreach ((StripStaff staff, float y) in new[] { (upper, half), (lower, -half) })
        {
            staff.Lines.setPositionY(y);
            staff.Root.setPositionY(y);
        }
        upper.Lines.Active = ShowsLines;
        lower.Lines.Active = isShow && ShowsLines;
        lower.Root.Active = isShow;
        staveLeftNode.Active = isShow && ShowsClefs;
    }

    protected override void FollowScroll()
    {
        base.FollowScroll();
        PlaceStaveLeft();
    }

    /// <summary>Two staves begin at their brace, which scrolls away with the clefs.</summary>
    void PlaceStaveLeft()
    {
        bool isShown = staveLeftNode.Active && headLeft != 0 && ShowsClefs;
        float start = cursorOffsetWidth + headLeft - 0.6f * Space;
        if (isShown) staveLeftNode.setPositionX(start);
        float left = isShown ? MathF.Max(0, start + ContentX) : 0;
        if (upper.Lines.Rect.OffsetMin.x == left) return;
        upper.Lines.setPositionOffsetLeft(left);
        lower.Lines.setPositionOffsetLeft(left);
    }

    protected static SceneObject NewRect(string name, SceneObject parent, Vector2 anchorMin, Vector2 anchorMax, Vector2 pivot)
    {
        var node = new SceneObject(name, typeof(UiRect));
        parent.addChild(node);
        UiRect rect = node.Rect;
        (rect.AnchorMin, rect.AnchorMax, rect.Pivot) = (anchorMin, anchorMax, pivot);
        (rect.SizeDelta, rect.AnchoredPosition) = (Vector2.zero, Vector2.zero);
        return node;
    }

    protected static void Picture(SceneObject node, Sprite sprite, Color color)
    {
        Image image = node.Add<Image>();
        (image.Sprite, image.Color, image.CatchesPointer) = (sprite, color, false);
    }

    // Choosing a beat

    /// <summary>(-1, -1) when the choice was taken back.</summary>
    protected virtual void OnBeatSelected(int staff, int beatIndex) { }

    protected void AllowSelecting(bool allowed)
    {
        _enableSelectBeat = allowed;
        ListenForTaps(allowed ? onScrollClick : null);
    }

    /// <summary>The beat whose head lies nearest to the finger.</summary>
    public virtual void onScrollClick(SceneObject go, PointerEvent eventData)
    {
        if (!_enableSelectBeat || !FingerAt(eventData, out Vector2 finger)) return;
        int staff = combineFlag && finger.y < 0 ? 1 : 0;
        setSelectedBeatIndex(staff, NearestBeat(staff, finger.x));
    }

    /// <param name="trackIndex">0 for the upper staff.</param>
    /// <param name="beatIndex">-1 removes the marker.</param>
    public virtual void setSelectedBeatIndex(int trackIndex, int beatIndex)
    {
        if (beatIndex == -1) Marker.Remove();
        else setSelectedBeatOffset(TrackOf(TrackIn(trackIndex)).beatWidthOffsetArr[beatIndex] + cursorOffsetWidth, trackIndex, beatIndex);
    }

    /// <summary>Puts the marker there, or takes it away when it is there already.</summary>
    public void setSelectedBeatOffset(float x, int trackIndex, int beatIndex)
    {
        if (Marker.Toggle(StaffIn(trackIndex).Selected, x)) OnBeatSelected(trackIndex, beatIndex);
        else OnBeatSelected(-1, -1);
    }

    SceneObject NewMarker()
    {
        SceneObject node = NewRect("selectedNode", upper.Selected, Vector2.zero, Vector2.zero, Vector2.zero);
        Picture(node, spriteSet.unit44, StripMarker.Green);
        node.setContentSize(Width(spriteSet.noteHeadWhole), 4 * Space);
        return node;
    }

    /// <summary>The pieces of a beat's node that take its colour.</summary>
    protected static void ForHeads<T>(SceneObject node, string nameEnd, T value, Action<SceneObject, T> action)
    {
        Transform parts = node.Transform;
        for (int i = 0; i < parts.ChildCount; i++)
            if (parts.Child(i).Object.Name.EndsWith(nameEnd, StringComparison.Ordinal)) action(parts.Child(i).Object, value);
    }
}
