using com.quorble.Midi;
using CSAppScripts;
using CSUtils;
using StageEngine;

namespace CSNotation;

// The accompaniment, which begins after the count-in measure, and the score's own sound for hosts that want it.
public sealed partial class DrumGameManager
{
    /// <summary>The accompaniment plays only at 1.</summary>
    [NotCopied] public float speedValue = 1;

    [NotCopied] readonly StripClock clock = new();
    [NotCopied] readonly StripSound sound;

    public bool hasBackAudioFile => sound.HasBacking;
    public bool isMetronomeOn => sound.IsMetronomeOn;
    [NotCopied] public bool enableMIDIPlay { get => sound.PlaysMidi; set => sound.PlaysMidi = value; }

    public void addAudioTrackName(string audioPath)
    {
        clearAllTracks();
        if (sound.AddBacking(audioPath, alone: true)) CLog.i(_tag, "add backAudioPath = " + audioPath);
        CLog.i(_tag, hasBackAudioFile ? "背景音乐1" : "背景音乐2");
        resetAudioES();
    }

    public void clearAllTracks() => sound.ClearBacking();
    public void resetAudioES() => StripSound.TellEar(hasBackAudioFile, hasBackAudioFile);
    public bool BgMusicOn() => sound.IsBackingOn;
    public void setTrackStartTime(float time) => sound.SeekBacking(time);
    public void _stopBG() => sound.StopBacking();

    /// <summary>Without an accompaniment the score's own tracks are switched on.</summary>
    public void setBackAudioEnable(bool enable)
    {
        sound.EnableBacking(enable);
        if (!BgMusicOn()) _turnOnAllTrack();
    }

    public void _playBG()
    {
        if (speedValue == 1) sound.PlayBacking();
    }

    /// <summary>With the metronome alone.</summary>
    public void initMIDIPlayer()
    {
        sound.LoadMidi(musicScoreRenderPtr, musicScoreRender.trackNum);
        turnOnMetronome();
    }

    public void _playMIDI() => sound.PlayMidi();
    public void _stopMIDI() => sound.StopMidi();
    public void _setMidiSpeed(float speeds) => MidiPlayer.setSpeed(speeds);
    public void _turnOnTrack(int trackIndex) => sound.TurnTrack(trackIndex, true);
    public void _turnOffTrack(int trackIndex) => sound.TurnTrack(trackIndex, false);
    public void _turnOnAllTrack() => sound.TurnAllTracks(true);
    public void _turnOffAllTrack() => sound.TurnAllTracks(false);
    public void turnOnMetronome() => _turnMetronomeOn(true);
    public void turnOffMetronome() => _turnMetronomeOn(false);
    public void _turnMetronomeOn(bool flag) => sound.TurnMetronome(flag);
}
