using System.Globalization;

namespace CSGames;

/// <summary>The end of a play-along: four rows of five stars, the total, and the ways on. It stands on its game's object.</summary>
public abstract class PlayAlongEnd : Component
{
    [TemplateField] StarComponent beatStarArr, pitchStarArr, endStarArr, totalStarArr;
    [TemplateField] Button backButton, shareButton, onceAgainButton, nextGameButton;
    [TemplateField] Text totalScore;
    /// <summary>For the part modes 1 to 4.</summary>
    [TemplateField] Sprite[] gameEndGg;

    ScorePlayGame pianoGameMusicPlay;

    protected override void OnFirstFrame()
    {
        pianoGameMusicPlay = Get<ScorePlayGame>();
        backButton.Object.Active = false;
        backButton.Clicked.Add(Back);
        shareButton.Clicked.Add(Share);
        onceAgainButton.Clicked.Add(OnceAgain);
        nextGameButton.Clicked.Add(NextGame);
    }

    public void SetGameOverBg(Image gameBg, int mode)
    {
        if (mode >= 1 && mode <= gameEndGg.Length) gameBg.Sprite = gameEndGg[mode - 1];
    }

    public void ResetStar()
    {
        foreach (StarComponent row in new[] { beatStarArr, pitchStarArr, endStarArr, totalStarArr }) row.resetColors();
    }

    public void SetStarNum(int beatStarNum, int pitchStarNum, int endStarNum, int totalStarNum, int totalScore)
    {
        beatStarArr.setStarLevel(beatStarNum);
        pitchStarArr.setStarLevel(pitchStarNum);
        endStarArr.setStarLevel(endStarNum);
        totalStarArr.setStarLevel(totalStarNum);
        this.totalScore.Value = totalScore.ToString(CultureInfo.InvariantCulture);
    }

    public void Share() => pianoGameMusicPlay.WithRecording(path =>
    {
        ShareWorksToWeChat.Instance.setURLData("钢琴大谱表录音", "");
        ShareWorksToWeChat.Instance.OnShareBtnClick(this, path, "piano_dpb_share");
    });

    void Back()
    {
        pianoGameMusicPlay.backView();
        pianoGameMusicPlay.log("退出");
    }

    void OnceAgain()
    {
        ShareWorksToWeChat.Instance.upLoadOk = false;
        if (PianoGameMusicPalyScene.isQuPuScene) pianoGameMusicPlay.GameSceneMode();
        else pianoGameMusicPlay.Replay();
    }

    void NextGame()
    {
        ShareWorksToWeChat.Instance.upLoadOk = false;
        if (PianoGameMusicPalyScene.isQuPuScene)
        {
            pianoGameMusicPlay.onBackButtonClick();
            return;
        }
        pianoGameMusicPlay.Restore();
        pianoGameMusicPlay.backView();
    }
}
