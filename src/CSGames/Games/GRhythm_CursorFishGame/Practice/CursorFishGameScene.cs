/*
 * Plays one score as a fish game: the piece comes from the shared StavePracticeData, its notes and
 * music go to the practice, and the outcome becomes a result panel or a posted score. The first
 * frame loads the piece and wires the toggle and the layer's end event. From then on the toggle
 * chooses between Play, Pause and ReStart, and OnGameOver closes a run. isPlaying drives the
 * clock, the toggle and the buttons around the strip, while needReStart remembers that a run has
 * ended.
 */
using com.quorble.BGT;
using com.quorble.Tuner;
using CSNotation;

namespace CSGames;

/// <summary>A score of the library on the tab strip, outside any lesson, with its grade and rank.</summary>
public sealed class CursorFishGameScene : Component, IInterruptible
{
    const string SceneName = "cursorFishGameScene", Panel = "NewUIResultRankPanel";

    [TemplateField] CursorFishGamePractice practice;
    [TemplateField] Text titleText;
    [TemplateField] Toggle playToggle;
    [TemplateField] SceneObject topPanel, songModeBtnObj, playSign;

    /// <summary>Seconds played since the start.</summary>
    float staveDuration;
    bool needReStart, isPlaying;

    CourseFishGameLayer Layer => practice.courseFishGameLayer;
    static StavePracticeData Piece => StavePracticeData.Instance;

    protected override void OnCreated()
    {
        ScreenResolution.setOrientation(false);
        ScreenResolution.SetRealAppropriateResolution();
    }

    protected override void OnFirstFrame()
    {
        // Must come first, as all the lines below read the piece that this may fill in.
        if (string.IsNullOrEmpty(Piece.scoreId)) TakeDemonstration();
        string music = string.IsNullOrEmpty(Piece.mp3_url1) ? Piece.mp3_url2 : Piece.mp3_url1;
        CLog.i(nameof(CursorFishGameScene), $"{Piece.scoreName} {music}");
        ResultData.Instance.staveName = titleText.Value = Piece.scoreName ?? "";
        ResultData.Instance.scoreId = Piece.scoreId;
        practice.isGameScene = true;
        // An unreadable score leaves before the toggle and the end event are wired, so no run can
        // be started in the 0.1 seconds until the scene goes back.
        try { practice.SetData(Piece.bgt_url, music, null); }
        catch (IOException fault)
        {
            BadMaterial.Tell(Object, fault.Message);
            After(0.1f, Back);
            return;
        }
        playToggle.Changed.Add(_ => OnPlayToggleClick(playToggle.Object));
        practice.InitGameScoreChangedCallBack();
        Layer.onStaveGameOverEvent.RemoveAll();
        Layer.onStaveGameOverEvent.Add(OnGameOver);
    }

    static void TakeDemonstration()
    {
        (Piece.scoreId, Piece.scoreName, Piece.jsonNode) = ("sadasd", "", null);
        // With jsonNode null, OnGameOver shows the panel and posts nothing. mp3_url1 is set
        // because it wins over mp3_url2 when the music is chosen.
        Piece.bgt_url = Platform.PackagedFolder + "/bgt/xiaoxingxingTab.bgt";
        Piece.mp3_url1 = Platform.PackagedFolder + "/mp3/xiaoxingxingTab.mp3";
    }

    protected override void OnFrame()
    {
        // Pauses are left out: 10 seconds played, 5 paused and 10 played give 20.
        if (isPlaying) staveDuration += Time.Delta;
        // The toggle also turns by itself under the finger.
        playToggle.SetSilently(isPlaying);
    }

    void IInterruptible.Interrupt()
    {
        if (isPlaying) Pause();
    }

    void ShowPlaying(bool playing)
    {
        isPlaying = playing;
        topPanel.Active = songModeBtnObj.Active = playSign.Active = !playing;
    }

    public void OnPlayToggleClick(SceneObject clicked)
    {
        // The layer's own state is asked, not isPlaying. An idle layer either starts afresh after
        // an ended run or goes on from where it was paused.
        if (Layer.IsBusy) Pause();
        else if (needReStart) ReStart();
        else Play();
    }

    void Play()
    {
        ShowPlaying(true);
        practice.BranchPlay();
    }

    void Pause()
    {
        ShowPlaying(false);
        practice.BranchPause();
    }

    public void ReStart()
    {
        (needReStart, staveDuration) = (false, 0);
        Layer.Restart();
        Play();
    }

    /// <summary>
    /// Back to the start but left paused, unlike ReStart, which plays at once. Clearing
    /// practice.isGameOver as well keeps the practice from still counting the old run as ended.
    /// </summary>
    public void Reset()
    {
        PanelManager.ShowToast(1, "重新开始");
        (needReStart, practice.isGameOver, staveDuration) = (false, false, 0);
        Layer.Restart();
        Pause();
    }

    public void OnGameOver(GameScore score)
    {
        needReStart = true;
        ShowPlaying(false);
        var ending = new PracticeEnding(this, score, ReStart, null) { Panel = Panel };
        ending.Grade.Log(nameof(CursorFishGameScene), score);
        ResultData.Instance.onClosePanelCallback = OnGameResultCloseClick;
        ResultData.Instance.hasRecordVideo = false;
        // The demonstration is no score of the library.
        if (Piece.jsonNode == null) ending.ShowPanel();
        else ending.PostScore(ending.ScoreFields(staveDuration, withInstrument: false), "score/play_result");
        // Only now, since ScoreFields above has to receive the full duration of the run.
        staveDuration = 0;
    }

    void OnGameResultCloseClick()
    {
        AudioManager.Instance.PlaySoundEffect(SoundEffect.Open);
        Reset();
    }

    public void Back() => CSceneManager.BackScene();

    public void GoToSongMode()
    {
        // Escaped because it becomes part of a query: an id such as a&b would otherwise end at the
        // & and start a new field.
        string id = Uri.EscapeDataString(Piece.scoreId);
        Back();
        CSceneManager.Open("LoadResourceScene", $"redirect=StavePractice&scoreId={id}&scoreLibrary=true");
    }

    public void GoToTuner() => TunerScene.Open(Transform);
}
