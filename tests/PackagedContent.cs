using System.Net;
using System.Runtime.CompilerServices;
using StageEngine;

/// <summary>
/// Tests read fonts and pictures as the program does: from the built content, or from its sources before the first build.
/// </summary>
static class PackagedContent
{
    [ModuleInitializer]
    internal static void Install()
    {
        // Tests talk to this machine alone, which no proxy reaches.
        HttpClient.DefaultProxy = new WebProxy();
        Find();
        FrameLoop.Beginning += Find;
    }

    public static string Root { get; } = FindRoot();

    static string FindRoot()
    {
        string root = AppContext.BaseDirectory;
        while (root != null && !File.Exists(Path.Combine(root, "classroom.slnx"))) root = Path.GetDirectoryName(root);
        return root;
    }

    static void Find()
    {
        string built = Path.Combine(Root, "out", "content");
        Platform.PackagedFolder = Directory.Exists(Path.Combine(built, "Font")) ? built : Path.Combine(Root, "content", "main");
    }
}
