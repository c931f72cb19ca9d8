using CSAppScripts;
using StageEngine;

namespace CSNotation;

/// <summary>
/// The chords that were picked for the simulator. A cross removes one; a long press lifts it, to be dragged to another place.
/// </summary>
public sealed class SimulateFingerboardEntranceCtr : Component
{
    const float ShownY = -200 * ChordLibraryScene.Unit, SlideTime = 0.5f, LongPress = 0.3f, SlotWidth = 160;
    /// <summary>A lifted chord within this part of the list's ends scrolls it, by so many units a second.</summary>
    const float Edge = 0.15f, EdgeSpeed = 200 * ChordLibraryScene.Unit;

    [TemplateField] UiRect viewport, contentTrans;
    [TemplateField] SceneObject itemTemplate, tipObj, selectModePanel;

    readonly List<SceneObject> items = [];
    double pointStartTime;
    float lastX;
    bool isReordering;

    [NotCopied] public bool isShow { get; private set; }

    static SimulateFingerboardData Data => SimulateFingerboardData.Instance;
    static float SlotOf(int index) => (index + 0.5f) * SlotWidth;

    internal static Vector2 PlaceIn(UiRect rect, PointerEvent pointer) =>
        UiSpace.ScreenToLocal(rect, pointer.Position, pointer.PressCamera, out Vector2 place) ? place : Vector2.zero;

    protected override void OnCreated()
    {
        Data.Clear();
        SimulateFingerboardData.onChordNodeChange = OnChordNodeChange;
        Object.Active = false;
    }

    protected override void OnDestroyed() => (Data.canAddChordInfor, SimulateFingerboardData.onChordNodeChange) = (false, null);

    public void Show()
    {
        if (isShow) return;
        Tween.Kill(Rect);
        Object.Active = true;
        Tween.MoveAnchoredY(Rect, ShownY, SlideTime).OnEnd(() => isShow = true);
    }

    public void Hide()
    {
        Tween.Kill(Rect);
        Tween.MoveAnchoredY(Rect, 0, SlideTime).OnEnd(() => isShow = Object.Active = false);
    }

    public void OnOkClick()
    {
        if (items.Count > 0) selectModePanel.Active = true;
        else PanelManager.ShowToast(1, "请添加和弦组～");
    }

    void OnChordNodeChange(ChordNodeInfor chord, bool isAdded)
    {
        tipObj.Active = Data.selectChordNodeList.Count == 0;
        if (isAdded) AddItem(chord);
        for (int i = 0; i < items.Count; i++) Settle(i);
        Scroll(isAdded ? -SlotWidth * items.Count : 0);
    }

    void AddItem(ChordNodeInfor chord)
    {
        SceneObject item = Copy(itemTemplate, contentTrans);
        item.Active = true;
        item.setPositionX(SlotOf(items.Count));
        items.Add(item);
        item.Get<ChordNodeItem>().setChordData(chord);
        SceneObject close = item.getChildByName("close");
        Tween.ShakePosition(close.Transform, 1, new Vector3(1, 1, 0)).Loops(-1);
        EventTriggerListener.Get(close).onClick = (_, _) => Remove(item);
        EventTriggerListener finger = EventTriggerListener.Get(item);
        finger.onPointerDown = (_, pointer) =>
        {
            (pointStartTime, lastX) = (Time.Now, PlaceIn(viewport, pointer).x);
            Tween.Scale(item.Transform, 1.1f, 0.1f).SetDelay(LongPress).SetId(finger);
        };
        finger.onPointerUp = (_, _) =>
        {
            Tween.Kill(finger);
            Tween.Scale(item.Transform, 1, 0.3f);
        };
        finger.onBeginDrag = (_, _) =>
        {
            item.Transform.SetLast();
            isReordering = Time.Now - pointStartTime > LongPress;
            if (!isReordering) Tween.Kill(finger);
        };
        finger.onDrag = (_, pointer) => Drag(item, PlaceIn(viewport, pointer).x);
        finger.onEndDrag = (_, _) => Settle(items.IndexOf(item), 0.3f);
    }

    void Remove(SceneObject item) => Tween.Scale(item.Transform, 0, 0.2f).OnEnd(() =>
    {
        int index = items.IndexOf(item);
        if (index < 0) return;
        items.RemoveAt(index);
        Destroy(item);
        Data.RemoveAt(index);
    });

    void Settle(int index, float seconds = 0.2f)
    {
        if (index < 0) return;
        items[index].Name = "Picked" + index;
        Tween.MoveAnchoredX(items[index].Rect, SlotOf(index), seconds);
    }

    void Scroll(float by) =>
        contentTrans.Object.setPositionX(Math.Clamp(contentTrans.AnchoredPosition.x + by,
            MathF.Min(0, viewport.Size.x - SlotWidth * items.Count), 0));

    /// <param name="x">From the list's left edge.</param>
    void Drag(SceneObject item, float x)
    {
        float step = x - lastX;
        lastX = x;
        int index = items.IndexOf(item);
        if (!isReordering || index < 0)
        {
            Scroll(step);
            return;
        }
        float part = x / viewport.Size.x, before = contentTrans.AnchoredPosition.x;
        Scroll(EdgeSpeed * Time.Delta * (part < Edge ? 1 : part > 1 - Edge ? -1 : 0));
        float place = item.getPosition().x + step + before - contentTrans.AnchoredPosition.x;
        item.setPositionX(place);
        int other = place > SlotOf(index + 1) ? index + 1 : place < SlotOf(index - 1) ? index - 1 : -1;
        if (other < 0 || other >= items.Count) return;
        Data.SwitchChordNode(index, other);
        (items[index], items[other]) = (items[other], items[index]);
        Settle(index);
    }
}
