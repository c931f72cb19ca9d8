/*
 * Plays the bounce game directly under the menu's canvas, with no hosting scene, until it is lost.
 * The song is laid in the lesson folder beforehand, the game gets its data and is started by hand,
 * and a callback collects its reports. None may come at the loss itself, only once the child taps
 * replay.
 */
using CSAppScripts;
using CSGames;
using StageEngine;
using Xunit;

namespace Games;

[Collection("stage")]
public sealed class BounceGameTests(Classroom room) : IClassFixture<Classroom>
{
    [Fact]
    public void Without_a_host_it_listens_by_itself_and_reports_when_the_child_chooses()
    {
        room.Enter();
        Child child = room.Child;
        const string Url = "http://127.0.0.1/guitarStrum.bgt";
        // The song has to lie where the game looks for this address before setData names it.
        string file = LessonUtil.URLtoLessonPath(Url, false);
        Directory.CreateDirectory(Path.GetDirectoryName(file));
        File.Copy(Platform.PackagedFolder + "/bgt/guitarStrum.bgt", file, true);

        BounceGame game = BounceGame.Create();
        List<string> reports = [];
        game.registerGameResultCallback((status, _, _, passCut, allCut, mode, json, _, _, _) =>
            reports.Add($"{status} {passCut}/{allCut} {mode} {json}"));
        game.Transform.SetParent(child.Find("Canvas").Transform, false);
        game.Object.Active = true;
        game.setData($$"""{"game_data": [{"material_data": [{"instrucment": "guitar", "bgt": "{{Url}}"}]}]}""");
        game.OnChangeGutar();
        game.BranchPlay();
        child.Wait(1);
        child.Strum("0 1 0 2 3 x");
        child.Find("bullets_0");
        child.Hush();
        child.WaitUntil(() => child.Sees("OverTitle"), "loss", 40);
        child.Wait(0.5f);
        room.TakePicture("bounce lost");
        Assert.Empty(reports);

        child.Tap("ReplayBtn");
        // Single also proves that the tap caused exactly one report. The text is compared only up
        // to 0.045, so further digits may vary.
        Assert.StartsWith("2 0/1 -1 {\"ReplayNum\":0,\"percentage\":0.045", reports.Single());
        Assert.Equal(BounceOffMasterGameStatus.Playing, BounceField.Status);
        game.Object.destroy();
        Assert.Empty(room.Faults);
    }
}
