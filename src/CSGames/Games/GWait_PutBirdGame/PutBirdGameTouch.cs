using System.Collections;
using System.Globalization;

namespace CSGames;

/// <summary>Two birds sing. The first sits on the staff where it belongs, the child carries the second to its place.</summary>
public sealed class PutBirdGameTouch : BirdTask, IPointerDown, IBeginDrag, IDrag, IEndDrag
{
    /// <summary>Canvas units: the lowest line, half a space between two lines, and where the second bird waits.</summary>
    const float BottomLine = -110, Step = 38, Perch = -302;
    const float BirdSpace = 520, standardValue = 19, ShortLine = 170, SignBeside = 70;
    const int HelpAfter = 3, TopStep = 8, LedgerStep = -2;
    static readonly Color correctColor = Color.Parse("#00D36B78");
    static readonly Color errorColor = Color.Parse("#EE474778");
    static readonly Color moveingColoc = Color.Parse("#4DA3FF60");
    static readonly Color hintColor = Color.Parse("#FFC93C");

    [TemplateField] SceneObject bird, sign;
    /// <summary>By the note's place in the scale.</summary>
    [TemplateField] Sprite[] silent = [], singing = [], glad = [], sad = [];
    [TemplateField] Sprite asc, desc;
    /// <summary>What lights up under the bird: a line or a space.</summary>
    [TemplateField] Image tipString, tipStringImg;
    /// <summary>Shows the place after several mistakes.</summary>
    [TemplateField] Image tipAnswer;
    /// <summary>Below the staff: the upper line of both birds, then the lower.</summary>
    [TemplateField] SceneObject[] stringList = [];
    [TemplateField] Text question, levelText, correctText;
    [TemplateField] SceneObject handsUp;
    [TemplateField] PlayBtnVoice hornBtn;
    [TemplateField] Companion companion;
    [TemplateField] AudioClip rightSound, wrongSound;

    readonly SceneObject[] pair = new SceneObject[2];
    /// <summary>What the child has to place: the bird, and the sign of its note when it has one.</summary>
    readonly List<Transform> waiting = [];
    Transform touched;
    Vector3 originalPos;
    /// <summary>first: the pair's first note in the score.</summary>
    int levelNum, errorNum, shownScore, first;
    bool isPlayHornAudio, isDragged;
    /// <summary>What a pause has put off.</summary>
    Action pending;

    public override bool CountsIn => false;
    /// <summary>The second bird may be moved.</summary>
    public bool IsOpen => isPlaying && !isPlayHornAudio && waiting.Count > 0;
    float Height(int index) => BottomLine + Step * Position(birds[first + index]);

    // Questions

    protected override void Reset()
    {
        allBeatNum = birds.Length / 2;
        levelNum = shownScore = 0;
        correctText.Value = "0";
        CreatePutBird();
    }

    void CreatePutBird()
    {
        RecoveryPutBird();
        levelText.Value = $"{levelNum}/{allBeatNum}";
        (errorNum, first, pending) = (0, 2 * levelNum, null);
        if (levelNum >= allBeatNum) return;
        for (int i = 0; i < 2; i++) pair[i] = MakeBird(i);
        ShowLedgerLines();
        question.Value = $"小鸟「{SignOf(1) switch { 1 => "升", 0 => "降", _ => "" }}{NameOf(1)}」站在哪里？";
        tipAnswer.Rect.AnchoredPosition = new(LineX(Position(birds[first + 1])), Height(1));
        tipAnswer.Rect.SizeDelta = SizeAt(Position(birds[first + 1]));
        ShowPerchHand();
    }

    string NameOf(int index) => BgtExtend.pitchNameArr[Degree(birds[first + index])];
    /// <summary>1 raises the note, 0 lowers it, -1 without a sign.</summary>
    int SignOf(int index) => birds[first + index].isAsc == 1 ? 1 : birds[first + index].isDesc == 1 ? 0 : -1;

    void RecoveryPutBird()
    {
        foreach (SceneObject old in pair)
            if (old != null) DestroyNow(old);
        waiting.Clear();
        touched = null;
        foreach (Image light in (Image[])[tipString, tipStringImg, tipAnswer])
        {
            Tween.Kill(light);
            light.Color = light.Color.WithAlpha(0);
        }
    }

