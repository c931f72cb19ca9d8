/*
 * Opens a lesson made of several items that play one after the other. StartCombined asks the
 * service, meanwhile showing either the tips or a waiting sign, and the callback reads the head
 * data and the items. An answer without items gives up; otherwise OnCombineAPIDataOK prepares the
 * slider and opens the video. A local test skips the service and feeds its own items into the same
 * last step.
 */
namespace CSGames;

// From the service's answer about a combined lesson to its first item.
public sealed partial class BITPlayer
{
    /// <summary>
    /// Empty means no tips; this decides both what is shown while waiting and whether the video
    /// starts by itself.
    /// </summary>
    string firstTransferTips = "";

    void StartCombined()
    {
        titleText.Value = CSceneManager.GetStrParams("lessonName");
        firstTransferTips = CSceneManager.GetStrParams("transferTips");
        // Replaces the action set in Init, which would also start playing; that part is added
        // later, when there are no tips.
        readyToPlay = () => changeControlNodeStatus(true);
        if (CSceneManager.GetParams("localTest") == "1")
        {
            (LessonData.Instance.completed, firstTransferTips) = (true, "");
            OnCombineAPIDataOK(initMergeModeTestData());
            return;
        }
        if (firstTransferTips == "") ShowWaiting();
        else ShowFirstTips();
        string url = "lessons/lesson_info?include_children=true&current_practice=1"
            + $"&lesson_id={Uri.EscapeDataString(lessonId)}&course_id={Uri.EscapeDataString(LessonData.Instance.getCourserId())}";
        Ask(url, onCombineLessonDataCallback);
    }

    /// <summary>Who has read them before needs less time.</summary>
    void ShowFirstTips()
    {
        // The key joins course and lesson: course 7 and lesson 31 give "local_flag731".
        string seen = "local_flag" + LessonData.Instance.getCourserId() + LessonData.Instance.lessonId;
        transferPanel.showLoadingOnly(Instrument, firstTransferTips, Preferences.GetInt(seen) == 1 ? 2 : 3, () =>
        {
            // The tips can end before the answer arrives; the waiting sign then takes their place.
            if (IsAsking) ShowWaiting();
            onTransferLoaded();
        });
        // Written after the value was read above, so the first showing still counts as unseen.
        Preferences.Set(seen, 1);
    }

    void onCombineLessonDataCallback(APIRequest apiRequest, bool isSuccess, string responseText)
    {
        JsonNode answer = APIRequest.AnswerOf(isSuccess, responseText), data = answer.At("data");
        if (!APIRequest.IsAgreed(answer))
        {
            GiveUpCombined("请求报错 " + responseText);
            return;
        }
        ReadCombined(data);
        // A lesson not marked as a combination yields no items and so ends like an empty one.
        BITPlayerData[] items = data.Flag("is_combination") ? [.. data.At("knowledge_set").Items().Select(BITPlayerData.Read)] : [];
        if (items.Length == 0) GiveUpCombined("知识点内容为空————————————————————————");
        else OnCombineAPIDataOK(items);
    }

    void ReadCombined(JsonNode data)
    {
        LessonAnswer.ReadHead(lessonId, data);
        ReadCourse(data);
        LessonData.Instance.is_next_combine = data.Flag("is_next_combine");
        JsonNode course = data.At("course"), teacher = course.At("user");
        CourseData record = LessonData.Instance.courseData;
        record.courseId = course.Text("id");
        (record.teacherUserData.wechat_id, record.teacherUserData.wechat_qrcode_url) =
            (teacher.Text("wechat_id"), teacher.Text("wechat_qrcode_url"));
        ReadProperties(data);
    }

    void GiveUpCombined(string reason)
    {
        // The tips may still cover the screen when the request fails.
        transferPanel.Hidden();
        GiveUp(reason);
    }

    void OnCombineAPIDataOK(BITPlayerData[] items)
    {
        UseItems(items);
        initAudio();
        _dealResourceObject();
        _dealEventsForSlider();
        dealCombineItemLessonForSlider();
        titleText.Value = LessonData.Instance.lessonName;
        ShowDuration();
        OpenItemVideo();
        // Appended, so at ReadyToPlay the controls appear first and playing follows. With tips it
        // is left out, and their end calls onTransferLoaded instead.
        if (firstTransferTips == "") readyToPlay += PlayUnlessGuided;
        _dealLastTimeView();
    }

    /// <summary>Three lessons that a developer has put into their folders, each with a caption after two seconds.</summary>
    static BITPlayerData[] initMergeModeTestData() =>
        [TestItem("171", 469590, true), TestItem("172", 304240, true), TestItem("173", 203390, false)];

    static BITPlayerData TestItem(string id, int duration, bool isFinished)
    {
        // The id is written unquoted, so it must be a number: "171" becomes resource 171, shown at
        // 2000 ms and addressed again by the second event at 3000 ms.
        string document = $$"""
            { "resources": [{ "id": {{id}}, "type": 13, "data": { "tips_text": "课程 {{id}}", "tips_width": 300, "tips_hight": 80, "tips_size": 36,
                "tips_color": "33415CFF", "tips_bg_color": "FFFFFFE6", "tips_posx": 0.1, "tips_posy": 0.2 } }],
              "events": [{ "time": 2000, "type": 1, "resourceId": {{id}} }, { "time": 3000, "type": 2, "resourceId": {{id}} }] }
            """;
        return BITPlayerData.Read(new JsonObject
        {
            ["id"] = id,
            ["duration"] = duration,
            ["video_url"] = "main.mp4",
            ["caption"] = "main.srt",
            ["event_data"] = document,
            ["study_status"] = isFinished ? "completed" : "",
        });
    }
}
