/*
 * Reads a lesson document into its events and a table of its resources, which events name by
 * resourceId. ParseEvents drives it: it resets the shared score layouts, reads the resources,
 * queues them for layout if asked, then reads the events and adds up their times. ReadResource and
 * ReadEvent each pick a payload record by the numeric type, and the readers for pieces below serve
 * the service's materials too. The layouts and their queue are static, so reading another document
 * discards those of the one before.
 */
using System.Text.Json.Nodes;
using com.quorble.BGT.structs;
using CSUtils;
using static CSAppScripts.BITEventType;
using static CSAppScripts.ResourceType;

namespace CSAppScripts;

/// <summary>Reads lesson documents and the materials of the service into the records that players work with.</summary>
/// <remarks>Nothing is checked here: what is missing or unknown gives empty records, which players pass over.</remarks>
public static partial class BITParse
{
    /// <summary>The events in the document's order, and its resources by their ids.</summary>
    public static BITEvent[] ParseEvents(string str, out Dictionary<int, BITResource> resources, bool parseBGT)
    {
        resources = [];
        // Empties the score layouts and their queue, so it has to run before the loop below fills
        // the queue again.
        initRenderInfor();
        JsonNode document = JsonReading.Parse(str);
        foreach (JsonNode node in document.At("resources").Items())
        {
            BITResource resource = ReadResource(node);
            // Of two resources with one id the later one stays in the table, though both are
            // queued.
            resources[resource.id] = resource;
            // Nothing is laid out yet. The queue is worked off when a layout is first asked for,
            // through hasMusicScoreRender or one of the getters beside it.
            if (parseBGT) waitingScores.Enqueue(resource);
        }
        // The lesson's clock, carried from one event to the next by the lambda below.
        int now = 0;
        // Each "time" is the gap since the event before, so gaps of 0, 500 and 250 give absolute
        // times of 0, 500 and 750. The sum holds only because the events are read once and in
        // order; running the query again would count on from the last total.
        return [.. document.At("events").Items().Select(node => ReadEvent(node, now += node.Int("time")))];
    }

    static BITResource ReadResource(JsonNode node)
    {
        // The number is cast unchecked, so one that the enum lacks is kept as the type and leads
        // to null data.
        var type = (ResourceType)node.Int("type");
        // Test mode shows staves as numbered scores. This must come before the payload is read,
        // which goes by the type; old and new kind share a record, so the same fields are filled.
        // LayOutScoreOf passes over the numbered kinds.
        if (ApplicationData.Instance.nsTestModeEnable) type = type switch
        {
            ResourceType_VideoStaveInternal or ResourceType_VideoStaveExternal => ResourceType_NumberedScoreVideo,
            ResourceType_Stave => ResourceType_NumberedScore,
            _ => type,
        };
        return new()
        {
            id = node.Int("id"),
            name = node.Text("name", null),
            type = type,
            sub_type = node.Int("sub_type"),
            remarks = null,
            pre_guide_url = null,
            data = ConvertResourceData(type, node.At("data"))
        };
    }

