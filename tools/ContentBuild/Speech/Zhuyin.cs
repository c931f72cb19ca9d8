/*
 * Splits a syllable into initial and final, brings the y, w and ü spellings to one form, and joins
 * the signs of both from the tables: "shang" gives ㄕ and ㄤ.
 */
namespace ContentBuild;

/// <summary>Spells a pinyin syllable in the phonetic signs by which the voice's recordings are named.</summary>
static class Zhuyin
{
    /// <summary>
    /// The first match wins, so "zh", "ch" and "sh" must stand before "z", "c" and "s".
    /// </summary>
    static readonly (string Letters, string Signs)[] initials = Pairs(
        "zh ㄓ ch ㄔ sh ㄕ b ㄅ p ㄆ m ㄇ f ㄈ d ㄉ t ㄊ n ㄋ l ㄌ g ㄍ k ㄎ h ㄏ j ㄐ q ㄑ x ㄒ r ㄖ z ㄗ c ㄘ s ㄙ");

    static readonly Dictionary<string, string> finals = Pairs(
        "a ㄚ o ㄛ e ㄜ ai ㄞ ei ㄟ ao ㄠ ou ㄡ an ㄢ en ㄣ ang ㄤ eng ㄥ er ㄦ ong ㄨㄥ "
        + "i ㄧ ia ㄧㄚ io ㄧㄛ ie ㄧㄝ iao ㄧㄠ iu ㄧㄡ iou ㄧㄡ ian ㄧㄢ in ㄧㄣ iang ㄧㄤ ing ㄧㄥ iong ㄩㄥ "
        + "u ㄨ ua ㄨㄚ uo ㄨㄛ uai ㄨㄞ ui ㄨㄟ uei ㄨㄟ uan ㄨㄢ un ㄨㄣ uen ㄨㄣ uang ㄨㄤ ueng ㄨㄥ "
        + "v ㄩ ve ㄩㄝ ue ㄩㄝ van ㄩㄢ vn ㄩㄣ").ToDictionary();

    static (string, string)[] Pairs(string words) => [.. words.Split(' ').Chunk(2).Select(pair => (pair[0], pair[1]))];

    /// <summary>Null for what is no syllable. "v" stands for ü.</summary>
    public static string Of(string pinyin)
    {
        (string letters, string initial) = Array.Find(initials, pair => pinyin.StartsWith(pair.Letters));
        // Without an initial, as in "an", letters is null and the whole word is the final.
        string final = pinyin[(letters?.Length ?? 0)..];
        // In "zhi" or "si" the i has no sign; the initial alone is the syllable.
        if (final == "i" && letters is "zh" or "ch" or "sh" or "r" or "z" or "c" or "s") return initial;
        // "xue" gives "ve", "you" gives "iou", "wei" gives "uei". "yu" is tried before plain "y",
        // or "yuan" would end as "iuan".
        final = (letters, final) switch
        {
            ("j" or "q" or "x", ['u', .. string rest]) => "v" + rest,
            (null, ['y', 'u', .. string rest]) => "v" + rest,
            (null, ['y', 'i', .. string rest]) => "i" + rest,
            (null, ['y', .. string rest]) => "i" + rest,
            (null, "wu") => "u",
            (null, ['w', .. string rest]) => "u" + rest,
            _ => final,
        };
        return finals.TryGetValue(final, out string signs) ? initial + signs : null;
    }
}
