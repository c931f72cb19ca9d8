using MusicEngine.Audio;
using MusicEngine.Recording;

namespace MusicEngine.Analysis;

/// <summary>The microphone with all that listens to it: the analyser and the recorders.</summary>
public sealed class AudioEngine : IDisposable
{
    /// <summary>After so many microseconds without samples the microphone is missing.</summary>
    const long Missing = 500_000;
    static readonly float[] silence = new float[Analyser.Rate / 100];
    bool isListening, isOver, keepsSuppressing;
    long heardUntil;

    public AudioEngine()
    {
        // A device that makes its own time is heard in step with it.
        Analyser = new Analyser(withThread: AudioSystem.Device is not ManualAudioDevice) { Heard = Record };
        AudioSystem.Pumped += Deliver;
        MeasuredDelay = -1;
    }

    public Analyser Analyser { get; }
    /// <summary>For recordings that the player keeps.</summary>
    public WavRecorder Recorder { get; } = new(Analyser.Rate);
    /// <summary>For the sound of a video.</summary>
    public WavRecorder Capture { get; } = new(Analyser.Rate);
    /// <summary>Gets all that the microphone hears, from any thread; the array is used again afterwards.</summary>
    public Action<float[]> Streamed { get; set; }
    /// <summary>Told, from any thread, what went wrong while recording.</summary>
    public Action<string> Failed { get; set; } = _ => { };

    /// <summary>
    /// Seconds from a picture or sound of the program to the player's answer in the
    /// microphone; below 0 the device's own estimate is used.
    /// </summary>
    public double MeasuredDelay { set => Analyser.SetDelay(value > 0 ? value : AudioSystem.OutputLatency); }

    /// <summary>Takes what the program itself plays out of what the microphone hears.</summary>
    public bool SuppressesEcho
    {
        set
        {
            if (value == Analyser.OwnSound is not null || keepsSuppressing && !isOver) return;
            if (value) AudioSystem.Mixer.AddTap(Analyser.OwnSound = new PlayedSound());
            else
            {
                AudioSystem.Mixer.RemoveTap(Analyser.OwnSound);
                Analyser.OwnSound = null;
            }
        }
    }

    public void Start()
    {
        if (isListening) return;
        isListening = true;
        heardUntil = AudioSystem.Micros;
        Analyser.Resume();
        AudioSystem.Listen((samples, micros) =>
        {
            Volatile.Write(ref heardUntil, micros + samples.Length * 1_000_000L / Analyser.Rate);
            Analyser.Hear(samples, micros / 1e6);
        });
    }

    void Deliver()
    {
        // Without a microphone all is silent, but time goes on: games wait for an answer to each event.
        for (long from = Volatile.Read(ref heardUntil); isListening && AudioSystem.Micros - from > Missing; from += 10_000)
        {
            Analyser.Hear(silence, from / 1e6);
            Volatile.Write(ref heardUntil, from + 10_000);
        }
        Analyser.Deliver();
    }

    /// <summary>Whatever is asked for later: so nothing that was learnt about the room is lost either.</summary>
    public void KeepSuppressingEcho()
    {
        SuppressesEcho = true;
        keepsSuppressing = true;
    }

    /// <summary>Switches the microphone off. Events that still wait get no answer.</summary>
    public void Pause()
    {
        if (!isListening) return;
        isListening = false;
        AudioSystem.StopListening();
        Analyser.ForgetEvents();
    }

    /// <summary>Notes what is listened for and who is told. The answer sets all that again, whatever others have asked for since.</summary>
    public Action Note()
    {
        Analyser ear = Analyser;
        var wishes = (ear.MetersLevel, ear.ReadsPitch, ear.MatchesChord, ear.JudgesEvents, ear.Recognition, ear.Loudest);
        var receivers = (ear.LevelMeasured, ear.PitchRead, ear.ChordRead, ear.EventJudged);
        (bool listened, bool suppressed) = (isListening, ear.OwnSound != null);
        return () =>
        {
            if (isOver) return;
            (ear.MetersLevel, ear.ReadsPitch, ear.MatchesChord, ear.JudgesEvents, ear.Recognition, ear.Loudest) = wishes;
            (ear.LevelMeasured, ear.PitchRead, ear.ChordRead, ear.EventJudged) = receivers;
            SuppressesEcho = suppressed;
            if (listened) Start();
            else Pause();
        };
    }

    void Record(float[] samples)
    {
        Write(Recorder, samples);
        Write(Capture, samples);
        Streamed?.Invoke(samples);
    }

    void Write(WavRecorder recorder, float[] samples)
    {
        try { recorder.Write(samples); }
        catch (IOException e)
        {
            recorder.Abandon();
            Failed($"The recording ended early: {e.Message}");
        }
    }

    /// <summary>
    /// Makes an MP3 of a WAV file, even if the engine ends meanwhile. The action
    /// runs on any thread, once the file is complete.
    /// </summary>
    public async Task EncodeMp3(string wav, string mp3, Action done)
    {
        try
        {
            await Mp3Encoder.Encode(wav, mp3).ConfigureAwait(false);
            done();
        }
        catch (Exception e) when (e is IOException or UnauthorizedAccessException) { Failed(e.Message); }
    }

    public void Dispose()
    {
        if (isOver) return;
        Pause();
        isOver = true;
        SuppressesEcho = false;
        AudioSystem.Pumped -= Deliver;
        Analyser.Dispose();
        Recorder.Stop();
        Capture.Stop();
    }
}
