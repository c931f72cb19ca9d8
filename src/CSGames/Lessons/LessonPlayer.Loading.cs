using static CSAppScripts.ResourceType;

namespace CSGames;

// What every player reads of the service's answer, and the views that it makes for the lesson's resources.
public abstract partial class LessonPlayer
{
    /// <summary>The game whose pictures a staff game uses.</summary>
    const int StaveGameType = 65;

    /// <summary>While the service is asked for the lesson; until then the screen is empty, and has no button either.</summary>
    [NotCopied] APIRequest asked;
    protected bool IsAsking => asked != null;

    protected void Ask(string url, APIRequest.APIResponseCallback answered) =>
        asked = APIRequest.Create().ToldByScreen().Send(APIRequest.kHttpMethodGET, url, null, (request, isSuccess, text) =>
        {
            asked = null;
            Tipsmanager.HideTips();
            answered(request, isSuccess, text);
        });

    protected void ShowWaiting()
    {
        string name = CSceneManager.GetStrParams("lessonName");
        PanelManager.ShowLongWait(name == "" ? "正在加载" : "正在加载:" + name, Object, OnBackButtonClick);
    }

    /// <summary>Nobody hears over the next screen that a lesson did not come.</summary>
    void StopAsking()
    {
        if (asked == null) return;
        asked.Cancel();
        Tipsmanager.HideTips();
    }

    /// <summary>Leaves this lesson for another one.</summary>
    public void loadResource(string next_lesson_id, bool isNextLessonIsCombine)
    {
        string id = Uri.EscapeDataString(next_lesson_id), course = Uri.EscapeDataString(LessonData.Instance.getCourserId());
        ScreenResolution.resetRealRatio();
        CSceneManager.BackScene();
        CSceneManager.Open("LoadResourceScene", isNextLessonIsCombine
            ? $"redirect={GetType().Name}&mode=play&combine=1&lessonId={id}&courseId={course}"
            : $"redirect={GetType().Name}&mode=play&lessonId={id}");
    }

    protected void onLessonDataCallback(APIRequest apiRequest, bool isSuccess, string responseText)
    {
        JsonNode answer = APIRequest.AnswerOf(isSuccess, responseText);
        if (!APIRequest.IsAgreed(answer))
        {
            string failure = $"onLessonDataCallback 请求报错 {answer.Int("error")} - {answer.Text("msg")}";
            if (answer != null) LogTracker.LogWithURL(apiRequest?.url, failure, LogTrackerType.NetworkError);
            GiveUp(failure);
            return;
        }
        try { UseLesson(answer.At("data")); }
        catch (Exception e)
        {
            CLog.Ex(GetType().Name, "课程解析异常", e);
            HandleEventData(responseText);
            PanelManager.ShowToast(1, "课程解析异常");
            ShowWayOut();
        }
    }

    /// <summary>Tells the log how many events the document in an answer of the service has.</summary>
    public static void HandleEventData(string responseText)
    {
        JsonNode document = JsonReading.Parse(JsonReading.Parse(responseText).At("data").Text("event_data"));
        CLog.i(_tag, "HandleEventData: " + document.At("events").Items().Count());
    }

    /// <summary>Without its lesson the screen stays empty.</summary>
    protected void GiveUp(string reason)
    {
        CLog.E(GetType().Name, reason);
        PanelManager.ShowDialogPanel(_ => OnBackButtonClick(), "提示", "课程数据获取失败", "返回", null, Object);
    }

    protected abstract void UseLesson(JsonNode data);

    protected void OpenVideoFile(string videoPath)
    {
        if (!_mediaPlayer.OpenMedia(videoPath, false)) LogTracker.LogException("打开视频失败", Environment.StackTrace, videoPath);
        string missing = string.IsNullOrEmpty(videoPath) ? "视频地址为空"
            : WebCall.IsWebAddress(videoPath) || File.Exists(videoPath) ? ""
            : "视频文件不存在";
        if (missing != "")
        {
            ShowWayOut();
            bool mayStillCome = !string.IsNullOrEmpty(videoPath) && LessonDownloadManager.Instance.IsCutShort;
            PanelManager.ShowToast(1, mayStillCome ? APIRequest.TryLater : missing);
            LogTracker.LogException(missing, Environment.StackTrace, videoPath);
        }
    }

    protected void ReadLesson(JsonNode data)
    {
        LessonData lesson = LessonData.Instance;
        (lesson.type, lesson.lessonId, lesson.currentLessonId) = (0, lessonId, lessonId);
        // What is played was fetched before this screen opened.
        lesson.caption_url = data.Text("caption") is { Length: > 0 } captions ? LessonUtil.URLtoLessonPath(captions, lessonId, false) : "";
        LessonAnswer.ReadHead(lessonId, data);
    }

    protected static void ReadCourse(JsonNode data)
    {
        LessonAnswer.ReadProgress(data);
        CourseData course = LessonData.Instance.courseData;
        course.courseId = data.Text("course_id");
        course.game_audio_list = JSONUtil.ConvertStringArr(data.At("game_audio_list")) ?? [];
        (course.started_at, course.graduated_at) = (data.At("course").Long("started_at"), data.At("course").Long("graduated_at"));
    }

