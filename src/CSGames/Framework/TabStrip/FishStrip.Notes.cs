/*
 * Draws a beat's notes on its pooled node. CreateNote runs when a beat comes into view and gives
 * it either one bar per note with the fret on it, or a single tall bar with an arrow and fret
 * marks for a strum. Because the nodes are used again, CreateNote and its helpers also put back
 * the sprites that ShowMiss has exchanged. Widths come from the laid-out track and heights from
 * HeightOf, so a score must be loaded first. ControllerNoteColor is called from outside, and only
 * after CreateNote, which paints each bar white.
 */
using com.quorble.BGT.structs;

namespace CSGames;

// What a beat looks like: a bar for each note, or one tall bar with an arrow for a strum.
public abstract partial class FishStrip
{
    const float NoteHeight = 34, StrumMargin = 25, StrumFretX = 25, ArrowWidth = 7;
    /// <summary>A stroke above this is a strum, a slower one an arpeggio.</summary>
    const int SlowestStrum = 16;
    /// <summary>
    /// Index into fretSprite, right behind the digits 0 to 9.
    /// </summary>
    const int ChordTone = 10;

    static readonly Color[] colorArr = [Color.Parse("265DFF"), Color.Parse("00A8FF")];
    static readonly Color[] fingerColorArr = [.. new[] { "49DCEA", "EE2FD5", "8550D5", "F96179", "FF2679" }
        .Select(hex => Color.Parse(hex))];
    static readonly Color openStringColor = new(94 / 255f, 159 / 255f, 149 / 255f, 219 / 255f);

    /// <summary>The digits and then the mark of a chord's tone; the arrow of a strum and of an arpeggio.</summary>
    [TemplateField] Sprite[] fretSprite, strokeOrArrpeggioBodySprite;

    Sprite noteSprite, correctArrowSprite, errorNoteSprite, errorXSprite, errorArrowSprite, errorStrumming, errorArpeggio;
    /// <summary>
    /// Colours drawn by chance, by beat index. They outlive the node, so a beat that leaves the
    /// view and returns looks the same; AccessController clears them for a new score.
    /// </summary>
    [NotCopied] readonly Dictionary<int, int[]> noteColorIDDic = [];

    protected ref BeatRender BeatAt(int index) => ref curTrackRender.beatRenderArr[index];

    static bool HasStroke(in BeatRender beat) =>
        beat.upStroke != 0 || beat.downStroke != 0 || beat.upArpeggio != 0 || beat.downArpeggio != 0;
    /// <summary>
    /// The larger of the two stroke values decides: 16 is still an arpeggio, 17 is a strum, and 0
    /// in both gives false.
    /// </summary>
    static bool IsArpeggio(in BeatRender beat) => Math.Max(beat.upStroke, beat.downStroke) is > 0 and <= SlowestStrum;

    /// <summary>A note that the next beat holds on to reaches over that beat.</summary>
    protected float WidthOf(int index, int noteIndex)
    {
        float[] widths = curTrackRender.beatWidthArr;
        // Notes are matched by their position in the array, not by their string. With widths of 80
        // and 60, a note whose counterpart in the next beat is tied gets 140; the last beat has no
        // next one and keeps its own width.
        bool isHeld = index + 1 < widths.Length && BeatAt(index + 1).noteRenderArr is { } next
            && noteIndex < next.Length && next[noteIndex].isTied == 1;
        return widths[index] + (isHeld ? widths[index + 1] : 0);
    }

    /// <summary>Middle and height of a bar over all strings of a beat.</summary>
    protected (float Y, float Height) SpanOf(in BeatRender beat)
    {
        // Needs at least one note, since Min throws on an empty array. Strings 1 to 4 at a spacing
        // of 35 give a height of 35 * 3 + 25 = 130 around string 2.5; the margin keeps a bar over
        // a single string visible.
        int first = beat.noteRenderArr.Min(note => note.index), last = beat.noteRenderArr.Max(note => note.index);
        return (HeightOf((first + last) / 2f), spaceHeight * (last - first) + StrumMargin);
    }

