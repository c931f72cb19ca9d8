/*
 * Hands scripts a video player split into control, media information and texture access. The three
 * classes keep no state but the MVideoPlayer that creates them in its Init, and pass their calls
 * on to it. Times are in seconds unless a method's name ends in Ms.
 */
using CSUtils;
using StageEngine;

namespace CSAppScripts;

/// <summary>The player's controls, as scripts hold them.</summary>
public sealed class MControl(MVideoPlayer mVideoPlayer)
{
    /// <summary>
    /// Internal because MVideoPlayer.PlaybackRate logs under it too.
    /// </summary>
    internal const string tag = "MVideoPlayer.MControl";
    static void Log(string what) => CLog.i(tag, "视频播放设置......." + what, false);

    /// <param name="offset">Seconds.</param>
    public bool OpenMedia(string path, double offset = -1)
    {
        // Without autoPlay, Load leaves the video paused, so Play has to follow. Seek ignores an
        // offset below 0, which means the start. The result is true even if the file doesn't
        // exist.
        mVideoPlayer.Load(path, false, offset);
        return true;
    }

    public void CloseMedia()
    {
        Log("CloseMedia");
        mVideoPlayer.CloseMedia();
    }

    public void SetLooping(bool looping) => mVideoPlayer.Video.Loop = looping;
    public bool IsLooping() => mVideoPlayer.Video.Loop;
    public bool IsPlaying() => mVideoPlayer.IsPlaying;
    public bool IsPaused() => mVideoPlayer.IsPaused;
    /// <summary>
    /// True from loading until a seek is completed; a later Seek doesn't turn it on again.
    /// </summary>
    public bool IsSeeking() => mVideoPlayer.IsSeeking;
    /// <summary>
    /// May first seek back to the remembered place, if the video stands more than a second away
    /// from it.
    /// </summary>
    public void Play() => mVideoPlayer.Play();
    public void Pause() => mVideoPlayer.Pause();
    public void Stop() => mVideoPlayer.Stop();
    /// <summary>Seconds.</summary>
    public void Seek(double time) => mVideoPlayer.Seek(time);
    public void SeekMs(float time) => mVideoPlayer.SeekMS(time);
    /// <summary>
    /// The answer is kept for the frame, and right after a Seek it is the place asked for.
    /// </summary>
    public float GetCurrentTime() => (float)mVideoPlayer.GetCurrentTime();
    public float GetCurrentTimeMs() => mVideoPlayer.GetCurrentTimeMs();
    /// <summary>
    /// Gives 20000 until the length is known.
    /// </summary>
    public float GetDurationMs() => mVideoPlayer.DurationMs;
    public void MuteAudio(bool mute) => mVideoPlayer.setMuteAudio(mute);

    public void SetVolume(float volume)
    {
        Log($"SetVolume....{volume}");
        mVideoPlayer.SetVolume(volume);
    }

    // Both are only noted. The speed is set with the player's setSpeed.
    public void SetBalance(float balance) => Log($"SetBalance....{balance}");
    public void SetPlaybackRate(float rate) => mVideoPlayer.PlaybackRate = rate;

    public float GetVolume()
    {
        Log($"GetVolume.. mVideoPlayer.AudioVolume:{mVideoPlayer.AudioVolume}");
        return mVideoPlayer.GetVolume();
    }

    /// <summary>No stream tells its own time, so it is the clock's.</summary>
    public DateTime GetProgramDateTime()
    {
        Log("GetProgramDateTime");
        return DateTime.Now;
    }
}

public sealed class MMediaInfo(MVideoPlayer mVideoPlayer)
{
    /// <summary>Seconds.</summary>
    public double GetDuration() => mVideoPlayer.GetDuration();
    public float GetDurationMs() => mVideoPlayer.DurationMs;
    /// <summary>
    /// The size is 0 as long as there is no texture, so callers must not divide by it unchecked.
    /// </summary>
    public int GetVideoWidth() => mVideoPlayer.Texture == null ? 0 : mVideoPlayer.Texture.Width;
    public int GetVideoHeight() => mVideoPlayer.Texture == null ? 0 : mVideoPlayer.Texture.Height;
}

public sealed class MTextureProducer(MVideoPlayer mVideoPlayer)
{
    public int GetTextureCount() => mVideoPlayer.HasVideo ? 1 : 0;
    /// <summary>
    /// The index is ignored, and the result can be null before a picture exists.
    /// </summary>
    public Texture GetTexture(int index = 0) => mVideoPlayer.Texture;
    public bool RequiresVerticalFlip() => false;
}
