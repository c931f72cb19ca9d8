using static CrossTheRiver.CrossTheRiverData;

namespace CrossTheRiver;

/// <summary>A box that the child drags onto the river, and the list of all that there are.</summary>
public abstract class CrossTheRiverBox
{
    const string tag = "CrossTheRiverBox";
    /// <summary>World units; a waiting box this near to its slot has arrived.</summary>
    protected const float InSlot = 0.05f;

    public static readonly List<CrossTheRiverBox> boxList = [];
    public static readonly Dictionary<int, List<CrossTheRiverBox>> boxListDic = [];
    /// <summary>The size of a box on the canvas, and half of it in the world.</summary>
    public static Vector3 boxDefLSize, boxDefRadiusSize;
    public static SceneObject testCurrBoxGo;

    public UiRect root;
    public CrossTheRiverBoxBg o_boxBg;
    /// <summary>The beat and the note in it, or the rhythm group and 0.</summary>
    public int index, index2;
    /// <summary>It no longer waits in the tray or the column.</summary>
    public bool isDragged;

    protected Text m_text;
    protected Image m_bg, m_icon, m_baffle;
    protected SceneObject m_effect;
    protected Vector2 pressPos;
    protected Body2D m_rigidbody2D;
    protected OverlapBox m_boxCollider2D;
    protected CStgUI cugui;
    protected CrossTheRiverScene _scene;
    protected bool isAddRigidbody2D = true;
    double lastPressTime;
    bool _dragIsEnd;

    static CrossTheRiverBox() => FrameLoop.Beginning += Forget;

    /// <summary>No drag or move is under way. Each one that ends asks the scene whether all is solved.</summary>
    public bool dragIsEnd
    {
        get => _dragIsEnd;
        set
        {
            if (value && cugui.isPress)
            {
                CLog.E(tag, $"...{root.Name}..设置拖动状态...错误.....dragIsEnd={value}...........");
                return;
            }
            CLog.i(tag, $"...{root.Name}..设置拖动状态........dragIsEnd={value}...........");
            _dragIsEnd = value;
            SetTestColor(root.Object, value ? Color.white : new(1, 0, 0, 1));
            if (value) _scene.CheckBoxIsDragEnd(true);
        }
    }

    /// <summary>All that lies left of the figure's start belongs to the waiting boxes.</summary>
    public bool isNoDragRegion => root != null && root.Position.x < _scene.m_roleStartPos.Position.x;

    public override string ToString() => $"{index}_{index2}";

    /// <param name="effect">Null for the usual one.</param>
    public abstract void ClickEffect(bool isPlayAudio, UiRect effect, float duration);
    /// <summary>The box was let go over the river.</summary>
    protected abstract void _fingerDragliftEvent(Vector3 fingerPressPos, Vector3 currPos);
    public abstract void SetToTargetPosi(Vector3 targetPos, bool endIsPlayAudio, Action endEvrnt);
    /// <summary>The figure lands on it.</summary>
    public abstract void PosiShock(Vector3 force, bool endIsPlayAudio, Action endEvrnt);

    protected void _Init(UiRect root, CrossTheRiverScene scene, int index, int index2)
    {
        (this.root, _scene, this.index, this.index2) = (root, scene, index, index2);
        (m_bg, m_icon, m_baffle) =
            (root.Find("m_bg").Get<Image>(), root.Find("m_text/m_icon").Get<Image>(), root.Find("m_baffle").Get<Image>());
        (m_text, m_effect) = (root.Find("m_text").Get<Text>(), root.Find("m_effect").Object);
        cugui = RectTransform_DragEvent.AddDragEvent(root, root, CrossTheRiverAssetManage.mainCamera, fingerEvent);
        root.Name = $"box_{index}_{index2}";
        SetRootSizeDelta(boxDefLSize, boxDefLSize.y);
        if (isAddRigidbody2D) m_rigidbody2D = CTransform.AddRigidbody2D(root, false);
        m_effect.Active = m_baffle.Object.Active = false;
        dragIsEnd = true;
        SetPhysics(false, "init()");
        boxList.Add(this);
        boxListDic.TryAdd(index, []);
        boxListDic[index].Add(this);
    }

    public void SetRootSizeDelta(float x, float y, float textRt) => SetRootSizeDelta(new Vector2(x, y), textRt);

    public void SetRootSizeDelta(Vector2 size, float textRt)
    {
        root.SizeDelta = size;
        m_boxCollider2D = CTransform.AddBoxCollider2D(root);
        m_text.Rect.SizeDelta = new(textRt, textRt);
    }

    protected void SetPhysics(bool isOn, string why) => CTransform.SetColliderEnabled(m_rigidbody2D, m_boxCollider2D, isOn, why);

    protected void MoveTo(Vector3 target, float speed, Action arrived) =>
        CTransform.Rigidbody2DFixedMove(root, m_rigidbody2D, m_boxCollider2D, target, speed, () =>
        {
            if (root != null) arrived();
        });

    /// <summary>The box is still there, and no newer move has taken it over.</summary>
    protected bool IsStillMoving(int moveId, string whenTakenOver, bool isAlwaysTold)
    {
        if (root != null && CTransform.MoveIdIsEqual(root, moveId)) return true;
        if (isShowLog || isAlwaysTold && root != null)
            Report("弹弹结束." + (root == null ? "root == null..." : $"{whenTakenOver}{root.Name}....."));
        return false;
    }

    void fingerEvent(EFingerEvent fingerEvent, Vector3 fingerPressPos, Vector3 currPos)
    {
        if (root == null) return;
        if (fingerEvent == EFingerEvent.e01_press) PickUp();
        else if (fingerEvent == EFingerEvent.e04_click) Tap();
        else if (fingerEvent == EFingerEvent.e03_lift) Lift(fingerPressPos, currPos);
    }

