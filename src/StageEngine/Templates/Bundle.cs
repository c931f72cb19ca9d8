namespace StageEngine;

/// <summary>One packed file of assets. Names are matched without regard to case.</summary>
public sealed class Bundle : IAssetSource
{
    static readonly Dictionary<string, Bundle> opened = new(StringComparer.OrdinalIgnoreCase);

    static Bundle() => FrameLoop.Beginning += opened.Clear;

    readonly string file;
    readonly BundleIndex index;
    readonly Dictionary<BundleEntry, EngineObject> loaded = [];
    List<Bundle> needed;
    int users;

    Bundle(string file)
    {
        this.file = file;
        using var stream = File.OpenRead(file);
        index = BundleIndex.Read(stream, Path.GetFileName(file));
    }

    /// <summary>The same bundle for everyone who opens this file; each has to unload it again.</summary>
    public static Bundle Open(string file)
    {
        file = Path.GetFullPath(file);
        if (!opened.TryGetValue(file, out var bundle)) opened[file] = bundle = new Bundle(file);
        bundle.users++;
        return bundle;
    }

    public string Name => Path.GetFileNameWithoutExtension(file);
    public IReadOnlyList<string> AssetNames => index.Names;
    public bool Has(string name) => index.Find(name, null) != null;

    /// <summary>
    /// By full path, load path or file name. A template comes as a prototype shared
    /// by all, text and bytes as <see cref="TextAsset"/>.
    /// </summary>
    public EngineObject Get(string name, Type type = null)
    {
        if (index.Find(name, type) is { } entry) return Load(entry, type);
        // Only the shared art answers to bare names; from other folders the path is needed.
        foreach (var bundle in Needed())
            if ((bundle.Name == "art" || name.Contains('/')) && bundle.index.Find(name, type) is { } foreign)
                return bundle.Load(foreign, type);
        return null;
    }

    /// <summary>Null when this bundle has no such scene.</summary>
    public SceneMaker GetScene(string name) =>
        index.Find(name, null, BundleKind.Scene) is { } entry ? () => Build(entry) : null;

    /// <summary>Bundles whose assets stand in our templates. One that is not on this machine is left out.</summary>
    List<Bundle> Needed()
    {
        if (needed != null) return needed;
        needed = [];
        foreach (string path in index.Needs)
        {
            string full = Path.GetFullPath(Path.Combine(Path.GetDirectoryName(file), path));
            if (File.Exists(full)) needed.Add(Open(full));
        }
        return needed;
    }

    EngineObject Load(BundleEntry entry, Type type)
    {
        if (!loaded.TryGetValue(entry, out var asset) || asset == null) loaded[entry] = asset = Make(entry);
        return type == typeof(Texture) && asset is Sprite sprite ? sprite.Texture : asset;
    }

    EngineObject Make(BundleEntry entry)
    {
        switch (entry.Kind)
        {
            case BundleKind.Template: return Build(entry)[0];
            case BundleKind.Picture: return entry.Pictures[0].ToSprite(Texture.DecodeLater(ReadBytes(entry), entry.Title, entry.Density));
            case BundleKind.Atlas:
                var page = Texture.DecodeLater(ReadBytes(entry), entry.Title, entry.Density);
                return new SpriteAtlas(entry.Title, [.. entry.Pictures.Select(p => p.ToSprite(page))]);
            case BundleKind.Sound: return SoundData.Read(ReadBytes(entry), entry.Title);
            case BundleKind.Font: return Font.Get(entry.Title);
            default: return new TextAsset(entry.Title, ReadBytes(entry));
        }
    }

    IReadOnlyList<SceneObject> Build(BundleEntry entry)
    {
        using var reader = new BinaryReader(new MemoryStream(ReadBytes(entry)));
        var problems = new List<string>();
        var made = TemplateLoader.Build(TemplateElement.Read(reader), this, problems);
        foreach (string problem in problems) Platform.Log(LogKind.Error, problem);
        return made;
    }

    byte[] ReadBytes(BundleEntry entry)
    {
        // Opened for each read: an update may replace the file while the program runs.
        using var stream = File.OpenRead(file);
        stream.Position = index.DataStart + entry.Offset;
        byte[] bytes = new byte[entry.Length];
        stream.ReadExactly(bytes);
        return bytes;
    }

    /// <summary>Closes the bundle once everyone who opened it has unloaded it.</summary>
    public void Unload(bool withAssets)
    {
        if (--users > 0) return;
        opened.Remove(file);
        if (withAssets)
            foreach (var asset in loaded.Values)
            {
                if (asset is Font) continue;
                if (asset is Sprite { Texture: { } texture }) EngineObject.DestroyNow(texture, true);
                EngineObject.DestroyNow(asset, true);
            }
        loaded.Clear();
        foreach (var bundle in needed ?? []) bundle.Unload(withAssets);
        needed = null;
    }
}
