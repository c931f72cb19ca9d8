namespace StageEngine;

/// <summary>Base of what a finger works: shows that it is pressed or switched off.</summary>
public abstract class Selectable : Component, IPointerDown, IPointerUp, ISelect
{
    static readonly Color PressedTint = new(0.82f, 0.82f, 0.86f), OffTint = new(0.8f, 0.8f, 0.8f, 0.5f);
    bool interactable = true, isPressed;
    Graphic targetGraphic;
    ClickGuard clicks;

    public bool Interactable
    {
        get => interactable;
        set
        {
            if (interactable == value) return;
            interactable = value;
            ShowState();
        }
    }

    /// <summary>What changes its look with the state; the object's own graphic unless set.</summary>
    public Graphic TargetGraphic
    {
        get => targetGraphic;
        set
        {
            if (targetGraphic != null) targetGraphic.StateTint = Color.white;
            targetGraphic = value;
            ShowState();
        }
    }

    /// <summary>Switched on itself and by all groups above.</summary>
    internal bool CanBeUsed => interactable && IsRunning && CanvasGroup.AllowsUse(Transform);

    protected override void OnEnabled()
    {
        if (targetGraphic == null) targetGraphic = Get<Graphic>();
        ShowState();
    }

    protected override void OnDisabled()
    {
        isPressed = false;
        ShowState();
    }

    void ShowState()
    {
        if (targetGraphic != null) targetGraphic.StateTint = !interactable ? OffTint : isPressed ? PressedTint : Color.white;
    }

    public virtual void OnPointerDown(PointerEvent e)
    {
        isPressed = CanBeUsed;
        ShowState();
    }

    public virtual void OnPointerUp(PointerEvent e)
    {
        isPressed = false;
        ShowState();
    }

    public virtual void OnSelect(PointerEvent e) { }

    /// <summary>What switches to and fro asks this at each click, and leaves a second one alone.</summary>
    protected bool IsSecondClick() => clicks.IsSecondClick();
}

public class Button : Selectable, IPointerClick
{
    public UiEvent Clicked { get; } = new();
    public virtual void OnPointerClick(PointerEvent e) { if (CanBeUsed) Clicked.Raise(); }
}
