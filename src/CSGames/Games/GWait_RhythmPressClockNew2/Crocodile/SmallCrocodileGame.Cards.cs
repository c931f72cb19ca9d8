using com.quorble.Audio;
using com.quorble.BGT.structs;

namespace CSGames;

// A card comes, is answered, is reported to the host, and leaves when the host goes on.
public partial class SmallCrocodileGame
{
    /// <summary>Kinds of cards: those that leave with a cheer, and those that wait for ever after the first one.</summary>
    const int Cheering = 0, Patient = 2;
    const int MostMistakes = 3;
    const float HintTime = 3, HintAfterMistake = 0.1f, Volume = 0.8f;
    /// <summary>Hertz by degree, from do to the high do.</summary>
    static readonly float[] melodica = [525, 593, 661, 715, 795, 879, 1000, 1061];

    /// <summary>Frequencies of <see cref="testChange"/> pass the filter as those of the microphone do.</summary>
    public bool bTestFilter;

    BeatRender curBeatRender;
    int[] curPitchArr = [], degrees = [];
    int curPictureBeatIndex, selectTime;
    /// <summary>The card has no stars yet; it has its stars and has not begun to leave.</summary>
    bool isOpen, isShowResultPanel;
    /// <summary>The time ran out and the card stayed.</summary>
    protected bool isEndCountdown;
    /// <summary>The card that is with the host did not just run out of time.</summary>
    bool wasAnswered;

    public bool IsCardWaiting => IsWaiting;
    /// <summary>From the answer until the next card has arrived.</summary>
    protected bool IsCardOver => IsGameInit && !(isOpen && _ddSinglePictureNode.isKeyDown);
    protected override bool IsWaiting => isPlay && isOpen && _ddSinglePictureNode.isKeyDown;
    protected virtual bool TellsMistakes => true;
    /// <summary>A tapped bell's own sound may ring out first.</summary>
    protected virtual float RecordDelay => clockRollCallMp3Url == "" ? 0 : 1;

    static int Fold(int pitch) => MiddleC + pitch % Octave;

    void layoutCurrentTwoBirdBeatNode()
    {
        RemoveCard();
        if (curPictureBeatIndex >= beats.Length)
        {
            GameOver();
            return;
        }
        JudgePictureType(curPictureBeatIndex);
        createTwoBirdGameBeat();
        curPictureBeatIndex++;
        log("可以点击了");
        if (isPuaseState) return;
        ShowHighLight(HintTime);
        if (pictureType != Patient) ArmTimeOut(TimeOut);
    }

    /// <summary>The beat is the one to answer from now on.</summary>
    void JudgePictureType(int beatIndex)
    {
        curBeatRender = beats[beatIndex];
        curPitchArr = curBeatRender.pitchArr;
        degrees = GetNumbered();
        (isOpen, selectTime, isEndCountdown) = (true, 0, false);
        GetKeyType(curPitchArr, beatIndex);
        Pipeline.Clear();
        ShowBellHints();
    }

    /// <summary>The bell of each note, from do to the high do.</summary>
    int[] GetNumbered() => Array.ConvertAll(curBeatRender.noteRenderArr, note => range.BellOf(note.numbered1, note.octave1));

    /// <summary>2 or 3 for keys in a group of so many black ones, else -1.</summary>
    public int GetKeyType(int[] pitches, int beatIndex)
    {
        if (pitches == null) return KeyData.NoGroup;
        var keys = KeyData.Of(pitches);
        if (beatIndex < keyDatasArr.Length) keyDatasArr[beatIndex] = keys;
        return keys.keyGroupType;
    }

    void createTwoBirdGameBeat()
    {
        (_ddSinglePictureNode.beatRender, _ddSinglePictureNode.keyData) = (curBeatRender, keyDatasArr[curPictureBeatIndex]);
        (_ddSinglePictureNode.pictureType, _ddSinglePictureNode.curHandFlag) = (pictureType, curBeatRender.noteRenderArr[0].isGhost == 1 ? 0 : 1);
        _ddSinglePictureNode.initBeatNode(singlePictureBeatContentNode);
        _ddSinglePictureNode.drawBeatNode(isNew ? 0 : curBeatRender.numbered);
        if (isNew) _ddSinglePictureNode.LoadPicture(PictureOfCard());
    }

    string PictureOfCard()
    {
        int degree = degrees[^1] == DeskBells.HighDo ? DeskBells.HighDo : curBeatRender.numbered;
        return noteImgArr.Items().LastOrDefault(image => image.Int("numbered") == degree).Text(degrees.Length > 1 ? "note2_url" : "note_url");
    }

    /// <summary>The card that waits comes in once more. Its mistakes still count.</summary>
    protected void RebuildCard()
    {
        if (!isOpen) return;
        int mistakes = selectTime;
        curPictureBeatIndex--;
        layoutCurrentTwoBirdBeatNode();
        selectTime = mistakes;
    }

    void RemoveCard()
    {
        ClearHighLight();
        DelectOverTimeFlag();
        ForgetFirstBell();
        _ddSinglePictureNode.Remove();
        isOpen = isShowResultPanel = false;
    }

    void GameOver()
    {
        log($"最低通过率：{passRate} 正确率：{Score * 100f / Math.Max(1, beats.Length)}");
        Pipeline.stopTune();
    }

    // Time and hints

    void ArmTimeOut(Action timeOut)
    {
        DelectOverTimeFlag();
        After(overTime, timeOut);
    }

