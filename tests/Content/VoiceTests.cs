/*
 * Checks the syllables and sung notes that Voice makes from content/voice by listening to them
 * with the music engine's own pitch detector. PitchAt turns a place in a sound into a MIDI pitch,
 * and the tests compare such readings with each other or with the note asked for. The last test
 * looks at the raw samples instead, for gaps, jumps and silence.
 */
using ContentBuild;
using MusicEngine.Analysis;
using Xunit;

namespace Content;

public sealed class VoiceTests
{
    const int Rate = SoundRecipe.Rate;

    /// <summary>
    /// Static because xUnit makes a new instance for every case; this way the voice is loaded once.
    /// </summary>
    static readonly Voice voice = new(Path.Combine(Paths.FindRoot(), "content", "voice"));

    /// <summary>The MIDI pitch that the program's own ear hears around that share of a sound.</summary>
    static double PitchAt(float[] sound, double share)
    {
        float[] look = new float[PitchDetector.Window];
        // The window is centred on the share and steps Rate / Analyser.Rate samples at a time, to
        // give the detector its own rate. Places outside the sound read as 0.
        for (int i = 0; i < look.Length; i++)
            look[i] = sound.ElementAtOrDefault((int)(share * sound.Length) + (i - look.Length / 2) * Rate / Analyser.Rate);
        return 69 + 12 * Math.Log2(new PitchDetector().Read(look).Hertz / 440);
    }

    [Theory]
    [InlineData("yi1", -1.5, 1.5)]
    [InlineData("lai2", 1, 9)]
    [InlineData("ba4", -12, -2)]
    [InlineData("dou2", 1, 9)]
    public void A_syllable_goes_the_way_of_its_tone_also_where_that_was_not_recorded(string pinyin, double least, double most)
    {
        float[] said = voice.Say(pinyin);
        Assert.InRange(PitchAt(said, 0.8) - PitchAt(said, 0.4), least, most);
    }

    [Theory]
    [InlineData("deng2", "lai2")]
    [InlineData("hou4", "gao4")]
    public void A_syllable_that_was_not_recorded_is_as_high_as_others_of_its_tone(string made, string recorded) =>
        Assert.InRange(PitchAt(voice.Say(made), 0.5) - PitchAt(voice.Say(recorded), 0.5), -1.5, 1.5);

    [Theory]
    [InlineData("do", 60), InlineData("re", 62), InlineData("mi", 64), InlineData("fa", 65)]
    [InlineData("sol", 55), InlineData("la", 69), InlineData("ti", 71), InlineData("do", 72)]
    public void A_note_name_is_sung_in_tune_for_its_whole_length(string name, int pitch)
    {
        float[] sung = voice.Sing(name, pitch, 1, out _);
        Assert.InRange(sung.Length, Rate - 2, Rate + 2);
        foreach (double share in (double[])[0.3, 0.6, 0.85]) Assert.InRange(PitchAt(sung, share), pitch - 0.15, pitch + 0.15);
    }

    [Fact]
    public void A_sentence_has_no_gap_or_click_at_its_joins_and_pauses_at_a_comma()
    {
        const int Block = Rate / 50;
        float[] said = voice.Say("ni2 lai2 le");
        Assert.All(said.Chunk(Block).SkipLast(2), block => Assert.True(block.Max(MathF.Abs) > 0.01f));
        Assert.True(said.Zip(said.Skip(1), (a, b) => MathF.Abs(a - b)).Max() < 0.2f);
        // The chunks of a tenth of a second start at fixed places, so the pause must cover one of
        // them whole.
        Assert.Contains(voice.Say("ni3, lai2").Chunk(Block * 5), block => block.All(sample => sample == 0));
        Assert.Throws<FormatException>(() => voice.Say("xyz3"));
    }
}
