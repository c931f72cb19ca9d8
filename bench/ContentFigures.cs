/*
 * Times the loading of pictures from a built asset bundle, and returns without a row where art.ab
 * has not been built.
 */
using StageEngine;

namespace Bench;

/// <summary>Built content as the program meets it. Needs a build of the content.</summary>
sealed class ContentFigures : IFigures, IClock
{
    /// <summary>
    /// Time stands still for the loop made in Measure, which takes this object as its clock.
    /// </summary>
    public double Now => 0;

    public void Measure(Table table)
    {
        string root = AppContext.BaseDirectory;
        while (!File.Exists(Path.Combine(root, "classroom.slnx"))) root = Path.GetDirectoryName(root);
        string file = Path.Combine(root, "out", "content", "AssetBundles", "art.ab");
        if (!File.Exists(file)) return;

        _ = new FrameLoop(this);
        table.Time("opening the bundle of the shared pictures", () => Bundle.Open(file).Unload(true), "below 5", 100);
        table.Time("a background of 1334 x 750 from its bundle, at double density", () => FromFresh(file, "backgrounds/meadow"),
            "below 50", 20);
        table.Time("a picture of 96 x 96 from its bundle", () => FromFresh(file, "violin"), "below 5", 100);
    }

    /// <summary>
    /// Opens the bundle anew in each run and unloads it, so the time covers all three steps.
    /// </summary>
    static void FromFresh(string file, string name)
    {
        var bundle = Bundle.Open(file);
        bundle.Get(name, typeof(Sprite));
        bundle.Unload(true);
    }
}
