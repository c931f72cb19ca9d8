using com.quorble.MusicalNotation;

namespace CSGames;

// Counting in, playing, pausing, leaving; the microphone's recording.
public abstract partial class PlayAlongGame
{
    protected readonly VoiceTake voice = new();
    /// <summary>The MP3 that was shared last, and the view of the share page that plays it.</summary>
    Take work = new("");
    string workView = "";
    /// <summary>When another screen came over the game.</summary>
    bool wasRunning;

    /// <summary>A stage films the play itself, with its sound.</summary>
    protected virtual bool RecordsSound => !IsEnterStageShow();
    /// <summary>The host's play goes on at once, without a count-in.</summary>
    protected virtual bool ResumesAtOnce => isPause && (curMode == PlayAlongPart.Waiting || hasPrompted);

    protected virtual bool IsRecordedPart => curMode is PlayAlongPart.Waiting or PlayAlongPart.PlayAlong;
    protected virtual bool PlaysStartMusic => curMode != PlayAlongPart.Waiting;
    /// <summary>A game that judges by itself waits at a note: play goes on, the staff does not.</summary>
    protected virtual bool HoldsStaff => false;

    protected override bool IsUnderWay => isGamePlay || IsCountingIn || isSounding;

    protected override void _BranchPlay() => StartOrResume();

    protected void StartOrResume()
    {
        if (isGamePlay || IsCountingIn || isAllGameOver) return;
        ShowControlStrip(false);
        if (curMode == PlayAlongPart.Prompt)
        {
            if (isPause) initAudio();
            phase = Phase.Ready;
            ShowPlaying();
        }
        else if (ResumesAtOnce || curMode == PlayAlongPart.Video) Play();
        else CountDownEnd();
    }

    /// <summary>The start music where it is due, the count, then <see cref="Play"/>.</summary>
    public void CountDownEnd()
    {
        if (IsCountingIn) return;
        bool hasMusic = startMusic != "" && PlaysStartMusic && !hasPrompted;
        log($"{startMusic}         curmode{curMode}        startindex{(hasPrompted ? 2 : 1)}");
        if (!hasMusic)
        {
            Count();
            return;
        }
        phase = Phase.StartMusic;
        ShowPlaying();
        PlaySound(startMusic, Count);
    }

    /// <summary>The start music is cut short, and the count begins.</summary>
    protected void SkipGuide()
    {
        if (phase == Phase.StartMusic) Count();
    }

    protected void Count()
    {
        StopSound();
        phase = Phase.CountIn;
        _countDownPanel.Play(0);
        ShowPlaying();
    }

    public void Play()
    {
        if (curMode == PlayAlongPart.Demonstration) log("倒计时结束播放视频.............." + Part.VideoUrl);
        PlayGame();
        setGameStatusCallBack?.Invoke(true);
    }

    /// <summary>Goes on without a word to the host.</summary>
    public void PlayGame()
    {
        log("!!!!!!!!!   PlayGame  !!!!!!!!!!!! " + isPause);
        phase = Phase.Playing;
        _countDownPanel.Reset();
        ShowControlStrip(false);
        if (IsRecordedPart && RecordsSound) voice.Start();
        if (hasFilm) mediaPlayAudio.Play();
        else if (curMode == PlayAlongPart.Video) After(0, EndPart);

        if (judge.isModePause) judge.ListenForNotes();
        else if (Part.HasStaff && !HoldsStaff) mnPractice.Play();
        ShowPlaying();
    }

    public void Pause()
    {
        if (isAllGameOver) return;
        Rest();
        ShowControlStrip(true);
    }

    void Rest()
    {
        phase = Phase.Paused;
        DropWaits(EndPart);
        StopSound();
        _countDownPanel.Reset();
        mnPractice.Pause();
        if (hasFilm) mediaPlayAudio.Pause();
        AudioTuneManager.Instance.isStartTune = false;
        ShowPlaying();
    }

    protected override void _BranchPause()
    {
        Pause();
        setGameStatusCallBack?.Invoke(false);
        log("暂停按钮");
    }

