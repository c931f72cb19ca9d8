/*
 * Times frames of long scores in several notations. Scroll does so for a single strip that its
 * caller builds, Walk for a score of four staves in a given mode and type. Both ask the table
 * first, open a stage of their own with OpenStage, run the score through once unmeasured, and then
 * time Frame from the start. OpenStage must come before Frame, since it makes the loop that Frame
 * runs; the clock is shared and goes on from one stage to the next.
 */
using CSAppScripts;
using CSGames;
using CSNotation;
using Desktop;
using MultiScore;
using StageEngine;
using StgComm;
using StgUtils;

namespace Bench;

/// <summary>Long scores in tablature and in numbered notation pass the cursor.</summary>
sealed class TablatureFigures : IFigures
{
    sealed class Clock : IClock { public double Now { get; set; } }

    /// <summary>
    /// DrumTrack is the place of the drums among the staves that Walk joins, counted from 0: the
    /// piece, two for the piano, then the drums. A stave put in before them moves it.
    /// </summary>
    const int Measures = 200, DrumTrack = 3;

    readonly Clock clock = new();
    FrameLoop loop;

    public void Measure(Table table)
    {
        Scroll(table, "tablature", (canvas, file) =>
        {
            CCStaveLayer strip = CCStaveLayer.Create(isGuitar: true);
            strip.Object.setParent(canvas);
            strip.Object.Active = true;
            strip.initData("long", file, MusicScoreUtil.DefaultRenderInfor);
            return strip;
        });
        Scroll(table, "numbered score", (canvas, file) =>
        {
            NumberedScorePractice view = NumberedScorePractice.Create();
            view.Object.setParent(canvas);
            view.Object.Active = true;
            // Takes away the listeners for the end of the game, so that the first run through sets
            // nothing off before the second.
            view.numberedScoreLayer.onGameOverEvent.RemoveAll();
            view.numberedScoreLayer.initData(file, "");
            return view.numberedScoreLayer;
        });
        Walk(table, ShowMode.Horizontal, ScoreType.MusicalNotation);
        Walk(table, ShowMode.Vertical, ScoreType.MusicalNotation);
        Walk(table, ShowMode.Vertical, ScoreType.GuitarTabs);
        Walk(table, ShowMode.Horizontal, ScoreType.GuitarTabs);
        Walk(table, ShowMode.Page, ScoreType.GuitarTabs);
        Walk(table, ShowMode.Vertical, ScoreType.JazzDrum, DrumTrack);
    }

    /// <summary>
    /// The caller owns the window and disposes of it. The asset manager is set up here too, and
    /// Walk needs that before it can load its prefab.
    /// </summary>
    GlWindow OpenStage(out Canvas canvas)
    {
        string packaged = Platform.PackagedFolder;
        loop = new FrameLoop(clock);
        Platform.DataFolder = Platform.PackagedFolder = packaged;
        GlWindow window = GlWindow.Hidden(1334, 750);
        Drawing.Start(GlWindow.Address);
        LittleGameAssetsTools.HandleData.InitData("");
        MainAssetsManager.data.Init(packaged + "/AssetBundles", true, true);
        LittleGameAssetsTools.InstallHooks();
        new SceneObject("Camera") { Tag = "MainCamera" }.Add<Camera>();
        canvas = new SceneObject("Canvas", typeof(Canvas)).Get<Canvas>();
        canvas.Mode = CanvasMode.Camera;

        ScreenResolution.init();
        ScreenResolution.setOrientation(false);
        return window;
    }

