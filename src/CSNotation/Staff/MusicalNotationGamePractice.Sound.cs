using com.quorble.Audio;
using com.quorble.Midi;
using CSNotation;
using StageEngine;

namespace com.quorble.MusicalNotation;

// What is heard: the score itself, the metronome, the accompaniment.
public sealed partial class MusicalNotationGamePractice
{
    StripSound sound;

    StripSound Sound => sound ??= new StripSound(mnLayer.Clock);

    /// <summary>The score is heard.</summary>
    [NotCopied] public bool EnableMidiPlay { get => Sound.PlaysMidi; set => Sound.PlaysMidi = value; }
    [NotCopied] public bool EnableBackAudioPlay { get => Sound.PlaysBacking; set => setBackAudioEnable(value); }
    public bool IsMetronomeOn => EnableMidiPlay && Sound.IsMetronomeOn;

    public void SetSpeed(float speed)
    {
        MidiPlayer.setSpeed(speed);
        Sound.SetBackingSpeed(speed);
        mnLayer.speedValue = speed;
    }

    /// <summary>The staff runs at this speed to an accompaniment that was recorded at it.</summary>
    public void SetRecordedSpeed(float speed) => mnLayer.speedValue = Sound.RecordedSpeed = speed;

    // The score

    public void initMIDIPlayer(bool metronomeOn, bool curTrackOn)
    {
        Sound.LoadMidi(mnLayer.MusicScoreRenderPtr, mnLayer.TrackNum);
        Sound.TurnMetronome(metronomeOn);
        Sound.TurnTrack(mnLayer.CurTrackIndex, curTrackOn);
        Sound.TurnTrack(mnLayer.CombineTrackIndex, curTrackOn);
    }

    public void TurnMidiTrackOn(int trackIndex, bool isOn) => Sound.TurnTrack(trackIndex, isOn);
    public void TurnMidiAllTrackOn(bool isOn) => Sound.TurnAllTracks(isOn);
    public void TurnMidiMetronomeOn(bool isOn) => Sound.TurnMetronome(isOn);

    // The accompaniment

    /// <param name="clear">In place of those added before.</param>
    public void AddAudioTrackPath(string filePath, bool clear)
    {
        Sound.AddBacking(filePath, clear);
        resetAudioES();
    }

    public void ClearAudioTracks() => Sound.ClearBacking();
    /// <summary>From where the strip stands, or when the count-in is over.</summary>
    public void _playBG() => Sound.PlayBacking();
    public void _stopBG() => Sound.StopBacking();
    public void TurnAudioTrackOn(int trackIndex, bool isOn) => Sound.TurnBacking(trackIndex, isOn);
    /// <summary>False lets the accompaniment go on from where it was stopped.</summary>
    public void IsSetTrackStartTime(bool isSetStartTime) => Sound.SeeksBacking = isSetStartTime;
    public void setTrackStartTime(float time) => Sound.SeekBacking(time);
    public void setBackAudioEnable(bool enable) => Sound.EnableBacking(enable);

    void resetAudioES()
    {
        if (Sound.IsBackingOn || EnableMidiPlay) StripSound.TellEar(Sound.IsBackingOn, true);
        else AudioProcess.enableES(0);
    }
}
