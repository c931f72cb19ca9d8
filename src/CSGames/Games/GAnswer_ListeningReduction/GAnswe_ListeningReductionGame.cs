using System.Collections;
using System.Globalization;

namespace CSGames;

/// <summary>
/// A rhythm sounds and another, or the same, is written on the board: two animals say
/// "right" and "wrong", and the child picks who is to be believed.
/// </summary>
public sealed class GAnswe_ListeningReductionGame : LittleGameBase
{
    const float RepeatTime = 10, PressTime = 0.3f, SlideTime = 0.5f, AfterAnswer = 0.4f;

    sealed record StemData(
        bool judgeanswer, int stemtype, string musicscoreimage, string stemcontent, string stemvoice,
        string correctmusicscoreimage, string choiceCorrectVoice);

    // Set by the template
    [TemplateField] SceneObject stem, scoreBox, audioImg, correctBtn, errorBtn, correctTips, errorTips;
    [TemplateField] Image musicScore;
    [TemplateField] Text allNum, prompt;
    [TemplateField] PlayBtnVoice horn;
    [TemplateField] CanvasGroup buttons;
    [TemplateField] AudioSource stemSource, feedback;
    [TemplateField] AudioClip correctSound, wrongSound;
    [TemplateField] Companion companion;

    StemData[] allStemDataArr = [];
    int currentStem, choiceCount;
    /// <summary>Nothing else can be chosen while an answer is shown or a stem slides in.</summary>
    bool isBusy, isPause = true, isIntroduced;
    float silence;

    StemData Stem => allStemDataArr[currentStem];

    protected override void _InitData(JsonNode node)
    {
        StopAllRoutines();
        allStemDataArr = [.. node.At("game_data").At(0).At("material_data").At(0).At("Arr").Items().Select(Read)];
        (currentStem, isIntroduced) = (0, false);
        Tween.Kill(stem.Transform);
        stem.Rect.AnchoredPosition = Vector2.zero;
        if (allStemDataArr.Length > 0) ShowStem();
        else logError("没有题目");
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

    void ShowStem()
    {
        (choiceCount, isBusy, silence) = (1, false, RepeatTime);
        allNum.Value = string.Create(CultureInfo.InvariantCulture, $"{currentStem + 1}/{allStemDataArr.Length}");
        prompt.Value = "听到的和写的一样吗？";
        // Without a score the child only listens.
        scoreBox.Active = Stem.stemtype != 0;
        audioImg.Active = Stem.stemtype == 0;
        correctTips.Active = errorTips.Active = false;
        (buttons.Alpha, buttons.Interactable) = (1, true);
        if (Stem.musicscoreimage != "") MaterialPicture.Show(Stem.musicscoreimage, musicScore);
        stemSource.Stop();
        stemSource.Clip = null;
        Load(Stem.stemcontent, clip => stemSource.Clip = clip);
    }

    /// <summary>A clip that comes too late for its stem is dropped.</summary>
    void Load(string url, Action<AudioClip> then)
    {
        int asked = currentStem;
        if (url != "") SoundClips.Load(LessonUtil.URLtoLessonPath(url, false), (clip, error) =>
        {
            if (this == null || asked != currentStem) return;
            if (clip == null) logError(error);
            else then(clip);
        });
    }

    // The host

    protected override void _BranchPlay()
    {
        isPause = false;
        if (!isIntroduced && allStemDataArr.Length > 0 && Stem.stemvoice != "") Load(Stem.stemvoice, clip => feedback.PlayOnce(clip));
        isIntroduced = true;
    }

    protected override void _BranchPause()
    {
        isPause = true;
        // A stem that was cut off begins again.
        if (stemSource.IsPlaying) silence = RepeatTime;
        Quiet();
    }

    protected override void _BranchBack() => Quiet();

    void Quiet()
    {
        stemSource.Stop();
        horn.Stop();
    }

    protected override void OnFrame()
    {
        if (isPause || isBusy || stemSource.Clip == null || stemSource.IsPlaying || feedback.IsPlaying) return;
        if (silence == 0) horn.Stop();
        silence += Time.Delta;
        if (silence >= RepeatTime && Stem.stemtype != 0) PlayStem();
    }

    void PlayStem()
    {
        silence = 0;
        stemSource.Play();
        horn.Play();
    }

    public void CilckSmallHorn()
    {
        if (!isPause && !isBusy && stemSource.Clip != null) PlayStem();
    }

    // Judging

    public void ChoiceCorrect() => Choose(correctBtn, correctTips, true);
    public void ChoiceError() => Choose(errorBtn, errorTips, false);

    void Choose(SceneObject button, SceneObject mark, bool saysRight)
    {
        if (isPause || isBusy || allStemDataArr.Length == 0) return;
        isBusy = true;
        Quiet();
        Tween.Scale(button.Transform, 1.1f, PressTime).SetEase(Ease.OutQuart).Loops(2, LoopKind.ThereAndBack);
        StartRoutine(saysRight == Stem.judgeanswer ? Right(mark) : Wrong(button));
    }

    IEnumerator Wrong(SceneObject button)
    {
        yield return Wait.Seconds(2 * PressTime);
        choiceCount++;
        feedback.PlayOnce(wrongSound);
        companion.Wonder();
        Tween.ShakeRotation(button.Transform, 0.6f, new Vector3(0, 0, 10));
        yield return Wait.Seconds(wrongSound.Length + AfterAnswer);
        prompt.Value = "再仔细听一遍！";
        (isBusy, silence) = (false, RepeatTime);
    }

    IEnumerator Right(SceneObject mark)
    {
        yield return Wait.Seconds(2 * PressTime);
        feedback.PlayOnce(correctSound);
        companion.Cheer();
        mark.Active = true;
        Tween.Scale(mark.Transform, 1.3f, 0.2f).Loops(2, LoopKind.ThereAndBack);
        yield return Wait.Seconds(correctSound.Length + AfterAnswer);

        buttons.Interactable = false;
        Tween.Fade(buttons, 0, SlideTime);
        prompt.Value = "听到的是这样！";
        scoreBox.Active = true;
        audioImg.Active = false;
        if (Stem.correctmusicscoreimage != "") MaterialPicture.Show(Stem.correctmusicscoreimage, musicScore);
        AudioClip voice = stemSource.Clip;
        Load(Stem.choiceCorrectVoice, clip => voice = clip);
        yield return Wait.Seconds(SlideTime);
        if (voice != null)
        {
            feedback.PlayOnce(voice);
            yield return Wait.Seconds(voice.Length);
        }
        EndQuestion(choiceCount - 1, currentStem + 1 < allStemDataArr.Length ? Next : null);
    }

    void Next()
    {
        float width = Rect.Size.x;
        Tween.MoveAnchoredX(stem.Rect, -width, SlideTime).SetEase(Ease.InQuad).OnEnd(() =>
        {
            currentStem++;
            ShowStem();
            isBusy = true;
            stem.Rect.AnchoredPosition = new Vector2(width, 0);
            Tween.MoveAnchoredX(stem.Rect, 0, SlideTime).SetEase(Ease.OutQuad).OnEnd(() => isBusy = false);
        });
    }

    /// <summary>Waits for an answer.</summary>
    public bool IsOpen => !isPause && !isBusy;
}
