// The public names of templates and bundles. Each type moves to a file of its own when its body is written.
namespace StageEngine;

/// <summary>Builds inactive prototypes from template text. Errors name file, line and node.</summary>
public static class TemplateLoader
{
    /// <summary>Several roots in a scene, one in a template. Assets are asked for by the path written in the text.</summary>
    public static IReadOnlyList<SceneObject> Load(string xml, string fileName, IAssetSource assets) => throw new NotImplementedException();
    /// <summary>Components may be named in templates by their short type name, from these assemblies.</summary>
    public static void AddTypes(System.Reflection.Assembly assembly) => throw new NotImplementedException();
    public static Type FindType(string name) => throw new NotImplementedException();
}

public interface IAssetSource { EngineObject Get(string path, Type type); }

/// <summary>One packed file of assets. Names are matched without regard to case.</summary>
public sealed class Bundle : IAssetSource
{
    public static Bundle Open(string file) => throw new NotImplementedException();
    public string Name => throw new NotImplementedException();
    public IReadOnlyList<string> AssetNames => throw new NotImplementedException();
    public bool Has(string name) => throw new NotImplementedException();
    /// <summary>A template comes as a prototype shared by all; text and bytes as <see cref="TextAsset"/>.</summary>
    public EngineObject Get(string name, Type type = null) => throw new NotImplementedException();
    /// <summary>The root objects of a scene, as prototypes; null when it has no such scene.</summary>
    public IReadOnlyList<SceneObject> GetScene(string name) => throw new NotImplementedException();
    public void Unload(bool withAssets) => throw new NotImplementedException();
}

public sealed class TextAsset : EngineObject
{
    public TextAsset(string name, byte[] bytes) { Name = name; Bytes = bytes; }
    public byte[] Bytes { get; }
    public string Text => System.Text.Encoding.UTF8.GetString(Bytes);
}
