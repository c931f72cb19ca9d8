using System.Collections;

namespace CSGames;

/// <summary>
/// Pointer events of one object as callbacks, each a single field.
/// Only one finger counts: with two on the screen nothing is heard but the end of a press or a drag.
/// </summary>
public sealed class UIEventListener : EventTrigger
{
    public delegate void VoidDelegate(SceneObject go);
    public delegate void IntDelegate(SceneObject go, int index);
    public delegate void StringDelegate(SceneObject go, string name);
    public delegate string String_Delegate();

    [NotCopied] public VoidDelegate onClick;
    [NotCopied] public IntDelegate onIntClick;
    [NotCopied] public StringDelegate onStringClick;
    [NotCopied] public VoidDelegate onDown, onEnter, onExit, onUp, onSelect, onUpdateSelect, onBeginDrag, onDrag, onEndDrag;
    [NotCopied] public String_Delegate onClickSound;
    public int m_index;
    public bool m_isMultiFinger;
    public string m_name;
    public bool m_isEnableClick = true;
    public static string clickSound;
    public static int soundVolume = 1;
    public int _singleFingerCount = 1;
    bool isDragTold;
    /// <summary>The finger whose press was told.</summary>
    int? pressedBy;

    public static UIEventListener Get(SceneObject go, bool isMultiFinger = false)
    {
        UIEventListener listener = go.GetOrAdd<UIEventListener>();
        listener.m_isMultiFinger = isMultiFinger;
        return listener;
    }

    public static UIEventListener Get(SceneObject go, int index)
    {
        UIEventListener listener = go.GetOrAdd<UIEventListener>();
        listener.m_index = index;
        return listener;
    }

    public static UIEventListener Get(SceneObject go, string name)
    {
        UIEventListener listener = go.GetOrAdd<UIEventListener>();
        listener.m_name = name;
        return listener;
    }

    /// <summary>As if the object had been clicked, whatever the fingers do.</summary>
    public void SendPointerClick(PointerEvent e)
    {
        if (onClick != null) onClick(Object);
        else if (onIntClick != null) onIntClick(Object, m_index);
        else onStringClick?.Invoke(Object, m_name);
    }

    public IEnumerator DoEnableClick()
    {
        yield return null;
        m_isEnableClick = true;
    }

    void Tell(VoidDelegate handler) { if (Touches.Count == _singleFingerCount) handler?.Invoke(Object); }

    public override void OnPointerClick(PointerEvent e) { if (Touches.Count == _singleFingerCount) SendPointerClick(e); }
    public override void OnPointerDown(PointerEvent e)
    {
        if (Touches.Count == _singleFingerCount) pressedBy = e.Id;
        Tell(onDown);
    }
    public override void OnPointerUp(PointerEvent e)
    {
        if (pressedBy == e.Id || Touches.Count == _singleFingerCount) onUp?.Invoke(Object);
        if (pressedBy == e.Id) pressedBy = null;
    }
    public override void OnPointerEnter(PointerEvent e) => Tell(onEnter);
    public override void OnPointerExit(PointerEvent e) => Tell(onExit);
    public override void OnBeginDrag(PointerEvent e)
    {
        isDragTold |= Touches.Count == _singleFingerCount;
        Tell(onBeginDrag);
    }
    public override void OnDrag(PointerEvent e)
    {
        // Another finger lay on the screen when it began, or was just coming to rest there.
        if (!isDragTold) OnBeginDrag(e);
        Tell(onDrag);
    }
    public override void OnEndDrag(PointerEvent e)
    {
        if (isDragTold) onEndDrag?.Invoke(Object);
        isDragTold = false;
    }
    public override void OnSelect(PointerEvent e) => onSelect?.Invoke(Object);
    public override void OnUpdateSelected(PointerEvent e) => onUpdateSelect?.Invoke(Object);
}

public static class ExtendClass
{
    /// <summary>The direct children from this one on.</summary>
    public static List<SceneObject> GetChilds(this SceneObject parent, int start = 0)
    {
        List<SceneObject> children = [];
        for (int i = start; i < parent.Transform.ChildCount; i++) children.Add(parent.Transform.Child(i).Object);
        return children;
    }
}
