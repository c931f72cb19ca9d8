/*
 * Checks how the score view lays out, plays and scrolls a score, on a workbench scene without a
 * game around it. A score is given first, as a file, a text or parsed data, and initUI then builds
 * the rows for a layout and a kind of sheet. Building takes some frames, so the tests wait before
 * they look at nodes. Results are read from the layer's state, from its callbacks and from the
 * places and colours of the nodes on the screen.
 */
using com.quorble.BGT;
using com.quorble.BGT.structs;
using Games;
using MultiScore;
using StageEngine;
using StgComm;
using Xunit;

namespace Tests.MultiScore;

[Collection("stage")]
public sealed class LayerTests : ScreenRoom
{
    static string Band => Platform.PackagedFolder + "/bgt/band.bgt";

    public LayerTests(Classroom room) : base(room)
    {
        CSceneManager.Open("MultiScoreBench");
        // The layer is used once the workbench shows its tools; before that the scene is still
        // being built.
        Child.WaitUntil(() => Child.Sees("Tools/Play"), "workbench");
        Child.Wait(0.2f);
    }

    /// <summary>
    /// With track -1 the kind of sheet chooses its rows, which may be several; a number asks for
    /// that track.
    /// </summary>
    void Show(ShowMode mode, ScoreType type, int track = -1)
    {
        Layer.initData(Band, null, 0, true, 0);
        Layer.initUI(mode, type, track, true, true);
        Child.Wait(0.4f);
    }

    /// <summary>
    /// Each row is written as its kind and the index of its track. A kind may bring rows of another
    /// one along: guitar tabs of track 0 come with the numbered notation and the lyrics of track 1.
    /// </summary>
    [Theory]
    [InlineData(ScoreType.MusicalNotation, -1, "MusicalNotation 2, MusicalNotation 3, Lyrics 1")]
    [InlineData(ScoreType.GuitarTabs, -1, "GuitarTabs 0, NumberedNotation 1, Lyrics 1")]
    [InlineData(ScoreType.NumberedNotation, 1, "NumberedNotation 1, Lyrics 1")]
    [InlineData(ScoreType.ChordTabs, -1, "ChordName 0, Lyrics 1")]
    [InlineData(ScoreType.JazzDrum, 4, "JazzDrum 4, Lyrics 1")]
    public void Each_sheet_shows_its_rows_and_reaches_every_moment_once_in_all_layouts(ScoreType type, int track, string rows)
    {
        foreach (ShowMode mode in Enum.GetValues<ShowMode>())
        {
            Show(mode, type, track);
            Assert.Equal(rows, string.Join(", ", Layer.ShowTrackList.Select(row => $"{row.trackType} {row.trackIndex}")));
            room.TakePicture($"multi-{type}-{mode}");
            // Chord sheets are played in the horizontal layout alone; for the others the check
            // ends with their rows.
            if (type == ScoreType.ChordTabs && mode != ShowMode.Horizontal) continue;

            List<int> reached = [];
            int clicks = 0;
            Layer.onMicroBeatCollisionDelegate = (index, _) => reached.Add(index);
            Layer.onTempoCollisionDelegate = (_, _) => clicks++;
            // Twelvefold speed also tests that moments passed within the same frame are each
            // reported.
            Layer.speedValue = 12;
            Layer.Play();
            Child.WaitUntil(() => Layer.IsGameEnd, "end");
            // A little more time lets a callback that comes after the end spoil the lists below.
            Child.Wait(0.1f);
            Assert.True(Layer.IsGameEnd);
            // The indexes must run from 0 to the last without a gap, a repeat or a change of
            // order.
            Assert.Equal(Enumerable.Range(0, Layer.getTrackRender(Layer.ShowTrackList[0].trackIndex).microBeatRenderLength), reached);
            // Clicks of the beat are reported in the vertical layout, one for each of 48 beats,
            // and not in the other two.
            Assert.Equal(mode == ShowMode.Vertical ? 48 : 0, clicks);
        }
        Assert.Empty(room.Faults);
    }

