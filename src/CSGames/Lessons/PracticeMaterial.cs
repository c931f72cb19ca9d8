using CSNotation;

namespace CSGames;

/// <summary>
/// Views make do with an empty page or a stand-in score when their material is lacking.
/// A lesson must not take that for its practice.
/// </summary>
static class PracticeMaterial
{
    public static bool IsPlayable(BITResource resource) => resource.data switch
    {
        StaveData or VideoStaveData => HasScore(ScoreMedia.Of(resource).Score),
        ChordGroupData group => group.chordInforArr is { Length: > 0 },
        SampleData quiz when resource.type == ResourceType.ResourceType_Quiz => Lists(quiz, "questions") || Lists(quiz, "question"),
        SampleData row when resource.type == ResourceType.ResourceType_ChordNew => Lists(row, "chords"),
        _ => true,
    };

    static bool Lists(SampleData data, string key) => JsonReading.Parse(data.url).At(key).Items().Any();

    static bool HasScore(string path)
    {
        string found = LessonUtil.findBgtPath(path);
        return Path.GetFileName(found) == Path.GetFileName(path) && BadMaterial.IsScore(found);
    }
}
