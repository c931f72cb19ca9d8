using System.Text.Json.Nodes;
using com.quorble.Audio;
using com.quorble.BGT;
using CSAppScripts;
using CSNotation;
using CSUtils;
using StageEngine;
using StgUtils;
using PlayMode = MultiScore.MultiScorePractice.PlayMode;

namespace MultiScore;

/// <summary>A piano score in lines, practised in one of four ways, or the report of an earlier evaluation.</summary>
public sealed partial class MultiScoreScene : PracticeScreen
{
    const string ReportEntry = "2";

    /// <summary>Reading note by note, improving line by line, an evaluation, free practice.</summary>
    public enum GameMode { Shipu = 1, Tisheng, Pingce, Lianxi }

    GameMode _curGameMode = GameMode.Shipu;
    string _enterType;
    bool enableAudioRecord, showReportFlag;
    /// <summary>Null while nothing is being recorded.</summary>
    VoiceTake recording;

    PlayMode ModeOfGame =>
        _curGameMode switch { GameMode.Shipu => PlayMode.PlayWait, GameMode.Tisheng => PlayMode.Section, _ => PlayMode.Play };

    protected override void OnCreated()
    {
        base.OnCreated();
        ScreenResolution.setOrientation(false);
        // The hand that is chosen already changes nothing; the panel closes all the same.
        foreach (Toggle hand in handPanel.GetAllInChildren<Toggle>(true)) ClickListener.Get(hand).onClick = _ => onHandPanelClick();
    }

    protected override void OnFirstFrame()
    {
        base.OnFirstFrame();
        if (!Preferences.Has(MSPSettingPanel.RecoveryKey)) Preferences.Set(MSPSettingPanel.RecoveryKey, 1);
        AIErrorCorrectionFlag = Preferences.GetInt(MSPSettingPanel.RecoveryKey) == 1;
        (_curGameMode, _enterType) = ((GameMode)Number("game_mode", 2), Parameter("enterType"));
        if (_curGameMode == GameMode.Tisheng) Layer.CurPlayMode = PlayMode.Section;

        msPractice.initData(OwnFile(Parameter("bgtPath", "bgt/sunshine.bgt")), null, 0, true, 0);
        msPractice.initUI(ShowMode.Vertical, ScoreType.MusicalNotation, -1, false, true);
        if (!Layer.HasScore)
        {
            Control("playButton").Active = Control("rightButtons").Active = false;
            return;
        }
        msPractice.setTitle(Parameter("score_name", "测试曲谱"));
        msPractice.initMIDIPlayer(true, false, false);
        _curTempo = Layer.tempo;
        SetUpSpeedPanel();
        if (_enterType == ReportEntry && !string.IsNullOrEmpty(ApplicationData.Instance.evaluating_json)) OpenEarlierReport();
        else SetUpMode();
        VoiceMeter.Watch(this, () => msPractice.IsWaiting && _isPlaying);
    }

    protected override void OnDestroyed()
    {
        base.OnDestroyed();
        DiscardRecording();
        if (enableAudioRecord) AudioRecorder.free();
    }

    void OpenEarlierReport()
    {
        msPractice.playResultDict.Clear();
        foreach ((string key, JsonNode result) in JsonReading.Parse(ApplicationData.Instance.evaluating_json) as JsonObject ?? [])
            msPractice.playResultDict[key] = new PlayResult(result.Int("status"), result.Int("offsetTime"));
        levelText.Value = Parameter("score_level");
        ShowReport(true);
    }

    void SetUpMode()
    {
        ChooseButtons();
        // An evaluation is of the whole piece.
        Layer.EnableSelectBeat = _curGameMode != GameMode.Pingce;
        msPractice.setPlayMode(ModeOfGame);
        switch (_curGameMode)
        {
            case GameMode.Shipu:
                TTSPlayUtil.Play(TTSPlayUtil.PlayType.vq_tip_shipu);
                break;
            case GameMode.Tisheng:
                TTSPlayUtil.Play(TTSPlayUtil.PlayType.vq_tip_tisheng);
                break;
            case GameMode.Pingce when MusicMode == MusicAppMode.Institution:
                TTSPlayUtil.Play(TTSPlayUtil.PlayType.vq_tip_pingce);
                AudioRecorder.create();
                enableAudioRecord = true;
                break;
        }
    }

