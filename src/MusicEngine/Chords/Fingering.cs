namespace MusicEngine.Chords;

public enum Difficulty { Simple, Middle, High, Complex }

/// <summary>
/// One way to play a chord. Strings run from the first of the tuning on; fret and
/// finger -1 is a string that stays silent, 0 an open one.
/// </summary>
public sealed class Fingering(int[] frets, int inversion)
{
    const int Index = 1, LastFinger = 4;
    /// <summary>Up to this fret a hand without a bar stays at the nut, where each finger has the fret of its number.</summary>
    const int FretsAtNut = 3;
    const int EasyFrets = 4, LeastBeyond = 4;

    /// <summary>All choices of fingers, those without the first finger before those with it.</summary>
    static readonly int[][] hands = [.. Enumerable.Range(0, 1 << LastFinger)
        .Reverse()
        .Select(chosen => Enumerable.Range(Index, LastFinger).Where(finger => (chosen >> finger - Index & 1) != 0).ToArray())];

    public int[] Frets { get; } = frets;
    /// <summary>0 with the root as the lowest tone, else the place of the lowest tone in the chord.</summary>
    public int Inversion { get; } = inversion;
    public int[] Fingers { get; private set; }
    /// <summary>
    /// Grows with fingers, stretch, a bar across the strings and silent strings between others. Far up the neck nothing is simple.
    /// </summary>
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
        int[] single = hasBar ? pressed[atLowest..] : pressed;
        int used = single.Length + (hasBar ? 1 : 0), highest = Frets[pressed[^1]];
        if (used > LastFinger) return false;

        if (hasBar) foreach (int s in pressed[..atLowest]) Fingers[s] = Index;
        int position = highest <= FretsAtNut && !hasBar ? 1 : lowest;
        int[] fingers = Nearest(Array.ConvertAll(single, s => Frets[s] - position + 1), hasBar ? Index + 1 : Index);
        for (int i = 0; i < single.Length; i++) Fingers[single[i]] = fingers[i];
        Effort = used + (hasBar ? 2 : 0) + Math.Max(0, highest - lowest - 2) + 2 * innerSilent;
        if (highest > EasyFrets) Effort = Math.Max(Effort, LeastBeyond);
        return true;
    }

    /// <summary>One finger for each place, in order, as near as can be to the finger that has this place.</summary>
    static int[] Nearest(int[] places, int first) =>
        hands.Where(hand => hand.Length == places.Length && hand.All(finger => finger >= first))
            .MinBy(hand => hand.Zip(places, (finger, place) => Math.Abs(finger - place)).Sum());

    /// <summary>The first finger lies across the strings, so none of those below it may sound open or stay silent.</summary>
    bool CanBar(int fret)
    {
        int from = Array.IndexOf(Frets, fret), to = Array.LastIndexOf(Frets, fret);
        for (int s = from; s <= to; s++) if (Frets[s] < fret) return false;
        return true;
    }
}