    /// <summary>A lesson's own controls show while its game rests.</summary>
    void ShowControlStrip(bool isShown)
    {
        if (littleGameMode != LittleGameMode.In_Class) return;
        SceneObject canvas = SceneObject.Find("Canvas");
        if (canvas == null || canvas.Transform.ChildCount == 0) return;
        if (canvas.Transform.Child(0).Find("controlContentNode") is { } strip) strip.Object.Active = isShown;
    }

    protected override void _BranchBack()
    {
        Halt();
        Destroy(Object);
        log("返回");
    }

    /// <summary>Under another screen the game rests; one that ran goes on when that screen is gone.</summary>
    protected override void OnDisabled()
    {
        if (isAllGameOver) return;
        wasRunning = IsUnderWay;
        Rest();
    }

    protected override void OnEnabled()
    {
        if (wasRunning) After(0, StartOrResume);
        wasRunning = false;
    }

    protected override void OnLeft()
    {
        wasRunning = false;
        Halt();
        mnPractice.ClearAudioTracks();
        voice.Drop();
        MusicalNotationGamePractice.needAudioCallBack = true;
        if (AudioTuneManager.Instance.OnAudioTuneCall == judge.OnAudioTune) AudioTuneManager.Instance.OnAudioTuneCall = null;
    }

    /// <summary>Takes back what a game has lent to the host's panels.</summary>
    protected override void OnDestroyed()
    {
        base.OnDestroyed();
        if (ReferenceEquals(playGameCallBack?.Target, this)) playGameCallBack = null;
        ResultData data = ResultData.Instance;
        if (!ReferenceEquals(data.playAgainButtonCallback?.Target, this)) return;
        data.shareButtonCallBack = data.playBackMusicButtonCallBack = data.playAgainButtonCallback = data.playNextButtonCallback = null;
    }

    // Prompts and start music

    /// <param name="source">A file or an address. What can't be had is over at once.</param>
    protected void PlaySound(string source, Action then)
    {
        int mine = ++soundNumber;
        isSounding = true;
        AudioManager.Instance.PlayMp3(source, null, () =>
        {
            if (this == null || mine != soundNumber) return;
            isSounding = false;
            then();
        });
    }

    void StopSound()
    {
        soundNumber++;
        if (isSounding) AudioManager.Instance.StopMp3();
        isSounding = false;
    }

    // The microphone

    /// <summary>Hands over the MP3 of the last finished game as soon as it is made; never when there is none.</summary>
    public void WithRecording(Action<string> use) => voice.WhenReady(() =>
    {
        if (this != null) use(voice.Mp3Path);
    });

    /// <summary>Uploads the MP3 once, as a work of the child, and opens the share panel.</summary>
    protected void ShareRecording() => WithRecording(path =>
    {
        if (work.IsBusy) return;
        bool isStored = work.IsUploaded && work.Path == path;
        log(isStored ? "作品已经上传" : "作品未上传将重新上传");
        if (isStored) OpenSharePanel2();
        else UploadAIRecord(path, "musicLibraryShare");
    });

    /// <summary>Uploads an MP3 as a work of the child, and opens the share panel.</summary>
    /// <param name="shareName">Which view the share page shows.</param>
    public void UploadAIRecord(string worksPath, string shareName)
    {
        if (work.IsBusy) return;
        (work, workView) = (new Take(worksPath), shareName);
        work.UploadBehindToast(new UploadPlan(this) { Speaks = false, Failure = "作品上传失败" }, 2, outcome =>
        {
            if (outcome == UploadOutcome.Uploaded) OpenSharePanel2();
        });
    }

    void OpenSharePanel2() => UploadChain.OpenSharePanel(
        this,
        UserHelper.Instance.getUserName + "的练习成果",
        "每天进步一点点, 快来看看我的风采",
        "cover",
        work.Ticket.Cover,
        UploadChain.WorkLink(work.Ticket, workView));

    protected void PlayBackRecording() => WithRecording(path =>
    {
        PanelManager.ShowToast(1, "播放中");
        AudioManager.Instance.PlayMp3(path);
    });
}
