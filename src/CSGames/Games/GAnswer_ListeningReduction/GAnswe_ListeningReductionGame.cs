using System.Collections;
using System.Globalization;

namespace CSGames;

/// <summary>
/// A rhythm sounds, or is played in a film, and another or the same is written on the board: a boy says "right" and a girl "wrong",
/// and the child picks who is to be believed.
/// </summary>
public sealed class GAnswe_ListeningReductionGame : LittleGameBase
{
    const float RepeatTime = 10, PressTime = 0.3f, SlideTime = 0.5f, WaveTime = 5, BoxX = -235, BelowFilm = -136;
    const float ScoreWidth = 620, HeightBelowFilm = 164, HeightAlone = 400;
    const int SoundOnly = 0, SoundAndScore = 1, Film = 2;

    public enum Resultchoice { Correct, Error, NoChoice }

    public sealed record StemData(
        bool judgeanswer, int stemtype, string musicscoreimage, string stemcontent, string stemvoice,
        string correctmusicscoreimage, string choiceCorrectVoice);

    // Set by the template
    [TemplateField] SceneObject stem, answerBox, scoreBox, correctBtn, errorBtn, correctTips, errorTips;
    [TemplateField] Image musicScore, boy, girl;
    [TemplateField] Text allNum, prompt;
    [TemplateField] PlayBtnVoice horn, audioImg;
    [TemplateField] CanvasGroup buttons;
    [TemplateField] AudioSource stemSource, feedback;
    [TemplateField] AudioClip correctSound, wrongSound;
    [TemplateField] MediaPlayer film;
    [TemplateField] Companion companion;

    StemData[] allStemDataArr = [];
    int currentStem, choiceCount;
    /// <summary>Nothing can be chosen while the introduction is spoken, an answer is shown or a stem slides in.</summary>
    bool isBusy;
    bool isPlaying, isGameOver, isChioceResult;
    /// <summary>The child hears the stem once more, and has to wait for its end.</summary>
    bool isReplayed;
    /// <summary>Seconds since the stem's sound has ended.</summary>
    float silence;

    VideoPlayer video => film.Video;
    StemData Stem => allStemDataArr[currentStem];
    /// <summary>Waits for an answer.</summary>
    public bool IsOpen => !IsPaused && isPlaying && !isBusy && !isReplayed;

    protected override void OnCreated()
    {
        ShowBackUI(1);
        (audioImg.intervalTime, audioImg.restTime) = (0.5f, 0.6f);
    }

    protected override void _InitData(JsonNode node) => GetGameData(node.At("game_data"));

    public void GetGameData(JsonNode games)
    {
        allStemDataArr = [.. games.At(0).At("material_data").At(0).At("Arr").Items().Select(Read)];
        isPlaying = false;
        if (allStemDataArr.Length > 0) RestartGame();
        else PanelManager.ShowToast(1, "还没有题目哦");
    }

    static StemData Read(JsonNode stem) =>
        new(
            stem.Flag("judgeanswer"),
            stem.Int("stemtype"),
            stem.Text("musicscoreimage"),
            stem.Text("stemcontent"),
            stem.Text("stemvoice"),
            stem.Text("correctmusicscoreimage"),
            stem.Text("choicecorrectvoive"));

    /// <summary>Back to the first stem, without showing it.</summary>
    public void InitField()
    {
        StopAllRoutines();
        feedback.Stop();
        (currentStem, isGameOver, isBusy, isReplayed) = (0, false, false, false);
    }

    void RestartGame()
    {
        InitField();
        stem.Rect.AnchoredPosition = Vector2.zero;
        InitStemData();
        ShowStem();
    }

    void InitStemData()
    {
        (choiceCount, silence) = (1, RepeatTime);
        allNum.Value = string.Create(CultureInfo.InvariantCulture, $"{currentStem + 1}/{allStemDataArr.Length}");
    }

