using System.Globalization;
using System.Text.Json.Nodes;
using com.quorble.BGT;
using CSAppScripts;
using CSUtils;
using StageEngine;
using StgComm;

namespace CSNotation;

/// <summary>
/// The end of a score practice in any notation: the grade goes into <see cref="ResultData"/>, one post goes out under a waiting tip,
/// and the rank panel opens whatever the answer is.
/// </summary>
public sealed class PracticeEnding
{
    const string Waiting = "正在提交成绩！";

    /// <summary>Of the latest ending; there is one result record, and one handler in it.</summary>
    static SoundEffect closeSound;

    readonly Component host;
    readonly string waitingTip;

    public PracticeGrade Grade { get; set; }
    public string Panel { get; init; } = "NewResultRankPanel";
    public SoundEffect CloseSound { init => closeSound = value; }
    /// <summary>Called when the panel has been opened after a lesson's post, with the answer if it was a success.</summary>
    public Action<JsonNode, string> Answered { get; init; }

    static ResultData Result => ResultData.Instance;

    /// <summary>The user is signed in and practises a score of the library.</summary>
    public static bool IsScorePractice => UserHelper.Instance.isLoggedIn && !string.IsNullOrEmpty(StavePracticeData.Instance.scoreId);

    /// <summary>
    /// Fills the result record as passed and without a rule. The buttons sound and close the panel before again and next are called.
    /// </summary>
    /// <param name="next">Null when there is nothing to go on to.</param>
    /// <param name="mayGoOn">While it answers false, the next button only says that the practice is not passed.</param>
    public PracticeEnding(Component host, in GameScore score, Action again, Action next,
        Func<bool> mayGoOn = null, string waitingTip = Waiting)
        : this(host, PracticeGrade.Of(score), again, next, mayGoOn, waitingTip) { }

    public PracticeEnding(Component host, PracticeGrade grade, Action again, Action next,
        Func<bool> mayGoOn = null, string waitingTip = Waiting)
    {
        (this.host, this.waitingTip, Grade) = (host, waitingTip, grade);
        Grade.WriteTo(Result);
        (Result.tipstr, Result.passed, Result.isHeld) = ("", true, false);
        Result.sendTeacherButtonCallback = null;
        Result.playAgainButtonCallback = () => Leave((Action)BeginRound + again, null);
        Result.playNextButtonCallback = next == null ? null : () => Leave(next, mayGoOn);
        closeSound = SoundEffect.Open;
        Result.onClosePanelCallback -= Close;
        Result.onClosePanelCallback += Close;
        ShowWaiting();
    }

    /// <summary>Until the service has answered. Nobody begins another run under it.</summary>
    public void ShowWaiting() => Tipsmanager.ShowTips(TipType.TipType_wait, host.Object, waitingTip);

    static void BeginRound() => ILessonScreen.Open?.BeginRound();

    static void Close()
    {
        AudioManager.Instance.PlaySoundEffect(closeSound);
        ILessonScreen.Open?.SetPracticeRunning(false);
    }

    void Leave(Action then, Func<bool> isAllowed)
    {
        AudioManager.Instance.PlaySoundEffect(SoundEffect.Open);
        if (isAllowed?.Invoke() == false)
        {
            Tip("你还没有过关！！");
            return;
        }
        PanelManager.PopPanel(Panel);
        then();
    }

    void Tip(string text) => Tipsmanager.ShowTips(TipType.TipType_none, host.Object, text);

    static string Text(int number) => number.ToString(CultureInfo.InvariantCulture);

    // The panel

    /// <summary>Unless the learner has left the practice while the service was asked.</summary>
    public void ShowPanel()
    {
        Tipsmanager.HideTips();
        host.WhenInFront(() =>
        {
            ILessonScreen.TakeBackQuestion();
            if (Result is { passed: true, playNextButtonCallback: not null }) ILessonScreen.Open?.KeepPass();
            PanelManager.ShowPanel(Panel, SceneObject.Find("resultParent") is { } parent ? parent.Transform : null);
        });
    }

    /// <summary>When there is nothing to post.</summary>
    public void ShowPanelLater() => host.After(2, ShowPanel);

    // A lesson's practice

    /// <param name="isPass">Null leaves the field out.</param>
    public Dictionary<string, string> LessonFields(string lessonId, bool? isPass)
    {
        Dictionary<string, string> fields = new()
        {
            ["score"] = Text(Grade.Score),
            ["score_level"] = Grade.Level,
            ["lesson_id"] = lessonId,
        };
        if (isPass is { } passes) fields["is_pass"] = passes ? "1" : "0";
        return fields;
    }

    public static string LessonPath(string resourceId) => "students/play_score/" + Uri.EscapeDataString(resourceId);

