/*
 * Two helpers for scene components: a base that gives each derived type one shared instance, and a
 * listener that passes pointer events on to delegates. The handlers receive only the object, not
 * the event's details.
 */
using StageEngine;

namespace WaterfallFlow;

/// <summary>One component of its kind for its scene, found or made when it is asked for.</summary>
public abstract class Singleton<T> : Component where T : Singleton<T>
{
    /// <summary>
    /// A static field of a generic class exists once per T, so derived types don't share it.
    /// </summary>
    static T _instance;

    public static T Instance
    {
        get
        {
            if (_instance != null) return _instance;
            _instance = SceneObject.FindComponent<T>();
            return _instance != null ? _instance : _instance = new SceneObject(typeof(T).Name).Add<T>();
        }
    }
}

/// <summary>Forwards the pointer events of its object to whoever wants them.</summary>
public sealed class EventTriggerListener : Component, IPointerClick, IPointerDown,
    IPointerEnter, IPointerExit, IPointerUp, ISelect, IUpdateSelected
{
    public delegate void VoidDelegate(SceneObject go);

    /// <summary>
    /// Public fields: assigning with = drops handlers set by others, while += keeps them.
    /// </summary>
    public VoidDelegate onClick, onDown, onEnter, onExit, onUp, onSelect, onUpdateSelect;

    /// <summary>
    /// Repeated calls for one object get the same listener, and so the same handlers.
    /// </summary>
    public static EventTriggerListener Get(SceneObject go) => go.GetOrAdd<EventTriggerListener>();

    public void OnPointerClick(PointerEvent e) => onClick?.Invoke(Object);
    public void OnPointerDown(PointerEvent e) => onDown?.Invoke(Object);
    public void OnPointerEnter(PointerEvent e) => onEnter?.Invoke(Object);
    public void OnPointerExit(PointerEvent e) => onExit?.Invoke(Object);
    public void OnPointerUp(PointerEvent e) => onUp?.Invoke(Object);
    public void OnSelect(PointerEvent e) => onSelect?.Invoke(Object);
    public void OnUpdateSelected(PointerEvent e) => onUpdateSelect?.Invoke(Object);
}
