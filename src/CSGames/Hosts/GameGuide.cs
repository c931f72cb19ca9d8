namespace CSGames;

/// <summary>
/// What comes before a game: a film, once on each device, or else a voice. The game begins after the voice. After the film it waits for
/// its button.
/// </summary>
/// <param name="over">The voice has ended. False when it could not be had.</param>
public sealed class GameGuide(Component host, Action<bool> over, Action filmClosed)
{
    bool isGuideVideo;

    [NotCopied] public bool inGuideAudio { get; private set; }
    /// <summary>The game does not begin yet.</summary>
    public bool IsOpen => inGuideAudio || isGuideVideo;

    /// <param name="seen">The preference that remembers the film.</param>
    /// <param name="isFree">False while something else must be done first: the voice stays silent, and the game waits for its button.</param>
    public void Begin(int gameType, string film, string voice, string seen, bool isFree)
    {
        Drop();
        isGuideVideo = false;
        ApplicationData.Instance.vflag = Preferences.GetInt(seen);
        bool isFilmNew = film != "" && ApplicationData.Instance.vflag == 0;
        if (isFree && (isFilmNew || voice != "")) LittleGameBase.HoldForGuide(gameType);
        if (isFilmNew)
        {
            CLog.i(host.GetType().Name, "PlayProfileVideo_____" + film);
            Preferences.Set(seen, 1);
            isGuideVideo = true;
            LittleGameBase.OpenGuideVideo(LessonUtil.URLtoLessonPath(film, true), () =>
            {
                isGuideVideo = false;
                filmClosed();
            });
            return;
        }
        inGuideAudio = voice != "";
        if (!inGuideAudio || !isFree) return;
        AudioManager.Instance.OnMp3PlayCall = onGuideAudioPlay;
        AudioManager.Instance.onMp3PlayErr = onAudioPlayErr;
        AudioManager.Instance.PlayMp3(LessonUtil.URLtoLessonPath(voice, false));
    }

    /// <summary>A voice of the host's own.</summary>
    public void Begin(AudioClip voice)
    {
        Drop();
        inGuideAudio = true;
        AudioManager.Instance.Play(voice, () => { if (inGuideAudio) onGuideAudioPlayEnd(); });
    }

    void onGuideAudioPlay(AudioClip clip)
    {
        host.DropWaits(onGuideAudioPlayEnd);
        host.After(clip.Length, onGuideAudioPlayEnd);
    }

    void onGuideAudioPlayEnd() => End(wasHeard: true);

    void onAudioPlayErr()
    {
        CLog.E(host.GetType().Name, "onAudioPlayErr______________________");
        End(wasHeard: false);
    }

    void End(bool wasHeard)
    {
        if (host == null) return;
        inGuideAudio = false;
        over(wasHeard);
    }

    /// <summary>The voice is cut short, and nothing follows it. A film stays in front until it is closed.</summary>
    public void Drop()
    {
        if (!inGuideAudio) return;
        inGuideAudio = false;
        host.DropWaits(onGuideAudioPlayEnd);
        AudioManager.Instance.StopMp3();
    }
}
