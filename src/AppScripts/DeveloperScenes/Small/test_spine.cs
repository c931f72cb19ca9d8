using StageEngine;

namespace AppScripts;

/// <summary>A button lets figures run and rest in turn. Either of the two may be missing.</summary>
public sealed class test_spine : Component
{
    public Button button;
    public Figure skeletonGraphic;
    public ClipPlayer skeletonAnimation;
    public bool isRun;

    protected override void OnFirstFrame() => button.Clicked.Add(() =>
    {
        string clip = isRun ? "run" : "idle";
        if (skeletonGraphic != null) skeletonGraphic.SetAnimation(clip, true);
        if (skeletonAnimation != null) skeletonAnimation.Play(clip, true);
        isRun = !isRun;
    });
}
