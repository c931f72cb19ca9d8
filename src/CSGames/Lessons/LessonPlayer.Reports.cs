namespace CSGames;

// What the service hears of a lesson, and the panel at its end.
public abstract partial class LessonPlayer
{
    long inclassTime, wentAwayAt, onApplicationPauseDuration;
    int org_lessonStarTime;
    string complete_lesson_responseText = "";
    readonly DailyCoins coins = new();
    protected int showIntegralTimes;

    protected static bool IsInstitution => ApplicationData.Instance.appType == Appersion.InstitutionEdition;
    protected static bool IsStandard => ApplicationData.Instance.appType == Appersion.StandardEdition;
    static EHttpMethod EditionMethod => IsInstitution ? APIRequest.kHttpMethodPOST : APIRequest.kHttpMethodGET;
    static bool IsVideoMaterial(MaterialType type) => (int)type is >= 11 and <= 18;

    protected void LessonPlayEnd()
    {
        // Who has seen the end begins anew.
        Preferences.Delete(lastPlayedTimeKey);
        (lastPlayedTimeKey, lastPlayedTime) = ("", 0);
        OnSendTimeStampToServer();
        if (isPreview) return;
        if (checkLessonComplete()) LessonCatalog.MarkLearned(LessonData.Instance.lessonId);
        // The service would take the report for a pass of what the learner never saw.
        bool isOwing = practices.Any(IsLeftOut) || playerDataArr.Any(item => item.isWaived && !item.isFinished);
        if (isOwing && !LessonData.Instance.completed) OnStudentLessonCompleted("", "");
        else ReportEnd();
    }

    static bool IsLeftOut(PracticeMark practice) => practice is { IsGate: true, IsWaived: true, IsPassed: false };

    protected virtual void ReportEnd()
    {
        MaterialType type = ApplicationData.Instance.GetLessonType();
        LessonData lesson = LessonData.Instance;
        var fields = new Dictionary<string, string>();
        bool isAddCurrency = IsVideoMaterial(type) || ApplicationData.Instance.GetAddPointsType() == AddPointsType.MusicalInstruments;
        if (!IsVideoMaterial(type))
        {
            if (!IsInstitution) AddEnd(fields);
            else AddClass(fields);
        }
        if (isAddCurrency)
        {
            fields["lesson_id"] = lesson.lessonId;
            fields["pass_cut"] = "0";
            fields["integral"] = "5";
            fields["show_integral_time"] = PracticeResults.Text(showIntegralTimes);
        }
        string url = lesson.GetLessonCompletePort(materialId, type);
        GameDataUnUploadManager.Post(url, fields, (_, isSuccess, text) =>
        {
            if (!isSuccess) CLog.E(_tag, "接口请求失败" + url);
            JsonNode data = APIRequest.AnswerOf(isSuccess, text).At("data");
            void ShowPanel(CoinsWon won) =>
                OnStudentLessonCompleted(data.Text("result_tip_video"), data.Text("result_tip_content"), won);
            // The other editions show no coins at the end.
            if (IsStandard) AskForCoins(ShowPanel, isAddCurrency); else ShowPanel(default);
        }, EditionMethod);
    }

    static void AddEnd(Dictionary<string, string> fields)
    {
        fields["intercection_id"] = LessonData.Instance.lessonId;
        fields["is_last"] = "1";
        fields["is_integral"] = "1";
    }

    static void AddClass(Dictionary<string, string> fields)
    {
        if (LessonData.Instance.courseData.currentClassId is { Length: > 0 } id) fields["class_id"] = id;
    }

    /// <param name="showPanel">Runs once, with what the lesson has won.</param>
    void AskForCoins(Action<CoinsWon> showPanel, bool isAddCurrency)
    {
        if (isAddCurrency) ApplicationData.Instance.AddType = "9";
        CoinClaim claim = new(materialId, ApplicationData.Instance.AddType, LessonData.Instance.getCurrentLessonId())
        {
            Fields = ["material_id", "lesson_id", "scene_sign", "add_type"],
        };
        coins.EndLesson(claim, isAddCurrency && !LessonData.Instance.completed, won => WhenInFront(() => showPanel(won)));
    }

    /// <summary>When the class of an institution's teacher began and ended.</summary>
    void OnSendTimeStampToServer()
    {
        LessonData lesson = LessonData.Instance;
        if (!IsInstitution || UserHelper.Instance.myUserData.identity == 0) return;
        if (string.IsNullOrEmpty(lesson.org_classId) || lesson.getCourserId() == "" || string.IsNullOrEmpty(lesson.getCurrentLessonId()))
            return;
        GameDataUnUploadManager.Post("students/update_class_data", new()
        {
            ["class_id"] = lesson.org_classId,
            ["course_id"] = lesson.getCourserId(),
            ["lesson_id"] = lesson.getCurrentLessonId(),
            ["start_time"] = PracticeResults.Text(org_lessonStarTime),
            ["end_time"] = PracticeResults.Text(TimeUtil.TimeUtil.getTimeStamp()),
        }, (_, isSuccess, _) => CLog.i(_tag, isSuccess ? "SUCCESS" : "FAILED"), isAwaited: false);
    }

    /// <summary>Every practice that must be passed was, within the items and between them.</summary>
    bool checkLessonComplete() =>
        LessonData.Instance.completed
            || practices.All(p => !p.IsGate || p.IsPassed) && playerDataArr.All(item => item.isFinished || !item.hasPractice);

