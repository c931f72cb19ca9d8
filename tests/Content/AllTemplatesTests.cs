using ContentBuild;
using CSGames;
using StageEngine;
using Xunit;

namespace Content;

/// <summary>
/// Opens every template of the program and runs its creation step:
/// what code looks up there and doesn't find, a child would find by tapping.
/// </summary>
[Collection("stage")]
public class AllTemplatesTests
{
    /// <summary>Looked up by code that can do without.</summary>
    static readonly HashSet<string> Optional = ["__MVideoPlayer", "Image", "Text", "keydownTips", "Key/Text"];

    /// <summary>It opens a wait view and a lesson at once, and the developer scenes' tests do that in its own scene.</summary>
    const string OpensAtOnce = "/CSBITPlayer.xml";

    [Fact]
    public void EveryTemplateHasWhatItsCodeLooksUp()
    {
        var shop = new Workshop(Paths.FindRoot());
        shop.Build(false);
        Assert.Empty(shop.Problems);

        List<string> faults = [];
        foreach (var plan in shop.Bundles.Select(b => b.Plan))
        {
            using StageFixture stage = new() { ExpectsErrors = true };
            // Games load further templates when they are made.
            Platform.DataFolder = shop.Output;
            LittleGameAssetsTools.HandleData.InitData("");
            LittleGameAssetsTools.InstallHooks();
            stage.Errors.Clear();
            var bundle = Bundle.Open(Path.Combine(shop.Output, plan.OutputFile));
            foreach (string name in bundle.AssetNames.Where(n => n.EndsWith(".xml") && !n.EndsWith(OpensAtOnce) || n.EndsWith(".scene")))
            {
                void Missed(Transform from, string path)
                {
                    if (!Optional.Contains(path)) faults.Add($"{name}: '{from.Object.Name}' has no child '{path}'");
                }
                Transform.Missed += Missed;
                if (name.EndsWith(".scene")) bundle.GetScene(name)();
                else Open((SceneObject)bundle.Get(name, typeof(SceneObject)));
                Transform.Missed -= Missed;
                faults.AddRange(stage.Errors.Select(e => $"{name}: {e}"));
                stage.Errors.Clear();
            }
            bundle.Unload(true);
        }
        Assert.True(faults.Count == 0, string.Join('\n', faults.Distinct().Take(40)));
    }

    static void Open(SceneObject template)
    {
        var canvas = new SceneObject("Canvas", typeof(UiRect), typeof(Canvas), typeof(CanvasScaling), typeof(PointerCaster));
        var copy = EngineObject.Copy(template, template.Rect != null ? canvas.Transform : null);
        EngineObject.DestroyNow(copy);
        EngineObject.DestroyNow(canvas);
    }
}
