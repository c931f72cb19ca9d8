/*
 * Steers the lesson of one song. OnFirstFrame reads the guide, copies backing tracks, registers
 * the events, builds the row of steps and enters step 0. Enter alone changes the current step: it
 * resets the tablature, switches the panels and starts a chord level or the tablature's start
 * routine. The panels report back by events, which repeat a level, start the next one or call
 * MoveToNextPoint. The order of progressList is the order of the steps, and its states decide
 * which may be opened.
 */
using System.Text.Json.Nodes;
using CSAppScripts;
using CSUtils;
using StageEngine;
using StgComm;
using StgUtils;
using static CSNotation.ScoreProgressPoint;

namespace CSNotation;

/// <summary>
/// Leads through a song: the levels of its chords, each section, then all of it. A step opens when the one before is passed.
/// </summary>
public sealed partial class ScorePractice : Component, IInterruptible
{
    public const string ResultEvent = "ShowPracticeResult", NextEvent = "PracticeNextBtnClick";
    public const string RestartEvent = "PracticeReStartBtnClick", BackEvent = "PracticeBackBtnClick";
    const float SlideTime = 0.5f, PointRowHeight = 50, RoomForName = 64;

    [TemplateField] PracticeGamePanel practicePanel;
    [TemplateField] PracticeResultPanel resultPanel;
    [TemplateField] ChordScrollViewMgr currentScrollViewMgr;
    [TemplateField] SceneObject bgmask, points;
    [TemplateField] UiRect pointmask;

    readonly List<ScoreProgressPoint> progressList = [];
    string scoreId;
    bool isShowProgressPoint;

    public int currentProgressIndex { get; private set; }

    static ScorePracticeData Data => ScorePracticeData.Instance;

    (string Name, EventFun Handler)[] Events =>
        [(ResultEvent, ShowResultPanel), (NextEvent, OnNextLevelClick), (RestartEvent, OnReStartClick), (BackEvent, OnBackEvent)];

    /// <summary>
    /// The same relative name serves the packaged folder and the data folder; a tempo of 60 gives
    /// /mp3/60-96kbp.
    /// </summary>
    static string BackingName(int tempo) => $"/mp3/{tempo}-96kbp";
    internal static string BackingPath(int tempo) => Platform.DataFolder + BackingName(tempo);

    protected override void OnCreated()
    {
        ScreenResolution.setOrientation(false);
    }

    protected override void OnFirstFrame()
    {
        // A song without chords or games is left before any event is registered or the ear opened.
        if (!ReadGuide())
        {
            PanelManager.ShowToast(1, "这首歌没有和弦");
            CSceneManager.BackScene();
            return;
        }
        // Only these two tempos are copied. PracticeGamePanel looks for its track by the level's
        // tapo and plays without one when no such file exists.
        CheckCopy(60);
        CheckCopy(80);
        foreach ((string name, EventFun handler) in Events) CEventManager.Instance.Register(name, handler);
        practicePanel.OnPrecticeCutTimeOver = OnCutTimeOver;
        practicePanel.Ear.Open();
        practicePanel.Ear.WatchMicrophone(this);
        InitpracticeProgress();
        FetchScore();
        // Needs the row built by InitpracticeProgress, since it indexes progressList at once.
        Enter(0);
    }

    protected override void OnFrame()
    {
        if (AppConfig.isDebug && Keys.WentDown("N")) MoveToNextPoint();
    }

    protected override void OnDestroyed()
    {
        // Events makes new delegates at each read, but those with the same target and method are
        // equal, so they match the registered ones.
        foreach ((string name, EventFun handler) in Events) CEventManager.Instance.UnRegister(name, handler);
    }

    bool ReadGuide()
    {
        JsonNode guide = JsonReading.Parse(CSceneManager.GetStrParams("json_data")).At("data");
        Data.scoreId = scoreId = CSceneManager.GetStrParams("scoreId");
        Data.practiceData = ScorePracticeData.parseGuideData(guide);
        CountChords();
        Data.partList = Data.ParsePartData((guide.At("parts") as JsonArray)?.ToJsonString());
        // The pattern also fails on null: no guide, a null array and an empty one all give false.
        return Data.practiceData is { chords.Length: > 0, games.Length: > 0 };
    }

    static void CountChords() => Data.simplebeatRhythmDic = Data.InitSimPleRhythmArr(Data.practiceData, 1);

    /// <summary>Lays the song's chords out anew, each once, whatever the level asks for.</summary>
    public void Init()
    {
        CountChords();
        currentScrollViewMgr.Init(Data.simplebeatRhythmDic);
    }

    static void CheckCopy(int tempo)
    {
        // A copy that is already there is kept, so a changed packaged track doesn't replace it.
        if (!File.Exists(BackingPath(tempo))) copyFile(Platform.PackagedFolder + BackingName(tempo), BackingPath(tempo));
    }

    static void copyFile(string source, string target)
    {
        CLog.i(nameof(ScorePractice), "des:" + target);
        CLog.i(nameof(ScorePractice), "src:" + source);
        try
        {
            Directory.CreateDirectory(Path.GetDirectoryName(target));
            File.Copy(source, target, true);
        }
        catch (Exception fault) when (fault is IOException or UnauthorizedAccessException)
        {
            CLog.i(nameof(ScorePractice), "The level plays without its backing track: " + fault.Message);
        }
    }

    // The steps

