/*
 * Makes a scroll view glide to rest on one of its children. Init finds the scroll view and its
 * grid and caches the resting positions, for which a subclass supplies the child count and the
 * horizontal measures. The end of a drag, MoveNext, MovePrev and MoveToIndex set _targetPos and
 * _centering; OnFrame then moves the content until it is there. The cached positions don't follow
 * the grid, so Reset or SetChildCount must run after children or cell sizes change.
 */
using StageEngine;
using StgUtils;

namespace CSAppScripts;

/// <summary>Lets the scroll view on its object come to rest on whole children only. The content's grid gives the axis.</summary>
public abstract class SnappingScroller : Component, IBeginDrag, IDrag, IEndDrag
{
    public delegate void OnCenterHandler(int index);

    /// <summary>A glide is never longer than this.</summary>
    const float LongestGlide = 1800;

    /// <summary>Screens a second.</summary>
    public float centerSpeed = 9;
    /// <summary>A drag of more pixels steps on by one child, however short it is; 0 always rests on the nearest.</summary>
    public float skipDis;
    public OnCenterHandler onCenter;

    protected UiRect _container;
    protected GridLayout grid;
    protected bool _centering;
    readonly List<float> _childrenPos = [];
    ScrollView _scrollView;
    CanvasScaling canvasScaler;
    int _containerChildCount;
    float _targetPos, startDragPos, startAnchorPos;
    bool isOnDrag;

    public bool initOk { get; private set; }

    protected abstract int CountChildren();
    /// <summary>
    /// Must yield at least count values, because Nearest looks up that many.
    /// </summary>
    protected abstract IEnumerable<float> HorizontalPositions(int count);
    protected abstract float HorizontalPitch { get; }
    protected abstract Vector2 ContentPlace { get; set; }
    protected abstract LogKind FailureKind { get; }

    bool IsHorizontal => grid.StartAxis == LayoutAxis.Horizontal;
    float Pitch => IsHorizontal ? HorizontalPitch : grid.CellSize.y + grid.Spacing.y;

    /// <summary>Resting positions fall from child to child on both axes.</summary>
    float Along(Vector2 point) => IsHorizontal ? point.x : -point.y;

    float Position
    {
        get => Along(ContentPlace);
        set => ContentPlace = IsHorizontal ? ContentPlace with { x = value } : ContentPlace with { y = -value };
    }

    protected override void OnFirstFrame() => IsReady();

    bool IsReady()
    {
        if (!initOk) Init();
        return initOk;
    }

    public void Init()
    {
        _scrollView = Get<ScrollView>();
        if (_scrollView == null)
        {
            Platform.Log(FailureKind, $"{GetType().Name}: No ScrollRect");
            return;
        }
        _container = _scrollView.Content;
        grid = _container.Get<GridLayout>();
        if (grid == null)
        {
            Platform.Log(FailureKind, "CenterOnChild: No GridLayoutGroup on the ScrollRect's content");
            return;
        }
        canvasScaler = SceneObject.FindComponent<CanvasScaling>();
        // Has to be set before Reset, which asks IsReady; otherwise that would call Init again
        // without end.
        initOk = true;
        Reset();
    }

    public virtual void Reset()
    {
        if (IsReady()) FindPositions(CountChildren());
    }

    public virtual void SetChildCount(int count)
    {
        if (IsReady()) FindPositions(count);
    }

    public void SetDragForce(float distance) => skipDis = distance;

    void FindPositions(int count)
    {
        _containerChildCount = count;
        _childrenPos.Clear();
        // Cells 100 high with a spacing of 20 rest at -50, -170, -290 and so on.
        _childrenPos.AddRange(IsHorizontal
            ? HorizontalPositions(count)
            : Enumerable.Range(0, count + 1).Select(i => -grid.CellSize.y / 2 - i * Pitch));
    }

    /// <summary>
    /// Between two children equally near, the lower index wins.
    /// </summary>
    int Nearest(float position) =>
        _containerChildCount == 0 ? 0 : Enumerable.Range(0, _containerChildCount).MinBy(i => Math.Abs(_childrenPos[i] - position));

    /// <summary>The resting position nearest to this one, whose child is reported.</summary>
    public float FindClosestPos(float position)
    {
        int index = Nearest(position);
        onCenter?.Invoke(index);
        return _containerChildCount == 0 ? 0 : _childrenPos[index];
    }

    public void OnBeginDrag(PointerEvent e)
    {
        if (!initOk) return;
        (startAnchorPos, startDragPos) = (Position, Along(e.Position));
        (_centering, isOnDrag) = (false, true);
    }

    /// <summary>
    /// MoveToIndex may start a glide even during a drag; this stops it, so that the content stays
    /// with the pointer.
    /// </summary>
    public void OnDrag(PointerEvent e) => _centering = false;

    public void OnEndDrag(PointerEvent e)
    {
        if (!isOnDrag) return;
        float way = Along(e.Position) - startDragPos;
        // A short drag is judged from where it began, a longer one from where the content is now.
        // With a pitch of 120, skipDis 20 and a start at -170, a way of -30 aims at -290, the next
        // child, while a way of -10 returns to -170.
        bool isShort = skipDis != 0 && way != 0 && Math.Abs(way) < Pitch;
        float step = Math.Abs(way) > skipDis ? Math.Sign(way) * Pitch : 0;
        (_centering, isOnDrag) = (true, false);
        _targetPos = FindClosestPos(isShort ? startAnchorPos + step : Position);
    }

    public void MoveNext() => Step(1);
    public void MovePrev() => Step(-1);

    void Step(int by)
    {
        if (!IsReady() || isOnDrag || _containerChildCount == 0) return;
        // Adding the count before the remainder lets -1 wrap: from child 0 of 5 it gives 4. It
        // counts from the child nearest now, not from the target of a running glide.
        Aim((Nearest(Position) + by + _containerChildCount) % _containerChildCount);
        _centering = true;
    }

    public void MoveToIndex(int index)
    {
        if (!IsReady()) return;
        // During a drag or with an index out of range the former target stays, and nothing is
        // reported.
        if (!isOnDrag && index >= 0 && index < _childrenPos.Count) Aim(index);
        // With the content at 0 and the target at -5000 it is first put at -3200, so that just the
        // last 1800 are glided.
        if (Math.Abs(Position - _targetPos) > LongestGlide) Position = _targetPos + LongestGlide;
        _centering = true;
    }

    void Aim(int index)
    {
        _targetPos = _childrenPos[index];
        onCenter?.Invoke(index);
    }

    protected override void OnFrame()
    {
        if (!_centering || !initOk) return;
        Vector2 screen = canvasScaler != null ? canvasScaler.ReferenceSize : ScreenResolution.m_currUIScreenSize;
        float step = centerSpeed * (IsHorizontal ? screen.x : screen.y) * Time.Delta, left = _targetPos - Position;
        // Once the rest is no longer than one step, the content is set exactly on the target, so
        // it can't swing past it.
        _centering = Math.Abs(left) > step;
        Position = _centering ? Position + Math.Sign(left) * step : _targetPos;
        // Otherwise the scroll view's own momentum would go on moving the content against the
        // glide.
        _scrollView.StopMovement();
    }
}
