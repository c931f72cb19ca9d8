/*
 * Shows the percentage reached and sends a click on its button to the TryAgain of the game above
 * it in the scene.
 */
namespace DanceLineGame;

/// <summary>Tells after a fall how far the line came.</summary>
public sealed class DanceUIResultPanel : VDComponent
{
    Text histroyMaxText;
    SceneObject goOnBtn;

    public override void Init()
    {
        histroyMaxText = transRoot.Find("CorrectText").Get<Text>();
        goOnBtn = transRoot.Find("ResultButton").Object;
        ClickListener.Get(goOnBtn).onClick = OnContinueClick;
    }

    public void ShowData(int currentScore)
    {
        histroyMaxText.Value = currentScore + "%";
        root.Active = true;
        // Set back at every show, so that the bounce to full size can repeat.
        transRoot.LocalScale = Vector3.one * 0.3f;
        Tween.Scale(transRoot, 1, 0.3f).SetEase(Ease.OutBounce);
    }

    public void Hide() => root.Active = false;
    public void OnShareClick() => Hide();
    public void OnRestartClick() => Hide();

    /// <summary>
    /// Needs a DanceLineGameMain among the parents of root; it does not hide the panel itself.
    /// </summary>
    public void OnContinueClick(SceneObject obj) => root.GetInParents<DanceLineGameMain>().TryAgain();
}
