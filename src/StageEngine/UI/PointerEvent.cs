namespace StageEngine;

/// <summary>What pointer handlers are given. Positions are pixels from the lower left.</summary>
public sealed class PointerEvent
{
    public int Id { get; set; }
    public Vector2 Position { get; set; }
    public Vector2 PressPosition { get; set; }
    public Vector2 Delta { get; set; }
    public int Button { get; set; }
    public Camera PressCamera { get; set; }
    /// <summary>The hit graphic's own object, now.</summary>
    public SceneObject Under { get; set; }
    public SceneObject Pressed { get; set; }
    public SceneObject Dragged { get; set; }
    public SceneObject Selected { get; set; }
    public bool Used { get; set; }
    /// <summary>It came down on what was gliding, and only holds it.</summary>
    public bool HasStopped { get; internal set; }
    /// <summary>It pushes a list, plays or paints: the next touch is another one, however soon it comes.</summary>
    public bool CarriesNothing { get; set; }
    public void Reset() => Used = false;

    // What the dispatcher remembers between frames.
    internal SceneObject clickTarget, surface, pressedOn;
    internal double pressTime;
    internal int pressFrame;
    internal bool isDragging, canClick, isIgnored, waitsForThreshold = true;
    /// <summary>Everything the finger is inside of, innermost first.</summary>
    internal readonly List<SceneObject> entered = [];
}

public interface IPointerDown { void OnPointerDown(PointerEvent e); }
public interface IPointerUp { void OnPointerUp(PointerEvent e); }
public interface IPointerClick { void OnPointerClick(PointerEvent e); }
public interface IPointerEnter { void OnPointerEnter(PointerEvent e); }
public interface IPointerExit { void OnPointerExit(PointerEvent e); }
public interface IBeginDrag { void OnBeginDrag(PointerEvent e); }
public interface IDrag { void OnDrag(PointerEvent e); }
public interface IEndDrag { void OnEndDrag(PointerEvent e); }
/// <summary>For what scrolls by itself. The event is that of a short drag.</summary>
public interface IWheel { void OnWheel(PointerEvent e); }
public interface ISelect { void OnSelect(PointerEvent e); }
public interface IUpdateSelected { void OnUpdateSelected(PointerEvent e); }

/// <summary>The selection went elsewhere.</summary>
internal interface IDeselected { void OnDeselected(); }
/// <summary>Told at the press what would take a drag: a gliding list stops, a slider moves without a threshold.</summary>
internal interface IDragAhead { void OnDragAhead(PointerEvent e); }
