using System.Text.Json.Serialization;

namespace StgComm;

/// <summary>A row of the list of downloaded lessons, as it is stored.</summary>
public sealed class CJsonFileItemData()
{
    public string itemPath = "Prefabs/UIBuild/DownloadItem";
    public int stateInt;
    public string lessonId = "", coursenameStr = "", sizeStr = "";
    public long allSize;
    public int type;
    public string[] ids = [];
    public string instrumentype = "", courseid = "";

    public CJsonFileItemData(string name, int state, float progress, string sizeStr, long allSize) : this() =>
        (coursenameStr, stateInt, Progress, this.sizeStr, this.allSize) = (name, state, progress, sizeStr, allSize);

    [JsonIgnore] public float Progress { get; set; }

    public override string ToString() => coursenameStr + "/" + sizeStr;
}

/// <summary>An array as the one member of a JSON object.</summary>
public sealed class Wrapper<T>
{
    public T[] items;
}