    /// <summary>A tie from the line above, a new key over the strings, and the fingers of a chord.</summary>
    [Theory]
    [InlineData(ScoreType.GuitarTabs, @"@Stave{\program 25 \tune 64,59,55,50,45,38}", "4:2 2:1 3:0 4:2")]
    [InlineData(ScoreType.NumberedNotation, @"@Stave{\program 0}", "f d e f")]
    [InlineData(ScoreType.MusicalNotation, @"@Stave{\program 0}", "c_1+e_3+g_5 c_1+f_4+a_5 c e")]
    public void What_belongs_to_a_line_stays_in_it(ScoreType type, string track, string notes)
    {
        // The sign ~ ties a measure to the one before. Five measures follow each other, with the
        // new key ahead of the fourth, so that lines begin with ties and a change of key.
        string first = $"`4 4 4 4 `,{notes}; ", tied = $"`4 4 4 4 `,~{notes}; ";
        Layer.initScoreStr($$"""{{track}} @M{\time 4/4 \key C}, {{first}}{{tied}}{{tied}}@M{\key G}, {{tied}}{{tied}}""", false);
        Layer.initUI(ShowMode.Page, type, 0, false, false);
        Child.Wait(0.4f);
        // The second line is examined, as it is the one that can receive a tie from above.
        SceneObject line = Child.Find("lineNode-1");
        Vector3[] edges = new Vector3[4], corners = new Vector3[4];
        line.Rect.WorldCorners(edges);
        float unit = line.Rect.WorldScale.x;
        foreach (Image piece in line.GetAllInChildren<Image>())
        {
            piece.Rect.WorldCorners(corners);
            // Signs may stand up to 30 units left of the line, measured in the scale of the
            // screen; a tie drawn from the line above would reach further out or higher.
            Assert.InRange(corners.Min(corner => corner.x), edges[0].x - 30 * unit, float.MaxValue);
            Assert.InRange(corners.Max(corner => corner.y), float.MinValue, edges[1].y + unit);
        }
    }

    [Fact]
    public void Loudness_is_written_between_the_hands()
    {
        Layer.initData(Platform.PackagedFolder + "/bgt/minuet.bgt", null, 0, true, 0);
        Layer.initUI(ShowMode.Page, ScoreType.MusicalNotation, -1, false, true);
        // Lines are built one after another over several frames; looking earlier would miss the
        // later ones.
        Child.WaitUntil(() => Layer.reloadCoroutineDone, "all lines");
        MNSpriteSet signs = MNSpriteSet.Instance;
        int seen = 0;
        for (int line = 0; line < Layer.totalLine; line++)
        {
            Image[] pieces = [.. SceneObject.Find("lineNode-" + line).GetAllInChildren<Image>()];
            Rect[] heads = [.. pieces.Where(piece => piece.Sprite == signs.noteHeadQuarter || piece.Sprite == signs.noteHeadHalf).Select(BoxOf)];
            foreach (Image sign in pieces.Where(piece => piece.Sprite == signs.dynamic_p || piece.Sprite == signs.dynamic_mf))
            {
                seen++;
                Assert.DoesNotContain(heads, head => head.Overlaps(BoxOf(sign)));
            }
        }
        // Without this count the test would also pass if no loudness sign were drawn at all.
        Assert.Equal(2, seen);

        static Rect BoxOf(Image piece) => Child.BoxOf(piece.Object);
    }

    /// <summary>Though only one hand has an accidental at the start of a measure.</summary>
    [Fact]
    public void The_clefs_of_both_hands_stand_one_below_the_other()
    {
        // The upper hand has a sharp in its second measure and the lower hand has none, so widths
        // reserved for accidentals differ between the two rows.
        Layer.initScoreStr("""
            @Stave{\program 0 \part 1} @M{\time 4/4 \key C}, `2 2 `,c e; `2 2 `,d# e; @Stave{\program 0 \clef 2 \part 1} `1 `,c,; `1 `,g,;
            """, false);
        Layer.initUI(ShowMode.Page, ScoreType.MusicalNotation, 0, false, false);
        Child.Wait(0.4f);
        float LeftOf(Sprite clef) => Child.Find("lineNode-0").GetAllInChildren<Image>().First(image => image.Sprite == clef).Rect.Position.x;
        Assert.Equal(LeftOf(MNSpriteSet.Instance.highG2), LeftOf(MNSpriteSet.Instance.lowF4), 0.01f);
    }

