/*
 * Checks how two pitch games behave towards the code that owns them. The woodpecker is created
 * hidden, placed under the canvas, given its material and must then stay still until BranchPlay.
 * The monster game is opened from the catalog and restarted by a caller, which also moves it from
 * the keys of the screen to the real piano.
 */
using CSAppScripts;
using CSGames;
using StageEngine;
using Xunit;

namespace Games;

[Collection("stage")]
public sealed class PitchGameTests(Classroom room) : IClassFixture<Classroom>
{
    [Fact]
    public void The_woodpecker_waits_for_its_owner_and_reads_a_wrapped_material()
    {
        room.Enter();
        Child child = room.Child;
        const string Url = "http://127.0.0.1/pecker.bgt";
        // The score is copied to the place where a download of this address would be kept, so the
        // game finds it there. An older copy is overwritten.
        string file = LessonUtil.URLtoLessonPath(Url, false);
        Directory.CreateDirectory(Path.GetDirectoryName(file));
        File.Copy(Platform.PackagedFolder + "/bgt/747d15e1a6777dd688de7373de57bb92.bgt", file, true);

        PeckerGameMain game = PeckerGameMain.Create();
        Assert.False(game.Object.Active);
        game.Transform.SetParent(child.Find("Canvas").Transform, false);
        game.Object.Active = true;
        // The material arrives inside a game_group object, and the game has to unwrap it itself.
        game.setData($$"""{"game_group": {"game_data": [{"material_data": [{"bgtList": ["{{Url}}"]}]}]} }""");
        child.Wait(2.5f);
        // With the material set and 2.5 seconds gone, no beat may have appeared: the game waits
        // for its owner.
        Assert.DoesNotContain(game.Object.getChildByName("Strip/Beats").getChildren(), beat => beat.Active);
        game.BranchPlay();
        child.WaitUntil(() => child.Sees("ClickImage"), "turn after the rhythm", 30);
        game.Object.destroy();
        Assert.Empty(room.Faults);
    }

    [Fact]
    public void A_caller_lets_the_monster_be_fed_again_from_the_real_piano()
    {
        room.Enter();
        GameCatalog.Open(89, "钢琴认音高");
        Child child = room.Child;
        // Look gives null when there is no such object, so this can ask without waiting or
        // failing.
        bool HasNote() => child.Look("beatContentNode/note") != null;
        child.WaitUntil(HasNote, "note", 30);
        Assert.Equal(PianoOrKey.isKeyBorad, PianoToggle.PianoOrKey);
        var game = SceneObject.FindComponent<GRhythm_StudyPitchGame>();
        // No bell has this number, so it sounds middle C.
        game.PlayMidiToolBoxNode(DeskBells.HighDo + 1);
        game.OnceAgain();
        // Checked with no wait in between: the restart removes the current note and changes the
        // input at once. The first note comes back later.
        Assert.Equal((PianoOrKey.isPiano, false), (PianoToggle.PianoOrKey, HasNote()));
        child.WaitUntil(HasNote, "first note again", 30);
        Assert.Empty(room.Faults);
    }
}
