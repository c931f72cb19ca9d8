namespace MusicEngine.Chords;

public enum Difficulty { Simple, Middle, High, Complex }

/// <summary>
/// One way to play a chord. Strings run from the first of the tuning on; fret and
/// finger -1 is a string that stays silent, 0 an open one.
/// </summary>
public sealed class Fingering(int[] frets, int inversion)
{
    const int Index = 1;

    public int[] Frets { get; } = frets;
    /// <summary>0 with the root as the lowest tone, else the place of the lowest tone in the chord.</summary>
    public int Inversion { get; } = inversion;
    public int[] Fingers { get; private set; }
    /// <summary>Grows with fingers, stretch, a bar across the strings and silent strings between others.</summary>
    public int Effort { get; private set; }

    public Difficulty Difficulty =>
        Effort switch
        {
            <= 3 => Difficulty.Simple,
            <= 5 => Difficulty.Middle,
            <= 7 => Difficulty.High,
            _ => Difficulty.Complex,
        };

    /// <summary>Finds fingers for the frets. False when a hand has too few.</summary>
    public bool TakeInHand()
    {
        Fingers = Array.ConvertAll(Frets, fret => Math.Min(fret, 0));
        int[] pressed = [.. Enumerable.Range(0, Frets.Length).Where(s => Frets[s] > 0).OrderBy(s => Frets[s]).ThenBy(s => s)];
        int innerSilent = Frets.SkipWhile(fret => fret < 0).Count(fret => fret < 0);
        if (pressed.Length == 0)
        {
            Effort = innerSilent;
            return true;
        }

        int lowest = Frets[pressed[0]], atLowest = pressed.Count(s => Frets[s] == lowest);
        bool hasBar = atLowest > 1 && CanBar(lowest) && (pressed.Length > 4 || !Frets.Contains(0));
        int next = Index;
        foreach (int s in pressed)
        {
            if (hasBar && Frets[s] == lowest) Fingers[s] = Index;
            else Fingers[s] = hasBar ? ++next : next++;
        }
        int used = Fingers.Max(), stretch = Frets[pressed[^1]] - lowest;
        Effort = used + (hasBar ? 2 : 0) + Math.Max(0, stretch - 2) + 2 * innerSilent;
        return used <= 4;
    }

    /// <summary>The first finger lies across the strings, so none of those below it may sound open or stay silent.</summary>
    bool CanBar(int fret)
    {
        int from = Array.IndexOf(Frets, fret), to = Array.LastIndexOf(Frets, fret);
        for (int s = from; s <= to; s++) if (Frets[s] < fret) return false;
        return true;
    }
}
