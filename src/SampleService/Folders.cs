namespace SampleService;

static class Folders
{
    /// <summary>The full path of something below a folder, or null when the name would lead out of it.</summary>
    public static string Inside(string folder, string name)
    {
        string root = Path.GetFullPath(folder) + Path.DirectorySeparatorChar;
        string path = Path.GetFullPath(Path.Combine(root, name.TrimStart('/', '\\')));
        return path.StartsWith(root, StringComparison.Ordinal) ? path : null;
    }
}
