using com.quorble.Audio;
using com.quorble.Midi;
using CSNotation;

namespace CSGames;

// The accompaniment, which begins after the count-in, and the score player for hosts that want a metronome.
public abstract partial class FishStrip
{
    const string tag = nameof(FishStrip);

    [NotCopied] protected readonly StripSound sound;

    public bool hasBackAudioFile => sound.HasBacking;
    public bool enableBackAudioPlay => sound.PlaysBacking;
    public bool isMetronomeOn => sound.IsMetronomeOn;
    [NotCopied] public bool enableMIDIPlay { get => sound.PlaysMidi; set => sound.PlaysMidi = value; }
    public bool BgMusicOn() => sound.IsBackingOn;

    public void clearAllTracks() => sound.ClearBacking();

    /// <summary>In place of the file before; when it is missing, there is no accompaniment.</summary>
    public void addAudioTrackName(string path)
    {
        bool isThere = sound.AddBacking(path, alone: true);
        if (isThere) CLog.i(tag, "add backAudioPath = " + path);
        else clearAllTracks();
        CLog.i(tag, isThere ? "背景音乐1" : "背景音乐2");
        resetAudioES();
    }

    public void resetAudioES() => StripSound.TellEar(hasBackAudioFile, hasBackAudioFile);
    public void setTrackStartTime(float seconds) => sound.SeekBacking(seconds);

    /// <summary>A recording is played at its own speed only.</summary>
    public void _playBG()
    {
        if (speedValue == 1) sound.PlayBacking();
    }

    public void _stopBG() => sound.StopBacking();
    public void _playAllTracks() => AudioProcess.playAllTracks();
    public void _stopAllTracks() => AudioProcess.stopAllTracks();

    public void setBackAudioEnable(bool enable)
    {
        sound.EnableBacking(enable);
        if (!BgMusicOn()) _turnOnAllTrack();
    }

    /// <summary>Loads the score with all tracks silent but the metronome.</summary>
    public void initMIDIPlayer()
    {
        sound.LoadMidi(layout, musicScoreRender.trackNum);
        turnOnMetronome();
    }

    public void _playMIDI() => sound.PlayMidi();
    public void _stopMIDI() => sound.StopMidi();
    public void _setMidiSpeed(float speed) => MidiPlayer.setSpeed(speed);
    public void _turnOnTrack(int track) => sound.TurnTrack(track, true);
    public void _turnOffTrack(int track) => sound.TurnTrack(track, false);
    public void _turnOnAllTrack() => sound.TurnAllTracks(true);
    public void _turnOffAllTrack() => sound.TurnAllTracks(false);
    public void turnOnMetronome() => _turnMetronomeOn(true);
    public void turnOffMetronome() => _turnMetronomeOn(false);
    public void _turnMetronomeOn(bool isOn) => sound.TurnMetronome(isOn);
}
