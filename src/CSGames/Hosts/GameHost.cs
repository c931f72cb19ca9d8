using System.Collections;
using System.Globalization;
using com.quorble.Audio;

namespace CSGames;

/// <summary>
/// A screen that plays one mini-game: it reads what it was opened with, starts the ear, makes the game, plays the guide, then lets the
/// child play, pause, leave and play again. What becomes of a result is each host's own.
/// </summary>
public abstract class GameHost : Component
{
    /// <summary>A preference for each game type: its guide was heard to the end.</summary>
    const string GuideAudioHeard = "HomeWorkGuideAudio_";

    // Set by the scene
    public SceneObject backObj, playCtrlObj, playImgObj, pauseImgObj;

    public string lessonId = "", materialId = "", jsonData = "", gameData = "", type = "";
    public int gameType;
    protected string guideAudio = "", guideVideo = "";
    protected bool isJob;

    /// <summary>As the host sees it: decides the icon, and whether the game goes on when the window has the focus again.</summary>
    [NotCopied] public bool isPlaying { get; protected set; }
    bool inGuideAudio, isGuideVideo;
    /// <summary>The game has ended and a panel asks what comes next.</summary>
    protected bool isResultOpen;
    protected BITResource curBitResource = new();
    Action<int, int, bool> onShowIntegralCallBack;

    // What differs from host to host

    protected abstract string Tag { get; }
    protected virtual LittleGameMode Mode => LittleGameMode.Homework;
    /// <summary>The preference that remembers which guide videos were seen, by game type.</summary>
    protected virtual string GuideVideoSeen => "GuideVideo_";
    /// <summary>What the ear listens for.</summary>
    protected virtual APMode Hearing => HostSound.Hearing;
    /// <summary>Seconds until a game without a guide begins.</summary>
    protected virtual float StartDelay => 0.2f;
    /// <summary>These games need a moment to fall silent before their screen closes.</summary>
    protected virtual bool LeavesLate => gameType is 2 or 9 or 84;
    /// <summary>False while something else must be done first.</summary>
    protected virtual bool MayPlay => true;
    /// <summary>Right after the parameters were read.</summary>
    protected virtual void Opening() { }
    protected virtual void ReadMaterial(JsonNode material) { }
    protected abstract void RegisterResults();

    // Opening

    protected override void OnCreated()
    {
        ScreenResolution.SetAppropriateResolution();
        ClickListener.Get(backObj).onClick = _ => OnBackButton();
        ClickListener.Get(playCtrlObj).onClick = _ => onPlayCtrlClick();
        Platform.NeverSleep = true;
    }

    protected override void OnFirstFrame()
    {
        ReadParameters();
        if (Get<Image>() is Image background) background.Enabled = gameType is not (23 or 72 or 93 or 100);
        Opening();
        (LessonData.Instance.type, LessonData.Instance.lessonId) = (0, lessonId);
        JsonNode material = JsonReading.Parse(gameData);
        if (material == null) CLog.Ex(Tag, "数据解析错误");
        else
        {
            (guideAudio, guideVideo) = (material.Text("guide_audio"), material.Text("guide_video"));
            isJob = material.At("property").Flag("is_job");
            ReadMaterial(material);
        }
        initAudio();
        LittleGameAssetsTools.LoadAssetBundle(gameType);
        // A video that waits now may be gone later; the game then starts by its button.
        bool isFree = MayPlay;
        showGame(gameType, gameData);
        StartGuide(isFree);
    }

    void ReadParameters()
    {
        jsonData = CSceneManager.GetStrParams("jsonData");
        gameData = CSceneManager.GetStrParams("GameData");
        lessonId = CSceneManager.GetStrParams("lessonId");
        materialId = CSceneManager.GetStrParams("materialId");
        type = CSceneManager.GetStrParams("type");
        string typeText = CSceneManager.GetStrParams("gameType");
        gameType = int.TryParse(typeText, NumberStyles.AllowLeadingSign, CultureInfo.InvariantCulture, out int number) ? number : 0;
        CLog.i(Tag, "GameType:_" + gameType + "  " + gameData);
    }