    protected void ReadProperties(JsonNode data)
    {
        ReadTeacherAndCoins(data);
        SetBottomControlNodeState(data.At("property").Int("is_show_bottom_progress", 1));
    }

    protected void ReadTeacherAndCoins(JsonNode data)
    {
        showIntegralTimes = data.At("property").Int("show_intrgral_time");
        ShowTeacher();
    }

    /// <summary>Some courses have a teacher to ask.</summary>
    void ShowTeacher()
    {
        UserData teacher = LessonData.Instance.courseData.teacherUserData;
        showGetHelp = !string.IsNullOrEmpty(teacher.wechat_id);
        if (showGetHelp) ImageLoader.Instance.LoadImage(teacher.avatar_url, Node("helpButton/Mask/Avatar").Get<Image>(), false, null, true);
    }

    /// <summary>For a child who has nothing to watch.</summary>
    void ShowWayOut() => changeControlNodeStatus(true);

    protected void OnVideoError(ErrorCode error)
    {
        ShowWayOut();
        // The display says so, and the film is not to blame.
        if (_mediaPlayer.Video.IsDecoderMissing) return;

        string path = _mediaPlayer.Path, detail = "";
        bool isMissing = false;
        if (!WebCall.IsWebAddress(path))
        {
            isMissing = !File.Exists(path);
            detail = isMissing ? "  文件不存在！" : $"   文件大小:{UtilTools.getFileSize(path)}  文件MD5={UtilTools.md5file(path)}";
            // A copy that the lesson fetched is fetched again next time. Other people's files stay.
            if (!isMissing && SafePath.IsInside(Platform.DataFolder + "/lessons", path)) CFile.DeleteFile(path, null);
        }
        CLog.LogUpload(CLogType.Error, $"视频播放失败 errorCode={error}{detail}", path);
        // A missing one was told when it was to be opened.
        if (!isMissing) PanelManager.ShowToast(1, "视频播放失败 errorCode=" + error);
    }

    // Views

    /// <summary>Kinds that take over the view of another one, the likeliest first.</summary>
    static readonly Dictionary<ResourceType, ResourceType[]> relatives = new()
    {
        [ResourceType_Stave] = [ResourceType_VideoStaveInternal, ResourceType_VideoStaveExternal, ResourceType_VideoStaveExternalGuitar],
        [ResourceType_VideoStaveInternal] = [ResourceType_Stave, ResourceType_VideoStaveExternal, ResourceType_VideoStaveExternalGuitar],
        [ResourceType_VideoStaveExternal] = [ResourceType_VideoStaveInternal, ResourceType_Stave],
        [ResourceType_VideoStaveExternalGuitar] = [ResourceType_VideoStaveInternal, ResourceType_Stave],
        [ResourceType_DrumStave] = [ResourceType_DrumStavePractice],
        [ResourceType_DrumStavePractice] = [ResourceType_DrumStave],
        [ResourceType_NumberedScore] = [ResourceType_NumberedScoreVideo],
        [ResourceType_NumberedScoreVideo] = [ResourceType_NumberedScore],
        [ResourceType_MusicalNotation] = [ResourceType_MusicalNotationVideo],
        [ResourceType_MusicalNotationVideo] = [ResourceType_MusicalNotation],
    };

    protected void _dealResourceObject()
    {
        _bitResourceObjects = [];
        foreach (BITResource resource in mergeResourceMap([getAllResMap(), allPracticeResMap]).Values) ViewFor(resource);
    }

    /// <summary>Made when its kind is first met. Null when nothing can show it.</summary>
    protected IBITResourceObject ViewFor(BITResource resource)
    {
        ResourceType type = resource.type;
        if (!_bitResourceObjects.ContainsKey(type)
            && relatives.GetValueOrDefault(type, [])
                .FirstOrDefault(_bitResourceObjects.ContainsKey, ResourceType_Null) is var other and not ResourceType_Null)
            return _bitResourceObjects[type] = _bitResourceObjects[other];

        // Every game is made ahead of time; they share one host.
        bool isGame = type == ResourceType_MusicalBasisGame;
        if (isGame || !_bitResourceObjects.ContainsKey(type))
        {
            if (isGame) LoadGame("", resource.sub_type);
            else if (type == ResourceType_StaveGame) LoadGame(" ResourceType.ResourceType_StaveGame", StaveGameType);
            IBITResourceObject view = BITResourceObjectFactory.CreateObject(type, isGame ? resource.sub_type : -1);
            if (view == null) return null;
            // A game's host that is on the screen stays there.
            if (!view.isShowing()) view.GetGameObject().Transform.SetParent(Transform, false);
            if (view is BITExpand cards) cards.registerPausePlayer(doPause);
            if (view is BITImage picture) picture.OnClickCallback = (tapped, _) => OnVideoContentClick(tapped);
            if (view is ResourceView media) media.onMediaReady = CatchUp;
            _bitResourceObjects[type] = view;
        }
        resource.obj = _bitResourceObjects[type];
        return _bitResourceObjects[type];
    }

    static void LoadGame(string reason, int gameType)
    {
        CLog.i(_tag, $"{reason} - !!!!!! - gamet_type: {gameType}");
        LittleGameAssetsTools.LoadAssetBundle(gameType);
    }
}
