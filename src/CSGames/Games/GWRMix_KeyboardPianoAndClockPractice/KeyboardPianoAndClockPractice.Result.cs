using com.quorble.Audio;
using com.quorble.BGT;
using com.quorble.BGT.structs;

namespace CSGames;

// The end of a run: once more slowly, or the result.
public sealed partial class KeyboardPianoAndClockPractice
{
    const int SlowBelow = 60, MostOffset = 5;

    [TemplateField] SingResultPanel singResultPanel;

    Dictionary<int, Dictionary<int, int>> beatColorsMap = [];

    void ChangeBeatColor(int status, SceneObject beatObj, BeatRender beat, int beatIndex, int trackIndex)
    {
        if (IsRhythm) SingResultPanel.AddIndex(beatColorsMap, trackIndex, beatIndex, status);
        if (status > BeatVerdict.Missed) flash.Glow(beatObj);
    }

    protected override void OnGameOver(GameScore heard)
    {
        log("游戏结束");
        Halt();
        mnPractice.ClearAudioTracks();
        float totalScore = CalGameScore(heard);
        if (IsRhythm && totalBeatCount > 0 && totalScore < SlowBelow && curPlayMode == PlayMode.PlayMode_Normal)
        {
            curPlayMode = PlayMode.PlayMode_Slow;
            if (isFirstSlow) startIndex = 2;
            DealGameData(isFirstSlow ? PromptPart : SlowPart);
            isFirstSlow = false;
            return;
        }
        ruleGameover(true, false);
    }

    /// <summary>Fills the figures of the result, and gives the score that decides about the slow run.</summary>
    float CalGameScore(GameScore heard)
    {
        log($"---- totalbeatCount : {totalBeatCount},  right: {rightBeatCount} ----");
        ResultData data = ResultData.Instance;
        // A note that is waited for has no time to keep.
        if (IsOnScreen || !IsRhythm)
        {
            data.pitchRightPercent = data.rhythmRightPercent = ShareOf(rightBeatCount, totalBeatCount);
            return data.totalScore = MathF.Min(100, rightBeatCount * 100f / Math.Max(1, totalBeatCount));
        }
        int timed = gameAudioTrackDic.Values.Count(verdict => verdict.offset != PlayAlongJudge.Untimed);
        int inTime = gameAudioTrackDic.Values.Count(verdict => Math.Abs(verdict.offset) <= MostOffset);
        (data.pitchRightPercent, data.rhythmRightPercent) = (ShareOf(timed, heard.involveCount), ShareOf(inTime, heard.involveCount));
        data.totalScore = data.pitchRightPercent * 100;
        return new PlayAlongScore(heard.statusExclusiveCountArr?.Take(3).Sum() ?? 0, heard.involveCount, timed, inTime).Total;

        static float ShareOf(int part, int all) => MathF.Min(1, (float)part / Math.Max(1, all));
    }

    protected override void OnMaterialEnd()
    {
        log("游戏得分*********" + scoreNum);
        ShowPlaying();
        flash.Clear();
        SubmitResult();
    }

    public void SubmitResult()
    {
        int stars = PlayAlongScore.ResultStars(ResultData.Instance.totalScore);
        var result = new GameResultInfo
        {
            isCanNext = false,
            isShowDefaultPanel = false,
            showIntegralTime = showIntegralTime,
            passCut = 1,
            postToServerId = PracticeResults.Text(baseData.material_id),
            mode = ResultMode.Leave,
            getStar = stars,
            integral = stars,
            isShowButton = 1,
            nextBtnContentStr = IsRhythm ? "分享" : "全曲练习",
            isShowShare = true,
        };
        if (IsRhythm)
        {
            (result.ResulType, result.resultDataArr, result.recordAudioUrl) = (3, SingResultPanel.Ratings(), voice.Mp3Path);
            (result.musicLayerObj, result.panelShowAction) = (singResultPanel.Object, _ => ShowResultStaff());
            (result.replayAction, result.shareBtnAction) = (_ => CloseResult(), _ => ShareRecording());
        }
        else result.shareBtnCallBack = GoOnInRhythm;

        if (keyboardScene != null) keyboardScene.onResultCallback_2021(result);
        else GameEnd(result);
    }

    void ShowResultStaff()
    {
        mnPractice.Object.Active = false;
        if (isGrandStaff) singResultPanel.initUI(38, 16, 150, 0, false, 260);
        else singResultPanel.initUI(70, 22, 60, 0, false, 200);
        singResultPanel.isNotContainUseRed = true;
        if (handMode != BothHands && Layer.CombineFlag)
        {
            int resting = TrackOf(handMode);
            IEnumerable<int> beats = Enumerable.Range(0, Layer.getTrackRender(resting).beatRenderLength);
            beatColorsMap[resting] = beats.ToDictionary(beat => beat, _ => SingResultPanel.NotJudged);
        }
        singResultPanel.ChangeBeatColor(beatColorsMap);
        singResultPanel.initData(FileOf(material.Text("bgt")), !isGrandStaff);
        singResultPanel.mnLayer.setLyricsOffset(Layer.CombineFlag ? WordsRise : 0);
    }

    void CloseResult()
    {
        if (singResultPanel.Object.Active) AudioRecordManager.deleteAudioRecordFile(voice.Mp3Path);
        singResultPanel.Close();
        ResultData.Instance.Clear();
        mnPractice.Object.Active = true;
    }

    public void PlayAgain()
    {
        CloseResult();
        Reset(true);
    }

    /// <summary>Shares a recording as a work of the child.</summary>
    /// <param name="shareName">Which view the share page shows.</param>
    public void UploadRecord(string worksPath, string shareName) => UploadAIRecord(worksPath, shareName);

    void GoOnInRhythm()
    {
        PanelManager.PopPanel();
        OnSwitchGameMode();
    }
}
