using StageEngine;
using StgComm;

namespace CSAppScripts;

/// <summary>The 88 keys, numbered from 0 (A0) to 87 (C8); a key's MIDI pitch is its number plus 21.</summary>
public static class PianoKeys
{
    public const int Count = 88, LowestPitch = 21;
    static readonly string[] Letters = ["C", "C#", "D", "D#", "E", "F", "F#", "G", "G#", "A", "A#", "B"];
    static readonly string[] Groups = ["大字2组", "大字1组", "大字组", "小字组", "小字1组", "小字2组", "小字3组", "小字4组", "小字5组"];

    public static bool IsBlack(int key) => Letters[(key + LowestPitch) % 12].Length == 2;
    /// <summary>Whether a tune needs more than the white keys.</summary>
    public static bool HasBlack(IEnumerable<int> pitches) => pitches.Any(pitch => IsBlack(pitch - LowestPitch));

    public static readonly int[] White = [.. Enumerable.Range(0, Count).Where(key => !IsBlack(key))];
    public static readonly int[] Black = [.. Enumerable.Range(0, Count).Where(IsBlack)];

    /// <summary>What the keys are called in every keyboard template, like "40-C  -小字1组".</summary>
    public static readonly string[] Names = [.. Enumerable.Range(0, Count).Select(NameOf)];

    static string NameOf(int key)
    {
        int pitch = key + LowestPitch;
        string letter = Letters[pitch % 12], blanks = key switch { 0 => "    ", 1 => " ", _ => letter.Length == 2 ? "" : "  " };
        return FormattableString.Invariant($"{key + 1:00}-{letter}{blanks}-{Groups[pitch / 12 - 1]}");
    }

    /// <summary>
    /// Colours a key. A black one is a dark picture, on which no colour would show: it takes a light one for as long as it is coloured.
    /// White and black are how it looks at rest.
    /// </summary>
    /// <param name="blackKey">The picture of a black key at rest, if it has one.</param>
    public static void Paint(Image key, Color color, Sprite blackKey)
    {
        bool isPictured = key.Object.Tag != "white" && blackKey != null, isAtRest = color == Color.white || color == Color.black;
        if (isPictured) key.Sprite = isAtRest ? blackKey : MainAssetsManager.Load<Sprite>("Art/ui/key-lit");
        key.Color = isPictured && isAtRest ? Color.white : color;
    }
}
