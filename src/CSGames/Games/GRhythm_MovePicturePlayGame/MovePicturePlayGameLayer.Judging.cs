using System.Globalization;
using com.quorble.Audio;
using com.quorble.BGT.structs;
using CSAppScripts;
using CSNotation;

namespace CSGames;

// Right or wrong: by the keys of the screen, by the ear's verdicts, and by the pitch that a waiting card hears.
public sealed partial class MovePicturePlayGameLayer
{
    const int PointsForRight = 10, OnTime = 5, Octave = 12;
    /// <summary>Distances of a card past the cursor: a key counts from the first on, is in time between the next two, and too late at the last.</summary>
    const float TooEarly = -100, Early = -30, Late = 30, Missed = 60;
    const float Tolerance = 14, HintSoon = 0.1f, HintLater = 2;

    [TemplateField] Text scoreText, pianoLabel, addScoreText;
    [TemplateField] SceneObject pianoSelectButton, selectBg, keyboardMask;
    [TemplateField] Image pianoImg, keyboardImg;
    [TemplateField] Color chosenColor, otherColor;
    [TemplateField] VoiceMeter microphone;

    readonly StripEar ear = new();
    readonly ToneWindow toneDataQueue = new(4);
    /// <summary>By beat: above 0 when it was played right.</summary>
    readonly Dictionary<int, int> resultIndexDic = [];
    int[] curPitchArr = [];
    /// <summary>The next beat for the keys of the screen.</summary>
    int preBeatIndex;
    /// <summary>Beats that have reached the cursor in this run. The last of a piece is not waited for, and not played by a demonstration.</summary>
    int endBeatIndex;
    float waitTime = 10;
    bool isHavePiano = true, isCorrectKeyDown;
    Action afterTip;

    [NotCopied] public int score { get; private set; }
    /// <summary>The strip stands on a card and waits for it.</summary>
    [NotCopied] public bool isCollision { get; private set; }
    bool Follows => playMode == PlayMode.playFollow;

    void ForgetJudging()
    {
        ClearHighLight();
        ear.BeginRun();
        resultIndexDic.Clear();
        (curPitchArr, score, endBeatIndex, isCollision, isCorrectKeyDown) = ([], 0, 0, false, false);
        scoreText.Value = "0";
    }

    /// <summary>Opens the ear for the cards, where a real piano is to play them.</summary>
    public void startAudioProcess()
    {
        if (!isHavePiano || isPlayDemo) return;
        StripEar.Listen(audioCallBack);
        AudioProcess.setRecognizeType(0);
        microphone.Listen();
    }

    void Collision()
    {
        if (!isHavePiano && !isPlayDemo) _collision();
        isCorrectKeyDown = false;
        if (!IsDue(0)) return;
        BeatRender beat = NextBeat(0);
        PassBeat(0);
        bool isLast = ++endBeatIndex >= Beats.Length;
        if (!isPlayDemo && !Follows && isHavePiano) ClearHighLight();
        if (IsRest(beat) || isLast && (isPlayDemo || Follows)) return;
        if (isPlayDemo) changeBeatNode(OnTime, beat.beatRenderIndex);
        else if (Follows) StopOn(beat);
        else if (isHavePiano) _dispatchGameBeatRender(beat);
    }

    // The keys of the screen

    void _collision()
    {
        while (preBeatIndex < Beats.Length && IsRest(Beats[preBeatIndex])) preBeatIndex++;
        if (preBeatIndex >= Beats.Length) return;
        ref BeatRender beat = ref Beats[preBeatIndex];
        float past = -ContentX - beat.beatOffsetWidth;
        bool isInTime = past is > Early and < Late;
        if (isInTime && !Follows && curPitchArr != beat.pitchArr) Expect(beat, HintSoon);
        if (isInTime && isCorrectKeyDown)
        {
            SetResultIndex(preBeatIndex, 1);
            Reward(preBeatIndex++);
            ShowAddScoreEffect();
        }
        // A strip that waits for its cards lets nobody be too early.
        else if (past > Missed || isCorrectKeyDown && past > TooEarly && !Follows) ShowErrorTip();
    }

    void ShowErrorTip()
    {
        SetResultIndex(preBeatIndex, 0);
        if (playMode == PlayMode.playSlow) ShowMood(preBeatIndex, PictureCard.Mood.Wrong);
        preBeatIndex++;
    }

    /// <summary>2 or 3 for keys that all lie in groups of so many black ones, else -1.</summary>
    public static int GetKeyType(int[] keyArr) => KeyData.Of(keyArr).keyGroupType;

    void OnKeyDownCallBack(int[] pitchArr)
    {
        if (isHavePiano || !isPlay || pitchArr is not { Length: > 0 } || curPitchArr.Length == 0) return;
        bool isSameKind = GetKeyType(pitchArr) == GetKeyType(curPitchArr), isChord = curPitchArr.Length > 1;
        bool IsExpected(int pitch) => pitch % Octave == curPitchArr[^1] % Octave;

        if (isSameKind && (isChord ? pitchArr.Length == curPitchArr.Length && pitchArr.Any(IsExpected) : IsExpected(pitchArr[0])))
        {
            isCorrectKeyDown = true;
            if (isCollision) GoOn();
            return;
        }
        if (!isSameKind) ClearHighLight();
        if (isCollision && !(isSameKind && isChord)) Complain();
    }

    // A real piano in time

