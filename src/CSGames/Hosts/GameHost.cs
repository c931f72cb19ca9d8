using com.quorble.Audio;

namespace CSGames;

/// <summary>
/// A screen that plays one mini-game: it reads what it was opened with, starts the ear, makes the game, plays the guide, then lets the
/// child play, pause, leave and play again. What becomes of a result is each host's own.
/// </summary>
public abstract partial class GameHost : Component, IMaterialHost, IInterruptible
{
    // Set by the scene
    public SceneObject backObj, playCtrlObj, playImgObj, pauseImgObj;

    public string lessonId = "", materialId = "", jsonData = "", gameData = "", type = "";
    public int gameType;
    protected string guideAudio = "", guideVideo = "";

    /// <summary>As the host sees it: decides the icon, and whether the game goes on when the window has the focus again.</summary>
    [NotCopied] public bool isPlaying { get; protected set; }
    protected GameGuide Guide => field ??= new(this, EndGuide, VideoEnd);
    /// <summary>The game has ended. A panel, or the next game in its place, may still be on its way.</summary>
    protected bool isOver
    {
        get => LittleGameBase.GetCurrGame(gameType) is { IsRoundOver: true };
        set => LittleGameBase.SetRoundOver(gameType, value);
    }
    /// <summary>No panel follows, for nobody was signed in: the play button begins the next game.</summary>
    bool endsWithoutPanel;
    bool isGone;

    /// <summary>Seconds for which the click that has brought the window to the front may be on the button under it.</summary>
    const float ClickTime = 0.4f;
    double cameBackAt = -ClickTime;
    ClickGuard playCtrlClicks;

    // What differs from host to host

    protected abstract string Tag { get; }
    protected virtual LittleGameMode Mode => LittleGameMode.Homework;
    /// <summary>The preference that remembers which guide videos were seen, by game type.</summary>
    protected virtual string GuideVideoSeen => "GuideVideo_";
    /// <summary>The same for guides that were heard to their end.</summary>
    protected virtual string GuideAudioHeard => "HomeWorkGuideAudio_";
    protected virtual AISingMusic SingMode => AISingMusic.none;
    /// <summary>The back buttons that a game may switch.</summary>
    protected virtual SceneObject BackGroup => backObj;
    /// <summary>Each start is announced by a toast.</summary>
    protected virtual bool Greets => false;
    /// <summary>What the ear listens for.</summary>
    protected virtual APMode Hearing => HostSound.Hearing;
    /// <summary>Seconds until a game without a guide begins.</summary>
    protected virtual float StartDelay => 0;
    /// <summary>For the games that it treats in a way of its own.</summary>
    protected virtual HostKind Kind => HostKind.None;
    /// <summary>While another window is in front.</summary>
    protected virtual bool RestsBehind => true;
    /// <summary>These games need a moment to fall silent before their screen closes.</summary>
    protected bool LeavesLate => Row.LeavesLateIn(Kind);
    /// <summary>Some games answer being left with a result, which not every host may take at that moment.</summary>
    protected virtual bool BacksWhenDestroyed => true;
    /// <summary>One game follows the other, each after the result of the one before.</summary>
    protected virtual bool IsRun => CountsAllGames;
    /// <summary>Its games are fetched together, and its end tells that all were played.</summary>
    protected virtual bool CountsAllGames => false;
    /// <summary>False while something else must be done first.</summary>
    protected virtual bool MayPlay => true;
    /// <summary>Gives the game the callbacks that this host answers.</summary>
    protected abstract void Lend();
    /// <summary>To the next game of a run. After the last one, and where there is only one, the run ends.</summary>
    protected abstract void GoOn();
    /// <summary>The game has its callbacks and knows it.</summary>
    protected virtual void Lent() { }

    // Opening

    protected override void OnCreated()
    {
        ScreenResolution.SetAppropriateResolution();
        ClickListener.Get(backObj).onClick = _ => OnBackButton();
        ClickListener.Get(playCtrlObj).onClick = _ =>
        {
            if (!playCtrlClicks.IsSecondClick()) onPlayCtrlClick();
        };
    }

