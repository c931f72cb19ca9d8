using System.Diagnostics;
using CSAppScripts;
using CSGames;
using Desktop;
using StageEngine;
using StgComm;

namespace Bench;

/// <summary>A game opened from the menu, its files on the device, and played. Needs a build of the content.</summary>
sealed class GameFigures : IFigures
{
    const string Opening = "open the puzzle from the menu, until it runs", Frame = "frame of the running puzzle, undrawn";
    const int Puzzle = 44;

    public void Measure(Table table)
    {
        if (!table.Wants(Opening) && !table.Wants(Frame)) return;
        string data = Directory.CreateTempSubdirectory("bench").FullName;
        try
        {
            using DesktopApp app = new(Options.Read(["--fast", "--seconds", "1", "--data", data]));
            app.Open();
            Until(app, () => IsInFront("MainUIScene"));
            double seconds = 0;
            for (int i = 0; i < 4; i++)
            {
                long start = Stopwatch.GetTimestamp();
                GameCatalog.Open(Puzzle);
                Until(app, () => SceneObject.FindComponent<ExchangePuzzleMain>() != null);
                seconds = Stopwatch.GetElapsedTime(start).TotalSeconds;
                if (i == 3) break;
                CSceneManager.BackScene();
                Until(app, () => IsInFront("MainUIScene"));
            }
            table.Add(Opening, seconds * 1000, "ms", "below 300");
            table.Time(Frame, app.RunFrame, "below 1");
        }
        finally { Directory.Delete(data, true); }
    }

    static bool IsInFront(string scene) => CSceneManager.GetCurrentScene().Name == scene;

    static void Until(DesktopApp app, Func<bool> condition)
    {
        while (!condition()) app.RunFrame();
    }
}
