using com.quorble.Audio;
using com.quorble.BGT.structs;

namespace CSGames;

/// <summary>Plays the backing track of a score through the ear, which can then tell it from the child's playing.</summary>
public sealed class AudioProcessPlayManager : Singleton<AudioProcessPlayManager>
{
    const string tag = "AudioProcessPlayManager";

    public MusicScoreRender musicScoreRender;
    public TrackRender curTrackRender;
    public bool hasBackAudioFile, enableBackAudioPlay = true;
    /// <summary>Of the loaded file against the score.</summary>
    public float speedValue = 1;
    /// <summary>Seconds of the score: now, and where the backing track begins.</summary>
    public float curPlayTime, bgtHeadTime;
    /// <summary>Playing was asked for before the track's time; the caller asks again when that has come.</summary>
    public bool needSkipBgAudio;

    public void initMusicScoreRender(MusicScoreRender score) => (musicScoreRender, curTrackRender) = (score, score.trackRenderArr[0]);

    /// <summary>A score without a bar has nothing to be accompanied.</summary>
    public void SetBgMusic(string audioPath, float speed)
    {
        clearAllTracks();
        if (curTrackRender.measureRenderArr is { Length: > 0 }) addAudioTrackName(audioPath, speed);
    }

    public void clearAllTracks()
    {
        hasBackAudioFile = false;
        _stopAllTracks();
        AudioProcess.clearAllTracks();
    }

    public void addAudioTrackName(string audioPath, float speed)
    {
        hasBackAudioFile = File.Exists(audioPath);
        if (hasBackAudioFile)
        {
            CLog.i(tag, "add backAudioPath = " + audioPath);
            speedValue = speed > 0 ? speed : 1;
            AudioProcess.clearAllTracks();
            AudioProcess.addAudioTrackFileName(audioPath);
        }
        CLog.i(tag, hasBackAudioFile ? "背景音乐1" : "背景音乐2");
        resetAudioES();
    }

    public void resetAudioES()
    {
        _setPlayType(hasBackAudioFile ? 1 : 0);
        _enableES(hasBackAudioFile ? 1 : 0);
    }

    public void _playBG()
    {
        if (!enableBackAudioPlay || !hasBackAudioFile) return;
        needSkipBgAudio = curPlayTime < bgtHeadTime;
        if (needSkipBgAudio) return;
        setTrackStartTime(curPlayTime - bgtHeadTime);
        _playAllTracks();
    }

    public void setTrackStartTime(float time) => AudioProcess.setTrackStartTime(0, time / speedValue);
    public void _setPlayType(int type) => AudioProcess.setPlayType(type);
    public void _enableES(int flag) => AudioProcess.enableES(flag);
    public void _playAllTracks() => AudioProcess.playAllTracks();
    public void _stopAllTracks() => AudioProcess.stopAllTracks();

    public void AudioProcessFree()
    {
        AudioProcess.pause();
        AudioProcess.free();
    }
}