    public void initAudio() => HostSound.Begin(Hearing);

    /// <summary>Makes the game, or takes the live one again, and lends it the host's callbacks.</summary>
    public void showGame(int gameType, string material)
    {
        CLog.i(Tag, "!!! ---- showGame gametype: " + gameType + " ---- !!!!");
        isResultOpen = false;
        LittleGameBase.SetBaseGameCtrlObj(playCtrlObj, backObj, null);
        // A sample may try its game in the mode of another host.
        LittleGameMode mode = Enum.TryParse(CSceneManager.GetStrParams("hostingMode"), out LittleGameMode asked) ? asked : Mode;
        LittleGameBase.SetData(gameType, material, Object, mode);
        LittleGameBase.SetOnPlayCtrlClick(gameType, onPlayCtrlClick);
        LittleGameBase.SetBitResource(gameType, curBitResource);
        LittleGameBase.SetGuideAudioType(gameType, guideAudio != "");
        LittleGameBase.SetLittleGameMode(gameType, mode);
        LittleGameBase.NextCallBack(gameType, CSceneManager.BackScene);
        RegisterResults();
        LittleGameBase.registerMedalResultCallback(gameType, ShowMedalResultPanel);
        LittleGameBase.registerReplayCallback(gameType, replay);
        LittleGameBase.registerSetPlayingStatusCallback(gameType, SetPlayingStatusCallBack);
        LittleGameBase.registerPlayGuideVideoCallBack(gameType, VideoEnd, VideoStart);
        onShowIntegralCallBack = (total, award, isSettled) => LittleGameBase.registerShowIntegralCallBack(gameType, total, award, isSettled);
        LittleGameBase.setCallbackDone(gameType);
        LittleGameBase.registerSetPlayOrPauseState(gameType, SetPlayOrPauseState);
    }

    protected void ShowIntegral(int total, int award, bool isSettled) => onShowIntegralCallBack?.Invoke(total, award, isSettled);

    // The guide, then the game

    void StartGuide(bool isFree)
    {
        string seen = GuideVideoSeen + gameType;
        ApplicationData.Instance.vflag = Preferences.GetInt(seen);
        if (guideVideo != "" && ApplicationData.Instance.vflag == 0)
        {
            Preferences.Set(seen, 1);
            PlayGuideVideo();
        }
        else if (guideAudio != "")
        {
            isPlaying = inGuideAudio = true;
            SetPlayOrPauseState(true);
            if (isFree) PlayGuideAudio();
            return;
        }
        if (StartDelay == 0) { if (isFree) BranchPlay(); }
        else CSTimer.AddTimer(StartDelay, "play_delay").OnCompleted(() => { if (this != null && isFree && isPlaying) BranchPlay(); });
        isPlaying = true;
        SetPlayOrPauseState(true);
    }

    void PlayGuideVideo()
    {
        CLog.i(Tag, "PlayProfileVideo_____" + guideVideo);
        isGuideVideo = true;
        StopAllRoutines();
        PanelManager.ShowPanel("PlayVideoPanel", null, new Dictionary<object, object>
        {
            ["video_url"] = URLtoLessonPath(guideVideo, true),
            ["is_advertising"] = true,
            ["advertising_type"] = 2,
            ["skipbtn_type"] = 3,
            ["onBackCall"] = (Action)(() =>
            {
                isGuideVideo = false;
                VideoEnd();
            }),
        });
    }

    void PlayGuideAudio()
    {
        AudioManager.Instance.OnMp3PlayCall = clip =>
        {
            StopAllRoutines();
            StartRoutine(delyaRun(clip.Length, onGuideAudioPlayEnd));
        };
        AudioManager.Instance.onMp3PlayErr = () =>
        {
            if (this == null) return;
            inGuideAudio = false;
            BranchPlay();
            CLog.E(Tag, "onAudioPlayErr______________________");
        };
        AudioManager.Instance.PlayMp3(URLtoLessonPath(guideAudio, false));
    }

