/*
 * Turns the width of the scrolled content into a list of resting positions from 0 to 1, and glides
 * to the nearest one when a drag ends. Init must run after layout, because until then there are no
 * positions and drags are ignored. A drag halts OnFrame, its release picks a target, and OnFrame
 * then eases towards it, while pageTo jumps at once.
 */
using CSUtils;
using StageEngine;

namespace CSNotation;

/// <summary>Lets a horizontal scroll view come to rest on whole pages.</summary>
public sealed class PageView : Component, IBeginDrag, IEndDrag
{
    /// <summary>Between two pages.</summary>
    public const float Gap = 40;

    [NotCopied] public Action<int> OnPageChanged;
    /// <summary>How quickly it snaps, and how much further than the finger a fling carries.</summary>
    public float smooting = 4, sensitivity;

    readonly List<float> posList = [];
    ScrollView rect;
    float targethorizontal, startTime, startDragHorizontal;
    bool isDrag, stopMove = true;

    public int currentPageIndex { get; private set; } = -1;
    public int totalPageCount => posList.Count;

    float Position
    {
        get => rect.NormalizedPosition.x;
        set => rect.NormalizedPosition = rect.NormalizedPosition with { x = value };
    }

    /// <summary>Once the content has its width.</summary>
    public void Init()
    {
        rect = Get<ScrollView>();
        float view = Rect.Size.x, content = rect.Content.Size.x;
        int pages = (int)(content / view);
        posList.Clear();
        posList.Add(0);
        // With a view of 1000 and a content of 3080 (three pages, two gaps), page 1 rests at 1040
        // / 2080 = 0.5.
        for (int i = 1; i < pages - 1; i++) posList.Add((view + Gap) * i / (content - view));
        if (pages > 1) posList.Add(1);
    }

    protected override void OnFrame()
    {
        if (isDrag || stopMove) return;
        startTime += Time.Delta;
        // At a smooting of 4 the part reaches 1 after a quarter of a second, which lands exactly
        // on the target and ends the glide.
        float part = MathF.Min(1, startTime * smooting);
        Position = float.Lerp(Position, targethorizontal, part);
        stopMove = part >= 1;
    }

    public void OnBeginDrag(PointerEvent e)
    {
        if (totalPageCount > 0) (isDrag, startDragHorizontal) = (true, Position);
    }

    public void OnEndDrag(PointerEvent e)
    {
        if (!isDrag) return;
        // Dragged from 0 to 0.2 with a sensitivity of 1, this gives 0.4, so of 0, 0.5 and 1 the
        // middle page wins.
        float flung = Math.Clamp(Position + (Position - startDragHorizontal) * sensitivity, 0, 1);
        (int page, targethorizontal) = posList.Index().MinBy(at => MathF.Abs(at.Item - flung));
        SetPageIndex(page);
        (isDrag, stopMove, startTime) = (false, false, 0);
    }

    public void pageTo(int index)
    {
        if (index < 0 || index >= totalPageCount)
        {
            CLog.W(nameof(PageView), "页码不存在");
            return;
        }
        (stopMove, Position) = (true, posList[index]);
        SetPageIndex(index);
    }

    public void SetPageIndex(int index)
    {
        if (index == currentPageIndex) return;
        currentPageIndex = index;
        OnPageChanged?.Invoke(index);
    }
}
