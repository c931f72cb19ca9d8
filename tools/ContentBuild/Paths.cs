namespace ContentBuild;

public static class Paths
{
    /// <summary>The folder of the source tree that this tool was built in.</summary>
    public static string FindRoot()
    {
        for (var folder = new DirectoryInfo(AppContext.BaseDirectory); folder != null; folder = folder.Parent)
            if (File.Exists(Path.Combine(folder.FullName, "classroom.slnx"))) return folder.FullName;
        throw new BuildException("the source tree was not found; name it with --root");
    }
}
