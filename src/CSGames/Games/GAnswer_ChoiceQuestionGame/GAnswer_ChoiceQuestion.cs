using System.Collections;
using System.Globalization;
using com.quorble.Audio;

namespace CSGames;

/// <summary>
/// Something is heard, and the child chooses one of two pictures. Pictures that sound themselves are heard first, one after the other.
/// </summary>
public sealed class GAnswer_ChoiceQuestion : LittleGameBase
{
    const float FeedbackTime = 1, stemOffsetPosX = 55;
    const int PointsForRight = 20, OneAboveTheOther = 2;

    public enum ChoiceResult { OptionLeft, OptionRight }

    /// <summary>The game created last.</summary>
    public static GAnswer_ChoiceQuestion instance { get; private set; }

    [TemplateField] AudioClip correct, wrong;
    [TemplateField] Companion companion;

    List<ChoiceQuestionData> stemDataList = [];
    int answerTypeNum, scoreCount, doRightCount, passCutCount;
    /// <summary>From 1.</summary>
    int curQuestionIndex = 1;
    /// <summary>Of the question itself 0, of the first picture 1, of the second 2.</summary>
    int sounding;
    /// <summary>A question is under way.</summary>
    bool isPlaying;
    /// <summary>No choice is taken now.</summary>
    bool isClosed = true;
    /// <summary>The sounds must be heard to their end before the child may choose.</summary>
    bool isPlayStemAudio;
    /// <summary>The horns wait until the question was heard once.</summary>
    bool isCanClick;
    bool isGameOver, isStemCut;
    ChoiceQuestionOption[] options = [];
    SceneObject correctMark;
    AudioSource tipAudio;
    Routine feedback;
    Image bgObj;
    Button stemHornBtn;
    PlayBtnVoice stemHorn;
    Text scoreText, leveleGroupsText;

    ChoiceQuestionData Question => stemDataList[curQuestionIndex - 1];
    bool isAudioInteraction => options[0].Data.audioUrl != "";
    static bool IsPhone => new Vector2(Platform.ScreenWidth, Platform.ScreenHeight).Length / Platform.Dpi < 7;
    static bool IsChallenge => ApplicationData.Instance.isChallenge;

    protected override void OnCreated()
    {
        instance = this;
        bgObj = Object.getChildByName("bg").Get<Image>();
        stemHornBtn = Object.getChildByName("Top/HornBg").Get<Button>();
        stemHorn = stemHornBtn.Get<PlayBtnVoice>();
        (stemHorn.intervalTime, stemHorn.restTime) = (0.2f, 0.3f);
        scoreText = Object.getChildByName("Top/ScoreBg/ScoreText").Get<Text>();
        leveleGroupsText = Object.getChildByName("Top/LevelsBg/Text").Get<Text>();
        tipAudio = Object.GetOrAdd<AudioSource>();
        stemHornBtn.Clicked.Add(StemHornBack);
        ShowBackUI(1);
    }

    protected override void OnLeft() => isPlaying = false;

    // The material

    protected override void _InitData(JsonNode node) => GetGameData(node.At("game_data"));

    void GetGameData(JsonNode games)
    {
        JsonNode material = games.At(0).At("material_data").At(0);
        StopRoutine(feedback);
        Silence();
        (isPlaying, isClosed, isPlayStemAudio) = (false, true, false);
        answerTypeNum = Math.Clamp(material.Int("answerType"), 1, 3);
        stemDataList = [.. material.At("groupArr").Items().Select(ChoiceQuestionData.Read)
            .Where(question => question.instrumentList.Count >= 2 && question.instrumentList.Take(2).Any(option => option.isCorrect))];
        bool isLong = answerTypeNum == OneAboveTheOther && IsPhone;
        MaterialPicture.ShowBackdrop(isLong ? "" : material.Text("bg"), bgObj);
        if (isLong) bgObj.Sprite = LittleGameAssetsTools.Load<Sprite>("GAnswer_ChoiceQuestionGame/Sprites/Images/longBg");
        InitUI();
    }

