using System.Collections.Concurrent;
using System.Text.RegularExpressions;

namespace ContentBuild;

/// <summary>Says sentences written in pinyin and sings note names, from the recorded syllables of a folder. See docs/sounds.md.</summary>
public sealed partial class Voice(string folder)
{
    const int Rate = SoundRecipe.Rate, Neutral = 5;
    const int CrossFade = Rate * 25 / 1000, Edge = Rate * 12 / 1000;
    /// <summary>Where Debian's gcin-voice keeps the syllables that the folder does not have yet.</summary>
    const string Installed = "/usr/share/gcin-voice/ogg";

    /// <summary>The speaker's pitch in hertz at the start, middle and end of each tone.</summary>
    static readonly double[][] tones = [[], [397, 397, 397], [335, 350, 388], [230, 190, 185], [370, 310, 210]];
    /// <summary>A neutral syllable stands high after a third tone and low after a fourth.</summary>
    static readonly double[] neutralAfter = [250, 255, 280, 300, 205, 220];

    static readonly Dictionary<string, string> noteNames = new()
    {
        ["do"] = "dou",
        ["re"] = "rui",
        ["sol"] = "suo",
    };

    readonly ConcurrentDictionary<string, Lazy<Syllable>> syllables = new();

    [GeneratedRegex(@"([a-z]+)([1-5]?)|[^\s]")]
    private static partial Regex Word();

    /// <summary>"ni2 hao3, xiao3 peng2 you3." A syllable without a number is neutral.</summary>
    public float[] Say(string sentence)
    {
        List<float> said = [];
        int toneBefore = 0;
        foreach (Match word in Word().Matches(sentence))
        {
            if (!word.Groups[1].Success)
            {
                said.AddRange(new float[(int)(Rate * PauseOf(word.Value))]);
                toneBefore = 0;
                continue;
            }
            int tone = word.Groups[2].Length == 0 ? Neutral : int.Parse(word.Groups[2].Value);
            float[] sound = Spoken(word.Groups[1].Value, tone, toneBefore);
            Soften(sound);
            int overlap = toneBefore == 0 ? 0 : Math.Min(CrossFade, sound.Length);
            for (int i = 0; i < overlap; i++) said[said.Count - overlap + i] += sound[i];
            said.AddRange(sound[overlap..]);
            toneBefore = tone;
        }
        return [.. said];
    }

    static double PauseOf(string sign) => sign switch
    {
        "," => 0.22,
        "." or "!" or "?" => 0.38,
        _ => throw new FormatException($"'{sign}' is neither pinyin nor one of , . ! ?"),
    };

    float[] Spoken(string pinyin, int tone, int toneBefore)
    {
        if (tone == Neutral)
        {
            float[] light = AnyTone(pinyin).Reshape(0.15, share => neutralAfter[toneBefore] * (1 - 0.12 * share));
            return Array.ConvertAll(light, sample => sample * 0.7f);
        }
        if (Find(pinyin, tone) is { } recorded) return [.. recorded.Samples];
        double[] line = tones[tone];
        return AnyTone(pinyin).Reshape(0.25, share => share < 0.5
            ? double.Lerp(line[0], line[1], share * 2)
            : double.Lerp(line[1], line[2], share * 2 - 1));
    }

    /// <summary>A note name or any syllable, held at a MIDI pitch. The consonant takes its time from the note.</summary>
    /// <param name="lead">Seconds of the consonant. In a tune it comes before the beat, on which the vowel begins.</param>
    public float[] Sing(string name, float pitch, double seconds, out double lead)
    {
        Syllable syllable = AnyTone(noteNames.GetValueOrDefault(name, name));
        lead = syllable.Lead;
        float[] sung = syllable.Reshape(Math.Max(0.08, seconds - lead), _ => Waves.Hertz(pitch));
        Waves.Fade(sung, Math.Min(sung.Length / 3, Rate / 10));
        Soften(sung);
        return sung;
    }

    static void Soften(float[] sound)
    {
        for (int i = 0; i < Edge && i < sound.Length; i++) sound[i] *= i / (float)Edge;
        Waves.Fade(sound, CrossFade);
    }

    /// <summary>The level first tone bends best, the creaking third worst.</summary>
    Syllable AnyTone(string pinyin) =>
        ((int[])[1, 2, 4, Neutral, 3]).Select(tone => Find(pinyin, tone)).FirstOrDefault(found => found != null)
        ?? throw new FormatException($"'{pinyin}' is no pinyin, or it is new and Debian's gcin-voice is not installed");

    Syllable Find(string pinyin, int tone) => syllables.GetOrAdd(pinyin + tone, name => new(() =>
    {
        string file = Path.Combine(folder, name + ".ogg");
        string mark = tone switch { 1 => "", Neutral => "1", _ => tone.ToString() };
        string installed = $"{Installed}/{Zhuyin.Of(pinyin)}{mark}/5.ogg";
        if (!File.Exists(file) && File.Exists(installed)) File.Copy(installed, file, true);
        return File.Exists(file) ? new Syllable(file) : null;
    })).Value;
}
