/*
 * Plays the sections and the whole song on one tablature layer and grades each run.
 * StaveCutTimeCorou waits for the score that FetchScore downloads, prepares the layer through
 * initStave and calls Play. A finished run reaches onStaveGameOver, which grades it and opens the
 * rank panel, whose buttons replay it, change the speed or move on. currentSpeed and hasPassed
 * carry the outcome from one call to the next, while Data.bgtPath and isFetching tell whether the
 * score is there, on its way or missing.
 */
using System.Collections;
using System.Globalization;
using System.Text.Json.Nodes;
using com.quorble.BGT;
using com.quorble.BGT.structs;
using com.quorble.Tuner;
using CSAppScripts;
using CSUtils;
using StageEngine;
using StgComm;

namespace CSNotation;

// The sections and the whole song on the tablature. A run that fails slows the next one down; only an A at full speed passes.
public sealed partial class ScorePractice
{
    const float SpeedStep = 0.25f, TopBarAway = 72;
    const int GradesThatPass = 2, SectionResult = 4;
    const string RankPanel = "NewResultRankPanel", ScoreFolder = "0";

    [TemplateField] SceneObject staveParent, staveContent, stavecuttimepanel;
    [TemplateField] UiRect topContentNode;
    [TemplateField] Text titleText, scoreText, startTitle, startRule;
    [TemplateField] Image playSign;
    [TemplateField] Sprite idleSprite, playingSprite;

    CCStaveLayer layer;
    Routine startPanel;
    bool isStavePlaying, isFetching, hasPassed;

    public float currentSpeed { get; private set; } = 1;

    /// <summary>Neither here nor on its way.</summary>
    bool IsScoreMissing => Data.bgtPath == null && !isFetching;
    /// <summary>
    /// With three parts there are five steps: 1 to 3 are sections and 4 is the whole song. Step 0,
    /// the chords, also gives true, so this has meaning only on the tablature.
    /// </summary>
    bool IsSection => currentProgressIndex < progressList.Count - 1;
    string SpeedText => currentSpeed.ToString(CultureInfo.InvariantCulture) + "X";

    /// <summary>The guide does not name the score's file; it comes while the chords are practised.</summary>
    void FetchScore()
    {
        (isFetching, Data.bgtPath) = (true, null);
        APIRequest.Create().Quiet().Send(APIRequest.kHttpMethodPOST, "score/" + Uri.EscapeDataString(scoreId), null, (_, isSuccess, text) =>
        {
            JsonNode score = APIRequest.AnswerOf(isSuccess, text).At("data").At("score");
            // Stays true into the download only when the answer names an address; otherwise the
            // waiting routine sees a missing score and says so.
            isFetching = this != null && score.Text("bgtsrc") != "";
            if (!isFetching) return;
            ResultData.Instance.staveName = score.Text("name");
            LessonUtil.CreateLessonPath(ScoreFolder);
            string path = LessonUtil.URLtoLessonPath(score.Text("bgtsrc"), ScoreFolder, false);
            APIRequest.Create().DownloadFile(score.Text("bgtsrc"), path, null, (_, hasCome, _, _) =>
            {
                // Flag and path change together. A failed download leaves null and false, which
                // IsScoreMissing reads as a reason to fetch again.
                if (this != null) (isFetching, Data.bgtPath) = (false, hasCome ? path : null);
            });
        });
    }

    IEnumerator StaveCutTimeCorou()
    {
        startTitle.Value = IsSection ? "分段练习  当前段落:" + currentProgressIndex : "整曲练习";
        startRule.Value = "正在找曲谱";
        stavecuttimepanel.Active = true;
        if (IsScoreMissing) FetchScore();
        while (isFetching) yield return null;
        if (IsScoreMissing)
        {
            // It stands there until the child tries again with the play button.
            startRule.Value = "曲谱没有下载成功，请检查网络";
            yield break;
        }
        startRule.Value = "原速下一次评分达到A过关";
        initStave();
        yield return Wait.Seconds(3);
        Play();
    }