    void InitUI()
    {
        for (int i = 1; i <= 3; i++) Object.getChildByName("InstrumentGroups/AnswerType" + i).setVisible(i == answerTypeNum);
        SceneObject layout = Object.getChildByName("InstrumentGroups/AnswerType" + answerTypeNum);
        correctMark = layout.getChildByName("Corrent");
        correctMark.setVisible(false);
        options = [layout.getChildByName("Option1").Get<ChoiceQuestionOption>(),
            layout.getChildByName("Option2").Get<ChoiceQuestionOption>()];
        Bind(options[0], ChoiceOption1Callback, Option1HornCallback);
        Bind(options[1], ChoiceOption2Callback, Option2HornCallback);
        if (stemDataList.Count == 0)
        {
            PanelManager.ShowToast(1, "还没有题目哦");
            return;
        }
        curQuestionIndex = 1;
        ShowScore(0);
        SetCurStemData();
        ShowStem();
    }

    static void Bind(ChoiceQuestionOption option, Action choose, Action listen)
    {
        option.Picture.Clicked.RemoveAll();
        option.Picture.Clicked.Add(choose);
        option.Horn.Clicked.RemoveAll();
        option.Horn.Clicked.Add(listen);
    }

    // Playing and pausing

    protected override void _BranchPlay() => ContinueGame();

    protected override void _BranchPause()
    {
        isStemCut |= stemHorn.isCanPlay;
        GamePause();
    }

    void ContinueGame()
    {
        if (stemDataList.Count == 0) return;
        if (!isPlaying || isGameOver) RestartGame();
        else if (feedback is { IsDone: false }) tipAudio.Resume();
        // What was cut short is heard again, the child must know it to choose.
        else if (isPlayStemAudio) PlaySound(sounding);
        else
        {
            isClosed = false;
            if (isStemCut) PlaySound(0);
        }
        isStemCut = false;
    }

    void RestartGame()
    {
        (curQuestionIndex, isGameOver) = (1, false);
        ShowScore(0);
        Ask();
    }

    void GamePause()
    {
        Silence();
        tipAudio.Pause();
        isClosed = isCanClick = true;
    }

    void Silence()
    {
        // Their ends must not set anything going.
        AudioManager.Instance.ClearData();
        AudioManager.Instance.StopMp3();
        ShowSounding(-1);
    }

    // Asking

    void Ask()
    {
        SetCurStemData();
        ShowStem();
        (doRightCount, isPlaying, isCanClick) = (0, true, false);
        PlayStemAudio();
    }

    void SetCurStemData()
    {
        leveleGroupsText.Value = string.Create(CultureInfo.InvariantCulture, $"{curQuestionIndex} / {stemDataList.Count}");
    }

    void ShowStem()
    {
        for (int i = 0; i < options.Length; i++) options[i].Show(Question.instrumentList[i]);
        if (answerTypeNum != OneAboveTheOther) return;
        // The horns need room on the left.
        foreach (ChoiceQuestionOption option in options)
            option.Transform.LocalPosition = option.Transform.LocalPosition with { x = isAudioInteraction ? stemOffsetPosX : 0 };
    }

    void PlayStemAudio()
    {
        isPlayStemAudio = isClosed = isAudioInteraction;
        PlaySound(0);
    }

    void PlaySound(int which)
    {
        Silence();
        sounding = which;
        string path = which == 0 ? Question.pageUrl : options[which - 1].Data.audioUrl;
        AudioManager.Instance.PlayMp3(path, null, PlayAudioCallback);
        if (path != "") ShowSounding(which);
    }

    void PlayAudioCallback()
    {
        if (this == null) return;
        ShowSounding(-1);
        isCanClick = true;
        if (!isPlayStemAudio) return;
        if (sounding < options.Length) PlaySound(sounding + 1);
        else isPlayStemAudio = isClosed = false;
    }

