using CSUtils;
using StageEngine;

namespace StgUtils;

/// <summary>One bundle file. It is opened when something in it is first needed, after those it depends on.</summary>
public abstract class BundleFile<TFile>(string name) where TFile : BundleFile<TFile>
{
    bool isStartLoadAssetBundle;

    /// <summary>In lower case.</summary>
    public string abFileName { get; } = name.ToLowerInvariant();
    /// <summary>Null while it is closed.</summary>
    public Bundle assetBundleObj { get; private set; }
    /// <summary>The names of those it depends on, each once.</summary>
    public List<string> relyArr { get; } = [];

    protected abstract string Tag { get; }
    /// <summary>Null when the file is missing; it is looked for again at the next need.</summary>
    protected abstract Bundle OpenFile();

    public override string ToString() => abFileName;

    public void AddRely(string name)
    {
        if (!relyArr.Contains(name)) relyArr.Add(name);
    }

    /// <param name="all">The bundles of its index, by name.</param>
    /// <param name="callers">Those that are being opened for it, for the log.</param>
    protected Bundle Open(Dictionary<string, TFile> all, string callers)
    {
        if (assetBundleObj != null) return assetBundleObj;
        callers += "-->" + abFileName;
        if (isStartLoadAssetBundle)
        {
            CLog.i(Tag, "依赖文件..循环.........................." + callers);
            return null;
        }
        isStartLoadAssetBundle = true;
        try
        {
            foreach (string name in relyArr)
                if (all.TryGetValue(name.ToLowerInvariant(), out TFile needed)) needed.Open(all, callers);
                else TellMissing(name, all);
            return assetBundleObj = OpenFile();
        }
        finally { isStartLoadAssetBundle = false; }
    }

    void TellMissing(string name, Dictionary<string, TFile> all)
    {
        CLog.E(Tag, "当前依赖的ab文件在整个ab列表中 都不存在................name==" + name);
        foreach (var (place, known) in all.Keys.Index()) CLog.i(Tag, $"ab列表...{place}.............{known}");
    }

    protected void Close()
    {
        assetBundleObj?.Unload(true);
        assetBundleObj = null;
    }
}
