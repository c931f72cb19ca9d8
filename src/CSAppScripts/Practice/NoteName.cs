using com.quorble.BGT.structs;

namespace CSAppScripts;

/// <summary>By what a note has its name.</summary>
public enum NameKind
{
    /// <summary>The letter that it stands on: c is do in every key, as on note heads, keys and bells. A sign does not change it.</summary>
    Letter,
    /// <summary>Its place in the scale of the key, whose first note is do. A note between two places has none.</summary>
    Degree,
}

/// <summary>The one name of a note, for all that a child sees, hears and answers: 1 for do up to 7 for ti, or 0 when it has none.</summary>
public static class NoteName
{
    /// <summary>Of each key from a c upwards.</summary>
    static readonly int[] names = [1, 0, 2, 0, 3, 4, 0, 5, 0, 6, 0, 7];

    /// <param name="key">Of the note's measure.</param>
    public static int Of(in BeatRender beat, in NoteRender note, int key, NameKind kind)
    {
        // The last digit of a key is its number of sharps, or of flats when it is negative.
        int fifths = key % 10;
        return kind == NameKind.Letter
            ? (note.numbered1 + 6 + (fifths * 4 % 7 + 7) % 7) % 7 + 1
            : Of(PitchOf(beat, note) - 7 * fifths);
    }

    /// <summary>Of the bell or white key that sounds a pitch; a black one has none.</summary>
    public static int Of(int pitch) => names[(pitch % 12 + 12) % 12];

    /// <summary>What stands before a name whose own white key does not sound the pitch: "♯" or "♭". Else nothing.</summary>
    public static string SignOf(int pitch, int name) => Of(pitch) == name ? "" : Of(pitch - 1) == name ? "♯" : "♭";

    /// <summary>A note itself has only its fret, and no two of a beat share a string.</summary>
    public static int PitchOf(in BeatRender beat, in NoteRender note)
    {
        int place = note.index;
        return beat.pitchArr[Array.FindIndex(beat.noteRenderArr, other => other.index == place)];
    }
}
