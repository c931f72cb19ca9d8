namespace CSGames;

/// <summary>The ways of drawing that games share, by name. They are listed on one template, which is read and never shown.</summary>
public sealed class AssetArray : Component
{
    const string tag = "AssetArray", Template = "Common/Prefabs/AssetArray";

    static AssetArray _Instance;

    static AssetArray() => FrameLoop.Beginning += () => _Instance = null;

    /// <summary>Names of drawing programs.</summary>
    [TemplateField] string[] shaders = [];
    [NotCopied] Dictionary<string, Material> _shaderDic;

    // The template goes with its bundle.
    static AssetArray Instance =>
        _Instance != null ? _Instance : _Instance = LittleGameAssetsTools.Load<SceneObject>(Template).Get<AssetArray>();

    Dictionary<string, Material> Table =>
        _shaderDic ??= shaders.Distinct().Select(Read).ToDictionary(entry => entry.Name, entry => entry.Shader);

    static (string Name, Material Shader) Read(string name, int index)
    {
        Material shader = new(name);
        CLog.i(tag, $"AssetArray..加载.Shader.{index}........name={name}........{shader}.");
        return (name, shader);
    }

    /// <summary>Shared by all who ask: copy it before changing its values. Null for a name that is not listed.</summary>
    public static Material GetShader(string name)
    {
        CLog.i(tag, $"AssetArray..加载.Shader.........{name}.....");
        if (Instance.Table.TryGetValue(name, out Material shader)) return shader;
        CLog.E(tag, $"AssetArray..加载.Shader......Shader不存在...{name}.....");
        return null;
    }

    public static Material[] GetShaderArr() => [.. Instance.Table.Values];
}
