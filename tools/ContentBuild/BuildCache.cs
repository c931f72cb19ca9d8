using System.Collections.Concurrent;
using System.Security.Cryptography;
using System.Text;

namespace ContentBuild;

/// <summary>Results of slow steps, kept by the digest of everything that went into them.</summary>
public sealed class BuildCache(string folder)
{
    readonly ConcurrentDictionary<string, byte> used = new();

    public byte[] Get(string step, ReadOnlySpan<byte> input, Func<byte[]> make)
    {
        using var hash = IncrementalHash.CreateHash(HashAlgorithmName.SHA1);
        hash.AppendData(Encoding.UTF8.GetBytes(step));
        hash.AppendData(input);
        string name = Convert.ToHexStringLower(hash.GetHashAndReset());
        string file = Path.Combine(folder, name[..2], name);
        used[file] = 0;
        if (File.Exists(file)) return File.ReadAllBytes(file);

        byte[] made = make();
        Directory.CreateDirectory(Path.GetDirectoryName(file));
        // Another step or another build may make or read the same file at this moment.
        string part = file + "." + Guid.NewGuid().ToString("N");
        File.WriteAllBytes(part, made);
        File.Move(part, file, true);
        return made;
    }

    public byte[] Get(string step, string input, Func<byte[]> make) => Get(step, Encoding.UTF8.GetBytes(input), make);

    /// <summary>Forgets what no source asks for any more.</summary>
    public void Sweep()
    {
        if (!Directory.Exists(folder)) return;
        foreach (string file in Directory.EnumerateFiles(folder, "*", SearchOption.AllDirectories))
            if (!used.ContainsKey(file) && DateTime.UtcNow - File.GetLastWriteTimeUtc(file) > TimeSpan.FromDays(14)) File.Delete(file);
    }
}
