using System.Collections;
using System.Globalization;

namespace CSGames;

/// <summary>ZAZE sits in the bathtub and blows bubbles. Each holds a note, which shows its name when the child sings it.</summary>
public sealed class ListenSingGameLayer : SingGame
{
    const float InTune = 10, Spacing = 190, Rise = 1.2f, FirstReminder = 10, NextReminder = 5, TipTime = 2, LeaveTime = 1;
    static readonly Color missed = Color.Parse("#FF6B6B");
    static readonly string[] names = ["do", "re", "mi", "fa", "sol", "la", "ti"];

    [TemplateField] Text scoreText, progress;
    [TemplateField] SceneObject restartTog;

    int rightCount, currentGroupRightCount, score;
    float iosVolume, idle;
    bool hasContinueToneData;
    CountIn countIn;

    protected override string ListenText => "听一听泡泡里的音！";

    protected override void _InitData(JsonNode node)
    {
        iosVolume = (float)ReadSong(node).Number("ios_volume");
        if (iosVolume <= 0) iosVolume = 100;
        (rightCount, currentGroupRightCount, score) = (0, 0, 0);
        scoreText.Value = "0";
        restartTog.Active = false;
        ShowProgress();
    }

    void ShowProgress() =>
        progress.Value = string.Create(
            CultureInfo.InvariantCulture,
            $"{first / currentShowBeatCount + 1}/{(notes.Length + currentShowBeatCount - 1) / currentShowBeatCount}");

    protected override void _BranchPlay() => (countIn ??= new CountIn(this, base._BranchPlay)).Start();

    protected override void _BranchPause()
    {
        countIn?.Stop();
        base._BranchPause();
    }

    static SceneObject NameOf(SceneObject figure) => figure.getChildByName("RollCallImg");
    static SceneObject CueOf(SceneObject figure) => figure.getChildByName("Cue");

    protected override void Place(SceneObject figure, Tone note, int at, int count)
    {
        ShowProgress();
        NameOf(figure).Active = CueOf(figure).Active = false;
        NameOf(figure).getChildByName("Text").Get<Text>().Value = names[Math.Clamp(note.numbered - 1, 0, names.Length - 1)];
        figure.Rect.AnchoredPosition = new Vector2(0, -130);
        figure.Transform.LocalScale = new Vector3(0.1f, 0.1f, 1);
        Tween.Scale(figure.Transform, 1, Rise).SetEase(Ease.OutQuad);
        Tween.MoveAnchored(figure.Rect, new Vector2((at - (count - 1) / 2f) * Spacing, 10 + Step(note.pitch) * 20), Rise).SetEase(Ease.OutQuad);
        Play("bubble");
    }

    protected override void ShowExample(SceneObject figure) => Pop(figure);

    static void Pop(SceneObject figure)
    {
        Tween.Complete(figure.Transform);
        Tween.Scale(figure.Transform, 1.25f, 1).From().SetEase(Ease.OutQuart);
    }

    protected override void Listen()
    {
        Say("轮到你啦，唱出来！", "xiaopengyoudaonile");
        restartTog.Active = true;
        idle = 0;
        Cue();
    }

    void Cue()
    {
        for (int i = 0; i < figures.Count; i++) CueOf(figures[i]).Active = isDoTunering && first + i == current;
    }

    public void OnRestart()
    {
        if (Wanted == null) return;
        restartTog.Active = false;
        (current, currentGroupRightCount, isDoTunering) = (first, 0, false);
        rightCount -= figures.Count(figure => NameOf(figure).Active && NameOf(figure).Get<Image>().Color != missed);
        foreach (SceneObject figure in figures) NameOf(figure).Active = false;
        Cue();
        StartRoutine(PlayExamples(first, GroupEnd));
    }

    protected override void OnFrame()
    {
        base.OnFrame();
        if (ear.Level < -iosVolume) hasContinueToneData = false;
        if (Wanted == null) return;
        idle += Time.Delta;
        if (idle < FirstReminder) return;
        idle = FirstReminder - NextReminder;
        Say("小朋友，还在吗？唱给我听吧！", "xiaopangyouhaizaima");
    }

    // Singing

    protected override void Sung(float fre, bool isHeld)
    {
        if (ear.Level <= -iosVolume) return;
        idle = 0;
        if (IsRight(fre, InTune))
        {
            rightCount++;
            currentGroupRightCount++;
            Reveal(ColorOf(notes[current]));
        }
        // A voice may still be on its way to the note, or hold the one before.
        else if (!hasContinueToneData && isHeld) Reveal(missed);
    }

    void Reveal(Color color)
    {
        hasContinueToneData = true;
        NameOf(Figure).Active = true;
        NameOf(Figure).Get<Image>().Color = color;
        Pop(Figure);
        if (++current == GroupEnd) StartRoutine(EndGroup());
        Cue();
    }

    IEnumerator EndGroup()
    {
        isDoTunering = restartTog.Active = false;
        SetIsHidePauseButton(true);
        bool isPerfect = currentGroupRightCount == figures.Count;
        currentGroupRightCount = 0;
        score += isPerfect ? 10 : 5;
        scoreText.Value = score.ToString(CultureInfo.InvariantCulture);
        Say(isPerfect ? "全都唱对了，真棒！" : "不错哦，继续加油！", isPerfect ? "perfect" : "keepTrying");
        if (isPerfect) companion.Cheer();
        else companion.Wonder();
        yield return Rest(TipTime);
        foreach (SceneObject figure in figures) Tween.MoveAnchoredY(figure.Rect, 560, LeaveTime).SetEase(Ease.InQuad);
        yield return Rest(LeaveTime);
        if (GoToNextGroup())
        {
            SetIsHidePauseButton(false);
            yield break;
        }
        ear.Stop();
        EndWithStars(rightCount >= notes.Length ? 3 : 2, "");
    }
}
