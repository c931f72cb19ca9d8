namespace CSGames;

/// <summary>The material of the little band.</summary>
public sealed class RhythmInstrumentIdentifyGameJsonData
{
    public string bgmUrl = "", bgtUrl = "", videoUrl = "";
    public bool showLyric, showNote, showRestNote;
    public float baseNoteWidth = 180, lineSpaceHeight = 20, trackSpace = 150;
    public int headMeasureNum;
    /// <summary>The child may tap a drum on the screen.</summary>
    public bool isVirtualIstrument;
    /// <summary>Instruments without their boxes.</summary>
    public bool hidesBoxes;
    /// <summary>First and last beats of the passages that the child must play; elsewhere every beat counts as played. Empty: all of it.</summary>
    public (int First, int Last)[] followed = [];

    public static RhythmInstrumentIdentifyGameJsonData Read(JsonNode material)
    {
        int[] starts = Numbers("startNote"), ends = Numbers("endNote");
        return new()
        {
            bgmUrl = material.Text("bgMusic"),
            bgtUrl = material.Text("bgt"),
            videoUrl = material.Text("mainVideo"),
            showLyric = material.Text("showLyric") == "1",
            showNote = material.Text("showNote") == "1",
            showRestNote = material.Text("showRestNote") == "1",
            baseNoteWidth = Size("baseNoteWidth", 180),
            lineSpaceHeight = Size("lineSpaceHeight", 20),
            trackSpace = Size("trackSpace", 150),
            headMeasureNum = material.Int("headMeasureNum"),
            isVirtualIstrument = material.Flag("isVirtualIstrument"),
            hidesBoxes = material.Int("showBox") == 1,
            followed = starts.Length == 0 || ends.Length == 0 || starts[0] == ends[0] ? [] : [.. starts.Zip(ends)],
        };

        int[] Numbers(string key) => [.. material.At(key).Items().Select(item => item.AsInt())];
        float Size(string key, float usual) => (float)material.Number(key) is var size && MathF.Abs(size) < 0.1f ? usual : size;
    }

    public bool IsFollowed(int beat) => followed.Length == 0 || Array.Exists(followed, passage => beat >= passage.First && beat <= passage.Last);
}
