/*
 * Leads through the steps of sight-singing, with one game at a time in this host. OnFirstFrame
 * reads the list of materials and the first mode, and LoadGame picks the material and game type of
 * a mode, shows the game and announces it. A game asks for the next step through nextGameAction,
 * which comes back to LoadGame. Results arrive through the callbacks that Lend registers under the
 * current gameType; they are posted, and ShowResultPanel follows. The fields aiType, gameType and
 * gameData describe the current step and are read by posting, logging and replay.
 */
namespace CSGames;

/// <summary>Sight-singing in steps: read the notes, sing after a model, sing alone. Each game asks for the one after it.</summary>
public sealed class AISingMusicScene : RewardingHost
{
    /// <summary>The status of a step that was left: its panel would sound in the menu.</summary>
    const int Left = 3;

    public static AISingMusicScene Instance { get; private set; }

    /// <summary>Covers the game while its step is announced.</summary>
    public SceneObject maskPanel;
    public Action<AISingMusic, Action> nextGameAction;
    [NotCopied] public AISingMusic aiType { get; private set; }

    /// <summary>
    /// The order matters: LoadGame takes entry 0 for composeSingMusic and modelMusic, and entry 1
    /// for singMusic and readMusic.
    /// </summary>
    List<JsonNode> gameJsonList = [];
    bool isProcessInit;

    protected override string Tag => "AISingMusicScene";
    protected override LittleGameMode Mode => LittleGameMode.AISingMusic;
    protected override AISingMusic SingMode => aiType;
    protected override string GuideAudioHeard => "AISingMusicGuideAudio_";
    protected override string AddType => "1";
    protected override string[] CoinFields => ["add_type", "material_id", "lesson_id", "currency_count", "scene_sign"];
    protected override string PanelScreen => Tag;
    protected override bool BacksWhenDestroyed => false;

    protected override void OnCreated()
    {
        base.OnCreated();
        (Instance, gameType) = (this, -1);
        // The second argument, an action, is ignored; only the mode decides what is loaded.
        nextGameAction = (mode, _) => LoadGame(mode);
    }

    protected override void OnFirstFrame()
    {
        lessonId = Parameter("lessonId");
        JsonNode answer = JsonReading.Parse(CSceneManager.GetStrParams("gameData", "{}"));
        gameJsonList = [.. answer.At("data").At("materials").Items()];
        AISingMusic first = AISingMusic.readMusic;
        // An empty gameMode keeps readMusic as the first step. One that is given must match a name
        // of the enum, with its capitals, or be a number.
        if (answer == null || Parameter("gameMode") != "" && !Enum.TryParse(Parameter("gameMode"), out first))
        {
            BadMaterial.Tell(Object, "数据异常");
            return;
        }
        LoadGame(first);
        if (IsStandard) IntegralDataHandle._GetSceneSign(() => GetCurrencyInfo());
    }

    public void LoadGame(AISingMusic mode)
    {
        aiType = mode;
        // A list that is too short gives null here and ends in the message below. Any other mode
        // loads the current gameData again and keeps the gameType.
        JsonNode material = mode switch
        {
            AISingMusic.composeSingMusic or AISingMusic.modelMusic => gameJsonList.ElementAtOrDefault(0),
            AISingMusic.singMusic or AISingMusic.readMusic => gameJsonList.ElementAtOrDefault(1),
            _ => JsonReading.Parse(gameData),
        };
        if (material == null)
        {
            BadMaterial.Tell(Object, $"There is no material for {mode}.");
            return;
        }
        // These two modes are games of their own, and their enum value serves as the game type.
        // The next two can be played by different games, so their material names the type. It must
        // be set before showGame, which is given it.
        if (mode is AISingMusic.composeSingMusic or AISingMusic.readMusic) gameType = (int)mode;
        else if (mode is AISingMusic.singMusic or AISingMusic.modelMusic) gameType = material.Int("game_type");
        (gameData, materialId, guideAudio) = (material.AsText(), material.Text("id"), material.Text("guide_audio"));
        (LessonData.Instance.type, LessonData.Instance.lessonId) = (0, lessonId);
        InitAudio();
        SetBtnsState(true);
        showGame(gameType, gameData);
        // Without a game there is nothing to announce or start.
        if (HasGame) Announce(mode);
    }

    void Announce(AISingMusic mode)
    {
        // The clip is found by the mode's enum name, for example one ending in /readMusic, so
        // renaming a member would silence its announcement.
        string path = "AISingMusicScene/Media/Audios/" + mode;
        AudioClip clip = LittleGameAssetsTools.HasObj(path, typeof(AudioClip)) ? LittleGameAssetsTools.Load<AudioClip>(path) : null;
        isPlaying = true;
        SetPlayOrPauseState(true);
        maskPanel.GetInChildren<Text>(true).Value = mode switch
        {
            AISingMusic.readMusic => "先来认一认音符",
            AISingMusic.modelMusic => "听一听，跟着唱",
            AISingMusic.composeSingMusic => "唱一唱两个音",
            _ => "自己唱一遍吧",
        };
        maskPanel.Active = clip != null;
        // Without a clip nothing is covered and play starts at once. With one, the mask stays up
        // while the guide is open, and BranchPlay takes it away.
        if (clip == null) BranchPlay();
        else Guide.Begin(clip);
    }

    public void InitAudio()
    {
        // LoadGame comes here for each step, but the audio is set up only the first time.
        if (!isProcessInit) initAudio();
        isProcessInit = true;
    }

