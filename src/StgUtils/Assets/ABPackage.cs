using CSUtils;
using StageEngine;

namespace StgUtils;

/// <summary>One bundle file. It is opened when something in it is first needed, after those it depends on.</summary>
public sealed class ABPackage
{
    const string tag = "AssetBundleUtils.ABPackage";

    public string abFileName;
    public string assetsDir;
    public string assetBundlRootPath;
    public Bundle assetBundleObj;
    public readonly List<ABObj> abList = [];
    public readonly List<string> relyArr = [];
    public bool isStartLoadAssetBundle;
    bool isToldMissing;

    public static ABPackage Get(string abFileName, AssetBundleData data) => data.m_abFileName_abPackageDic.GetValueOrDefault(abFileName.ToLowerInvariant());

    public static ABPackage Set(string assetBundlRootPath, string abFileName, string assetsDir, AssetBundleData data)
    {
        ABPackage package = Get(abFileName, data) ?? new ABPackage();
        package.assetsDir = assetsDir;
        if (package.abFileName != null) return package;

        package.assetBundlRootPath = assetBundlRootPath;
        package.abFileName = abFileName.ToLowerInvariant();
        if (AssetBundleData.isShowLog) CLog.i(tag, "注册.AB包...." + assetBundlRootPath + "/" + abFileName);
        return data.m_abFileName_abPackageDic[package.abFileName] = package;
    }

    public void AddRely(string name)
    {
        if (!relyArr.Contains(name)) relyArr.Add(name);
    }

    /// <summary>Null when the file is missing; it is looked for again at the next call.</summary>
    public Bundle LoadAssetBundle(AssetBundleData data, string callers)
    {
        if (assetBundleObj != null) return assetBundleObj;
        callers += "-->" + abFileName;
        if (isStartLoadAssetBundle)
        {
            CLog.i(tag, "依赖文件..循环.........................." + callers);
            return null;
        }
        isStartLoadAssetBundle = true;
        try
        {
            foreach (string name in relyArr) LoadRely(name, data, callers);
            return assetBundleObj = Open();
        }
        finally { isStartLoadAssetBundle = false; }
    }

    static void LoadRely(string name, AssetBundleData data, string callers)
    {
        if (Get(name, data) is ABPackage other) other.LoadAssetBundle(data, callers);
        else
        {
            CLog.E(tag, "当前依赖的ab文件在整个ab列表中 都不存在................name==" + name);
            foreach (var (place, known) in data.m_abFileName_abPackageDic.Keys.Index()) CLog.i(tag, $"ab列表...{place}.............{known}");
        }
    }

    Bundle Open()
    {
        string path = assetBundlRootPath + "/" + abFileName;
        try
        {
            if (File.Exists(path)) return Bundle.Open(path);
            CLog.Ex(tag, path + "....ab包.文件不存在");
        }
        catch (Exception e) when (e is IOException or InvalidDataException or UnauthorizedAccessException) { CLog.Ex(tag, path + "....ab包.无法读取", e); }

        if (!isToldMissing) CTips.TipsView("ab包错误", abFileName + "..资源文件不存在");
        isToldMissing = true;
        return null;
    }

    public void UnLoadAssetBundle()
    {
        assetBundleObj?.Unload(true);
        assetBundleObj = null;
        foreach (ABObj obj in abList) obj.type_subName_subObjDic.Clear();
    }
}
