using com.quorble.Audio;
using com.quorble.BGT.structs;

namespace CSGames;

// The score after the last run, to be pushed to and fro, with its notes in green and red.
public abstract partial class ScorePlayGame
{
    [TemplateField] protected SceneObject musicScoreParentObj;

    protected override void OnScored(PlayAlongScore score)
    {
        this.score = score;
        log($"{score.Counted}totalCount    perfect{score.InTime}      later{judge.LateCount}        early{judge.EarlyCount}");
        log($"{score.Total}总分    **********节奏{score.Rhythm}          pitch {score.Pitch}     完整性{score.Completeness}");
        pianoGameEnd.SetStarNum(score.rhythmStar, score.pitchStar, score.completionStar, score.totalStar, (int)score.totalScore);
    }

    /// <summary>The score of the last run, to be looked at.</summary>
    public void RestGame()
    {
        pianoGameEnd.SetGameOverBg(gameOverPanel.Get<Image>(), curMode);
        isGameOver = true;
        yinfuMask.Color = yinfuMask.Color with { a = 0 };
        mnPractice.Reset();
        Layer.ReloadStave();
        Layer.SetScrollViewNodeState(true);
        Layer.setEnableScroll(true);
    }

    protected virtual void HideEndView()
    {
        gameOverPanel.Active = false;
        pianoGameEnd.ResetStar();
        if (!isGameOver) return;
        isGameOver = false;
        yinfuMask.Color = yinfuMask.Color with { a = 1 };
        judge.GameOverChangeColor();
        SetParent(staveLayer);
        Layer.SetScrollViewNodeState(false);
        Layer.ReloadStave();
    }

    protected virtual void CreateBeatNodeOver(TrackRender track, int index, SceneObject beatObj, BeatRender beat)
    {
        if (!isGameOver) return;
        bool isJudged = judge.TryGetStatus(track.trackIndex, index, out int status);
        Color? look = isJudged ? status > BeatVerdict.Missed ? RightColor : WrongColor : UnjudgedColor;
        // In the game's own colours the teacher's "do" would look like a mistake.
        if (curMode == PlayAlongPart.PlayAlong && mnPractice.IsTeachers(index)) look = Color.black;
        if (look is not { } color) return;
        foreach (SceneObject head in BeatFlash.HeadsOf(beatObj)) head.setColor(color);
    }
}
