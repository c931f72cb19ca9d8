using CSNotation;
using StageEngine;

// What is heard: the score itself, the metronome, the accompaniment.
public sealed partial class MusicalNotationLayer
{
    readonly StripSound sound;
    StripSound ISounding.Sound => sound;

    [NotCopied] public bool enableMIDIPlay { get => sound.PlaysMidi; set => sound.PlaysMidi = value; }
    public bool enableBackAudioPlay => sound.PlaysBacking;
    public bool IsMetronomeOn => sound.IsMetronomeOn;

    public void initMIDIPlayer()
    {
        sound.LoadMidi(musicScoreRenderPtr, trackNum);
        for (int track = 0; track < trackNum; track++) sound.TurnTrack(track, trackSettingsArr[track].isPlay);
    }

    public void _turnMetronomeOn(bool flag) => sound.TurnMetronome(flag);

    /// <summary>In place of the one before; a path without a file leaves none.</summary>
    public void addAudioTrackName(string audioPath)
    {
        if (!sound.AddBacking(audioPath, true) && sound.HasBacking) clearAllTracks();
        resetAudioES();
    }

    public void setBackAudioEnable(bool enable) => sound.EnableBacking(enable);
    public void clearAllTracks() => sound.ClearBacking();

    /// <summary>An accompaniment takes the metronome's place.</summary>
    public void resetAudioES()
    {
        StripSound.TellEar(sound.HasBacking, true);
        if (sound.HasBacking) _turnMetronomeOn(false);
    }

    /// <summary>It is heard only at the written speed.</summary>
    void _playBG()
    {
        if (speedValue == 1) sound.PlayBacking();
    }
}
