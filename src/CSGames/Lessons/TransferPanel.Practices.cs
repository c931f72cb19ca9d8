/*
 * Runs the practices of an item one after another and reports their results. setupPractice opens a
 * practice through the stave or the branch callback and registers what its result triggers.
 * ReportFields builds the report and, through ExpectNext, first assumes the item's own order; an
 * agreed answer from the service then replaces that assumption. The outcome waits in hasNext,
 * nexBITRes and the transfer values until showTransfer and onRightClick use it.
 */
using static CSAppScripts.ResourceType;

namespace CSGames;

// Each passed practice is reported, and the service answers whether another one follows.
public sealed partial class TransferPanel
{
    const string Praise = "太棒了~你出色的完成了这个练习！";

    BITResource curBITRes, nexBITRes;
    bool hasNext = true;
    /// <summary>This run repeats the one before; the item was finished on an earlier visit.</summary>
    bool isRepeat, isFinish;
    int transferType;
    string transferTips = "", transferVoice = "";
    /// <summary>A quiz shows its own stars first, and the transition waits for them as for the service's answer.</summary>
    bool isQuizOpen, isReported, isAnswered;

    /// <summary>Begins the practices of an item.</summary>
    public void showResouce(InstrumentType instrument, BITResource practice, bool finished)
    {
        UseStyle(instrument);
        (curBITRes, nexBITRes, isFinish, isRepeat) = (practice, null, finished, false);
        setupPractice(practice);
    }

    void setupPractice(BITResource practice)
    {
        if (practice == null) return;
        // Until the service says otherwise this is the last one.
        hasNext = isQuizOpen = isReported = isAnswered = false;
        bool isStave = practice.type is ResourceType_Stave or ResourceType_VideoStaveInternal or ResourceType_VideoStaveExternal;
        // A stave whose score is lacking falls through to the branch callback. No result handler
        // is registered for it there, so OnPracticeClosed has to lead on from it.
        if (isStave && PracticeMaterial.IsPlayable(practice))
        {
            if (onPracticeStave == null) return;
            onPracticeStave(practice);
            // The stave view takes its fields from stavePracticeBack and returns the answer
            // through the second callback. This route leaves isReported and isAnswered false and
            // continues through onStaveRightClick.
            stavePractice.registerResultCallback(stavePracticeBack, (answer, _, _) => onStavePracticeScoreCallback(answer), null);
            stavePractice.registerActionCallback(onLeftClick, onStaveRightClick, onStaveResultPanelShow);
            return;
        }
        onPracticeBranch?.Invoke(practice);
        if (practice.type is ResourceType_Chord or ResourceType_Tuner or ResourceType_KalimbaTuner)
            branchLayer.successCallback = voidPracticeBack;
        else if (practice.type == ResourceType_Quiz) branchLayer.quizResultCallback = stringPracticeBack;
    }

    /// <summary>The practice has closed itself. One that has no result for the service still needs a way on.</summary>
    public void OnPracticeClosed()
    {
        isQuizOpen = false;
        // An answer that arrived while the quiz was open was held back by onPushResultCallback and
        // is shown now. If the report is still under way, the praise fills the gap until the
        // answer comes.
        if (isAnswered) showTransfer(transferType, transferTips, transferVoice, true);
        else if (isReported) ShowPraise();
        else if (!Object.Active)
        {
            // Nothing was reported, so hasNext is still false from setupPractice and onRightClick
            // would end the item. The successor must be looked up before the transition starts.
            ExpectNext();
            showTransfer(WithButtons, "继续进行下面的课程学习吧！", "", true);
        }
    }

    void voidPracticeBack() => stringPracticeBack(null);

    void stringPracticeBack(string result)
    {
        if (this == null) return;
        (isQuizOpen, isReported, isAnswered) = (result != null, true, false);
        // The praise goes up before the request, because the answer's showTransfer has to come
        // later: both use Open, which replaces the text and stops running routines.
        if (!isQuizOpen) ShowPraise();
        pushResultToServer(result == null ? ReportFields() : ReportFields(("result", result)));
    }

    void ShowPraise() => Open(Praise + "下面让我们来挑战更高难度的练习吧！", false);

    Dictionary<string, string> stavePracticeBack(string score, string level, string lessonId, string resId) =>
        ReportFields(("score", PracticeResults.Text(ResultData.Instance.scoreInt)), ("score_level", level));

    Dictionary<string, string> ReportFields(params (string Name, string Value)[] results)
    {
        // Sets the fallback before the report leaves, so that the answer overwrites it and not the
        // other way round.
        ExpectNext();
        var fields = new Dictionary<string, string>
        {
            ["material_id"] = PracticeResults.Text(curBITRes.id),
            ["material_type"] = PracticeResults.Text((int)curBITRes.type),
            ["is_pass"] = "1",
            ["intersection_id"] = LessonData.Instance.lessonId,
            ["instrument_type"] = PracticeResults.Text((int)ApplicationData.Instance.instrumentType),
            ["lesson_id"] = LessonData.Instance.getCurrentLessonId(),
        };
        foreach ((string name, string value) in results) fields[name] = value;
        fields["is_repeat"] = isRepeat ? "1" : "0";
        fields["is_finish"] = isFinish ? "1" : "0";
        return fields;
    }

    /// <summary>The item's own order holds when the service answers late or not at all.</summary>
    void ExpectNext()
    {
        // With NextOf unset, or null returned by it, hasNext becomes false and the next right
        // click ends the item.
        nexBITRes = NextOf?.Invoke(curBITRes);
        (hasNext, transferType, transferTips, transferVoice) = (nexBITRes != null, WithButtons, Praise + "下面让我们来继续吧！", "");
    }

    void pushResultToServer(Dictionary<string, string> fields) =>
        GameDataUnUploadManager.Get("students/practice_score", fields, onPushResultCallback);

    void onPushResultCallback(APIRequest request, bool isSuccess, string text)
    {
        if (this == null) return;
        JsonNode answer = APIRequest.AnswerOf(isSuccess, text);
        // A failed or refused answer leaves the values of ExpectNext in place. It still counts as
        // answered, so the learner is led on.
        if (APIRequest.IsAgreed(answer)) onStavePracticeScoreCallback(answer);
        isAnswered = true;
        if (!isQuizOpen) showTransfer(transferType, transferTips, transferVoice, true);
    }

    void onStavePracticeScoreCallback(JsonNode answer)
    {
        JsonNode data = answer.At("data");
        (hasNext, transferType) = (data.Flag("has_next"), data.Int("transfer_type"));
        (transferTips, transferVoice) = (data.Text("transfer_tips"), data.Text("transfer_voice"));
        if (transferTips == "") transferTips = hasNext ? "恭喜你你完成了这个练习！下面让我们来继续下面的练习吧！" : Praise + "继续进行下面的课程学习吧！";
        // One that is not named is this one again.
        nexBITRes = data.At("next_practice") is JsonObject next ? BITParse.ParseAPIResource(next) : null;
        // -1 stands for an answer without an id and skips the update; an id of 0 is passed on.
        if (data.Int("next_practice_id", -1) is var id and not -1) onUpdateRes?.Invoke(id, data.Int("next_index"));
    }

    void onStaveRightClick()
    {
        // The transition is shown without buttons, so with type 0 it goes on by itself after the
        // countdown. When no next practice is named, onRightClick runs at once and opens the
        // current one again.
        if (hasNext && nexBITRes != null) showTransfer(transferType, transferTips, transferVoice, false);
        else onRightClick();
    }

    void onStaveResultPanelShow() => Object.Active = false;
}
