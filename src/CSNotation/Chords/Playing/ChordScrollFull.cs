/*
 * Plays a row of chords through for ChordPractice and judges what the ear hears against the
 * current one. In Practice an accepted verdict starts a glide, and the end of the glide selects
 * the next chord; after the last chord EndRunThrough settles how the next round starts. In Rhythm
 * OnFrame has MoveOn scroll the row at a steady speed and select chords as they come, while
 * verdicts just score. isRecognizing shuts out the local ear during a glide, isGamePlayEnd after
 * the end.
 */
using com.quorble.BGT.structs;
using CSAppScripts;
using CSUtils;
using StageEngine;
using StgUtils;

namespace CSNotation;

/// <summary>In Practice a row waits for each chord; in Rhythm it moves on whether the chord came or not.</summary>
public enum ChordGameMode { Practice, Rhythm }

/// <summary>The row of a chord practice, played through from its first chord to its last.</summary>
public sealed class ChordScrollFull : Component, IChordStrip
{
    const int gameLeftPadding = 500, RightPadding = 10;
    const float RhythmSpeed = 200, GlideDelay = 0.5f, GlideTime = 0.4f;

    /// <summary>The one that was made last.</summary>
    public static ChordScrollFull instance { get; private set; }

    /// <summary>To be set before the chords are added.</summary>
    public ChordGameMode gameMode;
    /// <summary>So many of the last three verdicts must be right.</summary>
    public int needRightTimes = 1;
    [NotCopied] public bool inBranchTimeline, isGamePlayEnd;
    [NotCopied] public Action onPlayEndCallback, onGetScoreCallback;

    [TemplateField] SceneObject ContentObj;
    [TemplateField] ChordPractice chordPractice;

    ChordDataCallBack chordDataCallback;
    ChordEar ear;
    ChordRow row;
    float ScrollW;
    /// <summary>
    /// curRecognizedOK serves Rhythm: once set, further verdicts on the same chord neither score
    /// nor redraw it.
    /// </summary>
    bool isRecognizing, curRecognizedOK;
    int last1, last2;

    public ChordRow Row => row ??= new ChordRow(ContentObj);
    public ChordEar Ear => ear ??= new ChordEar(OnVerdict);
    public int currentChordIndex { get; private set; } = -1;
    public bool isGameRunning { get; private set; }
    /// <summary>Nothing is being played, and no glide will bring the next chord.</summary>
    public bool IsBetweenRuns => currentChordIndex < 0 && !Tween.Running(this);

    protected override void OnCreated() => instance = this;

    protected override void OnEnabled()
    {
        isGamePlayEnd = false;
        if (Row[currentChordIndex] is not { } node) return;
        node.HideBars();
        setChordFre();
    }

    protected override void OnDestroyed() => Ear.Close();

    protected override void OnFrame()
    {
        if (gameMode == ChordGameMode.Rhythm && isGameRunning) MoveOn();
        // Key 0 stands for a chord of status 1 without an instrument. The arrays are empty rather
        // than null, because setChordStatus drops a null StatusArr.
        if (AppConfig.isDebug && Keys.WentDown("0")) OnVerdict(new ChordVerdict(1, [], [], 0));
    }

    public void setChordDataCallback(ChordDataCallBack callback) => chordDataCallback = callback;
    public string getChordName(int index) => Row[index]?.getChordName() ?? "";
    public void setScale(float scale) => Object.setScale1(scale);
    public void Play() => isGameRunning = true;
    public void Pause() => isGameRunning = false;

    /// <param name="tuning">The pitches of the open strings, the first string first.</param>
    public void initAudioWarp(int[] tuning, int capo, int key) => Ear.Tune(tuning, capo, key);
    public void initCallback() => Ear.Register();

    public void setRecognizeEnable(bool enable)
    {
        Ear.Switch(enable);
        if (enable) setChordFre();
    }

    public void addChords(int type, ChordInfor[] chords)
    {
        if (chords is not { Length: > 0 }) return;
        // The width is noted once, before setLayout resizes the object; measured later it would be
        // the changed one.
        if (ScrollW == 0) ScrollW = Rect.Size.x;
        Tween.Kill(this);
        Row.Build(type, chords);
        if (gameMode == ChordGameMode.Rhythm) setLayout(gameLeftPadding, 200);
        else
        {
            setLayout(0, 30);
            setCurrentIndex(0);
        }
    }

    public void setLayout(int left, float spacing)
    {
        Row.setLayout(left, RightPadding, 6, 6, spacing);
        // Three chords in Practice need 3 * (164 + 30) + 0 + 10 = 592. A strip that was wider than
        // this becomes 592 plus the screen's width; otherwise it gets its first width.
        float needed = Row.OffsetOf(Row.chordCount) + left + RightPadding;
        Object.setContentSizeX(ScrollW > needed ? needed + ScreenResolution.width : ScrollW);
        ContentObj.setContentSizeX(needed + left);
    }

    public void RestartGame()
    {
        // A glide left over would select a chord at its end, on top of the one chosen below.
        Tween.Kill(this);
        isGamePlayEnd = false;
        Row.clearStatusFlag();
        Row.scrollTo(0);
        // Rhythm starts before the first chord, which MoveOn selects when it comes near.
        setCurrentIndex(gameMode == ChordGameMode.Practice ? 0 : -1);
    }

    public void resetUI()
    {
        Row.clearFlag();
        setCurrentIndex(-1);
    }

