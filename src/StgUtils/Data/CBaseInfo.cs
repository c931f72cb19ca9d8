using CSUtils;
using StageEngine;

namespace StgUtils;

/// <summary>Where a user's own files lie.</summary>
public static class CBaseInfo
{
    /// <summary>A sub-folder for the players of one game.</summary>
    public static string currGameName = "";
    public static string UID, UITELPHONED;

    /// <summary>Null when the program keeps nothing on disk.</summary>
    public static string userDataDir => Platform.DataFolder == null ? null : SafePath.Full(Platform.DataFolder + "/userData");

    /// <summary>An id of this installation: made when it is new, read afterwards.</summary>
    public static string GetLocalId(EAppOpenType type)
    {
        string path = userDataDir + "/user.txt";
        if (type is EAppOpenType.e01_open or EAppOpenType.e03_coverInstall) return CFile.ReadAllText(path);
        if (type != EAppOpenType.e02_newInstall) return "";
        string id = Guid.NewGuid().ToString("N");
        CFile.WriteAllText(path, id);
        return id;
    }
}
