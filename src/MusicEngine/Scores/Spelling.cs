namespace MusicEngine.Scores;

/// <summary>How a pitch is written in a key: the step it stands on and the sharp or flat before it.</summary>
public readonly record struct Spelling(int Step, int Alteration)
{
    /// <summary>Counted in letters from the lowest C of MIDI; middle C.</summary>
    public const int MiddleC = 35;

    static readonly int[] Naturals = [0, 2, 4, 5, 7, 9, 11];
    static readonly int[] SharpOrder = [3, 0, 4, 1, 5, 2, 6];

    /// <summary>What the key signature does to a letter (C = 0).</summary>
    public static int OfKey(int letter, int fifths)
    {
        int place = Array.IndexOf(SharpOrder, letter);
        return place < fifths ? 1 : 6 - place < -fifths ? -1 : 0;
    }

    /// <summary>Whether it needs an accidental after those written so far in the measure, by step; it is one of them afterwards.</summary>
    public bool IsNewIn(Dictionary<int, int> written, int fifths)
    {
        if (written.GetValueOrDefault(Step, OfKey(Step % 7, fifths)) == Alteration) return false;
        written[Step] = Alteration;
        return true;
    }

    /// <summary>Staff position of the step: 0 bottom line, 8 top line.</summary>
    public int PositionIn(int clef) => Step - clef switch { 2 => 25, 3 => 31, 4 => 29, _ => 37 };

    /// <param name="wish">1 asks for a sharp, -1 for a flat, 0 for what the key suggests.</param>
    public static Spelling Of(int pitch, int fifths, int wish)
    {
        int tone = pitch % 12;
        if (wish != 0 && Array.IndexOf(Naturals, (tone - wish + 12) % 12) is int wished and >= 0) return At(pitch, wished, wish);
        for (int letter = 0; letter < 7; letter++)
            if ((Naturals[letter] + OfKey(letter, fifths) + 12) % 12 == tone) return At(pitch, letter, OfKey(letter, fifths));
        if (Array.IndexOf(Naturals, tone) is int natural and >= 0) return At(pitch, natural, 0);

        // The raised fourth and the lowered seventh are written so in every key.
        int degree = (tone - fifths * 7 % 12 + 24) % 12;
        int alteration = degree == 10 ? -1 : degree == 6 || fifths >= 0 ? 1 : -1;
        return At(pitch, Array.IndexOf(Naturals, (tone - alteration + 12) % 12), alteration);
    }

    static Spelling At(int pitch, int letter, int alteration) => new((pitch - alteration + 12) / 12 * 7 - 7 + letter, alteration);

    /// <summary>Digit 1 to 7 counted from the key's tonic, and its octave: 0 from the tonic above middle C on.</summary>
    public (int Digit, int Octave) NumberedIn(int fifths)
    {
        int distance = Step - MiddleC - ((fifths * 4 % 7) + 7) % 7;
        int octave = (int)Math.Floor(distance / 7.0);
        return (distance - octave * 7 + 1, octave);
    }
}
