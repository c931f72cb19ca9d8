/*
 * Plays the fish-eating scene with a child who stays silent for a while and then sings, and
 * compares the result handed to the game's callback.
 */
using CSGames;
using StageEngine;
using StgComm;
using Xunit;

namespace Games;

[Collection("stage")]
public sealed class EatFishGameMainTests(Classroom room) : IClassFixture<Classroom>
{
    /// <summary>
    /// The first number is the seconds of silence before the singing: one second still passes, 21
    /// seconds don't.
    /// </summary>
    [Theory]
    [InlineData(1, "1 of 1, mode 0")]
    [InlineData(21, "0 of 1, mode -1")]
    public void The_shoal_alone_is_passed_only_when_nearly_all_fish_are_called(float silence, string expected)
    {
        room.Enter();
        Child child = room.Child;
        // A fixed seed gives both cases the same random numbers, so only the silence differs.
        RandomSource.Seed(1);
        CSceneManager.Open("EatFishScene");
        string result = null;
        child.Find("bigfish").GetInParents<EatFishGameMain>()
            .registerGameResultCallback((_, _, _, passCut, allCut, mode, _, _, _, _) => result = $"{passCut} of {allCut}, mode {mode}");
        child.Wait(silence);
        room.TakePicture("shoal");
        child.Sing();
        child.WaitUntil(() => result != null, "result", 40);
        child.Hush();
        CSceneManager.BackScene();
        child.WaitUntil(() => Classroom.MenuIsInFront, "menu");
        Assert.Equal(expected, result);
        Assert.Empty(room.Faults);
    }
}