    void ShowStem()
    {
        foreach (object moving in (object[])[stem.Transform, answerBox.Transform, buttons]) Tween.Kill(moving);
        prompt.Value = Stem.stemtype == SoundOnly ? "点小喇叭听一听，对不对？" : "写的节奏对不对？";
        answerBox.Rect.AnchoredPosition = answerBox.Rect.AnchoredPosition with { x = BoxX };
        correctTips.Active = errorTips.Active = false;
        buttons.Alpha = 1;
        ShowBoard(Stem.stemtype, Stem.musicscoreimage);
        stemSource.Clip = null;
        if (Stem.stemtype == Film) video.Url = MaterialVideo.AddressOf(Stem.stemcontent);
        else Load(Stem.stemcontent, clip => stemSource.Clip = clip);
    }

    void ShowBoard(int stemtype, string score)
    {
        video.Stop();
        video.Object.Active = stemtype == Film;
        audioImg.Object.Active = stemtype == SoundOnly;
        scoreBox.Active = stemtype != SoundOnly && score != "";
        scoreBox.Rect.AnchoredPosition = new Vector2(0, stemtype == Film ? BelowFilm : 0);
        musicScore.Rect.SetSize(new Vector2(ScoreWidth, stemtype == Film ? HeightBelowFilm : HeightAlone));
        if (scoreBox.Active) MaterialPicture.Show(score, musicScore);
    }

    /// <summary>Null for one that cannot be had. A clip that comes too late for its stem is dropped.</summary>
    void Load(string url, Action<AudioClip> then)
    {
        StemData asked = Stem;
        if (url == "") then(null);
        else SoundClips.Load(LessonUtil.URLtoLessonPath(url, false), (clip, error) =>
        {
            if (this == null || !ReferenceEquals(asked, allStemDataArr.ElementAtOrDefault(currentStem))) return;
            if (clip == null) logError(error);
            then(clip);
        });
    }

    IEnumerator Hold(float seconds) => Unpaused(seconds);

    IEnumerator PlayTipsMusic(AudioClip clip)
    {
        while (IsPaused) yield return null;
        feedback.Clip = clip;
        feedback.Play();
        yield return Hold(clip.Length);
    }

    IEnumerator Speak(string url)
    {
        (AudioClip voice, bool hasCome) = (null, false);
        Load(url, clip => (voice, hasCome) = (clip, true));
        while (!hasCome) yield return null;
        if (voice != null) yield return PlayTipsMusic(voice);
    }

    // The host

    protected override void _BranchPlay() => ContinueGame();
    protected override void _BranchPause() => PauseGame();

    void ContinueGame()
    {
        if (allStemDataArr.Length == 0) return;
        if (!isPlaying) StartRoutine(Introduce());
        else if (isGameOver) RestartGame();
        else feedback.Resume();
    }

    IEnumerator Introduce()
    {
        isPlaying = isBusy = true;
        yield return Speak(Stem.stemvoice);
        // The host may have paused in the last moment of it.
        while (IsPaused) yield return null;
        StartGame();
    }

    /// <summary>The stem sounds and may be judged.</summary>
    public void StartGame() => (IsPaused, isPlaying, isBusy, silence) = (false, true, false, RepeatTime);

    public void PauseMp4()
    {
        if (video.IsPlaying) video.Pause();
    }

    void PauseGame()
    {
        // A stem that was cut off begins again.
        if (stemSource.IsPlaying) silence = RepeatTime;
        feedback.Pause();
        Quiet();
    }

    void Quiet()
    {
        stemSource.Stop();
        horn.Stop();
    }

    protected override void OnFrame()
    {
        if (!stemSource.IsPlaying) isReplayed = false;
        if (!IsOpen || stemSource.IsPlaying) return;
        if (Stem.stemtype == Film && !video.IsPlaying && video.Error == null) video.Play();
        if (horn.isCanPlay) horn.Stop();
        silence += Time.Delta;
        if (silence >= RepeatTime && Stem.stemtype == SoundAndScore) PlayStem();
    }

    void PlayStem()
    {
        if (stemSource.Clip == null) return;
        silence = 0;
        stemSource.Play();
        horn.Play();
    }

    public void CilckSmallHorn()
    {
        if (!IsOpen) return;
        if (Stem.stemtype == Film)
        {
            video.Time = 0;
            return;
        }
        PlayStem();
        isReplayed = true;
    }

