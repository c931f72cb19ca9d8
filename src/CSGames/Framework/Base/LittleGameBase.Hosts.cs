using com.quorble.Audio;
using com.quorble.Midi;

namespace CSGames;

// What hosts call. They know a game by its type only; a type without a game is left alone.
public abstract partial class LittleGameBase
{
    /// <summary>The one game of each type, shown or not.</summary>
    public static readonly Dictionary<int, LGameAgent> gameId_currGameAgentDic = [];
    /// <summary>The games on show.</summary>
    public static readonly Dictionary<int, LGameAgent> activeGamePool = [];

    public static Action playGameCallBack;
    public static SceneObject baseGameCtrlObj, backObj, bitBackObj;
    static bool isButtonLent;
    public static Action<bool> onBranchPlayStatesChange, IsUsedNewEndUI;
    /// <summary>Recorded homework that waits for its upload, by <see cref="jobVideoPathTag"/>.</summary>
    public static readonly Dictionary<string, string> jobUploadVideoPathDic = [];
    public static string jobVideoPathTag = "", gameMaterialId = "";
    public static bool isReplayKitAll;
    /// <summary>Where the choice game goes on.</summary>
    public static int choiceGameGoOnIndex = -1;

    static LittleGameBase() => FrameLoop.Beginning += () =>
    {
        gameId_currGameAgentDic.Clear();
        activeGamePool.Clear();
        jobUploadVideoPathDic.Clear();
        playGameCallBack = null;
        baseGameCtrlObj = backObj = bitBackObj = null;
        onBranchPlayStatesChange = IsUsedNewEndUI = null;
        jobVideoPathTag = gameMaterialId = "";
        isReplayKitAll = isButtonLent = false;
        choiceGameGoOnIndex = -1;
    };

    /// <summary>Whether recorded homework of this material still waits for its upload.</summary>
    public static bool FindJobVideo()
    {
        Take left = Take.Left(jobVideoPathTag);
        if (!left.IsWhole) return false;
        if (left.IsOnItsWay)
        {
            jobUploadVideoPathDic.Remove(jobVideoPathTag);
            return false;
        }
        jobUploadVideoPathDic[jobVideoPathTag] = left.Path;
        return true;
    }

    public static void DeleteJobVideo()
    {
        if (jobUploadVideoPathDic.Remove(jobVideoPathTag, out string path)) CFile.DeleteFile(path, null);
    }

    /// <summary>Its host has hidden it. A covered game is still on show, and one without a host always is.</summary>
    bool WasLeft =>
        this == null || ReferenceEquals(GetCurrGame(baseData.game_Type), this) && !activeGamePool.ContainsKey(baseData.game_Type);

    public static bool HasLiveGame => gameId_currGameAgentDic.Values.Any(agent => agent.gameObj != null);

    public static LittleGameBase GetCurrGame(int gameType) =>
        gameId_currGameAgentDic.TryGetValue(gameType, out LGameAgent agent) && agent.gameObj != null ? agent.gameObj : null;

    public static void SetBaseGameCtrlObj(SceneObject playCtrl, SceneObject back, SceneObject bitBack) =>
        (baseGameCtrlObj, backObj, bitBackObj) = (playCtrl, back, bitBack);
    public static SceneObject GetBaseGameCtrlObj() => baseGameCtrlObj;

    /// <summary>The arrow of the host or of the lesson; null when there is none on the screen.</summary>
    public static SceneObject WayOut => backObj != null ? backObj : bitBackObj != null ? bitBackObj : null;

    /// <summary>In a lesson the pause button leads out. While it is hidden, the lesson's arrow does.</summary>
    public static void SetIsHidePauseButton(bool isHide)
    {
        isButtonLent = false;
        Show(baseGameCtrlObj, !isHide);
        Show(bitBackObj, isHide);
    }

    /// <summary>A hidden button is on show while the game waits for it. One that the game shows stays as it is.</summary>
    public static void LendPauseButton(bool isLent)
    {
        if (baseGameCtrlObj == null || (isLent ? baseGameCtrlObj.Active : !isButtonLent)) return;
        SetIsHidePauseButton(!isLent);
        isButtonLent = isLent;
    }

    // Making and showing

