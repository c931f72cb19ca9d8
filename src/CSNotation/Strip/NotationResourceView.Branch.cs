using CSAppScripts;
using StageEngine;

namespace CSNotation;

// The score as a practice that holds the lesson.
public abstract partial class NotationResourceView : IBranchPractice
{
    /// <summary>Called when a demonstration has ended.</summary>
    [NotCopied] public Action _playNextCallback;
    [NotCopied] public OnBranchBackCallBack onBranchBackCallBack;
    [NotCopied] public bool inBranchTimeline;
    protected string lessonId;
    protected int resourceId;

    public HeldPractice Held { get; } = new();

    /// <summary>The event of a practice without a pass rule.</summary>
    public static BITEvent PlainPractice => new()
    {
        type = BITEventType.BITEventType_BranchTimeline,
        obj = new BITEvent_BranchTimeline { type = BITEventType.BITEventType_BranchTimeline, subType = BITEventType.BITEventType_Play },
    };

    void IBranchPractice.OpenBranch(BranchVisit visit)
    {
        ShowAsPractice(visit);
        if (visit.Event != null) _playNextCallback = visit.Finish;
    }

    protected abstract void ShowAsPractice(BranchVisit visit);

    /// <summary>Shows the view and takes the branch's rule. False when this resource is on the screen already and stays as it is.</summary>
    protected bool OpenBranch(SceneObject parent, BITResource resource, BITEvent bitEvent,
        OnBranchBackCallBack backCallback, int historyPassedTime)
    {
        // The lesson's own timeline may have shown another score in this view since.
        bool isShown = Object.Active && inBranchTimeline && resourceId != 0 && resourceId == resource.id;
        base.Show(parent, resource, BITShowMode.BITShowMode_Branch);
        (onBranchBackCallBack, inBranchTimeline) = (backCallback, true);
        if (isShown) return false;

        (resourceId, lessonId) = (resource.id, LessonData.Instance.getCurrentLessonId());
        isTeacherPlayMode = bitEvent.Branch.subType != BITEventType.BITEventType_Play;
        Held.Take(isTeacherPlayMode ? null : bitEvent.Branch.ruleArr, historyPassedTime);
        return true;
    }

    public virtual void BranchPlay()
    {
        // When its result was only closed, the score begins anew, and so must its film.
        Item.RewindIfOver();
        CountdonwStart(COUNTDOWN_TIME);
    }

    public void BranchPause()
    {
        CountdownStop();
        StopRun();
        _videoPlayer.Pause();
        replay.Stop();
    }

    public void Back()
    {
        BranchPause();
        Object.Active = false;
        onBranchBackCallBack?.Invoke(Held.lockMode > 0, Held.practicePassed, false, 0);
    }

    /// <summary>Tells of the score's end. True when it was a practice, which now wants its grade.</summary>
    protected bool EndRun()
    {
        Item.isGameOver = true;
        _videoPlayer.Pause();
        Item.endCallback?.Invoke(this);
        if (IsLive) Item.ReportLiveEnd();
        else if (isTeacherPlayMode)
        {
            Held.practicePassed = true;
            _playNextCallback?.Invoke();
        }
        return !IsLive && !isTeacherPlayMode;
    }
}
