using StageEngine;

namespace StgUtils;

/// <summary>An asset of a bundle, as its path describes it.</summary>
public abstract class BundledAsset
{
    protected BundledAsset(string path)
    {
        assetsPath = path.ToLowerInvariant();
        fileName = Path.GetFileNameWithoutExtension(assetsPath);
        int dot = assetsPath.LastIndexOf('.');
        (Stem, suffix) = dot < 1 ? (assetsPath, "") : (assetsPath[..dot], assetsPath[(dot + 1)..]);
        assetType = AssetBundleUtils.GetFileType_suffix(suffix);
    }

    public string assetsPath { get; }
    public string fileName { get; }
    public string suffix { get; }
    /// <summary>Null for a suffix without a kind.</summary>
    public Type assetType { get; }
    public bool isScene => assetType == typeof(Scene);
    /// <summary>What follows a resource folder in its path, with and without the suffix.</summary>
    public List<string> localPathList { get; } = [];

    internal string Stem { get; }

    public override string ToString() => assetsPath;
}
