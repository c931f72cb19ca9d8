namespace CSGames.Bells;

/// <summary>Its object follows the finger that drags it.</summary>
public sealed class UIDrag : Component, IBeginDrag, IDrag, IEndDrag
{
    public bool canDrag = true;
    /// <summary>It is held where it was grabbed, and does not jump to the finger.</summary>
    public bool m_isPrecision;
    Vector3 m_offset;

    public void OnBeginDrag(PointerEvent e)
    {
        if (!canDrag) return;
        m_offset = m_isPrecision && PointOf(e, out Vector3 point) ? Transform.Position - point : Vector3.zero;
        SetDraggedPosition(e);
    }

    public void OnDrag(PointerEvent e) => SetDraggedPosition(e);
    public void OnEndDrag(PointerEvent e) => SetDraggedPosition(e);

    void SetDraggedPosition(PointerEvent e)
    {
        if (canDrag && PointOf(e, out Vector3 point)) Transform.Position = point + m_offset;
    }

    bool PointOf(PointerEvent e, out Vector3 point) => UiSpace.ScreenToWorld(Rect, e.Position, e.PressCamera, out point);
}