    /// <summary>The large picture only moves.</summary>
    public void StemHornPlay()
    {
        audioImg.Play();
        DropWaits(StopWaves);
        After(WaveTime, StopWaves);
    }

    void StopWaves() => audioImg.Stop();

    // Judging

    public void ChoiceCorrect() => JudgeChoiceResult(Resultchoice.Correct);
    public void ChoiceError() => JudgeChoiceResult(Resultchoice.Error);

    public void JudgeChoiceResult(Resultchoice choice)
    {
        if (isReplayed && !IsPaused && !isBusy) PanelManager.ShowToast(1, "听完再选哦", Object);
        if (!IsOpen) return;
        isBusy = true;
        Quiet();
        isChioceResult = choice == (Stem.judgeanswer ? Resultchoice.Correct : Resultchoice.Error);
        StartRoutine(ChoiceResult(choice switch { Resultchoice.Correct => correctBtn, Resultchoice.Error => errorBtn, _ => null }));
    }

    IEnumerator ChoiceResult(SceneObject button)
    {
        if (button != null)
        {
            Tween.Scale(button.Transform, 1.1f, PressTime).SetEase(Ease.OutQuart).Loops(2, LoopKind.ThereAndBack);
            yield return Hold(2 * PressTime);
        }
        yield return isChioceResult ? Right(Stem.judgeanswer ? correctTips : errorTips) : Wrong(button);
    }

    IEnumerator Wrong(SceneObject button)
    {
        choiceCount++;
        companion.Wonder();
        if (button != null)
        {
            Tween.Complete(button.Transform);
            Tween.ShakeRotation(button.Transform, 1, new Vector3(10, 10, 10), randomness: 180);
        }
        prompt.Value = "再仔细听一遍！";
        yield return PlayTipsMusic(wrongSound);
        isBusy = false;
    }

    IEnumerator Right(SceneObject mark)
    {
        companion.Cheer();
        prompt.Value = "听到的是这样！";
        if (Stem.correctmusicscoreimage != "") ShowBoard(SoundAndScore, Stem.correctmusicscoreimage);
        PauseMp4();
        mark.Active = true;
        Tween.Scale(mark.Transform, 1.3f, 0.2f).Loops(2, LoopKind.ThereAndBack).OnEnd(() =>
        {
            mark.Active = false;
            Tween.Fade(buttons, 0, SlideTime);
            Tween.MoveAnchoredX(answerBox.Rect, 0, SlideTime);
        });
        yield return PlayTipsMusic(correctSound);
        yield return Speak(Stem.choiceCorrectVoice);
        Gameover();
    }

    void Gameover()
    {
        isGameOver = currentStem + 1 == allStemDataArr.Length;
        GameEnd(ResultOf(choiceCount - 1, isGameOver ? null : Next));
    }

    void Next()
    {
        float width = Rect.Size.x;
        Tween.MoveAnchoredX(stem.Rect, -width, SlideTime).SetEase(Ease.InQuad).OnEnd(() =>
        {
            currentStem++;
            InitStemData();
            ShowStem();
            stem.Rect.AnchoredPosition = new Vector2(width, 0);
            Tween.MoveAnchoredX(stem.Rect, 0, SlideTime).SetEase(Ease.OutQuad).OnEnd(() => isBusy = false);
        });
    }

    /// <summary>
    /// The faces. 0 and 1: the boy's or the girl's after a judgement; 2: who was right and not chosen is sad; 3: both plain.
    /// </summary>
    public void ResultFeedback(int status)
    {
        string mood = status == 3 ? "" : status != 2 && isChioceResult ? "_happy" : "_unhappy";
        if (status is 0 or 3 || status == 2 && Stem.judgeanswer) boy.Sprite = Face("xiaozhi");
        if (status is 1 or 3 || status == 2 && !Stem.judgeanswer) girl.Sprite = Face("miaomiao");

        Sprite Face(string who) => LittleGameAssetsTools.Load<Sprite>("GAnswer_ListeningReduction/Sprites/Images/" + who + mood);
    }
}
