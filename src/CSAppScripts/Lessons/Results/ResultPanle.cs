using System.Collections;
using StageEngine;
using StgComm;
using StgUtils;

namespace CSAppScripts;

/// <summary>
/// An older card after a score practice, of a lesson (type 0) or on its own (1), which only a developer's scene still shows. Children see
/// <see cref="ResultPanel"/> after a game and the rank panel after a score.
/// </summary>
public sealed class ResultPanle : Component
{
    const float RollSeconds = 0.7f, tweentime = 0.2f, DigitWidth = 60;
    static readonly Vector2[] levelpositionArr = [new(423, 0), new(325, 28)], linepositonArr = [new(-266, 20), new(50, 40)];
    static readonly Vector2[] scorepositionArr = [new(0, 0), new(-260, 40)];
    static readonly string[] levelnamestrArr = ["A", "A", "B", "B", "C", "C", "D", "E", "F"];

    [TemplateField] SceneObject scoreparentTrans, LevelParentTrans, LineTrans, guangdiTrans, rankparentTrans, TipsGo, jiaGo;
    [TemplateField] SceneObject helpBtn, sendBtn, nextBtn, againBtn, closeBtn, teacherGroup, leveImage, scoreItemImage;
    [TemplateField] Image scaleImage, rotateImage, starImage, teacherAvatarImage;
    [TemplateField] Text rankTxt, mingTxt, tipTxt, playAgainText, playNextText, ShareText;
    readonly List<SceneObject> scoreitemgoList = [];
    float turned;

    static ResultData Result => ResultData.Instance;
    static UserData Teacher => LessonData.Instance.courseData.teacherUserData;
    static bool IsOfLesson => Result.resultTypeInt != 1;

    protected override void OnCreated()
    {
        scoreitemgoList.Add(scoreItemImage);
        ClickListener.Get(helpBtn).onClick = _ => Press(Result.getHelpButtonCallback);
        ClickListener.Get(sendBtn).onClick = _ => Press(Result.sendTeacherButtonCallback);
        ClickListener.Get(againBtn).onClick = _ => Press(Result.playAgainButtonCallback);
        ClickListener.Get(nextBtn).onClick = _ => OnNext();
        ClickListener.Get(closeBtn).onClick = _ => Press(Result.onClosePanelCallback);
    }

    protected override void OnEnabled()
    {
        (Rect.AnchorMin, Rect.AnchorMax, Rect.OffsetMin, Rect.OffsetMax) = (Vector2.zero, Vector2.one, Vector2.zero, Vector2.zero);
        int type = IsOfLesson ? 0 : 1, grade = Math.Clamp(Result.leve, 0, levelnamestrArr.Length - 1);
        scoreparentTrans.setPosition(scorepositionArr[type]);
        LevelParentTrans.setPosition(levelpositionArr[type]);
        LineTrans.setPosition(linepositonArr[type]);
        LineTrans.Active = LevelParentTrans.Active = teacherGroup.Active = ShareText.Object.Active = false;
        guangdiTrans.Transform.LocalScale = rankparentTrans.Transform.LocalScale = new(0, 1, 1);
        leveImage.Transform.LocalScale = Vector3.zero;
        ShowButtons(true);
        (playAgainText.Value, playNextText.Value) = ("再弹一次", IsOfLesson ? "往下学" : "晒一晒");
        againBtn.setPositionX(nextBtn.Active ? -168 : 0);
        rankTxt.Value = Result.rankInt < 1 ? "未排名" : PracticeResults.Text(Result.rankInt);
        mingTxt.Object.Active = Result.rankInt >= 1;
        mingTxt.Object.setPositionX(rankTxt.PreferredWidth);
        (tipTxt.Value, TipsGo.Active) = (Result.tipstr, IsOfLesson);
        leveImage.setText(levelnamestrArr[grade]);
        jiaGo.Active = grade is 0 or 2 or 4;
        StartRoutine(Reveal());
    }

    protected override void OnDisabled()
    {
        StopAllAnimation();
        Tween.Kill(this);
    }

    protected override void OnFrame() => rotateImage.Transform.LocalEulerAngles = new(0, 0, turned = (turned - 0.5f) % 360);

    public void StopAllAnimation() => StopAllRoutines();

    void ShowButtons(bool isShown)
    {
        againBtn.Active = isShown;
        nextBtn.Active = isShown && (Result.passed || !IsOfLesson);
        closeBtn.Active = isShown && !IsOfLesson;
    }

