namespace CSGames;

/// <summary>The recorded poses of one hand.</summary>
[ATitle4(500, 4, 8, 6, "手部动画数据")]
public sealed class GestureAnimInfo : WeProto
{
    [AField(30, "手默认开始位置")] public HandAnimFrameData defStartPos = new();
    [AField(41, "1穿指")] public FingeringAnimInfo e01_FingerPiercing = new();
    [AField(42, "2跨指")] public FingeringAnimInfo e02_Interdigital = new();
    [AField(43, "3扩指")] public FingeringAnimInfo e03_FingerExtension = new();
    [AField(44, "4缩指")] public FingeringAnimInfo e04_FingerContraction = new();
    [AField(45, "5换指")] public FingeringAnimInfo e05_FingerChange = new();
    [AField(46, "6移指")] public FingeringAnimInfo e06_FingerShift = new();
}
