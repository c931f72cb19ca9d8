namespace CSGames;

/// <summary>The rig of a hand: an arm and its fingers, thumb first, follow their targets every frame.</summary>
public sealed class CHand : Component
{
    public CJointIK arm = new();
    public CJointIK[] fingers = [];

    protected override void OnCreated()
    {
        Platform.Log(LogKind.Log, "CHand.初始化.........Awake()....");
        arm.Init(Transform);
        foreach (CJointIK finger in fingers) finger.Init(arm.targetGo);
    }

    protected override void OnFrame()
    {
        arm.Update();
        foreach (CJointIK finger in fingers) finger.Update();
    }
}