    void ShowDigits(string digits)
    {
        scoreItemImage.Transform.Parent.Object.setPositionX(digits.Length % 2 == 0 ? DigitWidth / 2 : 0);
        while (scoreitemgoList.Count < digits.Length) scoreitemgoList.Add(Copy(scoreItemImage, scoreItemImage.Transform.Parent));
        foreach ((int i, SceneObject digit) in scoreitemgoList.Index())
        {
            digit.Active = i < digits.Length;
            digit.setPositionX((i - digits.Length / 2) * DigitWidth);
            if (digit.Active) digit.setText(digits[i..(i + 1)]);
        }
    }

    IEnumerator Reveal()
    {
        string score = PracticeResults.Text(Result.scoreInt);
        for (float seconds = 0; seconds < RollSeconds; seconds += Time.Delta)
        {
            ShowDigits(PracticeResults.Text((int)(Result.scoreInt * seconds / RollSeconds)).PadLeft(score.Length, '0'));
            yield return null;
        }
        ShowDigits(score);
        yield return Wait.Seconds(0.5f);
        Tween.Scale(guangdiTrans.Transform, 1, tweentime).SetId(this);
        Tween.Scale(rankparentTrans.Transform, 1, tweentime).SetId(this);
        yield return Wait.Seconds(tweentime);
        yield return null;
        LevelParentTrans.Active = LineTrans.Active = true;
        teacherGroup.Active = IsOfLesson;
        Tween.Scale(leveImage.Transform, 1, 0.1f).SetId(this).OnEnd(Celebrate);
    }

    void Celebrate()
    {
        void Forever(Tween tween) => tween.Loops(-1, LoopKind.ThereAndBack).SetId(this);
        scaleImage.Transform.LocalScale = Vector3.one;
        rotateImage.Color = scaleImage.Color = starImage.Color = Color.white;
        Forever(Tween.Scale(scaleImage.Transform, 1.2f, 0.6f).SetEase(Ease.Linear));
        Forever(Tween.Fade(rotateImage, 0.19f, 0.2f));
        Forever(Tween.Fade(scaleImage, 0.19f, 0.2f));
        Forever(Tween.Fade(starImage, 0.6f, 2));
        Tween.ShakePosition(LevelParentTrans.Transform, 0.5f, new(10, 10, 0)).SetId(this);
        if (IsOfLesson && !string.IsNullOrEmpty(Teacher.avatar_url)) ImageLoader.Instance.LoadImage(Teacher.avatar_url, teacherAvatarImage);
    }

    void Press(ResultData.ButtonCallback callback)
    {
        StopAllAnimation();
        callback?.Invoke();
    }

    void OnNext()
    {
        if (IsOfLesson)
        {
            Press(Result.playNextButtonCallback);
            return;
        }
        ShareText.Value = string.IsNullOrEmpty(Result.staveName) ? "我在Vandrel学院弹奏了曲谱"
            : string.IsNullOrEmpty(Result.singer) ? "我在Vandrel学院弹奏了曲谱：" + Result.staveName
            : $"我在Vandrel学院弹奏了:{Result.singer} {Result.staveName}";
        StartRoutine(SharePicture.Take(isPosing =>
        {
            ShowButtons(!isPosing);
            ShareText.Object.Active = isPosing;
        }));
    }

    public void ShowPlayAgainCountdown() => StartRoutine(CountDown(playAgainText, "再弹一次 (", () => Press(Result.playAgainButtonCallback)));
    public void ShowPlayNextCountdown() => StartRoutine(CountDown(playNextText, "往下学 (", OnNext));

    static IEnumerator CountDown(Text label, string words, Action press)
    {
        yield return Wait.Seconds(3);
        for (int left = 10; left > 0; left--)
        {
            label.Value = $"{words}{left})";
            yield return Wait.Seconds(1);
        }
        press();
    }

    /// <summary>What the teacher says to this grade.</summary>
    public void playVoiceAudio()
    {
        string[] voices = [Teacher.voiceUrl_A, Teacher.voiceUrl_B, Teacher.voiceUrl_C,
            Teacher.voiceUrl_D, Teacher.voiceUrl_E, Teacher.voiceUrl_F];
        string voice = voices.Where((_, i) => Result.levelStr.Contains((char)('A' + i))).LastOrDefault();
        if (!string.IsNullOrEmpty(voice)) AudioManager.Instance.PlayUrl(LessonUtil.SourceOf(voice));
    }
}