    SceneObject MakeBird(int index)
    {
        SceneObject made = Copy(bird, Transform);
        made.Name = "ccNode-" + index;
        made.Rect.AnchoredPosition = new((index - 0.5f) * BirdSpace, 0);
        made.GetInChildren<Text>().Value = NameOf(index);
        Transform picture = made.Transform.Find("imageNode");
        picture.LocalPosition = new(0, index == 0 ? Height(0) : Perch, 0);
        if (index == 1) waiting.Add(picture);
        Show(made, silent, index);
        if (SignOf(index) is int kind and >= 0) AddSign(made, index, kind);
        return made;
    }

    void AddSign(SceneObject owner, int index, int kind)
    {
        SceneObject made = Copy(sign, owner.Transform);
        made.Name = kind.ToString(CultureInfo.InvariantCulture);
        made.Transform.Find("Sign").Object.Get<Image>().Sprite = kind == 1 ? asc : desc;
        made.Transform.LocalPosition = new(index == 0 ? SignBeside : 2 * SignBeside, index == 0 ? Height(0) : Perch, 0);
        if (index == 1) waiting.Add(made.Transform);
    }

    void Show(SceneObject whom, Sprite[] mood, int index) =>
        whom.Transform.Find("imageNode").Object.Get<Image>().Sprite = mood[Degree(birds[first + index]) - 1];

    /// <summary>Both birds get the lines that one of them needs, so that they don't give the answer away.</summary>
    void ShowLedgerLines()
    {
        int lowest = Math.Min(Position(birds[first]), Position(birds[first + 1]));
        for (int i = 0; i < stringList.Length; i++) stringList[i].Active = lowest <= (i < 2 ? LedgerStep : LedgerStep - 1);
    }

    // Listening

    public override void Play()
    {
        base.Play();
        Action next = pending;
        pending = null;
        if (next != null) next(); else PlaySubject();
    }

    public override void Pause()
    {
        base.Pause();
        StopAllRoutines();
        AudioManager.Instance.StopMp3();
        EndSubject();
        if (isDragged) GoBack();
    }

    /// <summary>Also by the speaker: the question, then both birds.</summary>
    public void PlaySubject()
    {
        if (!isPlaying || isPlayHornAudio || waiting.Count == 0) return;
        isPlayHornAudio = true;
        hornBtn.Play();
        StartRoutine(Ask());
    }

    IEnumerator Ask()
    {
        string melody = material.At("musicList").At(levelNum).AsText();
        if (melody != "") yield return Hear(melody);
        yield return PlayBeatAudioAndShake();
        EndSubject();
    }

    void EndSubject()
    {
        isPlayHornAudio = false;
        hornBtn.Stop();
    }

    IEnumerator PlayBeatAudioAndShake()
    {
        for (int i = 0; i < 2; i++)
        {
            string url = GetAudioClipByNumber(Degree(birds[first + i]));
            if (url == "") continue;
            Transform body = pair[i].Transform;
            Tween.Kill(body);
            Tween.PunchScale(body.Find("imageNode"), new Vector3(0.16f, 0.16f, 0), 0.6f, 4);
            Show(pair[i], singing, i);
            yield return Hear(url);
            Show(pair[i], waiting.Count == 0 ? glad : silent, i);
        }
    }

    static object Hear(string url)
    {
        bool isOver = false;
        AudioManager.Instance.PlayMp3(LessonUtil.URLtoLessonPath(url, false), null, () => isOver = true);
        return Wait.Until(() => isOver);
    }

    string GetAudioClipByNumber(int number) =>
        material.At("putBirdGameNumberAudioUrls").Items().LastOrDefault(entry => entry.Int("number") == number).Text("url");

    // Carrying

    public void OnPointerDown(PointerEvent e)
    {
        if (!IsOpen || isDragged) return;
        int index = Array.FindIndex(pair, one => e.Under.Transform.IsChildOf(one.Transform));
        if (index < 0) return;
        touched = e.Under.Transform;
        HideFingerTip();
        string url = GetAudioClipByNumber(Degree(birds[first + index]));
        if (url != "") AudioManager.Instance.PlayMp3(LessonUtil.URLtoLessonPath(url, false));
    }

    public void OnBeginDrag(PointerEvent e)
    {
        if (isPlayHornAudio) PanelManager.ShowToast(1, "听完题干再拖拽哦", game.Object);
        isDragged = IsOpen && touched != null && waiting.Contains(touched);
        if (!isDragged) return;
        Tween.Complete(touched);
        originalPos = touched.LocalPosition;
        touched.Parent.SetLast();
    }

