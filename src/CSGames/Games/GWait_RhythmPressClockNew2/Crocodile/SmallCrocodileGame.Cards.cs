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

    public bool IsCardWaiting => IsWaiting;
    /// <summary>From the answer until the next card has arrived.</summary>
    protected bool IsCardOver => IsGameInit && !(isOpen && _ddSinglePictureNode.isKeyDown);
    protected override bool IsWaiting => isPlay && isOpen && _ddSinglePictureNode.isKeyDown;
    protected virtual bool TellsMistakes => true;
    /// <summary>A tapped bell's own sound may ring out first.</summary>
    protected virtual float RecordDelay => clockRollCallMp3Url == "" ? 0 : 1;

    static int Fold(int pitch) => MiddleC + pitch % Octave;

    void NextCard()
    {
        RemoveCard();
        if (curPictureBeatIndex >= beats.Length)
        {
            GameOver();
            return;
        }
        curBeatRender = beats[curPictureBeatIndex++];
        curPitchArr = curBeatRender.pitchArr;
        degrees = Array.ConvertAll(curBeatRender.noteRenderArr, note => range.BellOf(note.numbered1, note.octave1));
        (isOpen, selectTime, isEndCountdown) = (true, 0, false);
        Pipeline.Clear();
        ShowBellHints();
        if (isNew) _ddSinglePictureNode.DrawPicture(PictureOfCard());
        else _ddSinglePictureNode.DrawDigit(curBeatRender.numbered);
        _ddSinglePictureNode.initBeatNode();
        log("可以点击了");
        if (isPuaseState) return;
        ShowHighLight(HintTime);
        if (pictureType != Patient) ArmTimeOut(TimeOut);
    }

    string PictureOfCard()
    {
        int degree = degrees[^1] == DeskBells.HighDo ? DeskBells.HighDo : curBeatRender.numbered;
        return noteImgArr.Items().LastOrDefault(image => image.Int("numbered") == degree).Text(degrees.Length > 1 ? "note2_url" : "note_url");
    }

    /// <summary>The card that waits comes in once more.</summary>
    protected void RebuildCard()
    {
        if (!isOpen) return;
        curPictureBeatIndex--;
        NextCard();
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
        CallLater(timeOut, overTime);
    }

    void DelectOverTimeFlag()
    {
        CancelCalls(FirstTimeOut);
        CancelCalls(TimeOut);
    }

    /// <summary>The first after the start or a pause.</summary>
    void FirstTimeOut()
    {
        if (pictureType == Cheering || isNew) TimeOut();
        else isEndCountdown = true;
    }

    void TimeOut()
    {
        ShowMistake(TellsMistakes);
        PostToServer(isTimedOut: true);
    }

    void ShowHighLight(float delay)
    {
        CancelCalls(LightKeys);
        if (HasKeys) CallLater(LightKeys, delay);
    }

    void LightKeys()
    {
        foreach (int pitch in curPitchArr) keyboard.OnLightKeyForPitch(Fold(pitch));
    }

    void ClearHighLight()
    {
        CancelCalls(LightKeys);
        if (!HasKeys) return;
        foreach (int pitch in curPitchArr) keyboard.OnClearLightKey(Fold(pitch));
    }

    // Answers

    protected override void KeyDownCallBack(int[] pitches)
    {
        bool isRight = IsSameKey(pitches[0], curPitchArr[0]);
        log(isRight ? "正确" : "错误");
        if (isRight)
        {
            PostToServer(isTimedOut: false);
            return;
        }
        ShowMistake(TellsMistakes);
        selectTime++;
    }

    protected override bool IsRightTone(float fre)
    {
        bool IsNear(float needFre) => KeyData.IsHeard(curPitchArr[0], needFre, fre, correctPitchValue);
        if (!isNew) return IsNear(AudioProcess.getFreNew(curPitchArr[0]));
        float bell = DeskBells.FrequencyOf(degrees[0]);
        if (voiceType != VoiceType.KouFengQin) return IsNear(bell);
        // The table is that of a sharp instrument; one that is in tune sounds an octave below the bells.
        return IsNear(melodica.ElementAtOrDefault(degrees[0] - 1)) || IsNear(bell / 2);
    }

    protected override void JudgeCurFre(float fre)
    {
        if (curPitchArr.Length == 1) JudgeNote(IsRightTone(fre));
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
        log("播放错误音频:" + uhOhAudioPath);
        companion.Wonder();
        if (isAloud) AudioManager.Instance.PlayMp3(uhOhAudioPath, volume: Volume);
        _ddSinglePictureNode.ShowWrong();
        ShowHighLight(HintAfterMistake);
    }

    void ShowRight()
    {
        log("播放正确音频:" + ohYeahAudioPath);
        companion.Cheer();
        AudioManager.Instance.PlayMp3(ohYeahAudioPath, volume: Volume);
        _ddSinglePictureNode.ShowStar();
    }

    // The host

    protected virtual void PostToServer(bool isTimedOut)
    {
        (isOpen, isShowResultPanel) = (false, true);
        DelectOverTimeFlag();
        ForgetFirstBell();
        ClearHighLight();
        if (isTimedOut || isEndCountdown) selectTime = MostMistakes;
        integral = StarsAfter(selectTime);
        if (RecordDelay > 0) CallLater(HandOver, RecordDelay);
        else HandOver();
    }

    void HandOver()
    {
        GameResultInfo result = ResultOf(selectTime, LetCardGo);
        (result.score, result.isCanNextQuestion) = (Score * PointsForRight, curPictureBeatIndex < beats.Length);
        GameEnd(result);
    }

    /// <summary>Each card that the child goes on from earns its points.</summary>
    void LetCardGo()
    {
        if (!isShowResultPanel) return;
        isShowResultPanel = false;
        AddScore();
        if (pictureType == Cheering) ShowRight();
        _ddSinglePictureNode.MoveOut(isNew ? 1 : GrowTime, NextCard);
    }
}
