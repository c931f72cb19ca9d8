/*
 * Turns the service's JSON into the guide, rhythm, section and ranking objects of the chord
 * practice. parseGuideData reads the chords and then each level, whose rhythm goes through the
 * same measure and beat readers as ParseRhythm. Those readers are strict: Whole throws a
 * FormatException, which parseGuideData logs and answers with null, while ParseRhythm lets it
 * reach the caller.
 */
using System.Text.Json;
using System.Text.Json.Nodes;
using CSAppScripts;
using CSUtils;

namespace CSNotation;

public sealed partial class ScorePracticeData
{
    /// <summary>Null without a guide, or for one that is malformed.</summary>
    public static PracticeData parseGuideData(JsonNode data)
    {
        if (data == null) return null;
        var guide = new PracticeData { title = data.Text("title", null), collection = data.Int("collected") };
        // A guide without chords is no error: it keeps its title and favourite mark, with empty
        // levels and the default description.
        if (!data.Has("chords")) return guide;
        try
        {
            ReadChords(guide, data.At("chords") as JsonArray ?? throw new FormatException("\"chords\" is no array"));
            // The spread runs the reading here, inside the try, so a single malformed level
            // discards the whole guide.
            guide.games = [.. data.At("games").Items().Select(ReadLevel)];
        }
        catch (FormatException fault)
        {
            CLog.E(tag, $"The guide of \"{guide.title}\" can't be read: {fault.Message}");
            return null;
        }
        // Logged before the assignment, since it prints the old capo beside the new one.
        CLog.i(tag, $"capo {guide.capo} -> {data.Int("capo")}");
        (guide.capo, guide.describe) = (data.Int("capo"), data.Text("describe", null));
        (guide.tuner_arr, guide.into_condition) = (Numbers(data.At("tune_arr")), Numbers(data.At("into_condition")));
        return guide;
    }

    /// <summary>
    /// An empty array in place of null lets callers search and convert without a check.
    /// </summary>
    static int[] Numbers(JsonNode list) => JSONUtil.ConvertIntArr(list) ?? [];

    static void ReadChords(PracticeData guide, JsonArray chords)
    {
        CLog.i(tag, $"{chords.Count} chords: {chords.ToJsonString()}");
        // Chords without any finger are dropped: one with all -1, or with an empty fingerArr,
        // goes, and a single other number keeps it.
        guide.chordInforArr =
        [
            .. chords.Select(chord => new ChordNodeInfor
            {
                name = chord.Text("name", null),
                baseFret = 1,
                fretArr = Numbers(chord.At("fretArr")),
                fingerArr = Numbers(chord.At("fingerArr")),
            }).Where(chord => chord.fingerArr.Any(finger => finger != -1)),
        ];
        // Built from the filtered list, so an index means the same chord in both arrays. Frets and
        // fingers must lie within -128 to 127 to survive the cast.
        guide.chords = Array.ConvertAll(guide.chordInforArr, chord => new ChordData
        {
            chordName = chord.name,
            freArr = Array.ConvertAll(chord.fretArr, fret => (sbyte)fret),
            fingerArr = Array.ConvertAll(chord.fingerArr, finger => (sbyte)finger),
        });
    }

    static PracticeRule ReadLevel(JsonNode level)
    {
        // Exactly 0 or 1, because TypeOf matches these values to find the kind of game.
        int Flag(string key) => level.Flag(key) ? 1 : 0;
        int[][] rows = [.. level.At("pass_condition").Items().Select(Numbers)];
        // PassRule is filled from row[0] to row[4], so a short row is refused here instead of
        // failing later in how_pass. Longer rows are let through.
        if (rows.Any(row => row.Length < PassRule.Size)) throw new FormatException("a pass condition has fewer than five numbers");
        JsonNode rhythm = level.At("rhythm");
        return new PracticeRule
        {
            tempo = level.Int("tempo"),
            stepTitle = level.Text("step_title", null),
            targetTitle = level.Text("target_title", null),
            has3d = Flag("has_3d"),
            hasPicture = Flag("has_pic"),
            hasBgMusic = Flag("has_bg"),
            hasFinger = Flag("has_finger"),
            hasTimer = Flag("has_timer"),
            pass_condition = rows,
            rhythm = new StrumRhythm(ReadMeasures(rhythm), rhythm.Int("measureLength"), rhythm.Int("beatIndexLength")),
        };
    }

    /// <exception cref="FormatException">A key is missing, or its value is no whole number.</exception>
    public StrumRhythm ParseRhythm(string text)
    {
        // Text that isn't JSON throws a JsonException here, not the FormatException of a bad key.
        JsonNode rhythm = JsonNode.Parse(text);
        if (!rhythm.Has("measureRhythmArr")) throw new FormatException("\"measureRhythmArr\" is missing");
        // Both lengths are required here, whereas ReadLevel reads them with the plain Int.
        return new StrumRhythm(ReadMeasures(rhythm), Whole(rhythm, "measureLength"), Whole(rhythm, "beatIndexLength"));
    }

    static MeasureRhythm[] ReadMeasures(JsonNode rhythm) => [.. rhythm.At("measureRhythmArr").Items().Select(ReadMeasure)];

    static MeasureRhythm ReadMeasure(JsonNode measure)
    {
        BeatRhythm[] beats = [.. measure.At("beatRhythmArr").Items().Select(ReadBeat)];
        return new MeasureRhythm(Whole(measure, "numerator"), Whole(measure, "denominator"), beats, Whole(measure, "beatLength"));
    }

    static BeatRhythm ReadBeat(JsonNode beat)
    {
        int Of(string key) => Whole(beat, key);
        // The order must match BeatRhythm's parameters. They are all int, so the compiler wouldn't
        // notice two that were swapped.
        return new BeatRhythm(
            Of("duration"), Of("numerator"), Of("denominator"), Of("isDotted"), Of("isDoubleDotted"), Of("nTuplet"),
            Of("isEmpty"), Of("isDead"), Of("isTied"), Of("direction"), Of("type"), Of("beatIndex"));
    }

    static int Whole(JsonNode node, string key) =>
        node.At(key) is { } value && value.GetValueKind() == JsonValueKind.Number && int.TryParse(value.ToJsonString(), out int number)
            ? number
            : throw new FormatException($"\"{key}\" of a rhythm is missing or no whole number");

    public List<StavePart> ParsePartData(string text) => string.IsNullOrEmpty(text)
        ? []
        : [.. JsonNode.Parse(text).Items().Select(part => new StavePart(part.Int("title"), part.Int("start"), part.Int("end")))];

    /// <summary>
    /// Keeps the order of the answer, which matters because the rows show an entry's position in
    /// the list and not its rank. The list is new each time, so TakePage can append it to the
    /// earlier pages.
    /// </summary>
    public static List<RankingData> ParseRankingData(JsonNode data) =>
    [
        .. data.At("rank").Items().Select(entry => new RankingData
        {
            rank = entry.Int("rank"),
            score = entry.Int("score"),
            uid = entry.Int("uid"),
            level = entry.Int("level"),
            vip_level = entry.Int("vip_level"),
            plevel = entry.Text("plevel"),
            nickname = entry.Text("nickname"),
            share_url = entry.Text("share_url"),
            avatar = entry.Text("avatar"),
        }),
    ];
}
