/*
 * Turns the overridden pointer methods of EventTrigger into delegates that other code can assign.
 * Get attaches the component when the object has none, so repeated calls share one set of
 * delegates.
 */
using StageEngine;

namespace CSAppScripts;

/// <summary>Forwards pointer events with the object they belong to.</summary>
public sealed class ButtonEventManager : EventTrigger
{
    public delegate void VoidDelegate(SceneObject go, string name);
    public delegate void ButtonEvent(SceneObject go);

    /// <summary>
    /// Plain fields: an assignment with = replaces the earlier handler, += adds one. Unset ones are
    /// skipped.
    /// </summary>
    public VoidDelegate onUp, onDown;
    public ButtonEvent onEnter, onExit, onBeginDrag, onDrag, onEndDrag;

    public static ButtonEventManager Get(SceneObject go) => go.GetOrAdd<ButtonEventManager>();
    public static ButtonEventManager Get(SceneObject go, int index) => Get(go);

    static string NameOf(SceneObject go) => go == null ? "" : go.Name;

    public override void OnPointerEnter(PointerEvent e) => onEnter?.Invoke(Object);
    public override void OnPointerExit(PointerEvent e) => onExit?.Invoke(Object);
    public override void OnBeginDrag(PointerEvent e) => onBeginDrag?.Invoke(Object);
    public override void OnDrag(PointerEvent e) => onDrag?.Invoke(Object);
    public override void OnEndDrag(PointerEvent e) => onEndDrag?.Invoke(Object);
    public override void OnPointerDown(PointerEvent e) => onDown?.Invoke(Object, NameOf(e.Under));
    /// <summary>
    /// The name comes from the object in e.Pressed, whereas OnPointerDown takes the one in e.Under.
    /// </summary>
    public override void OnPointerUp(PointerEvent e) => onUp?.Invoke(Object, NameOf(e.Pressed));
}