    void Walk(Table table, ShowMode mode, ScoreType type, int mainTrack = -1)
    {
        string name = $"frame of a score of several tracks ({type}, {mode})";
        if (!table.Wants(name)) return;
        using GlWindow window = OpenStage(out Canvas canvas);
        SceneObject tools = MainAssetsManager.Load<SceneObject>("Prefabs/MNCaptureTools");
        SceneObject node = EngineObject.Copy(tools.getChildByName("Canvas/MultiScoreLayer"));
        node.setParent(canvas.Object);
        MultiScoreLayer layer = node.Get<MultiScoreLayer>();
        // Every string for Repeat holds one measure whose lengths add up to 4/4, so the added
        // staves are 200 measures long like the piece.
        string piano = @" @Stave{\part 1}" + Repeat("`4 4 8 8 4 `,c e g a g;") + @"@Stave{\clef 2 \part 1}" + Repeat("`2 2 `,c,+e, g,;");
        string drums = @"@Stave{\program 118}" + Repeat("`8 8 8 8 4 4 `,c,,+f#,, f#,, d,,+f#,, f#,, c,, d,,;");
        layer.initScoreStr(Piece() + piano + drums, false);
        layer.initUI(mode, type, mainTrack, true, true);
        // Once through, quickly, so that every name and every spare object is made.
        layer.speedValue = 10;
        layer.Play();
        while (layer.isRun == 1) Frame();
        // Back to the normal speed for the measured frames; at ten times the speed each would move
        // the score further than in real use.
        layer.speedValue = 1;
        layer.Play();
        table.Time(name + ", drawing included", Frame, "below 1 ms, none allocated", 3000);

        static string Repeat(string measure) => string.Concat(Enumerable.Repeat(measure, Measures));
    }

    /// <summary>
    /// The function passed in must return a strip that has already read its score and hangs below
    /// the canvas it is given.
    /// </summary>
    void Scroll(Table table, string notation, Func<SceneObject, string, JudgedStrip> make)
    {
        string name = $"frame of a scrolling {notation} of {Measures} measures";
        if (!table.Wants(name)) return;
        using GlWindow window = OpenStage(out Canvas canvas);
        string file = Path.GetTempFileName();
        File.WriteAllText(file, Piece());
        JudgedStrip strip = make(canvas.Object, file);
        // The file goes as soon as the strip is made, so a strip that read it later would find
        // nothing.
        File.Delete(file);
        (strip.enableAudioProcess, strip.enableMIDIPlay) = (false, false);
        // Once through, so that every name, every spare object and every mesh is made.
        strip.StartRun();
        while (strip.isRun == 1) Frame();
        // The first run left the strip at its end; without this step the measured frames would not
        // scroll through the piece from its beginning.
        strip.setPlayProgress(0);
        strip.StartRun();
        table.Time(name + ", drawing included", Frame, "below 0.5 ms, none allocated but by lines of the log", 3000);
        // This and the next figure belong to the very last frame alone, unlike the median above
        // them.
        table.Add("  vertices drawn", Drawing.LastFrame.Vertices, "");
        table.Add("  of the last frame, building them", Drawing.LastFrame.BuildMilliseconds, "ms");
    }

    /// <summary>
    /// Starts nothing again when a score ends. The warm-up of 600 frames and the 3,000 measured
    /// ones make 60 seconds, well within the 400 that 200 measures last at tempo 120.
    /// </summary>
    void Frame()
    {
        clock.Now += 1 / 60.0;
        loop.RunFrame();
    }

    static string Piece()
    {
        static string Repeated(string twoMeasures) => string.Concat(Enumerable.Repeat(twoMeasures, Measures / 2));

        return """@Stave{\program 25 \tune 64,59,55,50,45,40}@M{\time 4/4 \tempo 120 \key G}"""
            + Repeated("`8 8 16 16 8 4 4 `,5:3 3:0 2:1 1:12 1:0 2:3 1:3+2:0+3:0v;`8:3 8:3 8:3 4 2 `,4:2 3:2 2:1 1:0 6:3;")
            + $"@L \"{Repeated("一 闪 一 闪 亮 晶 晶 满 天 小 星 星 ")}\" @C \"{Repeated("G:3,0,0,0,2,3 - - - - - - Am:0,1,2,2,0,x - - - - ")}\"";
    }
}