    /// <summary>
    /// Called once, and the layer then serves all later steps; registering the callbacks again for
    /// each step would grade a run more than once.
    /// </summary>
    void CreateStaveLayer()
    {
        layer = CCStaveLayer.Create(false);
        layer.Object.setParent(staveContent);
        layer.Object.Active = true;
        layer.initAudioWarp();
        layer.registerPlayAfterCountdownCallback((_, _, _, _, _) => CountdownCallback());
        layer.onGameScoreChanged.Add(OnStaveScoreChange);
        layer.onStaveGameOverEvent.Add(onStaveGameOver);
    }

    void initStave()
    {
        if (layer == null) CreateStaveLayer();
        // Step 1 reads partList[0], since step 0 is the chords. The layer gets both ends raised by
        // one: a part from 4 to 7 becomes 5 to 8.
        StavePart part = IsSection ? Data.partList[currentProgressIndex - 1] : new StavePart(0, -1, -1);
        (layer.MeasureStartIndex, layer.MeasureEndIndex) = (part.start + 1, part.end + 1);
        layer.initData(Data.bgtPath, Data.bgtPath, MusicScoreUtil.DefaultRenderInfor);
        // Follows initData, as the tracks can be changed only once the score is loaded.
        if (layer.IsLoaded) KeepCapo(layer.musicScoreRender.trackRenderArr);
        layer.setStaveShowStyle(StaveShowStyle.FullScreen);
        if (IsSection) layer.SetExcerpt(layer.MeasureStartIndex, layer.MeasureEndIndex);
        layer.setRecognizeEnable(true);
        layer.setGameMode(GameMode.GameMode_Score);
        layer.setBackAudioEnable(false);
        layer.turnOnMetronome();
        titleText.Value = ResultData.Instance.staveName;
    }

    /// <summary>The capo that the chords were played with stays on where the score names none.</summary>
    static void KeepCapo(TrackRender[] tracks)
    {
        // With a guide capo of 2, a track with 0 gets 2 and a track with 3 keeps 3. Writing
        // through the index changes the array's own elements.
        int capo = Math.Max(0, Data.practiceData.capo);
        for (int i = 0; i < tracks.Length; i++)
            if (tracks[i].capo == 0) (tracks[i].capo, tracks[i]._adKey) = ((byte)capo, capo);
    }

    void ShowControls(bool areShown)
    {
        ShowPointRow(areShown);
        // Ends a slide under way, so that two tweens don't pull the bar in different directions.
        Tween.Kill(topContentNode);
        Tween.MoveAnchoredY(topContentNode, areShown ? 0 : TopBarAway, SlideTime);
    }

    void Play()
    {
        stavecuttimepanel.Active = false;
        // The child may press play during the routine's three seconds; its own call then finds the
        // run going and leaves it alone.
        if (isStavePlaying || layer == null || !layer.IsLoaded) return;
        (isStavePlaying, playSign.Sprite) = (true, playingSprite);
        layer.Play(true, -1, currentSpeed);
    }

    void Pause()
    {
        // Stops the waiting start as well, or it would begin to play after the pause. The start
        // panel stays up only when it carries the message of a missing score.
        StopRoutine(startPanel);
        if (!IsScoreMissing) stavecuttimepanel.Active = false;
        if (isStavePlaying) layer.Pause();
        (isStavePlaying, playSign.Sprite) = (false, idleSprite);
        ShowControls(true);
    }

    /// <summary>A level of the chords has no button to go on with.</summary>
    void IInterruptible.Interrupt()
    {
        if (staveParent.Active) Pause();
    }

    void IInterruptible.Cover(bool isCovered) => Follow(!isCovered);

    /// <summary>A level of the chords begins anew when the window or the screen is in front again.</summary>
    public void Follow(bool isInFront)
    {
        // The tablature stays paused on return until play is pressed. With the result panel open
        // neither branch acts, as that level is already over.
        if (staveParent.Active)
        {
            if (!isInFront) Pause();
        }
        else if (!resultPanel.Object.Active)
        {
            if (isInFront) PlayLevel(Data.gameType);
            else practicePanel.Halt();
        }
    }