    protected static string Parameter(string key) => CSceneManager.GetStrParams(key);
    protected static int Number(string text) => int.TryParse(text, out int number) ? number : 0;
    protected static string Text(int number) => PracticeResults.Text(number);

    protected void ReadGuides(JsonNode material) => (guideAudio, guideVideo) = (material.Text("guide_audio"), material.Text("guide_video"));

    /// <summary>Shows the game of <see cref="gameData"/> and lets it begin after its guide.</summary>
    protected void StartGame()
    {
        LittleGameBase.jobVideoPathTag = Take.KeyOf(materialId + gameType);
        // A video that waits now may be gone later; the game then starts by its button.
        bool isFree = MayPlay;
        showGame(gameType, gameData);
        if (HasGame) StartGuide(isFree);
    }

    protected bool HasGame => LittleGameBase.GetCurrGame(gameType) != null;

    public void initAudio() => InitAudioProcess();
    public void InitAudioProcess() => HostSound.Begin(this, Hearing);
    public void freeAudioProcess() => HostSound.End(this);

    /// <summary>Makes the game, or takes the live one again, and lends it the host's callbacks.</summary>
    public virtual void showGame(int gameType, string material)
    {
        CLog.i(Tag, "!!! ---- showGame gametype: " + gameType + " ---- !!!!");
        endsWithoutPanel = false;
        LittleGameAssetsTools.LoadAssetBundle(gameType);
        // Without a lesson the files lie in the folder of "0".
        if (LessonData.Instance.getCurrentLessonId() == "") LessonData.Instance.lessonId = "0";
        LittleGameBase.SetBaseGameCtrlObj(playCtrlObj, BackGroup, null);
        LittleGameBase.SetData(gameType, material, Object, Mode, SingMode);
        LittleGameBase.SetGuideAudioType(gameType, guideAudio != "");
        LittleGameBase.SetResultAwaited(gameType, IsRun);
        LittleGameBase.RegisterChosen(gameType, OnChosen);
        Lend();
        LittleGameBase.setCallbackDone(gameType);
        Lent();
    }

    /// <summary>
    /// The other games of a run can still be played. One whose end counts for all of them is left where the line did not bring a game:
    /// the child was told to try later, and comes back to it.
    /// </summary>
    public virtual void OnBadMaterial()
    {
        if (CountsAllGames && LessonDownloadManager.Instance.IsLineDown) onBackClick();
        else GoOn();
    }

    // The guide, then the game

    void StartGuide(bool isFree)
    {
        Guide.Begin(gameType, guideVideo, guideAudio, GuideVideoSeen + gameType, isFree);
        if (isFree && !Guide.IsOpen)
        {
            if (StartDelay == 0) BranchPlay(); else After(StartDelay, BranchPlay);
        }
        isPlaying = true;
        SetPlayOrPauseState(true);
    }

    void EndGuide(bool wasHeard)
    {
        if (wasHeard) Preferences.Set(GuideAudioHeard + gameType, 1);
        BranchPlay();
    }

    public static string URLtoLessonPath(string url, bool isMp4) => LessonUtil.URLtoLessonPath(url, isMp4);

    /// <summary>The game shows its guide video again.</summary>
    public void VideoStart() => DropStart();

    public void onSetGuideAudioStateCallBack()
    {
        VideoStart();
        isPlaying = true;
    }

    public void VideoEnd()
    {
        isPlaying = false;
        SetPlayOrPauseState(false);
        OfferButton();
    }

    /// <summary>For a game that hides it, and yet waits for it now.</summary>
    void OfferButton()
    {
        if (!isOver) LittleGameBase.LendPauseButton(true);
    }

    // Playing and pausing

    public virtual void BranchPlay()
    {
        LogStep("BranchPlay", "inGuideAudio " + Guide.inGuideAudio);
        if (Guide.IsOpen || !MayPlay) return;
        if (RestsBehind && CMonoMonitor.isBackRun)
        {
            // Some games run as soon as they have their material.
            LittleGameBase.BranchPause(gameType);
            return;
        }
        if (Greets) PanelManager.ShowToast(1, "现在你开始吧", Object);
        LittleGameBase.BranchPlay(gameType);
    }

