using System.Runtime.InteropServices;
using System.Text;

namespace StageEngine;

public enum BundleKind : byte { Template, Scene, Picture, Atlas, Sound, Font, Data }

/// <summary>A picture in its texture, measured in canvas units from the lower left.</summary>
public readonly record struct BundlePicture(string Name, Rect Place, Vector4 Border, Vector2 Pivot)
{
    public Sprite ToSprite(Texture texture) => new(texture, Place, Pivot, 100, Border) { Name = Name };
}

public sealed class BundleEntry
{
    /// <summary>"assets/…/resourcesab/Folder/Sprites/fish.png".</summary>
    public string Path;
    public BundleKind Kind;
    public long Offset;
    public int Length;
    /// <summary>Stored pixels for one of the picture's.</summary>
    public int Density = 1;
    public BundlePicture[] Pictures = [];
    /// <summary>Only while a bundle is written.</summary>
    public byte[] Data;

    public string Title => System.IO.Path.GetFileNameWithoutExtension(Path);
    /// <summary>How code asks for it: what follows the resource folder, without ending.</summary>
    public string LoadPath
    {
        get
        {
            int start = Path.IndexOf("resourcesab/", StringComparison.OrdinalIgnoreCase);
            string path = start < 0 ? Path : Path[(start + "resourcesab/".Length)..];
            return path[..path.LastIndexOf('.')];
        }
    }

    public bool Fits(Type type) => type == null || type == typeof(EngineObject) || type == typeof(object) || Kind switch
    {
        BundleKind.Template => type == typeof(SceneObject),
        BundleKind.Picture => type == typeof(Sprite) || type == typeof(Texture),
        BundleKind.Atlas => type == typeof(SpriteAtlas),
        BundleKind.Sound => type == typeof(AudioClip),
        BundleKind.Font => type == typeof(Font),
        BundleKind.Data => type == typeof(TextAsset),
        _ => false,
    };
}

/// <summary>What stands at the head of a bundle, and the search for a name in it.</summary>
public sealed class BundleIndex
{
    const uint Mark = 0x314C4E42;
    readonly Dictionary<string, BundleEntry[]> byName = new(StringComparer.OrdinalIgnoreCase);

    public List<BundleEntry> Entries { get; } = [];
    /// <summary>Other bundles, relative to this one's folder, in the order in which they are searched.</summary>
    public List<string> Needs { get; } = [];
    public IReadOnlyList<string> Names => [.. Entries.Select(e => e.Path)];
    public long DataStart { get; private set; }

    public void Add(BundleEntry entry)
    {
        Entries.Add(entry);
        string load = entry.LoadPath;
        // Few names belong to several entries, so all names of this one share its array.
        BundleEntry[] alone = [entry];
        // Asked for by full path, load path with and without the game's folder, or bare file name.
        Know(entry.Path, alone);
        Know(load, alone);
        if (load.IndexOf('/') is > 0 and var slash) Know(load[(slash + 1)..], alone);
        // Picture sets are full of everyday names such as "line"; they are asked for by path.
        if (!entry.Path.Contains("/Sets/")) Know(entry.Title, alone);
    }

    void Know(string name, BundleEntry[] alone)
    {
        ref BundleEntry[] known = ref CollectionsMarshal.GetValueRefOrAddDefault(byName, name, out bool isTaken);
        if (!isTaken) known = alone;
        else if (!known.Contains(alone[0])) known = [.. known, .. alone];
    }

    /// <summary>The first that fits the type; scenes only when asked for as such.</summary>
    public BundleEntry Find(string name, Type type, BundleKind? kind = null)
    {
        if (!byName.TryGetValue(name, out BundleEntry[] entries)) return null;
        foreach (BundleEntry entry in entries)
            if (kind is { } k ? entry.Kind == k : entry.Fits(type)) return entry;
        return null;
    }

    public void Write(string file)
    {
        using var stream = File.Create(file);
        using var to = new BinaryWriter(stream, Encoding.UTF8);
        var head = new MemoryStream();
        using (var h = new BinaryWriter(head, Encoding.UTF8, true)) WriteHead(h);
        to.Write(Mark);
        to.Write((int)head.Length);
        to.Write(head.ToArray());
        foreach (var entry in Entries) to.Write(entry.Data);
    }

    void WriteHead(BinaryWriter to)
    {
        to.Write7BitEncodedInt(Needs.Count);
        foreach (string need in Needs) to.Write(need);
        to.Write7BitEncodedInt(Entries.Count);
        long offset = 0;
        foreach (var entry in Entries)
        {
            to.Write(entry.Path);
            to.Write((byte)entry.Kind);
            to.Write(offset);
            to.Write(entry.Data.Length);
            to.Write((byte)entry.Density);
            to.Write7BitEncodedInt(entry.Pictures.Length);
            foreach (var p in entry.Pictures)
            {
                to.Write(p.Name);
                foreach (float f in (ReadOnlySpan<float>)
                [
                    p.Place.x, p.Place.y, p.Place.width, p.Place.height, p.Border.x, p.Border.y, p.Border.z, p.Border.w,
                    p.Pivot.x, p.Pivot.y
                ])
                    to.Write(f);
            }
            offset += entry.Data.Length;
        }
    }

    public static BundleIndex Read(Stream stream, string name)
    {
        using var from = new BinaryReader(stream, Encoding.UTF8, true);
        if (stream.Length < 8 || from.ReadUInt32() != Mark) throw new InvalidDataException($"{name} is not a bundle.");
        var index = new BundleIndex { DataStart = from.ReadInt32() + 8 };
        for (int n = from.Read7BitEncodedInt(); n > 0; n--) index.Needs.Add(from.ReadString());
        int count = from.Read7BitEncodedInt();
        // Most have four names.
        index.byName.EnsureCapacity(count * 4);
        for (int n = count; n > 0; n--)
        {
            var entry = new BundleEntry
            {
                Path = from.ReadString(),
                Kind = (BundleKind)from.ReadByte(),
                Offset = from.ReadInt64(),
                Length = from.ReadInt32(),
                Density = from.ReadByte()
            };
            entry.Pictures = new BundlePicture[from.Read7BitEncodedInt()];
            for (int i = 0; i < entry.Pictures.Length; i++)
            {
                string title = from.ReadString();
                float F() => from.ReadSingle();
                entry.Pictures[i] = new(title, new(F(), F(), F(), F()), new(F(), F(), F(), F()), new(F(), F()));
            }
            index.Add(entry);
        }
        return index;
    }
}
