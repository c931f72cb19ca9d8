/*
 * Draws short scores and measures the scene nodes that come out: sprite names, local positions and
 * the stem and width data of the beats. Show loads a score into a fresh StaffWorld, and Beat,
 * Measure and Signs find the drawn pieces by node name. No frame is stepped, so the layout is
 * judged as initMSData leaves it. Heights count from the bottom line at 0 to the top line at 80,
 * with 10 to a step, so e lies at 0 and e' at 70.
 */
using com.quorble.MusicalNotation;
using CSAppScripts;
using StageEngine;
using Xunit;

namespace Tests.Staff;

/// <summary>The rules of engraving, on a staff with lines 20 apart.</summary>
[Collection("stage")]
public class DrawingTests
{
    /// <summary>
    /// The index runs on through the score and does not restart at a bar line: with three beats in
    /// measure 0, the first beat of measure 1 is ccNode-3.
    /// </summary>
    static SceneObject Beat(StaffWorld world, int index) => world.Strip.GetbeatContentNode(0).getChildByName("ccNode-" + index);
    static SceneObject Measure(StaffWorld world, int index) => world.Strip.GetMeasureNode1().getChildByName("ccNode-" + index);

    /// <summary>
    /// The caller owns the world and disposes it, hence the using at each call.
    /// </summary>
    static StaffWorld Show(string music)
    {
        var world = new StaffWorld(20);
        world.Strip.initMSData(music);
        return world;
    }

    /// <summary>
    /// The low e expects the Down sprite and the e' an octave higher the Up sprite. A null flag
    /// means that no flag may be drawn, not that the check is skipped.
    /// </summary>
    [Theory]
    [InlineData("`8 4 8 `,e o e;", 0, "noteTailEighthDown")]
    [InlineData("`8 4 8 `,e' o e';", 0, "noteTailEighthUp")]
    [InlineData("`16 16 8 4 `,e e e e;", 0, null)] // beamed
    [InlineData("`8 8 4 `,e o e;", 0, "noteTailEighthDown")] // with a rest for company
    public void Short_notes_have_a_flag_or_a_beam(string bar, int beat, string flag)
    {
        using StaffWorld world = Show("""@M{\time 2/4}""" + bar);
        string[] flags = [.. Beat(world, beat).GetAllInChildren<SpriteRenderer>()
            .Select(r => r.Sprite.Name).Where(n => n.StartsWith("noteTail"))];
        Assert.Equal(flag == null ? [] : [flag], flags);
    }

    /// <summary>Beams by width in staff spaces, from the stems' ends inwards; each is as long as its stems are apart.</summary>
    [Theory]
    [InlineData("`8 8 4 `,e e e;", 1)]
    [InlineData("`8 16 16 4 `,e e e e;", 2)]
    [InlineData("`8. 16 4 `,e e e;", 2)]
    [InlineData("`16 8 16 4 `,e e e e;", 3)] // a stub at each end
    [InlineData("`8 8 4 `,o o e;", 0)]
    public void Beams_join_the_notes_of_a_beat(string bar, int beams)
    {
        using StaffWorld world = Show("""@M{\time 2/4}""" + bar);
        // Beams are told from other pieces by a sprite 12 pixels high directly under the measure
        // node, so a change to that sprite's height breaks the count. For `8. 16 the 2 pieces are
        // one beam across both notes and a stub for the sixteenth.
        var pieces = Measure(world, 0).getChildren().Where(p => p.Get<SpriteRenderer>() is { } r && r.Sprite.Pixels.height == 12).ToArray();
        Assert.Equal(beams, pieces.Length);
    }

    /// <summary>
    /// A rest that fills a 3/4 or 2/4 measure is drawn as pauseWhole though it is written as 2. or
    /// 2, while in 1/4 the quarter rest keeps its own sprite.
    /// </summary>
    [Theory]
    [InlineData("3/4", "`2. `,o;", "pauseWhole")]
    [InlineData("2/4", "`2 `,o;", "pauseWhole")]
    [InlineData("1/4", "`4 `,o;", "pauseQuarter")]
    public void A_silent_measure_has_a_whole_rest_in_every_metre(string time, string bar, string rest)
    {
        using StaffWorld world = Show($$"""@M{\time {{time}}}{{bar}}""");
        Assert.Single(StaffWorld.Pieces(Beat(world, 0), rest));
    }

