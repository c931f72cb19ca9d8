using MusicEngine.Scores;

namespace ContentBuild;

/// <summary>Scores stay text; one that does not add up is found here and not by a child.</summary>
static class Scores
{
    public static void Check(string file, string name)
    {
        try { ScoreFile.Read(file); }
        catch (ScoreException e) { throw new BuildException($"{name}: {e.Message}"); }
    }
}
