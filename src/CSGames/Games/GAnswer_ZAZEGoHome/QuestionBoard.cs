namespace CSGames;

/// <summary>The white board that the options lie on: it opens as far as they need and closes to its heading.</summary>
public sealed class QuestionBoard : Component
{
    static readonly Vector2 wideCell = new(510, 118);

    [TemplateField] GridLayout grid;
    [TemplateField] Text title;
    [TemplateField] float headingHeight, closedWidth, widestGrid, highestGrid, besideSpeaker;
    [TemplateField] string heardTitle, readTitle;

    /// <summary>Options that lie in the grid already come up one after the other.</summary>
    public void Open(List<SceneObject> options, bool isHeard)
    {
        Say(isHeard ? heardTitle : readTitle, isHeard);
        Fit(options.Count);
        for (int i = 0; i < options.Count; i++)
        {
            options[i].Transform.LocalScale = Vector3.zero;
            Tween.Scale(options[i].Transform, 1, 0.3f).SetDelay(0.12f + i * 0.08f).SetEase(Ease.OutBack);
        }
    }

    /// <summary>A line of notes gets half the board.</summary>
    public void Widen(int options)
    {
        grid.CellSize = wideCell;
        Fit(options);
    }

    void Fit(int options)
    {
        Vector2 cell = grid.CellSize, gap = grid.Spacing;
        int count = Math.Max(1, options), most = Math.Max(1, (int)((widestGrid + gap.x) / (cell.x + gap.x)));
        int rows = (count + most - 1) / most, columns = (count + rows - 1) / rows;
        grid.Columns = columns;
        Vector2 room = new(columns * (cell.x + gap.x) - gap.x, rows * (cell.y + gap.y) - gap.y);
        float scale = Layout.Shrink(grid.Transform, room.y, highestGrid);
        grid.Rect.SizeDelta = room;
        Resize(new Vector2(MathF.Max(closedWidth, room.x * scale + 88), headingHeight + room.y * scale + 38), Ease.OutBack);
    }

    public void Say(string text, bool hasSpeaker)
    {
        title.Value = text;
        title.Rect.AnchoredPosition = title.Rect.AnchoredPosition with { x = hasSpeaker ? besideSpeaker : 0 };
    }

    /// <summary>While something else stands in its place.</summary>
    public void HideTitle(bool isHidden) => title.Enabled = !isHidden;

    public void Close() => Resize(new Vector2(closedWidth, headingHeight), Ease.OutQuad);

    void Resize(Vector2 size, Ease ease)
    {
        Tween.Kill(Rect);
        Tween.Size(Rect, size, 0.3f).SetEase(ease);
    }
}
