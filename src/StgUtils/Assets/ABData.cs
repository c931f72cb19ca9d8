/*
 * Turns up to three text files of one folder into registered packages, assets, dependencies and a
 * version string, all stored in the AssetBundleData passed in. In the first two, a header line
 * selects a package and the lines below it belong to that package until the next header. A missing
 * file is logged and the others are still read.
 */
using CSUtils;
using StageEngine;

namespace StgUtils;

/// <summary>Reads the index files of a bundle folder.</summary>
public static class ABData
{
    const string tag = "AssetBundleUtils.ABData";

    public static void LoadData(string assetBundlRootPath, AssetBundleData data)
    {
        // The file list goes first: it registers the packages that the dependency list then looks
        // up by name.
        ReadFile(assetBundlRootPath, AssetBundleUtils.ab_fileListFileName, lines => ReadABFileList(assetBundlRootPath, lines, data));
        ReadFile(assetBundlRootPath, AssetBundleUtils.ab_relyFileName, lines => ReadABRelyList(lines, data));
        ReadFile(assetBundlRootPath, AssetBundleUtils.ab_versionName, lines => ReadABVersion(lines, data));
    }

    static void ReadFile(string folder, string fileName, Action<IEnumerable<string>> read)
    {
        CLog.i(tag, "读取配置文件........................." + folder + fileName);
        // Empty lines are dropped here because two of the readers look at line[0], which would
        // throw on them.
        if (File.Exists(folder + fileName)) read(CFile.ReadAllLines(folder + fileName, null).Where(line => line != ""));
        else CLog.E(tag, "配置文件.不存在........................" + folder + fileName);
    }

    static void ReadABFileList(string folder, IEnumerable<string> lines, AssetBundleData data)
    {
        ABPackage package = null;
        foreach (string line in lines)
        {
            if (line[0] == '█')
            {
                string[] fields = line.Split('█');
                // "█a█b" splits into an empty piece, a and b, hence three; with fewer the previous
                // package stays current.
                if (fields.Length < 3) CLog.E(tag, "错误..........info=" + line + "..");
                else package = ABPackage.Set(folder, fields[1], fields[2], data);
            }
            else if (package != null) AddAsset(package, WithoutTab(line), data);
        }
        foreach (string suffix in AssetBundleUtils.o_unknownTypeDic.Keys) CLog.E(tag, "未知类型 。。。。............." + suffix);
    }

    static void AddAsset(ABPackage package, string line, AssetBundleData data)
    {
        // With "x.png▌a▌b" piece 0 is the asset's path below assetsDir and the rest are its
        // sub-object names.
        string[] pieces = line.IndexOf('▌') > 0 ? line.Split('▌') : [line];
        ABObj obj = ABObj.Get(package.assetsDir + pieces[0], data);
        obj.SetParent(package);
        if (pieces.Length > 1) obj.RegisterSubObjArr(pieces, 1, data);
    }

    static void ReadABRelyList(IEnumerable<string> lines, AssetBundleData data)
    {
        ABPackage package = null;
        foreach (string line in lines)
        {
            if (line[0] is '➜' or '█') package = data.m_abFileName_abPackageDic.GetValueOrDefault(line[1..]) ?? package;
            else package?.AddRely(WithoutTab(line));
        }
    }

    static void ReadABVersion(IEnumerable<string> lines, AssetBundleData data)
    {
        // Stays null when no trimmed line is longer than three characters.
        data.m_versionStr = lines.Select(line => line.Trim()).FirstOrDefault(line => line.Length > 3);
        Platform.Note("ab资源版本号--打包时间...." + data.m_versionStr);
    }

    static string WithoutTab(string line) => line[0] == '\t' ? line[1..] : line;
}