    protected override void Lend()
    {
        // The registrations go by gameType, so they reach the right game only once LoadGame has
        // set it for the step.
        LittleGameBase.registerGameResultCallback(gameType, onResultCallback);
        LittleGameBase.registerGameResultCallback2(gameType, onResultCallback_New);
        LittleGameBase.registerGameResultCallback_2021(gameType, onResultCallback_2021);
        LittleGameBase.registerReplayCallback(gameType, replay);
        LittleGameBase.registerPlayGuideVideoCallBack(gameType, VideoEnd, VideoStart);
    }

    /// <summary>
    /// Going on from here leaves the scene; the next step comes through nextGameAction instead.
    /// </summary>
    protected override void GoOn() => Leave();

    public void SetBtnsState(bool isShown) => backObj.Active = playCtrlObj.Active = isShown;

    public override void BranchPlay()
    {
        // Play may also be called while the guide still speaks, for instance on return to the app,
        // and then the mask has to stay.
        if (!Guide.IsOpen) maskPanel.Active = false;
        base.BranchPlay();
    }

    public override void BranchBack()
    {
        LogStep("BranchBack");
        base.BranchBack();
    }

    public override void onPlayCtrlClick()
    {
        // The log is written before the base handles the click, so the value is turned round to
        // tell the state that the click asks for.
        LogStep("onPlayCtrlClick", " isPlaying:" + !isPlaying);
        base.onPlayCtrlClick();
    }

    protected override void LogStep(string step, string more = "") =>
        CLog.i(Tag, $"{Tag}-{step}-------gameType{(step == "BranchPause" ? ":" : "")}{gameType}{more}");

    public override void replay()
    {
        // ShowResultPanel hid both buttons, and a new round needs them back.
        SetBtnsState(true);
        base.replay();
    }

    public override void onBackClick()
    {
        LogStep("onBackClick");
        Hush();
        BranchBack();
        Leave();
    }

    public override void Follow(bool isInFront)
    {
        CLog.i(Tag, "APP_________________________OnApplicationPause " + !isInFront);
        // The sound follows the app even after the game is over; only play and pause are skipped
        // then.
        HostSound.Follow(isInFront);
        if (isOver) return;
        SetPlayOrPauseState(true);
        if (!isInFront)
        {
            BranchPause();
            return;
        }
        // A step goes on by itself, also one that the child had paused.
        isPlaying = true;
        BranchPlay();
    }

    // Results

    /// <summary>Outside the standard edition the last step reports so.</summary>
    public void onResultCallback(
        int status, int score, int level, int passCut, int allCut, int mode, string jsonData, string liveResultData,
        int showIntegralTime, int integral)
    {
        if (!IsLoggedIn(IsEnd(mode))) return;
        ResultPost post = PostOf(status, score, level, passCut, jsonData, integral) with { showIntegralTime = showIntegralTime };
        // A step that was left is still posted, but its status keeps the panel away.
        PostOldForm(mode, post, () => { if (status != Left) ShowResultPanel(new GameResultInfo { status = status }); });
    }

    public void onResultCallback_New(GameResultInfo info) => onResultCallback_2021(info);

    public void onResultCallback_2021(GameResultInfo info)
    {
        // IsLoggedIn is asked first, also for a result that is not to be posted. Such a result
        // goes no further: it gets neither post nor panel. For the others the panel waits for the
        // answer to the post.
        if (IsLoggedIn(info.isPostToServer) && info.isPostToServer)
            postToServer(ResultPost.OfQuestion(info) with { answer = (_, _) => ShowResultPanel(info) });
    }

    protected override void LogPost(string step) => CLog.i(Tag, step);

    protected override Dictionary<string, string> FormOf(ResultPost post)
    {
        Dictionary<string, string> own = new()
        {
            ["lesson_id"] = LessonData.Instance.getCurrentLessonId(),
            ["score_type"] = "game",
            ["game_type"] = Text(gameType),
            ["game_model"] = "0",
            ["isShowButton"] = Text(post.isShowButton),
        };
        // Reading and singing after a model carry this mark; for the other modes the field is left
        // out altogether.
        if (aiType is AISingMusic.readMusic or AISingMusic.modelMusic) own["not_save"] = "1";
        return post.Fields(ResultPost.LessonFields, own);
    }

    public void ShowResultPanel(GameResultInfo info)
    {
        SetBtnsState(false);
        ResultPanel usual = PanelOf(info).Reviewing(info);
        // The panel keeps all else from the usual one. Only its buttons change: going on and
        // playing again first silence the panel, and without a next question that button replays
        // the current game.
        ResultPanel panel = usual with
        {
            GoOn = Quietly(usual.GoOn),
            Again = Quietly(() => Replay(usual.Again)),
            NextQuestion = info.nextQusetion == null ? () => Replay(replay) : usual.NextQuestion,
        };
        panel.Show(info.ResulType == 3 ? ResultPanel.WithRatings : ResultPanel.Usual, Transform);

        // The panel may be playing what was sung.
        Action Quietly(Action then) => () =>
        {
            // This runs when the button is pressed and not when the panel is built, so playback
            // goes on until the child chooses.
            AudioManager.Instance.StopMp3();
            PanelManager.HideToast();
            then();
        };

        void Replay(Action play)
        {
            // The game's own replay action, if it has one, comes before the host starts the new
            // round.
            info.replayAction?.Invoke(info.musicLayerObj);
            play();
            CLog.E(Tag, "重新再来一次");
        }
    }
}
