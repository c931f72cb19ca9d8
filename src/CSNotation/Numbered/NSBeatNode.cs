using com.quorble.BGT.structs;
using StageEngine;

/// <summary>Draws one beat in numbered notation: digits with their octave dots and accidentals, dashes, dots and ties.</summary>
public sealed class NSBeatNode : CCPieceNode
{
    const float DotScale = 0.6f;
    /// <summary>The natural sign among the little letters.</summary>
    public const char Natural = '♮';

    public BeatRender[] beatRenderArr;
    public BeatRender beatRender;
    /// <summary>The digit drawn last; its size places what follows.</summary>
    public Sprite numSprite;

    float nodeScale = 1;

    float DotStep => DotStepOf(spriteSet);
    static float DotStepOf(CCStaveSpriteSet set) => DotScale * Height(set.dottedSprite) + 0.25f * set.Radius;

    public void initBeatNode(float scale)
    {
        nodeScale = scale;
        Begin(beatRender.beatRenderIndex, beatRender.beatOffsetWidth, 0, scale);
    }

    public void drawBeatNode()
    {
        if (beatRender.noteRenderArr is { Length: > 1 } notes) DrawChord(notes);
        else drawNum(beatRender.numbered, beatRender.octave, Vector2.zero);
        drawBeatNoteGroup();
        if (beatRender.isDotted != 0 || beatRender.isDoubleDotted != 0) drawDotted();
    }

    /// <summary>The lowest note at the bottom, each with its own accidental.</summary>
    void DrawChord(NoteRender[] notes)
    {
        Span<int> order = stackalloc int[notes.Length];
        Sort(notes, order);
        float y = 0;
        for (int i = 0; i < order.Length; i++)
        {
            ref NoteRender note = ref notes[order[i]];
            if (i > 0) y += RoomBelow(spriteSet, note.octave1);
            y += DrawDigit(note.numbered1, note.octave1, y, SignOf(note.isAsc, note.isDesc, note.isReset)) + Height(numSprite) + 0.25f * radius;
        }
        DrawDashes();
    }

    /// <summary>The notes' own order stays: tablature and sound share it.</summary>
    static void Sort(NoteRender[] notes, Span<int> order)
    {
        static int Key(in NoteRender note) => note.octave * 10 + note.numbered1;
        for (int i = 0; i < order.Length; i++)
        {
            int at = i;
            for (; at > 0 && Key(notes[order[at - 1]]) > Key(notes[i]); at--) order[at] = order[at - 1];
            order[at] = i;
        }
    }

    static float RoomBelow(CCStaveSpriteSet set, int octave) => octave < 0 ? DotStepOf(set) * -octave + 0.25f * set.Radius : 0;

    /// <summary>How far a beat's digits and dots reach above a single plain digit.</summary>
    public static float RiseOf(CCStaveSpriteSet set, in BeatRender beat)
    {
        if (beat.noteRenderArr is not { Length: > 1 } notes) return DotStepOf(set) * Math.Max(0, (int)beat.octave);
        float rise = (notes.Length - 1) * (Height(set.getFretSprite(8)) + 0.25f * set.Radius);
        int lowest = 0;
        foreach (ref readonly NoteRender note in notes.AsSpan())
        {
            rise += DotStepOf(set) * Math.Max(0, (int)note.octave1) + RoomBelow(set, note.octave1);
            lowest = Math.Min(lowest, note.octave1);
        }
        return rise - RoomBelow(set, lowest);
    }

    /// <summary>One digit with the beat's accidental and dashes; returns the height of the dots above it.</summary>
    public float drawNum(int numbered, int octave, Vector2 point)
    {
        float above = DrawDigit(numbered, octave, point.y, SignOf(beatRender.isAsc, beatRender.isDesc, beatRender.isReset));
        DrawDashes();
        return above;
    }

    /// <summary>0 for none.</summary>
    static char SignOf(byte isSharp, byte isFlat, byte isNatural) =>
        isSharp != 0 ? '#' : isFlat != 0 ? 'b' : isNatural != 0 ? Natural : default;

