/*
 * Tests the sing-along, game 93, from the fetching of a song to the saved work. Answers of the
 * service are scripted through its faults before the game opens, because the child's own song is
 * requested at the opening. The simulated child then sings pitches, and the tests read the score,
 * the texts and the journal, or call the game layer directly through its static reference.
 */
using System.Text.Json.Nodes;
using CSAppScripts;
using CSGames;
using SampleService;
using StageEngine;
using StgComm;
using Xunit;

namespace Games;

public sealed partial class SessionTests
{
    /// <summary>
    /// Follows one creation from its fetching through the recording and the shared work to the
    /// submission as homework.
    /// </summary>
    [Fact]
    public void A_stored_creation_is_sung_on_the_stage_and_kept_as_a_work()
    {
        Enter();
        var creation = new JsonObject { ["ms"] = @"@Stave{\program 0} @M{\time 4/4 \tempo 96 \key C}, `1 `,o; `4 4 2 `,c e g;" };
        var answer = new JsonObject { ["error"] = 0, ["data"] = new JsonObject { ["creation_data"] = creation } };
        // The fault mechanism is used here for a good answer: it puts this body in the place of
        // what the service would send.
        room.Service.Faults.Next("product/get", Fault.Body(answer.ToJsonString()));
        Assert.True(GameCatalog.Open(93, "小小歌唱家"));
        Press("StartRecordBtn");
        Press("RecordTipPanel/View/Right");
        // The score asks for c, e and g. The second note sung is 62, a d instead of the e at 64,
        // so two of three count.
        SingFruitGame.Sing(Child, [(4, 60), (5, 62), (6, 67)]);
        Child.Wait(0.5f);
        Assert.Equal("2/3", Child.Read("PerformTop/Score"));

        // The preview and the saved work depend on the finished film, so both waits have limits
        // far above the usual.
        Child.WaitUntil(() => Child.Sees("Btn_Share"), "preview", 600);
        Press("Btn_Share");
        Child.WaitUntil(() => room.Journal.For("product/save").Length == 1, "saved work", 3000);
        // Takes the latest token request, since others may have been made before it.
        JournalEntry token = room.Journal.For("play_score_upload_token")[^1];
        Assert.Equal(("1", "1"), (token["is_create"], token["is_product"]));
        Assert.Equal("93", room.Journal.For("product/save")[0]["creation_id"]);
        Press("ShareWXPanel/View/Right");
        Press("Btn_SubmitB");
        Press(Panel + "/View/Continue");
        ExpectMenu();
    }

    /// <summary>
    /// A bare error status brings the general words of APIRequest. An answer that arrives but
    /// reports an error brings the service's own message.
    /// </summary>
    [Theory]
    [InlineData(500, "", APIRequest.TryLater)]
    [InlineData(200, """{"error":1,"msg":"服务器忙"}""", "服务器忙")]
    public void Whose_own_song_does_not_come_hears_why_another_one_is_sung(int status, string answer, string words)
    {
        Enter();
        room.Service.Faults.Next("product/get", Fault.Status(status, answer), -1);
        Assert.True(GameCatalog.Open(93, "小小歌唱家"));
        // Searches all texts for exactly these words, so it doesn't depend on which panel shows
        // them.
        Child.WaitUntil(() => SceneObject.FindComponents<Text>().Exists(text => text.Value == words), words);
        room.Service.Faults.Clear();
        room.Leave();
        ExpectMenu();
    }

    [Fact]
    public void A_caller_gives_the_sing_along_another_score_and_tempo()
    {
        Enter();
        Assert.True(GameCatalog.Open(93, "来视唱啦"));
        // The static reference is set only once the game exists, so it can't be used right after
        // the opening.
        Child.WaitUntil(() => SingFruitGameLayer.singFruitGameLayer != null, "game");
        Child.Wait(0.5f);
        SingFruitGameLayer game = SingFruitGameLayer.singFruitGameLayer;
        game.Reload(@"@Stave{\program 0} @M{\time 4/4 \tempo 96 \key C}, `1 `,o; `4 4 2 `,c e g;");
        game.SetSpeedAndMusic(48);
        // The written tempo stays 96 and the speed carries the change: 48 / 96 = 0.5. ResetData
        // brings the speed back to 1.
        Assert.Equal((96, 0.5f), (game.mnPractice.mnLayer.Tempo, game.mnPractice.mnLayer.speedValue));
        game.ResetData();
        Assert.Equal(1, game.mnPractice.mnLayer.speedValue);

        // Rests that the material hides are hidden among digits too.
        game.isHideEmpty = true;
        // The score is loaded again after the flag is set, then switched to digits. Its first bar
        // holds only a rest, so the first beat must have nothing to show.
        game.Reload(@"@Stave{\program 0} @M{\time 4/4 \tempo 96 \key C}, `1 `,o; `4 4 2 `,c e g;");
        game.OnScoreTypeSwitch();
        Child.Wait(0.1f);
        Assert.Empty(game.mnPractice.mnLayer.GetBeatNode(0, 0).getChildren());
        CSceneManager.BackScene();
        ExpectMenu();
    }

    /// <summary>A melodica sounds as written, or an octave higher.</summary>
    [Theory, InlineData(0, 60, true), InlineData(0, 72, false), InlineData(1, 72, true), InlineData(1, 60, true)]
    public void The_chick_sits_in_the_middle_for_the_right_note(int isMelodica, int pitch, bool isRight)
    {
        Enter();
        JsonNode sample = JsonNode.Parse(File.ReadAllText(GameCatalog.Find(93, "来视唱啦").File));
        JsonNode entry = sample["data"]["materials"][0]["game_group"]["game_data"][0]["material_data"][0];
        (entry["is_chick"], entry["is_melodica"]) = (1, isMelodica);
        GameCatalog.OpenSample(sample.ToJsonString());
        // Singing starts only when the staff runs, and the tone is then held until Hush.
        Child.WaitUntil(() => LittleStar.Staff is { IsRun: 1 }, "start");
        Child.Sing(Bells.HertzOf(pitch));
        // The first note is a do.
        Child.WaitUntil(() => LittleStar.Staff.CurPlayTime > 4.2f * LittleStar.Quarter, "first note");
        // The middle is at y = -100, and a distance below 1 counts as being there. It is measured
        // shortly after the first note begins, while the tone still sounds.
        Assert.Equal(isRight, MathF.Abs(Child.Find("Chick").Rect.AnchoredPosition.y + 100) < 1);
        Child.Hush();
        CSceneManager.BackScene();
        ExpectMenu();
    }
}
