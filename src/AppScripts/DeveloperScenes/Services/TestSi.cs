/*
 * Runs the bounce game by calling it directly and the crocodile game through LittleGameBase. The
 * bounce game starts on the first frame and is kept for later presses, but it is destroyed before
 * the crocodile game is set up. The crocodile takes two presses: TestSmallCrocodile loads it and
 * PlayCrocodile starts it.
 */
using CSAppScripts;
using CSGames;
using CSUtils;
using StageEngine;
using static StageEngine.DevLog;

namespace AppScripts;

/// <summary>Starts two games from built-in materials: one directly, one through the framework.</summary>
public sealed class TestSi : DevScript
{
    const int Crocodile = 86;

    public SceneObject playCtrlObj;
    BounceGame bounceGame;

    /// <summary>
    /// Read from disk again at each use, so an edited file counts from the next start.
    /// </summary>
    static string jsonNode => Material("crocodile");
    static string jsonNode1 => Material("bounce");

    static string Material(string name) =>
        GameHarness.WithFiles(JsonReading.Parse(File.ReadAllText($"{Platform.PackagedFolder}/developer/{name}.json")));

    protected override void OnFirstFrame() => TestBounceGame();

    public void TestBounceGame()
    {
        if (bounceGame == null)
        {
            bounceGame = BounceGame.Create();
            // Create can give null; the field then stays null and the next press tries again.
            if (bounceGame == null) return;
            Log(bounceGame.Object.Name);
        }
        Log(bounceGame.Object.Name);
        bounceGame.Transform.SetParent(Transform, false);
        bounceGame.Object.setVisible(true);
        // Data goes in before play starts, on a reused game too, so each press begins with fresh
        // material.
        bounceGame.setData(jsonNode1);
        bounceGame.OnChangeGutar();
        bounceGame.BranchPlay();
    }

    public void TestSmallCrocodile()
    {
        // Both games listen, and the beach would cover the river.
        if (bounceGame != null) DestroyNow(bounceGame.Object);
        // Control object and mode are set before SetData, which brings the game its material.
        LittleGameBase.SetBaseGameCtrlObj(playCtrlObj, null, null);
        LittleGameBase.SetLittleGameMode(Crocodile, LittleGameMode.Homework);
        LittleGameBase.SetData(Crocodile, jsonNode, Object, LittleGameMode.Homework);
    }

    /// <summary>
    /// Needs TestSmallCrocodile to have run first.
    /// </summary>
    public void PlayCrocodile() => LittleGameBase.BranchPlay(Crocodile);
}
