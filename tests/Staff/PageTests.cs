/*
 * Checks a score laid out as a page of lines: whether the judge line and the view follow the
 * playing time, whether ties, bar lines and hairpins are drawn on both sides of a line's end, and
 * whether a tap moves the judge line. The constructor sets up the strip of a fresh StaffWorld, and
 * each test then gives it a score, through Show or as notation text. The tests run the stage for
 * some seconds and read the result from callbacks and from nodes found by name.
 */
using com.quorble.MusicalNotation;
using CSAppScripts;
using StageEngine;
using Xunit;

namespace Tests.Staff;

/// <summary>The strip as a page. Its lines hold one measure of two seconds each and are 160 high, in a view of 400.</summary>
[Collection("stage")]
public sealed class PageTests : IDisposable
{
    readonly StaffWorld world = new(10);
    readonly MusicalNotationGameLayer strip;

    public PageTests()
    {
        strip = world.Strip;
        strip.initUI(50, 10, 120, 0, true, 200, false, true, false);
    }

    public void Dispose() => world.Dispose();

    SceneObject Page => strip.Object.getChildByName("multipleContentNode");
    /// <summary>
    /// Looked up anew at each read, because the judge line changes its parent as it goes from line
    /// to line. Single fails the test if the page holds none or more than one.
    /// </summary>
    SceneObject JudgeLine => Page.GetAllInChildren<Image>().Single(image => image.Name == "judgeLineNode").Object;
    string JudgedLine => JudgeLine.getParent().getParent().Name;

    /// <summary>
    /// Writes equal bars of four notes at tempo 120, so beat i falls at i / 2 seconds. The first
    /// measure carries the tempo and the rest are empty objects, so measures must be at least 1:
    /// Repeat throws on a negative count.
    /// </summary>
    void Show(int measures, string ranges = "")
    {
        string bars = string.Join(',', Enumerable.Repeat("""{"beats":[{"n":[{"p":60}]},{"n":[{"p":62}]},{"n":[{"p":64}]},{"n":[{"p":65}]}]}""", measures));
        string more = string.Concat(Enumerable.Repeat(",{}", measures - 1));
        strip.initMSData($$"""{"format":"score","measures":[{"tempo":120}{{more}}],"ranges":[{{ranges}}],"tracks":[{"bars":[{{bars}}]}]}""");
    }

    [Theory]
    [InlineData(7, 321)]
    [InlineData(2, 0)] // all of it is in view
    public void The_judge_line_walks_down_the_page_and_the_view_follows(int measures, float scrolled)
    {
        List<int> beats = [], bars = [];
        int ends = 0;
        strip.onBeatCollisionEvent = (_, _, beat) => beats.Add(beat);
        strip.onMeasureCollisionEvent = (_, measure) => bars.Add(measure);
        strip.onGameOverEvent = () => ends++;
        Show(measures);
        strip.Play();
        world.Stage.Run(2.2f);
        // At 2.2 s the cursor is in the second measure. Beats 1 to 4 were met at 0.5, 1, 1.5 and 2
        // s; beat 0, where the cursor begins, is not reported.
        Assert.Equal("lineNode-1", JudgedLine);
        Assert.Equal([1, 2, 3, 4], beats);
        world.Stage.Run(2);
        Assert.Equal(scrolled, Page.getPosition().y);
        // With 7 measures this fails if the page keeps a node for every line instead of those near
        // the view.
        Assert.InRange(Page.getChildren().Count(line => line.Name.StartsWith("lineNode-")), 2, 5);

        world.Stage.Run(10);
        // Range takes a start and a count, so 7 measures give beats 1 to 27.
        Assert.Equal(Enumerable.Range(1, 4 * measures - 1), beats);
        Assert.Equal(Enumerable.Range(1, measures), bars);
        Assert.Equal(1, ends);
        strip.Reset();
        Assert.Equal(("lineNode-0", 0f), (JudgedLine, Page.getPosition().y));
    }

    [Fact]
    public void A_tie_is_seen_on_both_sides_of_a_line_s_end_and_only_the_last_line_ends_the_piece()
    {
        strip.initMSData("""@M{\time 4/4 \tempo 120}`4 4 4 4 `,c d e f+a; `4 4 4 4 `,~f+a e d c;""");
        SceneObject[] lines = [.. Enumerable.Range(0, 2).Select(line => Page.getChildByName($"lineNode-{line}/contentNode/part1ContentNode"))];
        Assert.Equal([1, 1], lines.Select(line => StaffWorld.Pieces(line.getChildByName("beatContentNode"), "tile").Length));
        // One bar at the end of the first line; one before the last line, and the two of the end.
        Assert.Equal([1, 3], lines.Select(line => line.getChildByName("measureContentNode").GetAllInChildren<SpriteRenderer>()
            .Count(bar => MathF.Abs(bar.Transform.LocalScale.y * bar.Sprite.Pixels.height / bar.Sprite.PixelsPerUnit - 40) < 0.1f)));
    }

    [Fact]
    public void A_hairpin_goes_on_over_the_end_of_a_line()
    {
        Show(3, """{"kind":"crescendo","from":[0,2],"to":[1,1]}""");
        for (int line = 0; line < 2; line++)
        {
            SceneObject beats = Page.getChildByName($"lineNode-{line}/contentNode/part1ContentNode/beatContentNode");
            SceneObject mark = beats.getChildByName("ccNode-CrescendoRender1");
            float middle = mark.Transform.LocalPosition.x + mark.Transform.Child(0).LocalPosition.x;
            // Beats are counted through the whole piece. The first half starts at beat 2, where
            // the hairpin begins; the second starts at beat 4, the first beat of the next line.
            float from = strip.GetBeatRender(0, line == 0 ? 2 : 4).beatOffsetWidth;
            Assert.InRange(middle - from, 40, 150);
        }
    }

    [Fact]
    public void A_tap_puts_the_judge_line_on_a_beat_and_play_goes_on_from_there()
    {
        List<int> beats = [];
        strip.onBeatCollisionEvent = (_, _, beat) => beats.Add(beat);
        Show(4);
        strip.EnableSelectBeat = true;
        Vector3 head = Page.getChildByName("lineNode-1/contentNode/part1ContentNode/beatContentNode/ccNode-6").Transform.Position;
        strip.onScrollClick(null, new PointerEvent { Position = new Vector2(head.x + 5, head.y) });
        // Beat 6 lies at 6 * 0.5 = 3 s, in the second measure and so on the second line.
        Assert.Equal((3f, "lineNode-1"), (strip.CurPlayTime, JudgedLine));
        strip.Play();
        world.Stage.Run(1.2f);
        // From 3 s to 4.2 s the cursor meets beats 7 and 8. The tapped beat itself is not
        // reported.
        Assert.Equal([7, 8], beats);
    }
}
