/*
 * Measures a press frame by frame and raises OnLongPress while the pointer is still down, as soon
 * as the hold exceeds _pressHoldTime.
 */
using StageEngine;

namespace CSAppScripts;

/// <summary>Either a long press or a click, never both.</summary>
public class LongPressClickHandle : Component, IPointerDown, IPointerUp, IPointerExit, IPointerClick
{
    [TemplateField] float _pressHoldTime = 1;
    public UiEvent OnLongPress { get; } = new();
    public UiEvent OnClick { get; } = new();

    bool _isPointerDown, _longPressFlag;
    double _timePressStart;

    public void OnPointerDown(PointerEvent e)
    {
        _timePressStart = Time.Now;
        _isPointerDown = true;
        _longPressFlag = false;
    }

    public void OnPointerUp(PointerEvent e) => _isPointerDown = false;
    /// <summary>
    /// Leaving ends the hold for good; coming back needs a new press.
    /// </summary>
    public void OnPointerExit(PointerEvent e) => _isPointerDown = false;

    public void OnPointerClick(PointerEvent e)
    {
        // The flag outlives the release, so the click that ends a long press is dropped.
        if (!_longPressFlag) OnClick.Raise();
    }

    protected override void OnFrame()
    {
        if (!_isPointerDown || _longPressFlag || Time.Now - _timePressStart <= _pressHoldTime) return;
        _longPressFlag = true;
        OnLongPress.Raise();
    }
}