    /// <summary>Shows the game of a type, made anew unless it is alive, and gives it its material.</summary>
    public static LittleGameBase SetData(int gameType, string material, SceneObject parent,
        LittleGameMode mode, AISingMusic singMode = AISingMusic.none)
    {
        Platform.Note("SetData:" + material);
        HideAll(false);
        // The one before may have been left in a slow part.
        MidiPlayer.setSpeed(1);
        VoiceMeter.BeginRun();
        SetIsHidePauseButton(false);
        CreateGame(gameType, parent);
        LittleGameBase game = GetCurrGame(gameType);
        var read = GameMaterial.Read(material);
        if ((game == null ? WhyNone(gameType) : BadMaterial.FaultOf(gameType, read.Content)) is { } fault)
        {
            Remove(gameType, true);
            BadMaterial.Tell(parent, fault);
            return null;
        }

        game._tag = $"游戏..{game.gameInfo.gameName}...{gameType}..{game.GetType().Name}";
        activeGamePool[gameType] = gameId_currGameAgentDic[gameType];
        game.Object.Active = true;
        (game.jsonDataStr, game.Material) = (material ?? "", read);
        game.littleGameMode = mode;
        game.curBitResource = new BITResource();
        game.isInCourse = mode == LittleGameMode.In_Class;
        game.baseData.inMiniGame = mode == LittleGameMode.MiniGame;
        if (mode == LittleGameMode.AISingMusic) game.aiSingMusic = singMode;
        Platform.Log(LogKind.Log, "__________________" + material);

        if (!string.IsNullOrEmpty(material))
        {
            game.OnRecordTipCallBack = game.ShowRecordTipPanel;
            game.ReadSettings();
        }
        bool isReady = BadMaterial.Guard(game, () => BadMaterial.Hand(game));
        return isReady && !string.IsNullOrEmpty(material) ? game : null;
    }

    void ReadSettings()
    {
        JsonNode material = Material.Settings, property = material.At("property");
        isGuitar = property.Int("isGuitar") == 1;
        GuideAudioPath = material.Text("guide_audio");
        baseData.game_id = material.Text("game_id");
        baseData.material_id = material.Int("id");
        baseData.material_name = material.Text("name");
        baseData.course_type = material.Int("zudidu_course_type");
        if (!Material.IsGrouped)
        {
            baseData.lesson_id = material.Int("lesson_id");
            return;
        }
        if (string.IsNullOrEmpty(LessonData.Instance.getCurrentLessonId())) LessonData.Instance.lessonId = "0";
        baseData.lesson_id = int.TryParse(LessonData.Instance.getCurrentLessonId(), out int lesson) ? lesson : 0;
        guide_video_url = material.Text("guide_video");

        baseData.isJob = property.Flag("is_job");
        // Not every host looks for waiting homework before it opens a game.
        if (baseData.isJob) FindJobVideo();
        baseData._israplayKit = property.Flag("isReplayKit");
        baseData._isEnterStageShow = property.Flag("is_enter_stageShow");
        baseData._isNeedAloneVideo = property.Flag("is_need_alone_video")
            || baseData._isEnterStageShow && !ApplicationData.Instance.isOpenReplayKit;
        isShowMeasurelLine = property.Flag("is_show_measurelLine");
        isHideEmpty = property.Flag("is_hide_empty");
        isPictureRecording = property.Flag("is_picture_recording");
        isUseVirtualirtualInstruments = property.Flag("isUseVirtualirtualInstruments");
        showIntegralTime = property.Int("show_intrgral_time");
        integral = property.Int("integral");
        isSection = property.Int("is_show_section_bg");
        isCustomCursor = property.Int("is_custom_cursor");
        isAssociatedWithThePrevious = property.Int("is_associated");
        musicHeight = (float)property.Number("musicHeight");
    }

    /// <summary>Makes the game of a type ahead of time; nothing happens when it is alive.</summary>
    public static void CreateGame(int gameType, SceneObject parent)
    {
        if (GetCurrGame(gameType) != null) return;
        gameId_currGameAgentDic.Remove(gameType);
        activeGamePool.Remove(gameType);
        Platform.Log(LogKind.Log, "游戏类型 ： " + gameType);
        if (_CreateGameObj(gameType, parent) is LittleGameBase game) Register(game);
    }

    /// <summary>A game for a caller that is no host, and of which no host knows. It comes to life when its owner shows it.</summary>
    protected static T CreateHidden<T>(int gameType) where T : LittleGameBase => (T)_CreateGameObj(gameType, null);

    /// <summary>The same from any template. It has come to life already, so that it takes its data before it is shown.</summary>
    protected static T CreateHidden<T>(string templatePath) where T : LittleGameBase
    {
        SceneObject made = Copy(LittleGameAssetsTools.Load<SceneObject>(templatePath));
        made.Active = false;
        return made.Get<T>();
    }

    static void Register(LittleGameBase game) =>
        gameId_currGameAgentDic[game.baseData.game_Type] = new()
        {
            gamePath = game.gameInfo.templatePath,
            gameId = game.baseData.game_Type,
            gameObj = game
        };

    static LittleGameBase _CreateGameObj(int gameType, SceneObject parent)
    {
        if (!LittleGameTypeList.gameType_gameInfoDic.TryGetValue(gameType, out LGameInfo info))
        {
            CLog.Ex(tag_, $"致命错误.游戏类型不存在......gameType=={gameType}");
            return null;
        }
        SceneObject template = LittleGameAssetsTools.Load<SceneObject>(info.templatePath);
        if (template == null)
        {
            CLog.Ex(tag_, $"小游戏资源有问题..资源路径错误.......{gameType}......{info.templatePath}");
            return null;
        }
        // It comes to life when it is shown, with its data in place.
        template.Active = false;
        SceneObject made = Copy(template, parent == null ? null : parent.Transform);
        if (made.Get<LittleGameBase>() is not LittleGameBase game)
        {
            CLog.Ex(tag_, $"The template of game type {gameType} has no game component on its root: {info.templatePath}");
            Destroy(made);
            return null;
        }
        game.baseData.game_Type = gameType;
        game.gameInfo = info;
        return game;
    }

