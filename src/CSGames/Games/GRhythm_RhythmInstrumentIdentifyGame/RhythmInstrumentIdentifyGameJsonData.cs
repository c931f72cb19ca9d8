namespace CSGames;

/// <summary>The material of the little band.</summary>
public class RhythmInstrumentIdentifyGameJsonData
{
    public string bgmUrl = "", bgtUrl = "", videoUrl = "";
    public bool showLyric, showNote, showRestNote;
    public float baseNoteWidth = 180, lineSpaceHeight = 20, trackSpace = 150;
    public int headMeasureNum;
    /// <summary>Instruments without their boxes.</summary>
    public bool isExhibitionBox;
    bool isVirtualIstrument;
    /// <summary>
    /// First and last beats of the passages that the child must play; elsewhere every beat counts as played. Empty: all of it.
    /// </summary>
    (int First, int Last)[] followed = [];

    /// <summary>On the screen, for those without an instrument.</summary>
    public virtual bool HasDrum => isVirtualIstrument && ApplicationData.Instance.hasRealInstrument != 1;

    public void Read(JsonNode material)
    {
        bgmUrl = material.Text("bgMusic");
        bgtUrl = material.Text("bgt");
        videoUrl = material.Text("mainVideo");
        showLyric = material.Text("showLyric") == "1";
        showNote = material.Text("showNote") == "1";
        showRestNote = material.Text("showRestNote") == "1";
        isExhibitionBox = material.Int("showBox") == 1;
        int[] starts = Numbers("startNote"), ends = Numbers("endNote");
        followed = starts.Length == 0 || ends.Length == 0 || starts[0] == ends[0] ? [] : [.. starts.Zip(ends)];
        ReadSetting(material);

        int[] Numbers(string key) => [.. material.At(key).Items().Select(item => item.AsInt())];
    }

    protected virtual void ReadSetting(JsonNode material)
    {
        baseNoteWidth = Size("baseNoteWidth", 180);
        lineSpaceHeight = Size("lineSpaceHeight", 20);
        trackSpace = Size("trackSpace", 150);
        headMeasureNum = material.Int("headMeasureNum");
        isVirtualIstrument = material.Flag("isVirtualIstrument");

        float Size(string key, float usual) => (float)material.Number(key) is var size && MathF.Abs(size) < 0.1f ? usual : size;
    }

    public bool IsFollow(int beat) =>
        followed.Length == 0 || Array.Exists(followed, passage => beat >= passage.First && beat <= passage.Last);
}
