/*
 * Stands for one bundle file: finds or creates its record by lower-cased name, opens the file on
 * demand and lists the assets registered in it. LoadAssetBundle goes through the inherited Open,
 * which is given the table of packages, and OpenFile is the override that reads from disk. The
 * three kinds of read failure caught there give null instead of an exception.
 */
using CSUtils;
using StageEngine;

namespace StgUtils;

/// <summary>One bundle file of the main assets, and what its index says about it.</summary>
public sealed class ABPackage : BundleFile<ABPackage>
{
    public string assetsDir;
    public readonly string assetBundlRootPath;
    public readonly List<ABObj> abList = [];
    bool isToldMissing;

    ABPackage(string folder, string name) : base(name) => assetBundlRootPath = folder;

    protected override string Tag => "AssetBundleUtils.ABPackage";

    public static ABPackage Get(string abFileName, AssetBundleData data) =>
        data.m_abFileName_abPackageDic.GetValueOrDefault(abFileName.ToLowerInvariant());

    public static ABPackage Set(string assetBundlRootPath, string abFileName, string assetsDir, AssetBundleData data)
    {
        // A package listed twice keeps its one record and its assets; only assetsDir takes the
        // newer value.
        ABPackage package = Get(abFileName, data) ?? New(assetBundlRootPath, abFileName, data);
        package.assetsDir = assetsDir;
        return package;
    }

    static ABPackage New(string folder, string name, AssetBundleData data)
    {
        var made = new ABPackage(folder, name);
        if (AssetBundleData.isShowLog) CLog.i(made.Tag, "注册.AB包...." + folder + "/" + name);
        return data.m_abFileName_abPackageDic[made.abFileName] = made;
    }

    /// <summary>Null when the file is missing; it is looked for again at the next call.</summary>
    public Bundle LoadAssetBundle(AssetBundleData data, string callers) => Open(data.m_abFileName_abPackageDic, callers);

    protected override Bundle OpenFile()
    {
        string path = assetBundlRootPath + "/" + abFileName;
        try
        {
            if (File.Exists(path)) return Bundle.Open(path);
            CLog.Ex(Tag, path + "....ab包.文件不存在");
        }
        catch (Exception e) when (e is IOException or InvalidDataException or UnauthorizedAccessException)
        {
            CLog.Ex(Tag, path + "....ab包.无法读取", e);
        }

        // Each failure is logged, yet the tip shows once per package, since repeated calls can
        // come back here.
        if (!isToldMissing) CTips.TipsView("ab包错误", abFileName + "..资源文件不存在");
        isToldMissing = true;
        return null;
    }

    public void UnLoadAssetBundle()
    {
        Close();
        // The kept sub-objects came from the closed bundle; clearing them makes the next load fill
        // the tables again, while abList and the ids stay registered.
        foreach (ABObj obj in abList) obj.type_subName_subObjDic.Clear();
    }
}
