using CSNotation;

namespace CSGames;

// The accompaniment, which begins after the count-in, and the score player for hosts that want a metronome.
public abstract partial class FishStrip
{
    const string tag = nameof(FishStrip);

    [NotCopied] protected readonly StripSound sound;
    StripSound ISounding.Sound => sound;

    public bool enableBackAudioPlay => sound.PlaysBacking;
    public bool isMetronomeOn => sound.IsMetronomeOn;
    [NotCopied] public bool enableMIDIPlay { get => sound.PlaysMidi; set => sound.PlaysMidi = value; }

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

    public void resetAudioES() => StripSound.TellEar(sound.HasBacking, sound.HasBacking);

    /// <summary>A recording is played at its own speed only.</summary>
    public void _playBG()
    {
        if (speedValue == 1) sound.PlayBacking();
    }

    public void setBackAudioEnable(bool enable)
    {
        sound.EnableBacking(enable);
        if (!sound.IsBackingOn) sound.TurnAllTracks(true);
    }

    /// <summary>Loads the score with all tracks silent but the metronome.</summary>
    public void initMIDIPlayer()
    {
        sound.LoadMidi(layout, musicScoreRender.trackNum);
        _turnMetronomeOn(true);
    }

    public void _turnMetronomeOn(bool isOn) => sound.TurnMetronome(isOn);
}
