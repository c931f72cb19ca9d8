/*
 * Shows the choices with one item ticked, reports a tap at once and closes a little later. show
 * stores the starting index, and Choose passes it on together with the new one. The delayed
 * closing is tied to this component, so that show and OnDisabled can cancel it.
 */
using StageEngine;
using StgUtils;

namespace CSAppScripts;

/// <summary>Who is listened to: 0 the teacher, 1 the student, 2 nobody.</summary>
public sealed class RecognizeSettingDialog : Component
{
    const int Nobody = 2;
    const float ClosingSeconds = 1.111f;

    [TemplateField] SceneObject[] items;
    [TemplateField] SceneObject closeObj;
    [TemplateField] Sprite spChecked, spCheck_w;
    ResourceType resourceType;
    int orginIndex = -1;
    CallbackDelegate.RecognizeCallback recognizeCallback;
    CallbackDelegate.CloseCallback closeCallback;

    public void setCloseCallback(CallbackDelegate.CloseCallback callback) => closeCallback = callback;
    public void setRecognizeCallback(CallbackDelegate.RecognizeCallback callback) => recognizeCallback = callback;

    protected override void OnCreated()
    {
        foreach ((int index, SceneObject item) in items.Index()) ClickListener.Get(item).onClick = _ => Choose(index);
        ClickListener.Get(closeObj).onClick = _ =>
        {
            Object.Active = false;
            closeCallback?.Invoke();
        };
    }

    protected override void OnDisabled() => Tween.Kill(this);

    public void show(ResourceType resType, int currentIndex)
    {
        // The dialog may still be open with a closing under way, which would otherwise shut it
        // soon after it is shown again.
        Tween.Kill(this);
        (resourceType, orginIndex, Object.Active) = (resType, currentIndex, true);
        // An index other than 0 or 1 ticks item 2, yet orginIndex keeps the number as given: -1 is
        // reported as -1.
        MarkItem(currentIndex is 0 or 1 ? currentIndex : Nobody);
    }

    void MarkItem(int chosen)
    {
        foreach ((int index, SceneObject item) in items.Index())
            item.getChildByName("CheckImg").Get<Image>().Sprite = index == chosen ? spChecked : spCheck_w;
    }

    void Choose(int index)
    {
        MarkItem(index);
        Tween.Delay(ClosingSeconds, () => Object.Active = false, this);
        recognizeCallback?.Invoke(resourceType, index, orginIndex);
    }
}
