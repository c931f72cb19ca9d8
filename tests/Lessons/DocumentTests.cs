/*
 * Feeds small JSON texts to the BITParse methods and checks the events, resources and materials
 * that come out, including nulls, unknown kinds and values of the wrong type. The checks of
 * resource data share one helper that wraps a fragment in a document with a single resource. The
 * caption test needs a stage and reads back position and colours, and the last test builds the
 * content and looks on disk for the files that the lessons name.
 */
using CSAppScripts;
using CSUtils;
using Xunit;

namespace Lessons;

/// <summary>What lesson documents and materials of the service become. Odd values come from documents that are in use.</summary>
[Collection("stage")]
public class DocumentTests
{
    /// <summary>
    /// Both arguments are pasted in as raw JSON, so type is a bare number such as 4. A resource
    /// whose data became null passes the cast and comes back as null.
    /// </summary>
    static T Data<T>(string type, string data)
    {
        BITParse.ParseEvents($$"""{"resources":[{"id":3,"type":{{type}},"data":{{data}}}]}""", out var resources, false);
        return (T)resources[3].data;
    }

    [Fact]
    public void Delays_add_up_to_times_and_unknown_things_stay_in_place()
    {
        BITEvent[] events = BITParse.ParseEvents("""
            {"resources":[{"id":3,"name":"first","type":1},{"id":3,"name":"second","type":99}],
             "events":[{"time":100080,"type":1,"resourceId":3,"x":-1,"y":-1},{"time":10.9,"type":13,"resourceId":8},
               {"time":19930,"type":12,"resourceId":"3","subType":3,"ruleArr":null}]}
            """, out var resources, true);
        // Each time is a delay after the event before it, and 10.9 counts as 10: 100080, then
        // 100080 + 10 = 100090, then 100090 + 19930 = 120020.
        Assert.Equal([100080, 100090, 120020], events.Select(e => e.absoluteTime));
        Assert.Equal(-1, Assert.IsType<BITEvent_Show>(events[0].obj).x);
        // An event of an unknown type keeps its place and its delay, so the times after it stay
        // right.
        Assert.Null(events[1].obj);
        // The resource id was written as the text "3" and is still read as a number, and a null
        // ruleArr counts as no rule.
        Assert.Equal((BITEventType.BITEventType_Play, false, 3),
            (events[2].Branch.subType, events[2].Branch.HasRule, events[2].resourceId));
        // Both resources have the id 3; the later one wins, although its type 99 is unknown.
        Assert.Equal("second", Assert.Single(resources).Value.name);
        Assert.Empty(BITParse.ParseEvents("", out resources, true));
        Assert.Empty(resources);
    }

    [Fact]
    public void Records_take_what_their_kind_needs()
    {
        // Only the low byte is kept: 260 - 256 = 4.
        Assert.Equal(4, Data<ChordGroupData>("4", """{"capo":260}""").capo);
        // The videos are taken with guideType 1 and dropped with 0.
        Assert.Null(Data<TunerData>("5", """{"guideType":0,"videoArr":["a"]}""").videoArr);
        Assert.Equal(["a"], Data<TunerData>("5", """{"guideType":1,"videoArr":["a"]}""").videoArr);
        Assert.Equal(
            (0.5f, "hi", 420),
            Data<TipsTextData>("13", """{"tips_posx":0.5,"tips_text":"hi","tips_width":420}""") is var caption
                ? (caption.tips_posx, caption.tips_text, caption.tips_width)
                : default);
        Assert.Null(Data<object>("29", """{"url":"a"}"""));
        // An explicit null for the list costs the resource its data, while a missing list becomes
        // an empty one.
        Assert.Null(Data<object>("14", """{"extendInfoArr":null}"""));
        Assert.Empty(Data<ExpandData>("14", "{}").extendInfoArr);
    }

    [Theory]
    [InlineData("""{"type":"demo","show_type":7}""", ResourceType.ResourceType_VideoStaveExternal)]
    [InlineData("""{"type":"score","show_type":5}""", ResourceType.ResourceType_MusicalNotation)]
    [InlineData("""{"type":"image_voice","url":"a"}""", ResourceType.Resourcetype_ImageAndAudio)]
    [InlineData("""{"type":"game","game_type":44,"id":5}""", ResourceType.ResourceType_MusicalBasisGame)]
    [InlineData("""{"type":"Game"}""", ResourceType.ResourceType_Null)]
    public void Materials_become_the_same_records(string material, ResourceType type) =>
        Assert.Equal(type, BITParse.ParseAPIResource(JsonReading.Parse(material)).type);

    [Fact]
    public void A_caption_hangs_on_the_upper_right_corner()
    {
        using StageFixture stage = new();
        var root = new StageEngine.SceneObject("TipsText", typeof(StageEngine.UiRect));
        StageEngine.SceneObject part = new("Text", typeof(StageEngine.UiRect));
        part.Transform.SetParent(root.Transform, false);
        TipsText caption = root.Add<TipsText>();
        (caption.textObj, caption.text, caption.img) = (part, part.Add<StageEngine.Text>(), root.Add<StageEngine.Image>());
        // The screen is given upright, but the caption is placed on the turned one, 1334 wide and
        // 750 high.
        StgUtils.CCanvas.SetScreenSize(750, 1334, false);
        StgUtils.ScreenResolution.setOrientation(false);
        caption.showView(new()
        {
            tips_posx = 0.1f,
            tips_posy = 0.2f,
            tips_color = "ff0000",
            tips_bg_color = "#00000000",
            tips_size = 30,
            tips_width = 300,
            tips_hight = 80,
            tips_text = "do re mi"
        });
        // The offsets run left and down from the corner, hence the signs: 0.1 * 1334 = 133.4 and
        // 0.2 * 750 = 150.
        Assert.Equal((-133.4f, -150f), (MathF.Round(root.Rect.AnchoredPosition.x, 1), MathF.Round(root.Rect.AnchoredPosition.y, 1)));
        Assert.Equal((1f, 0f, 0f, 1f, 0f),
            (caption.text.Color.r, caption.text.Color.g, caption.text.Color.b, caption.text.Color.a, caption.img.Color.a));
    }

    [Fact]
    public void The_lessons_of_the_program_name_only_files_that_it_has()
    {
        var shop = new ContentBuild.Workshop(ContentBuild.Paths.FindRoot());
        shop.Build(false);
        // The lessons must be built first, because the folder searched here belongs to the output
        // of the build.
        string[] lessons = Directory.GetFiles(shop.Output + "/lessons", "*.json");
        Assert.NotEmpty(lessons);
        foreach (string lesson in lessons)
            foreach (System.Text.RegularExpressions.Match file in System.Text.RegularExpressions.Regex.Matches(
                File.ReadAllText(lesson), @"\$\{base\}/(lessons-files/[^""]+)"))
                Assert.True(
                    File.Exists($"{shop.Output}/{file.Groups[1].Value.Replace("lessons-files/", "lessons/")}"),
                    $"{Path.GetFileName(lesson)}: {file.Value}");
    }
}