    public void BranchPause()
    {
        LogStep("BranchPause");
        LittleGameBase.BranchPause(gameType);
        // A game that knows of the pause does not take the cut for the end.
        Hush();
    }

    protected virtual void LogStep(string step, string more = "") => CLog.i(Tag, step + "_____________" + gameType + more);

    /// <summary>The guide, and whatever else still speaks.</summary>
    protected void Hush()
    {
        DropStart();
        AudioManager.Instance.StopMp3();
    }

    /// <summary>The game no longer begins by itself.</summary>
    void DropStart()
    {
        Guide.Drop();
        DropWaits(BranchPlay);
    }

    /// <summary>By a button of the game's own, which then does it.</summary>
    void OnChosen(bool plays)
    {
        DropStart();
        isPlaying = plays;
        SetPlayOrPauseState(plays);
    }

    public virtual void BranchBack() => LittleGameBase.BranchBack(gameType);

    public virtual void onPlayCtrlClick()
    {
        if (isOver)
        {
            if (endsWithoutPanel) replay();
            return;
        }
        // It went on by itself when the window came to the front, and the child has pressed the play sign.
        if (isPlaying && Time.Now < cameBackAt + ClickTime) return;
        isPlaying = !isPlaying;
        SetPlayOrPauseState(isPlaying);
        if (isPlaying)
        {
            BranchPlay();
            return;
        }
        BranchPause();
        LittleGameBase.NoteChosenPause();
    }

    public void OnPlayPause()
    {
        isPlaying = false;
        SetPlayOrPauseState(false);
        BranchPause();
        OfferButton();
    }

    void IInterruptible.Interrupt() => OnPlayPause();

    /// <summary>The game rests while another window is in front. What the child chose with the play button stays.</summary>
    public virtual void Follow(bool isInFront)
    {
        if (!RestsBehind) return;
        HostSound.Follow(isInFront);
        if (isInFront)
        {
            Resume();
            return;
        }
        SetPlayOrPauseState(false);
        // What plays behind an open result stays as it is.
        if (isOver) return;
        isPlaying &= LittleGameBase.GetCurrGame(gameType) is not { WaitsAfterWindow: true };
        BranchPause();
    }

    protected override void OnAppFocus(bool focused)
    {
        if (focused) cameBackAt = Time.Now;
    }

    /// <summary>The same under another screen, which may need the ear for itself.</summary>
    void IInterruptible.Cover(bool isCovered)
    {
        if (!isCovered) Resume();
        else if (!isOver) BranchPause();
    }

    protected void Resume()
    {
        if (!isPlaying) return;
        // Behind an open result only the sign goes back: the next question begins by itself.
        SetPlayOrPauseState(true);
        if (!isOver) BranchPlay();
    }

    /// <summary>The game began or stopped by itself. A game that the child paused stays so when the window is in front again.</summary>
    public void SetPlayingStatusCallBack(bool isPlay)
    {
        if (!LittleGameBase.IsTellingFocus) isPlaying = isPlay;
    }

    /// <summary>Playing shows the pause sign.</summary>
    public void SetPlayOrPauseState(bool isPlay)
    {
        if (pauseImgObj != null) pauseImgObj.Active = isPlay;
        if (playImgObj != null) playImgObj.Active = !isPlay;
        if (isPlay) LittleGameBase.LendPauseButton(false);
    }

    public virtual void replay()
    {
        Guide.Drop();
        showGame(gameType, gameData);
        BranchPlay();
        isPlaying = true;
        SetPlayOrPauseState(true);
    }

    // Leaving

    protected virtual void OnBackButton() => onBackClick();

    public virtual void onBackClick()
    {
        // A game may answer being left with a result that asks to go back.
        if (isGone) return;
        BranchPause();
        LeaveWhenSilent();
    }

    protected void LeaveWhenSilent()
    {
        if (LeavesLate) After(0.2f, DelayDestroy);
        else Leave();
    }

    public void DelayDestroy() => Leave();
    protected virtual void Leave() => WhenInFront(CSceneManager.BackScene);

    protected override void OnDestroyed()
    {
        isGone = true;
        Hush();
        freeAudioProcess();
        if (BacksWhenDestroyed) BranchBack();
    }
}
