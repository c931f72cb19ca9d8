using com.quorble.common;
using MusicEngine.Scores;
using MusicEngine.Synth;
using StageEngine;

namespace com.quorble.Midi;

/// <summary>Plays the score of a layout, with the metronome as the track after the last. There is one player at a time.</summary>
public static class MidiPlayer
{
    static ScorePlayer player;
    static float speed = 1;

    static MidiPlayer() => FrameLoop.Beginning += () =>
    {
        player?.Free();
        (player, speed, msRenderPtr) = (null, 1, 0);
    };

    /// <summary>The layout that the player plays; 0 without a player.</summary>
    public static IntPtr msRenderPtr { get; private set; }

    static void Log(string text) => Platform.Log(LogKind.Log, "___MidiPlayer___ " + text);

    /// <param name="msRenderPtr">A layout as <c>BGTParse.currentMSRenderPtr</c> gave it, at any time before.</param>
    /// <param name="stopArr">Programs, with their banks, whose notes end with their beat.</param>
    public static void createWithMSRender(IntPtr msRenderPtr, string soundPath, int[] stopArr = null, int[] stopBankArr = null)
    {
        if (player != null)
        {
            stop();
            Release();
        }
        string stops =
            stopArr == null
                ? ""
                : $"stopArr={ConvertUtil.arrToString(stopArr)} stopBankArr={ConvertUtil.arrToString(stopBankArr)} ";
        if (stopArr != null) Log(stops);
        Platform.Log(LogKind.Log, "___MidiPlayer____ setMuiscScoreRender");

        var score = ScoreEngine.Find(msRenderPtr);
        if (score == null) { Platform.Log(LogKind.Error, "___MidiPlayer___ There is no score to play: the layout is empty."); return; }
        try
        {
            player = new(
                score,
                Instruments.Load(soundPath),
                stopArr?.Select((program, i) => (i < stopBankArr?.Length ? stopBankArr[i] : 0, program)).ToArray())
            { Speed = speed };
            MidiPlayer.msRenderPtr = msRenderPtr;
            Log($"create(msRender, {soundPath}, {stops})");
        }
        catch (IOException e) { Platform.Log(LogKind.Error, "___MidiPlayer___ The score stays silent. " + e.Message); }
    }

    public static void start()
    {
        Log("start()");
        player?.Start();
    }

    public static void startAtTime(float sec)
    {
        Log(FormattableString.Invariant($"startAtTime{sec}"));
        player?.Start(sec);
    }

    public static void stop()
    {
        Log("stop");
        player?.Stop();
    }

    /// <summary>The speed goes with the player: a slowed practice must not slow the next screen's score.</summary>
    public static void free()
    {
        Release();
        speed = 1;
    }

    static void Release()
    {
        Log("free ");
        player?.Free();
        (player, msRenderPtr) = (null, 0);
    }

    /// <summary>Seconds of the score, count-in included; 0 without a player.</summary>
    public static float curTime => (float)(player?.Position ?? 0);

    public static bool isPlaying => player is { IsPlaying: true };

    public static void setSpeed(float speed)
    {
        Log(FormattableString.Invariant($"setSpeed {speed} "));
        MidiPlayer.speed = speed;
        if (player != null) player.Speed = speed;
    }

    public static float getSpeed() => speed;

    /// <param name="voiceIndex">-1 for the whole track.</param>
    public static void turnOffTrack(int trackIndex, int voiceIndex = -1)
    {
        Log($"turnOffTrack {trackIndex}  {voiceIndex}");
        player?.Mute(trackIndex, voiceIndex, true);
    }

    public static void turnOnTrack(int trackIndex, int voiceIndex = -1)
    {
        Log($"turnOnTrack {trackIndex}  {voiceIndex}");
        player?.Mute(trackIndex, voiceIndex, false);
    }

    public static void midi_changeTrackInstrument(int trackIndex, int instrument, int bank)
    {
        if (trackIndex == -1) return;
        Log($"changeTrackInstrument trackIndex={trackIndex} instrument={instrument} bank={bank}");
        player?.SetPreset(trackIndex, bank, instrument);
    }

    public static void midi_changeTrackVolume(int trackIndex, int volume)
    {
        if (trackIndex != -1) player?.SetVolume(trackIndex, volume);
    }

    // The room effect is always off.
    public static void midi_changeReverbDryWetMix(float value) { }
    public static void midi_changeReverbGain(float value) { }
    public static void midi_changeReverbMinDelayTime(float value) { }
    public static void midi_changeReverbMaxDelayTime(float value) { }
    public static void midi_changeReverbDecayTimeAt0Hz(float value) { }
    public static void midi_changeReverbDecayTimeAtNyquist(float value) { }
    public static void midi_changeReverbRandomizeReflections(int value) { }
    public static void midi_resetReverb() { }
}
