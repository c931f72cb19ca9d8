/*
 * Holds what the steps of a build share, such as paths, cache, voice, art, fonts and sound font,
 * and runs these steps in order. Build compares a stamp of the sources with the one kept from the
 * last build and stops early when they agree. Otherwise all bundles make their assets, then their
 * templates, and then are written, followed by the loose files and the index files. Faults collect
 * in Problems through Report and Try; only a build without problems stores its stamp.
 */
using System.Collections.Concurrent;
using System.Diagnostics;
using System.Security.Cryptography;
using MeltySynth;
using StageEngine;

namespace ContentBuild;

/// <summary>One build: all bundles, loose files and index files of the packaged folder.</summary>
public sealed class Workshop
{
    readonly Dictionary<string, string> art, fonts;
    /// <summary>
    /// A concurrent queue, so steps may report from several threads.
    /// </summary>
    readonly ConcurrentQueue<string> problems = new();
    readonly Lazy<SoundFont> soundFont;

    public string Root { get; }
    public string Output { get; }
    public BuildCache Cache { get; }
    public TemplateChecker Checker { get; }
    public Voice Voice { get; }
    public List<BundleMaker> Bundles { get; }
    public IReadOnlyCollection<string> Problems => problems;
    /// <summary>What templates name and nobody has made. It stays until it is there, also when nothing else has changed.</summary>
    public string[] Missing { get; private set; } = [];

    public Workshop(string root)
    {
        Root = root;
        Output = Path.Combine(root, "out", "content");
        Cache = new(Path.Combine(root, "out", "cache"));
        Checker = new(this);
        Voice = new(Path.Combine(root, "content", "voice"));
        // The makers receive this workshop while art and fonts are still null, so their
        // constructors must not call FindArt or FindFont.
        Bundles = [.. BundlePlan.For(root).Select(p => new BundleMaker(this, p))];
        art = ByName(Path.Combine(root, "content", "art"), "*.svg");
        fonts = ByName(Path.Combine(root, "content", "main", "Font"), "*.?tf");
        // A glyph font replaces a font of the same file name.
        foreach (var (name, file) in ByName(Path.Combine(root, "content", "glyphs"), "*.otf")) fonts[name] = file;
        SoundFontFile = Path.Combine(root, "content", "packaged", "MIDI", "default.sf2");
        SoundFontStamp = File.Exists(SoundFontFile) ? new FileInfo(SoundFontFile).Length.ToString() : "none";
        // Read at the first use only; null when the file does not exist.
        soundFont = new(() => File.Exists(SoundFontFile) ? new SoundFont(SoundFontFile) : null);
    }

    static Dictionary<string, string> ByName(string folder, string pattern)
    {
        var found = new Dictionary<string, string>();
        // Subfolders are included but only the bare file name is the key, so of two equal names
        // the one listed later stays. A missing folder gives an empty dictionary.
        if (Directory.Exists(folder))
            foreach (string file in Directory.EnumerateFiles(folder, pattern, SearchOption.AllDirectories))
                found[Path.GetFileNameWithoutExtension(file)] = file;
        return found;
    }

    public SoundFont SoundFont { get { lock (soundFont) return soundFont.Value; } }
    public string SoundFontFile { get; }
    public string SoundFontStamp { get; }
    public string FindArt(string name) => art.GetValueOrDefault(name);
    public string FindFont(string name) => fonts.GetValueOrDefault(name);
    /// <summary>
    /// Relative to the root and with forward slashes, so it looks alike on every system.
    /// </summary>
    public string Short(string file) => Path.GetRelativePath(Root, file).Replace('\\', '/');

    public void Report(string problem) => problems.Enqueue(problem);

    public void Try(Action step)
    {
        // Only faults in the sources become problems, and the build goes on to find more of them.
        // Any other exception passes through and ends it.
        try { step(); }
        catch (Exception e) when (e is BuildException or TemplateException or System.Xml.XmlException or FormatException)
        {
            Report(e.Message);
        }
    }

    /// <summary>False when nothing had changed since the last build.</summary>
    public bool Build(bool always)
    {
        // Taken before the work, so a source edited during the build makes the next stamp differ.
        string stampFile = Path.Combine(Root, "out", "cache", "stamp"), stamp = Stamp();
        string[] last = File.Exists(stampFile) ? File.ReadAllLines(stampFile) : [""];
        // The first line is the stamp, the rest are the missing assets of that build.
        // BuildInfo.txt shows that the output is still there.
        if (!always && last[0] == stamp && File.Exists(Path.Combine(Output, "BuildInfo.txt")))
        {
            Missing = last[1..];
            return false;
        }

        var watch = Stopwatch.StartNew();
        // Three separate passes: templates may name assets of any bundle, so every index must be
        // filled first, and checking templates can still add placeholders and used bundles, which
        // must be known before writing.
        foreach (var bundle in Bundles) bundle.MakeAssets();
        foreach (var bundle in Bundles) bundle.MakeTemplates();
        foreach (var bundle in Bundles) bundle.Write(Output);
        new LooseFiles(this).Write();
        new IndexFiles(this).Write();
        Cache.Sweep();
        // Sorted, because the dictionary has no fixed order.
        Missing = [.. Checker.Missing.OrderBy(m => m.Key, StringComparer.Ordinal).Select(m => $"{m.Key}, first in {m.Value}")];
        // With problems no stamp is stored, so running the build again does not pass over them in
        // silence.
        if (problems.IsEmpty)
        {
            Directory.CreateDirectory(Path.GetDirectoryName(stampFile));
            File.WriteAllLines(stampFile, [stamp, .. Missing]);
        }
        Console.WriteLine(
            $"{Bundles.Count} bundles with {Bundles.Sum(b => b.Index.Entries.Count)} assets in {watch.Elapsed.TotalSeconds:F1} s");
        return true;
    }

    /// <summary>Changes with every source and with the tool itself.</summary>
    string Stamp()
    {
        using var hash = IncrementalHash.CreateHash(HashAlgorithmName.SHA1);
        // Path, length and time stand for the content, which is not read; touching a file is
        // enough for a new build.
        void Add(FileInfo file) =>
            hash.AppendData(System.Text.Encoding.UTF8.GetBytes($"{file.FullName}|{file.Length}|{file.LastWriteTimeUtc.Ticks}\n"));
        // Sorted by path, since the order of enumeration is not guaranteed and would change the
        // hash. What lies in obj and bin is made by compiling and does not count as a source.
        foreach (string folder in (string[])["content", "src/CSGames/Games"])
            foreach (var file in new DirectoryInfo(Path.Combine(Root, folder)).EnumerateFiles("*", SearchOption.AllDirectories)
                .OrderBy(f => f.FullName, StringComparer.Ordinal))
                if (!file.FullName.Contains($"{Path.DirectorySeparatorChar}obj{Path.DirectorySeparatorChar}")
                    && !file.FullName.Contains($"{Path.DirectorySeparatorChar}bin{Path.DirectorySeparatorChar}"))
                    Add(file);
        // By content, not by place: the tests carry a copy of the tool.
        foreach (Type type in (Type[])[typeof(Workshop), typeof(Component), typeof(Svg.Skia.SKSvg)])
            hash.AppendData(type.Module.ModuleVersionId.ToByteArray());
        return Convert.ToHexString(hash.GetHashAndReset());
    }
}