    void Lift(Vector3 fingerPressPos, Vector3 currPos)
    {
        Trace(tag, $"fingerEvent......手指抬起...........{root.Name}.......parent={root.Parent.Name}.....{_scene.root.Name}.");
        if (isNoDragRegion)
        {
            ReturnStartPosi();
            return;
        }
        _fingerDragliftEvent(fingerPressPos, currPos);
        _scene.RefreshAllBoxPos();
    }

    void PickUp()
    {
        SetPhysics(false, "手指按下");
        CTransform.ResetMoveId(root);
        pressPos = root.Position;
        root.SetParent(_scene.m_work, true);
        root.Position = pressPos;
        ClickEffect(true, null, 1.5f);
        Trace(tag, $"fingerEvent......手指按下..........{root.Name}.......parent={root.Parent.Name}.....{_scene.root.Name}");
        m_baffle.Object.Active = false;
        dragIsEnd = false;
    }

    /// <summary>A hasty second tap is not judged, but the box that it picked up is still put down.</summary>
    void Tap()
    {
        bool isNote = _scene.gameType == EGameType.e01_pitch;
        if (isNote && o_boxBg != null && Vector2.Distance(root.Position, o_boxBg.root.Position) > InSlot)
        {
            // It was touched on the way to its place, and goes on.
            SetToTargetPosi(o_boxBg.root.Position, false, null);
            return;
        }
        bool isHasty = Time.Now - lastPressTime < 0.2f;
        if (isHasty) _dragIsEnd = true;
        else (lastPressTime, dragIsEnd) = (Time.Now, true);

        if (isNoDragRegion)
        {
            ReturnStartPosi();
            return;
        }
        isDragged = true;
        if (_scene.gameType == EGameType.e02_rhythm) SetToTargetPosi(Vector3.zero, false, null);
    }

    /// <summary>Back to the waiting boxes.</summary>
    public virtual void ReturnStartPosi()
    {
        if (root == null) return;
        if (o_boxBg != null) o_boxBg.o_box = null;
        (o_boxBg, isDragged) = (null, false);
        _scene.RefreshAllBoxPos();
    }

    protected void Occupy(CrossTheRiverBoxBg place) => (o_boxBg, place.o_box) = (place, this);

    /// <summary>Those that wait, the lowest first.</summary>
    protected static T[] Waiting<T>() where T : CrossTheRiverBox =>
        [.. boxList.Cast<T>().Where(box => !box.isDragged && !box.cugui.isPress).OrderBy(box => box.root.Position.y)];

    /// <summary>It has arrived among the waiting boxes.</summary>
    protected void Rest(Vector3 slot)
    {
        SetPhysics(false, "rest");
        (isDragged, dragIsEnd) = (false, true);
        root.EulerAngles = Vector3.zero;
        root.Position = slot;
        cugui.isDisableEvent = false;
    }

    internal void test_MoveTo(CrossTheRiverBoxBg place, bool isEndUserDrag)
    {
        (isDragged, dragIsEnd, cugui.isDisableEvent) = (true, false, true);
        Occupy(place);
        root.SetParent(_scene.m_work, true);
        m_baffle.Object.Active = false;
        CTransform.ResetMoveId(root);
        SetPhysics(false, "快速完成 button");
        root.LocalPosition += Vector3.right * 100;
        if (_scene.gameType == EGameType.e02_rhythm) MoveTo(place.root.Position, 5, Arrive);
        else SetToTargetPosi(place.root.Position, true, Arrive);

        void Arrive() => (dragIsEnd, cugui.isDisableEvent) = (true, !isEndUserDrag);
    }

    public void Destroy()
    {
        if (root == null) return;
        CTransform.ResetMoveId(root);
        EngineObject.Destroy(root.Object);
        root = null;
    }

    /// <summary>Boxes can be touched only while the child is meant to drag.</summary>
    public static void SetAllBoxState(EGameState state)
    {
        if (boxList.Count > 0 && state != EGameState.e05_userDragBox) Report($"拖动结束..设置盒子的拖动开关..............{state}............True");
        foreach (CrossTheRiverBox box in boxList.Where(box => box.root != null))
            box.cugui.isDisableEvent = state != EGameState.e05_userDragBox;
    }

    public static void ClearBox()
    {
        foreach (CrossTheRiverBox box in boxList) box.Destroy();
        Forget();
    }

    static void Forget()
    {
        boxList.Clear();
        boxListDic.Clear();
    }

    public static void FrozenAllBox()
    {
        foreach (CrossTheRiverBox box in boxList)
        {
            if (box.m_rigidbody2D != null) EngineObject.Destroy(box.m_rigidbody2D);
            if (box.m_boxCollider2D != null) EngineObject.Destroy(box.m_boxCollider2D);
        }
    }

    /// <summary>A light shuffle: four in five pairs of neighbours change places.</summary>
    public static void ResetBoxOrderList<T>(List<T> boxes) where T : CrossTheRiverBox
    {
        for (int i = 0; i + 1 < boxes.Count; i += 2)
            if (RandomSource.Range(0f, 1f) >= 0.2f) (boxes[i], boxes[i + 1]) = (boxes[i + 1], boxes[i]);
    }

    public static void SetTestColor(SceneObject go, Color color)
    {
        if (testCurrBoxGo == null) return;
        foreach (CrossTheRiverBox box in boxList.Where(box => box.root != null && box.root.Object == go)) box.m_bg.Color = color;
    }
}
