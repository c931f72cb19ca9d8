using StageEngine;

namespace UI00;

/// <summary>Keeps a few rows of cards on the visible part of a long column by moving them from one end to the other.</summary>
sealed class RowRecycler<TRow>(Action<TRow, int> bind)
{
    const int FramesBetweenPasses = 5;

    int lastFrameCount, top;

    /// <summary>From top to bottom, on rows that follow each other.</summary>
    public List<TRow> Rows { get; } = [];

    /// <summary>The owner adds and binds rows anew, from the first one on.</summary>
    public void Clear()
    {
        Rows.Clear();
        top = 0;
    }

    public void Step(UiRect content, float rowHeight, int rowCount)
    {
        if (Rows.Count >= rowCount || lastFrameCount > Time.Frame - FramesBetweenPasses) return;
        lastFrameCount = Time.Frame;
        float scrolled = content.AnchoredPosition.y;
        if (scrolled < -2) return;

        int wanted = Math.Clamp((int)(scrolled / rowHeight), 0, rowCount - Rows.Count);
        for (int turn = 0; turn < Rows.Count && top != wanted; turn++)
        {
            bool isUpwards = wanted < top;
            int from = isUpwards ? Rows.Count - 1 : 0;
            TRow row = Rows[from];
            Rows.RemoveAt(from);
            Rows.Insert(isUpwards ? 0 : Rows.Count, row);
            top += isUpwards ? -1 : 1;
            bind(row, isUpwards ? top : top + Rows.Count - 1);
        }
    }
}
