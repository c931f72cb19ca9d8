using System.Text.Json.Nodes;
using CSAppScripts;
using StageEngine;
using Xunit;

namespace Games;

sealed class SlotMachines : IGamePlays
{
    public IEnumerable<GamePlay> Plays =>
    [
        new(60, "claps the fruit back", child => Play(child, "FruitsContent", 9), "completed=0 getStar=3 isCanNextQuestion=False"),
        new(60, "needs a second attempt and misses again", MissTwice, "completed=0 getStar=1 isCanNextQuestion=False"),
        new(61, "drums the rhythm back, a little early", child => Play(child, "NoteContent", 9, early: 0.06f), "completed=0 score_level=0"),
        new(61, "stops drumming after the first note", DrumOnce, "completed=2 score_level=0"),
        new(61, "drums well and is impatient for the next rhythm", DrumAndHurry, "completed=0 score_level=0"),
        new(60, "taps once more in a long note", TapInLongNote, "completed=0 getStar=3"),
        new(60, "claps dots, a triplet and a held note back", child => PlayOther(child, "FruitsContent", -0.04f), "completed=0 getStar=3"),
        new(61, "drums dots, a triplet and a held note back, a little early",
            child => PlayOther(child, "NoteContent", 0.04f), "completed=0 score_level=0"),
        new(60, "wins, and then only waits", WinAndWait, null, Leaves: true),
        new(60, "presses while the game is still explained", child => PressEarly(child, "FruitsContent"), "completed=0 getStar=3"),
        new(61, "presses while the game is still explained", child => PressEarly(child, "NoteContent"), "completed=0 score_level=0"),
    ];

    static void PlayOther(Child child, string row, float early)
    {
        const string Address = "http://localhost/rhythm.bgt";
        File.WriteAllText(LessonUtil.URLtoLessonPath(Address, false), """
            @Stave{\program 115} @M{\time 4/4 \tempo 100 \key C},`4. 8 8:3 8:3 8:3 4 `,b b b b b b; `8 8 4 8 4 8 `,~b b o b b b;
            """);
        CSGames.LittleGameBase game = SceneObject.FindComponent<CSGames.RhythmSlotMachine>();
        JsonNode material = JsonNode.Parse(game.jsonDataStr)["game_group"];
        material["game_data"][0]["material_data"][0]["itemList"] = new JsonArray(new JsonObject { ["bgt"] = Address, ["bgMusic"] = "" });
        ((CSGames.RhythmSlotMachine)game).SetData(material.ToJsonString());
        game.BranchPlay();
        Play(child, row, 10, early: early);
        Image tie = Assert.Single(SceneObject.FindComponents<Image>(), image => image.Name == "Tie");
        Assert.False(tie.Transform.Parent.Find("Dot").Object.Active);
        child.AwaitPost("completed=0");
        Assert.Equal(1, CaughtPart);
    }

    /// <summary>The first rhythm lies there at once; the turn waits for the host.</summary>
    static void PressEarly(Child child, string row)
    {
        var game = SceneObject.FindComponent<CSGames.RhythmSlotMachine>();
        var engine = SceneObject.FindComponent<MusicPracticeManager>();
        game.SetData(JsonNode.Parse(game.jsonDataStr)["game_group"].ToJsonString());
        child.Tap("SlotMachine/PlayButton");
        Assert.True(engine.runStatus && !child.Sees("bg1/Image"));
        child.Wait(1);
        child.Pose("early");
        child.WaitUntil(() => !engine.runStatus, "end of the demonstration");
        child.Wait(0.3f);
        game.BranchPlay();
        child.Wait(0.3f);
        Assert.True(AudioManager.Instance.isPlaying && !child.Sees("centerBg"));
        TapBack(child, row, 9);
    }

    static float CaughtPart => (float)JsonNode.Parse(Classroom.Posted("result_data"))["percentage"];

    /// <summary>Each pause costs the rhythm, and the next press draws another.</summary>
    static void DrumOnce(Child child)
    {
        var engine = SceneObject.FindComponent<MusicPracticeManager>();
        child.Tap("SlotMachine/PlayButton");
        child.Wait(1);
        Pause(child);
        child.Pose("paused while it spins");
        child.Tap("SlotMachine/PlayButton");
        Assert.True(child.Sees("bg1/Image"));
        child.Wait(1);
        child.Tap("SlotMachine/PlayButton");
        child.Wait(1);
        Pause(child);
        child.Wait(8);
        child.Pose("paused while it drums");
        Assert.False(engine.runStatus || child.Sees("bg1/Image"));
        Play(child, "NoteContent", 1);
        child.AwaitPost("completed=2");
        Assert.InRange(CaughtPart, 0.2f, 0.5f);
    }

