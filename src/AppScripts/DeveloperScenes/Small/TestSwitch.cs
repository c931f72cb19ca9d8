using System.Collections;
using CSGames;
using StageEngine;
using static StageEngine.DevLog;

namespace AppScripts;

/// <summary>Hosts the desk-bell game as homework. Without a text of its own it plays the game's sample.</summary>
public sealed class TestSwitch : DevScript
{
    const int GameType = 91;

    public TextAsset jsonText;
    LittleGameBase gameBase;

    protected override void DrawPanel()
    {
        static bool At(int place, string label) =>
            DevGui.Button(new Rect(Platform.ScreenWidth - 100 * place, Platform.ScreenHeight - 50, 100, 50), label);
        if (At(1, "Restart")) return;
        if (At(2, "Play"))
        {
            if (gameBase != null) gameBase.BranchPlay();
        }
        else if (At(3, "Pause"))
        {
            if (gameBase != null) gameBase.BranchPause();
        }
        else if (At(4, "InitData"))
        {
            LogError(0);
            string material = jsonText != null ? jsonText.Text : GameHarness.SampleOf(GameType);
            gameBase = LittleGameBase.SetData(GameType, material, Object.GetInParents<Canvas>().Object, LittleGameMode.Homework);
            LogError(1);
        }
    }

    /// <summary>From the packaged scores into the data folder. A copy that fails leaves the older file alone.</summary>
    public static IEnumerator CopyFile(string bgtName)
    {
        string file = $"/bgt/{bgtName}.bgt", source = Platform.PackagedFolder + file, target = Platform.DataFolder + file;
        if (bgtName.IndexOfAny(['/', '\\', ':']) >= 0 || !File.Exists(source))
        {
            Log("拷贝失败");
            yield break;
        }
        byte[] bytes = File.ReadAllBytes(source);
        yield return Wait.NextFrame;
        Directory.CreateDirectory(Path.GetDirectoryName(target));
        File.WriteAllBytes(target, bytes);
        Log(target);
        Log("拷贝成功");
    }
}
