/*
 * Looks up native functions by name at each call and calls them through unmanaged function
 * pointers. The three S_ methods prepare managed buffers, pin them and pass their addresses on.
 */
using System.Runtime.InteropServices;

namespace AppScripts;

/// <summary>Calls into two native test libraries, which a developer puts beside the program. No other folder is searched.</summary>
public static unsafe class CCpp
{
    const int OutputSize = 415811;

    /// <summary>
    /// The full path keeps the search to the program's folder. A missing library or export throws
    /// here, before any native code runs.
    /// </summary>
    static nint Entry(string library, string name) =>
        NativeLibrary.GetExport(NativeLibrary.Load(Path.Combine(AppContext.BaseDirectory, library)), name);

    public static void sent(byte* message, int length) =>
        ((delegate* unmanaged<byte*, int, void>)Entry("test.dll", "sent"))(message, length);

    public static void sent(long socket, byte* message, int length) =>
        ((delegate* unmanaged<long, byte*, int, void>)Entry("test.dll", "sent"))(socket, message, length);

    public static int MainDll(byte* input, int* length, byte* output) =>
        ((delegate* unmanaged<byte*, int*, byte*, int>)Entry("ImageChangeDll.dll", "MainDll"))(input, length, output);

    public static void S_callCpp(string[] args)
    {
        // Pinning keeps the collector from moving the array while native code holds its address.
        fixed (byte* zeros = new byte[1000]) sent(zeros, 1000);
    }

    /// <summary>Once as bare bytes, once ended by a zero.</summary>
    public static void S_callCpp2(string[] args)
    {
        fixed (byte* bare = "test"u8.ToArray()) sent(0, bare, 4);
        // Five bytes are pinned but 4 is passed, so the closing zero lies just past the stated
        // length.
        fixed (byte* ended = "test\0"u8.ToArray()) sent(0, ended, 4);
    }

    public static byte[] S_callCpp3(byte[] bytes)
    {
        // The native side must write no more than OutputSize bytes. The whole array is returned,
        // whatever length it reports.
        byte[] result = new byte[OutputSize];
        int length = 0;
        fixed (byte* input = bytes, output = result) MainDll(input, &length, output);
        return result;
    }
}
