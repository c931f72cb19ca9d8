using com.quorble.BGT.structs;
using StageEngine;

/// <summary>
/// The rhythm under the strings: which beats are beamed together, and where their stems, beams and flags lie.
/// Meshes and single pictures are both made from its boxes.
/// </summary>
/// <param name="Bottom">Where the stems end.</param>
/// <param name="Overhang">How far beams reach beyond their stems; the lowest lies twice as far below the stems' end.</param>
/// <param name="Stub">Length of a flag, and of a beam that has no neighbour to reach.</param>
public readonly record struct TabRhythm(BeatRender[] Beats, float[] StringY, float Column, float Bottom, float Overhang, float Stub)
{
    public const float StemWidth = 2, BeamHeight = 4, BeamStep = 8, HalfNoteStem = 16;

    /// <summary>The layout's runs, with the rests at either end of a run standing alone.</summary>
    public static void Group(in MeasureRender measure, BeatRender[] beats, List<(int First, int Count)> groups)
    {
        groups.Clear();
        int first = measure.beatOffsetLength;
        for (int run = 0; run < measure.lineGroupLength; run++)
        {
            int end = first + measure.lineGroupArr[run];
            int coreEnd = end;
            while (first < end && beats[first].isEmpty == 1) groups.Add((first++, 1));
            while (coreEnd > first && beats[coreEnd - 1].isEmpty == 1) coreEnd--;
            if (coreEnd > first) groups.Add((first, coreEnd - first));
            for (first = coreEnd; first < end; first++) groups.Add((first, 1));
        }
    }

    /// <summary>One for an eighth, two for a sixteenth, and so on.</summary>
    public static int FlagsOf(int duration) => Math.Max(0, int.Log2(Math.Max(1, duration)) - 2);

    /// <summary>The opening bar line stands in the free room behind the beat before.</summary>
    public static float BarLineX(
        in MeasureRender measure, BeatRender[] beats, float baseNoteWidth, float discWidth, bool isOnLines, float lineMargin)
    {
        if (measure.measureRenderIndex == 0 || (isOnLines && measure.measureOffsetWidth < 1)) return -lineMargin;
        return -MathF.Min(baseNoteWidth, (beats[measure.beatOffsetLength - 1].beatWidth - discWidth) / 2);
    }

    public float StemX(int beat) => Beats[beat].beatOffsetMeasureWidth + Column;

    public void Trace(int first, int count, List<Rect> boxes)
    {
        if (count == 1)
        {
            TraceSingle(first, boxes);
            return;
        }
        int last = first + count - 1;
        for (int beat = first; beat <= last; beat++) TraceStem(beat, boxes);
        boxes.Add(Beam(StemX(first) - Overhang, StemX(last) + Overhang, 0));

        for (int level = 1; level <= 3; level++)
            for (int beat = first; beat <= last; beat++)
            {
                if (!Reaches(beat, level)) continue;
                float x = StemX(beat);
                if (beat < last && Reaches(beat + 1, level)) boxes.Add(Beam(x, StemX(beat + 1), level));
                else if (beat == first || !Reaches(beat - 1, level))
                    boxes.Add(Beam(x, x + (LeansLeft(beat, first, last) ? -Stub : Stub), level));
            }
    }

    /// <summary>Stubs and dots of a group point to the right at its start, else towards the shorter neighbour.</summary>
    public bool LeansLeft(int beat, int first, int last) =>
        beat != first && (beat == last || Beats[beat - 1].duration > Beats[beat + 1].duration);

    bool Reaches(int beat, int level) => Beats[beat].duration >= 8 << level;

    void TraceSingle(int beat, List<Rect> boxes)
    {
        int duration = Beats[beat].duration;
        if (Beats[beat].isEmpty == 1 || duration < 2) return;
        TraceStem(beat, boxes);
        float x = StemX(beat);
        for (int flag = 0; flag < FlagsOf(duration); flag++) boxes.Add(Beam(x - Overhang, x + Stub, flag));
    }

    void TraceStem(int beat, List<Rect> boxes)
    {
        if (Beats[beat].noteRenderArr is not [var note, ..]) return;
        float top = Beats[beat].duration == 2 ? Bottom + HalfNoteStem : RowOf(StringY, note.index);
        boxes.Add(new Rect(StemX(beat) - StemWidth / 2, Bottom, StemWidth, top - Bottom));
    }

    Rect Beam(float from, float to, int level) => new(from, Bottom - 2 * Overhang + BeamStep * level, to - from, BeamHeight);

    /// <summary>The first string lies on top.</summary>
    public static float RowOf(float[] stringY, int stringIndex) => stringY[Math.Max(0, stringY.Length - 1 - stringIndex)];

    public static float[] StringRows(int strings, float spaceHeight) =>
        [.. Enumerable.Range(0, strings).Select(i => spaceHeight * (i + 0.5f))];
}
