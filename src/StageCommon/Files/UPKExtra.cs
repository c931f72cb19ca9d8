/*
 * Reads all entries of a pack and checks them, resolves the target paths, and only then writes the
 * files one after another. The layout must match what MyPackRes writes: a count, then per entry
 * four numbers and the path.
 */
using System.Text;
using CSUtils;

namespace StgComm;

/// <summary>Unpacks what <see cref="MyPackRes"/> packed.</summary>
public static class UPKExtra
{
    const string tag = "UPKExtra";

    /// <summary>A pack with an entry that lies outside it, or leads out of the folder, is thrown back before anything is written.</summary>
    public static void ExtraUPK(string upkfilepath, string outputpath, CodeProgress progress)
    {
        using var pack = new BinaryReader(File.OpenRead(upkfilepath));
        int count = pack.ReadInt32();
        CLog.i(tag, "filecount=" + count);
        // An entry takes more than one byte, so a count beyond the file's length is refused before
        // reading. The list is filled at once because each entry begins where the last one ended.
        List<OneFileInfor> files = [.. Enumerable.Range(0, Within(pack, 0, count)).Select(_ => ReadEntry(pack))];
        List<SafePath> targets = files.ConvertAll(file => SafePath.In(outputpath, file.m_Path));
        long total = files.Sum(file => (long)file.m_Size), before = 0;
        Directory.CreateDirectory(outputpath);
        foreach (var (file, target) in files.Zip(targets))
        {
            // The stated start is used, so the contents needn't follow the order of the entries.
            pack.BaseStream.Position = file.m_StartPos;
            CFile.Replace(target, path =>
            {
                using FileStream content = File.Create(path);
                StreamPieces.Copy(pack.BaseStream, content, file.m_Size, MyPackRes.Piece, done =>
                    progress?.SetProgressPercent(total, before + done));
            });
            // Raised only after the file is done, so progress is the earlier files plus the bytes
            // of this one.
            before += file.m_Size;
        }
    }

    static OneFileInfor ReadEntry(BinaryReader pack)
    {
        int id = pack.ReadInt32(), start = pack.ReadInt32(), size = pack.ReadInt32(), pathLength = pack.ReadInt32();
        string path = Encoding.UTF8.GetString(pack.ReadBytes(Within(pack, pack.BaseStream.Position, pathLength)));
        CLog.i(tag, $"id={id} startPos={start} size={size} pathLength={pathLength} path={path}");
        return new(id, Within(pack, start, size), path) { m_StartPos = start };
    }

    /// <summary>
    /// start is a long, so the sum can't wrap round. In a pack of 100 bytes, 10 from 90 on pass and
    /// 11 throw.
    /// </summary>
    static int Within(BinaryReader pack, long start, int size) => start >= 0 && size >= 0 && start + size <= pack.BaseStream.Length
        ? size
        : throw new InvalidDataException($"The pack has no {size} bytes from {start} on");
}
