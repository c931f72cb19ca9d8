using StageEngine;
using StgUtils;

namespace CSAppScripts;

/// <summary>
/// A card for the end of a lesson. The left button leads on, to the next lesson or the diploma; the right one shares or tries again.
/// </summary>
public abstract class LessonEndPanel : Component
{
    const float ButtonX = 173;

    [TemplateField] protected SceneObject LeftObj, rightObj, backBtn, closeButton, buttonContainerObj;
    [TemplateField] protected Text leftButtonText, rightButtonText;
    protected bool isLessonPassed = true;
    Action goBackButtonCallback, playNextButtonCallback, retryButtonCallback;

    protected enum Outcome { Failed, Passed, NextLesson, Diploma, CourseOver }

    protected static CourseData Course => LessonData.Instance.courseData;
    protected abstract bool hasDiploma { get; }
    protected abstract void Describe(Outcome outcome);

    protected override void OnCreated()
    {
        ClickListener.Get(LeftObj).onClick = _ => Leave(playNextButtonCallback);
        ClickListener.Get(rightObj).onClick = _ => onRightClick();
        ClickListener.Get(backBtn).onClick = _ => onBackClick();
        ClickListener.Get(closeButton).onClick = _ => onCloseClick();
    }

    public void Show(bool passed, Action backCallback, Action nextCallback, Action againCallback, bool allCompleted, bool isFirstDiploma)
    {
        (Object.Active, goBackButtonCallback, isLessonPassed) = (true, backCallback, passed);
        bool hasNext = LessonData.Instance.next_lesson_id is not (null or "" or "0"), isOver = isFirstDiploma || allCompleted && !hasNext;
        Outcome outcome = !passed ? Outcome.Failed
            : isOver ? hasDiploma ? Outcome.Diploma : Outcome.CourseOver
            : hasNext ? Outcome.NextLesson
            : Outcome.Passed;
        if (!passed) retryButtonCallback = againCallback;
        else if (outcome != Outcome.Passed) playNextButtonCallback = nextCallback;
        rightButtonText.Value = passed ? "分享" : "继续挑战";
        ShowLeft(outcome switch { Outcome.NextLesson => "下一课", Outcome.Diploma => isFirstDiploma ? "领取毕业证" : "查看毕业证", _ => null });
        Describe(outcome);
    }

    public void showDiplomaButton(Action nextCallback)
    {
        playNextButtonCallback = nextCallback;
        ShowLeft("领取毕业证");
    }

    /// <summary>Without a label the right button stands alone.</summary>
    void ShowLeft(string label)
    {
        (LeftObj.Active, leftButtonText.Value) = (label != null, label ?? "");
        LeftObj.setPositionX(-ButtonX);
        rightObj.setPositionX(label == null ? 0 : ButtonX);
    }

    public void Hidden() => Object.Active = false;

    void Leave(Action callback)
    {
        Hidden();
        callback?.Invoke();
    }

    void onRightClick()
    {
        if (isLessonPassed) Share();
        else Leave(retryButtonCallback);
    }

    protected virtual void onBackClick() => Leave(goBackButtonCallback);

    void onCloseClick()
    {
        AudioManager.Instance.PlayOpenSound();
        GA.Event("home-406");
        Hidden();
    }

    protected virtual void Pose(bool isPosing) => buttonContainerObj.Active = !isPosing;

    void Share() => StartRoutine(SharePicture.Take(Pose, () =>
    {
        SharePanel.shareType = ShareType.ShareImg;
        PanelManager.ShowPanel("SharePanel", Transform, new Dictionary<object, object> { [1] = 2 });
    }));
}