    /// <summary>Stems end on the beam, which lies above the rest's 55 or below its 0.</summary>
    [Theory]
    [InlineData("`4 4 `,e+d'+e' e;", 0, 1, 0, 300)] // the lowest note is farthest from the middle line
    [InlineData("`16 16 16 16 4 `,c o e f c;", 1, 1, 65, 300)]
    [InlineData("`16 16 16 16 4 `,g' o f' e' c;", 1, -1, -300, -10)]
    public void Stems_follow_the_outer_note_and_keep_beams_off_the_rests(string bar, int beat, int direction, float lowest, float highest)
    {
        using StaffWorld world = Show("""@M{\time 2/4}""" + bar);
        // Direction 1 is a stem going up, -1 one going down. In the first row the heads lie at 0,
        // 60 and 70 around the middle line at 40; the e is 40 away and the e' 30, so the e decides
        // and the stem goes up.
        var stem = world.Strip.GetBeatRender(0, beat);
        Assert.Equal(direction, stem.direction);
        Assert.InRange(stem.endY, lowest, highest);
    }

    /// <summary>
    /// Clef 2 sets the three sharps of A 20 lower than clef 1, and clef 3 sets them 10 lower. The
    /// flats of Bb belong to b at 40 and e' at 70, but their sprites are centred 10 higher, at 50
    /// and 80.
    /// </summary>
    [Theory]
    [InlineData(1, "A", 80, 50, 90)]
    [InlineData(2, "A", 60, 30, 70)]
    [InlineData(3, "A", 70, 40, 80)]
    [InlineData(1, "Bb", 50, 80)] // the belly of a flat, not its middle, lies on the line
    public void Key_signatures_stand_where_their_clef_wants_them(int clef, string key, params int[] heights)
    {
        using StaffWorld world = Show($$"""@Stave{\program 40 \clef {{clef}}}@M{\time 2/4 \key {{key}}}`4 4 `,c d;""");
        Assert.Equal(heights, Signs(world, 0).Select(s => (int)MathF.Round(s.Transform.LocalPosition.y)));
    }

    /// <summary>
    /// The signs come in the order of the node tree, and the tests compare that order too. Their
    /// positions are relative to their parent, so a comparison across the measure must add the
    /// parent's x.
    /// </summary>
    static IEnumerable<SceneObject> Signs(StaffWorld world, int measure) =>
        Measure(world, measure).GetAllInChildren<SpriteRenderer>().Select(r => r.Object).Where(o => o.Name == "imageNode-key");

    [Fact]
    public void A_new_key_takes_back_the_old_one_and_has_room()
    {
        using StaffWorld world = Show("""@M{\time 1/4 \key A}`4 `,c; @M{\key F}`4 `,c;`4 `,c;""");
        // A has three sharps, so three naturals come first, at the heights and in the order of
        // those sharps, followed by the one flat of F.
        Assert.Equal(["inflexionReset 80", "inflexionReset 50", "inflexionReset 90", "inflexionDesc 50"],
            Signs(world, 1).Select(s => $"{s.getSprite().Name} {MathF.Round(s.Transform.LocalPosition.y)}"));
        // It stands between the bar line and the note, and the bar line after the note before.
        float first = Signs(world, 1).Min(s => s.Transform.LocalPosition.x + s.Transform.Parent.LocalPosition.x),
            split = world.Strip.calSplitX(1);
        Assert.True(split < first - 6, $"{split} {first}");
        // The split is measured from the start of the new measure and is negative to its left. The
        // width of the beat before plus the split is thus the distance from that note to the bar
        // line, which must exceed 24, the width of a head.
        Assert.True(-split + 24 < world.Strip.GetBeatRender(0, 0).beatWidth);
    }

    /// <summary>
    /// The d''' is shortened to d'' before drawing. That note lies at 130 and needs lines at 100
    /// and 120; g, lies at -50 and needs -20 and -40; g' at 90 rests on the top line and needs
    /// none.
    /// </summary>
    [Theory]
    [InlineData("d'''+g,", "100 120 -20 -40")] // positions 13 and -5
    [InlineData("g'", "")] // on top of the staff
    [InlineData("c", "-20")]
    public void Ledger_lines_reach_as_far_as_the_notes(string note, string heights)
    {
        using StaffWorld world = Show($$"""@M{\time 1/4}`4 `,{{note.Replace("'''", "''")}};""");
        var lines = Beat(world, 0).getChildren().Where(IsLevelLine).Select(p => MathF.Round(p.Transform.LocalPosition.y));
        Assert.Equal(heights, string.Join(' ', lines));
    }

