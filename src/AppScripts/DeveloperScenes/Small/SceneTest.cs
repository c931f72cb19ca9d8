/*
 * Uses the game layer given from outside, or loads one, and starts its test data on the first
 * frame.
 */
using CSGames;

namespace AppScripts;

/// <summary>Starts the rescue-bird game on its test score.</summary>
public sealed class SceneTest : DevScript
{
    const int GameType = 119;

    public GWait_RescueBirdGameLayer rescueBirdGameLayer;

    protected override void OnFirstFrame()
    {
        if (rescueBirdGameLayer == null)
        {
            // The bundle has to be loaded before LoadGo can take the template from it.
            LittleGameAssetsTools.LoadAssetBundle(GameType);
            rescueBirdGameLayer = LittleGameAssetsTools.LoadGo("GWait_RescueBirdGame/Prefabs/GWait_RescueBirdGameLayer", Object)
                .Get<GWait_RescueBirdGameLayer>();
        }
        rescueBirdGameLayer.TestData();
    }
}
