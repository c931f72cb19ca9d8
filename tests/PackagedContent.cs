using System.Runtime.CompilerServices;
using StageEngine;

/// <summary>Tests read fonts and pictures as the program does: from the built content, or from its sources before the first build.</summary>
static class PackagedContent
{
    [ModuleInitializer]
    internal static void Install()
    {
        Find();
        FrameLoop.Beginning += Find;
    }

    static void Find()
    {
        string root = AppContext.BaseDirectory;
        while (root != null && !File.Exists(Path.Combine(root, "classroom.slnx"))) root = Path.GetDirectoryName(root);
        string built = Path.Combine(root, "out", "content");
        Platform.PackagedFolder = Directory.Exists(Path.Combine(built, "Font")) ? built : Path.Combine(root, "content", "main");
    }
}
