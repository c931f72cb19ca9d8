using System.Text.Json.Nodes;
using com.quorble.BGT;
using CSAppScripts;
using CSNotation;
using CSUtils;
using StageEngine;
using StgUtils;
using PlayMode = MultiScore.MultiScorePractice.PlayMode;

namespace MultiScore;

/// <summary>A drum score played on a MIDI kit: practised in sections, or several pieces in a row as an examination.</summary>
public sealed partial class JazzDrumScene : PracticeScreen
{
    const string tag = "JazzDrumScene";

    public enum EnterType { Practise = 1, Examination }

    [TemplateField] SceneObject bottomControllerLayer, drumSettingsPanel, tipPanel;
    [TemplateField] Slider speedSlder;
    [TemplateField] Text speedText;
    [TemplateField] Toggle tog_Metronome, tog_Accompany;

    EnterType _enterType = EnterType.Practise;
    bool _tempoFlag = true;
    JsonNode[] bgtListNode = [];
    int curBgtIndex;
    /// <summary>How many measures each section has; empty without sections.</summary>
    int[] measureSectionArr = [];
    int currentMeasureSectionIndex;

    bool HasNextPiece => curBgtIndex < bgtListNode.Length - 1;
    bool HasSections => _enterType == EnterType.Practise && measureSectionArr.Length > 0;

    protected override void OnCreated()
    {
        base.OnCreated();
        ScreenResolution.setOrientation(false);
        JazzDrumKeyMap.Instance.Init();
    }

    protected override void OnFirstFrame()
    {
        base.OnFirstFrame();
        msPractice.enableAudioProcess = false;
        msPractice.onBeatCollisionDelegate = OnBeatCollisionCallback;
        Layer.onTempoCollisionDelegate = OnTempoCollisionCallback;
        Layer.onMNBeatCreateDelegate += ShowHitAgain;
        _enterType = (EnterType)Number("enterType", 1);
        measureSectionArr = [.. (UtilTools.jsonArrToIntArr(JsonReading.Parse(Parameter("section"))) ?? []).Where(count => count > 0)];

        if (_enterType == EnterType.Practise)
        {
            Init(Parameter("score_name", "测试鼓谱"), OwnFile(Parameter("bgtPath", "bgt/demo.bgt")), OwnFile(Parameter("audio_url")));
            ShowSection();
        }
        else
        {
            bottomControllerLayer.getChildByName("rightButtons/listenButton").Active = false;
            bottomControllerLayer.getChildByName("rightButtons/speedButton").Active = false;
            // An examination is played from its first note on.
            Layer.EnableSelectBeat = false;
            bgtListNode = [.. JsonReading.Parse(Parameter("bgtlist")).Items()];
            LoadPiece();
        }
    }

    /// <summary>The loading screen has brought its files. Without a piece the layer says that there is nothing to show.</summary>
    void LoadPiece()
    {
        JsonNode piece = bgtListNode.ElementAtOrDefault(curBgtIndex);
        string score = piece.Text("bgt"), audio = piece.Text("audio_url");
        string audioPath = audio is "" or "null" ? "" : LessonUtil.SharedPath("audio", audio);
        Init(piece.Text("name"), score == "" ? "" : LessonUtil.URLtoLessonPath(score, "0", false), audioPath);
    }

    void Init(string title, string bgtPath, string audioPath)
    {
        hits.Clear();
        msPractice.initData(bgtPath, audioPath, 0, false, 1);
        msPractice.initUI(ShowMode.Vertical, ScoreType.JazzDrum, -1, false, true);
        ShowControls();
        if (!Layer.HasScore) return;
        msPractice.setTitle(title);
        msPractice.initMIDIPlayer(true, false, false);
        speedSlder.SetSilently(60);
        OnSpeedSliderChanged(60);

        CLog.i(tag, "accompaniment found: " + msPractice.hasBackAudioFile);
        (tog_Metronome.IsOn, tog_Accompany.IsOn) = (true, false);
        tog_Accompany.Interactable = msPractice.hasBackAudioFile;
        msPractice.enableBackAudioPlay = false;
    }

    void ShowSection()
    {
        if (!HasSections) return;
        int start = measureSectionArr.Take(currentMeasureSectionIndex).Sum();
        Layer.setMeasureSectionIndex(start, start + measureSectionArr[currentMeasureSectionIndex] - 1);
    }

    // Controls

    protected override void ShowControls() => bottomControllerLayer.Active = !_isPlaying && Layer.HasScore;

