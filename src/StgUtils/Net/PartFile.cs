using CSUtils;

namespace StgUtils;

/// <summary>A file came whole, but is not the one that was announced.</summary>
public sealed class WrongLengthException(long length, long wanted) : IOException($"{length} bytes came in place of {wanted}")
{
    public long Length => length;
    public long Wanted => wanted;
}

/// <summary>
/// Where a transfer gathers its file until that is whole. No two have the same one, and each removes only its own. The names come
/// again, so that what a killed program left is overwritten some day.
/// </summary>
sealed class PartFile : IDisposable
{
    static readonly HashSet<string> taken = [];

    public string Path { get; }

    public PartFile(string target)
    {
        Directory.CreateDirectory(System.IO.Path.GetDirectoryName(System.IO.Path.GetFullPath(target)));
        lock (taken)
        {
            int number = 1;
            do Path = $"{target}.{number++}.tmp";
            while (!taken.Add(Path));
        }
    }

    public void Dispose()
    {
        CFile.DeleteFile(Path, null);
        lock (taken) taken.Remove(Path);
    }
}
