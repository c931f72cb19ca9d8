/*
 * Wires up the panel and drives the hands in one of three modes: the score runs by itself, is
 * stepped by micro-beat, or gives way to built-in fingerings. The step buttons and sideways drags
 * both end in Test_Random2, which acts by runMode. Steps taken from the score come back through
 * LogShow, which also moves currIndex to the beat just shown. Init must run before anything else,
 * and the first mode is set two frames after it.
 */
using pianoFinger.code;

namespace CSGames;

/// <summary>The controls of the fingering game. It plays the score, steps through it, or steps through built-in fingerings.</summary>
public sealed class PianoFingering_TestUI
{
    /// <summary>
    /// These numbers are also indexes into ModeNames, so both must keep the same order.
    /// </summary>
    const int Playing = 0, Stepping = 1, Testing = 2;
    /// <summary>
    /// BetweenHands is in semitones, three octaves, and keeps the mirrored hand clear of the first.
    /// </summary>
    const int KeptLines = 5, PixelsAStep = 200, BetweenHands = 36;
    /// <summary>
    /// An index into HandNames is the number given to SetHandPlay, so their order matters.
    /// </summary>
    static readonly string[] ModeNames = ["0.bgt播放模式", "1.bgt调试模式", "2.测试模式"], HandNames = ["右手", "左手", "双手", "无手"];

    GRhythm_PianoFingering3D emplayer;
    readonly List<string> logList = [];
    Button m_nextButton, m_playStopButton;
    Text m_isTestButtonText, m_ShowLog, m_playSpeedSliderText, m_playStopButtonText, m_playHandTypeButtonText;
    InputField m_bgtChangeInputField;
    /// <summary>
    /// currIndex starts at -1 so that the first step forward lands on 0.
    /// </summary>
    int currShowHandType = -1, currArrIndex, currIndex = -1, runMode, lastDiff = -1000;
    bool isPlaying, isPress;
    float pressPosX;
    public readonly PFData[][] test_dataArrArr = PFData.TestSets();

    GRhythm_PianoFingering3D.MusicScoreHandle Score => emplayer.o_musicScoreHandle;

    public void Init(GRhythm_PianoFingering3D game, Transform panel)
    {
        T Control<T>(string path) where T : Component => UITools.GetControl<T>(panel, path);
        Button OnClick(string path, Action action)
        {
            Button button = Control<Button>(path);
            button.Clicked.Add(action);
            return button;
        }

        // Assigned before the controls are wired, because Score reads it and the slider's handler
        // uses Score.
        emplayer = game;
        panel.Object.Active = true;
        m_isTestButtonText = Control<Text>("m_isTestButton/Text");
        m_ShowLog = Control<Text>("m_ShowLog");
        m_playSpeedSliderText = Control<Text>("m_playSpeedSlider/Text");
        m_playStopButtonText = Control<Text>("run/m_playStopButton/Text");
        m_playHandTypeButtonText = Control<Text>("m_playHandTypeButton/Text");
        m_bgtChangeInputField = Control<InputField>("m_bgtChangeButton/InputField");

        Slider m_playSpeedSlider = Control<Slider>("m_playSpeedSlider");
        m_playSpeedSlider.Changed.Add(speed =>
        {
            Score.setSpeed(speed);
            m_playSpeedSliderText.Value = $"速度 {speed:0.00}";
        });
        // Set after the handler is added, so that a change raised by it reaches both the score and
        // the label.
        m_playSpeedSlider.Value = 1;
        m_ShowLog.Value = "";

        OnClick("test/m_claerLogButton", () => m_ShowLog.Value = "");
        OnClick("test/m_backTestButton", () => ChangeTestSet(-1));
        OnClick("test/m_nextTestButton", () => ChangeTestSet(1));
        OnClick("test/m_backButton", () => Test_Random2(-1));
        m_nextButton = OnClick("test/m_nextButton", () => Test_Random2(1));
        m_playStopButton = OnClick("run/m_playStopButton", () => isPlay(isPlaying = !isPlaying));
        OnClick("m_isTestButton", NextMode);
        OnClick("m_playHandTypeButton", NextHands);
        OnClick("m_bgtChangeButton", () => Score.ChangeNextBgt(m_bgtChangeInputField.Value));

        // Tied to the game object and held back two frames, since ShowFirstMode pauses the score
        // and so needs its layer in place.
        CDelay.WaitFrame(2).SetCallGo(game).onDelayCallback = _ => ShowFirstMode();
    }

    public void ShowFirstMode()
    {
        logList.Clear();
        m_ShowLog.Value = "";
        // One past the last mode, so NextMode wraps from 4 to 0 and mode 0 is entered by the same
        // path as a click.
        runMode = ModeNames.Length;
        NextMode();
        // Sets only the number and label for both hands; telling the hands is left to NextHands.
        SetPlayHandType(2);
    }

    /// <summary>
    /// The change button reads this same field as the name of the score to load.
    /// </summary>
    public void BgtLoadCallback() => m_bgtChangeInputField.Value = $"{Score.currBgtName}/{Score.nameKey_bgtPathDic.Count}";

    /// <summary>One past either end is the other end, however far past.</summary>
    static int Wrap(int index, int count) => index < 0 ? count - 1 : index >= count ? 0 : index;