    /// <summary>The lesson counts as soon as its last practice is passed, whether the rest is watched or not.</summary>
    protected virtual void checkAndSendLessonComplete()
    {
        if (!checkLessonComplete()) return;
        string url = "students/complete_lesson/" + LessonData.Instance.getCurrentLessonId();
        var fields = new Dictionary<string, string>();
        AddClass(fields);
        if (isCombineMode) AddEnd(fields);
        CLog.i(_tag, "接口请求：" + url);
        GameDataUnUploadManager.Post(url, fields, (_, isSuccess, text) =>
        {
            if (APIRequest.IsAgreed(APIRequest.AnswerOf(isSuccess, text))) complete_lesson_responseText = text;
            else CLog.E(_tag, "请求报错 ");
        }, EditionMethod, isAwaited: false);
    }

    // The panel at the end

    /// <summary>Whether the standard edition ends such a lesson with coins and the choice to see it again.</summary>
    protected virtual bool EndsWithCoins(MaterialType type) => (int)type is 1 or 2 or 5 or 7 or 9 or >= 11 and <= 18;
    protected virtual bool IsPracticeInTheWay => branchTimelineLayer.Object.Active;

    protected void OnStudentLessonCompleted(string resultTipVideo, string resultTipContent, CoinsWon won = default)
    {
        if (this == null)
        {
            CLog.E(_tag, "场景已经销毁了.....branchTimelineLayer == null");
            return;
        }
        // Nor over a lesson that the child has begun anew before the service answered.
        if (IsPracticeInTheWay || stage.IsFilmRunning) return;
        string panel = !IsStandard ? "LiveLessonCompletePanel"
            : EndsWithCoins(ApplicationData.Instance.GetLessonType()) ? ResultPanel.Usual
            : "LessonCompleteNewPanel";
        var data = new Dictionary<object, object>
        {
            ["lesson_id"] = lessonId,
            ["pass"] = checkLessonComplete(),
            ["back_click"] = (Action)goBackCallback,
            ["playGameType"] = playGameType,
        };
        if (complete_lesson_responseText != "") data["complete_lesson_responseText"] = complete_lesson_responseText;
        if (currentItemIndex > 0) data[4] = "再看这一段";
        if (panel != ResultPanel.Usual) PanelManager.ShowPanel(panel, Transform, data);
        else
        {
            CLog.i(_tag, "课程类型：" + ApplicationData.Instance.GetLessonType());
            openTouch = false;
            CoinsWon told = new(won.Won, won.Total, won.IsSettled || resultTipVideo == "2");
            new ResultPanel(-1, () => Choose(LeaveLearned), () => Choose(SeeAgain), NextStep.None, told)
            {
                Screen = GetType().Name,
                TipVideo = resultTipVideo,
                Tip = resultTipContent,
                Lesson = data,
            }.Show(place: Transform);
        }
    }

    void Choose(Action chosen)
    {
        if (this == null) return;
        openTouch = true;
        try { chosen(); }
        catch (Exception e) { CLog.Ex(_tag, "数据解析错误", e); }
    }

    void SeeAgain()
    {
        // Left on the way, it has a place again.
        _dealLastTimeView();
        playAgainCallback();
        OnPlayButtonClick();
    }

    void LeaveLearned()
    {
        if (LuaManager.Instance.GetLuaEnv()?["CourseSecondPl"] is not LuaTable course) CLog.E(_tag, "lua....CourseSecondPl.不存在");
        else if (course.Function("LessonComplete") is not { } complete) CLog.E(_tag, "lua....LessonComplete.不存在");
        else complete.Run(0);
        goBackCallback();
    }

    /// <summary>Of a combined lesson, the last item.</summary>
    protected virtual void playAgainCallback() => seekTo(subTime2AllTime(currentItemIndex == 0 ? 0 : 1, currentItemIndex), false, false);

    // How long the learner stayed

    const int LongestStay = 10800, StayWhenLeftOpen = 3600;

    protected virtual void postStudyTimeToServer()
    {
        int seconds = (int)((TimeUtil.TimeUtil.currentMillisecond() - inclassTime) / 1000), away = (int)(onApplicationPauseDuration / 1000);
        onApplicationPauseDuration = 0;
        if (away < seconds) seconds -= away;
        if (seconds > LongestStay) seconds = StayWhenLeftOpen;
        if (ApplicationData.Instance.appType == Appersion.Plumvey) return;
        GameDataUnUploadManager.Get("students/study_time", new()
        {
            ["type"] = "0",
            ["study_time"] = PracticeResults.Text(seconds),
            ["last_study_time"] = PracticeResults.Text(_curPlayTime),
            ["lesson_id"] = LessonData.Instance.getCurrentLessonId(),
        }, (_, isSuccess, _) => CLog.i(_tag, "students/study_time " + isSuccess), seconds: 5, isAwaited: false);
    }

    // Medals

    /// <summary>Tells each game and quiz of the lesson whether its medal was won before.</summary>
    protected void AppendJsonBit_MedalState(JsonNode materials)
    {
        foreach (BITResource resource in _bitResources.Values)
        {
            // Captions and lists of chords are no materials.
            if (resource.data is not SampleData data || JsonReading.Parse(data.url) is not JsonObject material) continue;
            material["medal_stat"] = GetMadelState(materials, material.Int("id"));
            resource.data = new SampleData { url = material.ToJsonString() };
        }
    }

    static bool GetMadelState(JsonNode materials, int id) =>
        materials.Items().FirstOrDefault(material => material.Int("id") == id).Flag("medal_stat");
}
