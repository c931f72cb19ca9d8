using System.Globalization;
using com.quorble.BGT;
using CSNotation;
using StageEngine;
using StgComm;

/// <summary>The stream of the falling-block screen, which shows the scorer's points.</summary>
public sealed class WaterfallFlowMoved : BlockStream
{
    public static WaterfallFlowMoved instance;

    public WaterfallFlowMoved()
    {
        (leftColor, rightColor) = (new Color32(133, 80, 255, 255), new Color32(255, 229, 12, 255));
        (errorColor, correctColor) = (new Color32(255, 96, 117, 255), new Color32(63, 255, 136, 255));
    }

    public override IBlockPiano Piano => PianoController.Instance;

    protected override SceneObject LoadBlockTemplate() => MainAssetsManager.Load<SceneObject>("Prefabs/WaterfallFlow/block");

    protected override void OnCreated()
    {
        instance = this;
        base.OnCreated();
    }

    protected override void OnGameScoreUpdate(GameScore gameScore) =>
        gameScoreText.Value = "得分：" + gameScore.curTotalScore.ToString(CultureInfo.InvariantCulture);

    protected override void resetGameScore()
    {
        base.resetGameScore();
        OnGameScoreUpdate(default);
    }
}
