namespace CSGames;

// The material's background music, played by the source on the game's own object.
public abstract partial class LittleGameBase
{
    [NotCopied] AudioClip music;
    [NotCopied] string musicPath;

    /// <summary>Loaded anew only when a material names another file.</summary>
    protected void LoadMusic(string url, Func<bool> isPlaying)
    {
        string path = LessonUtil.URLtoLessonPath(url, false);
        if (path != musicPath) Get<AudioSource>().Clip = music = null;
        musicPath = path;
        if (music != null) Get<AudioSource>().Clip = music;
        else if (!File.Exists(path)) logError("Mp3 is not exist");
        else SoundClips.Load(path, (clip, error) =>
        {
            if (this == null || path != musicPath) return;
            if (clip == null) logError("playLocalAudio________playLocalAudio failed" + error);
            Get<AudioSource>().Clip = music = clip;
            if (isPlaying()) PlayMusic();
        });
    }

    /// <summary>From the beginning, or from where it was paused.</summary>
    protected void PlayMusic()
    {
        AudioSource source = Get<AudioSource>();
        if (source.Time > 0) source.Resume(); else source.Play();
    }
}
