/*
 * Asks the service for a lesson and turns its materials into blocks, times and events. The answer
 * reaches UseLesson, where dealMaterials reads the blocks, has their views made and lays them one
 * behind the other on a timeline in milliseconds. Only then can the dots be set and the first
 * block be offered. Videos take their real length; the other blocks have no duration and get a
 * span that matches a fixed width on the slider.
 */
using static CSAppScripts.BITEventType;
using static CSAppScripts.ResourceType;

namespace CSGames;

// From the service's materials to blocks on a timeline.
public sealed partial class BITMediaBlockPlayer
{
    /// <summary>What a block that is no video takes of the slider.</summary>
    const float BlockWidth = 60;
    /// <summary>Milliseconds for such a block when there is no video to measure it by.</summary>
    const int SpanWithoutVideo = 1000;

    /// <summary>
    /// The materials in the order of the lesson, without null entries. Their order makes the
    /// timeline, and LocalVideoOf reads the file's address from here and not from the block.
    /// </summary>
    readonly List<JsonNode> _bitMaterialsNodeArr = [];
    /// <summary>Milliseconds: of the videos alone, and of the whole timeline.</summary>
    int _videoDuration, _totalDuration;

    bool HasBlocks => _bitEvents.Length > 0;
    bool IsLastBlock => _curEventIndex >= _bitEvents.Length - 1;
    /// <summary>
    /// The cast holds because prepareMediaBlockResources fills the map with blocks of this class.
    /// </summary>
    BITMediaBlockResource BlockAt(int index) => (BITMediaBlockResource)ResourceOf(_bitEvents[index]);
    /// <summary>
    /// Needs HasBlocks: with no events the index points outside the array.
    /// </summary>
    public BITMediaBlockResource GetCurRes() => BlockAt(_curEventIndex);
    public string GetCurLocalVideoPath() => LocalVideoOf(GetCurRes());
    /// <summary>The block's place among the videos, or -1.</summary>
    public int GetVideoIndex(int resId) =>
        getCurrentResMap().Values.Where(block => block.type == ResourceType_Video).ToList().FindIndex(video => video.id == resId);

    string LocalVideoOf(BITResource block)
    {
        // The last material with this id is taken, just as the last one wins in _bitResources.
        string url = _bitMaterialsNodeArr.FindLast(node => node.Int("id") == block.id).Text("url");
        return url == "" ? "" : LessonUtil.URLtoLessonPath(url, lessonId, true);
    }

    void AskForLesson()
    {
        MaterialType type = ApplicationData.Instance.GetLessonType();
        CLog.i(tag_, "BITMediaBlockPlayer-------------type >" + type);
        ShowWaiting();
        // Escaped, so that a slash or question mark in the id stays part of the id and does not
        // change the address.
        string id = Uri.EscapeDataString(lessonId), url = $"lessons/{id}?include_children=true&with_material=true";
        // An institution's address is used as built here; for others LessonData receives the
        // address by reference and may replace it.
        if (IsInstitution) url = $"lessons/{id}?with_material=true";
        else LessonData.GetLessonMaterialtype(id, type, ref url);
        CLog.i(tag_, "BITMediaBlockPlayer-------------url >" + url);
        Ask(url, onLessonDataCallback);
    }

    protected override void UseLesson(JsonNode data)
    {
        ReadLesson(data);
        ReadCourse(data);
        if (data.At("course") != null) materialId = data.Text("id");
        ReadTeacherAndCoins(data);
        dealMaterials(data.At("materials"));
        // Stops here because the code below reads the first event and the current block, which an
        // empty lesson does not have.
        if (!HasBlocks) throw new InvalidDataException($"Lesson {lessonId} has no blocks.");
        OnAPIDataOK(LessonData.Instance.caption_url, data.At("materials"));
        CLog.i(tag_, "videoDur___________________" + _videoDuration);
        // Shows the length of the videos alone, to match ClockAt; the slider itself runs over
        // _totalDuration.
        allTimeText.Value = "/" + TimeUtil.TimeUtil.millisSecToStr(_videoDuration);
        _dealEventsForSlider();
        changeControlNodeStatus(true);
        initAudio();
        // A video at the start is not fired: OnAPIDataOK has already opened its file, and
        // OnVideoEvent starts it when it is ready. Any other first block has no such event and
        // must be fired here.
        if (GetCurRes().type != ResourceType_Video) Fire(0);
        else MarkCurrent();
        _dealLastTimeView();
        // Pictures before the kept place were seen on an earlier visit, and the child comes back behind them.
        foreach (PracticeMark mark in practices)
            if (BlockAt(mark.EventIndex) is var block && IsShown(block.type) && block.timeNode <= lastPlayedTime) MarkSeen(mark);
    }

