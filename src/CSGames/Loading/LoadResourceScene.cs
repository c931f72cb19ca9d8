using System.Collections;
using System.Globalization;

namespace CSGames;

/// <summary>
/// The loading screen. Whoever opens it names the screen that is wanted ("redirect") and its parameters; it fetches what that screen
/// needs and opens it. It stays below that screen, and going back skips it.
/// </summary>
public sealed partial class LoadResourceScene : Component, IInterruptible
{
    const string _tag = "LoadResourceScene", BadData = "ERROR：数据异常！", CannotOpen = "这个内容现在打不开";

    /// <summary>What is prepared for a screen before it opens. All others open at once.</summary>
    static readonly Dictionary<string, Action<LoadResourceScene>> redirects = new()
    {
        ["HomeWorkScene"] = scene => scene.PrepareHomework(),
        ["MusicChallengeScene"] = scene => scene.PrepareChallenge(),
        ["MoreVideoRecordScene"] = scene => scene.PrepareVideoHomework(),
        ["GameShowScene"] = scene => scene.PrepareShow(),
        ["TestLibraryScene"] = scene => scene.PrepareTest(),
        ["AISingMusicScene"] = scene => scene.PrepareSightSinging(),
        ["QuestionBankScene"] = scene => scene.PrepareQuestionBank(),
        ["KeyboardPianoAndClockScene"] = scene => scene.PrepareKeyboardAndBells(),
        ["MovePicturePlayGameScene"] = scene => scene.PrepareScorePictures(),
        ["PianoGameForMusicScore"] = scene => scene.PrepareScorePictures(),
        ["BITMediaBlockPlayer"] = scene => scene.PrepareLesson("play"),
        ["BITPlayer"] = scene => scene.PrepareLesson("play"),
        ["BITStudent"] = scene => scene.PrepareLesson("student", "teacher"),
        ["BITTeacher"] = scene => scene.PrepareLesson("student", "teacher"),
        ["StavePractice"] = scene => scene.PrepareScorePractice(),
        ["StaveVertical"] = scene => scene.PrepareScorePractice(),
        ["WaterfallFlowScene"] = scene => scene.PrepareStaff(),
        ["MusicalNotationScene"] = scene => scene.PrepareStaff(),
        ["DrumGameScene"] = scene => scene.PrepareScorePractice(),
        ["DrumStaveScene"] = scene => scene.PrepareScorePractice(),
        ["cursorFishGameScene"] = scene => scene.PrepareScorePractice(),
        ["DrumDjembePracticeScene"] = scene => scene.PrepareScorePractice(),
        ["MultiScoreScene"] = scene => scene.PrepareMultiScore(),
        ["JazzDrumScene"] = scene => scene.PrepareMultiScore(),
        ["GameScene"] = scene => scene.PrepareScoreGame(),
        ["NumberedScoreScene"] = scene => scene.PrepareScoreGame(),
        ["KalimbaGameScene"] = scene => scene.PrepareScoreGame(),
        ["ScorePractice"] = scene => scene.loadScoreGuide(CSceneManager.GetStrParams("scoreId")),
        ["ORGMobileTunerScene"] = scene =>
        {
            TurnToLandscape();
            scene.OpenAtOnce();
        },
    };

    [TemplateField] Image progressLineImage;
    Text loadingText, progressText;

    public string redirectScene { get; private set; } = "";
    // Of a lesson that is being opened
    string bitLessonId = "", bitLessonName = "", bitLessonTips = "", bitCourseId = "";
    string[] bitCombinIds = [];
    int isbitCombineLesson;
    bool hasLostFiles;
    readonly List<string> neededFiles = [];
    readonly Dictionary<string, string> _redirectParams = [];
    [NotCopied] APIRequest asked;

    /// <summary>Set by the session watchdog: the account was signed in elsewhere, so this runs in place of the wanted screen.</summary>
    public bool needBack;
    public Action allResourcesCompleteCallback;

    void IInterruptible.Interrupt()
    {
        needBack = true;
        allResourcesCompleteCallback = () => CheckSignInStatus.Instance.ShowAlert(true, () => _AllDownloadEnd(true));
    }

    /// <summary>The files come in behind other windows too.</summary>
    void IInterruptible.Follow(bool isInFront) { }
    void IInterruptible.Cover(bool isCovered) { }