    void CreateNote(int index, SceneObject beatNode)
    {
        ref BeatRender beat = ref BeatAt(index);
        // A rest may leave at once: RecycleBeat has hidden the note nodes that a pooled beat node
        // still carries.
        if (beat.isEmpty == 1 || beat.noteRenderArr == null) return;
        bool isStrum = HasStroke(beat);
        for (int k = 0; k < beat.noteRenderArr.Length; k++)
        {
            // Note nodes left from the node's former beat are taken first; a copy is made only
            // when this beat has more notes than there are children.
            SceneObject note = k < beatNode.Transform.ChildCount ? beatNode.Transform.Child(k).Object : Copy(noteItemObj);
            (float y, float height) = isStrum ? SpanOf(beat) : (HeightOf(beat.noteRenderArr[k].index), NoteHeight);
            Put(note, "NoteItem" + k, beatNode, 0, y);
            note.setContentSize(WidthOf(index, k), height);
            // A tied note stays hidden, because the bar of the beat before already reaches over
            // it.
            note.Active = beat.noteRenderArr[k].isTied != 1;
            note.Get<Image>().Sprite = noteSprite;
            note.Get<Image>().Color = Color.white;
            Part(note, "StrokeOrArrpeggioImage").Active = isStrum;
            ShowFret(index, note, k);
            if (!isStrum) continue;
            StrokeOrArrpeggioArrow(beat, note);
            ShowStrokeOrArrpeggioFret(beat, note, y);
            // One bar stands for the whole strum, so the remaining notes get none.
            return;
        }
    }

    /// <summary>
    /// Switches on one of three parts: the chord mark, one digit or two digits. A single note that
    /// lies on the chord in force is enough to give every note of the beat the chord mark. For a
    /// strum all three stay off, as ShowStrokeOrArrpeggioFret sets its own marks.
    /// </summary>
    void ShowFret(int index, SceneObject note, int k)
    {
        ref BeatRender beat = ref BeatAt(index);
        sbyte[] chord = CCBeatNode.ChordInForce(curTrackRender.beatRenderArr, beat);
        int fret = beat.noteRenderArr[k].fret;
        string shown = beat.noteRenderArr.Any(any => CCBeatNode.LiesOn(chord, any)) ? "FretX" : fret < 10 ? "Fret1" : "Fret2";
        foreach (string name in (string[])["Fret1", "Fret2", "FretX"]) Part(note, name).Active = name == shown && !HasStroke(beat);
        if (shown == "FretX") Draw(Part(note, shown), ChordTone);
        else DrawNumber(Part(note, shown), fret);
    }

    void Draw(SceneObject node, int picture)
    {
        Image image = node.Get<Image>();
        image.Sprite = fretSprite[picture];
        // Has to follow the change of sprite, since the size is taken from the picture now shown.
        image.SetNativeSize();
    }

    void DrawNumber(SceneObject node, int fret)
    {
        if (fret < 10)
        {
            // A negative fret is drawn as 0, which keeps the index within the digits.
            Draw(node, Math.Max(fret, 0));
            return;
        }
        // Fret 12 puts 1 in the first child and 2 in the second, so the node must be one with two
        // digit children.
        Draw(node.Transform.Child(0).Object, fret / 10 % 10);
        Draw(node.Transform.Child(1).Object, fret % 10);
    }

