using CSNotation;

namespace CSGames;

/// <summary>The fish plays the piece for the child, below the teacher's video. The host is told after each play.</summary>
public sealed class CursorFishDemoGamePractice : FishPractice
{
    [TemplateField] CourseFishDemoGameLayer courseFishGameLayer;

    OnBranchBackCallBack onBranchBackCallBack;

    public override FishStrip Strip => courseFishGameLayer;
    protected override bool IsVideoHeard => inBranchTimeline ? isTeacherPlayMode : Strip.isTeacherPlay && isGuitar;

    protected override void _initData(GameMaterial material)
    {
        JsonNode entry = material.Entry;
        Strip.isTeacherPlay = entry.Int("teacherPlay") == 1;
        Strip.gameResultCallback = (_, score, level, passCut, allCut, mode, text, liveText, showIntegralTime, integral) =>
        {
            OnGameOverEvent();
            // It is read as a result, and nobody fails by watching.
            _onResultCallback(0, score, level, passCut, allCut, mode, text, liveText, showIntegralTime, integral);
        };
        initVideo(LocalVideo(entry.Text("video")));
        ShowMaterial();
    }

    /// <summary>Without a video the strip has the whole view.</summary>
    void ShowMaterial()
    {
        Strip.Rect.AnchorMax = new Vector2(1, hasVideo ? 0 : 1);
        Strip.Rect.OffsetMax = new Vector2(0, hasVideo ? CourseFishGameLayer.LowHeight : 0);
        Strip.setData(jsonData);
    }

    public void ShowAsPassPractice(SceneObject parent, BITResource resource, OnBranchBackCallBack callback, int mode) =>
        ShowAsBranchTimeline(parent, resource, NotationResourceView.PlainPractice, callback, mode, 0);

    public void ShowAsBranchTimeline(
        SceneObject parent, BITResource resource, BITEvent bitEvent, OnBranchBackCallBack callback, int mode, int historyPassedTime)
    {
        bool isShown = Object.Active && resourceId != 0 && resourceId == resource.id;
        Appear(parent);
        (practiceMode, onBranchBackCallBack, inBranchTimeline) = (mode, callback, true);
        if (!isShown)
        {
            initVideo(null);
            TakeHeight(resource);
            OpenBranch(resource, bitEvent, bitEvent.Branch.ruleArr, historyPassedTime);
            ShowMaterial();
        }
        resetShowStyle(NSShowStyle.BranchTimeLine);
    }

    protected override void OnGameOverEvent()
    {
        base.OnGameOverEvent();
        Held.practicePassed |= isTeacherPlayMode;
    }

    protected override void OnLeft() => BLEHelper.instance.TurnOffAllLight();

    public void Back()
    {
        Pause();
        Object.Active = false;
        onBranchBackCallBack?.Invoke(Held.lockMode > 0, Held.practicePassed, false, 0);
    }
}
