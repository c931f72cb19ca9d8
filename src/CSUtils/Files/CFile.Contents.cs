using System.Text;

namespace CSUtils;

public static partial class CFile
{
    public static string ReadAllText(string fullPath, string callLog = "") =>
        Read("ReadAllText....", fullPath, callLog, callLog != null, File.ReadAllText);
    public static string[] ReadAllLines(string fullPath, string callLog = "") =>
        Read("ReadAllLines....", fullPath, callLog, true, File.ReadAllLines);
    public static byte[] ReadAllBytes(string fullPath, string callLog = "") =>
        Read("ReadAllBytes....", fullPath, callLog, callLog != null, File.ReadAllBytes);
    public static byte[] ReadFile(string path, string callLog = "") => ReadAllBytes(path, callLog);

    static T Read<T>(string operation, string fullPath, string callLog, bool missingIsError, Func<string, T> read) where T : class
    {
        if (!File.Exists(fullPath))
        {
            if (missingIsError) CLog.E(tag, "文件不存在...读取失败......" + fullPath);
            return null;
        }
        Log(callLog, operation, "....." + fullPath);
        return read(fullPath);
    }

    public static void WriteAllText(string fullPath, string data, string callLog = "") => WriteAllText(fullPath, data, null, callLog);

    public static void WriteAllText(string fullPath, string data, Encoding encoding, string callLog = "")
    {
        if (callLog != null) Log(callLog, "WriteAllText....", "....." + fullPath + "...\n\n" + data + "\n\n");
        Replace(fullPath, path => File.WriteAllText(path, data, encoding ?? new UTF8Encoding(false)));
    }

    /// <summary>For what must outlast a power failure: some file systems would keep the new name without its content.</summary>
    public static void WriteToDisk(string fullPath, string data) =>
        Replace(fullPath, path =>
        {
            using FileStream file = File.Create(path);
            file.Write(Encoding.UTF8.GetBytes(data));
            file.Flush(flushToDisk: true);
        });

    public static void WriteAllByte(string fullPath, byte[] byteArr)
    {
        Log("", "WriteAllByte....", fullPath);
        Replace(fullPath, path => File.WriteAllBytes(path, byteArr));
    }

    /// <summary>The blocks one after another in one file.</summary>
    public static void WriteAllBytes(string fullPath, IEnumerable<byte[]> byteArrArr)
    {
        Log("", "WriteAllBytes....", fullPath);
        Replace(fullPath, path =>
        {
            using FileStream file = File.Create(path);
            foreach (byte[] block in byteArrArr) file.Write(block);
        });
    }

    public static bool SaveFile(byte[] data, string path)
    {
        Replace(path, target => File.WriteAllBytes(target, data));
        return true;
    }

    public static void TxtWriter(IEnumerable<string> contentList, string path) =>
        Replace(path, target => File.WriteAllLines(target, contentList));

    /// <summary>Writes beside the target and puts it in place in one step, so that a stop half-way leaves the old file.</summary>
    public static void Replace(string fullPath, Action<string> write)
    {
        MakeParent(fullPath);
        string beside = $"{fullPath}.{Environment.CurrentManagedThreadId}~";
        try
        {
            write(beside);
            HeldFile.Move(beside, fullPath);
        }
        catch
        {
            DeleteFile(beside, null);
            throw;
        }
    }

    /// <summary>For a file that was made beside its place. Throws when it can't get there.</summary>
    public static void PutInPlace(string beside, string fullPath)
    {
        Flush(beside);
        HeldFile.Move(beside, fullPath);
    }

    public static void Flush(string path) => HeldFile.Flush(path);

    /// <summary>A download that a crash or a full disk left empty counts as missing.</summary>
    public static bool HasContent(string fullPath) => File.Exists(fullPath) && new FileInfo(fullPath).Length > 0;

    internal static void MakeParent(string path) => Directory.CreateDirectory(Path.GetDirectoryName(Path.GetFullPath(path)));
}