    void StrokeOrArrpeggioArrow(in BeatRender beat, SceneObject note)
    {
        SceneObject body = Part(note, "StrokeOrArrpeggioImage/ArrowBody"), top = Part(note, "StrokeOrArrpeggioImage/ArrowTop");
        // A strum outranks an arpeggio, and up outranks down. Up 10 with down 20 points down, up
        // 10 with down 12 points up, and up 0 points down as soon as either down value is set.
        bool isDown = beat.upStroke <= SlowestStrum
            && (beat.downStroke > SlowestStrum || beat.upStroke == 0 && (beat.downStroke | beat.downArpeggio) != 0);
        // Reads the height that CreateNote has just given the bar, so the bar must be sized
        // before. A height of 130 gives a body of 65 and a tip 32.5 from the middle.
        float length = note.Rect.Size.y / 2, way = isDown ? -1 : 1;
        body.setContentSize(ArrowWidth, length);
        body.setPosition(0, -3 * way);
        top.setPosition(0, length / 2 * way);
        body.setRotation(isDown ? 180 : 0);
        top.setRotation(isDown ? 180 : 0);
        body.Get<Image>().Sprite = strokeOrArrpeggioBodySprite[IsArpeggio(beat) ? 1 : 0];
        top.Get<Image>().Sprite = correctArrowSprite;
    }

    /// <param name="middle">Height of the note node.</param>
    void ShowStrokeOrArrpeggioFret(in BeatRender beat, SceneObject note, float middle)
    {
        sbyte[] chord = CCBeatNode.ChordInForce(curTrackRender.beatRenderArr, beat);
        // With no fingering and every note on the chord, the strum bar shows its arrow alone.
        if (beat.fingerArr == null && beat.noteRenderArr.All(played => CCBeatNode.LiesOn(chord, played))) return;
        foreach (NoteRender played in beat.noteRenderArr)
        {
            bool isChordTone = CCBeatNode.LiesOn(chord, played), isWide = !isChordTone && played.fret > 9;
            // The names and kinds must match those in RecycleBeat, which finds the marks by name
            // and returns them to the pool by kind.
            SceneObject mark = Take(isWide ? "fretTwo" : "fretOne", isWide ? "FretTwo" : "FretOne",
                note, StrumFretX, HeightOf(played.index) - middle);
            if (isChordTone) Draw(mark, ChordTone);
            else DrawNumber(mark, played.fret);
        }
    }

    protected virtual void ShowMiss(in BeatRender beat, SceneObject beatNode)
    {
        // Only sprites are exchanged here. They last until the node is used for another beat, when
        // the drawing code sets the normal ones again.
        for (int i = 0; i < beatNode.Transform.ChildCount; i++)
        {
            SceneObject note = beatNode.Transform.Child(i).Object;
            note.Get<Image>().Sprite = errorNoteSprite;
            Part(note, "FretX").Get<Image>().Sprite = errorXSprite;
            Part(note, "StrokeOrArrpeggioImage/ArrowTop").Get<Image>().Sprite = errorArrowSprite;
            Part(note, "StrokeOrArrpeggioImage/ArrowBody").Get<Image>().Sprite = IsArpeggio(beat) ? errorArpeggio : errorStrumming;
        }
    }

    /// <summary>For a host that wants notes tinted by their finger; without a fingering each keeps a colour of chance.</summary>
    public void ControllerNoteColor(int index, SceneObject note, int k)
    {
        ref BeatRender beat = ref BeatAt(index);
        Image image = note.Get<Image>();
        if (beat.fingerArr == null)
        {
            // TryAdd keeps the first draw, so later calls for the same beat find the same colours.
            noteColorIDDic.TryAdd(index, [.. beat.noteRenderArr.Select(_ => RandomSource.Range(0, fingerColorArr.Length))]);
            image.Color = fingerColorArr[noteColorIDDic[index][k]];
        }
        else if (beat.fingerArr.ElementAtOrDefault(k) is > 0 and < 5 and var finger) image.Color = fingerColorArr[finger];
        // The rules run from weak to strong: an open string overrides the finger's colour, and a
        // beat with all four stroke values set overrides both.
        if (beat.noteRenderArr[k].fret == 0) image.Color = openStringColor;
        // Whole-number division: a chordStatus from 200 to 299 picks the second colour, any other
        // the first.
        if (beat is { upStroke: > 0, downStroke: > 0, upArpeggio: > 0, downArpeggio: > 0 })
            image.Color = colorArr[beat.chordStatus / 100 == 2 ? 1 : 0];
    }
}
