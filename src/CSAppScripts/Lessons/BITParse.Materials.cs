/*
 * Turns the service's JSON materials into BITResource records, the same ones that lesson documents
 * give. ParseAPIResourceArr reads a list and ParseAPIResource a single material; both go through
 * ReadMaterial, which gets kind and payload together from ConvertAPIResourceData. The word under
 * "type" chooses both, and for scores and demos "show_type" refines the kind. Captions, lights,
 * cards, chords and tuners use the readers shared with lesson documents, with the service's key
 * names handed in where they differ. Scores read here are not queued for layout.
 */
using System.Text.Json.Nodes;
using CSUtils;
using static CSAppScripts.ResourceType;

namespace CSAppScripts;

// The same records from the materials of the service, which name everything differently.
public static partial class BITParse
{
    /// <summary>All of them in order; of two with one id the table keeps the first.</summary>
    public static BITResource[] ParseAPIResourceArr(JsonNode materials, out Dictionary<int, BITResource> resources)
    {
        // Set before the check, so a caller has an empty table even when the result is null. An
        // empty list gives an empty array instead of null.
        resources = [];
        if (materials is not JsonArray) return null;
        // The spread runs the query once, so the array and the table hold the same objects.
        BITResource[] all = [.. materials.Items().Select(ReadMaterial)];
        // Ids 7, 7, 9 give three resources in the array and two in the table. ParseEvents does the
        // opposite and lets the last one win.
        foreach (BITResource resource in all) resources.TryAdd(resource.id, resource);
        return all;
    }

    /// <summary>
    /// Besides what the list reader gives, this fills the countdown and the remarks, which stay
    /// null in a list.
    /// </summary>
    public static BITResource ParseAPIResource(JsonNode material)
    {
        BITResource resource = ReadMaterial(material);
        resource.inlive_countdown = material.Int("inlive_countdown");
        string remarks = material.Text("remarks");
        resource.remarks = remarks == "" ? resource.name : remarks;
        return resource;
    }

    static BITResource ReadMaterial(JsonNode material)
    {
        var resource = new BITResource
        {
            id = material.Int("id"),
            name = material.Text("name", null),
            pre_guide_url = material.Text("pre_guide_url", null),
            remarks = null
        };
        // This call also sets resource.type, which the next line reads, so the two cannot change
        // places.
        resource.data = ConvertAPIResourceData(material, "", out resource.type);
        resource.sub_type = material.Int(resource.type == ResourceType_MusicalBasisGame ? "game_type" : "show_type");
        return resource;
    }

    /// <summary>The kind that a word of the service means.</summary>
    public static ResourceType ConvertAPIResourceType(string type, int showType) => type switch
    {
        "image" => ResourceType_Image,
        "audio" => ResourceType_Audio,
        "video" => ResourceType_Video,
        "game" => ResourceType_MusicalBasisGame,
        "choice_group" => ResourceType_Quiz,
        "new_chord_group" => ResourceType_ChordNew,
        "tipstext" => ResourceType_TipsText,
        "blueteeth" => ResourceType_BlueTooth,
        "metronome" => ResourceType_Metronome,
        "expand_info" => ResourceType_Ex,
        "chord_group" => ResourceType_Chord,
        "tuner" => ResourceType_Tuner,
        "kalimba_tuner" => ResourceType_KalimbaTuner,
        "score" => showType is 5 or 6 ? ResourceType_MusicalNotation : ResourceType_Stave,
        "jianpu" => ResourceType_NumberedScore,
        "demo" =>
            showType switch
            {
                1 => ResourceType_AIGamePractice,
                2 => ResourceType_DrumGamePractice,
                5 or 6 => ResourceType_MusicalNotationVideo,
                _ => ResourceType_VideoStaveExternal
            },
        "jianpu_demo" => ResourceType_NumberedScoreVideo,
        _ => ResourceType_Null,
    };

    /// <summary>
    /// For callers that need the payload alone; the kind is worked out all the same and dropped.
    /// </summary>
    public static object ConvertAPIResourceData(JsonNode material, string lessonId) => ConvertAPIResourceData(material, lessonId, out _);

