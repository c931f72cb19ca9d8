using System.Diagnostics;
using AppScripts;
using Xunit;

namespace Developer;

public sealed class NativeCallTests
{
    [Fact]
    public void A_library_beside_the_program_gets_the_bytes_and_fills_the_answer()
    {
        if (!OperatingSystem.IsLinux()) return;
        string library = Path.Combine(AppContext.BaseDirectory, "ImageChangeDll.dll");
        using (Process compiler = Process.Start(new ProcessStartInfo("gcc", ["-shared", "-fPIC", "-xc", "-o", library, "-"]) { RedirectStandardInput = true }))
        {
            compiler.StandardInput.Write("int MainDll(char *in, int *length, char *out) { out[415810] = in[1] + *length; return 0; }");
            compiler.StandardInput.Close();
            compiler.WaitForExit();
        }
        Assert.Equal(7, CCpp.S_callCpp3([1, 7])[^1]);
        File.Delete(library);
        Assert.Throws<DllNotFoundException>(() => CCpp.S_callCpp([]));
    }
}
