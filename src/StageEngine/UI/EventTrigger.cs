/*
 * Passes pointer, drag and selection events on to handlers held in two lists: Bindings from
 * templates and Entries with plain delegates. Each event method only names its kind and calls Run,
 * which picks the handlers of that kind in list order. A subclass that overrides one of them
 * without calling the base silences both lists for that kind.
 */
namespace StageEngine;

/// <summary>Handles every kind, so nothing above it hears what it catches.</summary>
public class EventTrigger
    : Component, IPointerDown, IPointerUp, IPointerClick, IPointerEnter, IPointerExit, IBeginDrag, IDrag, IEndDrag, ISelect,
        IUpdateSelected
{
    public enum Kind { Down, Up, Click, Enter, Exit, BeginDrag, Drag, EndDrag, Select, UpdateSelected }
    [NotCopied] public List<(Kind Kind, Action<PointerEvent> Call)> Entries { get; } = [];
    /// <summary>Handlers named in a template.</summary>
    public List<(Kind Kind, TemplateBinding Call)> Bindings { get; } = [];

    public virtual void OnPointerDown(PointerEvent e) => Run(Kind.Down, e);
    public virtual void OnPointerUp(PointerEvent e) => Run(Kind.Up, e);
    public virtual void OnPointerClick(PointerEvent e) => Run(Kind.Click, e);
    public virtual void OnPointerEnter(PointerEvent e) => Run(Kind.Enter, e);
    public virtual void OnPointerExit(PointerEvent e) => Run(Kind.Exit, e);
    public virtual void OnBeginDrag(PointerEvent e) => Run(Kind.BeginDrag, e);
    public virtual void OnDrag(PointerEvent e) => Run(Kind.Drag, e);
    public virtual void OnEndDrag(PointerEvent e) => Run(Kind.EndDrag, e);
    public virtual void OnSelect(PointerEvent e) => Run(Kind.Select, e);
    public virtual void OnUpdateSelected(PointerEvent e) => Run(Kind.UpdateSelected, e);

    void Run(Kind kind, PointerEvent e)
    {
        // Bindings run before Entries. This loop enumerates the list itself, so a handler must not
        // add or remove Bindings while it runs.
        foreach ((Kind bound, TemplateBinding call) in Bindings) if (bound == kind) call.Invoke(e);
        // Entries may empty and refill the list.
        for (int i = 0; i < Entries.Count; i++) if (Entries[i].Kind == kind) Entries[i].Call?.Invoke(e);
    }
}
