/*
 * Draws a beat as coloured bars and repaints them later. CreateBeat takes a holder from barPool,
 * places it at the beat's offset on the lane and registers it in beatDic; CreateNote then fills
 * that holder with a bar for each note, or with a single tall one for a strummed beat. RepaintBars
 * reaches the holder again through beatDic, which ClearLane empties. Colours drawn by lot stay in
 * noteColorIDDic, so a beat looks the same when it is painted again.
 */
using com.quorble.BGT.structs;
using CSAppScripts;
using StageEngine;

namespace CSNotation;

// A beat as coloured bars, one for each note: a picture that a host may ask for beside the foot-prints.
public sealed partial class DrumGameManager
{
    static readonly Color[] colorArr = [Color.Parse("265DFF"), Color.Parse("00A8FF")];
    static readonly Color[] fingerColorArr =
        [.. ((string[])["49DCEA", "EE2FD5", "8550D5", "F96179", "FF2679"]).Select(hex => Color.Parse(hex))];
    static readonly Color OpenString = Color.Parse("5E9F95");

    [NotCopied] readonly Dictionary<int, SceneObject> beatDic = [];
    /// <summary>By beat: the colours that were drawn by lot for notes without a finger.</summary>
    [NotCopied] readonly Dictionary<int, List<int>> noteColorIDDic = [];

    static bool IsStrummed(in BeatRender beat) => (beat.upStroke | beat.downStroke | beat.upArpeggio | beat.downArpeggio) != 0;
    /// <summary>
    /// Spans the lines from the first note to the last, plus 20 at either end: three notes give 70
    /// * 2 + 40 = 180.
    /// </summary>
    static float ChordHeight(in BeatRender beat) => SpaceHeight * (beat.noteRenderArr.Length - 1) + 40;
    /// <summary>
    /// The hundreds digit selects the colour: 100 to 199 gives entry 0, 200 to 299 entry 1, and a
    /// status outside that range falls back to entry 0.
    /// </summary>
    static Color StrokeColor(in BeatRender beat) => colorArr[beat.chordStatus is >= 100 and < 300 ? beat.chordStatus / 100 - 1 : 0];

    /// <summary>Null past the last beat.</summary>
    public SceneObject CreateBeat(int indexs)
    {
        if (indexs >= Track.beatRenderLength) return null;
        SceneObject bars = Put(barPool.GetObj(LanePool.Template("BeatItem")), beatParent, "Beat" + indexs, beats.Offsets[indexs], 0);
        bars.setContentSize(WidthOf(indexs), 100);
        beatDic.TryAdd(indexs, bars);
        return bars;
    }

    public void CreateNote(int index, SceneObject obj)
    {
        ref BeatRender beat = ref Track.beatRenderArr[index];
        if (!HasNotes(beat)) return;
        bool isChord = IsStrummed(beat);
        for (int j = 0; j < (isChord ? 1 : beat.noteRenderArr.Length); j++)
        {
            NoteRender note = beat.noteRenderArr[j];
            // A bar that the holder already has is dressed anew, so a second call does not stack
            // bars.
            SceneObject bar = obj.getChildByName("NoteItem" + j);
            if (bar == null) bar = CreateGameObject(LanePool.Template("NoteItem"));
            // A chord's one bar is centred on its notes: with three notes from index 0 the line is
            // 0 + 1, so y is 70 - 70 = 0.
            float line = note.index + (isChord ? (beat.noteRenderArr.Length - 1) / 2f : 0);
            Put(bar, obj, "NoteItem" + j, 0, xValue - SpaceHeight * line);
            bar.setContentSize(BarWidth(index, j, isChord), isChord ? ChordHeight(beat) : 34);
            bar.Get<Image>().Color = isChord ? StrokeColor(beat) : NoteColor(index, j, 1);
            bar.getChildByName("StrokeOrArrpeggioImage").Active = isChord;
            if (j == 0) CreateTextEffect(bar);
            // A tied note shows no bar of its own, because BarWidth has stretched the one before
            // over it.
            bar.Active = note.isTied != 1;
        }
    }

    /// <summary>A note that is held on covers the next beat too.</summary>
    float BarWidth(int index, int j, bool isChord)
    {
        int next = index + 1;
        // A next beat with no notes, or with fewer than j + 1, counts as not held.
        bool isHeld = next < Track.beatRenderLength - (isChord ? 1 : 0)
            && Track.beatRenderArr[next].noteRenderArr is { } notes && j < notes.Length && notes[j].isTied == 1;
        return WidthOf(index) + (isHeld ? WidthOf(next) : 0);
    }

    Color NoteColor(int index, int j, float openAlpha)
    {
        ref BeatRender beat = ref Track.beatRenderArr[index];
        // The open string comes before any finger, and it alone uses openAlpha.
        if (beat.noteRenderArr[j].fret == 0) return OpenString with { a = openAlpha };
        if (beat.fingerArr is { } fingers) return fingerColorArr[j < fingers.Length ? Math.Clamp((int)fingers[j], 0, 4) : 0];
        // Draws as many colours as note j needs and keeps them, so later calls return the same
        // one.
        if (!noteColorIDDic.TryGetValue(index, out List<int> drawn)) noteColorIDDic[index] = drawn = [];
        while (drawn.Count <= j) drawn.Add(Random.Shared.Next(fingerColorArr.Length));
        return fingerColorArr[drawn[j]];
    }

    public void ControllerNoteColor(int beatIndexs, SceneObject noteGameObject, int j)
    {
        ref BeatRender beat = ref Track.beatRenderArr[beatIndexs];
        bool hasAllStrokes = beat is { upStroke: > 0, downStroke: > 0, upArpeggio: > 0, downArpeggio: > 0 };
        noteGameObject.Get<Image>().Color = hasAllStrokes ? StrokeColor(beat) : NoteColor(beatIndexs, j, 219 / 255f);
    }

    void RepaintBars(int index)
    {
        if (!beatDic.TryGetValue(index, out SceneObject bars)) return;
        ref BeatRender beat = ref Track.beatRenderArr[index];
        // The child's position serves as the note's index, so the bars must hang in note order.
        foreach ((int j, SceneObject bar) in bars.getChildren().Index())
        {
            if (beat.upStroke != 0 || beat.downStroke != 0) bar.Get<Image>().Color = StrokeColor(beat);
            else ControllerNoteColor(index, bar, j);
        }
    }
}
