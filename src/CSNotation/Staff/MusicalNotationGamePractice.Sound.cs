using com.quorble.Audio;
using com.quorble.common;
using com.quorble.Midi;
using StageEngine;
using StgUtils;

namespace com.quorble.MusicalNotation;

// What is heard: the score itself, the metronome, the accompaniment.
public sealed partial class MusicalNotationGamePractice
{
    /// <summary>There is one score player for all; it holds this one's piece.</summary>
    static MusicalNotationGamePractice playerOwner;

    bool enableBackAudioPlay = true, needSkipBgAudio, hasBackAudioFile, isMetronomeOn, isSetTrackStartTime = true, hasPlayer, playsTracks;
    int audioTrackNum;

    /// <summary>The score is heard.</summary>
    public bool EnableMidiPlay { get; set; } = true;
    public bool IsMetronomeOn => EnableMidiPlay && isMetronomeOn;
    [NotCopied] public bool EnableBackAudioPlay { get => enableBackAudioPlay; set => setBackAudioEnable(value); }

    bool IsHeard => hasPlayer && EnableMidiPlay && ReferenceEquals(playerOwner, this) && MidiPlayer.isPlaying;

    /// <summary>Where the instruments' sounds lie.</summary>
    public static string SoundFont =>
        PlatformUtil.isAndroid() && File.Exists(Platform.DataFolder + "/default.sf2")
            ? Platform.DataFolder + "/default.sf2"
            : Platform.PackagedFolder + "/MIDI/default.sf2";

    public void SetSpeed(float speed)
    {
        MidiPlayer.setSpeed(speed);
        if (!PlatformUtil.isEditor()) for (int i = 0; i < audioTrackNum; i++) AudioProcess.setTrackSpeed(i, speed);
        mnLayer.speedValue = speed;
    }

    // ---- the score ----

    public void initMIDIPlayer(bool metronomeOn, bool curTrackOn)
    {
        SharedEngine.ScorePlayer.Claim(this);
        (hasPlayer, playsTracks) = (true, curTrackOn);
        MidiPlayer.createWithMSRender(mnLayer.MusicScoreRenderPtr, SoundFont);
        playerOwner = this;
        TurnMidiMetronomeOn(metronomeOn);
        TurnMidiAllTrackOn(false);
        if (!curTrackOn) return;
        TurnMidiTrackOn(mnLayer.CurTrackIndex, true);
        TurnMidiTrackOn(mnLayer.CombineTrackIndex, true);
    }

    public void TurnMidiTrackOn(int trackIndex, bool isOn)
    {
        if (trackIndex == -1) return;
        if (isOn) MidiPlayer.turnOnTrack(trackIndex);
        else MidiPlayer.turnOffTrack(trackIndex);
    }

    public void TurnMidiAllTrackOn(bool isOn)
    {
        for (int i = 0; i < mnLayer.TrackNum; i++) TurnMidiTrackOn(i, isOn);
    }

    /// <summary>The metronome is the track behind the last.</summary>
    public void TurnMidiMetronomeOn(bool isOn)
    {
        isMetronomeOn = isOn;
        TurnMidiTrackOn(mnLayer.TrackNum, isOn);
    }

    void _playMIDI()
    {
        if (!EnableMidiPlay) return;
        // Another game has used the player since.
        if (hasPlayer && !ReferenceEquals(playerOwner, this)) initMIDIPlayer(isMetronomeOn, playsTracks);
        MidiPlayer.startAtTime(mnLayer.CurPlayTime);
    }

    void _stopMIDI() => MidiPlayer.stop();

    // ---- the accompaniment ----

    /// <param name="clear">In place of those added before.</param>
    public void AddAudioTrackPath(string filePath, bool clear)
    {
        if (File.Exists(filePath))
        {
            hasBackAudioFile = true;
            if (clear)
            {
                AudioProcess.clearAllTracks();
                audioTrackNum = 0;
            }
            AudioProcess.addAudioTrackFileName(filePath);
            audioTrackNum++;
        }
        resetAudioES();
    }

    public void ClearAudioTracks()
    {
        (hasBackAudioFile, audioTrackNum) = (false, 0);
        if (PlatformUtil.isEditor()) return;
        AudioProcess.stopAllTracks();
        AudioProcess.clearAllTracks();
    }

    public void TurnAudioTrackOn(int trackIndex, bool isOn)
    {
        if (isOn) AudioProcess.resumeSilentTrack(trackIndex);
        else AudioProcess.silentTrack(trackIndex);
    }

    /// <summary>False lets the accompaniment go on from where it was stopped.</summary>
    public void IsSetTrackStartTime(bool isSetStartTime) => isSetTrackStartTime = isSetStartTime;

    public void setTrackStartTime(float time)
    {
        for (int i = 0; i < audioTrackNum; i++) AudioProcess.setTrackStartTime(i, time);
    }

    void _playBG()
    {
        if (!enableBackAudioPlay || !hasBackAudioFile) return;
        float time = mnLayer.CurPlayTime - mnLayer.BgtHeadTime;
        // It begins when the count-in is over.
        needSkipBgAudio = time < 0;
        if (needSkipBgAudio) return;
        if (time == 0 || isSetTrackStartTime) setTrackStartTime(time);
        AudioProcess.playAllTracks();
    }

    void _skipBgAudioTime()
    {
        float time = mnLayer.CurPlayTime - mnLayer.BgtHeadTime;
        if (!needSkipBgAudio || !enableBackAudioPlay || !hasBackAudioFile || time < 0) return;
        needSkipBgAudio = false;
        setTrackStartTime(time);
        AudioProcess.playAllTracks();
    }

    void setBackAudioEnable(bool enable)
    {
        enableBackAudioPlay = enable;
        TellEar(enable && hasBackAudioFile, enable && hasBackAudioFile);
    }

    void resetAudioES()
    {
        if (enableBackAudioPlay && hasBackAudioFile) TellEar(true, true);
        else TellEar(EnableMidiPlay ? false : null, EnableMidiPlay);
    }

    /// <summary>What else will be in the room while it listens.</summary>
    static void TellEar(bool? hasTracks, bool hasSound)
    {
        if (PlatformUtil.isEditor()) return;
        if (hasTracks is { } tracks) AudioProcess.setPlayType(tracks ? 1 : 0);
        AudioProcess.enableES(hasSound ? 1 : 0);
    }
}
