/*
 * Checks calls into native libraries by compiling small C sources with gcc and putting them beside
 * the program under the names it asks for. Each C function leaves a trace, in the answer or in a
 * global, that shows what reached it.
 */
using System.Diagnostics;
using System.Runtime.InteropServices;
using AppScripts;
using Xunit;

namespace Developer;

public sealed class NativeCallTests
{
    /// <summary>
    /// The source goes in through standard input, so -xc must name the language. Closing the input
    /// tells gcc that the source is complete; without it the wait would never end.
    /// </summary>
    static string Compile(string name, string source)
    {
        string library = Path.Combine(AppContext.BaseDirectory, name);
        using Process compiler = Process.Start(new ProcessStartInfo("gcc",
            ["-shared", "-fPIC", "-xc", "-o", library, "-"])
        { RedirectStandardInput = true });
        compiler.StandardInput.Write(source);
        compiler.StandardInput.Close();
        compiler.WaitForExit();
        return library;
    }

    [Fact]
    public void A_library_beside_the_program_gets_the_bytes_and_fills_the_answer()
    {
        if (!OperatingSystem.IsLinux()) return;
        string library = Compile("ImageChangeDll.dll",
            "int MainDll(char *in, int *length, char *out) { out[415810] = in[1] + *length; return 0; }");
        // The C code adds the second byte to the length it is given: 7 comes out, so that length
        // is 0 at the start.
        Assert.Equal(7, CCpp.S_callCpp3([1, 7])[^1]);
        File.Delete(library);
        Assert.Throws<DllNotFoundException>(() => CCpp.S_callCpp([]));

        library = Compile("test.dll",
            "int bytes; void sent(long socket, char *text, int length) { if (!socket && text[1] == 'e') bytes += length; }");
        CCpp.S_callCpp2([]);
        // Loading a library that is already loaded gives the same one, so this reads the very
        // counter that the call raised.
        Assert.Equal(8, Marshal.ReadInt32(NativeLibrary.GetExport(NativeLibrary.Load(library), "bytes")));
        File.Delete(library);
    }
}
