/*
 * Shows the texts its owner sets, in children that Init looks up once by path. The countdown
 * closes by itself only after 1, with a fade of one second.
 */
namespace DanceLineGame;

/// <summary>Title, progress and countdown. Going back is left to the host's own button.</summary>
public sealed class DanceUIHome : VDComponent
{
    Text titleText, totalScoreText, countDownText;
    CanvasGroup countDown;

    public override void Init()
    {
        titleText = transRoot.Find("TitleTxt").Get<Text>();
        totalScoreText = transRoot.Find("TotalScoreTxt").Get<Text>();
        countDownText = transRoot.Find("countdown/Text").Get<Text>();
        countDown = countDownText.Transform.Parent.Get<CanvasGroup>();
    }

    public void SetTitle(string title) => titleText.Value = "当前曲目:" + title;
    public void SetScore(string text) => totalScoreText.Value = text;
    public void SetScore(int score) => SetScore($"{score}");

    public void SetCountDown(int time)
    {
        countDown.Object.Active = true;
        countDownText.Value = $"{time}";
        // A fade left over from an earlier 1 would go on dimming the group and at its end hide the
        // new number.
        Tween.Kill(countDown);
        countDown.Alpha = 1;
        if (time == 1) Tween.Fade(countDown, 0, 1).OnEnd(HideCountDown);
    }

    public void HideCountDown() => countDown.Object.Active = false;
}
