using System.ComponentModel;
using System.Diagnostics;

namespace MusicEngine.Recording;

/// <summary>The program that decodes and encodes films. Published folders bring it; else it must be on the path.</summary>
public static class Ffmpeg
{
    public static readonly string UsualProgram = Find("ffmpeg");

    /// <summary>A name on the path, or a full path.</summary>
    public static string Program { get; set; } = UsualProgram;

    public static bool IsInstalled
    {
        get
        {
            string[] folders = (Environment.GetEnvironmentVariable("PATH") ?? "").Split(Path.PathSeparator);
            string name = OperatingSystem.IsWindows() ? Path.ChangeExtension(Program, ".exe") : Program;
            return folders.Any(folder => System.IO.File.Exists(Path.Combine(folder, name)));
        }
    }

    /// <summary>The full path of a program that lies beside this one; else its name, for the path.</summary>
    public static string Find(string name)
    {
        string beside = Path.Combine(AppContext.BaseDirectory, OperatingSystem.IsWindows() ? name + ".exe" : name);
        if (!System.IO.File.Exists(beside)) return name;
        LetRun(beside);
        return beside;
    }

    /// <summary>A stick or a zip made on Windows takes the right to run away.</summary>
    static void LetRun(string program)
    {
        const UnixFileMode Runs = UnixFileMode.UserExecute | UnixFileMode.GroupExecute | UnixFileMode.OtherExecute;
        if (OperatingSystem.IsWindows()) return;
        try
        {
            UnixFileMode mode = System.IO.File.GetUnixFileMode(program);
            if ((mode & Runs) == 0) System.IO.File.SetUnixFileMode(program, mode | Runs);
        }
        catch (Exception e) when (e is IOException or UnauthorizedAccessException) { }
    }

    /// <summary>A file's name that cannot be taken for an option or an address.</summary>
    public static string File(string path) => "file:" + Path.GetFullPath(path);

    /// <summary>With all three streams in the caller's hands. Throws when the program is missing.</summary>
    public static Process Start(params string[] arguments)
    {
        var start = new ProcessStartInfo(Program, ["-hide_banner", "-loglevel", "error", "-y", .. arguments])
        {
            RedirectStandardInput = true,
            RedirectStandardOutput = true,
            RedirectStandardError = true,
            UseShellExecute = false,
            CreateNoWindow = true,
        };
        try { return Process.Start(start); }
        catch (Win32Exception e)
        {
            throw new IOException("The program ffmpeg is needed to encode sound and video, and could not be started.", e);
        }
    }

    /// <summary>Runs the program to its end. Throws with its own words when it is missing or fails.</summary>
    public static async Task Run(params string[] arguments)
    {
        using Process process = Start(arguments);
        process.StandardInput.Close();
        await End(process, process.StandardError.ReadToEndAsync()).ConfigureAwait(false);
    }

    /// <summary>Waits for a started program; throws with its complaint when it failed.</summary>
    public static async Task End(Process process, Task<string> complaint)
    {
        string words = await complaint.ConfigureAwait(false);
        await process.WaitForExitAsync().ConfigureAwait(false);
        if (process.ExitCode != 0) throw new IOException($"ffmpeg could not do its work: {words.Trim()}");
    }
}