    /// <summary>
    /// Brings the run back to its start with a score of 0, but leaves currentSpeed as it is.
    /// </summary>
    void Reset()
    {
        Pause();
        if (layer != null && layer.IsLoaded) layer.Reset();
        BLEHelper.instance.TurnOffAllLight();
        (PlayData.Instance.play_score, scoreText.Value) = (0, "0");
    }

    void CountdownCallback() => ShowControls(false);
    void OnStaveScoreChange(GameScore score) => scoreText.Value = $"{score.curTotalScore}";

    void onStaveGameOver(GameScore score)
    {
        Pause();
        PracticeGrade grade = PracticeGrade.Of(score);
        grade.Log(nameof(ScorePractice), score);
        // A lower index is a better grade: 0 and 1 pass, 2 and above fail.
        hasPassed = grade.Index < GradesThatPass;
        ResultData result = ResultData.Instance;
        grade.WriteTo(result);
        (result.resultTypeInt, result.passed, result.sendTeacherButtonCallback) = (SectionResult, hasPassed, null);
        (result.playAgainButtonCallback, result.playNextButtonCallback) = (OnStavePlayAgainButtonCallback, OnStaveNextBtnClick);
        result.tipstr = (IsSection ? "分段练习" : "整曲练习") + ":至少一次原速评分A及以上得分则过关，当前速度:" + SpeedText;
        // The label has to match what OnStaveNextBtnClick will do. At 0.25 a failed run can't go
        // slower, so it offers only another try.
        result.resultBtnCopy = !hasPassed ? (currentSpeed > SpeedStep ? "降速练习" : "再来一次")
            : currentSpeed < 1 ? "提速练习"
            : IsSection ? "继续章节" : "退出章节";
        // A pass at 0.75 leaves the step unmarked, and so the next one shut.
        if (hasPassed && currentSpeed >= 1) progressList[currentProgressIndex].SetPointState(ScoreProgressPoint.Passed);
        PanelManager.ShowPanel(RankPanel);
    }

    void OnStaveNextBtnClick()
    {
        if (hasPassed && currentSpeed >= 1)
        {
            PanelManager.PopPanel(RankPanel);
            MoveToNextPoint();
            return;
        }
        // A failed run at 1 goes to 0.75, and a pass there back to 1. Passes at full speed have
        // returned above, so the speed can't exceed 1, and 0.25 is the floor. Multiples of 0.25
        // are exact in a float, which keeps the comparisons with 1 reliable.
        currentSpeed = MathF.Max(SpeedStep, currentSpeed + (hasPassed ? SpeedStep : -SpeedStep));
        OnStavePlayAgainButtonCallback();
    }

    void OnStavePlayAgainButtonCallback()
    {
        PanelManager.PopPanel(RankPanel);
        Reset();
        Play();
        Tip("当前速度 " + SpeedText);
    }

    // Buttons

    public void OnStavePlayBtnClick()
    {
        if (isStavePlaying) Pause();
        else if (layer != null) Play();
        else if (!stavecuttimepanel.Active || IsScoreMissing)
        {
            StopRoutine(startPanel);
            startPanel = StartRoutine(StaveCutTimeCorou());
        }
    }

    public void OnReplayClick()
    {
        AudioManager.Instance.PlayOpenSound();
        Reset();
    }

    public void OnGo1XSpeedClick()
    {
        currentSpeed = 1;
        // The run starts over, so that one grade doesn't mix two speeds.
        Reset();
        Tip("当前速度 " + SpeedText);
    }

    public void OnTunerButtonClick()
    {
        AudioManager.Instance.PlayOpenSound();
        // Pauses first, so that the run doesn't go on behind the tuner.
        Pause();
        TunerScene.Open(Transform);
    }

    public void OnBluetoothButtonClick()
    {
        AudioManager.Instance.PlayOpenSound();
        Pause();
        PanelManager.ShowPanel("BluePanel", Transform);
    }
}
