namespace MusicEngine.Chords;

/// <summary>Finds all ways to play a chord on an instrument.</summary>
public static class FingeringFinder
{
    const int HighestPosition = 12, HandWidth = 4;

    /// <param name="tuning">Pitches of the open strings.</param>
    /// <param name="root">0 for C to 11 for B.</param>
    /// <param name="intervals">Semitones above the root, without the root.</param>
    public static List<Fingering> Find(int[] tuning, int root, int[] intervals, bool withInversions)
    {
        int[] tones = [root, .. intervals.Select(interval => (root + interval + 12) % 12)];
        int[] needed = [.. Needed(intervals).Select(interval => (root + interval + 12) % 12)];
        var isTone = new bool[12];
        foreach (int tone in tones) isTone[tone] = true;
        var found = new List<Fingering>();
        if (tuning.Length == 0) return found;
        for (int position = 1; position <= HighestPosition; position++) Try(new int[tuning.Length], 0, position);
        return
        [.. found.OrderBy(f => f.Inversion)
            .ThenBy(f => f.Effort)
            .ThenBy(f => f.Frets.Where(fret => fret > 0).DefaultIfEmpty(0).Min())];

        void Try(int[] frets, int s, int position)
        {
            if (s == tuning.Length)
            {
                Check(frets, position);
                return;
            }
            for (int fret = -1; fret < position + HandWidth; fret++)
            {
                if (fret > 0 && fret < position) continue;
                if (fret >= 0 && !isTone[(tuning[s] + fret) % 12]) continue;
                frets[s] = fret;
                Try(frets, s + 1, position);
            }
        }

        void Check(int[] frets, int position)
        {
            // Every shape belongs to the position of its lowest finger; all open strings to the first.
            int lowest = frets.Where(fret => fret > 0).DefaultIfEmpty(1).Min();
            if (lowest != position || !IsPlayable(frets)) return;
            int[] sounding = [.. Enumerable.Range(0, frets.Length).Where(s => frets[s] >= 0).Select(s => tuning[s] + frets[s])];
            if (!needed.All(tone => sounding.Any(pitch => pitch % 12 == tone))) return;
            int inversion = Array.IndexOf(tones, sounding.Min() % 12);
            if (inversion > 0 && !withInversions) return;
            var fingering = new Fingering((int[])frets.Clone(), inversion);
            if (fingering.TakeInHand()) found.Add(fingering);
        }
    }

    /// <summary>Silent strings lie on the outer side, where the hand strikes past them; one more may be damped between others.</summary>
    static bool IsPlayable(int[] frets)
    {
        int outer = frets.TakeWhile(fret => fret < 0).Count(), silent = frets.Count(fret => fret < 0);
        return frets[^1] >= 0 && silent - outer <= 1 && frets.Length - silent >= Math.Min(4, frets.Length);
    }

    /// <summary>Big chords leave out what is least missed: the plain fifth and the tones between the seventh and the last.</summary>
    static IEnumerable<int> Needed(int[] intervals)
    {
        yield return 0;
        for (int i = 0; i < intervals.Length; i++)
        {
            bool canBeMissed = intervals.Length >= 4 && (intervals[i] == 7 || i >= 3 && i < intervals.Length - 1);
            if (!canBeMissed) yield return intervals[i];
        }
    }
}