    void _dispatchGameBeatRender(in BeatRender beat)
    {
        Expect(beat, HintSoon);
        ear.Expect(StripMoment.Of(beat), Main);
        ear.Event.sfft_enableDetectEndPoint = 1;
        string pitches = string.Join(',', beat.pitchArr), frequencies = string.Join(',', ear.Event.sfft_referFreArr);
        CLog.i(nameof(MovePicturePlayGameLayer), $"dispatch audioEvent index={beat.beatRenderIndex} pitch={pitches} fre={frequencies}");
        ear.Send();
    }

    void audioCallBack(int status, int reserve, int isExistEndPoint, int offsetTime, int packageLength, int collisionIndex)
    {
        CLog.i(nameof(MovePicturePlayGameLayer), $"audioCallBack status:{status} ,reserve:{reserve}");
        if (this != null) changeBeatNode(status, reserve);
    }

    void changeBeatNode(int status, int index)
    {
        SetResultIndex(index, status);
        if (status > 0) Reward(index);
        else ShowMood(index, status == 0 ? PictureCard.Mood.Wrong : PictureCard.Mood.Waiting);
    }

    // A card that waits

    void StopOn(in BeatRender beat)
    {
        (isRun, isCollision) = (0, true);
        sound.StopBacking();
        toneDataQueue.Clear();
        Expect(beat, HintLater);
        WaitTimeModeNote();
    }

    void WaitTimeModeNote()
    {
        DelWaitTime();
        if (waitTime > 0) After(waitTime, OnWaitOver);
    }

    void DelWaitTime() => DropWaits(OnWaitOver);

    /// <summary>On the keys of the screen the card then counts as played.</summary>
    void OnWaitOver()
    {
        isCorrectKeyDown = true;
        GoOn();
    }

    void GoOn()
    {
        DelWaitTime();
        ClearHighLight();
        (isRun, isCollision) = (1, false);
        sound.PlayBacking();
    }

    void tuneCallBack(float hertz)
    {
        float fre = toneDataQueue.Add(new ToneData { fre = hertz }).fre;
        if (!isCollision || !isPlay || fre <= 0) return;
        if (curPitchArr.Length > 1 || KeyData.IsHeard(curPitchArr[0], AudioProcess.getFreNew(curPitchArr[0]), fre, Tolerance))
        {
            UpdateMovePicture(curBeatIndexArr[0]);
            ShowAddScoreEffect();
            GoOn();
        }
        else if (!microphone.HearsGame) Complain();
    }

    void Complain()
    {
        ShowHighLight(HintSoon);
        Say("crocodile_sad");
    }

    static void Say(string name, Action end = null) => AudioManager.Instance.PlayMp3($"{Platform.PackagedFolder}/mp3/Game/PictureGame/{name}.mp3", null, end);

    // What the child sees

    void Expect(in BeatRender beat, float hintAfter)
    {
        ClearHighLight();
        curPitchArr = beat.pitchArr;
        ShowHighLight(hintAfter);
    }

    void ShowHighLight(float delay)
    {
        DropWaits(LightKeys);
        After(delay, LightKeys);
    }

    void LightKeys() => Array.ForEach(curPitchArr, keyboard.OnLightKeyForPitch);

    void ClearHighLight()
    {
        DropWaits(LightKeys);
        Array.ForEach(curPitchArr, keyboard.OnClearLightKey);
    }

    void SetResultIndex(int index, int result)
    {
        if (IsKept) resultIndexDic[index] = result;
    }

    void ShowMood(int index, PictureCard.Mood mood)
    {
        if (CardOf(index) is { } card) card.Show(mood);
    }

    void Reward(int index)
    {
        ShowMood(index, PictureCard.Mood.Right);
        UpdateMovePicture(index, 0.3f);
    }

    /// <summary>The points of a card, which keeps its picture.</summary>
    void UpdateMovePicture(int index, float seconds = 0.2f)
    {
        score += PointsForRight;
        scoreText.Value = score.ToString(CultureInfo.InvariantCulture);
        if (CardOf(index) is { } card) card.Pulse(seconds);
    }

    void ShowAddScoreEffect()
    {
        const float Seconds = 2, Rise = 136;
        Text pop = Copy(addScoreText.Object, contentPanel.Transform).Get<Text>();
        pop.Object.Active = true;
        pop.Object.setPositionX(cursorOffsetWidth);
        Tween.Color(pop, pop.Color with { a = 0 }, Seconds);
        Tween.MoveAnchoredY(pop.Rect, pop.Rect.AnchoredPosition.y + Rise, Seconds).OnEnd(() => Destroy(pop.Object));
    }

    // Which piano

    /// <summary>The run begins again on the other instrument, also when the child changes its mind before it does.</summary>
    public void SelectPianoCallBack()
    {
        if (isPlayAudio || !isPlay && afterTip == null) return;
        Rewind();
        // A tip that is cut off tells its end too.
        AudioManager.Instance.StopMp3();
        ShowPiano(!isHavePiano);
        afterTip = BranchPlay;
        Say(isHavePiano ? "pianoTip" : "keyboardTip", () =>
        {
            if (this != null && IsRunning) afterTip?.Invoke();
        });
    }

    public void ChooseKeys() => SelectPianoCallBack();

    void ShowPiano(bool isPiano)
    {
        keyboardMask.Active = isHavePiano = isPiano;
        pianoLabel.Value = isPiano ? "有钢琴" : "无钢琴";
        (pianoImg.Color, keyboardImg.Color) = isPiano ? (chosenColor, otherColor) : (otherColor, chosenColor);
        Tween.Kill(selectBg.Transform);
        Tween.MoveAnchoredX(selectBg.Rect, (isPiano ? pianoImg : keyboardImg).Rect.AnchoredPosition.x, 0.2f);
    }
}
