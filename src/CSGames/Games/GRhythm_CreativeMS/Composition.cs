using System.Globalization;
using com.quorble.BGT;
using com.quorble.BGT.structs;

namespace CSGames;

/// <summary>A rhythm that the material fixes, and the notes that the child has chosen for it.</summary>
public sealed class Composition(JsonNode material)
{
    /// <summary>A row of the keyboard; <paramref name="ms"/> is how the score writes it.</summary>
    public sealed record NoteReageItem(string name, int pitch, string ms, bool locked, bool hasBlackKey);

    /// <summary>Two measures in which these beats are kept alike.</summary>
    public sealed record Pair(int A, int B, int[] Beats, string Color);

    readonly Dictionary<int, int> creativeNoteIndexDict = [];
    readonly Dictionary<int, int[]> beatRangesDict = ByBeat(material.At("beatRanges"))
        .ToDictionary(entry => entry.Beat, entry => Numbers(entry.Value));

    public NoteReageItem[] Notes { get; } =
    [
        .. material.At("noteRanges").Items()
            .Select(note => new NoteReageItem(note.Text("name"), note.Int("pitch"), note.Text("ms"),
                note.Flag("locked"), note.Flag("hasBlackKey"))),
    ];

    public Pair[] Pairs { get; } = PairsOf(material.At("abRepeat"));
    public string Score { get; private set; } = "";
    public TrackRender Track { get; private set; }
    public float TotalTime { get; private set; }
    public BeatRender[] Beats => Track.beatRenderArr;
    public int needCreativeCount => Beats.Count(beat => beat.isEmpty == 0);
    public int userCreativeCount => creativeNoteIndexDict.Count;
    public bool IsComplete => userCreativeCount == needCreativeCount;

    /// <summary>The notes chosen so far, and rests for all others.</summary>
    public string ChosenScore => MsText.WithoutLyrics(MsText.WithItems(Score, beat => NoteOf(beat) < 0 ? MsText.NoPitch : null));

    static int[] Numbers(JsonNode list) => [.. list.Items().Select(number => number.AsInt())];

    static IEnumerable<(int Beat, JsonNode Value)> ByBeat(JsonNode map) => (map as JsonObject ?? [])
        .Select(entry => (Beat: int.TryParse(entry.Key, CultureInfo.InvariantCulture, out int beat) ? beat : -1, entry.Value))
        .Where(entry => entry.Beat >= 0)
        .DistinctBy(entry => entry.Beat);

    static Pair[] PairsOf(JsonNode pairs) =>
    [
        .. pairs.At("a").Items().Select((a, i) =>
            new Pair(a.AsInt(), pairs.At("b").At(i).AsInt(-1), Numbers(pairs.At("ab").At(i)), pairs.At("color").At(i).AsText())),
    ];

    /// <summary>Takes a score with the notes chosen in it. False, and nothing changes, when it cannot be read.</summary>
    public bool Take(string score, JsonNode chosen)
    {
        if (LayOut(score) is not { } layout) return false;
        (Score, Track, TotalTime) = (score, layout.trackRenderArr[0], layout.totalTime);
        creativeNoteIndexDict.Clear();
        foreach ((int beat, JsonNode value) in ByBeat(chosen))
            if (Sounds(beat) && value.AsInt(-1) is >= 0 and int note && note < Notes.Length) creativeNoteIndexDict[beat] = note;
        return true;
    }

    static MusicScoreRender? LayOut(string score)
    {
        // An engine of its own, so that no other score is lost.
        IntPtr engine = IntPtr.Zero;
        try
        {
            MusicScoreRender layout = BGTParse.WithOwn(ref engine, () =>
            {
                BGTParse.parseStr(score);
                var request = new RenderInfor
                {
                    viewWidth = ScreenResolution.width,
                    viewHeight = ScreenResolution.height,
                    spaceHeight = 50,
                    baseNoteWidth = 100,
                    type = 1,
                };
                return BGTParse.render(request, null, null, -1, 1);
            });
            if (layout.trackRenderArr is [{ beatRenderLength: > 0 } track, ..] && track.beatRenderLength == MsText.Items(score).Count)
                return layout;
        }
        catch (IOException fault)
        {
            CLog.W(nameof(Composition), fault.Message);
        }
        finally
        {
            BGTParse.FreeOwn(ref engine);
        }
        CLog.E(nameof(Composition), "MS语法需要检查！ 节奏和音高之间`,不能有空格！ ");
        return null;
    }

    public string ToJson()
    {
        var chosen = new JsonObject();
        foreach ((int beat, int note) in creativeNoteIndexDict) chosen[beat.ToString(CultureInfo.InvariantCulture)] = note;
        return new JsonObject { ["ms"] = Score, ["dict"] = chosen }.ToJsonString();
    }

    /// <summary>-1 while the beat has none.</summary>
    public int NoteOf(int beat) => creativeNoteIndexDict.GetValueOrDefault(beat, -1);
    public bool Sounds(int beat) => beat >= 0 && beat < Beats.Length && Beats[beat].isEmpty == 0;
    public bool Allows(int beat, int note) => !Notes[note].locked && !beatRangesDict.GetValueOrDefault(beat, []).Contains(note);

    /// <summary>The nearest note from this one down that the beat may use, else its lowest; -1 when it may use none.</summary>
    public int fixNoteIndex(int beat, int note)
    {
        for (int lower = Math.Min(note, Notes.Length - 1); lower >= 0; lower--)
            if (Allows(beat, lower)) return lower;
        for (int higher = 0; higher < Notes.Length; higher++)
            if (Allows(beat, higher)) return higher;
        return -1;
    }

    /// <summary>
    /// Gives the beat this note or the nearest it may use, and its partner in a paired measure too. Returns the beats written.
    /// </summary>
    public int[] Place(int beat, int note)
    {
        if (!_dealMSData(beat, note)) return [];
        int partner = PartnerOf(beat);
        return _dealMSData(partner, NoteOf(beat)) ? [beat, partner] : [beat];
    }

    bool _dealMSData(int beat, int wish)
    {
        int note = Sounds(beat) ? fixNoteIndex(beat, wish) : -1;
        if (note < 0) return false;
        creativeNoteIndexDict[beat] = note;
        Score = MsText.WithItems(Score, index => index == beat ? Notes[note].ms : null);
        return true;
    }

    int PartnerOf(int beat)
    {
        (int measure, int place) = (Beats[beat].measureRenderIndex, Beats[beat].beatInMeasureIndex);
        int other = Array.Find(Pairs, pair => pair.B == measure && pair.Beats.Contains(place))?.A
            ?? Array.Find(Pairs, pair => pair.A == measure && pair.Beats.Contains(place))?.B
            ?? -1;
        return other >= 0 && other < Track.measureRenderLength ? Track.measureRenderArr[other].beatOffsetLength + place : -1;
    }
}
