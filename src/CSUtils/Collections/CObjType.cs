namespace CSUtils;

/// <summary>The codes of the kinds of objects.</summary>
public static class TObjType
{
    public const byte e001_Tool = 1;
    public const byte e004_Item = 4;
    public const byte e010_Role = 10;
    public const byte e011_Terrain = 11;
    public const byte e012_Building = 12;
    public const byte e013_Plant = 13;
    public const byte e014_Prop = 14;
    public const byte e015_Effect = 15;
    public const byte e016_UIEffect = 16;
    public const byte e017_Music = 17;
    public const byte e019_SkillEffect = 19;
    public const byte e025_SceneModel = 25;
    public const byte e027_Scene = 27;
    public const byte e031_PartModel = 31;
}

/// <summary>What the kinds of objects are called.</summary>
public static class CObjType
{
    public static readonly Dictionary<int, string> dic = new()
    {
        [TObjType.e001_Tool] = "工具",
        [TObjType.e004_Item] = "道具",
        [TObjType.e010_Role] = "角色",
        [TObjType.e011_Terrain] = "地形",
        [TObjType.e012_Building] = "建筑",
        [TObjType.e013_Plant] = "植物",
        [TObjType.e014_Prop] = "道具",
        [TObjType.e015_Effect] = "特效",
        [TObjType.e016_UIEffect] = "UI特效",
        [TObjType.e017_Music] = "音乐",
        [TObjType.e019_SkillEffect] = "技能特效",
        [TObjType.e025_SceneModel] = "场景模型",
        [TObjType.e027_Scene] = "模型",
        [TObjType.e031_PartModel] = "组件模式",
    };
}

public enum EBuildingType { e121_经济设施 = 121, e122_防御设施, e123_陷阱设施, e124_进攻设施, e125_支持设施, e126_装饰设施 }

public static class CBuildingType
{
    public static readonly Dictionary<EBuildingType, string> dic = Enum.GetValues<EBuildingType>()
        .ToDictionary(type => type, type => $"{type}".Split('_')[1]);
}

/// <summary>The ids of the currencies.</summary>
public static class EObj
{
    public static readonly CInt4 c_钻石 = CInt4.Get(1, 4, 1, 1), c_金币 = CInt4.Get(1, 4, 1, 2), c_水晶 = CInt4.Get(1, 4, 1, 3);
}
