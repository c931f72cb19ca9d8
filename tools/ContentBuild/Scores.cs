namespace ContentBuild;

/// <summary>Score text to the packed form that the music engine reads.</summary>
static class Scores
{
    public static byte[] Compile(string file) => throw new BuildException($"{file}: scores cannot be built yet");
}
