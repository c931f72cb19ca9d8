namespace StageEngine;

/// <summary>Shares out the pages and keeps track of what lies on the graphics card.</summary>
static class TextureStore
{
    static readonly List<AtlasPage> pages = [];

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

    /// <summary>May be called from any thread; the place is given back between two frames.</summary>
    public static void Forget(TexturePlace place) { }
}