    /// <summary>
    /// The order matters: the blocks must be in the map before their views are made, the callbacks
    /// need the views, and the times are set on blocks found by id.
    /// </summary>
    void dealMaterials(JsonNode matJSArr)
    {
        _bitMaterialsNodeArr.AddRange(matJSArr.Items().Where(node => node != null));
        prepareMediaBlockResources();
        _dealResourceObject();
        foreach (BITResource block in _bitResources.Values) registerAllCallback(block.obj, block);
        prepareEventTimeNode();
    }

    void prepareMediaBlockResources()
    {
        _bitResources = [];
        // A repeated id replaces the earlier block, so the map holds one block for each id.
        foreach (BITMediaBlockResource block in _bitMaterialsNodeArr.Select(ReadBlock)) _bitResources[block.id] = block;
    }

    /// <summary>Most words mean what they mean in any list of materials.</summary>
    static ResourceType KindOfBlock(JsonNode material) => material.Text("type") switch
    {
        "game_guide" => ResourceType_GuideGame,
        "image_voice" => Resourcetype_ImageAndAudio,
        var word => BITParse.ConvertAPIResourceType(word, material.Int("show_type")) switch
        {
            ResourceType_Null => ResourceType_Text,
            ResourceType_VideoStaveExternal when material.Text("url") == "" => ResourceType_VideoStaveInternal,
            var type => type,
        },
    };

    BITMediaBlockResource ReadBlock(JsonNode material)
    {
        ResourceType type = KindOfBlock(material);
        // The sub type comes from a different field for musical basis games and guide games; an
        // empty remark falls back to the name.
        var block = new BITMediaBlockResource
        {
            id = material.Int("id"),
            name = material.Text("name"),
            type = type,
            sub_type = material.Int(type switch
            {
                ResourceType_MusicalBasisGame => "game_type",
                ResourceType_GuideGame => "guide_type",
                _ => "show_type",
            }),
            pre_guide_url = material.Text("pre_guide_url"),
            inlive_countdown = material.Int("inlive_countdown"),
            remarks = material.Text("remarks") is { Length: > 0 } remarks ? remarks : material.Text("name"),
            data = BITParse.ConvertAPIResourceData(material, lessonId),
        };
        switch (type)
        {
            case ResourceType_Image or Resourcetype_ImageAndAudio:
                block.imageUrl = material.Text("image_url");
                if (type == Resourcetype_ImageAndAudio) block.audioUrl = material.Text("voice_url");
                // Without an address of its own the picture's image address becomes its data; a
                // given address leaves the converted data as it is.
                if (material.Text("url") == "") block.data = new SampleData { url = block.imageUrl };
                break;
            case ResourceType_Audio:
                block.audioUrl = material.Text("url");
                break;
            // The service counts in seconds, the timeline in milliseconds: 90 becomes 90000. Other
            // kinds get no duration here, so they are single points on the timeline.
            case ResourceType_Video when material.Int("duration") > 0:
                (block.duration, block.videoUrl) = (material.Int("duration") * 1000, material.Text("url"));
                break;
            case ResourceType_TipsText when material.At("tips_data") is JsonObject caption:
                block.data = BITParse.ReadCaption(caption);
                break;
        }
        return block;
    }

    void registerAllCallback(IBITResourceObject view, BITResource res)
    {
        if (view is BITImage picture) picture.registerRemoveCallback(null, onRemove);
    }

    /// <summary>The milliseconds that a block's width stands for, when the videos share the rest of the slider.</summary>
    int calculateInteractionOffsetDuration(int len)
    {
        JsonNode[] videos = [.. _bitMaterialsNodeArr.Take(len).Where(node => node.Text("type") == "video")];
        // The materials are read and not the blocks, so this works with the service's seconds and
        // turns the sum into milliseconds.
        float filmed = videos.Sum(node => node.Int("duration")) * 1000f;
        float room = sliderEventNodeContent.Rect.Size.x - BlockWidth * (len - videos.Length);
        // With a slider 1000 wide and five blocks that are no video, 300 is taken and 700 is left.
        // If the videos last 700000 milliseconds, a width of 60 stands for 700000 * 60 / 700 =
        // 60000. When the other blocks fill the slider, the room counts as one block's width,
        // which also avoids a division by zero or less.
        return filmed <= 0 ? SpanWithoutVideo : (int)(filmed * BlockWidth / (room > 0 ? room : BlockWidth));
    }

