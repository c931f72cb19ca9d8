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
    StripSound ISounding.Sound => sound;

    public bool isMetronomeOn => sound.IsMetronomeOn;
    [NotCopied] public bool enableMIDIPlay { get => sound.PlaysMidi; set => sound.PlaysMidi = value; }

    public void addAudioTrackName(string audioPath)
    {
        clearAllTracks();
        if (sound.AddBacking(audioPath, alone: true)) CLog.i(_tag, "add backAudioPath = " + audioPath);
        CLog.i(_tag, sound.HasBacking ? "背景音乐1" : "背景音乐2");
        resetAudioES();
    }

    public void clearAllTracks() => sound.ClearBacking();
    public void resetAudioES() => StripSound.TellEar(sound.HasBacking, sound.HasBacking);

    /// <summary>Without an accompaniment the score's own tracks are switched on.</summary>
    public void setBackAudioEnable(bool enable)
    {
        sound.EnableBacking(enable);
        if (!sound.IsBackingOn) sound.TurnAllTracks(true);
    }

    public void _playBG()
    {
        if (speedValue == 1) sound.PlayBacking();
    }

    /// <summary>With the metronome alone.</summary>
    public void initMIDIPlayer()
    {
        sound.LoadMidi(musicScoreRenderPtr, musicScoreRender.trackNum);
        _turnMetronomeOn(true);
    }

    public void _turnMetronomeOn(bool flag) => sound.TurnMetronome(flag);
}
