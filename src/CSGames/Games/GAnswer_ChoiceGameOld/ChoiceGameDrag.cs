using System.Collections;

namespace CSGames;

/// <summary>An option: heard by a tap, answered by carrying it to the response area.</summary>
public sealed class ChoiceGameDrag : Component, IPointerClick, IBeginDrag, IDrag, IEndDrag
{
    /// <summary>Of the right option and its slot.</summary>
    public const string RightName = "Answer";

    [TemplateField] Image card, picture;
    [TemplateField] Text words, letter;
    [TemplateField] SceneObject soundMark;
    [TemplateField] Sprite resting, carried, revealed;

    /// <summary>So far does the letter reach into the place of the words.</summary>
    const float LetterInWords = 26;

    public string audiourl = "";
    Transform originTrans;
    bool isCarried;

    static ChoiceGameCtrl Game => ChoiceGameCtrl.instance;
    static bool MayMove => Game.isDrag && !Game.isPause;

    public void ShowLetter(string name)
    {
        letter.Value = name;
        letter.Transform.Parent.Object.setVisible(true);
        // Long words stay below it, and short ones in the middle.
        words.Rect.SizeDelta -= new Vector2(0, 2 * LetterInWords);
    }

    void FadeLetter(float alpha)
    {
        Tween.Fade(letter, alpha, 0.1f);
        Tween.Fade(letter.Transform.Parent.Get<Image>(), alpha, 0.1f);
    }

    public void Fill(string content)
    {
        originTrans = Transform.Parent;
        ChoiceGameState.Show(content, words, picture, soundMark);
        if (MediaText.KindOf(content) == MediaKind.Sound) audiourl = ChoiceGameCtrl.URLtoLessonPath(content, false);
    }

    public void OnPointerClick(PointerEvent e)
    {
        if (audiourl != "") AudioManager.Instance.PlayMp3(audiourl);
        // It wants to be carried.
        if (MayMove && !Tween.Running(Transform)) Tween.MoveLocal(Transform, new Vector3(0, 60, 0), 0.25f).By().Loops(2, LoopKind.ThereAndBack);
    }

    // Carrying

    public void OnBeginDrag(PointerEvent e)
    {
        if (!MayMove) return;
        isCarried = true;
        card.Sprite = carried;
        card.CatchesPointer = false;
        Game.ResponseArea.Open(true);
        Tween.Kill(Transform);
        Transform.SetParent(Game.BGImg.Transform, true);
        Transform.SetLast();
        Tween.Scale(Transform, 1.2f, 0.2f).Loops(2, LoopKind.ThereAndBack);
    }

    public void OnDrag(PointerEvent e)
    {
        if (!isCarried || !MayMove) return;
        if (UiSpace.ScreenToWorld(Rect, e.Position, e.PressCamera, out Vector3 world)) Transform.Position = world;
        Game.ResponseArea.Grow(Game.ResponseArea.IsUnder(e));
    }

    public void OnEndDrag(PointerEvent e)
    {
        if (!isCarried) return;
        isCarried = false;
        Game.ResponseArea.Open(false);
        card.CatchesPointer = true;
        Tween.Kill(Transform);
        Tween.Scale(Transform, 1, 0.3f);
        // In a pause it stays where it was let go, until it is carried again.
        if (!MayMove) return;
        if (Game.ResponseArea.IsUnder(e)) Judge(); else GoHome(0.2f);
    }

    public void GoHome(float seconds)
    {
        card.Sprite = resting;
        card.Color = Color.white;
        FadeLetter(1);
        Transform.SetParent(originTrans, true);
        Tween.MoveLocal(Transform, Vector3.zero, seconds);
    }

    /// <summary>Shows that this would have been right.</summary>
    public void Reveal(bool isOn) => card.Sprite = isOn ? revealed : resting;

    // Judging

    void Judge()
    {
        ChoiceGameState question = Game.Open;
        bool isRight = question.IsRight(originTrans.Object);
        Game.isDrag = false;
        question.Verdict.Show(isRight);
        // A prompt goes on through a mistake, unless the chances are announced.
        if (isRight || Game.Choice.Count <= 2) AudioManager.Instance.StopMp3();
        Game.ResponseArea.Take(this, isRight);
        Tween.Fade(card, 0, 0.1f);
        FadeLetter(0);
        Game.ShowVerdict(isRight);
        Game.audio.Clip = isRight ? Game.rightClip : Game.wrongClip;
        Game.audio.Play();
        if (isRight)
        {
            question.state = 1;
            Game.RightCount++;
        }
        else
        {
            RevealRight(question);
            if (Game.Choice.Count <= 2) Game.StartRoutine(AudioPlay(Game.audio.Clip.Length));
        }
        Game.After(Game.audio.Clip.Length, isRight ? Game.ReportRight : question.Verdict.NextCustom);
    }

    static void RevealRight(ChoiceGameState question)
    {
        foreach (SceneObject slot in question.Slots.Where(question.IsRight))
        {
            Tween.ShakeScale(slot.Transform, 0.5f, new Vector3(0.2f, 0.2f, 0.2f));
            if (slot.getChildrenCount() > 0) slot.getChildren()[0].Get<ChoiceGameDrag>().Reveal(true);
            else Game.logError("childCount = 0");
        }
    }

    /// <summary>Short games say how many chances are left: two, one, and then nothing more.</summary>
    static IEnumerator AudioPlay(float wrongSound)
    {
        ChoiceGameCtrl game = Game;
        game.audioTag = (game.audioTag + 1) % 3;
        (AudioClip clip, string text) = game.audioTag switch
        {
            1 => (game.twochanceClip, "还有两次机会"),
            2 => (game.onechanceClip, "还有一次机会"),
            _ => (null, ""),
        };
        yield return Wait.Seconds(wrongSound);
        // The next attempt begins now and stops the wrong sound first.
        yield return Wait.NextFrame;
        if (clip == null) yield break;
        AudioManager.Instance.StopMp3();
        game.audio.Clip = clip;
        game.audio.Play();
        game.Say(text);
        yield return Wait.Until(() => !game.audio.IsPlaying);
        if (game.isDrag && !game.isPause && !AudioManager.Instance.isPlaying) game.Open?.Voice.ReadPrompt();
    }
}
