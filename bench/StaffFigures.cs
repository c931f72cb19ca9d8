/*
 * Times the layout of a long staff for two hands and the frames in which it scrolls, drawn to a
 * hidden window. Measure sets up folders, window and scene, lets the strip run for a while
 * unmeasured, and then measures twice: once through the table for the median, once by itself for
 * the rare slow frames. The clock moves by 1/60 second a frame, however long the frame really
 * took.
 */
using com.quorble.MusicalNotation;
using CSAppScripts;
using CSGames;
using Desktop;
using StageEngine;

namespace Bench;

/// <summary>A long piece for two hands passes the cursor.</summary>
sealed class StaffFigures : IFigures
{
    sealed class Clock : IClock { public double Now { get; set; } }

    public void Measure(Table table)
    {
        Clock clock = new();
        string packaged = Platform.PackagedFolder;
        FrameLoop loop = new(clock);
        // Puts back the folder that was read before the loop was built.
        Platform.PackagedFolder = packaged;
        using GlWindow window = GlWindow.Hidden(1334, 750);
        Drawing.Start(GlWindow.Address);
        Platform.DataFolder = packaged;
        LittleGameAssetsTools.HandleData.InitData("");
        LittleGameAssetsTools.InstallHooks();

        new SceneObject("Camera").Add<Camera>();
        Canvas canvas = new SceneObject("Canvas", typeof(Canvas)).Get<Canvas>();
        canvas.Mode = CanvasMode.Camera;
        var node = new SceneObject("mnLayer", typeof(UiRect));
        node.Transform.SetParent(canvas.Transform, false);
        node.setContentSize(1334, 400);
        var strip = node.Add<MusicalNotationGameLayer>();
        strip.initUI(48, 17, 200, 0, false, 330, false, true, false);
        table.Time("laying out 200 measures for two hands", () => strip.initMSData(Piece(200)));

        void Frame()
        {
            clock.Now += 1 / 60.0;
            loop.RunFrame();
            // A strip that has ended starts again, so that the measured frames do not show a piece
            // at rest.
            if (strip.IsRun == 0) strip.Play();
        }
        // 200 measures of four beats at 120 a minute last 400 seconds. The loop below is bounded
        // at 500 seconds of frames, which it needs because Frame starts a finished strip again.
        strip.Play();
        // Once through, so that every name and every spare object is made.
        for (int i = 0; i < 60 * 500 && strip.IsRun == 1; i++) Frame();
        const string name = "frame of a scrolling piece for two hands, drawing included";
        if (!table.Wants(name)) return;
        table.Time(name, Frame, "below 1.5 ms, none allocated", 3000);
        table.Add("  vertices drawn", Drawing.LastFrame.Vertices, "");
        // Frames in which notes come and go cost most.
        double[] costs = new double[3000];
        for (int i = 0; i < costs.Length; i++)
        {
            double start = ProcessorTime.Now;
            Frame();
            costs[i] = ProcessorTime.Now - start;
        }
        Array.Sort(costs);
        // Of 3,000 sorted costs 29 lie above this one, so about one frame in a hundred takes this
        // long or longer.
        table.Add("  the slowest of a hundred", costs[^30], "ms");
        table.Add("  the slowest of 3,000", costs[^1], "ms");
    }

    /// <summary>
    /// Works in pairs of measures: 200 gives 100 pairs for each hand, and an odd number would lose
    /// its last measure. Both hands must get the same count to end together.
    /// </summary>
    static string Piece(int measures) =>
        """@Stave{\program 0 \part 1}@M{\time 4/4 \tempo 120 \key D}"""
            + string.Concat(Enumerable.Repeat(
                "`8 8 16 16 8 4 4 `,d e f# g a b+d' c#';`8 8 8:3 8:3 8:3 2 `,d' c b a g f#+a;", measures / 2))
        + """@Stave{\program 0 \clef 2 \part 1}""" + string.Concat(Enumerable.Repeat("`4 4 4 4 `,d,+a, a, f#, a,;`2 2 `,g,,+b,, a,,;", measures / 2));
}
