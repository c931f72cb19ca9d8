/*
 * Ties one marker to one event and converts between time and place in both directions.
 * SetEventNodePos must come before a drag, since OnFinger needs its length.
 */
namespace GamesTools;

/// <summary>An event's marker along the slider. Dragging it gives the event a new time, in memory only.</summary>
public sealed class UIEventNode
{
    public int index;
    public UiRect root, parent;
    public BITNodeData data;
    float totalLen;

    public UIEventNode SetData(int index, UiRect root, UiRect parent, BITNodeData data)
    {
        (this.index, this.root, this.parent, this.data) = (index, root, parent, data);
        root.Object.Active = true;
        data.m_uiNode = this;
        UIDrag.SetUIDrag(root, root).onFingerDragEvent = OnFinger;
        return this;
    }

    public void SetEventNodePos(float totalLen)
    {
        this.totalLen = totalLen;
        // The middle of the slider is 0: 10000 ms of 40 s on a width of 800 gives (0.25 - 0.5) *
        // 800 = -200.
        root.LocalPosition = new Vector3((data.startTime * 0.001f / totalLen - 0.5f) * parent.LocalRect.width, 0);
    }

    void OnFinger(EFingerEvent what, Vector3 from, Vector3 to)
    {
        if (what != EFingerEvent.e03_lift) return;
        float x = root.LocalPosition.x;
        // The same sum backwards: -200 gives 10000 ms again.
        data.startTime = (x / parent.LocalRect.width + 0.5f) * totalLen * 1000;
        Tween.MoveLocal(root, new Vector3(x, 0), 0.3f).SetEase(Ease.InBack);
    }
}