    public void setCurrentIndex(int index)
    {
        // An index past the end changes nothing, not even the listening; a negative one selects
        // none.
        if (index >= Row.chordCount) return;
        (currentChordIndex, isRecognizing, curRecognizedOK) = (index, true, false);
        Row.HighlightOnly(index);
        setChordFre();
    }

    void setChordFre()
    {
        // Right verdicts for the chord before must not count for this one.
        last1 = last2 = 0;
        if (Row[currentChordIndex] is { } node) Ear.Expect(node.Frets);
    }

    /// <summary>Glides there, and then the chord after the current one is asked for.</summary>
    public void scrollToIndex(int index, ChordNode previous)
    {
        if (Row[index] == null) return;
        // Closed until setCurrentIndex, so that the old chord still ringing is not judged during
        // the 0.5 seconds of delay and 0.4 of gliding.
        isRecognizing = false;
        Tween.Kill(this);
        Tween.MoveAnchoredX(Row.Content, -Row.OffsetOf(index), GlideTime).SetDelay(GlideDelay).SetEase(Ease.OutSine).SetId(this).OnEnd(() =>
        {
            previous.updateChordStatus(0);
            if (!isGamePlayEnd) setCurrentIndex(currentChordIndex + 1);
        });
    }

    // Verdicts

    /// <summary>Judges what another ear has heard.</summary>
    public static void audioCallBackWithValidLocal(int[] statusArr, float[] freArr, int status, int count, int validStatus)
    {
        if (instance != null) instance.Ear.Take(statusArr, freArr, status, count, validStatus);
    }

    void OnVerdict(ChordVerdict verdict)
    {
        if (isRecognizing && !isGamePlayEnd) setChordStatus(verdict);
    }

    /// <summary>What a pupil elsewhere has played.</summary>
    public void setChordData(PracticeChordData data)
    {
        // Bypasses isRecognizing and isGamePlayEnd, which guard the local ear; an accepted verdict
        // from elsewhere starts the glide here as well.
        currentChordIndex = data.index;
        setChordStatus(new ChordVerdict(data.status, data.statusArr, data.freArr, 0));
    }

    void setChordStatus(ChordVerdict verdict)
    {
        if (verdict.StatusArr == null || Row[currentChordIndex] is not { } node || !Object.ActiveInScene) return;
        if (gameMode == ChordGameMode.Rhythm)
        {
            Score(node, verdict);
            return;
        }
        // Summed before the new verdict is moved in. With needRightTimes 2, the sequence right,
        // wrong, right has last1 = 1 and last2 = 0 at the third, and 1 + 0 + 1 is enough. A wrong
        // verdict is not accepted whatever came before.
        bool isAccepted = verdict.IsRight && last1 + last2 + 1 >= needRightTimes;
        (last1, last2) = (last2, verdict.IsRight ? 1 : 0);
        Ear.ShowOn(node, verdict, isAccepted);
        if (!isAccepted) return;

        isRecognizing = false;
        if (currentChordIndex + 1 < Row.chordCount) scrollToIndex(currentChordIndex + 1, node);
        else EndRunThrough(node, verdict);
    }

    void EndRunThrough(ChordNode last, ChordVerdict verdict)
    {
        var result = new GameResultInfo { showIntegralTime = 0, isCanNext = false, isShowDefaultPanel = false, getStar = 3, integral = 3 };
        // The glide back selects currentChordIndex + 1, so -1 makes that chord 0.
        currentChordIndex = -1;
        void Again()
        {
            onPlayEndCallback();
            scrollToIndex(0, last);
        }

        if (onPlayEndCallback != null)
        {
            // On its own screen the next round starts at once. In a lesson it waits until the
            // receiver of the result calls nextQusetion, and the last round offers none.
            if (!inBranchTimeline) Again();
            else if (chordPractice.IsLastRunThrough)
            {
                last.HideBars();
                chordPractice.ShowAllDone();
            }
            else (result.isCanNextQuestion, result.nextQusetion) = (true, Again);
        }
        chordDataCallback?.Invoke(verdict.Status, verdict.StatusArr, verdict.FreArr, verdict.ValidStatus, -1, result);
    }

    // Rhythm

    void Score(ChordNode node, ChordVerdict verdict)
    {
        if (curRecognizedOK) return;
        curRecognizedOK = verdict.Status == 1;
        if (curRecognizedOK) onGetScoreCallback?.Invoke();
        Ear.ShowOn(node, verdict with { ValidStatus = 0 }, true);
    }

    void MoveOn()
    {
        Row.Offset += RhythmSpeed * Time.Delta;
        if (Row.Offset >= Row.Content.Size.x - ScrollW)
        {
            (isGameRunning, isGamePlayEnd, isRecognizing) = (false, true, false);
            CLog.i(nameof(ChordScrollFull), "GameOver");
            // Called after the flags are set, so that MoveOn does not run again and report a
            // second end.
            onPlayEndCallback?.Invoke();
            return;
        }
        ChordNode next = Row[currentChordIndex + 1];
        // A cell at x 864 is selected once the offset passes 864 - 500 + 100 = 464. After the last
        // cell next is null, and the row scrolls on to its end.
        if (next != null && Row.Offset > next.chordGameObj.getPosition().x - gameLeftPadding + 100) setCurrentIndex(currentChordIndex + 1);
    }
}
