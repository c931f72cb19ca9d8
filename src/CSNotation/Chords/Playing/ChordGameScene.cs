/*
 * Runs a round of chord cards against the clock. The first frame takes the chords and the tuning
 * from ChordGameData, builds the one card that is reused for all chords, and starts the ear
 * together with the clock. Each verdict of the ear goes to setChordStatus, which after enough
 * right ones has playNext count the chord and turn the card. inAnimation shuts verdicts out from
 * the accepted chord until the next one is in full view.
 */
using System.Collections;
using com.quorble.BGT.structs;
using CSAppScripts;
using CSUtils;
using StageEngine;
using StgComm;
using StgUtils;

namespace CSNotation;

/// <summary>As many chords as one minute allows: the card turns to the next as soon as its chord is heard.</summary>
public sealed class ChordGameScene : Component, IInterruptible
{
    public enum ChordGameType { FreeStyle, TimeLimit }

    const float GAME_TIME_LIMIT = 60, TurnTime = 0.3f, CardScale = 3;
    const int PlayAgain = 2;

    /// <summary>The one that runs.</summary>
    public static ChordGameScene instance { get; private set; }

    /// <summary>In free style the clock stands.</summary>
    public ChordGameType gameType = ChordGameType.TimeLimit;
    /// <summary>So many verdicts in a row must be right.</summary>
    public int needRightTimes = 1;

    [TemplateField] SceneObject contentObj, hint;
    [TemplateField] Text progressText, timeText;

    ChordEar ear;
    ChordNode chordNode;
    ChordInfor[] chordInforArr;
    /// <summary>
    /// rightTimes counts right verdicts for the present card only; playSucceedCount counts cards
    /// over the whole round.
    /// </summary>
    int currentChordInforIndex, playSucceedCount, rightTimes;
    float gameTimeLeft;
    bool gameRunning, inAnimation, isPassed;

    protected override void OnCreated()
    {
        Platform.NeverSleep = true;
        ScreenResolution.setOrientation(true);
        ear = new ChordEar(setChordStatus);
        ear.Open();
        ear.WatchMicrophone(this);
    }

    protected override void OnDestroyed() => ear.Close();

    protected override void OnFirstFrame()
    {
        instance = this;
        ChordGameData data = ChordGameData.Instance;
        chordInforArr = data.chordInforArr;
        // Without chords the clock and the ear stay off, and gameTimeLeft stays 0, so Follow does
        // not start them either.
        if (chordInforArr is not { Length: > 0 }) return;
        chordNode = ChordNode.Make(contentObj.Transform, data.instrument_type, chordInforArr[0]);
        chordNode.chordGameObj.setScale1(CardScale);
        // Needs the card first, since a missing tuning is chosen by its number of strings. The ear
        // only stores these values here and hands them to the engine with each expected chord.
        ear.Tune(data.tuneArr is { Length: > 0 } ? data.tuneArr : ChordUtil.TuningOf(chordNode.StringNumber), data.capo, data.key);
        if (AppConfig.isDebug) ClickListener.Get(contentObj).onClick = _ => OnTestButtonClick();
        gameReset();
        gameStart();
    }

    protected override void OnFrame()
    {
        if (!gameRunning || gameType != ChordGameType.TimeLimit) return;
        // Stopping at exactly 0 makes the comparison below reliable. gameTimeOut clears
        // gameRunning, so it is called once in a round.
        gameTimeLeft = MathF.Max(0, gameTimeLeft - Time.Delta);
        timeText.Value = $"{gameTimeLeft:F1}";
        if (gameTimeLeft == 0) gameTimeOut();
    }

    public void gameReset()
    {
        (playSucceedCount, currentChordInforIndex, gameTimeLeft) = (0, 0, GAME_TIME_LIMIT);
        showChord(chordInforArr[0]);
    }

    /// <summary>
    /// The assignment's value is passed on, so the clock and the ear go on and off together.
    /// </summary>
    public void gameStart() => ear.Switch(gameRunning = true);
    public void gamePause() => ear.Switch(gameRunning = false);

