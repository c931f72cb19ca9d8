using com.quorble.BGT;
using com.quorble.BGT.structs;
using com.quorble.common;
using com.quorble.Midi;
using com.quorble.MusicalNotation;

namespace CSGames;

/// <summary>A score passes a cursor while its music plays, and the child strikes each note's bell: on the screen or on the desk.</summary>
public abstract partial class StripBellGame : LittleGameBase
{
    const float EndDelay = 1;

    [TemplateField] protected MusicalNotationGamePractice mnPractice;
    [TemplateField] protected SceneObject clocks, videoContent;
    [TemplateField] BITVideoPlayer videoPlayer;
    [TemplateField] Text scoreTxt;

    protected RhythmGameMode gameMode = RhythmGameMode.GameAndPressClock;
    protected RhythmResultStatus resultStatus = RhythmResultStatus.NotPassed;
    protected RhythmClockGameOverData gameOverData = new();
    protected string _bgtPath, _mp3Path, gameName = "";
    protected bool isVideoExist;
    protected int passRate, score, totalScore;
    protected BeatRender[] allBeatRenders = [];
    protected CountIn countIn;
    string _videoPath;
    protected bool isShowBeatNote;
    bool isShowStringLine, isShowMeasureNote, isShowSplit, isShowLyrics;

    protected MusicalNotationGameLayer mnLayer => mnPractice.mnLayer;

    protected static RhythmClockGameStatus Status
    {
        get => RhythmPressClockController.Instance.gameStatus;
        set => RhythmPressClockController.Instance.gameStatus = value;
    }

    public override bool WaitsAfterWindow => Status != RhythmClockGameStatus.Prepare && !IsOver;
    /// <summary>The last beat has passed; no pause or play changes anything from here on.</summary>
    protected bool IsOver { get; private set; }
    protected abstract float lineSpaceHeight { get; }
    /// <summary>A note stands for a bell.</summary>
    protected virtual bool HasBells => true;

    protected abstract void OnCountedIn();
    protected abstract void OnReportPlayData();

    protected override void OnCreated()
    {
        countIn = new CountIn(this, OnCountedIn);
        SetUpBells();
    }

    protected override void OnEnabled()
    {
        SharedEngine.Notes.Claim(this);
        MidiToolbox.create(SoundFonts.Default, DeskBells.Bank, DeskBells.Preset);
    }

    protected override void OnDestroyed()
    {
        SharedEngine.Notes.Release(this);
        base.OnDestroyed();
    }

    // The material

    protected void ReadGame(JsonNode game)
    {
        (gameName, passRate) = (game.Text("name"), game.Int("passRate"));
        isShowStringLine = game.Int("wxp") != 0;
        isShowBeatNote = game.Int("yf") != 0;
        isShowMeasureNote = game.Int("ph") != 0;
        isShowSplit = game.Int("xjx") != 0;
        isShowLyrics = game.Int("gc") != 0;
    }

    protected void ReadFilesAndMode(JsonNode material)
    {
        _bgtPath = LessonUtil.URLtoLessonPath(material.Text("bgt"), false);
        _mp3Path = LessonUtil.URLtoLessonPath(material.Text("mp3"), false);
        if (material.Text("video") is not "" and var video) _videoPath = LessonUtil.URLtoLessonPath(video, true);
        gameMode = material.Int("mode") switch
        {
            1 => RhythmGameMode.GameAndVideo,
            2 => RhythmGameMode.GameAndPressClock,
            _ => gameMode,
        };
    }

    protected void ResetRound()
    {
        DropWaits();
        countIn.Stop();
        (Status, IsOver, clockStatus) = (RhythmClockGameStatus.Prepare, false, RhythmClockJudgeStatus.None);
        (score, totalScore, judegeTime) = (0, 0, 0);
        scoreTxt.Value = "0";
        scored.Clear();
        wrongTaps.Clear();
        clocks.Active = gameMode == RhythmGameMode.GameAndPressClock;
        HideAllHintImage();
        InitVideoPath();
    }

    void InitVideoPath()
    {
        videoContent.Active = gameMode == RhythmGameMode.GameAndVideo;
        isVideoExist = videoContent.Active && File.Exists(_videoPath);
        if (!isVideoExist) return;
        videoPlayer.Load(_videoPath);
        videoPlayer.setMuteAudio(true);
        videoPlayer.Pause();
        videoPlayer.Seek(0);
    }

    /// <summary>After the strip has been laid out and given the game's own hooks.</summary>
    protected void LoadScore()
    {
        mnPractice.OnCombineBeatCollisionEvent = OnBeatCollisionEvent;
        mnPractice.onGameAudioCallBackEvent = onGameAudioCallBack;
        mnPractice.onGameOverEvent = OnGameOver;
        mnLayer.onBeatSelectedEvent = OnBeatSelectedEvent;
        mnLayer.hiddenMeasureEffect(!isShowBeatNote);

        mnLayer.NamesThings = HasBells;
        mnPractice.initData(_bgtPath);
        (mnPractice.EnableAudioProcess, mnPractice.EnableMidiPlay) = (true, false);
        mnLayer.changeTrack(0);
        mnPractice.Reset();
        mnPractice.ClearAudioTracks();
        mnPractice.AddAudioTrackPath(_mp3Path, true);
        mnPractice.EnableBackAudioPlay = true;
        allBeatRenders = mnLayer.getTrackRender(0).beatRenderArr;
        curBeatRender = allBeatRenders.FirstOrDefault();
        FindStrokes();

        mnLayer.setEnableScroll(false);
        mnLayer.SetScrollViewNodeState(false);
        mnLayer.hiddenStringNode(!isShowStringLine);
        mnLayer.hiddenBeatNode(!isShowBeatNote);
        mnLayer.hiddenMeasureNode(!isShowMeasureNote);
        mnLayer.hiddenMeasureSplitNode(!isShowSplit);
        mnLayer.hiddenLyricsNode(!isShowLyrics);
    }

    /// <summary>A tap on the strip leaves no marker.</summary>
    void OnBeatSelectedEvent(int track, int beatIndex)
    {
        if (beatIndex < 0) return;
        mnLayer.EnableSelectBeat = false;
        mnLayer.EnableSelectBeat = true;
    }

    // Playing

    protected void StartStrip()
    {
        log("开始游戏");
        Status = RhythmClockGameStatus.Playing;
        mnPractice.startAudioProcess();
        mnPractice.Play();
        if (isVideoExist) videoPlayer.Play();
    }

    protected void StopStrip()
    {
        log("停止游戏");
        Status = RhythmClockGameStatus.Stop;
        mnPractice.Pause();
        mnLayer.setEnableScroll(false);
        if (isVideoExist) videoPlayer.Pause();
        countIn.Stop();
    }

    protected virtual void OnGameOver(GameScore gameScore)
    {
        IsOver = true;
        After(EndDelay, OnEndGame);
    }

    void OnEndGame()
    {
        log("结束游戏");
        Status = RhythmClockGameStatus.End;
        HideAllHintImage();
        if (isVideoExist) videoPlayer.Pause();
        gameOverData = new(score, totalScore);
        OnReportPlayData();
    }
}