    /// <summary>
    /// Picks the payload record by kind, using the key names of lesson documents. Players tell the
    /// payloads apart by their class, so a kind moved to another case changes what they receive.
    /// </summary>
    static object ConvertResourceData(ResourceType type, JsonNode data)
    {
        switch (type)
        {
            case ResourceType_Text or ResourceType_Image or ResourceType_Audio or ResourceType_Video or ResourceType_Quiz
                or ResourceType_ChordNew or ResourceType_MusicalBasisGame:
                return new SampleData { url = data.Text("url", null) };
            case ResourceType_Chord:
                // Only the low byte of capo is kept: 3 stays 3, while 258 becomes 2 and -1 becomes
                // 255. No addKey is read from a document; it comes only with materials.
                return new ChordGroupData
                {
                    type = data.Int("type"),
                    stringNum = (byte)data.Int("stringNum"),
                    tunerInfo = ConvertTunerInfo(data.At("tunerInfo")),
                    capo = data.Int("capo") & 255,
                    chordInforArr = ConvertChordInforArr(data.At("chordInforArr"), "baseFret", "fretArr", "fingerArr"),
                };
            case ResourceType_Tuner or ResourceType_KalimbaTuner:
                // Type and string count come from the data for both kinds of tuner, whereas a
                // material's kalimba tuner has them fixed at 2 and 17.
                return ReadTuner(data, data.Int("type"), data.Int("stringNum"), "guideType",
                    "tunerInfo", "voiceArr", "videoArr", "durArr", "offArr");
            // startIndex and endIndex bound the excerpt and are part of the key under which its
            // layout is kept, so two excerpts of one score are laid out separately.
            case ResourceType_Stave or ResourceType_NumberedScore or ResourceType_DrumStave
                or ResourceType_MusicalNotation or ResourceType_StaveGame:
                return new StaveData
                {
                    bgtName = data.Text("bgtName", null),
                    original_url = data.Text("original_url", null),
                    accompaniment_url = data.Text("accompaniment_url", null),
                    startIndex = data.Int("startIndex"),
                    endIndex = data.Int("endIndex"),
                    show_type = data.Int("show_type"),
                    remark = data.Text("remark", null),
                    inClassGameType = data.Int("inClassGameType"),
                };
            // The fields of a plain stave plus the video, its offset and a list of stave data,
            // which has the same form as the children of a StaveData event.
            case ResourceType_VideoStaveInternal or ResourceType_VideoStaveExternal or ResourceType_AIGamePractice
                or ResourceType_NumberedScoreVideo or ResourceType_DrumGamePractice
                or ResourceType_DrumStavePractice or ResourceType_MusicalNotationVideo or ResourceType_VideoStaveExternalGuitar:
                return new VideoStaveData
                {
                    bgtName = data.Text("bgtName", null),
                    original_url = data.Text("original_url", null),
                    accompaniment_url = data.Text("accompaniment_url", null),
                    startIndex = data.Int("startIndex"),
                    endIndex = data.Int("endIndex"),
                    show_type = data.Int("show_type"),
                    remark = data.Text("remark", null),
                    inClassGameType = data.Int("inClassGameType"),
                    videoUrl = data.Text("videoUrl", null),
                    offsetTime = data.Int("offsetTime"),
                    children = ConvertStaveDataArr(data.At("children")),
                };
            case ResourceType_BlueTooth: return ReadLights(data);
            case ResourceType_Metronome:
                return new MetronomeData
                {
                    tempo = data.Int("tempo"),
                    numerator = data.Int("numerator"),
                    denominator = data.Int("denominator"),
                    tone = data.Int("tone")
                };
            case ResourceType_TipsText: return ReadCaption(data);
            case ResourceType_Ex: return ReadCards(data, "extendInfoArr");
            // Reached by markers, branch timelines, guide games, ResourceType_Null,
            // Resourcetype_ImageAndAudio and unknown numbers. The resource itself still enters the
            // table, so its data must be tested for null.
            default: return null;
        }
    }

    // Pieces that documents and materials share, under their own names

    static BLEData ReadLights(JsonNode data) => new() { ins_type = data.Int("ins_type"), ble_arr = Ints(data, "ble_arr") };

    /// <summary>
    /// Both sources use the same keys for a caption, so unlike the readers below it needs no key
    /// names from its callers.
    /// </summary>
    public static TipsTextData ReadCaption(JsonNode data) => new()
    {
        tips_width = data.Int("tips_width"),
        tips_hight = data.Int("tips_hight"),
        tips_size = data.Int("tips_size"),
        tips_text = data.Text("tips_text", null),
        tips_color = data.Text("tips_color", null),
        tips_bg_color = data.Text("tips_bg_color", null),
        tips_posx = (float)data.Number("tips_posx"),
        tips_posy = (float)data.Number("tips_posy"),
    };

    /// <summary>
    /// The key is "extendInfoArr" in documents and "extend_info_arr" in materials; inside a card
    /// the names are the same.
    /// </summary>
    static object ReadCards(JsonNode data, string key)
    {
        // A missing key gives a record with no cards, but a key that holds null, a text or an
        // object gives no record at all.
        if (IsThere(data, key) && data.At(key) is not JsonArray) return null;
        return new ExpandData
        {
            extendInfoArr = [.. data.At(key).Items().Select(card => new ExpandInfo
            {
                infoType = card.Int("infoType"),
                duration = card.Int("duration"),
                title = card.Text("title", null),
                coverUrl = card.Text("coverUrl", null),
                content = card.Text("content", null),
            })],
        };
    }

