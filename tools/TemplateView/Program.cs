/*
 * Builds the content bundles, looks up the named template in them and saves a PNG of it after some
 * simulated time. The top-level statements read the arguments and run the build, then Viewer opens
 * a hidden window, loads the bundles, sets up a scene and runs frames. Viewer is also the clock
 * given to the frame loop. The exit code is 0 once a picture is written and 1 when the name is
 * missing or unknown.
 */
using ContentBuild;
using Desktop;
using StageEngine;
using StgUtils;

// Shows templates as they will look, without starting the program:
//   TemplateView NAME [FILE.png] [SECONDS]
if (args.Length == 0)
{
    Console.WriteLine(
        "Which template? For example: TemplateView GWait_FishingGame/Prefabs/FishingGame/GWait_FishingGamePrefab fishing.png");
    return 1;
}

var shop = new Workshop(Paths.FindRoot());
shop.Build(false);
// Build problems are only printed: the run goes on, and they do not change the exit code.
foreach (string problem in shop.Problems) Console.Error.WriteLine("error: " + problem);

string name = args[0], file = args.Length > 1 ? args[1] : "template.png";
float seconds = args.Length > 2 ? float.Parse(args[2], System.Globalization.CultureInfo.InvariantCulture) : 0.5f;
return new Viewer(shop).Save(name, file, seconds) ? 0 : 1;

sealed class Viewer(Workshop shop) : IClock
{
    public double Now { get; private set; }

    public bool Save(string name, string file, float seconds)
    {
        using var window = GlWindow.Hidden(1334, 750);
        Drawing.Start(GlWindow.Address);
        Platform.PackagedFolder = shop.Output;
        Platform.Logged += (text, _, kind) => { if (kind is LogKind.Error or LogKind.Exception) Console.Error.WriteLine(text); };
        var loop = new FrameLoop(this);

        var bundles = shop.Bundles.ConvertAll(b => Bundle.Open(Path.Combine(shop.Output, b.Plan.OutputFile)));
        if (bundles.Select(b => b.Get(name, typeof(SceneObject))).FirstOrDefault(t => t != null) is not SceneObject template)
        {
            Console.Error.WriteLine($"there is no template '{name}'");
            return false;
        }
        CCanvas.SetScreenSize(750, 1334, false);
        ShowTemplate(template);

        // Time advances by a fixed step per frame, not by the wall clock, so 0.5 seconds takes
        // about 30 frames however slowly they run. With zero seconds no frame runs before the
        // picture is taken.
        for (; Now < seconds; Now += 1 / 60.0) loop.RunFrame();
        File.WriteAllBytes(file, Drawing.TakePicture().ToPng());
        Console.WriteLine($"{name} in {file}");
        return true;
    }

    static void ShowTemplate(SceneObject template)
    {
        new SceneObject("Camera").Add<Camera>().Background = Color.Parse("#BFE6FF");
        var canvas = new SceneObject("Canvas", typeof(UiRect), typeof(Canvas), typeof(CanvasScaling), typeof(PointerCaster));
        // Games are stored hidden.
        EngineObject.Copy(template, canvas.Transform).Active = true;
    }
}