    /// <summary>For whoever adds a game.</summary>
    static string WhyNone(int gameType)
    {
        if (!LittleGameTypeList.gameType_gameInfoDic.TryGetValue(gameType, out LGameInfo row))
            return $"There is no game of type {gameType}. Add its row to LittleGameTypeList.cs.";
        string wanted = $"The row of game type {gameType} in LittleGameTypeList.cs names ";
        if (row.templatePath == "") return wanted + "no template. The type is retired, or a screen of its own.";
        return wanted + row.templatePath + (LittleGameAssetsTools.Load<SceneObject>(row.templatePath) == null
            ? ". There is no such template in src/CSGames/Games."
            : ". That template has no game on its root.");
    }

    // Leaving

    public static void HideAll(bool isDestroy)
    {
        foreach (int gameType in activeGamePool.Keys.ToArray()) Remove(gameType, isDestroy);
    }

    /// <summary>
    /// Hides a game; it keeps its state unless it is destroyed as well. One whose homework is on its way to the teacher always is: what it
    /// still has to report belongs to this round, and a child who comes back begins another.
    /// </summary>
    public static void Remove(int gameType, bool isDestroy)
    {
        LittleGameBase game = GetCurrGame(gameType);
        isDestroy |= game != null && Take.NoteLeaving(game);
        if (activeGamePool.Remove(gameType) && game != null)
        {
            game.Object.Active = false;
            game.AbandonReading();
            // Accompaniment and score are no part of the screen: they would go on over whatever takes its place.
            AudioProcess.stopAllTracks();
            MidiPlayer.stop();
            // Its question whether to record is of no use to the next game.
            PanelManager.ClosePanel("RecordTipPanel");
        }
        if (game != null && !isDestroy) return;
        gameId_currGameAgentDic.Remove(gameType);
        if (game != null) Destroy(game.Object);
    }

    /// <summary>By the game, not by its type: a new one may have taken its place.</summary>
    static void Forget(LittleGameBase game)
    {
        foreach (var table in (Dictionary<int, LGameAgent>[])[activeGamePool, gameId_currGameAgentDic])
            if (table.TryGetValue(game.baseData.game_Type, out LGameAgent agent) && ReferenceEquals(agent.gameObj, game))
                table.Remove(agent.gameId);
    }

    /// <summary>Builds the game anew; it starts two frames later.</summary>
    public static LittleGameBase Replay(LittleGameBase old)
    {
        string oldTag = old._tag;
        CLog.E(tag_, "游戏重置..1..CopyGameObj()....." + oldTag);
        SceneObject parent = old.Transform.Parent == null ? null : old.Transform.Parent.Object;
        var kept = new LGameTempData(old);
        DestroyNow(old.Object);
        CLog.E(tag_, "游戏重置..2..CopyGameObj()....." + oldTag);

        LittleGameBase game = _CreateGameObj(kept.GameType, parent);
        if (game == null) return null;
        kept.WriteTo(game);
        Register(game);
        activeGamePool[kept.GameType] = gameId_currGameAgentDic[kept.GameType];
        game.Object.Name = game.gameInfo.gameDirName + "_" + game.gameInfo.gameName;
        game.Object.Active = true;
        CLog.E(tag_, "游戏重置....InitData()....." + oldTag + "......" + game.Object.Name);
        game.Material = GameMaterial.Read(game.jsonDataStr);
        BadMaterial.Hand(game);
        game.StartRoutine(game.PlaySoon(oldTag));
        return game;
    }

    System.Collections.IEnumerator PlaySoon(string oldTag)
    {
        yield return null;
        yield return null;
        CLog.E(tag_, "游戏重置....BranchPlay()....." + oldTag);
        BranchPlay();
    }

    // Running

    static void On(int gameType, Action<LittleGameBase> call)
    {
        if (GetCurrGame(gameType) is LittleGameBase game) call(game);
    }

    public static void BranchPlay(int gameType)
    {
        PlatformUtil.PermissionStateLog();
        On(gameType, game => game.BranchPlay());
    }

    public static void BranchPause(int gameType) => On(gameType, game => game.BranchPause());

    /// <summary>The host plays the game when its guide is over.</summary>
    public static void HoldForGuide(int gameType) => On(gameType, game =>
    {
        if (game.IsUnderWay) game.BranchPause();
    });

    public static void BranchBack(int gameType)
    {
        On(gameType, game => game.BranchBack());
        MemoryCheck(null);
    }

    /// <summary>Tells the memory watcher which game is running, if any.</summary>
    public static void MemoryCheck(LittleGameBase game) => LoopMemoryCheck.GetInstance().gameName = game == null ? null : game.Object.Name;

    public static void setCallbackDone(int gameType) => On(gameType, game => game.setCallbackDone());
}
