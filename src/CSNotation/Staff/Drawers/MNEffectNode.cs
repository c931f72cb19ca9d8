using com.quorble.BGT.structs;
using StageEngine;

namespace com.quorble.MusicalNotation;

/// <summary>Draws marks over several beats: octave lines, hairpins, let ring, vibrato, trills and slurs.</summary>
public class MNEffectNode : MNNode
{
    public BeatMark effectRender;
    public int effectIndex;
    public BeatRender[] beatRenderArr;
    /// <summary>Words stand below the staff, so hairpins move above it.</summary>
    public bool hasLyrics;
    /// <summary>Fingers stand below the notes of the lower staff.</summary>
    public bool isCombineTrack;
    /// <summary>They do so on a staff alone too, where no words are in their way.</summary>
    public bool isOnlyStaff;
    float headWidth;
    /// <summary>The mark's beats in this line; a mark over a line's end is drawn in pieces.</summary>
    int first, last;

    public MNEffectNode() : base(new SpritePen()) { }
    protected MNEffectNode(StaffPen pen) : base(pen) { }

    public virtual void initEffectNode(float scale)
    {
        globalScale = scale;
        Begin(NameOf(effectIndex, effectRender.Kind ?? ""), effectRender.Offset + cursorOffsetWidth, 0, 1);
        headWidth = Width(spriteSet.noteHeadQuarter);
        if (effectRender.Value == 0) return;
        FindPiece();
        switch (effectRender.Kind)
        {
            case "OctaveABRender": drawOctaveABRender(); break;
            case "CrescendoRender": drawCrescendoRender(); break;
            case "LetRingRender": drawLetRingRender(); break;
            case "VibratoRender": drawVibratoRender(); break;
            case "TrillRender": drawTrillRender(); break;
            case "TorusRender": drawTorusRender(); break;
        }
    }

    void FindPiece()
    {
        first = effectRender.Start;
        int end = Math.Min(effectRender.End, beatRenderArr.Length - 1);
        for (float x = effectRender.Offset; x < -0.5f && first < end; first++) x += beatRenderArr[first].beatWidth;
        last = first;
        while (last < end && beatRenderArr[last + 1].beatOffsetWidth > beatRenderArr[last].beatOffsetWidth) last++;
    }

    bool BeganAbove => first > effectRender.Start;
    bool GoesOnBelow => last < Math.Min(effectRender.End, beatRenderArr.Length - 1);
    /// <summary>Left edge of a beat's heads, seen from the node.</summary>
    float X(int beat) => beatRenderArr[beat].beatOffsetWidth - effectRender.Offset;
    /// <summary>Right edge of the last head, or the end of the line.</summary>
    float End => X(last) + (GoesOnBelow ? beatRenderArr[last].beatWidth - 1.5f * spaceHeight : headWidth);

    /// <summary>Clear of the notes and the staff, above (1) or below (-1).</summary>
    public float calMaxOrMinPositionY(int drawDirection, int startIndex, int endIndex)
    {
        float y = drawDirection > 0 ? 4 * spaceHeight : 0;
        for (int i = startIndex; i <= endIndex && i < beatRenderArr.Length; i++)
        {
            ref BeatRender beat = ref beatRenderArr[i];
            if (beat.isEmpty == 1) continue;
            y = drawDirection > 0 ? MathF.Max(y, Beyond(beat, true)) : MathF.Min(y, Beyond(beat, false));
        }
        return y + drawDirection * spaceHeight / 2;
    }

    /// <summary>Where a beat ends above or below, its own marks included, which stand outside the staff.</summary>
    public float Beyond(in BeatRender beat, bool isAbove)
    {
        float end = isAbove ? MathF.Max(beat.startY, beat.endY) : MathF.Min(beat.startY, beat.endY), marks = Marks(beat, isAbove);
        if (marks == 0) return end;
        return isAbove ? MathF.Max(end + spaceHeight / 2, 4 * spaceHeight) + marks : MathF.Min(end - spaceHeight / 2, 0) - marks;
    }

    float Marks(in BeatRender beat, bool isAbove)
    {
        bool isHeadSide = isAbove == beat.direction < 1;
        float spaces = isAbove && beat.Fermata == 1 ? 1.8f : 0;
        for (int i = 0; i < beat.length; i++)
        {
            ref NoteRender note = ref beat.noteRenderArr[i];
            bool isFingerBelow = isCombineTrack || isOnlyStaff && !hasLyrics && note.fingerArr is not [-2, ..];
            if (note.fingerArr != null && isAbove != isFingerBelow) spaces += 1;
            if (i > 0) continue;
            if (note.isStaccato == 1 && isHeadSide) spaces += 0.3f;
            if (note.isAccented == 1 && isHeadSide) spaces += 1.3f;
            if (note.isHeavyAccented == 1 && isHeadSide) spaces += 1.4f;
        }
        return spaces * spaceHeight;
    }

    /// <summary>
    /// A sign and a line of dashes or waves behind it, for which there may be no room; returns where the line begins and ends.
    /// </summary>
    (float Start, float End) DrawSignAndLine(Sprite sign, Sprite line, float y)
    {
        float scale = 0.8f * globalScale, start = X(first) + sign.Pixels.width * scale + 0.3f * spaceHeight, x = start, end = End;
        Pen.Picture(gameObject, sign, X(first), y, scale, scale, 0);
        float step = line.Pixels.width * scale;
        for (; x + step * 0.6f < end; x += step) Pen.Picture(gameObject, line, x, y, scale, scale, 0);
        return (start, x);
    }

