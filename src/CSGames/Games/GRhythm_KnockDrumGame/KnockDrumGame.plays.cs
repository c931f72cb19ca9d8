using System.Text.Json.Nodes;
using CSAppScripts;
using CSGames;
using StageEngine;
using Xunit;

namespace Games;

sealed class KnockDrumGame : IGamePlays
{
    const int LeadIn = 4, Questions = 3;
    /// <summary>In the march this note only holds on the one before it.</summary>
    const int Held = 8;

    public IEnumerable<GamePlay> Plays =>
    [
        new(17, "drums on every beat", child => Drum(child, 1), "completed=0 score=300 pass_cut=3"),
        new(17, "forgets every second beat of the tunes", child => Drum(child, 2), "completed=0 score=140 pass_cut=0"),
        new(17, "strikes twice for each beat", child => Drum(child, 1, 2), "completed=0 score=150 pass_cut=0",
            Undisturbed: "The second stroke follows the first at once."),
        new(17, "gets another material during the count", child =>
        {
            PianoWaterfall.StartAnew(child, 17);
            Assert.False(SceneObject.FindComponent<MusicPracticeManager>().runStatus);
            LittleGameBase.BranchPlay(17);
            Drum(child, 1);
        }, "completed=0 score=300 pass_cut=3"),
        new(17, "drums a song with rests and a held note, a little early", DrumSong, "completed=0 score=100 pass_cut=1"),
    ];

    static void DrumSong(Child child)
    {
        const string Address = "http://localhost/song.bgt";
        const int Beats = 9;
        float[] strokes = [4, 6, 6.5f, 7, 9, 11];
        File.WriteAllText(LessonUtil.URLtoLessonPath(Address, false), """
            @Stave{\program 115} @M{\time 4/4 \tempo 60 \key C},`1 `,o; `4 4 8 8 4 `,b o b b b; `4 4 4 4 `,~b b o b;
            """);
        var game = SceneObject.FindComponent<CSGames.KnockDrumGame>();
        JsonNode sample = JsonNode.Parse(game.jsonDataStr)["game_group"]["game_data"][0]["material_data"][0];
        var question = new JsonObject
        {
            ["music_img"] = sample["music_img"].GetValue<string>(),
            ["bgt"] = Address,
            ["play_mode"] = "beat",
            ["start_beat_index"] = 1,
            ["end_beat_index"] = Beats,
            ["pass_rate"] = 100,
            ["target_area"] = new JsonArray([.. Enumerable.Range(0, Beats).Select(_ => new JsonObject
            {
                ["width"] = 0.1,
                ["height"] = 0.1,
            })]),
        };
        game.setData(new JsonObject { ["game_data"] = new JsonArray(new JsonObject { ["material_data"] = new JsonArray(question) }) });
        game.BranchPlay();
        var engine = SceneObject.FindComponent<MusicPracticeManager>();
        child.WaitUntil(() => engine.runStatus, "music");
        foreach (float stroke in strokes)
        {
            child.WaitUntil(() => engine.curPlayTime > stroke - 0.04f, "next stroke");
            child.Tap("TouchArea", 0.5f, 0.2f);
        }
        child.Find("DialogPanel/View/Right");
        // The held note lights up with its first; the two rests stay dark.
        Assert.Equal(Beats - 2, game.stave.Marks.Count(mark => mark.Color.a > 0));
        child.Wait(0.5f);
        child.Tap("DialogPanel/View/Right");
    }

    static void Drum(Child child, int every, int strokes = 1)
    {
        var engine = SceneObject.FindComponent<MusicPracticeManager>();
        for (int question = 0; question < Questions; question++)
        {
            child.WaitUntil(() => engine.runStatus, "music");
            bool isByNote = question == Questions - 1;
            var track = engine.musicScoreRender.trackRenderArr[0];
            float[] places = isByNote ? track.beatWidthOffsetArr : track.tempoWidthOffsetArr;
            for (int beat = LeadIn; beat < (isByNote ? track.beatRenderLength : track.tempoRenderLength); beat += every)
            {
                if (isByNote && beat == Held) continue;
                // A little early or a little late, as it happens.
                child.WaitUntil(() => engine.currentX > places[beat] - beat % 2 * 8, "next beat");
                for (int i = 0; i < strokes; i++) child.Tap("TouchArea", 0.5f, 0.2f);
            }
            child.Find("DialogPanel/View/Right");
            child.Wait(0.5f);
            child.Tap("DialogPanel/View/Right");
        }
    }
}
