using com.quorble.Audio;
using CSAppScripts.ScriptApi;

namespace CSGames;

/// <summary>Turns the microphone's samples into steady tones, and tells a key that was just struck from one that rings on.</summary>
public sealed class PitchPipeline(VoiceMeter microphone)
{
    const int CHECK_MAX_COUNT = 4;
    /// <summary>A tone that is heard again within these seconds, no more hertz away, still sounds.</summary>
    const float ToneHolds = 0.5f, SameTone = 10;
    /// <summary>
    /// For so many seconds an instrument keeps its pitch, within this part of it and without a break of so many seconds. Talk does not.
    /// </summary>
    const float ToneLasts = 0.25f, SamePitch = 0.015f, Breath = 0.05f;
    /// <summary>Seconds for which a key of the screen, and the end of a panel's fanfare, come back from the loudspeaker.</summary>
    const float KeyEcho = 0.8f, PanelEcho = 0.2f;

    readonly ToneWindow toneDataQueue = new(CHECK_MAX_COUNT);
    (float Hertz, double At) last;
    (float Hertz, double At)? begun;
    double deafUntil;

    /// <summary>Told each steady frequency, and whether it is a new tone's: once for each that has lasted longer than a syllable.</summary>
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

    /// <summary>A new note is not judged by the one before, nor by a key of it that has only just begun.</summary>
    public void Clear()
    {
        toneDataQueue.Clear();
        begun = null;
    }

    /// <summary>The game sounds this pitch itself.</summary>
    public void Ignore(int pitch) => (last.Hertz, deafUntil) = (AudioProcess.getFreNew(pitch), Time.Now + KeyEcho);

    /// <summary>Whether a steady tone, which does not ring on from the last one, has lasted just long enough to be an instrument's.</summary>
    /// <param name="begun">The tone that has not lasted so long yet.</param>
    public static bool IsNew(float steady, ref (float Hertz, double At) last, ref (float Hertz, double At)? begun)
    {
        float since = (float)(Time.Now - last.At);
        bool ringsOn = MathF.Abs(steady - last.Hertz) < SameTone && since < ToneHolds;
        bool isBroken = since > MathF.Max(Breath, 2 * Time.Delta);
        last = (steady, Time.Now);
        if (!ringsOn || begun is { } tone && (isBroken || MathF.Abs(steady / tone.Hertz - 1) > SamePitch)) begun = last;
        if (begun is not { } held || Time.Now - held.At < ToneLasts) return false;
        begun = null;
        return true;
    }

    public void dealWithFre(float fre, float amp)
    {
        float steady = toneDataQueue.Add(new ToneData { fre = fre, freAmp = amp }).fre;
        if (Sounds.isPlaying()) deafUntil = Math.Max(deafUntil, Time.Now + PanelEcho);
        bool isDeaf = microphone.HearsGame || Time.Now < deafUntil;
        if (isDeaf) last.At = Time.Now;
        if (isDeaf || steady <= 0) return;
        bool isNew = IsNew(steady, ref last, ref begun);
        try { Heard?.Invoke(steady, isNew); }
        catch (Exception e) { CLog.Ex("错误", e); }
    }
}
