using com.quorble.BGT.structs;

namespace CSGames;

/// <summary>Where clefs, signs and ledger lines stand. Positions count half spaces from the lowest line, heights begin there too.</summary>
public static class BirdNotation
{
    const int Bass = 2, Alto = 3, Tenor = 4;
    /// <summary>In white keys from the C of octave 0.</summary>
    public const int MiddleC = 28;
    const float LedgerThickness = 4;
    static readonly int[] naturals = [0, 2, 4, 5, 7, 9, 11];
    /// <summary>Of a key's signs in their order, under the treble clef.</summary>
    static readonly int[] sharps = [8, 5, 9, 6, 3, 7, 4], flats = [4, 7, 3, 6, 2, 5, 1];

    /// <summary>The note on the lowest line, in white keys from the C of octave 0.</summary>
    public static int LowestLine(int clef) => clef switch { Bass => 18, Alto => 24, Tenor => 22, _ => 30 };

    /// <summary>Of a note by its letter, in the octave in which it is written: 1 for middle c, 7 for the b and 8 for the c above it.</summary>
    public static int NumberOf(in BeatRender beat, in MeasureRender measure) =>
        LowestLine(measure.clef) + beat.noteRenderArr[0].positionIndex - MiddleC + 1;

    /// <param name="whiteKey">From the C of octave 0.</param>
    public static int PitchOf(int whiteKey) => 12 * (whiteKey / 7 + 1) + naturals[whiteKey % 7];

    /// <summary>Of a note of its own measure, shown under the clef of another.</summary>
    public static int PositionOf(in BeatRender beat, in MeasureRender own, in MeasureRender shown) =>
        beat.noteRenderArr[0].positionIndex + LowestLine(own.clef) - LowestLine(shown.clef);

    /// <summary>
    /// Semitones that a note lies above its white key. A bird stands alone, so an earlier sign in the measure does not count.
    /// </summary>
    public static int Alteration(int pitch, int position, int clef) => ((pitch - naturals[Letter(position, clef)]) % 12 + 18) % 12 - 6;

    /// <summary>1 when the note is higher than the key has it, 0 when lower, else -1.</summary>
    public static int GetHalfNoteType(int pitch, int position, in MeasureRender measure)
    {
        int letter = Letter(position, measure.clef), ofKey = 0;
        for (int i = 0; i < Math.Min(Math.Abs(Fifths(measure)), sharps.Length); i++)
            if (Letter((Fifths(measure) > 0 ? sharps : flats)[i], 1) == letter) ofKey = Math.Sign(Fifths(measure));
        int beside = Alteration(pitch, position, measure.clef) - ofKey;
        return beside > 0 ? 1 : beside < 0 ? 0 : -1;
    }

    /// <summary>For the sign that stands before the note; empty without one.</summary>
    public static string WordFor(int pitch, int position, in MeasureRender measure) =>
        GetHalfNoteType(pitch, position, measure) < 0 ? ""
            : Alteration(pitch, position, measure.clef) switch { > 0 => "升", < 0 => "降", _ => "还原" };

    /// <summary>Sharps, or flats below zero; the tens of a key say whether it is major or minor.</summary>
    public static int Fifths(in MeasureRender measure) => measure.key % 10;

    static int Letter(int position, int clef) => ((LowestLine(clef) + position) % 7 + 7) % 7;

    public static Sprite SignOf(int alteration)
    {
        BGSpriteSet set = BGSpriteSet.Instance;
        return alteration > 0 ? set.asc : alteration < 0 ? set.desc : set.natural;
    }

    public static Image DrawSign(SceneObject parent, string name, int alteration, float x, int position, float spaceHeight)
    {
        // The belly of a flat is its lower third.
        float lift = alteration < 0 ? 0.53f : 0;
        return BGSpriteSet.Glyph(parent, name, SignOf(alteration), new(x, (position / 2f + lift) * spaceHeight), spaceHeight);
    }

    public static Image DrawClef(SceneObject parent, int clef, float x, float spaceHeight)
    {
        BGSpriteSet set = BGSpriteSet.Instance;
        (Sprite sprite, float middle) = clef switch
        {
            Bass => (set.lowF4, 2.25f),
            Alto => (set.centerC3, 2),
            Tenor => (set.centerC3, 3),
            _ => (set.highG2, 1.88f),
        };
        return BGSpriteSet.Glyph(parent, "celfNode", sprite, new(x, middle * spaceHeight), spaceHeight);
    }

    public static void DrawKey(SceneObject parent, in MeasureRender measure, float x, float spaceHeight, Color ink)
    {
        int shift = measure.clef switch { Bass => -2, Alto => -1, Tenor => 1, _ => 0 };
        for (int i = 0; i < Math.Min(Math.Abs(Fifths(measure)), sharps.Length); i++)
        {
            int position = (Fifths(measure) > 0 ? sharps : flats)[i] + shift;
            if (measure.clef == Tenor && position > 8) position -= 7;
            DrawSign(parent, "keyNode", Fifths(measure), x + i * 0.75f * spaceHeight, position, spaceHeight).Color = ink;
        }
    }

    public static void DrawLedgerLines(SceneObject parent, int lowest, int highest, float width, float spaceHeight)
    {
        void Draw(int k) =>
            BGSpriteSet.Picture(parent, "stringNode", null, new(0, k * spaceHeight / 2), new(width, LedgerThickness), BGSpriteSet.Ink);
        for (int k = -2; k >= lowest; k -= 2) Draw(k);
        for (int k = 10; k <= highest; k += 2) Draw(k);
    }
}
