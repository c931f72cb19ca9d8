using System.Runtime.InteropServices;
using System.Text;
using CSUtils;
using StageEngine;

namespace StgComm;

/// <summary>Texts that only this user of this machine may read. The system's own protection on Windows, a private file elsewhere.</summary>
public static class SecretStore
{
    const string tag = "SecretStore";

    static string FileOf(string name) => SafePath.In(Platform.DataFolder + "/userData", name + ".secret");

    public static string Get(string name)
    {
        if (Platform.DataFolder == null || !File.Exists(FileOf(name))) return "";
        try { return Encoding.UTF8.GetString(Protect(File.ReadAllBytes(FileOf(name)), false)); }
        catch (Exception e) when (e is IOException or UnauthorizedAccessException)
        {
            CLog.Ee(tag, "读取出错...." + name, e);
            return "";
        }
    }

    public static void Set(string name, string value)
    {
        if (Platform.DataFolder == null) return;
        byte[] bytes = Protect(Encoding.UTF8.GetBytes(value ?? ""), true);
        CFile.Replace(FileOf(name), path =>
        {
            var options = new FileStreamOptions { Mode = FileMode.Create, Access = FileAccess.Write };
            if (!OperatingSystem.IsWindows()) options.UnixCreateMode = UnixFileMode.UserRead | UnixFileMode.UserWrite;
            using var file = new FileStream(path, options);
            file.Write(bytes);
            file.Flush(flushToDisk: true);
        });
    }

    public static void Delete(string name) => CFile.DeleteFile(FileOf(name), null);

    static byte[] Protect(byte[] bytes, bool encrypt)
    {
        if (!OperatingSystem.IsWindows() || bytes.Length == 0) return bytes;
        GCHandle pinned = GCHandle.Alloc(bytes, GCHandleType.Pinned);
        try
        {
            var input = new Blob { Length = bytes.Length, Data = pinned.AddrOfPinnedObject() };
            bool isDone = encrypt
                ? CryptProtectData(ref input, null, 0, 0, 0, 0, out Blob output)
                : CryptUnprotectData(ref input, 0, 0, 0, 0, 0, out output);
            if (!isDone) throw new IOException("The system refused to protect or open a secret: error " + Marshal.GetLastPInvokeError());
            var result = new byte[output.Length];
            Marshal.Copy(output.Data, result, 0, result.Length);
            LocalFree(output.Data);
            return result;
        }
        finally { pinned.Free(); }
    }

    struct Blob { public int Length; public nint Data; }

    [DllImport("crypt32.dll", CharSet = CharSet.Unicode, SetLastError = true)]
    static extern bool CryptProtectData(ref Blob input, string description, nint entropy, nint reserved, nint prompt, int flags,
        out Blob output);
    [DllImport("crypt32.dll", SetLastError = true)]
    static extern bool CryptUnprotectData(ref Blob input, nint description, nint entropy, nint reserved, nint prompt, int flags,
        out Blob output);
    [DllImport("kernel32.dll")]
    static extern nint LocalFree(nint memory);
}