    /// <summary>
    /// Gives the blocks their start times in one pass, each from the end of the block before it, so
    /// the starts never go down and UpdateCurEventIndex can search them in order.
    /// </summary>
    void prepareEventTimeNode()
    {
        int span = calculateInteractionOffsetDuration(_bitMaterialsNodeArr.Count);
        List<BITEvent> events = [];
        BITMediaBlockResource before = null;
        foreach (JsonNode material in _bitMaterialsNodeArr)
        {
            var block = (BITMediaBlockResource)_bitResources[material.Int("id")];
            if (before != null)
            {
                // A video stands closer to its predecessor than other blocks. With a span of 6000,
                // a video from 0 to 100000 is followed by a picture at 106000, and a video after
                // that picture starts at 106000 + 0 + 600 = 106600.
                block.timeNode = before.timeNode + before.duration + (block.type == ResourceType_Video ? (int)(span * 0.1f) : span);
                // The flag belongs to the block before and depends on its follower, so it can only
                // be set one turn later. It is never true for a video, and the last block does not
                // get it here.
                before.autoNextStep = before.type != ResourceType_Video
                    && block.type is ResourceType_Image or ResourceType_Video or Resourcetype_ImageAndAudio;
            }
            _videoDuration += block.duration;
            _totalDuration = block.timeNode + block.duration;
            // An internal stave video keeps its place in time but gets no event, so events and
            // materials may differ in number and their indexes must not be mixed.
            if (block.type != ResourceType_VideoStaveInternal) events.Add(prepareEventNodeData(block, material, span));
            before = block;
        }
        _bitEvents = [.. events];
    }

    static BITEvent prepareEventNodeData(BITMediaBlockResource block, JsonNode material, int span)
    {
        // These kinds carry the span as their time limit and start at offset 0; the others have
        // the limit -1 and carry the span as their offset.
        if (block.type is ResourceType_Image or ResourceType_BlueTooth or ResourceType_TipsText)
            return doSubTimeLineEvent(block, span, null, 0);
        // A tuner gets six ones for type 0 and four for any other type. The rest get exactly three
        // rules: [2] becomes [2, 0, 0], and [1, 2, 3, 4] is cut to [1, 2, 3].
        int[] ruleArr = block.data is TunerData tuner
            ? [.. Enumerable.Repeat(1, tuner.type == 0 ? 6 : 4)]
            : [.. material.At("ruleArr").Items().Select(rule => rule.AsInt()).Concat([0, 0, 0]).Take(3)];
        return doSubTimeLineEvent(block, -1, ruleArr, span);
    }

    static BITEvent doSubTimeLineEvent(BITMediaBlockResource block, int timeLimit, int[] ruleArr, int timeOff)
    {
        BITEventType type = IsShown(block.type) ? BITEventType_Show : BITEventType_BranchTimeline;
        // Rules made for any other kind are dropped, and a Show event carries neither rules nor
        // limit.
        bool hasRules = (int)block.type is 4 or 5 or 6 or 8 or 17 or 18 or 21 or 24 or 25;
        object payload = type == BITEventType_Show
            ? new BITEvent_Show { time = timeOff, type = type, resourceId = block.id, x = -1, y = -1 }
            : new BITEvent_BranchTimeline
            {
                time = timeOff,
                type = type,
                resourceId = block.id,
                subType = BITEventType_Play,
                limitTime = timeLimit,
                ruleArr = hasRules ? ruleArr : null,
            };
        CLog.i(tag_, "AddSubTimeLineEvent_________" + type);
        // The absolute time is copied from the block, so its timeNode must be final before this is
        // called.
        return new() { time = timeOff, type = type, resourceId = block.id, absoluteTime = block.timeNode, obj = payload, debug = "" };
    }

    void OnAPIDataOK(string caption_url, JsonNode materials)
    {
        titleText.Value = LessonData.Instance.lessonName;
        OpenNextVideo(0);
        if (caption_url != "") _mediaPlayer.EnableSubtitles(caption_url);
        resetVideoSubtitlesText();
        AppendJsonBit_MedalState(materials);
        (_curEventIndex, _eventsEnd) = (0, false);
    }

    /// <summary>So that it is ready when its turn comes.</summary>
    void OpenNextVideo(int from)
    {
        // Begins with the given event itself. playingBlock is not set to the video found, so when
        // its turn comes OpenVideo still runs, finds the file already open and only moves it to
        // the right time.
        BITResource video = _bitEvents.Skip(from).Select(e => ResourceOf(e)).FirstOrDefault(block => block.type == ResourceType_Video);
        if (video != null && LocalVideoOf(video) is { Length: > 0 } path) OpenFile(path);
    }
}
