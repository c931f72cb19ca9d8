/*
 * Checks the singing practice of MusicPracticeManager: how recognised digits are matched to the
 * beats, and what a recorded run leaves on disk. The run is moved by frames and by a manual audio
 * device, and the answer of the speech service is handed in as JSON. Since the device is static,
 * it is taken out again after each test.
 */
using CSAppScripts;
using MusicEngine.Audio;
using StageEngine;
using Tests.App;
using Xunit;

namespace Tests.Piano;

[Collection("stage")]
public sealed class SingingPracticeTests : IDisposable
{
    public void Dispose() => AudioSystem.Use(null);

    [Theory]
    [InlineData(new[] { 5 }, new[] { 8 }, "1")]
    [InlineData(new[] { 1, 2, 3 }, new[] { 1, 3 }, "101")]
    [InlineData(new[] { 1, 2 }, new[] { 9, 1, 2 }, "11")]
    [InlineData(new[] { 1, 2 }, new int[0], "00")]
    public void Guesses_find_their_beats(int[] digits, int[] guesses, string sung) =>
        Assert.Equal(sung, string.Concat(MusicPracticeManager._compareNumberedAndGuessList(digits, guesses)));

    [Fact]
    public void A_run_leaves_one_mp3_and_a_grade_and_a_broken_one_nothing()
    {
        using AppRun app = new();
        ManualAudioDevice device = ManualAudioDevice.Install();
        Directory.CreateDirectory(Platform.DataFolder);
        string score = Platform.DataFolder + "/run.bgt", told = null;
        File.WriteAllText(score, "@Stave{\\name \"a\"}\n@M{\\time 2/4 \\tempo 120 \\key C},\n`4 4 `,c d;");
        var engine = new SceneObject("Engine").Add<MusicPracticeManager>();
        app.Frames(2);
        engine.setData(PlayMode.BeatMode, 0, 1, score, "", true);
        engine.onSingGameOverCallback = (level, pitch, _, syllables, _, _) => told = $"{level} {pitch} {syllables * 100}";
        // Only the extensions are compared, since the names of the recordings are chosen
        // elsewhere.
        string[] Kept() => [.. Directory.GetFiles(Platform.DataFolder + "/AudioRecord/0").Select(Path.GetExtension)];

        engine.Play();
        app.Frames(20);
        Assert.Equal([".wav"], Kept());
        // Breaking off a run removes the recording that had begun with Play.
        engine.Reset();
        Assert.Empty(Kept());

        engine.Play();
        engine.startRecordStream();
        device.Advance(0.5);
        app.Frames(30);
        engine.stopRecordStream();
        Assert.InRange(Assert.Single(engine.bytesList).Bytes.Length, 1, int.MaxValue);
        app.Frames(60);
        // The answer names its piece by index; once it is in, that piece is no longer kept in
        // memory.
        MusicPracticeManager.baiduAsrCallback("""{ "error": 0, "index": 0, "guess_list": [8, 4] }""");
        Assert.Empty(engine.bytesList);
        app.Frames(620);
        Assert.Equal("E 0 50", told);
        // The mp3 is finished some time after the grade, so frames go on for up to 30 s. The
        // pattern wants exactly one file, so the wav must be gone as well.
        Assert.True(SpinWait.SpinUntil(() =>
        {
            app.Frames(1);
            return Kept() is [".mp3"];
        }, 30_000));
    }
}
