namespace CSGames;

/// <summary>One pose of a whole hand; the thumb is the first finger.</summary>
[ATitle4(500, 4, 8, 11, "手掌数据")]
public sealed class HandAnimFrameData : WeProto
{
    [AField(32, "手臂")] public FingerData rootData = new();
    [AField(35, "手腕数据")] public FingerData wristData = new();
    [AField(40, "手指数据列表")] public FingerData[] fingerDataArr = [new(), new(), new(), new(), new()];
}
