/*
 * Writes a folder as one uncompressed pack. TraverseFolder lists the files and fixes their sizes,
 * PackFolder works out where the contents begin, WriteEntries puts down the head, and the contents
 * follow in the same order. The positions in the head are computed before any content is copied,
 * so the list, the order and the sizes must not change in between.
 */
using System.Text;
using CSUtils;

namespace StgComm;

/// <summary>One file of a pack.</summary>
public sealed record OneFileInfor(int m_id, int m_Size, string m_Path)
{
    /// <summary>Number, start, size and the length of the path stand before each path.</summary>
    public const int HeadSize = 16;

    /// <summary>
    /// Filled in only when a pack is read; while packing, WriteEntries computes the start itself.
    /// </summary>
    public int m_StartPos { get; init; }
    /// <summary>
    /// Counts bytes, not characters: "图.png" has 5 characters but 7 bytes.
    /// </summary>
    public int m_PathLength => Encoding.UTF8.GetByteCount(m_Path);
}

/// <summary>Packs a folder into one file: the number of files, an entry for each, then their contents. Lowest byte first.</summary>
public static class MyPackRes
{
    const string tag = "MyPackRes";
    internal const int Piece = 1024;

    public static List<OneFileInfor> TraverseFolder(string folderpath)
    {
        // Ending the root in one slash makes the cut below give a relative path: "/a/lib/x/y.txt"
        // under "/a/lib/" becomes "x/y.txt".
        string root = SafePath.Full(folderpath).TrimEnd('/') + "/";
        CLog.i(tag, "遍历文件夹 " + root);
        List<OneFileInfor> files = [];
        // Ordinal order doesn't depend on the system's language, so the same folder gives the same
        // numbering.
        foreach (string path in Directory.GetFiles(root, "*", SearchOption.AllDirectories).Order(StringComparer.Ordinal))
        {
            if (Path.GetExtension(path) == ".meta") continue;
            // Sizes are stored as int, so a larger file throws here and isn't cut short.
            var file = new OneFileInfor(files.Count, checked((int)new FileInfo(path).Length), SafePath.Full(path)[root.Length..]);
            CLog.i(tag, $"{file.m_id} : {file.m_Path} 文件大小: {file.m_Size}");
            files.Add(file);
        }
        return files;
    }

    /// <summary>A file that can't be read is thrown back, and there is no pack.</summary>
    public static void PackFolder(string folderpath, string upkfilepath, CodeProgress progress)
    {
        List<OneFileInfor> files = TraverseFolder(folderpath);
        // The head is the count plus all entries: a single file "a.txt" gives 4 + 16 + 5 = 25. Sum
        // throws when the total passes the range of int.
        int total = files.Sum(file => file.m_Size), head = 4 + files.Sum(file => OneFileInfor.HeadSize + file.m_PathLength);
        CLog.i(tag, "文件数量 : " + files.Count);
        CLog.i(tag, "文件总大小 : " + total);
        CFile.Replace(upkfilepath, path =>
        {
            using var pack = new BinaryWriter(File.Create(path));
            WriteEntries(pack, files, head);
            foreach (OneFileInfor file in files)
            {
                using FileStream content = File.OpenRead(Path.Combine(folderpath, file.m_Path));
                // The position less the head is the content written so far, so progress runs on
                // across files.
                long before = pack.BaseStream.Position - head;
                long copied = StreamPieces.Copy(content, pack.BaseStream, file.m_Size, Piece, done =>
                    progress?.SetProgressPercent(total, before + done));
                // A file that shrank since it was listed would shift the contents after it away
                // from their stated starts.
                if (copied < file.m_Size) throw new IOException("读取文件失败 ： " + content.Name);
            }
        });
    }

    static void WriteEntries(BinaryWriter pack, List<OneFileInfor> files, int start)
    {
        pack.Write(files.Count);
        foreach (OneFileInfor file in files)
        {
            foreach (int number in (int[])[file.m_id, start, file.m_Size, file.m_PathLength]) pack.Write(number);
            pack.Write(Encoding.UTF8.GetBytes(file.m_Path));
            // With a head of 50 and files of 3 and 10 bytes, the starts are 50 and 53.
            start = checked(start + file.m_Size);
        }
    }
}