    public void drawOctaveABRender()
    {
        Sprite sign = effectRender.Value switch
        {
            2 => spriteSet.octave8vb,
            3 => spriteSet.octave15ma,
            4 => spriteSet.octave15mb,
            _ => spriteSet.octave8va,
        };
        int side = effectRender.Value is 2 or 4 ? -1 : 1;
        float y = calMaxOrMinPositionY(side, first, last) + side * 1.3f * spaceHeight;
        float end = DrawSignAndLine(sign, spriteSet.extendLine, y).End;
        if (!GoesOnBelow) Pen.Line(gameObject, end, y, end, y - side * 0.8f * spaceHeight, StemThickness);
    }

    public void drawLetRingRender()
    {
        float y = calMaxOrMinPositionY(1, first, last) + 1.3f * spaceHeight;
        (float start, float end) = DrawSignAndLine(spriteSet.letRing, spriteSet.extendLine, y);
        if (end > start && !GoesOnBelow) Pen.Line(gameObject, end, y + spaceHeight / 2, end, y - spaceHeight / 2, StemThickness);
    }

    public void drawTrillRender() =>
        DrawSignAndLine(
            spriteSet.tr, spriteSet.tr2, calMaxOrMinPositionY(1, first, last) + 1.2f * spaceHeight);

    public void drawVibratoRender()
    {
        Sprite wave = effectRender.Value == 1 ? spriteSet.vibrato1 : spriteSet.vibrato2;
        float y = calMaxOrMinPositionY(1, first, last) + spaceHeight, step = Width(wave);
        for (float x = X(first); x + step * 0.6f < End; x += step) Draw(wave, x, y, 0);
    }

    public void drawCrescendoRender()
    {
        int side = hasLyrics ? 1 : -1;
        float y = calMaxOrMinPositionY(side, first, last) + side * 1.2f * spaceHeight;
        if (side < 0) y = MathF.Min(y, -2.2f * spaceHeight);
        // It leaves room for a dynamic at either end.
        float from = X(first) + MathF.Max(0, DynamicReach(first));
        float to = !GoesOnBelow && last > first && DynamicReach(last) is > 0 and var reach ? X(last) + headWidth - reach : End;
        to = MathF.Max(to, from + 1.2f * spaceHeight);
        // Over a line's end it goes on as far open as it was.
        float atStart = BeganAbove ? 0.5f : 0, atEnd = GoesOnBelow ? 0.5f + atStart / 2 : 1, open = 0.55f * spaceHeight;
        if (effectRender.Value != 1) (atStart, atEnd) = (1 - atStart, 1 - atEnd);
        // Two lines, so that the hairpin is as thin as the others whatever its length.
        for (int s = -1; s <= 1; s += 2) Pen.Line(gameObject, from, y + s * open * atStart, to, y + s * open * atEnd, StemThickness);
    }

    /// <summary>How far right of its head's left edge a beat's dynamic keeps others away; 0 without one.</summary>
    float DynamicReach(int beat) =>
        MNBeatNode.DynamicOf(beatRenderArr, beat, spriteSet) is { } sign ? (headWidth + Width(sign)) / 2 + 0.4f * spaceHeight : 0;

    /// <summary>A slur, on the side of the heads; above when stems differ. It rises over what lies between its ends.</summary>
    public void drawTorusRender()
    {
        if (last == first && !BeganAbove && !GoesOnBelow) return;
        bool isAbove = false;
        for (int i = effectRender.Start; i <= effectRender.End && i < beatRenderArr.Length; i++)
            isAbove |= beatRenderArr[i].isEmpty != 1 && beatRenderArr[i].direction < 1;
        float side = isAbove ? 1 : -1, beyond = 0;
        float x1 = X(first) + (BeganAbove ? -spaceHeight : headWidth / 2), x2 = GoesOnBelow ? End + spaceHeight : End - headWidth / 2;
        float y1 = Outer(beatRenderArr[first]) + side * 0.8f * spaceHeight, y2 = Outer(beatRenderArr[last]) + side * 0.8f * spaceHeight;
        for (int i = first + 1; i < last; i++)
        {
            if (beatRenderArr[i].isEmpty == 1) continue;
            float part = (X(i) + headWidth / 2 - x1) / (x2 - x1);
            // Near its ends the arc is still low.
            float share = MathF.Max(0.3f, 4 * part * (1 - part));
            beyond = MathF.Max(beyond, (side * (Outer(beatRenderArr[i]) - y1 - (y2 - y1) * part) + 1.25f * spaceHeight) / share);
        }
        // What the highest arc cannot clear lifts its ends.
        float lift = side * MathF.Max(0, beyond - 6 * spaceHeight);
        (y1, y2) = (y1 + lift, y2 + lift);
        float height = Math.Clamp(MathF.Max((x2 - x1) * 0.12f, beyond), 0.7f * spaceHeight, 6 * spaceHeight);
        Sprite picture = height > 2.6f * spaceHeight ? spriteSet.tile120
            : height > 1.7f * spaceHeight ? spriteSet.tile80
            : height > spaceHeight ? spriteSet.tile50
            : spriteSet.tile;
        Pen.Arc(gameObject, picture, x1, y1, x2, y2, height, isAbove);

        // The heads' side, or the stem's end where the stem points to the slur.
        float Outer(in BeatRender beat) => beat.isEmpty == 1 ? isAbove ? 4 * spaceHeight : 0 : Beyond(beat, isAbove);
    }
}
