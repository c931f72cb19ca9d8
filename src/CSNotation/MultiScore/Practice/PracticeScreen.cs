using com.quorble.BGT;
using com.quorble.BGT.structs;
using com.quorble.Midi;
using CSAppScripts;
using CSUtils;
using StageEngine;
using StgComm;

namespace MultiScore;

/// <summary>What the screens around a <see cref="MultiScorePractice"/> share: count-in, speed, panels and the result's post.</summary>
public abstract class PracticeScreen : Component, IInterruptible
{
    /// <summary>Wood blocks, on the note player's track 1.</summary>
    protected const int ClickTrack = 1, ClickPreset = 115;

    /// <summary>The institution's edition goes on where a run was paused; the standard one begins again.</summary>
    public enum MusicAppMode { Standard, Institution }

    [TemplateField] public MultiScorePractice msPractice;
    [TemplateField] protected SceneObject topControllerLayer, speedPanelObj;
    [TemplateField] protected MSPResultPanel resultPanel;
    [TemplateField] protected MSPSettingPanel settingPanel;
    [TemplateField] protected MSPReportPanel reportPanel;
    [TemplateField] AICountDownUtil countIn;
    [TemplateField] Image background;

    protected MusicAppMode MusicMode = MusicAppMode.Institution;
    protected bool _isPlaying, _isWating, _isSectionOver, IsListenMode;
    protected int _curTempo = 60;
    string _score_id, taskId, classId;

    protected MultiScoreLayer Layer => msPractice.msLayer;
    protected MeasureRender FirstMeasure => Layer.getTrackRender(Layer.ShowTrackList[0].trackIndex).measureRenderArr[0];

    protected static string Parameter(string key, string fallback = "") => CSceneManager.GetStrParams(key, fallback);
    protected static int Number(string key, int fallback) => int.TryParse(Parameter(key), null, out int value) ? value : fallback;

    /// <summary>A file that the opener names is read only from the app's own folders; any other counts as missing.</summary>
    protected static string OwnFile(string path)
    {
        if (string.IsNullOrEmpty(path) || path.Contains('\0')) return "";
        string full = Path.IsPathRooted(path) ? path : Platform.PackagedFolder + "/" + path;
        return SafePath.IsInside(Platform.DataFolder, full) || SafePath.IsInside(Platform.PackagedFolder, full) ? full : "";
    }

    protected override void OnCreated()
    {
        Time.TargetFrameRate = 60;
        settingPanel.onToggleChangedCallback = OnSettingToggleChangedCallback;
    }

    protected override void OnFirstFrame()
    {
        MidiToolbox.create(SoundFonts.Default, 0, 0);
        if (MidiToolbox.trackCount > ClickTrack) MidiToolbox.midiToolbox_changeTrackPreset(ClickTrack, ClickPreset, 0);
        else MidiToolbox.addTrack(ClickPreset, 0);
        if (Preferences.GetInt(MSPSettingPanel.SafeEyesKey) == 1) TintPaper(true);
        (_score_id, taskId, classId) = (Parameter("score_id"), Parameter("taskid"), Parameter("classid"));
        MusicMode = (MusicAppMode)Number("MusicMode", 1);

        msPractice.onGamePausedDelegate = OnPaused;
        msPractice.onGameWaitedDelegate = () => OnWaiting(true);
        msPractice.onGameGoOnDelegate = () => OnWaiting(false);
        msPractice.onGameSectionOverDelegate = OnSectionOver;
        msPractice.onGameOverDelegate = OnGameOver;
        countIn.Cancel();
    }

    /// <summary>The speed is the score player's, which the next screen uses too.</summary>
    protected override void OnDestroyed() => MidiPlayer.setSpeed(1);

    void IInterruptible.Interrupt()
    {
        if (_isPlaying) Pause();
    }

    // A run

    protected abstract void OnSectionOver(GameScore score);
    protected abstract void OnGameOver(GameScore score);
    /// <summary>Shows the controls that belong to playing, or to standing still.</summary>
    protected abstract void ShowControls();

    protected void SetPlaying(bool isPlaying)
    {
        _isPlaying = isPlaying;
        topControllerLayer.getChildByName("rightButtons").Active = !isPlaying;
        topControllerLayer.getChildByName("backButton").Active = !isPlaying;
        ShowControls();
    }

    protected virtual void OnPaused() => SetPlaying(false);

    protected virtual void OnWaiting(bool isWaiting)
    {
        _isWating = isWaiting;
        SetPlaying(true);
    }

    /// <param name="keepsPlace">The run is a section that has been chosen, in either edition.</param>
    protected void CountIn(bool keepsPlace)
    {
        SetPlaying(true);
        countIn.Begin(_curTempo, FirstMeasure.numerator, FirstMeasure.denominator, () => StartPlay(keepsPlace));
    }

    protected virtual void StartPlay(bool keepsPlace)
    {
        // A piece that is played once more is marked on its own.
        if (MusicMode == MusicAppMode.Standard && !keepsPlace || Layer.IsGameEnd) Reset();
        (_isWating, _isSectionOver) = (false, false);
        msPractice.Play();
        SetPlaying(true);
    }

    protected virtual void Reset()
    {
        _isSectionOver = false;
        msPractice.Reset();
    }

    public void Pause()
    {
        countIn.Cancel();
        msPractice.Pause();
    }

    /// <summary>A post that does not arrive is kept and sent again.</summary>
    /// <returns>The result's id.</returns>
    protected string PostResult(
        string level, int score, string scoreData, string uploadType, int playType,
        int beatCount, APIRequest.APIResponseCallback answered = null)
    {
        var fields = new Dictionary<string, string>
        {
            ["score_id"] = _score_id,
            ["completed"] = "1",
            ["score_level"] = level,
            ["score"] = score.ToString(),
            ["score_data"] = scoreData,
            ["play_duration"] = ((int)msPractice.TotalTime).ToString(),
            ["upload_type"] = uploadType,
            ["play_type"] = playType.ToString(),
            ["beat_count"] = beatCount.ToString(),
            ["user_id"] = UserHelper.Instance.UID,
            ["task_id"] = taskId,
            ["class_id"] = classId,
        };
        return GameDataUnUploadManager.Post("play_score", fields, answered);
    }

    // Panels

    public void btnSpeedClick() => speedPanelObj.Active = !speedPanelObj.Active;

    public void btnSettingClick()
    {
        settingPanel.Show(_score_id);
        speedPanelObj.Active = false;
    }

    public void btnScoreDetailsClick() => reportPanel.showScoreDetailsPanel(msPractice.playResultDict);
    public void btnResultIconTipsClick() => reportPanel.showBeatIconPanel();

    public virtual void btnBackClick()
    {
        Pause();
        CSceneManager.BackScene();
    }

    protected virtual void OnSettingToggleChangedCallback(MSPSettingPanel.ToggleType type, bool isOn)
    {
        CLog.i(GetType().Name, $"OnSettingToggleChangedCallback {type} = {isOn}");
        if (type == MSPSettingPanel.ToggleType.SafeEyes) TintPaper(isOn);
    }

    void TintPaper(bool isSoft) => background.Color = isSoft ? Color.Parse("FFFFEC") : Color.white;
}