    void IInterruptible.Interrupt() => gamePause();

    public void Follow(bool isInFront)
    {
        // After time has run out, coming back to the front must not start the ear behind the
        // dialog. In free style the time stays at 60, so play resumes.
        if (isInFront && gameTimeLeft > 0) gameStart();
        else gamePause();
    }

    void IInterruptible.Cover(bool isCovered) => Follow(!isCovered);

    public void gameTimeOut()
    {
        gamePause();
        CLog.i(nameof(ChordGameScene), "gameTimeOut");
        // A chord that was heard in the last second counts.
        if (isPassed) playNext();
        PanelManager.ShowDialogPanel(OnChoice, "时间到！", "你总共弹对了" + playSucceedCount + "个和弦，继续努力哦！", "取消", "再弹一次");
    }

    void OnChoice(int choice)
    {
        // The answer may come when this screen has already been destroyed.
        if (this == null) return;
        hint.Active = choice == PlayAgain;
        if (choice != PlayAgain) return;
        gameReset();
        gameStart();
    }

    /// <summary>Judges what another ear has heard.</summary>
    public static void audioCallBackWithValidLocal(int[] statusArr, float[] freArr, int status, int count, int validStatus)
    {
        if (instance != null) instance.ear.Take(statusArr, freArr, status, count, validStatus);
    }

    void setChordStatus(ChordVerdict verdict)
    {
        if (inAnimation || verdict.StatusArr == null || !Object.ActiveInScene) return;
        // One wrong verdict starts the count again: with needRightTimes at 3, right, right, wrong,
        // right gives 1, 2, 0, 1 and does not pass.
        rightTimes = verdict.IsRight ? rightTimes + 1 : 0;
        isPassed = rightTimes >= needRightTimes;
        ear.ShowOn(chordNode, verdict, isPassed);
        if (!isPassed) return;
        // Set before the wait, or further verdicts on the same ringing chord would count it again.
        inAnimation = true;
        // The pause leaves the accepted verdict on the card for a moment before it turns.
        After(1, playNext);
    }

    public void playNext()
    {
        playSucceedCount++;
        // Starts over after the last chord, so a short list fills the whole round.
        currentChordInforIndex = (currentChordInforIndex + 1) % chordInforArr.Length;
        showChord(chordInforArr[currentChordInforIndex]);
    }

    /// <summary>The number of chords played so far.</summary>
    public void updateProgressText() => progressText.Value = playSucceedCount.ToString();

    public void showChord(ChordInfor chord)
    {
        (inAnimation, isPassed, rightTimes) = (true, false, 0);
        updateProgressText();
        // A waiting playNext or a half-finished turn would otherwise go on beside the new one,
        // counting a chord twice or clearing inAnimation too early.
        DropWaits();
        StopAllRoutines();
        StartRoutine(TurnCard(chord));
    }

    /// <summary>
    /// The chord is exchanged at 90 degrees, when the card is seen edge-on, and the ear gets its
    /// new expectation at the same moment. Both halves take 0.3 seconds each, and only then are
    /// verdicts accepted again.
    /// </summary>
    IEnumerator TurnCard(ChordInfor chord)
    {
        Transform card = chordNode.chordGameObj.Transform;
        Tween.Kill(card);
        yield return Wait.Seconds(TurnTo(card, 90));
        chordNode.updateChordStatus(0);
        chordNode.initUI(chord);
        ear.Expect(chordNode.Frets);
        yield return Wait.Seconds(TurnTo(card, 0));
        inAnimation = false;
    }

    /// <summary>
    /// Starts the turn without waiting and returns its length, so that the caller's wait matches
    /// it.
    /// </summary>
    static float TurnTo(Transform card, float degrees)
    {
        Tween.Rotate(card, new Vector3(0, degrees, 0), TurnTime);
        return TurnTime;
    }

    /// <summary>For developers: counts the chord as played.</summary>
    public void OnTestButtonClick() => playNext();

    public void OnBackButtonClick() => CSceneManager.BackScene();
}