    void InitpracticeProgress()
    {
        // The two extra steps are the chords in front and the whole song at the end. Three parts
        // make five cells; a bar 300 wide gives each 60, which is below 64 and brings the short
        // labels.
        int count = Data.partList.Count + 2;
        float width = bgmask.Rect.Size.x / count;
        bool isCrowded = width < RoomForName;
        List<SceneObject> cells = [];
        // Filled before the markers, because each ScoreProgressPoint takes the cell of its own
        // index.
        bgmask.FillWith(count, (cell, i) =>
        {
            cell.Rect.AnchoredPosition = new Vector2(i * width, 0);
            cell.setContentSizeX(width);
            cells.Add(cell);
        });
        points.FillWith(count, (marker, i) =>
        {
            marker.Name = "point" + i;
            marker.Rect.AnchoredPosition = new Vector2((i + 0.5f) * width, 0);
            var point = new ScoreProgressPoint(marker, cells[i]);
            string part = isCrowded ? "" : "段落";
            point.pointDesc.Value = i == 0 ? isCrowded ? "和弦" : "和弦练习" : i == count - 1 ? "全曲" : part + i;
            point.SetPointState(Idle);
            progressList.Add(point);
            // Marker and bar piece act as one button. The index is the lambda's own parameter, so
            // each handler keeps its own number.
            ClickListener.Get(marker).onClick = ClickListener.Get(cells[i]).onClick = _ => OnProgressPointClick(i);
        });
    }

    void OnProgressPointClick(int index)
    {
        AudioManager.Instance.PlayOpenSound();
        // While the row is hidden a click still sounds but doesn't change the step.
        if (isShowProgressPoint) JumpToPoint(index);
    }

    void JumpToPoint(int index)
    {
        if (index == currentProgressIndex) return;
        // Looks only at the step directly before, so a passed step leaves its successor open for
        // later visits too.
        if (index == 0 || progressList[index - 1].state == Passed) Enter(index);
        else Tip("请先完成前一个章节");
    }

    void Enter(int index)
    {
        // On the first call both names mean the same point, so the one left must be set before the
        // one entered. A passed step keeps its state when entered and only its dot looks selected.
        ScoreProgressPoint left = progressList[currentProgressIndex], entered = progressList[index];
        left.SetPointState(left.state == Passed ? Passed : Idle);
        entered.SetPointState(entered.state == Passed ? Passed : Selected, true);
        currentProgressIndex = index;
        // Stops the former step's start routine and any run, and brings the row back, before the
        // new step starts something of its own.
        Reset();
        bool isChords = index == 0;
        foreach (ScoreProgressPoint point in progressList) point.pointDesc.Color = isChords ? Color.white : Color.black;
        (practicePanel.Object.Active, resultPanel.Object.Active, staveParent.Active) = (isChords, false, !isChords);
        if (isChords) PlayLevel(1);
        else startPanel = StartRoutine(StaveCutTimeCorou());
    }

    void MoveToNextPoint()
    {
        if (currentProgressIndex + 1 >= progressList.Count)
        {
            OnBackBtnClick();
            return;
        }
        // Must come before the jump, which refuses a step whose predecessor isn't passed. For the
        // chords this is where the pass is recorded.
        progressList[currentProgressIndex].SetPointState(Passed);
        JumpToPoint(currentProgressIndex + 1);
    }

    void ShowPointRow(bool isShown)
    {
        isShowProgressPoint = isShown;
        // Brings an unfinished slide to its end first. Only the height changes, between 0 and 50.
        Tween.Complete(pointmask);
        Tween.Size(pointmask, new Vector2(pointmask.Size.x, isShown ? PointRowHeight : 0), SlideTime);
    }

    void Tip(string text) => Tipsmanager.ShowTips(TipType.TipType_none, Object, text);

    // The levels of the chords

    void PlayLevel(int level)
    {
        // Callers give 1 for the first level, Data.gameType to repeat the present one, or -1 to go
        // on to the next.
        resultPanel.Object.Active = false;
        Data.GotoNextLevel(level);
        practicePanel.Init(Data.currentBeatDic);
    }

    /// <summary>
    /// From here to the end of the level the steps can't be clicked, as hiding the row also clears
    /// isShowProgressPoint.
    /// </summary>
    void OnCutTimeOver() => ShowPointRow(false);

    void ShowResultPanel(object[] _)
    {
        resultPanel.Object.Active = true;
        resultPanel.Init();
    }

    void OnNextLevelClick(object[] _)
    {
        ShowPointRow(true);
        // While the chords have levels left the step stays the same; after the last one the song
        // moves to its first section, or to the whole song if it has none.
        if (Data.HasNext()) PlayLevel(-1);
        else MoveToNextPoint();
    }

    void OnReStartClick(object[] _)
    {
        AudioManager.Instance.PlayOpenSound();
        PlayLevel(Data.gameType);
    }

    void OnBackEvent(object[] _) => OnBackBtnClick();
    public void OnBackBtnClick() => CSceneManager.BackScene();
    public void OnCloseClick() => CSceneManager.BackScene();

    // The same song on other screens

    public void OnStaveMouldClick() => jmpIn(1);
    public void OnGameMouldClick() => jmpIn(0);

    /// <summary>Both screens listen, so they stay shut until the microphone is known to work.</summary>
    /// <param name="type">1 for the tablature, 0 for the game.</param>
    public void jmpIn(int type)
    {
        // On Android a delay of -1 refuses, on iOS a missing record permission does, and other
        // platforms pass. A refused click, or one without a scoreId, does nothing.
        bool canRecord = PlatformUtil.isAndroid()
            ? ApplicationData.Instance.android_audio_delay != -1
            : !PlatformUtil.isIOS() || NativeBridgeHelper.getRecordPermisson();
        if (!canRecord || string.IsNullOrEmpty(scoreId)) return;
        CSceneManager.Open("LoadResourceScene", new Dictionary<string, object>
        {
            ["redirect"] = type == 1 ? "StavePractice" : "GameScene",
            ["scoreId"] = scoreId,
        });
    }
}
