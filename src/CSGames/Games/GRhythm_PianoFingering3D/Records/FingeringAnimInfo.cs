namespace CSGames;

/// <summary>The poses before and after one technique.</summary>
[ATitle4(500, 4, 8, 8, "手势动画数据")]
public sealed class FingeringAnimInfo : WeProto
{
    [AField(40, "手掌开始数据")] public HandAnimFrameData start = new();
    [AField(45, "手掌结束数据")] public HandAnimFrameData end = new();
}
