/*
 * Compresses a folder in two steps, through a temporary pack: MyPackRes joins the files and
 * CompressFile codes the result. DoCompress goes the other way, with DecompressFile and then
 * UPKExtra. Both run inside ByWayOf, which turns exceptions into a logged false, removes the
 * temporary pack and calls back at the end. Progress covers only the packing or unpacking step,
 * not the coding.
 */
using CSUtils;
using SharpCompress.Compressors.LZMA;

namespace StgComm;

/// <summary>A folder as one compressed file: a pack, coded with LZMA. The end callback comes only after success.</summary>
public static class Lzma7zip
{
    const string tag = "Lzma7zip";
    /// <summary>
    /// An LZMA header has one byte for the coding parameters and four for the dictionary size.
    /// </summary>
    const int PropertyBytes = 5;

    public static bool Compress(string sourceDir, string targetFile, CodeProgress.ProgressDelegate onProgress, Action onEndCallback)
    {
        if (!Directory.Exists(sourceDir))
        {
            CLog.E(tag, "无法压缩...目录不存在..........." + sourceDir);
            return false;
        }
        return ByWayOf(targetFile + ".upk", "压缩", onEndCallback, pack =>
        {
            MyPackRes.PackFolder(sourceDir, pack, new(onProgress));
            CompressFile(pack, targetFile);
        });
    }

    /// <summary>Unpacks. The folder is replaced only once all its new files are there.</summary>
    public static bool DoCompress(string sourceFile, string targetDir, CodeProgress.ProgressDelegate onProgress, Action onEndCallback)
    {
        if (!File.Exists(sourceFile))
        {
            CLog.E(tag, "无法解压...文件不存在..........." + sourceFile);
            return false;
        }
        // The trailing slash must go, or the temporary folder would lie inside the target: "a/b/"
        // has to give "a/b.<id>", a neighbour. The fresh id keeps two runs from sharing a folder.
        string target = SafePath.Full(targetDir).TrimEnd('/'), beside = $"{target}.{Guid.NewGuid():N}";
        return ByWayOf(sourceFile + ".upk2", "解压", onEndCallback, pack =>
        {
            try
            {
                DecompressFile(sourceFile, pack);
                UPKExtra.ExtraUPK(pack, beside, new(onProgress));
                CFile.MoveDir(beside, target, null);
            }
            finally { CFile.DeleteDir(beside, null); }
        });
    }

    /// <summary>
    /// The finally block runs before either return, so the pack is gone when the caller gets its
    /// answer. onEndCallback stands outside the try: an exception in it reaches the caller and
    /// isn't logged as a failed job.
    /// </summary>
    static bool ByWayOf(string pack, string job, Action onEndCallback, Action<string> work)
    {
        try { work(pack); }
        catch (Exception e)
        {
            CLog.Ex(tag, job + "失败", e);
            return false;
        }
        finally
        {
            CLog.i(tag, $"{job}删除临时文件................{pack}");
            if (File.Exists(pack)) CFile.DeleteFile(pack, null);
            else CLog.E(tag, $"{job}删除临时文件.......删除失败.........{pack}");
        }
        onEndCallback?.Invoke();
        return true;
    }

    /// <summary>The coder's properties, the original size in eight bytes, then the coded stream.</summary>
    public static void CompressFile(string source, string target) => CFile.Replace(target, path =>
    {
        using FileStream plain = File.OpenRead(source);
        using var file = new BinaryWriter(File.Create(path));
        // Declared last, so it is disposed first and can write its final bytes while the file is
        // still open.
        using var coder = LzmaStream.Create(new LzmaEncoderProperties(), false, file.BaseStream);
        file.Write(coder.Properties);
        // With the five property bytes this makes a head of 13 bytes, which DecompressFile reads
        // back in the same order.
        file.Write(plain.Length);
        plain.CopyTo(coder);
    });

    public static void DecompressFile(string source, string target) => CFile.Replace(target, path =>
    {
        using var file = new BinaryReader(File.OpenRead(source));
        byte[] properties = file.ReadBytes(PropertyBytes);
        long size = file.ReadInt64();
        // The coded length isn't stored, hence -1; the original size tells the decoder where to
        // stop.
        using var coder = LzmaStream.Create(properties, file.BaseStream, -1, size);
        using FileStream plain = File.Create(path);
        coder.CopyTo(plain);
        // The copy can end without an exception when the source is cut short, so the length is
        // checked too.
        if (plain.Length < size) throw new InvalidDataException($"'{source}' ends too early");
    });
}
