namespace CSUtils;

/// <summary>The arguments of a developer command.</summary>
[ATitle4(3, 8, 11, 5, "命令参数")]
public sealed class CmdPara : WeProto
{
    [AField(30, "参数")] public string[] paraArr = [];
}
