using CSNotation;
using StageEngine;

// What is heard: the score itself, the metronome, the accompaniment.
public sealed partial class MusicalNotationLayer
{
    readonly StripSound sound;

    [NotCopied] public bool enableMIDIPlay { get => sound.PlaysMidi; set => sound.PlaysMidi = value; }
    public bool enableBackAudioPlay => sound.PlaysBacking;
    public bool hasBackAudioFile => sound.HasBacking;
    public bool IsMetronomeOn => sound.IsMetronomeOn;

    public void initMIDIPlayer()
    {
        sound.LoadMidi(musicScoreRenderPtr, trackNum);
        for (int track = 0; track < trackNum; track++) sound.TurnTrack(track, trackSettingsArr[track].isPlay);
    }

    public void _turnOnTrack(int trackIndex, int voiceIndex) => sound.TurnTrack(trackIndex, true, voiceIndex);
    public void _turnOffTrack(int trackIndex, int voiceIndex) => sound.TurnTrack(trackIndex, false, voiceIndex);
    public void _turnOnAllTrack() => sound.TurnAllTracks(true);
    public void _turnOffAllTrack() => sound.TurnAllTracks(false);
    public void turnOnMetronome() => _turnMetronomeOn(true);
    public void turnOffMetronome() => _turnMetronomeOn(false);
    public void _turnMetronomeOn(bool flag) => sound.TurnMetronome(flag);

    void _playMIDI() => sound.PlayMidi();
    void _stopMIDI() => sound.StopMidi();

    /// <summary>In place of the one before; a path without a file leaves none.</summary>
    public void addAudioTrackName(string audioPath)
    {
        if (!sound.AddBacking(audioPath, true) && sound.HasBacking) clearAllTracks();
        resetAudioES();
    }

    public void setBackAudioEnable(bool enable) => sound.EnableBacking(enable);
    public void setTrackStartTime(float time) => sound.SeekBacking(time);
    public void clearAllTracks() => sound.ClearBacking();

    /// <summary>An accompaniment takes the metronome's place.</summary>
    public void resetAudioES()
    {
        StripSound.TellEar(sound.HasBacking, true);
        if (sound.HasBacking) turnOffMetronome();
    }

    /// <summary>It is heard only at the written speed.</summary>
    void _playBG()
    {
        if (speedValue == 1) sound.PlayBacking();
    }
}
