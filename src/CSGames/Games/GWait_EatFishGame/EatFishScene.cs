/*
 * Creates one EatFishGameMain, shows it under this object and starts each further round from the
 * callback of the one before.
 */
namespace CSGames;

/// <summary>For developers: plays the stand-alone shoal again and again, and logs each result.</summary>
public sealed class EatFishScene : Component
{
    EatFishGameMain game;

    protected override void OnCreated() => ScreenResolution.setOrientation(false);

    protected override void OnFirstFrame()
    {
        game = EatFishGameMain.Create();
        game.Transform.SetParent(Transform, false);
        game.Object.Active = true;
        game.registerGameResultCallback((_, _, _, passCut, _, mode, json, _, _, _) =>
        {
            CLog.i(nameof(EatFishScene), $"passCut={passCut} mode={mode} {json}");
            Begin();
        });
        Begin();
    }

    void Begin()
    {
        // After an ended round Start does nothing until setData has reset the shoal, so the order
        // matters.
        game.setData("");
        game.BranchPlay();
    }
}
