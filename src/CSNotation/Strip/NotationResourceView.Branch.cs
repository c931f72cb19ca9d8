using CSAppScripts;
using StageEngine;

namespace CSNotation;

// The score as a practice that holds the lesson.
public abstract partial class NotationResourceView : IBranchPractice
{
    /// <summary>Called when a demonstration has ended.</summary>
    [NotCopied] public Action _playNextCallback;
    [NotCopied] public OnBranchBackCallBack onBranchBackCallBack;
    [NotCopied] public bool inBranchTimeline, practicePassed;
    /// <summary>Above 0 the lesson goes on only after a pass.</summary>
    [NotCopied] public int lockMode;
    /// <summary>How many results must reach which grade, and how many have.</summary>
    [NotCopied] public int passTimes, passLevel, passedTimes;
    protected int[] ruleArr;
    protected string lessonId;
    protected int resourceId;

    protected bool HasRule => ruleArr is { Length: > 2 };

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
    protected bool OpenBranch(SceneObject parent, BITResource resource, BITEvent bitEvent, OnBranchBackCallBack backCallback, int historyPassedTime)
    {
        // The lesson's own timeline may have shown another score in this view since.
        bool isShown = Object.Active && inBranchTimeline && resourceId != 0 && resourceId == resource.id;
        base.Show(parent, resource, BITShowMode.BITShowMode_Branch);
        (onBranchBackCallBack, inBranchTimeline) = (backCallback, true);
        if (isShown) return false;

        (resourceId, lessonId, practicePassed, lockMode) = (resource.id, LessonData.Instance.getCurrentLessonId(), false, 0);
        BITEvent_BranchTimeline branch = bitEvent.Branch;
        isTeacherPlayMode = branch.subType != BITEventType.BITEventType_Play;
        if (isTeacherPlayMode) return true;
        (passedTimes, ruleArr) = (Math.Max(historyPassedTime, 0), branch.ruleArr);
        if (HasRule) (lockMode, passTimes, passLevel) = (ruleArr[0], ruleArr[1], ruleArr[2]);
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
        onBranchBackCallBack?.Invoke(lockMode > 0, practicePassed, false, 0);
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
            practicePassed = true;
            _playNextCallback?.Invoke();
        }
        return !IsLive && !isTeacherPlayMode;
    }
}
