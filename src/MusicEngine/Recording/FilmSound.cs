using MusicEngine.Analysis;
using MusicEngine.Audio;

namespace MusicEngine.Recording;

/// <summary>The sound of a film: what the program plays, at the time when it is heard, and the microphone.</summary>
public sealed class FilmSound : ISampleTap, IDisposable
{
    /// <summary>
    /// Mixing halves both sounds; their sum is bent softly where it would be too loud.
    /// Filters that say this in a word are too new for some.
    /// </summary>
    const string SoftSum = "aeval=tanh(2*val(0))|tanh(2*val(1)),pan=stereo|c0=c0|c1=c1";

    readonly Mixer mixer = AudioSystem.Mixer;
    readonly SampleClock playedTimes = new(Mixer.Rate);
    readonly FilmTrack played, heard;
    /// <summary>Takes out of the microphone's sound what the program plays: the film has that already, and twice it is an echo.</summary>
    readonly Analyser ear;

    /// <param name="stem">The files in between begin with this path.</param>
    public FilmSound(string stem, FilmClock clock, bool withMicrophone)
    {
        played = new FilmTrack(stem + ".played", Mixer.Rate, 2, clock);
        heard = new FilmTrack(stem + ".heard", AudioSystem.InputRate, 1, clock);
        mixer.AddTap(this);
        if (!withMicrophone) return;
        // A device that makes its own time is heard in step with it.
        ear = new Analyser(withThread: AudioSystem.Device is not ManualAudioDevice)
        {
            OwnSound = new PlayedSound(),
            Cleaned = (samples, time) => heard.Hear(samples, (long)(time * 1e6)),
        };
        ear.Ask();
        mixer.AddTap(ear.OwnSound);
        AudioSystem.AddMicrophoneTap(Hear);
    }

    /// <summary>The microphone has given nothing at all, not even a room's noise.</summary>
    public bool IsDeaf => ear is { IsDeaf: true };

    /// <summary>For the encoder, whose first input is the picture.</summary>
    public string[] Arguments =>
    [
        .. played.Input, .. heard.Input,
        "-filter_complex", "[2:a]aresample=48000,pan=stereo|c0=c0|c1=c0[voice];[1:a][voice]amix," + SoftSum + "[sound]",
        "-map", "[sound]", "-c:a", "aac", "-aac_coder", "fast", "-b:a", "160k",
    ];

    void ISampleTap.Hear(ReadOnlySpan<float> stereo)
    {
        int frames = stereo.Length / 2;
        long lastIsHeard = AudioSystem.Micros + (long)((AudioSystem.OutputLatency + frames / (double)Mixer.Rate) * 1e6);
        played.Hear(stereo, playedTimes.Next(frames, lastIsHeard));
    }

    void Hear(ReadOnlySpan<float> samples, long firstSampleMicros)
    {
        ear.Hear(samples, firstSampleMicros / 1e6);
        ear.Deliver();
    }

    /// <summary>On the main thread; all that follows runs on the writer's.</summary>
    public void StopListening()
    {
        mixer.RemoveTap(this);
        if (ear == null) return;
        AudioSystem.RemoveMicrophoneTap(Hear);
        mixer.RemoveTap(ear.OwnSound);
        ear.Dispose();
    }

    public void Store()
    {
        played.Store();
        heard.Store();
    }

    public void Complete(double seconds)
    {
        played.Complete(seconds);
        heard.Complete(seconds);
    }

    public void Dispose()
    {
        played.Dispose();
        heard.Dispose();
    }
}
