/*
 * Plays scores through a MusicalNotationLayer and checks how it judges, waits, counts and colours.
 * Play writes the score to a temporary file, loads it, sets the modes and starts; the tests then
 * step the stage and press keys at chosen times. The layer reports judged beats through
 * staveDataCallback, which collects them in results in the order they arrive.
 */
using CSAppScripts;
using StageEngine;
using Xunit;

namespace Tests.Staff;

/// <summary>The staff that judges on its own, played on keys. A quarter lasts half a second.</summary>
[Collection("stage")]
public sealed class LayerTests : IDisposable
{
    readonly StaffWorld world = new();
    readonly string file = Path.GetTempFileName();
    readonly MusicalNotationLayer layer;
    readonly List<string> results = [];

    public LayerTests()
    {
        Platform.PackagedFolder = PackagedContent.Root + "/content/packaged";
        layer = world.AddLayer();
        // A result reads staff:beat=status, so 0:1=5 is status 5 for the second beat of the first
        // staff.
        layer.staveDataCallback = (_, beat, status, _, staff) => results.Add($"{staff}:{beat}={status}");
    }

    public void Dispose()
    {
        world.Dispose();
        File.Delete(file);
    }

    /// <summary>
    /// The header opens the first measure, so the caller's text must go on inside it. At tempo 120
    /// a 2/4 measure lasts one second.
    /// </summary>
    void Play(string measures, MNGameMode mode)
    {
        File.WriteAllText(file, """@Stave{\program 0}@M{\time 2/4 \tempo 120}""" + measures);
        layer.initData(file, "", "");
        layer.setPlayMode(MNPlayMode.OTGKeyboard);
        layer.setGameMode(mode);
        layer.Play();
    }

    void RunTo(float time)
    {
        // The limit of 1000 steps, ten seconds of stage time, ends the loop when the score stands
        // still. If the time is already reached no step is made, so presses with equal times fall
        // into one frame.
        for (int i = 0; i < 1000 && layer.curPlayTime < time; i++) world.Stage.Step(0.01f);
    }

    /// <summary>Presses are "second:key".</summary>
    [Theory]
    [InlineData("`4 4 `,o c+e+g;", "0.5:60 0.5:64 0.5:67 0.5:72", "0:1=5")] // all in one frame, and a key too many
    [InlineData("`4 4 `,o c+e;", "0.5:60 0.55:60", "0:1=0")]
    [InlineData("`4 4 `,o c;", "0.7:60", "0:1=1")]
    [InlineData("`4 4 `,o c;", "0.35:60", "0:1=0")]
    [InlineData("`4 8 8 `,o c d;", "0.5:60 0.74:62", "0:1=5 0:2=5")] // the second comes before the first is looked at
    [InlineData("`4 8 8 `,o c c;", "0.5:60 0.74:60", "0:1=5 0:2=5")]
    [InlineData("""`4 4 `,o c; @Stave{\program 0 \clef 2}`8 8 4 `,o o c,;""", "0.5:60 0.5:48", "1:2=5")]
    public void Keys_count_around_their_beat(string measures, string presses, string expected)
    {
        // The rest measure at the end keeps the score running until the last note has been judged.
        // With two staves the first one gets the same rest before the second begins, so both are
        // two measures long.
        Play(measures.Replace(" @Stave", "`2 `,o; @Stave") + "`2 `,o;", MNGameMode.Play);
        foreach (string[] press in presses.Split(' ').Select(press => press.Split(':')))
        {
            RunTo(float.Parse(press[0], System.Globalization.CultureInfo.InvariantCulture));
            layer.onKeyDown(int.Parse(press[1]));
            // The key comes up at once, so a beat here is judged by the press and not by how long
            // it is held. For a note due at 0.5, a press at 0.5 gives 5, one at 0.7 gives 1 and
            // one at 0.35 gives 0.
            layer.onKeyUp(int.Parse(press[1]));
        }
        RunTo(1.5f);
        // Rests leave no result. In the row with two staves just staff 1 reports, though both have
        // a note at 0.5.
        Assert.Equal(expected, string.Join(' ', results));
    }

