namespace CSUtils;

/// <summary>
/// Flushes, renames and deletes files. On Windows a virus scanner opens each new one for a moment, in which nobody else can do
/// that; there it is tried again. Projects that know no other one are built with this file, too.
/// </summary>
static class HeldFile
{
    const uint AccessDenied = 0x80070005, InUse = 0x80070020, FolderNotEmpty = 0x80070091;
    const int Pause = 10, Patience = 1000;
    /// <summary>How long the picture may stand still for a file that nobody wants any more.</summary>
    const int DrawingPatience = 50;
    /// <summary>A refusal may last. Who has waited in vain then waits for no other file so long.</summary>
    const int Rest = 10_000;

    [ThreadStatic] static long movesWaitAgain, deletesWaitAgain;

    /// <summary>So that it outlasts a power failure: some file systems would keep the name without its content.</summary>
    public static void Flush(string path)
    {
        try
        {
            using FileStream file = new(path, FileMode.Open, FileAccess.Write, FileShare.ReadWrite | FileShare.Delete);
            file.Flush(flushToDisk: true);
        }
        catch (Exception e) when (e is IOException or UnauthorizedAccessException) { /* Then the system writes it in its own time. */ }
    }

    public static void Move(string from, string to) => Insist(() => File.Move(from, to, true), Patience, ref movesWaitAgain);

    public static void MoveFolder(string from, string to) => Insist(() => Directory.Move(from, to), Patience, ref movesWaitAgain);

    public static void Delete(string path) => Delete(() => File.Delete(path));

    public static void DeleteFolder(string path) => Delete(() => Directory.Delete(path, true));

    // The window is drawn by the program's first thread, the only one in the foreground.
    static void Delete(Action delete) =>
        Insist(delete, Thread.CurrentThread.IsBackground ? Patience : DrawingPatience, ref deletesWaitAgain);

    static void Insist(Action change, int patience, ref long waitsAgain)
    {
        for (long begun = Environment.TickCount64; ; Thread.Sleep(Pause))
        {
            try
            {
                change();
                return;
            }
            catch (Exception e) when (IsHeld(e) && Environment.TickCount64 >= waitsAgain)
            {
                if (Environment.TickCount64 - begun < patience) continue;
                waitsAgain = Environment.TickCount64 + Rest;
                throw;
            }
        }
    }

    static bool IsHeld(Exception e) => OperatingSystem.IsWindows() && (uint)e.HResult is AccessDenied or InUse or FolderNotEmpty;
}