    // Starting

    public void btnPlayClick()
    {
        speedPanelObj.Active = false;
        msPractice.setPlayMode(ModeOfGame);
        if (_isPlaying)
        {
            Pause();
            return;
        }
        bool wasListening = IsListenMode;
        IsListenMode = false;
        if (_curGameMode == GameMode.Shipu) StartPlay(keepsPlace: !wasListening);
        else if (_isSectionOver) onSectionReplayClick();
        else CountIn(keepsPlace: false);
    }

    public void btnLinstenClick()
    {
        HideKeyboard();
        speedPanelObj.Active = false;
        IsListenMode = true;
        msPractice.setPlayMode(PlayMode.Listen);
        StartPlay(keepsPlace: false);
    }

    public void btnReplayClick()
    {
        Reset();
        HideKeyboard();
        speedPanelObj.Active = false;
    }

    public void onSectionReplayClick()
    {
        _isSectionOver = false;
        msPractice.ResetCurrentLine();
        CountIn(keepsPlace: true);
    }

    public void onSectionNextClick()
    {
        msPractice.GoOnNextLineSection();
        onSectionReplayClick();
    }

    protected override void StartPlay(bool keepsPlace)
    {
        bool wasWaiting = _isWating;
        base.StartPlay(keepsPlace);
        if (msPractice.IsWaiting) OnWaiting(true);
        // The child has gone on from another place.
        else if (wasWaiting) HideKeyboard();
        if (!enableAudioRecord || IsListenMode) return;
        recording ??= new();
        recording.Start();
    }

    /// <summary>A run that begins anew has a recording of its own.</summary>
    protected override void Reset()
    {
        base.Reset();
        DiscardRecording();
    }

    public double getAudioRecordTime() => AudioRecorder.getRecordTime();

    void DiscardRecording()
    {
        recording?.Drop();
        recording = null;
    }

    public override void btnBackClick()
    {
        if (showReportFlag && _enterType != ReportEntry)
        {
            ShowReport(false);
            return;
        }
        DiscardRecording();
        base.btnBackClick();
    }

    // Ending

    protected override void OnPaused()
    {
        base.OnPaused();
        recording?.Pause();
    }

    protected override void OnSectionOver(GameScore score)
    {
        _isSectionOver = true;
        resultPanel.ShowSectionResult(PracticeGrade.Of(score).Level, onSectionReplayClick, onSectionNextClick, false);
    }

    protected override void OnGameOver(GameScore score)
    {
        _isWating = false;
        HideKeyboard();
        (VoiceTake finished, recording) = (recording, null);
        finished?.Finish();
        PracticeGrade grade = PracticeGrade.Of(score);
        if (_curGameMode == GameMode.Tisheng) resultPanel.ShowSectionResult(grade.Level, onSectionReplayClick, btnReplayClick, true);
        if (IsListenMode) return;

        levelText.Value = grade.Level;
        if (MusicMode == MusicAppMode.Standard) ShowResult(grade);
        else if (_curGameMode == GameMode.Pingce) PostEvaluation(grade, score.involveCount, finished);
        else PostResult(grade.Level, grade.Score, "", _enterType, (int)_curGameMode, score.involveCount);
    }

    void ShowResult(PracticeGrade grade) => resultPanel.Show(grade.Level, btnReplayClick, () => ShowReport(true));

    void PostEvaluation(PracticeGrade grade, int beatCount, VoiceTake finished)
    {
        var data = new JsonObject();
        foreach ((string key, PlayResult result) in msPractice.playResultDict)
            data[key] = new JsonObject { ["status"] = result.status, ["offsetTime"] = result.offsetTime };
        int points = data.Count > 0 ? MSPReportPanel.calScore(msPractice.playResultDict) : grade.Score;

        PanelManager.ShowToast(2, "正在提交");
        string posted = PostResult(grade.Level, points, data.Count > 0 ? data.ToJsonString() : "",
            _enterType, (int)_curGameMode, beatCount, (_, _, _) =>
        {
            PanelManager.HideToast();
            if (this != null) ShowResult(grade);
        });
        if (finished == null) return;
        WaitingRecordings.Follow(finished.Mp3Path, posted);
        finished.WhenReady(() => WaitingRecordings.SendWhenReady(finished.Mp3Path));
    }
}
