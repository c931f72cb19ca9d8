using System.Globalization;
using com.quorble.BGT;
using CSNotation;

namespace CSGames;

/// <summary>The blocks of the piano waterfall. Every note that is hit shows ten points, however well it was timed.</summary>
public sealed class GRhythm_PianoWaterfallFlowGameScript : BlockStream
{
    const int PointsForHit = 10;
    const float TabletLineY = 460;
    /// <summary>The part of a block that has passed when the ear has made up its mind.</summary>
    const float HeardAt = 0.25f;

    [TemplateField] GRhythm_PianoWaterfallPianoController controller;
    int totalScoreNum;

    public GRhythm_PianoWaterfallFlowGameScript()
    {
        (leftColor, rightColor) = (Color.Parse("#73CEF4"), Color.Parse("#F989A8"));
        (errorColor, correctColor) = (Color.Parse("#AAAAAA"), Color.Parse("#3FFF88"));
    }

    public override IBlockPiano Piano => controller;
    protected override int PreloadedBlocks => 60;
    protected override bool CentersKeyboard => false;

    protected override SceneObject LoadBlockTemplate() =>
        LittleGameAssetsTools.Load<SceneObject>("GRhythm_PianoWaterfallFlowGame/Prefabs/block");

    protected override void OnCreated()
    {
        if (PlatformUtil._isIpad) lineTransform.Object.setPositionY(TabletLineY);
        base.OnCreated();
    }

    public override void initData(string targetBgtUrl, string backAudioPath, float baseNoteWidth)
    {
        ShowPoints(0);
        base.initData(targetBgtUrl, backAudioPath, baseNoteWidth);
    }

    // Points

    protected override void updateGameScore(int status)
    {
        CLog.i(GetType().Name, "updateGameScore: " + status);
        base.updateGameScore(status);
    }

    protected override void OnGameScoreUpdate(GameScore gameScore)
    {
        CLog.E(GetType().Name, string.Create(CultureInfo.InvariantCulture, $"!!!!!!!!! ---- {gameScore.curScore}"));
        if (gameScore.curStatus > 0) ShowPoints(totalScoreNum + PointsForHit);
    }

    protected override void resetGameScore()
    {
        base.resetGameScore();
        ShowPoints(0);
    }

    void ShowPoints(int points)
    {
        totalScoreNum = points;
        gameScoreText.Value = points.ToString(CultureInfo.InvariantCulture);
    }

    // The spark on a block

    protected override void changePointRecognizeStatus(int status, PointBean point)
    {
        if (status != 1)
        {
            base.changePointRecognizeStatus(status, point);
            return;
        }
        foreach (var (note, block) in point.Notes.Zip(point.pitchGameObjectArr))
        {
            block.setColor(correctColor);
            FillOf(block).Object.Active = true;
            RunMarker(block, HeardAt, note.Beat.beatTime);
        }
    }

    static SceneObject MarkerOf(SceneObject block) => block.getChildByName("Image/score");

    /// <param name="from">A part of the block's height.</param>
    public static void RunMarker(SceneObject block, float from, float seconds)
    {
        SceneObject marker = MarkerOf(block);
        Tween.Kill(marker.Rect);
        marker.Active = true;
        marker.setPositionY(from * block.Rect.Size.y);
        Tween.MoveAnchoredY(marker.Rect, block.Rect.Size.y, MathF.Max(0, seconds)).SetEase(Ease.Linear).OnEnd(() => HideMarker(block));
    }

    public static void HideMarker(SceneObject block)
    {
        SceneObject marker = MarkerOf(block);
        Tween.Kill(marker.Rect);
        marker.setPositionY(0);
        marker.Active = false;
    }
}
