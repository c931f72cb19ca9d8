using CSGames;
using StageEngine;

namespace AppScripts;

/// <summary>One chain of joints follows its target.</summary>
public sealed class Joint_test : Component
{
    public CJointIK finger = new();

    protected override void OnFirstFrame() => finger.Init(finger.jointGoArr[0].Parent);
    protected override void OnFrame() => finger.Update();
}
