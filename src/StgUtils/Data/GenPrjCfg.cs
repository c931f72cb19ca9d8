using CSUtils;

namespace StgUtils;

/// <summary>The settings of the tool that makes a reference project from a folder of sources.</summary>
[ATitle4(4, 8, 2, 2, "源代码生成引用项目")]
public sealed class GenPrjCfg : WeProto
{
    [AField(50, "源代码目录")] public string sourceDir = "${App_dataPath}/../../Stg_Packages/Assets/StageCommon/Scripts/Utils/CSUtils";
    [AField(52, "目标引用项目路径")] public string prjTargetDir = "${App_dataPath}/../../CS_Server/CSTools/CSUtils";
    [AField(55, "项目名称")] public string prjName = "CSUtils";
    [AField(64, "不能引用的Dll")] public string[] noRefDllArr = ["KeraLua.dll", "CGames.dll"];
    [AField(70, "不能拷贝的代码")] public string[] noCopyCodeArr = ["/Editor/", "/.", "~/"];

    public override void DeSerializationData()
    {
        (sourceDir, prjTargetDir) = (Resolved(sourceDir), Resolved(prjTargetDir));
        noRefDllArr = [.. noRefDllArr.Union(["iOS.DLL", "OSX.DLL"]).Select(name => name.ToLowerInvariant())];
        noCopyCodeArr = Array.ConvertAll(noCopyCodeArr, name => name.ToLowerInvariant());
    }

    static string Resolved(string path) => path == "" ? path : SafePath.Full(path.Replace("${App_dataPath}", AppContext.BaseDirectory));
}
