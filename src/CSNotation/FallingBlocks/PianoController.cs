using com.quorble.BGT;
using CSAppScripts;
using CSNotation;
using CSUtils;
using StageEngine;
using StgComm;
using StgUtils;

/// <summary>The screen on which the score of <see cref="StavePracticeData"/> falls as blocks on a piano.</summary>
public sealed class PianoController : WaterfallFlow.Singleton<PianoController>, IBlockPiano, IInterruptible
{
    const int FewestKeys = 15, MostKeys = 35;
    const float HiddenPanelY = 80, SecondsToFit = 0.5f;

    // Set by the template
    public Dropdown dropdown;
    public Text titleText, keyNumText;
    public SceneObject leftHandObj, rightHandObj, hintObj, pianoCom, failureNode;
    public Button handButton, addButton, subButton, backButton, back2Button, restartButton, pauseButton, startButton;
    public UiRect topPanelRt;
    public Transform scrollbarTrans;

    public SceneObject[] gos { get; private set; }
    public Action<SceneObject> keyPressCallBack { get; set; }
    public Action<SceneObject> KeyUpCallBack { get; set; }

    Vector3 scrollbarPos;
    bool isPlay, isKeyNumberFitted;
    PracticeEnding ending;
    int currKeyNum = FewestKeys, calKeyNum = FewestKeys, handMode, initialHandMode;

    static PianoGameMgr Manager => PianoGameMgr.Instance;

    protected override void OnCreated()
    {
        ScreenResolution.setOrientation(false);
        gos = BlockPiano.KeysOf(pianoCom);
        scrollbarPos = scrollbarTrans.LocalPosition;
        pauseButton.Clicked.Add(OnPlayButtonClick);
        startButton.Clicked.Add(Resume);
        restartButton.Clicked.Add(Restart);
        backButton.Clicked.Add(Leave);
        back2Button.Clicked.Add(Leave);
        addButton.Clicked.Add(() => ShowKeys(currKeyNum + 1));
        subButton.Clicked.Add(() => ShowKeys(currKeyNum - 1));
        handButton.Clicked.Add(NextHand);
        dropdown.Options.AddRange(["屏幕琴键", "真实钢琴"]);
        dropdown.Changed.Add(mode => Manager.switchRecognizeMode(mode));
    }

    protected override void OnFirstFrame()
    {
        StavePracticeData practice = StavePracticeData.Instance;
        titleText.Value = practice.scoreName;
        failureNode.GetInChildren<Button>(true).Clicked.Add(Leave);
        Manager.createGame(practice.bgt_url, practice.mp3_url2);
        failureNode.Active = !Manager._waterfallFlowMoved.HasPiece;
        if (failureNode.Active) return;
        Manager.SetGameOverCallback(OnGameOver);
        handMode = initialHandMode = Manager.GetHandMode();
        setHandObjStatus();
        After(SecondsToFit, calKeyNumer);
    }

    void IInterruptible.Interrupt()
    {
        if (isPlay) OnPlayButtonClick();
    }

    protected override void OnDestroyed() => ResultData.Instance.onClosePanelCallback = null;

    // Play and pause

    public void OnPlayButtonClick()
    {
        calKeyNumer();
        // The notes that are due keep waiting through a pause.
        if (Manager._waterfallFlowMoved.isLoadGame) Manager.PauseGame(isPlay);
        else Manager.StartGame();
        ShowPlaying(!isPlay, true);
    }

    void Resume()
    {
        Manager.PauseGame(false);
        ShowPlaying(true, true);
    }

    void Restart()
    {
        Manager.ReStartGame();
        ShowPlaying(true, true);
    }

    static void Leave()
    {
        Manager.StopGame();
        CSceneManager.BackScene();
    }

    void ShowPlaying(bool plays, bool isShowHint)
    {
        isPlay = plays;
        switchPauseButton(plays);
        topPanelAnimation(!plays, isShowHint);
    }

    public void switchPauseButton(bool isPlay)
    {
        pauseButton.Object.getChildByName("Pause").Active = isPlay;
        pauseButton.Object.getChildByName("Play").Active = !isPlay;
    }

    public void topPanelAnimation(bool isShow, bool isShowHint)
    {
        Tween.Kill(topPanelRt);
        Tween.MoveAnchoredY(topPanelRt, isShow ? 0 : HiddenPanelY, 0.5f);
        hintObj.Active = isShow && isShowHint;
    }

    // Hands

    void NextHand()
    {
        if (initialHandMode == BlockStream.RightHand) return;
        handMode = (handMode + 1) % 3;
        setHandObjStatus();
        Manager.SwitchHand(handMode);
        enableMoveAnim();
    }

    public void setHandObjStatus() =>
        (leftHandObj.Active, rightHandObj.Active) = (handMode != BlockStream.RightHand, handMode != BlockStream.LeftHand);

    // How many keys are seen

    /// <summary>A little after the start, or when a quick child plays at once.</summary>
    void calKeyNumer()
    {
        if (isKeyNumberFitted) return;
        isKeyNumberFitted = true;
        calKeyNum = Manager.CalKeyNum() + 1;
        // Who needs still more at once would see the keyboard go to and fro.
        if (calKeyNum > MostKeys) Manager.EnableMoveAnim(false);
        currKeyNum = Math.Clamp(calKeyNum, FewestKeys, MostKeys);
        Zoom();
    }

    void ShowKeys(int count)
    {
        if (count is < FewestKeys or > MostKeys) return;
        ScrollBar scrollbar = scrollbarTrans.Object.Get<ScrollBar>();
        bool addsAtTheEnd = count > currKeyNum && scrollbar.Value == 1;
        currKeyNum = count;
        keyProcess();
        if (addsAtTheEnd) scrollbar.Value = 0.99f;
    }

    public void keyProcess()
    {
        float scale = Zoom();
        Manager.UpdataContentScale();
        Manager.ResetBlockScale(scale);
        enableMoveAnim();
    }

    /// <summary>About the middle of the screen, as far as the ends of the keyboard allow.</summary>
    float Zoom()
    {
        keyNumText.Value = "键数" + currKeyNum;
        SceneObject content = pianoCom.getParent();
        float width = Manager.Rect.Size.x, middle = (width / 2 - content.getPosition().x) / content.getScaleX();
        float scale = this.SetKeyNumber(currKeyNum);
        Tween.Kill(content.Rect);
        content.setPositionX(Math.Clamp(width / 2 - middle * scale, width - content.Rect.Size.x * scale, 0));
        return scale;
    }

    public void enableMoveAnim() => Manager.EnableMoveAnim(handMode != BlockStream.BothHands || calKeyNum - currKeyNum < 3);

    public void ShowSlider(bool show) => scrollbarTrans.LocalPosition = show ? scrollbarPos : new Vector3(10000, 10000, 0);

    // The result

    public void OnGameOver(GameScore gameScore)
    {
        ShowPlaying(false, false);
        ending = new PracticeEnding(this, gameScore, OnPlayButtonClick, null) { Panel = "ResultRankPanel", CloseSound = SoundEffect.Close };
        if (!PracticeEnding.IsScorePractice)
        {
            showResultPanle();
            return;
        }
        PlayData.Instance.id = StavePracticeData.Instance.jsonNode.Text("_id");
        ending.PostScore(ending.ScoreFields(Manager.GetTotalTime()));
        collectPlayData();
    }

    public void collectPlayData() => ending.SendPlayData(1);
    public void showResultPanle() => ending.ShowPanel();
}