    [Fact]
    public void A_tap_moves_the_judge_line_and_the_clicks_go_on_from_there_to_the_end_of_the_section()
    {
        Show(ShowMode.Vertical, ScoreType.MusicalNotation);
        Assert.True(Child.Sees("lineNode-0/stringNode/staveLeft"));
        LineInfor second = Layer.multipleLineRenderArr[1];
        // A tap near the left edge of the second line leads to the first moment of that line.
        Child.Tap("lineNode-1/stringNode/stringContentNode-0", 0.02f, 0.5f);
        Assert.Equal((1, second.microBeatStartIndex), (Layer.CurLineIndex, Layer.CurMicroBeatIndex));

        List<int> clicks = [];
        bool isOver = false;
        Layer.onTempoCollisionDelegate = (index, _) => clicks.Add(index);
        Layer.onSectionOverDelegate = () => isOver = true;
        // Measures count from zero: measure 4 holds the beats 4 * 4 = 16 to 19. The section must
        // end before a click 20 is reported.
        Layer.setMeasureSectionIndex(4, 4);
        Layer.Play();
        Child.WaitUntil(() => isOver, "end of the section");
        Assert.Equal([16, 17, 18, 19], clicks);
    }

    [Fact]
    public void A_picture_of_a_long_score_shows_its_last_line_and_leaves_the_screen_as_it_was()
    {
        string measures = string.Concat(Enumerable.Repeat("`4 4 4 4 `,c e g e; ", 40)), path = "";
        // The picture is made over several frames, and its path arrives through the callback;
        // until then path stays as it was.
        MNCaptureTools.Capture(@"@Stave{\program 0} @M{\time 4/4 \tempo 90 \key G}, " + measures, "长歌", "练习", "小乐队", saved => path = saved);
        Child.WaitUntil(() => path != "", "picture");
        Texture picture = Texture.Decode(File.ReadAllBytes(path));
        if (Environment.GetEnvironmentVariable("PICTURES") is { } folder) File.Copy(path, folder + "/multi-capture.png", true);
        // Higher than two screens, so the picture cannot be a mere copy of what the screen shows.
        Assert.True(picture.Height > 2 * Platform.ScreenHeight);
        // The last line lies just above a margin of 200; rows count from the bottom.
        Assert.Contains(picture.GetPixels()[(210 * picture.Width)..(290 * picture.Width)], pixel => pixel.r < 60 && pixel.a > 200);

        Child.Wait(0.1f);
        // No score is loaded here: the layer must still hold the one of the workbench, with its
        // title and its uncoloured notes, after the long score was drawn.
        Layer.initUI(ShowMode.Vertical, ScoreType.MusicalNotation, -1, false, true);
        Assert.Equal(("小星星", Color.black), (Layer.musicScoreRender.title, HeadColor(2, 0, 0)));
        Assert.Empty(room.Faults);
    }

    [Fact]
    public void A_score_that_cannot_be_read_ends_in_a_message()
    {
        Layer.initScoreStr("no score", false);
        // Building and playing go on as if the score had been read; neither may throw, and the run
        // must not start.
        Layer.initUI(ShowMode.Vertical, ScoreType.MusicalNotation, -1, false, true);
        Layer.Play();
        Child.Wait(0.1f);
        Assert.True(Child.Sees("failureNode/Text"));
        Assert.Equal(0, Layer.IsRun);
    }

