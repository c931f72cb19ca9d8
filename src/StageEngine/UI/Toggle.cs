/*
 * Switches that show their state through a mark, alone or in a group where switching one on
 * switches the rest off. A click, IsOn and SetSilently all end in Toggle.Set, which stores the
 * state, sets the mark's alpha, lets the group turn off the others and raises Changed last. The
 * Group setter keeps the members list in step.
 */
namespace StageEngine;

/// <summary>At most one of its toggles is on.</summary>
public sealed class ToggleGroup : Component
{
    internal readonly List<Toggle> members = [];
    /// <summary>A tap on the one that is on may switch it off.</summary>
    public bool AllowOff { get; set; }

    internal void TurnOffOthers(Toggle on)
    {
        // Goes through a copy, since a Changed listener may move a toggle into or out of the group
        // meanwhile.
        foreach (Toggle other in members.ToArray()) if (!ReferenceEquals(other, on)) other.IsOn = false;
    }
}

public sealed class Toggle : Selectable, IPointerClick
{
    ToggleGroup group;
    Graphic mark;
    bool isOn;

    public ToggleGroup Group
    {
        get => group;
        set
        {
            group?.members.Remove(this);
            group = value;
            if (group == null) return;
            group.members.Add(this);
            if (isOn) group.TurnOffOthers(this);
        }
    }

    /// <summary>Shown while it is on.</summary>
    public Graphic Mark { get => mark; set { mark = value; ShowMark(); } }
    public bool IsOn { get => isOn; set => Set(value, true); }
    public UiEvent<bool> Changed { get; } = new();

    public void SetSilently(bool on) => Set(on, false);

    void Set(bool on, bool tell)
    {
        if (isOn == on) return;
        // Stored before anyone is told, so a listener that sets the same state again returns at
        // once.
        isOn = on;
        ShowMark();
        if (on && group != null) group.TurnOffOthers(this);
        if (tell) Changed.Raise(on);
    }

    void ShowMark() { if (mark != null) mark.StateTint = mark.StateTint.WithAlpha(isOn ? 1 : 0); }

    public void OnPointerClick(PointerEvent e)
    {
        if (!CanBeUsed || isOn && group != null && !group.AllowOff || IsSecondClick()) return;
        IsOn = !isOn;
    }

    protected override void OnEnabled()
    {
        base.OnEnabled();
        ShowMark();
    }

    protected override void OnDestroyed() => group?.members.Remove(this);
}
