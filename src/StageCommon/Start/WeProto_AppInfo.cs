using CSUtils;

namespace StgComm;

[ATitle4(300, 4, 9, 1, "app信息")]
public sealed class WeProto_AppInfo(string bundleId, string englishName, string chineseName, string version) : WeProto
{
    [AField(14, "包名")] public string bundleId = bundleId;
    [AField(16, "英文名字")] public string englishName = englishName;
    [AField(18, "版本号")] public string version = version;
    [AField(20, "中文名字")] public string chineseName = chineseName;

    public WeProto_AppInfo() : this("", "", "", "") { }
}
