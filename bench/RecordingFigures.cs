using CSAppScripts;
using CSGames;
using Desktop;
using StageEngine;
using StgComm;

namespace Bench;

/// <summary>What filming adds to the main thread's frame while a game is drawn 60 times a second. Needs a build of the content.</summary>
sealed class RecordingFigures : IFigures
{
    const string Screen = "recording the screen adds to a frame", Child = "recording the camera adds to a frame";
    const int Puzzle = 44, Frames = 300;

    public void Measure(Table table)
    {
        if (!table.Wants(Screen) && !table.Wants(Child)) return;
        string data = Directory.CreateTempSubdirectory("bench").FullName;
        try
        {
            using DesktopApp app = new(Options.Read(["--fast", "--seconds", "1", "--data", data]));
            app.Open();
            while (CSceneManager.GetCurrentScene().Name != "MainUIScene") app.RunFrame();
            GameCatalog.Open(Puzzle);
            while (SceneObject.FindComponent<ExchangePuzzleMain>() == null) app.RunFrame();
            (Drawing.OnDemand, ScreenRecorder.Rate) = (false, 25);
            MeanFrame(app);

            double plain = MeanFrame(app);
            ScreenRecorder.StartRecording();
            table.Add(Screen, MeanFrame(app) - plain, "ms", "below 2");
            ScreenRecorder.Discard();

            var camera = new CameraTake();
            camera.Open(1);
            plain = MeanFrame(app);
            camera.Start();
            table.Add(Child, MeanFrame(app) - plain, "ms", "below 2");
            camera.Close();
            app.RunFrame();
        }
        finally { Directory.Delete(data, true); }
    }

    /// <summary>The mean, as only some frames are filmed; in the thread's own time, as the encoder works beside it.</summary>
    static double MeanFrame(DesktopApp app)
    {
        app.RunFrame();
        double start = ProcessorTime.Now;
        for (int i = 0; i < Frames; i++) app.RunFrame();
        return (ProcessorTime.Now - start) / Frames;
    }
}
