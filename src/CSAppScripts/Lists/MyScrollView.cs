using StageEngine;

namespace CSAppScripts;

/// <summary>A vertical scroll view that switches off the children that lie wholly outside its window.</summary>
public sealed class MyScrollView : ScrollView
{
    /// <summary>In the world, as the first pass found them.</summary>
    (float Bottom, float Top)? viewportPos;

    public void Init() => Changed.Add(_ => Cull());

    void Cull()
    {
        if (Content.ChildCount == 0) return;
        // The layout would close the gaps that hidden children leave.
        LineLayout column = Content.Get<LineLayout>();
        if (column != null && column.Enabled)
        {
            Layout.RebuildNow(Content);
            column.Enabled = false;
        }
        (float Bottom, float Top) window = viewportPos ??= EdgesOf(Viewport != null ? Viewport : Rect);
        for (int i = 0; i < Content.ChildCount; i++)
        {
            (float bottom, float top) = EdgesOf((UiRect)Content.Child(i));
            Content.Child(i).Object.Active = bottom <= window.Top && top >= window.Bottom;
        }
    }

    static (float Bottom, float Top) EdgesOf(UiRect rect)
    {
        Span<Vector3> corners = stackalloc Vector3[4];
        rect.WorldCorners(corners);
        return (corners[0].y, corners[1].y);
    }
}

/// <summary>Takes no listeners; it only shows in the log that somebody tried.</summary>
public sealed class ScrollRectEvent0
{
    public void AddListener(Action<Vector2> listener) => Platform.Log(LogKind.Error, "Inject_______________________________1");
}
