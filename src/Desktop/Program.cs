/*
 * Leads from the arguments to an exit code: 2 for a command line that can't be read, 0 after the
 * help, 1 when the app fails with one of the exceptions caught below, else whatever the command or
 * the app returns.
 */
using System.Runtime.InteropServices;
using Desktop;

// Who typed the program's name reads its words there; on Windows they would go nowhere.
const int Caller = -1;
// Comes before the first output. The result is ignored, so the program goes on without a console
// too.
if (OperatingSystem.IsWindows()) AttachConsole(Caller);
[DllImport("kernel32")] static extern bool AttachConsole(int process);

const string Incomplete = "音乐教室的文件不完整，请把整个文件夹重新复制一次。\n"
    + "Some of the program's files are missing. Please copy its whole folder again.";

Options options;
try { options = Options.Read(args); }
catch (FormatException e)
{
    Console.Error.WriteLine(e.Message);
    return 2;
}
// Stands outside the try below, which therefore doesn't catch a command's exceptions.
if (options.Command != null) return CommandLineTool.Run(options.Command);
if (options.WantsHelp)
{
    Console.WriteLine(Options.Help);
    // Missing content costs only the list of scenes.
    try { Console.WriteLine(Launch.SceneList()); }
    catch (FileNotFoundException e) { Console.WriteLine(e.Message); }
    return 0;
}
try
{
    using DesktopApp app = new(options);
    return app.Run();
}
catch (Exception e) when (e is FormatException or IOException or UnauthorizedAccessException or InvalidOperationException
    or TypeInitializationException or DllNotFoundException)
{
    // A TypeInitializationException only names the type; the innermost exception tells the reason.
    string cause = (e is TypeInitializationException ? e.GetBaseException() : e).Message;
    Console.Error.WriteLine(cause);
    // Who started it by its icon sees no console.
    if (float.IsInfinity(options.Seconds))
        GlWindow.Tell(e is FileNotFoundException or DirectoryNotFoundException or TypeInitializationException or DllNotFoundException
            ? Incomplete : cause);
    return 1;
}