    /// <summary>
    /// The string parameters are key names, not values: a document has "guideType" and "voiceArr"
    /// where a material has "guide_type" and "voices". They are plain strings in a fixed order, so
    /// two swapped ones still compile and read the wrong lists.
    /// </summary>
    static TunerData ReadTuner(
        JsonNode data, int type, int stringNum, string guide, string tuning, string voices, string videos, string durations,
        string offsets)
    {
        int guideType = data.Int(guide);
        // Only guide type 1 carries videos with their durations and offsets. For other types those
        // three arrays are null even if the data has them; for type 1 a missing list is an empty
        // array.
        bool isLed = guideType == 1;
        return new()
        {
            guideType = guideType,
            type = type,
            stringNum = (byte)stringNum,
            tunerInfo = ConvertTunerInfo(data.At(tuning)),
            voiceArr = Texts(data, voices),
            videoArr = isLed ? Texts(data, videos) : null,
            durArr = isLed ? Times(data.At(durations)) : null,
            offArr = isLed ? Times(data.At(offsets)) : null,
        };
    }

    /// <summary>
    /// Without a node the result is the type's default, not a record with empty lists.
    /// </summary>
    static TunerInfo ConvertTunerInfo(JsonNode node) =>
        node == null ? default : new() { name = node.Text("name", null), keys = Texts(node, "keys"), values = Ints(node, "values") };

    /// <summary>
    /// Gives one record per chord in the order of the list. The key names differ between the
    /// sources, as with the tuner: "fretArr" in documents, "frets" in materials.
    /// </summary>
    static ChordInfor[] ConvertChordInforArr(
        JsonNode chords, string baseFret, string frets, string fingers) => [.. chords.Items().Select(chord => new ChordInfor
    {
        name = chord.Text("name", null), baseFret = (byte)chord.Int(baseFret),
        fretArr = Strings(chord.At(frets)), fingerArr = Strings(chord.At(fingers)),
    })];

    /// <summary>
    /// Takes the list itself instead of its parent, so it cannot tell a missing list from one that
    /// says null; both become empty. The same goes for Strings below.
    /// </summary>
    static int[][] Times(JsonNode lists) => lists == null ? [] : JSONUtil.ConvertIntArrArr(lists);
    static sbyte[] Strings(JsonNode perString) => perString == null ? [] : JSONUtil.ConvertSByteArr(perString);

    /// <summary>
    /// True also for a key whose value is null, which At alone could not tell from a missing one. A
    /// node that is no object has no keys.
    /// </summary>
    static bool IsThere(JsonNode node, string key) => node is JsonObject o && o.ContainsKey(key);

    // A missing list is empty, one that says null is none.
    static int[] Ints(JsonNode node, string key) => IsThere(node, key) ? JSONUtil.ConvertIntArr(node.At(key)) : [];
    static string[] Texts(JsonNode node, string key) => IsThere(node, key) ? JSONUtil.ConvertStringArr(node.At(key)) : [];

    // Events

    static BITEvent ReadEvent(JsonNode node, int absoluteTime) => new()
    {
        time = node.Int("time"),
        type = (BITEventType)node.Int("type"),
        resourceId = node.Int("resourceId"),
        absoluteTime = absoluteTime,
        debug = node.Text("debug", null),
        obj = ConvertEvent(node),
    };

