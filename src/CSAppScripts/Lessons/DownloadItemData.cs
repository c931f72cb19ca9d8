using System.Text.Json.Serialization;

namespace CSAppScripts;

/// <summary>A row of a list; it knows the template that shows it.</summary>
public class DataBase
{
    [JsonIgnore] public string itemPath = "1111";
    public virtual string GetItemPath() => itemPath;
}

/// <summary>A lesson that was downloaded for use without a network.</summary>
public sealed class DownloadItemData : DataBase
{
    public int stateInt;
    public string lessonId, coursenameStr, sizeStr;
    public int type;
    public string[] ids;
    [JsonIgnore] public float progress;
    public string instrumentype, courseid;

    public DownloadItemData() => itemPath = "Prefabs/UIBuild/DownloadItem";

    public DownloadItemData(string name, int state, float progress, string size) : this()
    {
        (coursenameStr, stateInt, this.progress, sizeStr) = (name, state, progress, size);
        instrumentype = ApplicationData.Instance.instrumentTypeString;
    }

    [JsonIgnore] public float Progress { get => progress; set => progress = value; }
}
