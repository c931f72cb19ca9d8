/*
 * Puts two actions over a running lesson: opening the class evaluation panel, and opening a web
 * page whose address the owner passes in. Both click handlers go through Interrupt first, so the
 * lesson is paused, if a player was set, before anything covers it.
 */
namespace CSGames;

/// <summary>
/// What an institution's teacher has over a lesson: the evaluation of the class, and the guide page of the current moment.
/// </summary>
public sealed class ORGCourseContent : Component
{
    [TemplateField] SceneObject evaluateObj, exampleObj;
    [TemplateField] UniWebPanel uniWebPanel;
    string currentOutLineUrl;

    [NotCopied] public LessonPlayer bitPlayer { get; set; }

    public static ORGCourseContent Create(SceneObject parent) =>
        Copy(MainAssetsManager.Load<SceneObject>("Prefabs/BITPlayer/ORGCourseContent"), parent.Transform).Get<ORGCourseContent>();

    protected override void OnCreated() => uniWebPanel.Init();

    public void SetOutlineUrl(string url)
    {
        currentOutLineUrl = url;
        // A null or empty address hides the example object, so after this call it shows just while
        // OnExampleClick has a page to open.
        exampleObj.Active = !string.IsNullOrEmpty(url);
    }

    public void SetEvaluateBtnEnable(bool isEnabled) => evaluateObj.Active = isEnabled;

    public void OnEvaluateClick()
    {
        Interrupt();
        PanelManager.ShowPanel("ORGEvaluatePanel", Transform.Parent);
    }

    public void OnExampleClick()
    {
        CLog.i(nameof(ORGCourseContent), "Open example panel");
        Interrupt();
        uniWebPanel.OpenUrl(currentOutLineUrl);
    }

    void Interrupt()
    {
        if (bitPlayer != null) bitPlayer.OnMediaPause();
        AudioManager.Instance.PlayOpenSound();
    }
}