    /// <summary>
    /// Builds the payload that goes into BITEvent.obj. The records are structs boxed as object, so
    /// a reader has to unbox exactly the struct that belongs to the type, as BITEvent.Branch does.
    /// An unknown type gives null, but its event stays in the list and its time still moves the
    /// clock.
    /// </summary>
    static object ConvertEvent(JsonNode node)
    {
        var type = (BITEventType)node.Int("type");
        // This is the gap as written in the document; only the BITEvent around the payload has the
        // absolute time.
        int time = node.Int("time"), resourceId = node.Int("resourceId");
        // Read for each event, though only Show uses both; Play and Pause use x alone, as a part
        // of the whole.
        float x = (float)node.Number("x"), y = (float)node.Number("y");
        JsonNode children = node.At("children");
        // For a branch timeline without "ruleArr" the array is empty and HasRule is false; [0]
        // gives false too, [1] gives true.
        return type switch
        {
            BITEventType_Show =>
                new BITEvent_Show
                {
                    time = time,
                    type = type,
                    resourceId = resourceId,
                    trackIndex = node.Int("trackIndex"),
                    ledData = Ints(node, "ledData"),
                    x = x,
                    y = y
                },
            BITEventType_Hidden => new BITEvent_Hidden { time = time, type = type, resourceId = resourceId },
            BITEventType_Play => new BITEvent_Play
            {
                time = time,
                type = type,
                resourceId = resourceId,
                speed = (float)node.Number("speed"),
                mode = (BITPlayMode)node.Int("mode"),
                x = x,
                countdown = node.Int("countdown"),
            },
            BITEventType_Pause => new BITEvent_Pause { time = time, type = type, resourceId = resourceId, x = x },
            BITEventType_Scroll =>
                new BITEvent_Scroll { time = time, type = type, resourceId = resourceId, children = ConvertMoveDataArr(children) },
            BITEventType_Drag =>
                new BITEvent_Drag { time = time, type = type, resourceId = resourceId, children = ConvertMoveDataArr(children) },
            BITEventType_SetIndex =>
                new BITEvent_SetIndex
                {
                    time = time,
                    type = type,
                    resourceId = resourceId,
                    index = node.Int("index"),
                    beatIndex = node.Int("beatIndex")
                },
            BITEventType_TunerData =>
                new BITEvent_TunerData { time = time, type = type, resourceId = resourceId, children = ConvertTunerDataArr(children) },
            BITEventType_ChordData =>
                new BITEvent_ChordData { time = time, type = type, resourceId = resourceId, children = ConvertChordDataArr(children) },
            BITEventType_StaveData =>
                new BITEvent_StaveData { time = time, type = type, resourceId = resourceId, children = ConvertStaveDataArr(children) },
            BITEventType_Recognize =>
                new BITEvent_SetRecognize { time = time, type = type, resourceId = resourceId, isTurn = node.Int("isTurn") },
            BITEventType_BranchTimeline => new BITEvent_BranchTimeline
            {
                time = time,
                type = type,
                resourceId = resourceId,
                subType = (BITEventType)node.Int("subType"),
                limitTime = node.Int("limitTime"),
                ruleArr = Ints(node, "ruleArr"),
            },
            _ => null,
        };
    }

    /// <summary>
    /// Times inside the children are kept as written and not added up, unlike those of the events.
    /// </summary>
    static BITEventData_Move[] ConvertMoveDataArr(JsonNode nodes) =>
        [.. nodes.Items().Select(n => new BITEventData_Move { time = n.Int("time"), x = (float)n.Number("x"), y = (float)n.Number("y") })];

    static BITEventData_TunerData[] ConvertTunerDataArr(JsonNode nodes) =>
        [.. nodes.Items().Select(n => new BITEventData_TunerData { time = n.Int("time"), fre = (float)n.Number("fre") })];

    /// <summary>
    /// Each entry has a single status1 and a list, status, which is empty when the key is missing.
    /// </summary>
    static BITEventData_ChordData[] ConvertChordDataArr(JsonNode nodes) =>
        [
            .. nodes.Items()
                .Select(n => new BITEventData_ChordData
                {
                    time = n.Int("time"),
                    index = n.Int("index"),
                    status1 = n.Int("status1"),
                    status = Ints(n, "status")
                })
        ];

    /// <summary>
    /// Serves both StaveData events and the children of video staves. trackIndex is not read, so it
    /// stays 0.
    /// </summary>
    static BITEventData_StaveData[] ConvertStaveDataArr(JsonNode nodes) =>
        [
            .. nodes.Items()
                .Select(n => new BITEventData_StaveData
                {
                    time = n.Int("time"),
                    beatIndex = n.Int("beatIndex"),
                    status = n.Int("status"),
                    totalScore = n.Int("totalScore")
                })
        ];
}
