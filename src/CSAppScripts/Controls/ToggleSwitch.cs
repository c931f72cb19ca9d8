/*
 * Flips a stored state on each accepted click, redraws the background and then tells both
 * callbacks the new value.
 */
using StageEngine;

namespace CSAppScripts;

/// <summary>An on/off switch whose background changes its picture.</summary>
public sealed class ToggleSwitch : Component
{
    public Sprite turnOnSprite, turnOffSprite;
    public bool isTrunOn = true;
    SceneObject backgroudObj;
    DelegateModel.BoolCallback switchCallback;
    Action<bool> clickSwitchBack;
    ClickGuard clicks;

    protected override void OnCreated()
    {
        backgroudObj = Object.getChildByName("background");
        EventTriggerListener.Get(Object).onClick = (_, _) =>
        {
            // Leaves before the flip, so a click that the guard counts as second changes and
            // reports nothing.
            if (clicks.IsSecondClick()) return;
            setTurnOn(!isTrunOn);
            switchCallback?.Invoke(isTrunOn);
            clickSwitchBack?.Invoke(isTrunOn);
        };
    }

    /// <summary>
    /// Replaces both callbacks; leaving out switchBack clears the earlier one.
    /// </summary>
    public void setCallBack(DelegateModel.BoolCallback callback, Action<bool> switchBack = null)
    {
        switchCallback = callback;
        clickSwitchBack = switchBack;
    }

    public bool isToggleOn() => isTrunOn;

    /// <summary>
    /// Calls no callback, so code can set the state without an echo.
    /// </summary>
    public void setTurnOn(bool bTurnOn)
    {
        isTrunOn = bTurnOn;
        if (backgroudObj != null) backgroudObj.setSprite(isTrunOn ? turnOnSprite : turnOffSprite);
    }
}