    /// <summary>
    /// A word that has no case gives ResourceType_Null and null data. A new word needs a case here
    /// and one in ConvertAPIResourceType, or kind and payload no longer match.
    /// </summary>
    public static object ConvertAPIResourceData(JsonNode material, string lessonId, out ResourceType resType)
    {
        string word = material.Text("type");
        // ConvertAPIResourceType does not know "image_voice" and would answer ResourceType_Null,
        // so that word is settled first. "score" with show_type 5 becomes
        // ResourceType_MusicalNotation, with 1 ResourceType_Stave.
        resType = word == "image_voice" ? Resourcetype_ImageAndAudio : ConvertAPIResourceType(word, material.Int("show_type"));
        // Goes by the word and not by the kind, as one word can mean several kinds with the same
        // payload: "demo" has four.
        switch (word)
        {
            case "image" or "audio" or "video" or "image_voice": return new SampleData { url = material.Text("url", null) };
            // Here url holds no address but the whole material as JSON text; for new chords it is
            // the "new_chords" part, or null without one.
            case "game" or "choice_group": return new SampleData { url = material.ToJsonString() };
            case "new_chord_group": return new SampleData { url = material.At("new_chords")?.ToJsonString() };
            case "tipstext": return ReadCaption(material);
            case "blueteeth": return ReadLights(material);
            case "metronome":
                return new MetronomeData
                {
                    tempo = material.Int("beat_speed"),
                    numerator = material.Int("beat_numerator"),
                    denominator = material.Int("beat_denominator"),
                    tone = material.Int("tone")
                };
            case "expand_info": return ReadCards(material, "extend_info_arr");
            case "chord_group":
                (int type, byte strings) = InstrumentOf(material);
                return new ChordGroupData
                {
                    type = type,
                    stringNum = strings,
                    tunerInfo = ConvertTunerInfo(material.At("tuning_method")),
                    capo = material.Int("tuning_fret"),
                    addKey = (float)material.Number("tuning_to"),
                    chordInforArr = ConvertChordInforArr(material.At("chords"), "base_fret", "frets", "fingers"),
                };
            // The variables are those declared under "chord_group", since the sections of a switch
            // share one scope; a block around that case would break this one. A kalimba tuner has
            // 17 strings whatever instrument_type says.
            case "tuner" or "kalimba_tuner":
                (type, strings) = word == "tuner" ? InstrumentOf(material) : (2, (byte)17);
                return ReadTuner(material, type, strings, "guide_type", "tuning_method", "voices", "video_arr", "dur_arr", "off_arr");
            // No startIndex or endIndex is read here, unlike in lesson documents.
            case "score" or "jianpu":
                return new StaveData
                {
                    bgtName = material.Text("url", null),
                    original_url = material.Text("original_url", null),
                    accompaniment_url = material.Text("accompaniment_url", null),
                    show_type = material.Int("show_type"),
                    remark = RemarkOf(material),
                    inClassGameType = material.At("property").Int("inClassGameType"),
                };
            case "demo" or "jianpu_demo":
                // The addresses of the score come from this inner node; the video, its offset,
                // show_type and property belong to the material itself.
                JsonNode score = material.At("score");
                return new VideoStaveData
                {
                    bgtName = score.Text("url", null),
                    original_url = score.Text("original_url", null),
                    accompaniment_url = score.Text("accompaniment_url", null),
                    videoUrl = material.Text("url", null),
                    offsetTime = material.Int("offset_time"),
                    show_type = material.Int("show_type"),
                    remark = RemarkOf(material),
                    inClassGameType = material.At("property").Int("inClassGameType"),
                };
            default: return null;
        }
    }

    /// <summary>
    /// A word other than the two named, or none, counts as type 0 with six strings.
    /// </summary>
    static (int Type, byte Strings) InstrumentOf(JsonNode material) =>
        material.Text("instrument_type") switch { "kalimba" => (2, 17), "ukulele" => (1, 4), _ => (0, 6) };
    static string RemarkOf(JsonNode material) => material.At("property").Int("isGuitar") == 1 ? "isGuitar" : null;
}