    [Fact]
    public void A_swipe_turns_one_page_and_a_short_pull_none()
    {
        Show(ShowMode.Page, ScoreType.MusicalNotation);
        SceneObject paper = Child.Find("scrollViewNode");
        // A pull of 40 springs back to page 0, one of 300 to the left turns to page 1, and the
        // next turns back. The last one finds no page before the first and stays there.
        foreach ((float pull, int page) in new[] { (-40f, 0), (-300f, 1), (300f, 0), (300f, 0) })
        {
            Child.Drag(paper, Child.PlaceOf(paper) + new Vector2(pull, 0));
            Child.Wait(0.4f);
            // Page n stands where the content is moved left by n page widths; the dot of the same
            // number takes the highlight colour.
            Assert.Equal(-Layer.contentSize.x * page, Layer.contentNode.Rect.AnchoredPosition.x, 0.5f);
            Assert.Equal(Color.Parse("FF871B"), Child.Find($"DotLayer/{page}").Get<Image>().Color);
        }
    }

    [Fact]
    public void The_strip_begins_again_at_its_loop_until_that_is_cleared()
    {
        Show(ShowMode.Horizontal, ScoreType.GuitarTabs);
        Layer.setCycleSelectFromTo(2, 3);
        float[] measures = Layer.getTrackRender(0).measureWidthOffsetArr;
        // Both ends belong to the loop: it reaches from the start of measure 2 to the start of
        // measure 4. Once it is set, the strip stands at its end.
        Assert.Equal((-measures[4], measures[4] - measures[2]), (Layer.curContentX, Layer.cycleSelectedNode.Rect.Size.x));
        Layer.Reset();
        room.TakePicture("multi-loop");
        // Reset goes to the start of the loop, moment 8 at 5 seconds, and not to the start of the
        // piece.
        Assert.Equal((8, 5f), (Layer.CurMicroBeatIndex, MathF.Round(Layer.CurPlayTime, 2)));
        Layer.clearCycleSelect();
        Layer.Reset();
        Assert.Equal(0, Layer.CurMicroBeatIndex);
        Assert.False(Child.Sees("cycleSelectedNode"));
    }

    [Fact]
    public void Lines_scroll_by_themselves_to_the_last_one()
    {
        Show(ShowMode.Vertical, ScoreType.MusicalNotation);
        Layer.startAutoScroll();
        // Fifty times faster, to keep the wait for the last line short.
        Layer.scrollModeSpeed *= 50;
        Assert.False(Child.Sees("judgeLineNode"));
        Child.WaitUntil(() => !Layer.isScrollingMode, "end of the scrolling");
        Assert.True(Child.Sees($"lineNode-{Layer.totalLine - 1}") && Layer.judgeLineNode.Active);
        // At the end the bottom of the content meets the bottom of the visible area, with at most
        // 30 units of empty space below it.
        Assert.InRange(Layer.contentNode.Rect.AnchoredPosition.y + Layer.scrollRect.Rect.Size.y - Layer.TotalHeight, -1, 30);
    }

    [Fact]
    public void A_score_that_the_caller_has_read_is_shown_from_the_track_it_names()
    {
        Layer.setBgtInfor(BGTParse.parse(Band, new BgtConfig(0)), 0, 0);
        Layer.initUI(ShowMode.Horizontal, ScoreType.AITrainer, -1, true, true);
        Child.Wait(0.1f);
        // Track -1 leaves the choice to the track named when the score was handed over, so a
        // single row is shown.
        Assert.Equal(TrackType.GuitarTabs, Assert.Single(Layer.ShowTrackList).trackType);
        Assert.NotNull(Layer.FindBeatNode(0, 0, 0, 0, -1));

        IntPtr layout = Layer.MusicScoreRenderPtr;
        float width = Layer.TotalWidth;
        // Handing a finished layout back must reuse it: the pointer and the width stay the same
        // even though another note width is asked for.
        Layer.setBgtRenderPtr(layout);
        Layer.initUI(ShowMode.Horizontal, ScoreType.AITrainer, -1, true, true, new() { baseNoteWidth = 90 });
        Assert.Equal((layout, width), (Layer.MusicScoreRenderPtr, Layer.TotalWidth));
        Assert.Empty(room.Faults);
    }
}
