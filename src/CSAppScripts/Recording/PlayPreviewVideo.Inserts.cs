using StageEngine;
using StgUtils;

namespace CSAppScripts;

// Other films are seen over the recording, with whole seconds counted down between their beginnings.
public sealed partial class PlayPreviewVideo
{
    [NotCopied] public MediaPlayer2VideoInfo mediaPlayer2VideoInfo;

    int countDownAllTime;
    float currentTime;
    bool isCountDown;

    bool IsInserting => mediaPlayer2VideoInfo.isUseMediaPlayer2;
    bool IsInsertShown => IsInserting && _mediaPlayer2.Object.Active;
    int[] StartTimes => mediaPlayer2VideoInfo.videoStartTimeArr ?? [];

    void ResetData()
    {
        _mediaPlayer2.Object.Active = false;
        (mediaPlayer2VideoInfo.videoIndex, isCountDown, countDownAllTime, currentTime) = (0, false, 0, 0);
    }

    /// <summary>Counts on when films are still to come, and says so.</summary>
    public bool IsCountDown() => isCountDown = mediaPlayer2VideoInfo.videoIndex < StartTimes.Length;

    void GetCountDownAllTime(int index)
    {
        if (index >= StartTimes.Length) isCountDown = false;
        else countDownAllTime = (StartTimes[index] - (index == 0 ? 0 : StartTimes[index - 1])) / 1000;
    }

    void CountDownInsertVideo()
    {
        if (!isCountDown || (currentTime += Time.Delta) < 1) return;
        currentTime = 0;
        if (--countDownAllTime > 0) return;
        isCountDown = false;
        GetCountDownAllTime(mediaPlayer2VideoInfo.videoIndex + 1);
        MediaPlayerActiveState(null);
        PlayMediaPlayer2();
        mediaPlayer2VideoInfo.videoIndex++;
    }

    void PlayMediaPlayer2()
    {
        string path = mediaPlayer2VideoInfo.videoPathList.ElementAtOrDefault(mediaPlayer2VideoInfo.videoIndex);
        if (!string.IsNullOrEmpty(path)) _mediaPlayer2.OpenMedia(path, true);
    }

    /// <param name="ended">The player that has reached its end; null when the next film is due.</param>
    void MediaPlayerActiveState(MediaPlayer ended)
    {
        _mediaPlayer2.Object.Active = ended == null;
        GetObject(ended == null ? "MediaPlayer2/PlayVideo" : playPreviewVideoObj.Active ? ClassicArea : NewArea);
        if (ended != _mediaPlayer) return;
        (mediaPlayer2VideoInfo.videoIndex, currentTime) = (0, 0);
        GetCountDownAllTime(0);
        PlayFromStart();
    }
}