    protected override void OnCreated()
    {
        CLog.i(_tag, "Awake......");
        ScreenResolution.SetAppropriateResolution();
        loadingText = UITools.GetControl<Text>(this, "loadingText");
        progressText = UITools.GetControl<Text>(this, "loadingText/progressText");
        APIRequest.resetNativeHeaders();
        loadingText.Value = "课程加载中";
        onDownloadProgress(false, 0);
    }

    protected override void OnFirstFrame()
    {
        DFile.url_dFileDic.Clear();
        if (!string.IsNullOrEmpty(CSceneManager.GetParams("isHorization"))) ScreenResolution.setOrientation(false);
        if (CSceneManager.GetParams("redirect") is not string wanted)
        {
            CLog.E(_tag, "缺少参数!");
            Fail("缺少url参数！");
            return;
        }
        redirectScene = wanted;
        string lessonId = Parameter("lessonId");
        // A combined lesson that was opened before has its files in the folders of its parts.
        string[] lessons = [lessonId, .. LessonDownloadManager.Instance.getDownloadList()
            .Where(row => row.lessonId == lessonId).SelectMany(row => row.ids ?? [])];
        BackgroundWork.Fetch(() => ReadAhead(lessons), (_, _) => { if (this != null && Object.ActiveInScene) Prepare(); });
    }

    /// <summary>
    /// A busy hard disk takes its time for each file that is read for the first time, and the picture would wait for one after the other.
    /// </summary>
    static string[] ReadAhead(string[] lessons)
    {
        string[] files = [.. lessons.Select(FolderOf).Select(LessonUtil.lessonPath).Where(Directory.Exists)
            .SelectMany(folder => Directory.GetFiles(folder, "*", SearchOption.AllDirectories))];
        Parallel.ForEach(files, path =>
        {
            try
            {
                using FileStream file = new(path, FileMode.Open, FileAccess.Read, FileShare.ReadWrite | FileShare.Delete);
                file.ReadByte();
            }
            catch (Exception e) when (e is IOException or UnauthorizedAccessException) { /* Whoever needs it will say so. */ }
        });
        return files;
    }

    void Prepare()
    {
        try { redirects.GetValueOrDefault(redirectScene, scene => scene.OpenAtOnce())(this); }
        catch (Exception e)
        {
            CLog.Ee(_tag, "数据解析错误 " + e);
            if (redirectScene == "MusicChallengeScene") ScriptGlobals.Raise("isLevelExamBack");
            Fail(CannotOpen);
        }
    }

    /// <summary>Closes the screen in front and loads another in its place.</summary>
    public static void OpenInstead(Dictionary<string, object> parameters)
    {
        CSceneManager.CloseForNext();
        Mono.mono.StartRoutine(OpenWhenClosed());

        // The stack takes no new screen while one is on its way out.
        IEnumerator OpenWhenClosed()
        {
            while (!Scenes.At(Scenes.Count - 1).IsLoaded) yield return null;
            CSceneManager.Open("LoadResourceScene", parameters);
        }
    }

    void OpenAtOnce()
    {
        if (LittleGameAssetsTools.HasScene(redirectScene) || Scenes.Has(redirectScene))
            CSceneManager.Open(redirectScene, CSceneManager.currentParamsDict);
        else Fail(CannotOpen);
    }

    static void TurnToLandscape()
    {
        ScreenResolution.setOrientation(false);
        ScreenResolution.SetRealAppropriateResolution();
    }

    static string Parameter(string key) => CSceneManager.GetStrParams(key);
    static JsonNode Document(string key) => JsonReading.Parse(Parameter(key)) ?? throw new FormatException(BadData);

    void Fail(string tip, float seconds = 2)
    {
        CLog.E(_tag, $"{tip} ({redirectScene})");
        LoadNextGameData.isChallenge = false;
        Tipsmanager.ShowTips(TipType.TipType_none, Object, tip);
        StartRoutine(delayBackScene(seconds));
    }

    /// <summary>The one call that this screen waits for.</summary>
    APIRequest Ask() => asked = APIRequest.Create().ToldByScreen();