    /// <summary>
    /// Ledger lines are recognised by shape, not by name: a sprite 4 pixels wide, stretched beyond
    /// 2000 across and kept below 600 in height. The piece must have a sprite.
    /// </summary>
    static bool IsLevelLine(SceneObject piece)
    {
        Rect pixels = piece.getSprite().Pixels;
        Vector3 scale = piece.Transform.LocalScale;
        return pixels.width == 4 && pixels.width * scale.x > 2000 && pixels.height * scale.y < 600;
    }

    [Fact]
    public void Accidentals_of_a_chord_never_touch_and_seconds_share_a_stem()
    {
        using StaffWorld world = Show("""@M{\time 1/4}`4 `,c#+d#+f#;""");
        var signs = StaffWorld.Pieces(Beat(world, 0), "inflexionAsc");
        Assert.Equal(3, signs.Select(s => s.Transform.LocalPosition.x).Distinct().Count());
        var heads = Beat(world, 0).getChildren().Where(p => p.Name == SpritePen.Head).Select(p => p.Transform.LocalPosition.x).ToArray();
        // The heads are read in chord order c, d, f. The d is a second above the c and moves right
        // by more than 20, while the f is a third above the d and returns to the column of the c.
        Assert.Equal((true, true), (heads[1] - heads[0] > 20, heads[0] == heads[2]));
    }

    /// <summary>Heads are 24 wide, flags 20.</summary>
    [Theory]
    [InlineData("`4 8 8 `,c d e;`4 4 `,eb+g+bb c;", 24)]
    [InlineData("`4 8 8 `,c o e;`4 4 `,c c;", 44)]
    [InlineData("`4 16 16 16 16 `,c d e f g;`2 `,c#+d#+f#;", 24)]
    public void A_bar_line_stands_behind_the_last_note_and_before_the_next_accidentals(string bars, float lastWidth)
    {
        using StaffWorld world = Show("""@M{\time 2/4}""" + bars);
        // The offset of measure 1 is the index of its first beat, so first - 1 is the last beat
        // before the bar line. In the second row that beat is a lone eighth, which needs 24 for
        // its head and 20 for its flag, 44 together.
        int first = world.Strip.GetMeasureRender(0, 1).beatOffsetLength;
        float split = world.Strip.calSplitX(1);
        Assert.True(world.Strip.GetBeatRender(0, first - 1).beatWidth + split > lastWidth);
        Assert.All(Beat(world, first).getChildren(), piece => Assert.True(piece.Transform.LocalPosition.x - 7 > split));
    }

    [Fact]
    public void An_accidental_leaves_the_head_before_it_free()
    {
        using StaffWorld world = Show("""@M{\time 1/4}`8 8 `,e eb+gb;""");
        // Accidentals stand left of their own beat's origin, so their x is negative. Adding the
        // width of beat 0 turns it into the distance from the head before.
        float left = StaffWorld.Pieces(Beat(world, 1), "inflexionDesc").Min(sign => sign.Transform.LocalPosition.x) - 7;
        Assert.True(world.Strip.GetBeatRender(0, 0).beatWidth + left > 24);
    }

    [Fact]
    public void Game_heads_of_the_upper_octave_keep_their_own_names()
    {
        // Show is not used here because isGameMode has to be set before initMSData draws the
        // score.
        using var world = new StaffWorld(20);
        world.Strip.isGameMode = true;
        world.Strip.initMSData("""@M{\time 2/4}`4 4 `,c' d';""");
        Assert.Single(StaffWorld.Pieces(Beat(world, 0), "game_do1"));
        Assert.Single(StaffWorld.Pieces(Beat(world, 1), "game_re"));
    }

    [Fact]
    public void Marks_of_one_note_stand_apart()
    {
        using StaffWorld world = Show(
            """
            {"format":"score","measures":[{"time":[1,4]}],
             "tracks":[{"bars":[{"beats":[{"d":4,"fermata":true,"n":[{"p":76,"accent":true,"heavy":true,"finger":2}]}]}]}]}
            """);
        // The names are listed from the lowest mark to the highest. Finger 2 is drawn with the
        // sprite index_3.
        float[] heights =
        [
            .. new[] { "index_3", "accented", "heavyAccented", "fermata" }.Select(name =>
                Assert.Single(StaffWorld.Pieces(Beat(world, 0), name)).Transform.LocalPosition.y)
        ];
        // Sorting must change nothing, which proves the order; the next check wants more than 15
        // between neighbours.
        Assert.Equal(heights.Order(), heights);
        Assert.All(heights.Zip(heights.Skip(1)), pair => Assert.True(pair.Second - pair.First > 15));
    }
}
