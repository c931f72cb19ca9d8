using System.ComponentModel;
using System.Diagnostics;

namespace MusicEngine.Recording;

/// <summary>The encoder program that must be on the path.</summary>
public static class Ffmpeg
{
    /// <summary>A file's name that cannot be taken for an option or an address.</summary>
    public static string File(string path) => "file:" + Path.GetFullPath(path);

    /// <summary>Runs the program to its end. Throws with its own words when it is missing or fails.</summary>
    public static async Task Run(params string[] arguments)
    {
        var start = new ProcessStartInfo("ffmpeg")
        {
            RedirectStandardError = true,
            RedirectStandardInput = true,
            UseShellExecute = false,
            CreateNoWindow = true
        };
        foreach (string word in (string[])["-hide_banner", "-loglevel", "error", "-y", .. arguments]) start.ArgumentList.Add(word);
        Process process;
        try { process = Process.Start(start); }
        catch (Win32Exception e) { throw new IOException("The program ffmpeg is needed to encode sound and video, and was not found on the path.", e); }
        using (process)
        {
            process.StandardInput.Close();
            string complaint = await process.StandardError.ReadToEndAsync();
            await process.WaitForExitAsync();
            if (process.ExitCode != 0) throw new IOException($"ffmpeg could not do its work: {complaint.Trim()}");
        }
    }
}