    float DrawDigit(int numbered, int octave, float y, char accidental)
    {
        numSprite = spriteSet.getFretSprite(numbered);
        float x = radius + Width(numSprite) / 2, height = Height(numSprite);
        // Behind everything: in a chord a disc reaches over its neighbour's digit.
        Draw(spriteSet.noteBackgroundSprite, x, y + height / 2, 1, Color.white, NotationPools.Disc).Transform.SiblingIndex = 0;
        Digit(numbered, x, y + height / 2);

        float firstDot = octave > 0 ? y + height + 0.5f * radius : y - 0.4f * radius;
        int underlines = TabRhythm.FlagsOf(beatRender.duration);
        if (octave < 0 && y == 0 && underlines > 0)
            firstDot = NSMeasureNode.UnderlineY(underlines - 1, nodeScale) / nodeScale - 0.5f * radius;
        for (int dot = 0; dot < Math.Abs(octave); dot++)
            Draw(spriteSet.dottedSprite, x, firstDot + Math.Sign(octave) * dot * DotStep, DotScale);

        if (accidental != default)
        {
            Sprite sign = CCStaveSpriteSet.Of(spriteSet.littleLetterSpriteMap, accidental);
            // The natural's long leg would stand on the digit.
            Draw(sign, radius - Width(sign) / 2 - (accidental == Natural ? 4 : 0), y + height);
        }
        return DotStep * Math.Max(0, octave);
    }

    /// <summary>What follows the digit of a long beat: a dash for each further quarter, or a zero while it rests.</summary>
    void DrawDashes()
    {
        if (beatRender.duration > 3) return;
        int dots = beatRender.isDoubleDotted != 0 ? 2 : beatRender.isDotted != 0 ? 1 : 0;
        int count = (beatRender.duration, dots) switch { (2, 0) => 1, (2, _) => 2, (1, 0) => 3, (1, _) => 4 + dots, _ => 1 };
        float step = beatRender.beatWidth / (count + 1) / nodeScale, y = Height(numSprite) / 2, dash = 2 * Width(spriteSet.getFretSprite(8));
        bool isRest = beatRender.isEmpty == 1;
        for (int quarter = 1; quarter <= count; quarter++)
        {
            if (!isRest)
            {
                Bar(quarter * step - radius, y, dash, 2);
                continue;
            }
            float x = radius + Width(numSprite) / 2 + quarter * step;
            Draw(spriteSet.noteBackgroundSprite, x, y, 1, Color.white, NotationPools.Disc);
            Digit(0, x, y);
        }
        // Half a quarter more than the signs tell.
        if ((beatRender.duration, dots) != (2, 2)) return;
        float end = isRest ? radius + Width(numSprite) + count * step : count * step - radius + dash / 2;
        DrawDots(spriteSet.dottedSprite, end);
    }

    void DrawDots(Sprite dots, float left) => Draw(dots, left + 3 + Width(dots) / 2, Height(numSprite) / 2, DotScale);

    public void drawDotted()
    {
        if (beatRender.duration < 4) return;
        DrawDots(beatRender.isDoubleDotted == 1 ? spriteSet.doubleDottedSprite : spriteSet.dottedSprite, radius + Width(numSprite));
    }

    /// <summary>One tie from the beat before, above the digits and dots of both.</summary>
    public void drawBeatNoteGroup()
    {
        if (beatRender.beatRenderIndex < 1) return;
        ref BeatRender before = ref beatRenderArr[beatRender.beatRenderIndex - 1];
        bool isHeld = false;
        foreach (ref readonly NoteRender note in beatRender.noteRenderArr.AsSpan())
            foreach (ref readonly NoteRender earlier in before.noteRenderArr.AsSpan())
                isHeld |= note.isTied == 1 && earlier.index == note.index;
        if (!isHeld) return;

        // From the line above it only comes in at the edge.
        float width = before.beatOffsetWidth < beatRender.beatOffsetWidth ? before.beatWidth / nodeScale : 2 * radius;
        float rise = MathF.Max(RiseOf(spriteSet, before), RiseOf(spriteSet, beatRender));
        ArcAbove(radius + Width(numSprite) / 2 - width, width, Height(numSprite) + 0.8f * radius + rise);
    }
}
