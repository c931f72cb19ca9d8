using CSAppScripts;

namespace pianoFinger.code;

/// <summary>The keyboard by MIDI pitch. Pitches beyond its ends count as its last keys.</summary>
public static class Constant
{
    public const int LastWhite = 51;

    public static readonly int[] blackKeyIndexArr = Array.ConvertAll(PianoKeys.Black, key => key + PianoKeys.LowestPitch);
    public static readonly int[] whiteKeyIndexArr = Array.ConvertAll(PianoKeys.White, key => key + PianoKeys.LowestPitch);

    public static bool KeyIsWhite(int key) => Array.BinarySearch(blackKeyIndexArr, key) < 0;
    public static bool AllKeyIsWhite(IEnumerable<MidiEvent> events) => events.All(note => KeyIsWhite(note.key));

    /// <summary>The place among the white keys; a black key has that of the one above it.</summary>
    public static int WhiteAbove(int key) => BasePianoFingerProcess.getKeyIndexOfWhite(KeyIsWhite(key) ? key : key + 1);
    public static int WhiteKeyAt(int place) => whiteKeyIndexArr[Math.Clamp(place, 0, LastWhite)];
}
