namespace CSGames;

/// <summary>Where the files lie that a composing material or a saved work names.</summary>
static class CreativeFiles
{
    /// <summary>An address has its copy with the lesson; any other name must stay inside the packaged folder. Else empty.</summary>
    public static string Find(string name, string packagedFolder = "mp3")
    {
        if (string.IsNullOrEmpty(name)) return "";
        if (WebCall.IsWebAddress(name)) return LessonUtil.URLtoLessonPath(name, false);
        return SafePath.TryIn(Platform.PackagedFolder + "/" + packagedFolder, name, out SafePath path) ? path : "";
    }

    /// <summary>What is spoken may also be fetched while it is asked for.</summary>
    public static string Spoken(string name) => WebCall.IsWebAddress(name) ? LessonUtil.SourceOf(name) : Find(name);
}