    void onGuideAudioPlayEnd()
    {
        inGuideAudio = false;
        Preferences.Set(GuideAudioHeard + gameType, 1);
        BranchPlay();
    }

    static IEnumerator delyaRun(float seconds, Action then)
    {
        yield return Wait.Seconds(seconds);
        then();
    }

    protected static string URLtoLessonPath(string url, bool isMp4) => LessonUtil.URLtoLessonPath(url, isMp4);

    /// <summary>The game shows its guide video again.</summary>
    public void VideoStart()
    {
        StopAllRoutines();
        inGuideAudio = false;
    }

    public void VideoEnd()
    {
        isPlaying = false;
        SetPlayOrPauseState(false);
    }

    // Playing and pausing

    public void BranchPlay()
    {
        CLog.i(Tag, "BranchPlay_____________" + gameType + "inGuideAudio " + inGuideAudio);
        if (!inGuideAudio && !isGuideVideo && MayPlay) LittleGameBase.BranchPlay(gameType);
    }

    public void BranchPause()
    {
        CLog.i(Tag, "BranchPause_____________" + gameType);
        DropGuide();
        LittleGameBase.BranchPause(gameType);
    }

    void DropGuide()
    {
        StopAllRoutines();
        inGuideAudio = isGuideVideo = false;
        AudioManager.Instance.onMp3PlayErr = null;
        AudioManager.Instance.StopMp3();
    }

    public void BranchBack() => LittleGameBase.BranchBack(gameType);

    public void onPlayCtrlClick()
    {
        isPlaying = !isPlaying;
        SetPlayOrPauseState(isPlaying);
        if (isPlaying) BranchPlay(); else BranchPause();
    }

    /// <summary>Something more important has come up.</summary>
    public void Interrupt()
    {
        isPlaying = true;
        onPlayCtrlClick();
    }

    public void OnPlayPause()
    {
        isPlaying = false;
        SetPlayOrPauseState(false);
        BranchPause();
    }

    /// <summary>Playing shows the pause sign.</summary>
    public void SetPlayOrPauseState(bool isPlay)
    {
        if (pauseImgObj != null) pauseImgObj.Active = isPlay;
        if (playImgObj != null) playImgObj.Active = !isPlay;
    }

    public void SetPlayingStatusCallBack(bool isPlay) => isPlaying = isPlay;

    protected override void OnAppFocus(bool focused)
    {
        if (!focused)
        {
            AudioProcess.pause();
            SetPlayOrPauseState(false);
            CEventManager.Instance.UnRegister(RecordPermission);
            // What plays behind an open result stays as it is.
            if (!isResultOpen) BranchPause();
            return;
        }
        AudioProcess.resetAudioSession(12);
        AudioProcess.start();
        CEventManager.Instance.Register(RecordPermission, _ =>
        {
            CEventManager.Instance.UnRegister(RecordPermission);
            GoOn();
        });
        GoOn();
    }

    const string RecordPermission = "onRecordScreenPermissionCallback";

    void GoOn()
    {
        if (!isPlaying || isResultOpen) return;
        SetPlayOrPauseState(true);
        BranchPlay();
    }

    public virtual void replay()
    {
        inGuideAudio = isGuideVideo = false;
        showGame(gameType, gameData);
        BranchPlay();
        isPlaying = true;
        SetPlayOrPauseState(true);
    }

    // Leaving

    protected virtual void OnBackButton() => onBackClick();

    public void onBackClick()
    {
        BranchPause();
        if (LeavesLate) CallLater(DelayDestroy, 0.2f);
        else CSceneManager.BackScene();
    }

    public void DelayDestroy() => CSceneManager.BackScene();

    protected override void OnDestroyed()
    {
        DropGuide();
        HostSound.End();
        BranchBack();
    }

    // Panels

    protected void Toast(string text) => PanelManager.ShowToast(1, text, Transform.Parent == null ? null : Transform.Parent.Object);

    public void ShowMedalResultPanel(string url, Action then) =>
        PanelManager.ShowPanel("MedalDialogPanel", Transform, new Dictionary<object, object> { [2] = (Action)(() => then?.Invoke()), [3] = url });
}