    void ShowSounding(int which)
    {
        if (which == 0) stemHorn.Play(); else stemHorn.Stop();
        for (int i = 0; i < options.Length; i++) if (options[i].Data != null) options[i].ShowSounding(which == i + 1);
    }

    void PlayOptionAudio(int which)
    {
        if (!isClosed && isCanClick) PlaySound(which);
    }

    void Option1HornCallback() => PlayOptionAudio(1);
    void Option2HornCallback() => PlayOptionAudio(2);

    void StemHornBack()
    {
        if (!isClosed && isCanClick) PlaySound(0);
    }

    // Choosing

    void ChoiceOption1Callback() => OnChoose(ChoiceResult.OptionLeft);
    void ChoiceOption2Callback() => OnChoose(ChoiceResult.OptionRight);

    void OnChoose(ChoiceResult choice)
    {
        if (!isClosed) JudgeChoiceResult(choice);
        else if (isPlaying && isPlayStemAudio) PanelManager.ShowToast(1, "听完选项后再选择哦");
    }

    void JudgeChoiceResult(ChoiceResult choice)
    {
        GamePause();
        ChoiceQuestionOption chosen = options[(int)choice];
        bool isRight = chosen.Data.isCorrect;
        doRightCount++;
        if (!PlatformUtil.isEditor()) AudioProcess.clearAllTracks();
        if (IsChallenge) chosen.ShowChosen(true);
        else ShowVerdict(chosen, isRight);
        feedback = StartRoutine(GiveFeedback(isRight));
    }

    void ShowVerdict(ChoiceQuestionOption chosen, bool isRight)
    {
        tipAudio.Clip = isRight ? correct : wrong;
        tipAudio.Play();
        if (!isRight)
        {
            companion.Wonder();
            chosen.Shake();
            return;
        }
        companion.Cheer();
        // Both may be right.
        correctMark.Transform.LocalPosition = chosen.Transform.LocalPosition
            - new Vector3(answerTypeNum == OneAboveTheOther ? stemOffsetPosX : 0, 0, 0);
        correctMark.setVisible(true);
        correctMark.Transform.LocalScale = Vector3.zero;
        Tween.Scale(correctMark.Transform, 1, 0.3f).SetEase(Ease.OutBack);
    }

    IEnumerator GiveFeedback(bool isRight)
    {
        yield return Unpaused(FeedbackTime);
        EndFeedback(isRight);
    }

    void EndFeedback(bool isRight)
    {
        StopRoutine(feedback);
        correctMark.setVisible(false);
        foreach (ChoiceQuestionOption option in options) option.ShowChosen(false);
        passCutCount = isRight ? 0 : 1;
        if (isRight) ShowScore(scoreCount + PointsForRight);
        if (isRight || IsChallenge) Gameover();
        else isClosed = false;
    }

    void Gameover()
    {
        isGameOver = curQuestionIndex == stemDataList.Count;
        SubmitResult();
    }

    void SubmitResult()
    {
        GameResultInfo result = ResultOf(doRightCount - 1, NextQuestion);
        result.isCanNextQuestion = !isGameOver;
        result.passCut = passCutCount;
        GameEnd(result);
    }

    /// <summary>Called by the host.</summary>
    void NextQuestion()
    {
        curQuestionIndex++;
        if (curQuestionIndex <= stemDataList.Count) Ask();
        else CLog.Ex(_tag, $"索引越界..游戏结束.....{curQuestionIndex}/{stemDataList.Count}");
    }

    void ShowScore(int points)
    {
        scoreCount = points;
        scoreText.Value = points.ToString(CultureInfo.InvariantCulture);
        if (points > 0) Tween.PunchScale(scoreText.Transform, new Vector3(0.4f, 0.4f, 0), 0.4f, 5);
    }
}
