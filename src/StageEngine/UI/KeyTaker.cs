namespace StageEngine;

/// <summary>Has the keyboard while it is selected, as a text field has: for what shows written text by itself.</summary>
public sealed class KeyTaker : Component, ISelect, IUpdateSelected, IDeselected
{
    bool isComposing;

    public Action<string> Typed;
    /// <summary>A key by its name, also one that has typed something.</summary>
    public Action<string> Pressed;

    /// <param name="at">Where the learner writes, in device pixels.</param>
    public void Take(Vector2 at)
    {
        Keys.TextArea = new Rect(at.x, at.y, 1, 1);
        if (PointerDispatcher.Current is { } dispatcher) dispatcher.Selected = Object;
    }

    void ISelect.OnSelect(PointerEvent e) => (Keys.Focus, isComposing) = (this, false);
    void IDeselected.OnDeselected() { if (ReferenceEquals(Keys.Focus, this)) Keys.Focus = null; }

    protected override void OnDisabled()
    {
        if (PointerDispatcher.Current is { } dispatcher && dispatcher.Selected == Object) dispatcher.Selected = null;
        if (ReferenceEquals(Keys.Focus, this)) Keys.Focus = null;
    }

    void IUpdateSelected.OnUpdateSelected(PointerEvent e)
    {
        foreach (Keys.Stroke stroke in Keys.Strokes)
        {
            if (!ReferenceEquals(Keys.Focus, this)) return;
            if (stroke.Draft != null) isComposing = stroke.Draft.Length > 0;
            else if (stroke.Text != null)
            {
                isComposing = false;
                Typed?.Invoke(stroke.Text);
            }
            else if (Keys.ControlHeld)
            {
                if (stroke.Key == "V" && Platform.Clipboard is { Length: > 0 } copied) Typed?.Invoke(copied);
            }
            else if (!isComposing) Pressed?.Invoke(stroke.Key);
        }
    }
}