    public void OnSpeedSliderChanged(float tempo)
    {
        _curTempo = (int)tempo;
        speedText.Value = _curTempo.ToString();
        msPractice.SetTempo(_curTempo);
    }

    public void OnMetronomeChanged(bool isOn)
    {
        _tempoFlag = isOn;
        CLog.i(tag, isOn ? "开启节拍器" : "关闭节拍器");
    }

    public void OnAccompanyChanged(bool isOn)
    {
        msPractice.enableBackAudioPlay = isOn;
        CLog.i(tag, isOn ? "开启伴奏" : "关闭伴奏");
        if (isOn) OnSpeedSliderChanged(speedSlder.Value);
    }

    protected override void OnSettingToggleChangedCallback(MSPSettingPanel.ToggleType type, bool isOn)
    {
        base.OnSettingToggleChangedCallback(type, isOn);
        if (type == MSPSettingPanel.ToggleType.DrumSetting) drumSettingsPanel.Active = true;
        if (type == MSPSettingPanel.ToggleType.HiddenJudgeLine) Layer.hiddenJudeLineNode(isOn);
    }

    // Starting

    public void btnPlayClick()
    {
        speedPanelObj.Active = false;
        if (_isPlaying) Pause();
        // Only its result, which was closed, leads on.
        else if (HasNextPiece && Layer.IsGameEnd) resultPanel.Object.Active = true;
        else if (!AskForKit())
        {
            bool repeatsSection = RewindIfOver();
            BeJudged();
            CountIn(repeatsSection);
        }
    }

    public void btnLinstenClick()
    {
        speedPanelObj.Active = false;
        IsListenMode = true;
        bool repeatsSection = RewindIfOver();
        msPractice.setPlayMode(PlayMode.Listen);
        for (int track = 0; track < Layer.trackNum; track++)
        {
            if (Layer.bgtInfor.instrumentArr[track] == MultiScoreLayer.DrumInstrument) msPractice._turnOnTrack(track, -1);
            else msPractice._turnOffTrack(track, -1);
        }
        msPractice._turnMetronomeOn(_tempoFlag);
        StartPlay(repeatsSection);
    }

    public void btnReplayClick()
    {
        speedPanelObj.Active = false;
        if (!HasSections) Reset();
        else if (!AskForKit()) onSectionReplayClick();
    }

    public void onSectionReplayClick()
    {
        RewindSection();
        BeJudged();
        CountIn(keepsPlace: true);
    }

    public void onSectionNextClick()
    {
        currentMeasureSectionIndex++;
        ShowSection();
        onSectionReplayClick();
    }

    public void onResultDoneClick() => btnBackClick();

    /// <summary>The screen clicks itself, so the score's metronome stays silent.</summary>
    void BeJudged()
    {
        IsListenMode = false;
        msPractice.setPlayMode(PlayMode.Play);
        msPractice.turnOffMetronome();
    }

    bool RewindIfOver()
    {
        if (!_isSectionOver && !Layer.IsGameEnd) return false;
        RewindSection();
        return true;
    }

    void RewindSection()
    {
        _isSectionOver = false;
        hits.Clear();
        msPractice.ResetCurrentMeasureSection();
    }

    protected override void Reset()
    {
        hits.Clear();
        base.Reset();
        ShowSection();
    }

    // Ending

    protected override void OnSectionOver(GameScore score)
    {
        _isSectionOver = true;
        if (IsListenMode) return;
        bool isLast = currentMeasureSectionIndex >= measureSectionArr.Length - 1;
        resultPanel.ShowDrumResult(hits.Score, isLast ? "完成退出" : "下一段落", onSectionReplayClick,
            isLast ? onResultDoneClick : onSectionNextClick);
    }

    protected override void OnGameOver(GameScore score)
    {
        if (IsListenMode) return;
        CLog.i(tag, "MultiScoreScene-647-准备提交成绩了");
        var offsets = new JsonObject();
        foreach ((int beat, int offset) in hits.playStatusDict.Where(beat => beat.Value != DrumHits.NotHit))
            offsets[beat.ToString()] = offset;
        string level = resultPanel.ShowDrumResult(hits.Score, HasNextPiece ? "下一首" : "完成退出",
            btnReplayClick, HasNextPiece ? NextPiece : onResultDoneClick);
        PostResult(level, hits.Score, offsets.ToJsonString(), ((int)_enterType).ToString(), 1, hits.playStatusDict.Count);
    }

    void NextPiece()
    {
        curBgtIndex++;
        LoadPiece();
    }
}