    /// <summary>The next rhythm waits until this one has been reported.</summary>
    static void DrumAndHurry(Child child)
    {
        Play(child, "NoteContent", 9);
        child.Tap("SlotMachine/PlayButton");
        child.Tap("SlotMachine/PlayButton");
        Assert.False(child.Sees("bg1/Image"));
    }

    static void WinAndWait(Child child)
    {
        Play(child, "FruitsContent", 9);
        child.AwaitPost("getStar=3");
        child.AwaitPanel();
        child.Wait(2);
        child.Tap("View/Again");
        child.Wait(175);
        child.AwaitPost("getStar=0");
        child.GoOn();
        child.Wait(1);
        child.Tap("Canvas/Back");
    }

    /// <summary>The stray tap lies nearer to the next note, whose fruit must stay.</summary>
    static void TapInLongNote(Child child)
    {
        var engine = SceneObject.FindComponent<MusicPracticeManager>();
        bool IsLong() => engine.musicScoreRender.trackRenderArr[0].beatRenderArr[0].duration == 2;
        for (int spins = 0; spins == 0 || !IsLong(); spins++)
        {
            Assert.InRange(spins, 0, 80);
            child.Tap("SlotMachine/PlayButton");
            child.Wait(0.2f);
            child.Tap("SlotMachine/PlayButton");
        }
        child.WaitUntil(() => !engine.runStatus, "end of the demonstration");
        child.WaitUntil(() => engine.runStatus, "turn of the child");
        foreach (float time in (float[])[0, 0.8f, 1.5f, 2.25f])
        {
            child.WaitUntil(() => engine.curPlayTime > time, "next tap");
            child.Tap("SlotMachine/TouchImg");
        }
        child.WaitUntil(() => !engine.runStatus, "end of the turn");
    }

    static void MissTwice(Child child)
    {
        Play(child, "FruitsContent", 1, pauses: true);
        child.GoOn();
        Assert.InRange(CaughtPart, 0.2f, 0.5f);
        Play(child, "FruitsContent", 0);
    }

    /// <summary>Spins, stops, listens, then taps the first so many notes as they go by.</summary>
    static void Play(Child child, string row, int taps, bool pauses = false, float early = 0)
    {
        child.Tap("SlotMachine/PlayButton");
        child.Wait(1);
        child.Tap("SlotMachine/PlayButton");
        var engine = SceneObject.FindComponent<MusicPracticeManager>();
        if (pauses)
        {
            child.Wait(1);
            Pause(child);
            child.WaitUntil(() => !engine.runStatus, "end of the demonstration");
            // In the prompt, then in the count-in.
            child.Wait(0.2f);
            Pause(child, 8);
            child.WaitUntil(() => !AudioManager.Instance.isPlaying, "end of the prompt");
            child.Wait(2);
            Pause(child);
        }
        child.Wait(1.5f);
        child.Pose("rhythm");
        child.WaitUntil(() => !engine.runStatus, "end of the demonstration");
        TapBack(child, row, taps, early);
    }

    static void TapBack(Child child, string row, int taps, float early = 0)
    {
        var engine = SceneObject.FindComponent<MusicPracticeManager>();
        child.WaitUntil(() => engine.runStatus, "turn of the child");
        var beats = engine.musicScoreRender.trackRenderArr[0].beatRenderArr.Where(beat =>
            beat.isEmpty != 1 && child.Sees(row + "/FruitItem" + beat.beatRenderIndex))
            .ToArray();
        foreach (var beat in beats.Take(taps))
        {
            child.WaitUntil(() => engine.curPlayTime > beat.beatOffsetTime - early, "next beat");
            child.Tap("SlotMachine/TouchImg");
        }
        child.WaitUntil(() => !engine.runStatus, "end of the turn");
    }

    static void Pause(Child child, float seconds = 3)
    {
        child.Tap("Canvas/PlayCtrl");
        child.Wait(seconds);
        Assert.False(SceneObject.FindComponent<MusicPracticeManager>().runStatus);
        Assert.NotEqual(1, child.Find("SlotMachine/TouchImg").Get<CanvasGroup>().Alpha);
        child.Tap("Canvas/PlayCtrl");
    }
}
