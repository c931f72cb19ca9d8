namespace StageEngine;

/// <summary>Shares out the pages.</summary>
static class TextureStore
{
    static readonly List<AtlasPage> pages = [];

    public static IReadOnlyList<AtlasPage> Pages => pages;

    /// <summary>A free cell on a page of this filter; a new page when the others are full.</summary>
    public static AtlasPage Place(int width, int height, int border, bool pointFilter, out int x, out int y)
    {
        foreach (AtlasPage page in pages)
            if (page.PointFilter == pointFilter && page.TryPlace(width, height, border, out x, out y)) return page;
        var added = new AtlasPage(pointFilter);
        pages.Add(added);
        added.TryPlace(width, height, border, out x, out y);
        return added;
    }

    /// <summary>Takes out the pages on which nothing lies any more.</summary>
    public static AtlasPage[] TakeEmpty()
    {
        AtlasPage[] empty = [.. pages.Where(page => page.IsEmpty)];
        pages.RemoveAll(page => page.IsEmpty);
        return empty;
    }

    /// <summary>Drops all pages with everything on them.</summary>
    public static void Reset()
    {
        pages.Clear();
        GlyphStore.Clear();
    }
}