    void NextMode()
    {
        runMode = Wrap(runMode + 1, ModeNames.Length);
        m_isTestButtonText.Value = ModeNames[runMode];
        // The buttons' parents are the two groups, so one line hides or shows a whole group and
        // only one group is visible at a time.
        m_playStopButton.Transform.Parent.Object.Active = runMode == Playing;
        m_nextButton.Transform.Parent.Object.Active = runMode != Playing;
        // Changing mode stops the score, so it cannot go on posing the hands while they are
        // stepped.
        isPlay(isPlaying = false);
    }

    void NextHands()
    {
        SetPlayHandType(Wrap(currShowHandType + 1, HandNames.Length));
        emplayer.artMgr.SetHandPlay(currShowHandType);
    }

    public void SetPlayHandType(int handType)
    {
        currShowHandType = handType;
        // A number without a name leaves the label as it was.
        m_playHandTypeButtonText.Value = HandNames.ElementAtOrDefault(handType) ?? m_playHandTypeButtonText.Value;
    }

    public void isPlay(bool isPlay)
    {
        // Must come before Play, which returns early while this flag is false.
        Score.isCanPlay = isPlay;
        m_playStopButtonText.Value = isPlay ? "停止" : "播放";
        if (isPlay) Score.Play(-1);
        else Score.Pause();
    }

    /// <summary>
    /// Changes only what the next click will do; it neither starts nor pauses the score.
    /// </summary>
    public void IsPlaying(bool isPlaying) => this.isPlaying = isPlaying;

    void ChangeTestSet(int offset)
    {
        currArrIndex = Wrap(currArrIndex + offset, test_dataArrArr.Length);
        m_ShowLog.Value = PianoFingering3DUtils.GetTypeName(currArrIndex) + "\n";
        currIndex = 0;
        logList.Clear();
    }

    /// <summary>A drag to the left steps forward.</summary>
    public void Update()
    {
        TouchPhase? phase = GRhythm_PianoFingering3D.PointerPhase;
        if (phase == TouchPhase.Began) (isPress, pressPosX) = (true, Touches.PointerPosition.x);
        // A null phase means no pointer, which also ends the press.
        if (phase is null or TouchPhase.Ended or TouchPhase.Cancelled) isPress = false;
        if (!isPress) return;
        // The cast drops the fraction towards zero: 150 pixels to the left is still 0, 250 is 1,
        // and 250 to the right is -1.
        int offset = (int)((pressPosX - Touches.PointerPosition.x) / PixelsAStep);
        // Without this check a finger held still would step again on each update.
        if (offset != lastDiff) Test_Random2(lastDiff = offset);
    }

    /// <summary>
    /// In playing mode neither branch runs, so a drag then leaves the fingerings alone.
    /// </summary>
    public void Test_Random2(int offset)
    {
        if (runMode == Stepping && Score.msLayer.HasScore)
        {
            // Track 0's micro-beats set the range, and stepping past either end goes to the other.
            currIndex = Wrap(currIndex + offset, Score.msLayer.getTrackRender(0).microBeatTimeOffsetArr.Length);
            // PlayBgt poses the hands and writes the log; SetProgress then brings the score to the
            // same micro-beat.
            Score.PlayBgt(currIndex);
            Score.SetProgress(currIndex);
        }
        else if (runMode == Testing)
        {
            currIndex = Wrap(currIndex + offset, test_dataArrArr[currArrIndex].Length);
            PlayOnBothHands(test_dataArrArr[currArrIndex][currIndex]);
        }
    }

    void PlayOnBothHands(PFData step)
    {
        // The given step stays with its own hand and the mirrored one goes to the other, higher
        // for the right and lower for the left.
        PFData right = step.IsRight ? step : PFData.DataReverse(step, BetweenHands);
        PFData left = step.IsRight ? PFData.DataReverse(step, -BetweenHands) : step;
        float time = 10 / Score.playSpeed;
        emplayer.artMgr.o_handRight.SetFingering(right.keyArr, right.type, time, true);
        emplayer.artMgr.o_handLeft.SetFingering(left.keyArr, left.type, time, true);
        LogShow($"{currIndex}.........({left})............({right})");
    }

    public void LogShow(string text)
    {
        logList.Add(text);
        if (logList.Count > KeptLines) logList.RemoveAt(0);
        m_ShowLog.Value = string.Concat(logList.Select(line => line + "\n"));
    }

    public void LogShow(int microBeatIndex, FingeringData right, FingeringData left)
    {
        // Follows playback too, so stepping afterwards goes on from the last beat played.
        currIndex = microBeatIndex;
        try { LogShow($"{currIndex}.........({Describe(left)}).............({Describe(right)})"); }
        catch (Exception failure) { CLog.Ee("PianoFingering_TestData", $"错误..........currIndex={microBeatIndex}", failure, true); }
    }

    /// <summary>
    /// Null means the hand has no beat here; a step without keys means it lifts. The true below has
    /// no effect, since ToString leaves the hand out.
    /// </summary>
    static string Describe(FingeringData step) => step switch
    {
        null => "_______________________",
        { keyArr: null } => "_______ArrNull.抬起______",
        _ => new PFData(step.keyArr, (PianoFingeringType)step.type, true).ToString(),
    };
}