    public void OnDrag(PointerEvent e)
    {
        if (!isDragged) return;
        Carried.Follow((UiRect)touched, e);
        ShowResultTip(moveingColoc, false);
    }

    public void OnEndDrag(PointerEvent e)
    {
        if (!isDragged) return;
        if (MathF.Abs(Height(1) - touched.LocalPosition.y) < standardValue) Settle(); else Refuse();
    }

    void Refuse()
    {
        errorNum++;
        ShowResultTip(errorColor, true);
        Get<AudioSource>().PlayOnce(wrongSound);
        companion.Wonder();
        Show(pair[1], sad, 1);
        GoBack();
        if (errorNum < HelpAfter || Tween.Running(tipAnswer)) return;
        tipAnswer.Color = hintColor.WithAlpha(0);
        Tween.Fade(tipAnswer, 0.8f, 0.5f).Loops(-1, LoopKind.ThereAndBack);
    }

    void GoBack()
    {
        isDragged = false;
        Transform piece = touched;
        Tween.MoveLocal(piece, originalPos, 0.5f).SetEase(Ease.OutCirc).OnEnd(() =>
        {
            if (waiting.Contains(piece)) Show(pair[1], silent, 1);
        });
    }

    void Settle()
    {
        isDragged = false;
        ShowResultTip(correctColor, true);
        waiting.Remove(touched);
        bool isSign = touched.Name != "imageNode";
        Tween.MoveLocal(touched, new Vector3(isSign ? SignBeside : 0, Height(1), 0), 0.15f).SetEase(Ease.OutBack);
        Get<AudioSource>().PlayOnce(rightSound);
        if (waiting.Count > 0) return;
        Show(pair[1], glad, 1);
        companion.Cheer();
        Tween.Kill(tipAnswer);
        tipAnswer.Color = hintColor.WithAlpha(0);
        StartRoutine(Solved());
    }

    IEnumerator Solved()
    {
        int mistakes = errorNum;
        levelNum++;
        correctNum = levelNum;
        score += mistakes < 3 ? 30 : mistakes < 5 ? 20 : 10;
        levelText.Value = $"{levelNum}/{allBeatNum}";
        Tween.Value(() => shownScore, value => correctText.Value = (shownScore = (int)value).ToString(CultureInfo.InvariantCulture), score, 0.4f, correctText);
        pending = () =>
        {
            pending = null;
            game.PostToServer(mistakes, levelNum == allBeatNum ? null : NextQuestion);
        };
        yield return Wait.Seconds(0.6f);
        yield return PlayBeatAudioAndShake();
        pending();
    }

    void NextQuestion()
    {
        CreatePutBird();
        PlaySubject();
    }

    // Lights

    static bool IsLine(int step) => step % 2 == 0;
    static float LineX(int step) => step < 0 ? BirdSpace / 2 : 0;
    static Vector2 SizeAt(int step) => new(step < 0 ? ShortLine : 1130, IsLine(step) ? 16 : 2 * Step - 8);

    /// <summary>The line or space that the bird is on, for a moment or as long as it is there.</summary>
    void ShowResultTip(Color color, bool isBrief)
    {
        int step = (int)MathF.Round((touched.LocalPosition.y - BottomLine) / Step);
        Image light = IsLine(step) ? tipString : tipStringImg, other = IsLine(step) ? tipStringImg : tipString;
        Tween.Kill(other);
        other.Color = other.Color.WithAlpha(0);
        Tween.Kill(light);
        light.Color = color.WithAlpha(step is >= LedgerStep and <= TopStep ? color.a : 0);
        light.Rect.AnchoredPosition = new(LineX(step), BottomLine + step * Step);
        light.Rect.SizeDelta = SizeAt(step);
        if (isBrief) Tween.Fade(light, 0, 0.3f).SetDelay(0.5f);
    }

    void ShowPerchHand()
    {
        Tween.Kill(handsUp.Transform);
        handsUp.Active = levelNum == 0;
        handsUp.Rect.AnchoredPosition = new(BirdSpace / 2 + 60, Perch - 30);
        Tween.MoveAnchoredY(handsUp.Rect, Perch + 70, 2).SetEase(Ease.InOutBack).Loops(-1);
    }

    void HideFingerTip()
    {
        Tween.Kill(handsUp.Transform);
        handsUp.Active = false;
    }
}
