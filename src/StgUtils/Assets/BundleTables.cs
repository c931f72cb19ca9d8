using CSUtils;

namespace StgUtils;

/// <summary>How assets of a bundle folder may be asked for.</summary>
public sealed class ABLoadCfg : AssetCfg
{
    public List<string> loadOmitPrefixArr = ["resources/", "resourcesab/"];
    public Dictionary<string, string> assetRoutingDirDic = [];
    public List<string> hoxfix_dllNameArr = [];
    public override string fileName => "/ABLoadCfg.txt";

    public override AssetCfg LoadData(string dir)
    {
        base.LoadData(dir);
        loadOmitPrefixArr = GetStringArr("loadOmitPrefixArr", loadOmitPrefixArr, true);
        assetRoutingDirDic = GetStringDic("assetRoutingDirDic", assetRoutingDirDic, true);
        hoxfix_dllNameArr = GetStringArr("hoxfix_dllNameArr", hoxfix_dllNameArr);
        return this;
    }
}

/// <summary>How the build tooling makes bundles.</summary>
public sealed class ABBuildCfg : AssetCfg
{
    public Dictionary<string, string> abBuildDir_midDirDic = [];
    public Dictionary<string, string> abBuildLuaDirDic = [];
    public Dictionary<string, string> abBuildIMergeDirDic = [];
    public Dictionary<string, string> luaTmpPath_nullDic = [];
    public Dictionary<string, string> hoxfix_assetPath_hoxfixMoveDirDic = [];
    public List<string> abBuildIgnoreDirArr = [],
        abBuildIgnoreFileArr = [],
        abBuildAssetSuffixArr = [],
        fileCopyDirArr = [],
        fileCopyZipDirArr = [];
    public List<string> hoxfix_dllforceAddPathArr = [],
        hoxfix_delegateIgnoreNameArr = [],
        hoxfix_bindIgnoreNameArr = [],
        hoxfix_findIgnoreNameArr = [];
    public List<List<string>> audoGenCodeCmdArrArr = [];
    public string abBuildOutputDir = "";
    public override string fileName => "/ABBuildCfg.txt";

    public override AssetCfg LoadData(string dir)
    {
        base.LoadData(dir);
        abBuildDir_midDirDic = GetStringDic("abBuildDirArr", GetStringDic("abBuildDir_midDirDic", [], true), true);
        fileCopyDirArr = GetStringArr("fileCopyDirArr");
        fileCopyZipDirArr = GetStringArr("fileCopyZipDirArr");
        abBuildLuaDirDic = GetStringDic("abBuildLuaDirDic", [], true);
        abBuildIgnoreDirArr = GetStringArr("abBuildIgnoreDirArr", [], true);
        abBuildIgnoreFileArr = GetStringArr("abBuildIgnoreFileArr", [], true);
        abBuildAssetSuffixArr = GetStringArr("abBuildAssetSuffixArr", [], true);
        abBuildIMergeDirDic = GetStringDic("abBuildIMergeDirDic", [], true);
        abBuildOutputDir = GetStr("abBuildOutputDir");
        hoxfix_assetPath_hoxfixMoveDirDic = GetStringDic("hoxfix_assetPath_hoxfixMoveDirDic");
        hoxfix_dllforceAddPathArr = GetStringArr("hoxfix_dllforceAddPathArr");
        hoxfix_delegateIgnoreNameArr = GetStringArr("hoxfix_delegateIgnoreNameArr");
        hoxfix_bindIgnoreNameArr = GetStringArr("hoxfix_bindIgnoreNameArr");
        hoxfix_findIgnoreNameArr = GetStringArr("hoxfix_findIgnoreNameArr");
        audoGenCodeCmdArrArr = GetStringArrArr("audoGenCodeCmdArrArr");
        return this;
    }
}

/// <summary>Paths that the build tooling deletes.</summary>
public sealed class FileCfg : AssetCfg
{
    public List<string> delectArr = [];
    public override string fileName => "fileCfg.txt";

    public override AssetCfg LoadData(string dir)
    {
        base.LoadData(dir);
        delectArr = GetStringArr("delectArr", delectArr, true);
        return this;
    }

    public override void Execute()
    {
        foreach (string path in delectArr)
        {
            if (Directory.Exists(path)) CFile.DeleteDir(path);
            else if (File.Exists(path)) CFile.Delete(path);
        }
    }
}

/// <summary>How the build tooling makes packages.</summary>
public sealed class BuildAppCfg : AssetCfg
{
    public List<string> defSceneArr = [], buildSceneArr = [], defineSymbolArr = [], appConfig_debug = [], appConfig_release = [];
    public string jenkinsDowmloadUrl = "";
    public override string fileName => "/BuildAppCfg.txt";

    public override AssetCfg LoadData(string dir)
    {
        base.LoadData(dir);
        defSceneArr = DirExistsFix(GetStringArr("defSceneArr", GetStringArr("devSceneArr", defSceneArr)));
        buildSceneArr = DirExistsFix(GetStringArr("buildSceneArr", buildSceneArr));
        defineSymbolArr = GetStringArr("defineSymbolArr", defineSymbolArr);
        appConfig_debug = GetStringArr("appConfig_debug", appConfig_debug);
        appConfig_release = GetStringArr("appConfig_release", appConfig_release);
        jenkinsDowmloadUrl = GetStr("jenkinsDowmloadUrl", jenkinsDowmloadUrl);
        return this;
    }
}
