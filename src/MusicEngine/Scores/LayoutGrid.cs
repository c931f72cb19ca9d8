namespace MusicEngine.Scores;

/// <summary>
/// The common x axis of all tracks: every moment at which some beat starts is a step, and its width follows from the time to the next one.
/// </summary>
public sealed class LayoutGrid
{
    public sealed class Column
    {
        public long[] Starts;
        /// <summary>Inside the measure; one entry more than there are steps, the last is the measure's width.</summary>
        public float[] X;
        public int FirstStep, Line;
        /// <summary>From the start of the score, or of the line when there are lines.</summary>
        public float Offset;
        public float Width => X[^1];

        public float At(long ticks, long length)
        {
            int i = Array.BinarySearch(Starts, ticks);
            if (i >= 0) return X[i];
            i = ~i - 1;
            long end = i + 1 < Starts.Length ? Starts[i + 1] : length;
            return X[i] + (X[i + 1] - X[i]) * Math.Clamp((ticks - Starts[i]) / (float)(end - Starts[i]), 0, 1);
        }
    }

    public readonly Column[] Columns;
    public readonly List<int> LineStarts = [0];
    public readonly int StepCount;
    public readonly float TotalWidth;

    public LayoutGrid(PlayedScore score, int[] tracks, Func<int, bool> isVoiceShown, float noteWidth, float lineWidth, float space)
    {
        Columns = new Column[score.Measures.Count];
        var starts = new SortedSet<long>();
        SignRoom roomBefore = null;
        for (int m = 0; m < Columns.Length; m++)
        {
            var measure = score.Measures[m];
            starts.Clear();
            foreach (int track in tracks)
            {
                var bar = score.BarOf(track, measure);
                AddStarts(bar.Beats);
                for (int v = 0; v < bar.Voices.Count; v++) if (isVoiceShown(v)) AddStarts(bar.Voices[v]);
            }

            var column = Columns[m] = new() { Starts = [.. starts], X = new float[starts.Count + 1], FirstStep = StepCount };
            var room = new SignRoom(score, tracks, isVoiceShown, measure, column.Starts);
            for (int i = 0; i < column.Starts.Length; i++)
            {
                long end = i + 1 < column.Starts.Length ? column.Starts[i + 1] : measure.Measure.Ticks;
                float byTime = noteWidth * Math.Max(1, 8 * (end - column.Starts[i]) / (float)Beat.Whole);
                column.X[i + 1] = column.X[i] + Math.Max(byTime, space * room.OfStep(i));
            }
            StepCount += column.Starts.Length;
            // The bar line, new signatures and the first accidentals stand behind the last note of the measure before.
            if (m > 0)
            {
                float[] before = Columns[m - 1].X;
                before[^1] = Math.Max(before[^1], before[^2] + space * room.OverBarLine(roomBefore));
                before[^1] += space * SignatureSpaces(score, tracks, m);
            }
            roomBefore = room;
        }
        TotalWidth = Columns.Sum(column => column.Width);
        BreakLines(lineWidth);

        void AddStarts(List<Beat> beats)
        {
            long at = 0;
            foreach (var beat in beats) { starts.Add(at); at += beat.Ticks; }
        }
    }

    /// <summary>How many staff spaces a new clef, key and time take with the bar line.</summary>
    static float SignatureSpaces(PlayedScore score, int[] tracks, int m)
    {
        var (before, now) = (score.Measures[m - 1], score.Measures[m]);
        float spaces = 0;
        if ((before.Measure.Numerator, before.Measure.Denominator) != (now.Measure.Numerator, now.Measure.Denominator))
            spaces += Math.Max(now.Measure.Numerator, now.Measure.Denominator) > 9 ? 4 : 2.4f;
        int old = before.Measure.Fifths, key = now.Measure.Fifths;
        if (old != key) spaces += 1 + 1.1f * (Math.Abs(key) + (old * key > 0 ? Math.Max(0, Math.Abs(old) - Math.Abs(key)) : Math.Abs(old)));
        if (tracks.Any(t => score.BarOf(t, before).Clef != score.BarOf(t, now).Clef)) spaces += 2.4f;
        if (score.AsPrinted && now.Measure.RepeatStart) spaces += 1.6f;
        if (score.AsPrinted && before.Measure.RepeatEnd > 0) spaces += 1.6f;
        return spaces > 0 ? spaces + 1 : 0;
    }

    /// <summary>Whole measures to a line. Full lines are stretched to the width, the last one keeps its own.</summary>
    void BreakLines(float lineWidth)
    {
        float width = 0;
        for (int m = 0; m < Columns.Length; m++)
        {
            if (lineWidth > 0 && width > 0 && width + Columns[m].Width > lineWidth)
            {
                Stretch(LineStarts[^1], m, lineWidth / width);
                LineStarts.Add(m);
                width = 0;
            }
            Columns[m].Line = LineStarts.Count - 1;
            width += Columns[m].Width;
        }
        if (lineWidth > 0 && width > lineWidth) Stretch(LineStarts[^1], Columns.Length, lineWidth / width);

        for (int m = 1; m < Columns.Length; m++)
            Columns[m].Offset = Columns[m].Line == Columns[m - 1].Line ? Columns[m - 1].Offset + Columns[m - 1].Width : 0;
    }

    void Stretch(int from, int to, float factor)
    {
        for (int m = from; m < to; m++)
            for (int i = 0; i < Columns[m].X.Length; i++) Columns[m].X[i] *= factor;
    }
}
