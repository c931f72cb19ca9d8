namespace CSGames;

/// <summary>What the keys that are down are to the note or chord that is asked for. They count in any octave.</summary>
public enum KeyTouch { Wrong, PartOfChord, Right }

public static class KeyTouches
{
    const int Octave = 12;

    public static bool IsSameKey(int pitch, int other) => (pitch - other) % Octave == 0;

    /// <summary>The same key in the nearest octave that is on the screen.</summary>
    public static int Shown(int pitch, int lowest, int highest)
    {
        while (pitch < lowest) pitch += Octave;
        while (pitch > highest) pitch -= Octave;
        return pitch;
    }

    /// <param name="down">The keys that are down, the one that was struck last first, as <see cref="KeyboardManager"/> tells them.</param>
    /// <param name="written">With the notes that are only held on: who strikes one of those again is not wrong.</param>
    public static KeyTouch Of(int[] down, int[] asked, int[] written = null)
    {
        if (!(written ?? asked).Any(pitch => IsSameKey(pitch, down[0]))) return KeyTouch.Wrong;
        return asked.All(pitch => down.Any(key => IsSameKey(pitch, key))) ? KeyTouch.Right : KeyTouch.PartOfChord;
    }
}