    /// <summary>Also a challenge that is left while it loads is over, and nobody waits for its answer.</summary>
    protected override void OnDestroyed()
    {
        if (asked is { request.State: WebState.Queued or WebState.Processing }) asked.Cancel();
        if (redirectScene == "MusicChallengeScene") LoadNextGameData.isChallenge = false;
    }

    public void BackScene() => CSceneManager.BackScene();

    public IEnumerator delayBackScene(float f)
    {
        yield return Wait.Seconds(f);
        BackScene();
    }

    static int Number(string key) =>
        int.TryParse(CSceneManager.GetParams(key), NumberStyles.AllowLeadingSign, CultureInfo.InvariantCulture, out int value)
            ? value
            : 0;

    // Homework

    void PrepareHomework()
    {
        Platform.NeverSleep = true;
        CLog.i(_tag, "不息屏");
        LoadNextGameData.isChallenge = false;
        QueueHomework(Parameter("jsonData"));
        startDownloadFile();
    }

    void QueueHomework(string text)
    {
        JsonNode answer = JsonReading.Parse(text) ?? throw new FormatException(BadData);
        string lessonId = EnterLesson();
        int index = Number("materialIndex");

        if (CSceneManager.GetParams("allCount") != null)
        {
            JsonNode materials = answer.At("materials");
            int count = Math.Min(Number("allCount"), (materials as JsonArray)?.Count ?? 0);
            for (int i = 0; i < count; i++) dealResource(lessonId, materials.At(i));
            // The game gets the material it was opened for, the others are only fetched.
            if (count > 0)
                _redirectParams["GameData"] = (materials.At(index) ?? materials.At(0)).At("game_group").AsText();
            return;
        }
        JsonNode material = CSceneManager.GetParams("playGameType") == "playAndPlay" ? answer : answer.At("data").At("materials").At(index);
        _redirectParams["GameData"] = material.AsText();
        dealResource(lessonId, material);
    }

    // The download and its end

    public void startDownloadFile() =>
        LessonDownloadManager.Instance.DownloadLessonData(onDownloadProgress, OnDownloaded, false, -1, false);

    void OnDownloaded(bool isSuccess)
    {
        hasLostFiles = !isSuccess;
        _AllDownloadEnd(isSuccess);
    }

    public void onDownloadProgress(bool isEnd, float progress)
    {
        if (this == null) return;
        progress = Math.Clamp(progress, 0, 1);
        if (progressLineImage != null) progressLineImage.FillAmount = progress;
        progressText.Value = (progress * 100).ToString("0.00", CultureInfo.InvariantCulture) + "%";
    }

    /// <summary>Opens the wanted screen, with what arrived: screens cope with missing files.</summary>
    public void _AllDownloadEnd(bool isSuccess)
    {
        CLog.i(_tag, "AllResourcesComplete---全部资源下载完成........");
        if (this == null) return;
        if (needBack)
        {
            needBack = false;
            allResourcesCompleteCallback?.Invoke();
            return;
        }
        // Many screens show a packaged score in place of one that is missing.
        if (LessonDownloadManager.Instance.IsCutShort && !neededFiles.TrueForAll(File.Exists))
            PanelManager.ShowToast(1, APIRequest.TryLater);
        onDownloadProgress(false, 1);
        Dictionary<string, object> parameters = CSceneManager.currentParamsDict;
        foreach ((string key, string value) in _redirectParams) parameters[key] = value;
        if (bitLessonTips != "") parameters["transferTips"] = bitLessonTips;

        if (!hasLostFiles && redirectScene is "BITPlayer" or "BITStudent") ListLesson();
        LessonUtil.RefreshLessonTag(bitLessonId);
        LessonUtil.LimitLessonLocalFileSize(false);
        OpenAtOnce();
    }

    /// <summary>The lesson can be opened without a network from now on.</summary>
    void ListLesson()
    {
        bool isCombined = isbitCombineLesson == 1;
        long size = (isCombined ? bitCombinIds : [bitLessonId]).Sum(id => UtilTools.getDirectorySize(LessonUtil.lessonPath(id)));
        if (isCombined || size > 0)
            LessonDownloadManager.Instance.addLessonDownLoadData(
                bitLessonId, bitLessonName, size, bitCourseId, bitCombinIds, isbitCombineLesson);
    }
}
