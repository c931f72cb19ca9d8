/*
 * Plays the tracks of one piece against a single timer rather than by their own positions.
 * LoadMusic fills a source for each track, AddListenerMusicPlayComplete sets the length and the
 * displays, and OpenTrackByName switches a track in at the timer's present value. Pausing keeps
 * the set of switched-in tracks, so resuming can start them from the timer again. When the timer
 * reaches targetTime, OnFrame stops it and calls the listener.
 */
namespace CSGames;

/// <summary>Tracks of one piece on a shared clock: whatever is switched in sounds in step with the rest. The clock runs out.</summary>
public sealed class EnjoyGameAudioManager : Component
{
    const string Tag = nameof(EnjoyGameAudioManager);

    /// <summary>
    /// The second one holds the tracks switched in, which stay there through a pause; IsPlaying
    /// therefore asks for membership, not for sound.
    /// </summary>
    readonly Dictionary<string, AudioSource> audioSourceDic = [], playingAudioSourceDic = [];
    /// <summary>Where each track's sound came from: another material may use the same names.</summary>
    readonly Dictionary<string, string> addresses = [];
    Action onMusicPlayCompleteCallBack, onDownLoadCompleteCallBack;
    Slider timerSlider;
    Text timeText;
    int loading;
    float timer, targetTime;
    bool isCalculateTime;

    public bool isLoadMusicCompletet => loading == 0;
    public bool IsPlaying(string track) => playingAudioSourceDic.ContainsKey(track);

    public void AddListenerMusicPlayComplete(float seconds, Action end, Slider slider, Text text)
    {
        (targetTime, onMusicPlayCompleteCallBack, timerSlider, timeText) = (seconds, end, slider, text);
        (timer, isCalculateTime) = (0, false);
        ShowTime();
    }

    /// <summary>Files or web addresses by track. Those that are there already stay.</summary>
    public void LoadMusic(IEnumerable<KeyValuePair<string, string>> musicDic, Action loaded)
    {
        KeyValuePair<string, string>[] missing = [.. musicDic.Where(track => addresses.GetValueOrDefault(track.Key) != track.Value)];
        if (missing.Length == 0 && addresses.Count > 0) CLog.i(Tag, "The dicMusic has already Loaded");
        onDownLoadCompleteCallBack = loaded;
        // The whole number is added before the first request: were a clip to arrive at once,
        // counting one by one would reach zero after the first of three.
        loading += missing.Length;
        foreach ((string track, string address) in missing)
        {
            if (!audioSourceDic.TryGetValue(track, out AudioSource source)) source = audioSourceDic[track] = Object.Add<AudioSource>();
            (addresses[track], source.Clip) = (address, null);
            iGetAudioClip(address, clip =>
            {
                // An address replaced while it was loading must not overwrite the newer clip, yet
                // its request still counts down.
                if (addresses[track] == address) source.Clip = clip;
                OnAudioLoadComplete();
            });
        }
    }

    /// <summary>A track that cannot be had stays silent, the others play.</summary>
    void iGetAudioClip(string path, Action<AudioClip> complete) => SoundClips.LoadOnce(path, (clip, error) =>
    {
        if (this == null) return;
        if (clip == null) CLog.E(Tag, "An error occurred while downloading " + error);
        complete(clip);
    });

    void OnAudioLoadComplete()
    {
        if (--loading == 0) onDownLoadCompleteCallBack();
    }

    public void OpenTrackByName(string track, bool isCalclateTime)
    {
        // True starts the clock; false leaves it as it is and does not stop it.
        isCalculateTime |= isCalclateTime;
        CLog.i(Tag, $"从时间：{timer}s 开始播放");
        if (audioSourceDic.TryGetValue(track, out AudioSource source)) PlayFrom(playingAudioSourceDic[track] = source, timer);
    }

    static void PlayFrom(AudioSource source, float time)
    {
        source.Stop();
        // A track shorter than the clock stays silent: at 40 s a clip of 30 s has nothing left to
        // play.
        if (source.Clip == null || time >= source.Clip.Length) return;
        source.Time = time;
        source.Play();
    }

    /// <param name="isRemoveByPlaying">False leaves it among those that sound again on resuming.</param>
    public void StopTrackByName(string track, bool isRemoveByPlaying)
    {
        if (playingAudioSourceDic.Count == 0) CLog.i(Tag, "要停止的轨道，当前没有在播放：" + track);
        if (playingAudioSourceDic.TryGetValue(track, out AudioSource source)) source.Stop();
        if (isRemoveByPlaying) playingAudioSourceDic.Remove(track);
    }

    public float GetTrackTime(string track)
    {
        if (playingAudioSourceDic.TryGetValue(track, out AudioSource source)) return source.IsPlaying ? source.Time : 0;
        CLog.E(Tag, "要获取的音频 没有在播放：" + track);
        return 0;
    }

    public void SetTrackTime(string track, float time)
    {
        if (playingAudioSourceDic.TryGetValue(track, out AudioSource source)) PlayFrom(source, time);
        else CLog.E(Tag, "要设置的音频，当前没有在播放,音频名称是：" + track);
    }

    public void PausePlayingTrack(bool isPauseTime)
    {
        if (isPauseTime) isCalculateTime = false;
        foreach (AudioSource source in playingAudioSourceDic.Values) source.Pause();
    }

    public void ResumePlayingTrack()
    {
        isCalculateTime = true;
        // The tracks start from the shared timer, so one that was switched in during the pause is
        // in step too.
        foreach (AudioSource source in playingAudioSourceDic.Values) PlayFrom(source, timer);
    }

    public void StopPlayingTrack()
    {
        StopAllTrack();
        playingAudioSourceDic.Clear();
    }

    public void StopAllTrack()
    {
        // playingAudioSourceDic is not touched, so ResumePlayingTrack can bring tracks back;
        // StopPlayingTrack forgets them as well.
        foreach (AudioSource source in audioSourceDic.Values) source.Stop();
    }

    protected override void OnFrame()
    {
        if (!isCalculateTime) return;
        timer = Math.Min(timer + Time.Delta, targetTime);
        // This stands between the cap and the reset to 0, so the display ends with no time left.
        ShowTime();
        if (timer < targetTime) return;
        (timer, isCalculateTime) = (0, false);
        CLog.i(Tag, "时间到了");
        // The clock is reset before the call, so that the listener can set up a new run.
        onMusicPlayCompleteCallBack();
    }

    void ShowTime()
    {
        if (timerSlider != null) timerSlider.Value = targetTime > 0 ? timer / targetTime : 1;
        if (timeText != null) timeText.Value = ConvertFloatToIntAnTimeStyle(targetTime - timer);
    }

    public static string ConvertFloatToIntAnTimeStyle(float seconds) => ClockText.Of(seconds);
}
