using StageEngine;

namespace CSAppScripts;

/// <summary>Lifts the overlay of an upload above its screen and lets its plane bob.</summary>
public sealed class UploadingProgress : Component
{
    const float Swing = 5, SwingSeconds = 0.4f;

    const string HandingIn = "正在交给老师……";

    public SceneObject planeObj, backObj;
    bool isPlayAnim;
    float startPosY, endPosY;

    protected override void OnCreated() => UtilTools.ShowOnAlertCanvas(Object, 2);
    protected override void OnEnabled() => isPlayAnim = false;

    /// <summary>Covers the screen while a film is being stored. The arrow leads back to the film.</summary>
    public void ShowStoring(bool isShown) => Show(isShown, isCover: true);

    /// <summary>
    /// Stays in sight while the stored film is handed in as homework. The way out lies free: the service takes the film without the child.
    /// </summary>
    public void ShowHandingIn(bool isShown)
    {
        Object.GetInChildren<Text>(true).Value = HandingIn;
        Show(isShown, isCover: false);
    }

    void Show(bool isShown, bool isCover)
    {
        Get<Image>().Enabled = backObj.Active = isCover;
        Object.Active = isShown;
    }

    public void StopWaiting() => UploadChain.Stop();

    protected override void OnDestroyed() => isPlayAnim = false;

    protected override void OnFirstFrame()
    {
        if (planeObj == null) return;
        float y = planeObj.Rect.AnchoredPosition.y;
        (startPosY, endPosY, isPlayAnim) = (y + Swing, y - Swing, true);
        LoadingAnim();
    }

    public void LoadingAnim() => Fly(startPosY, () => Fly(endPosY, () =>
    {
        if (isPlayAnim) LoadingAnim();
    }));

    void Fly(float y, Action then) =>
        Tween.MoveAnchored(planeObj.Rect, planeObj.Rect.AnchoredPosition with { y = y }, SwingSeconds).OnEnd(then);
}
