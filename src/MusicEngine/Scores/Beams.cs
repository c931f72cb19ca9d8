using com.quorble.BGT;

namespace MusicEngine.Scores;

/// <summary>Which beats hang together on a beam, which way their stems point and how far they reach.</summary>
public static unsafe class Beams
{
    /// <summary>
    /// Sizes of the groups, in beats. Only eighths and shorter notes of one metre beat join; rests at the edges stay outside.
    /// </summary>
    public static List<int> Group(List<Beat> beats, Measure measure, int[] asked)
    {
        long pulse = Beat.Whole / measure.Denominator;
        int pulses = measure.Denominator < 8 ? 1 : measure.Numerator % 3 == 0 ? 3 : 2;
        var ends = new List<long>();
        if (asked != null) foreach (int pulsesOfGroup in asked) ends.Add((ends.Count > 0 ? ends[^1] : 0) + pulsesOfGroup * pulse);
        int UnitOf(long at) => asked == null ? (int)(at / (pulse * pulses)) : ends.FindIndex(e => at < e);

        var groups = new List<int>();
        long at = 0;
        int size = 0, unit = 0;
        for (int i = 0; i < beats.Count; i++)
        {
            bool isOpen = size > 0 && beats[i].Duration >= 8 && beats[i - 1].Duration >= 8 && UnitOf(at) == unit;
            if (!isOpen) Close(i);
            unit = UnitOf(at);
            size++;
            at += beats[i].Ticks;
        }
        Close(beats.Count);
        return groups;

        void Close(int end)
        {
            int from = end - size, to = end;
            for (; from < to && beats[from].IsRest; from++) groups.Add(1);
            while (to > from && beats[to - 1].IsRest) to--;
            if (to > from) groups.Add(to - from);
            for (; to < end; to++) groups.Add(1);
            size = 0;
        }
    }

    /// <param name="forced">1 or -1 when several voices share the staff, else 0.</param>
    public static void SetStems(BGTParse_Internal.BeatRender* beats, int count, float space, int forced)
    {
        int sum = 0, sounding = 0, shortest = 1;
        for (int i = 0; i < count; i++)
        {
            if (beats[i].length == 0) continue;
            // Of a chord only the outer notes count.
            sum += beats[i].minPositionIndex + beats[i].maxPositionIndex;
            sounding++;
            shortest = Math.Max(shortest, beats[i].duration);
        }
        if (sounding == 0) return;

        int direction = forced != 0 ? forced : sum < 8 * sounding ? 1 : -1;
        for (int i = 0; i < count; i++)
        {
            beats[i].direction = (sbyte)direction;
            if (beats[i].length == 0) continue;
            float low = beats[i].minPositionIndex * space / 2, high = beats[i].maxPositionIndex * space / 2;
            beats[i].startY = direction > 0 ? low : high;
            // Stems of notes far off the staff reach back to its middle line.
            beats[i].endY = direction > 0 ? Math.Max(high + 3.5f * space, 2 * space) : Math.Min(low - 3.5f * space, 2 * space);
            ShiftSeconds(ref beats[i]);
        }
        if (count > 1) Align(beats, count, space, direction, shortest, forced);
    }

    /// <summary>Puts the free ends on one straight line that keeps every stem long enough.</summary>
    static void Align(BGTParse_Internal.BeatRender* beats, int count, float space, int direction, int shortest, int forced)
    {
        float first = beats[0].beatOffsetMeasureWidth, last = beats[count - 1].beatOffsetMeasureWidth;
        float slope = Math.Clamp(beats[count - 1].endY - beats[0].endY, -space, space) / (last - first);
        float stem = (shortest >= 32 ? 4 : 3) * space, start = float.MinValue;
        for (int i = 0; i < count; i++)
        {
            bool isRest = beats[i].length == 0;
            float outer = isRest ? EdgeOfRest(beats[i].duration, direction, forced) * space
                : (direction > 0 ? beats[i].maxPositionIndex : beats[i].minPositionIndex) * space / 2;
            start = Math.Max(start, direction * (outer - slope * (beats[i].beatOffsetMeasureWidth - first)) + (isRest ? 0.6f * space : stem));
        }
        for (int i = 0; i < count; i++) beats[i].endY = direction * start + slope * (beats[i].beatOffsetMeasureWidth - first);
    }

    /// <summary>In spaces, on the beam's side. With several voices their rests make room for each other.</summary>
    static float EdgeOfRest(int duration, int direction, int forced) =>
        (direction > 0 ? duration >= 32 ? 3.75f : 2.75f : duration >= 64 ? -1 : duration >= 16 ? 0 : 1)
        + (forced > 0 ? 2 : 3 * forced);

    /// <summary>Of two heads on neighbouring steps one moves to the other side of the stem.</summary>
    static void ShiftSeconds(ref BGTParse_Internal.BeatRender beat)
    {
        bool isShifted = false;
        for (int i = 1; i < beat.length; i++)
        {
            BGTParse_Internal.NoteRender* note = beat.noteRenderLinearArr[beat.direction > 0 ? i : beat.length - 1 - i];
            BGTParse_Internal.NoteRender* before = beat.noteRenderLinearArr[beat.direction > 0 ? i - 1 : beat.length - i];
            isShifted = !isShifted && Math.Abs(note->positionIndex - before->positionIndex) < 2;
            note->direction = (sbyte)(isShifted ? -beat.direction : 0);
        }
    }
}
