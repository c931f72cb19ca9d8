using com.quorble.Audio;
using CSAppScripts.ScriptApi;

namespace CSGames;

/// <summary>Turns the microphone's samples into steady tones, and tells a key that was just struck from one that rings on.</summary>
public sealed class PitchPipeline(VoiceMeter microphone)
{
    const int CHECK_MAX_COUNT = 4;
    /// <summary>A tone that is heard again within these seconds, no more hertz away, still sounds.</summary>
    const float ToneHolds = 0.5f, SameTone = 10;
    /// <summary>Seconds for which a key of the screen, and the end of a panel's fanfare, come back from the loudspeaker.</summary>
    const float KeyEcho = 0.8f, PanelEcho = 0.2f;

    readonly ToneWindow toneDataQueue = new(CHECK_MAX_COUNT);
    (float Hertz, float At) last;
    float deafUntil;

    /// <summary>Told each steady frequency, and whether its tone has only now begun.</summary>
    public Action<float, bool> Heard;

    public void startTune()
    {
        CLog.i(nameof(PitchPipeline), "startTune-----");
        // Whoever used the ear meanwhile may have switched the pitches off.
        microphone.Stop();
        microphone.SampleHeard = dealWithFre;
        microphone.Listen();
        AudioProcess.enableChordCal(false);
        AudioProcess.enableES(false);
    }

    public void stopTune() => microphone.Stop();

    /// <summary>A new note is not judged by samples of the one before.</summary>
    public void Clear() => toneDataQueue.Clear();

    /// <summary>The game sounds this pitch itself.</summary>
    public void Ignore(int pitch) => (last.Hertz, deafUntil) = (AudioProcess.getFreNew(pitch), Time.Now + KeyEcho);

    /// <summary>Whether a steady tone goes on from the last one, whose place it takes.</summary>
    public static bool RingsOn(float steady, ref (float Hertz, float At) last)
    {
        bool ringsOn = MathF.Abs(steady - last.Hertz) < SameTone && Time.Now - last.At < ToneHolds;
        last = (steady, Time.Now);
        return ringsOn;
    }

    public void dealWithFre(float fre, float amp)
    {
        float steady = toneDataQueue.Add(new ToneData { fre = fre, freAmp = amp }).fre;
        if (Sounds.isPlaying()) deafUntil = MathF.Max(deafUntil, Time.Now + PanelEcho);
        bool isDeaf = microphone.HearsGame || Time.Now < deafUntil;
        if (isDeaf) last.At = Time.Now;
        if (isDeaf || steady <= 0) return;
        bool ringsOn = RingsOn(steady, ref last);
        try { Heard?.Invoke(steady, !ringsOn); }
        catch (Exception e) { CLog.Ex("错误", e); }
    }
}