    [Fact]
    public void In_study_mode_the_score_waits_at_a_chord_until_all_its_keys_are_held()
    {
        Play("`4 4 `,o c+e;`2 `,o;", MNGameMode.Study);
        world.Stage.Run(1);
        layer.onKeyDown(60);
        world.Stage.Run(1);
        // Two seconds have passed on the stage, but the score stands at the chord's 0.5 because 64
        // is missing. Key 60 is not released, so pressing 64 completes the chord.
        Assert.Equal(0.5f, layer.curPlayTime, 0.03f);
        Assert.Empty(results);

        layer.onKeyDown(64);
        world.Stage.Run(0.4f);
        Assert.Equal(0.9f, layer.curPlayTime, 0.05f);
        Assert.Equal(["0:1=5"], results);
        SceneObject head = layer.Object.getChildByName("contentNode/part1ContentNode/beatContentNode/ccNode-1/skimageNode-doColor");
        Assert.Equal(layer.rightColor, head.getColor());
    }

    [Fact]
    public void Listening_counts_every_beat_and_a_new_run_begins_at_nothing()
    {
        List<int> counts = [];
        layer.onGameOver = score => counts.Add(score.involveCount);
        Play("`4 4 `,c d;", MNGameMode.Listen);
        // The measure lasts one second, so two seconds carry the run past its end and onGameOver
        // fires. A second count of 4 would mean that the first run was not cleared.
        world.Stage.Run(2);
        layer.Play();
        world.Stage.Run(2);
        Assert.Equal([2, 2], counts);
        Assert.True(layer.enableScroll);
    }

    /// <summary>A right pitch keeps its head and gets a second one beside it.</summary>
    [Theory]
    [InlineData(2, 0, null, "red")]
    [InlineData(0, 0, null, "black")]
    [InlineData(0, 5, -9, "red")]
    [InlineData(0, 5, 3, "black green")]
    public void Stored_results_colour_a_beat_as_it_is_drawn(int liveMode, int status, int? pitch, string expected)
    {
        Play("`2 `,c;", MNGameMode.Listen);
        var track = layer.getTrackRender(0);
        // The node is put together by hand so that results can be stored between initBeatNode and
        // drawBeatNode, which picks the colours from them.
        var node = new MNBeatNode
        {
            beatRender = track.beatRenderArr[0],
            beatRenderArr = track.beatRenderArr,
            measureRender = track.measureRenderArr[0],
            spriteSet = MNSpriteSet.Instance,
            spaceHeight = 16,
            inLiveMode = liveMode,
        };
        node.initBeatNode(0);
        node.beatStatusResultDict = [new() { [0] = status }];
        // Without a pitch the dictionary is left unset, which is not the same as an offset of 0.
        // With status 5, an offset of -9 turns the head red, while 3 keeps it black and adds a
        // green one.
        if (pitch is { } off) node.beatPitchResultDict = [new() { [0] = off }];
        node.drawBeatNode();
        var colors = node.gameObject.getChildren().Where(part => part.Name.EndsWith("doColor")).Select(head => head.getColor());
        // Black stands for whatever is neither red nor green.
        Assert.Equal(expected,
            string.Join(' ', colors.Select(color => color == Color.red ? "red" : color == Color.green ? "green" : "black")));
    }

    [Theory]
    [InlineData(false)]
    [InlineData(true)]
    public void All_notations_of_a_scene_get_their_own_kind_of_text(bool isTablatureFirst)
    {
        // In one case the lyric pool is made before either notation has drawn, so the result must
        // not depend on who comes first.
        if (isTablatureFirst) NotationPools.Make(NotationPools.Lyric);
        const string words = "`4 4 `,c d; @L \"la lu\"";
        world.Strip.initMSData("""@M{\time 2/4}""" + words);
        Play(words, MNGameMode.Listen);
        Assert.Equal(["la", "lu"], world.Strip.Object.GetAllInChildren<TextMesh>().Select(text => text.Value));
        // With the strip gone, changeTrack draws the layer again, and its lyrics must still be
        // Text of size 20 and not the strip's TextMesh.
        EngineObject.DestroyNow(world.Strip.Object);
        layer.changeTrack(0);
        SceneObject content = layer.Object.getChildByName("contentNode");
        Assert.Equal([("la", 20), ("lu", 20)], content.GetAllInChildren<Text>().Select(text => (text.Value, text.Size)));
        Assert.Equal(CCLyricsNode.LyricsFontSize, NotationPools.Take(NotationPools.Lyric).Get<Text>().Size);
    }
}