    void DelectOverTimeFlag()
    {
        DropWaits(FirstTimeOut);
        DropWaits(TimeOut);
    }

    /// <summary>The first after the start or a pause.</summary>
    void FirstTimeOut() => TimeOut(isCheering: pictureType == Cheering);
    void TimeOut() => TimeOut(isCheering: !isNew);

    void TimeOut(bool isCheering)
    {
        isEndCountdown = !isCheering;
        if (isCheering) ShowWrong(automatic: true);
        else if (isNew)
        {
            PlayWrong(TellsMistakes);
            PostToServer(isTimedOut: true);
        }
    }

    void ShowHighLight(float delay)
    {
        DropWaits(LightKeys);
        if (HasKeys) After(delay, LightKeys);
    }

    void LightKeys()
    {
        foreach (int pitch in curPitchArr) keyboard.OnLightKeyForPitch(Fold(pitch));
    }

    void ClearHighLight()
    {
        DropWaits(LightKeys);
        if (!HasKeys) return;
        foreach (int pitch in curPitchArr) keyboard.OnClearLightKey(Fold(pitch));
    }

    // Answers

    protected override void PressKeys(int[] pitches)
    {
        if (!IsWaiting) log("不能点击");
        base.PressKeys(pitches);
    }

    protected override void KeyDownCallBack(int[] pitches)
    {
        // One note of a chord stands for all.
        bool isRight = KeyTouches.Of(pitches, curPitchArr) != KeyTouch.Wrong;
        log(isRight ? "正确" : "错误");
        if (isRight) PostToServer(isTimedOut: false);
        else ShowWrong(automatic: false);
    }

    protected override bool IsRightTone(float fre)
    {
        if (curPitchArr.Length > 1) return KeyData.IsAnyHeard(curPitchArr, fre, correctPitchValue);
        bool IsNear(float written) => KeyData.IsHeard(curPitchArr[0], written, fre, correctPitchValue);
        // The melodica's table is that of a sharp instrument; one that is in tune sounds an octave below the bells.
        return IsNear(needFre) || isNew && voiceType == VoiceType.KouFengQin && IsNear(DeskBells.FrequencyOf(degrees[0]) / 2);
    }

    float needFre => isNew ? NormalFree(degrees[0]) : AudioProcess.getFreNew(curPitchArr[0]);

    /// <summary>Hertz of a bell, or of the melodica's key for it.</summary>
    float NormalFree(int degree) => voiceType == VoiceType.KouFengQin ? melodica.ElementAtOrDefault(degree - 1) : DeskBells.FrequencyOf(degree);

    protected override void JudgeCurFre(float fre)
    {
        // What is heard of a chord need not be one of its notes.
        bool isRight = IsRightTone(fre);
        if (isRight || curPitchArr.Length == 1) JudgeNote(isRight);
    }

    void JudgeNote(bool isRight)
    {
        if (!isRight) ShowMistake(TellsMistakes);
        if (isRight || ++selectTime >= MostMistakes) PostToServer(isTimedOut: false);
    }

    /// <summary>Answers as if the instrument had been heard.</summary>
    public void testChange(float fre)
    {
        if (bTestFilter) Pipeline.dealWithFre(fre, 0);
        else if (IsWaiting && fre >= 0) JudgeCurFre(fre);
    }

    void ShowMistake(bool isAloud)
    {
        PlayWrong(isAloud);
        _ddSinglePictureNode.ShowWrong();
        ShowHighLight(HintAfterMistake);
    }

    void PlayWrong(bool isAloud)
    {
        log("播放错误音频:" + uhOhAudioPath);
        companion.Wonder();
        if (isAloud) AudioManager.Instance.PlayMp3(uhOhAudioPath, volume: Volume);
    }

    void ShowRight()
    {
        log("播放正确音频:" + ohYeahAudioPath);
        companion.Cheer();
        AudioManager.Instance.PlayMp3(ohYeahAudioPath, volume: Volume);
        _ddSinglePictureNode.ShowStar(scoreSpr);
    }

    /// <param name="automatic">The card's time is up.</param>
    void ShowWrong(bool automatic)
    {
        log("点击错误：" + (curPictureBeatIndex - 1));
        ShowMistake(TellsMistakes);
        selectTime++;
        if (automatic) PostToServer(isTimedOut: true);
    }

    // The host

    protected virtual void PostToServer(bool isTimedOut)
    {
        (isOpen, isShowResultPanel) = (false, true);
        DelectOverTimeFlag();
        ForgetFirstBell();
        ClearHighLight();
        wasAnswered = !isTimedOut;
        if (isTimedOut || isEndCountdown) selectTime = MostMistakes;
        integral = StarsAfter(selectTime);
        if (RecordDelay > 0) After(RecordDelay, HandOver);
        else HandOver();
    }

    void HandOver()
    {
        GameResultInfo result = ResultOf(selectTime, GoOn);
        (result.score, result.isCanNextQuestion) = (Score * PointsForRight, curPictureBeatIndex < beats.Length);
        GameEnd(result);
    }

    void GoOn()
    {
        if (!isShowResultPanel) return;
        isShowResultPanel = false;
        // A card that nobody answered leaves quietly, and earns nothing.
        if (wasAnswered)
        {
            if (pictureType == Cheering) ShowRight();
            AddScore();
        }
        _ddSinglePictureNode.MoveOut(isNew ? 1 : GrowTime, layoutCurrentTwoBirdBeatNode);
    }
}
