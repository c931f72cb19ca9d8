namespace CSGames;

/// <summary>Tracks of one piece on a shared clock: whatever is switched in sounds in step with the rest. The clock runs out.</summary>
public sealed class EnjoyGameAudioManager : Component
{
    [TemplateField] Text timeText;

    readonly Dictionary<string, AudioSource> audioSourceDic = [];
    readonly HashSet<string> playing = [];
    Action onMusicPlayCompleteCallBack;
    int loading;
    float timer, targetTime;
    bool isCalculateTime;

    [NotCopied] public bool isLoadMusicCompletet { get; private set; }
    public bool IsPlaying(string track) => playing.Contains(track);

    public void AddListenerMusicPlayComplete(float seconds, Action end)
    {
        (targetTime, onMusicPlayCompleteCallBack, timer, isCalculateTime) = (seconds, end, 0, false);
        ShowTime();
    }

    /// <summary>Files by track. Those that are there already stay.</summary>
    public void LoadMusic(IEnumerable<KeyValuePair<string, string>> files, Action loaded)
    {
        KeyValuePair<string, string>[] missing = [.. files.Where(file => !audioSourceDic.ContainsKey(file.Key))];
        loading += missing.Length;
        isLoadMusicCompletet = loading == 0;
        foreach (var (track, path) in missing)
        {
            AudioSource source = audioSourceDic[track] = Object.Add<AudioSource>();
            source.Loop = true;
            SoundClips.Load(path, (clip, error) =>
            {
                if (this == null) return;
                // A track that cannot be had stays silent, the others play.
                if (clip == null) Platform.Log(LogKind.Error, $"The track '{track}' can't be loaded: {error}");
                source.Clip = clip;
                if (--loading > 0) return;
                isLoadMusicCompletet = true;
                loaded();
            });
        }
    }

    public void OpenTrackByName(string track)
    {
        playing.Add(track);
        isCalculateTime = true;
        Sound(track);
    }

    void Sound(string track)
    {
        if (!audioSourceDic.TryGetValue(track, out AudioSource source) || source.Clip == null) return;
        source.Stop();
        source.Time = timer % source.Clip.Length;
        source.Play();
    }

    public void StopTrackByName(string track)
    {
        if (playing.Remove(track)) audioSourceDic[track].Stop();
    }

    public void PausePlayingTrack()
    {
        isCalculateTime = false;
        foreach (string track in playing) audioSourceDic[track].Stop();
    }

    public void ResumePlayingTrack()
    {
        isCalculateTime = true;
        foreach (string track in playing) Sound(track);
    }

    public void StopPlayingTrack()
    {
        PausePlayingTrack();
        playing.Clear();
    }

    protected override void OnFrame()
    {
        if (!isCalculateTime) return;
        timer = Math.Min(timer + Time.Delta, targetTime);
        ShowTime();
        if (timer < targetTime) return;
        isCalculateTime = false;
        onMusicPlayCompleteCallBack();
    }

    void ShowTime()
    {
        int left = (int)(targetTime - timer);
        timeText.Value = $"{left / 60:D2}:{left % 60:D2}";
    }
}
