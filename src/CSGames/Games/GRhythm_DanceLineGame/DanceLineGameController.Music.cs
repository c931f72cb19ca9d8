using com.quorble.BGT;
using com.quorble.Midi;

namespace DanceLineGame;

// The score on the MIDI player, and the recording that goes with it.
public sealed partial class DanceLineGameController
{
    /// <summary>Seconds; sound starts this far ahead, as it takes about so long to be heard.</summary>
    const float Lead = 0.05f, MostApart = 0.3f;

    public string mp3Path = "";
    AudioSource _audioSource;
    bool hasMidiPlayer;

    void initMIDIPlayer()
    {
        MidiPlayer.createWithMSRender(BGTParse.currentMSRenderPtr(), SoundFonts.Default);
        hasMidiPlayer = true;
        turnOffMetronome();
        _turnOnAllTrack();
    }

    public void _playMIDI() => MidiPlayer.startAtTime(gameTime + Lead);

    /// <summary>Once only: by the time this game goes, the player may be the next one's.</summary>
    public void _freeMidiPlayer()
    {
        if (hasMidiPlayer) MidiPlayer.free();
        hasMidiPlayer = false;
    }

    public void _stopMIDI() => MidiPlayer.stop();
    public void _setMidiSpeed(float speed) => MidiPlayer.setSpeed(speed);
    public void _turnOnTrack(int track) => MidiPlayer.turnOnTrack(track);
    public void _turnOffTrack(int track) => MidiPlayer.turnOffTrack(track);
    public void _turnOnAllTrack() => ForEachTrack(_turnOnTrack);
    public void _turnOffAllTrack() => ForEachTrack(_turnOffTrack);
    public void turnOnMetronome() => _turnOnTrack(musicScoreRender.trackNum);
    public void turnOffMetronome() => _turnOffTrack(musicScoreRender.trackNum);

    public void _turnMetronomeOn(bool isOn)
    {
        if (isOn) turnOnMetronome(); else turnOffMetronome();
    }

    void ForEachTrack(Action<int> step)
    {
        for (int track = 0; track < musicScoreRender.trackNum; track++) step(track);
    }

    void LoadMp3(string path)
    {
        if (path == mp3Path && _audioSource.Clip != null) return;
        mp3Path = path ?? "";
        _audioSource.Clip = null;
        if (mp3Path == "") return;
        SoundClips.Load(path, (clip, _) =>
        {
            if (this == null || path != mp3Path) return;
            _audioSource.Clip = clip;
            if (isPlaying) PlayMp3();
        });
    }

    void PlayFromHere()
    {
        _playMIDI();
        PlayMp3();
    }

    /// <summary>It has played on through a frame that took long, and the line has not.</summary>
    void FetchTune()
    {
        if (MidiPlayer.isPlaying && MidiPlayer.curTime - gameTime > MostApart) PlayFromHere();
    }

    void PlayMp3()
    {
        if (_audioSource.Clip == null) return;
        _audioSource.Play();
        _audioSource.Time = gameTime + Lead;
    }
}
