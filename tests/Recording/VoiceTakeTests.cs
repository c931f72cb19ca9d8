/*
 * Checks that a finished recording still reports itself ready and leaves its mp3, with no wav
 * beside it, when the audio process is freed or another take starts before the next frames run.
 */
using com.quorble.Audio;
using CSAppScripts;
using MusicEngine.Audio;
using Tests.App;
using Xunit;

namespace Tests.Recording;

[Collection("stage")]
public sealed class VoiceTakeTests : IDisposable
{
    public void Dispose() => AudioSystem.Use(null);

    [Theory, InlineData(false), InlineData(true)]
    public void A_recording_is_reported_to_its_game_when_the_child_goes_on_before_it_is_complete(bool isEarFreed)
    {
        using AppRun app = new();
        ManualAudioDevice device = ManualAudioDevice.Install();
        AudioProcess.create(32000, APMode.APMode_Flow);
        AudioProcess.start();
        VoiceTake take = new(), next = new();
        take.Start();
        device.Advance(0.5);
        take.Finish();
        bool isReady = false;
        take.WhenReady(() => isReady = true);

        // A recording is named after the millisecond in which it begins.
        Thread.Sleep(2);
        // Both cases interrupt after Finish and before the frames in which the callback is
        // awaited. The end of the test frees the audio process just where this line has not.
        if (isEarFreed) AudioProcess.free();
        else next.Start();
        app.Frames(2);
        Assert.True(isReady);
        Assert.True(File.Exists(take.Mp3Path));
        Assert.False(File.Exists(Path.ChangeExtension(take.Mp3Path, ".wav")));
        next.Free();
        if (!isEarFreed) AudioProcess.free();
    }
}
