/*
 * Turns the printed measures into the row that is heard, each with its start time in seconds.
 * Unroll puts count-in copies of the first measure in front, then takes indexes from Follow, or
 * the printed order when asked for it. Follow yields its indexes lazily, so the size limit inside
 * Unroll can stop the walk while it is still running. Has, Find and LastEnding read the marks that
 * steer Follow.
 */
namespace MusicEngine.Scores;

/// <summary>A measure as it comes up while playing.</summary>
public sealed class PlayedMeasure
{
    /// <summary>Index in the printed score, or -1 for a count-in measure.</summary>
    public int Source;
    /// <summary>
    /// The score's own object, shared by all its repeats; only a count-in measure has a copy.
    /// </summary>
    public Measure Measure;
    /// <summary>Seconds from the start, count-in included.</summary>
    public double Start;
    /// <summary>
    /// 4/4 at tempo 100 gives 240 / 100 = 2.4 seconds.
    /// </summary>
    public double Seconds => Measure.Seconds(Measure.Ticks);
}

/// <summary>Follows repeats, endings and jumps, so that everything after it sees one straight row of measures.</summary>
public static class PlayOrder
{
    const int MaxMeasures = 20_000;

    public static List<PlayedMeasure> Unroll(ScoreDocument score, int headMeasures, bool asPrinted = false)
    {
        var order = new List<PlayedMeasure>();
        double time = 0;
        void Add(int source, Measure measure)
        {
            if (order.Count == MaxMeasures) throw new ScoreException($"with its repeats the score has more than {MaxMeasures} measures");
            order.Add(new() { Source = source, Measure = measure, Start = time });
            time += order[^1].Seconds;
        }

        for (int i = 0; i < headMeasures; i++) Add(-1, score.Measures[0].Copy());
        foreach (int source in asPrinted ? Enumerable.Range(0, score.Measures.Count) : Follow(score.Measures))
            Add(source, score.Measures[source]);
        return order;
    }

    static IEnumerable<int> Follow(List<Measure> measures)
    {
        var jumped = new HashSet<(int, int)>();
        // jump is 0 until the first jump, 9 after a plain one or once a coda is reached, and
        // otherwise the JumpEnds code, whose tens digit tells where to leave.
        int repeatFrom = 0, pass = 1, jump = 0;
        bool wasEnding = false;
        for (int i = 0; i < measures.Count;)
        {
            var measure = measures[i];
            // Coming back to repeatFrom has to keep pass, so only a different start, or the first
            // measure after a run of endings, begins a new section.
            if ((measure.RepeatStart && i != repeatFrom) || (wasEnding && measure.Voltas == null)) (repeatFrom, pass) = (i, 1);
            wasEnding = measure.Voltas != null;

            // After a jump only the last ending is played, and nothing is repeated again.
            if (measure.Voltas != null && !measure.Voltas.Contains(jump == 0 ? pass : LastEnding(measures, i))) { i++; continue; }
            yield return i;

            // A, B with ending 1 and RepeatEnd 2, then C with ending 2 play as A B A C. Without
            // clearing wasEnding, A would look like a new section and pass would fall back to 1.
            if (jump == 0 && pass < measure.RepeatEnd) { pass++; i = repeatFrom; wasEnding = false; continue; }
            if (measure.RepeatEnd > 0 && measure.Voltas == null) (repeatFrom, pass) = (i + 1, 1);

            if (jump / 10 == 3 && Has(measure.JumpStarts, 1)) yield break;
            if (jump / 10 == 1 && Has(measure.JumpEnds, 4) && Find(measures, 4) is int coda and >= 0) { i = coda; jump = 9; continue; }
            if (jump / 10 == 2 && Has(measure.JumpEnds, 5) && Find(measures, 5) is int second and >= 0) { i = second; jump = 9; continue; }

            int next = i + 1;
            foreach (int end in measure.JumpEnds ?? [])
            {
                // Codes 4 and 5 act only in the checks above. Any other jump is taken once per
                // measure, or the walk would circle.
                if (end is 4 or 5 || !jumped.Add((i, end))) continue;
                // Code 32 goes to mark 2, and 32 / 10 = 3 then makes the Fine measure the last
                // one.
                int target = end % 10 == 1 ? 0 : Find(measures, end % 10);
                if (target < 0) continue;
                (next, jump) = (target, end < 10 ? 9 : end);
                break;
            }
            i = next;
        }
    }

    static bool Has(int[] flags, int flag) => flags != null && flags.Contains(flag);
    static int Find(List<Measure> measures, int mark) => measures.FindIndex(m => Has(m.JumpStarts, mark));

    /// <summary>
    /// Endings [1, 2] and [3] side by side give 3, from whichever of the two measures the search
    /// starts.
    /// </summary>
    static int LastEnding(List<Measure> measures, int at)
    {
        while (at > 0 && measures[at - 1].Voltas != null) at--;
        int last = 0;
        for (; at < measures.Count && measures[at].Voltas != null; at++) last = Math.Max(last, measures[at].Voltas.Max());
        return last;
    }
}
