using StageEngine;

namespace CSAppScripts;

/// <summary>Lifts the overlay of an upload above its screen and lets its plane bob.</summary>
public sealed class UploadingProgress : Component
{
    const float Swing = 5, SwingSeconds = 0.4f;

    public SceneObject planeObj;
    bool isPlayAnim;
    float startPosY, endPosY;

    protected override void OnCreated() => UtilTools.ShowOnAlertCanvas(Object, 2);
    protected override void OnEnabled() => isPlayAnim = false;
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
