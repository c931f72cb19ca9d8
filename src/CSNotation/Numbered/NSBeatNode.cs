using com.quorble.BGT.structs;
using StageEngine;

/// <summary>Draws one beat in numbered notation: digits with their octave dots and accidentals, dashes, dots and ties.</summary>
public sealed class NSBeatNode : CCPieceNode
{
    const float DotScale = 0.6f;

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
            y += DrawDigit(note.numbered1, note.octave1, y, note.isAsc - note.isDesc) + Height(numSprite) + 0.25f * radius;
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
        float above = DrawDigit(numbered, octave, point.y, beatRender.isAsc - beatRender.isDesc);
        DrawDashes();
        return above;
    }

    float DrawDigit(int numbered, int octave, float y, int alteration)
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

        if (alteration != 0)
        {
            Sprite sign = CCStaveSpriteSet.Of(spriteSet.littleLetterSpriteMap, alteration > 0 ? '#' : 'b');
            Draw(sign, radius - Width(sign) / 2, y + height);
        }
        return DotStep * Math.Max(0, octave);
    }

    void DrawDashes()
    {
        if (beatRender.duration > 3) return;
        int dots = beatRender.isDoubleDotted != 0 ? 2 : beatRender.isDotted != 0 ? 1 : 0;
        int count = (beatRender.duration, dots) switch { (2, _) => 1 + dots, (1, 0) => 3, (1, _) => 4 + dots, _ => 1 };
        float step = beatRender.beatWidth / (count + 1) / nodeScale;
        for (int dash = 1; dash <= count; dash++)
            Bar(dash * step - radius, Height(numSprite) / 2, 2 * Width(spriteSet.getFretSprite(8)), 2);
    }

    public void drawDotted()
    {
        if (beatRender.duration < 4) return;
        Sprite dots = beatRender.isDoubleDotted == 1 ? spriteSet.doubleDottedSprite : spriteSet.dottedSprite;
        Draw(dots, radius + Width(numSprite) + 3 + Width(dots) / 2, Height(numSprite) / 2, DotScale);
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

        float width = before.beatWidth / nodeScale;
        float rise = MathF.Max(RiseOf(spriteSet, before), RiseOf(spriteSet, beatRender));
        ArcAbove(radius + Width(numSprite) / 2 - width, width, Height(numSprite) + 0.8f * radius + rise);
    }
}