    public void PostToLesson(string path, Dictionary<string, string> fields) =>
        GameDataUnUploadManager.Get(path, fields, (_, isSuccess, text) =>
        {
            JsonNode answer = TakeAnswer(isSuccess, text);
            ShowPanel();
            Answered?.Invoke(answer, text);
        }, 5);

    /// <summary>Reads the answer to a lesson's post, and keeps its rank and its coupon. Null when there is none, or a refusal.</summary>
    public static JsonNode TakeAnswer(bool isSuccess, string text, bool takesCoupon = true)
    {
        JsonNode answer = APIRequest.AnswerOf(isSuccess, text);
        if (!APIRequest.IsAgreed(answer)) answer = null;
        JsonNode data = answer.At("data");
        Result.rankInt = data.Int("ranking");
        if (takesCoupon && data.Flag("has_coupon")) KeepCoupon(data.At("coupon"));
        return answer;
    }

    static void KeepCoupon(JsonNode coupon) => CouponManager.SetOnBackSceneCall(new Dictionary<string, string>
    {
        ["showType"] = "0",
        ["couponTable"] = coupon?.ToJsonString() ?? "",
        ["fromOtherScene"] = "1",
    });

    /// <summary>A practice that a teacher has set for the class.</summary>
    /// <param name="post">Sends the fields in place of the usual call, for who wins coins by them.</param>
    public void PostToClass(string practiceId, string lessonId, Action<Dictionary<string, string>> post = null)
    {
        (Result.resultTypeInt, Result.scoreId) = (2, practiceId);
        if (string.IsNullOrEmpty(lessonId) || string.IsNullOrEmpty(practiceId))
        {
            ShowPanelLater();
            return;
        }
        Dictionary<string, string> fields = LessonFields(lessonId, Grade.PassesInClass);
        if (post != null) post(fields);
        else GameDataUnUploadManager.Get(LessonPath(practiceId), fields, Reader("ranking"));
    }

    // A score of the library

    /// <param name="seconds">Of the score.</param>
    public Dictionary<string, string> ScoreFields(float seconds, bool withInstrument = true)
    {
        JsonNode material = StavePracticeData.Instance.jsonNode;
        Dictionary<string, string> fields = new()
        {
            ["pattern"] = "0",
            ["mid"] = material.Text("_id"),
            ["type"] = material.Text("type"),
            ["diff"] = material.Text("diff"),
            ["tempo"] = material.At("song").Text("tempo"),
            ["parts"] = material.Text("parts"),
            ["part"] = "0",
        };
        if (material.Has("aids")) fields["aids"] = material.Text("aids");
        fields["score"] = Text(Grade.Score);
        fields["level"] = Grade.Level;
        fields["state"] = Grade.Fails ? "0" : "1";
        fields["duration"] = Text((int)MathF.Ceiling(seconds));
        fields["points"] = "0";
        if (withInstrument) fields["instrument_type"] = Text(ApplicationData.Instance.instrumentTypeInt);
        return fields;
    }

    public void PostScore(Dictionary<string, string> fields, string path = "score/playresult")
    {
        // What a screen plays in place of a score that did not arrive earns no rank for that one.
        if (File.Exists(StavePracticeData.Instance.bgt_url)) GameDataUnUploadManager.Post(path, fields, Reader("totrank"));
        else ShowPanelLater();
    }

    APIRequest.APIResponseCallback Reader(string rankKey) => (_, isSuccess, text) =>
    {
        string fault = TakeRank(isSuccess, text, rankKey);
        ShowPanel();
        if (fault != null && host != null) Tip(fault);
    };

    /// <summary>Keeps the rank that an answer names. After a refusal it gives the service's code and words, else null.</summary>
    public static string TakeRank(bool isSuccess, string text, string rankKey)
    {
        JsonNode answer = APIRequest.AnswerOf(isSuccess, text);
        Result.rankInt = answer.At("data").Int(rankKey);
        return answer == null || APIRequest.IsAgreed(answer) ? null : APIRequest.FaultOf(answer);
    }

    // Statistics

    /// <summary>Writes this run into the last-play record as one from the first beat to the last.</summary>
    public PlayData FillPlayData() => FillPlayData(Grade.Score, Grade.Level);

    public static PlayData FillPlayData(int score, string level)
    {
        PlayData play = PlayData.Instance;
        (play.play_duration, play.play_score, play.play_level) = (play.total_time, score, level);
        play.track_index = play.play_measure_start_index = play.play_beat_in_measure_index = play.play_beat_start = 0;
        (play.play_beat_end, play.play_beats_count) = (play.beats_count - 1, play.play_beats_status_arr.Count);
        return play;
    }

    /// <summary>A guest's plays are not counted.</summary>
    public void SendPlayData(int type)
    {
        if (!UserHelper.Instance.isLoggedIn) return;
        PlayData play = FillPlayData();
        play.type = type;
        APIRequest.Create().Quiet().SendRawData("data_statistics", play.toJson(), null);
        play.play_beats_status_arr.Clear();
    }
}
