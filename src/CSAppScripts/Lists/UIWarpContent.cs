/*
 * Shows a long list with few objects by placing them only for the lines near the viewport. Init
 * sizes the content for all items, listens to the scroll view and fills the first lines;
 * OnScrolled then turns the scrolled way into a line, and ShowFrom parks the items outside the
 * window and reuses them for the missing ones. Setting UIWarpContentItem.Index does the visible
 * work: it moves the object and calls onInitializeItem. The scroll view, content, prefab, measures
 * and, with differItem, InfoList must be set before Init.
 */
using StageEngine;

namespace CSAppScripts;

/// <summary>The size of one item where items differ.</summary>
public sealed class ItemInfo(int width, int height)
{
    public int Height { get; } = height;
    public int Width { get; } = width;
}

/// <summary>
/// A list or grid of any length with a fixed, small number of objects: those of the lines from the first visible
/// one on. Items that leave are parked and filled anew for those that come.
/// </summary>
public sealed class UIWarpContent : Component
{
    public enum Arrangement { Horizontal, Vertical }

    const int Parked = -10;

    public Action<SceneObject, int> onInitializeItem;
    public Action<Vector2> onValueChange;
    public Arrangement arrangement;
    public int maxPerLine = 1;
    public float cellWidth = 200, cellHeight = 200;
    public bool widthMatchParent, differItem, isCenter;
    public float cellWidthSpace, cellHeightSpace;
    public float paddingLeft, paddingRight, paddingTop, paddingBottom;
    /// <summary>
    /// Counted in lines, not items. It must cover the lines that can be seen at once, including
    /// those cut at both edges, since nothing is made beyond it.
    /// </summary>
    public int viewCount = 5;
    public ScrollView scrollRect;
    public UiRect content;
    public SceneObject goItemPrefab;
    /// <summary>
    /// With needRemoveLeveItem off, scrolling parks nothing, so the objects grow in number with the
    /// lines visited.
    /// </summary>
    public bool leveScreenHidden = true, needRemoveLeveItem = true;

    int dataCount;
    int curScrollPerLineIndex = -1;
    readonly List<UIWarpContentItem> listItem = [];
    readonly Queue<UIWarpContentItem> unUseItem = [];
    /// <summary>
    /// Filled on demand and emptied by Init and ClearWarpItem. A change of paddings, cell sizes or
    /// InfoList doesn't move an index already asked for until then.
    /// </summary>
    readonly Dictionary<int, Vector3> itemPositionMap = [];

    /// <summary>
    /// Entry i belongs to item i. With differItem it decides the content's length, the positions,
    /// the first visible line and each object's size.
    /// </summary>
    public List<ItemInfo> InfoList { get; set; }
    /// <summary>
    /// Sets the number alone; the content's size and the shown items stay as they are.
    /// </summary>
    public int SetCount { get => dataCount; set => dataCount = value; }
    public int[] ItemArray { private get; set; }
    public List<UIWarpContentItem> GetListItem => listItem;

    bool IsVertical => arrangement == Arrangement.Vertical;

    public void Init(int count)
    {
        itemPositionMap.Clear();
        if (scrollRect == null || content == null || goItemPrefab == null)
        {
            Platform.Log(
                LogKind.Error,
                $"异常:请检测<{Object.Name}>对象上UIWarpContent对应ScrollRect、Content、GoItemPrefab 是否存在值....{scrollRect} _{content}_{goItemPrefab}");
            return;
        }
        // Must come before sizing and centring, which both use the cell width.
        if (widthMatchParent)
        {
            cellWidth = Rect.Size.x;
            goItemPrefab.setContentSizeX(cellWidth);
            cellWidthSpace = 0;
        }
        if (count < 1) return;

        setDataCount(count);
        if (isCenter) Centre();
        // Keeps a repeated Init from listening twice, but also drops listeners that others added.
        scrollRect.Changed.RemoveAll();
        scrollRect.Changed.Add(OnScrolled);
        DestroyItems();
        ShowFrom(0);
    }

    /// <summary>Takes the item sizes from a script's list of tables with "width" and "height".</summary>
    public void SetTable(LuaTable table, int startIndex) =>
        InfoList = [.. Enumerable.Range(startIndex, UtilTools.LengthOf(table)).Select(key => SizeIn((LuaTable)table[key]))];

    /// <summary>
    /// Fractions are cut off: 99.9 becomes 99.
    /// </summary>
    static ItemInfo SizeIn(LuaTable entry) => new((int)Convert.ToDouble(entry["width"]), (int)Convert.ToDouble(entry["height"]));

    public void setDataCount(int count)
    {
        // An equal count skips the resize, even if InfoList has changed meanwhile.
        if (count == dataCount) return;
        dataCount = count;
        ResizeContent();
    }

    void ResizeContent()
    {
        // Rounds up, so that 7 items at 3 per line take 3 lines.
        int lines = (dataCount + maxPerLine - 1) / maxPerLine;
        if (IsVertical)
            content.SizeDelta = new Vector2(
                content.SizeDelta.x,
                paddingTop + paddingBottom + cellHeightSpace * (lines - 1)
                    + (differItem ? InfoList.Sum(i => i.Height) : cellHeight * lines));
        else
            content.SizeDelta = new Vector2(
                paddingLeft + paddingRight + cellWidthSpace * (lines - 1)
                    + (differItem ? InfoList.Sum(i => i.Width) : cellWidth * lines),
                content.SizeDelta.y);
    }

    void Centre()
    {
        Vector2 size = Object.getContentRectSize();
        // Only the padding across the scroll direction changes, so the length set before stays
        // right. A width of 1000 with 3 cells of 200 and spaces of 20 leaves 360, so 180 on each
        // side.
        if (IsVertical) paddingLeft = paddingRight = (int)(size.x - cellWidth * maxPerLine - cellWidthSpace * (maxPerLine - 1)) / 2;
        else paddingTop = paddingBottom = (int)(size.y - cellHeight * maxPerLine - cellHeightSpace * (maxPerLine - 1)) / 2;
    }

    void OnScrolled(Vector2 position)
    {
        if (content == null || content.ChildCount == 0) return;
        onValueChange?.Invoke(position);
        // The vertical position is 1 at the top, so it is turned round to make 0 the start on both
        // axes.
        float along = IsVertical ? 1 - position.y : position.x;
        // Beyond an end the list springs back to it. A jump there may have skipped the lines before.
        int line = along <= 0 ? 0 : LineAt(Math.Min(Way, LongestWay));
        if (line != curScrollPerLineIndex) ShowFrom(line);
    }

    /// <summary>
    /// Without its sign, a pull beyond the start looks like a way into the list; OnScrolled
    /// therefore checks for the start first.
    /// </summary>
    float Way => Math.Abs(IsVertical ? content.AnchoredPosition.y : content.AnchoredPosition.x);

    float LongestWay
    {
        get
        {
            Vector2 hidden = content.Size - (scrollRect.Viewport != null ? scrollRect.Viewport : scrollRect.Rect).Size;
            // Content shorter than the viewport gives 0, not a negative way.
            return Math.Max(0, IsVertical ? hidden.y : hidden.x);
        }
    }

    int FirstVisibleLine() => LineAt(Way);

    int LineAt(float way)
    {
        if (!differItem)
        {
            float line = IsVertical
                ? (way - paddingTop) / (cellHeight + cellHeightSpace)
                : (way - paddingLeft) / (cellWidth + cellWidthSpace);
            return Math.Max(0, (int)MathF.Floor(line));
        }
        // Here the line is an item's index, which fits ShowFrom only with maxPerLine 1. The sum
        // has to start and grow as in PositionOf, or the wrong items would be shown.
        float sum = IsVertical ? 0 : paddingLeft;
        for (int i = 0; i < InfoList.Count; i++)
        {
            sum += IsVertical ? cellHeightSpace + InfoList[i].Height : cellWidthSpace + InfoList[i].Width;
            if (sum >= way) return i;
        }
        return 0;
    }

    void ShowFrom(int line)
    {
        if (line < 0) return;
        curScrollPerLineIndex = line;
        int first = line * maxPerLine, end = Math.Min((line + viewCount) * maxPerLine, dataCount);
        // Parking comes before showing, so that the freed objects are at hand and no new ones are
        // made. It runs backwards because Park removes from the list.
        if (needRemoveLeveItem)
            for (int i = listItem.Count - 1; i >= 0; i--)
                if (listItem[i].Index < first || listItem[i].Index >= (line + viewCount) * maxPerLine) Park(i);
        // Items already shown are not filled again; refreshAllItem does that.
        for (int i = first; i < end; i++)
            if (!IsShown(i)) ShowItem(i);
    }

    bool IsShown(int index)
    {
        foreach (UIWarpContentItem item in listItem)
            if (item.Index == index) return true;
        return false;
    }

    void ShowItem(int index)
    {
        UIWarpContentItem item = unUseItem.Count > 0 ? unUseItem.Dequeue() : NewItem();
        // The Index setter reads WarpContent, so this has to be set first. The item joins listItem
        // only after onInitializeItem has run for it.
        item.WarpContent = this;
        item.Index = index;
        listItem.Add(item);
    }

    UIWarpContentItem NewItem()
    {
        SceneObject made = Copy(goItemPrefab, content);
        made.Layer = content.Object.Layer;
        return made.Add<UIWarpContentItem>();
    }

    void Park(int at)
    {
        UIWarpContentItem item = listItem[at];
        // A negative index makes the setter skip the filling. With equal items and one per line it
        // also puts the object ten lines before the list, out of view even if leveScreenHidden is
        // off.
        item.Index = Parked;
        listItem.RemoveAt(at);
        unUseItem.Enqueue(item);
    }

    public Vector3 getLocalPositionByIndex(int index)
    {
        if (!itemPositionMap.TryGetValue(index, out Vector3 position)) itemPositionMap[index] = position = PositionOf(index);
        return position;
    }

    Vector3 PositionOf(int index)
    {
        int line = index / maxPerLine, place = index % maxPerLine;
        float x = paddingLeft + (cellWidth + cellWidthSpace) * (IsVertical ? place : line);
        float y = -(cellHeight + cellHeightSpace) * (IsVertical ? line : place) - paddingTop;
        if (!differItem) return new Vector3(x, y);

        float before = 0;
        for (int i = 0; i < index; i++) before += IsVertical ? cellHeightSpace + InfoList[i].Height : cellWidthSpace + InfoList[i].Width;
        return IsVertical ? new Vector3(x, -before) : new Vector3(paddingLeft + before, y);
    }

    /// <summary>From the first line again; the content moves there too when asked.</summary>
    public void refresh(bool rollTop = false)
    {
        if (rollTop && IsVertical) content.Object.setPositionY(0);
        else if (rollTop) content.Object.setPositionX(0);
        // Parking everything first makes ShowFrom fill each item anew.
        for (int i = listItem.Count - 1; i >= 0; i--) Park(i);
        ShowFrom(0);
    }

    public void refreshCurrentItem() => ShowFrom(FirstVisibleLine());

    public void refreshAllItem()
    {
        // Setting the same index again places and fills the item. A copy is walked because
        // onInitializeItem may change the list.
        foreach (UIWarpContentItem item in listItem.ToArray()) item.Index = item.Index;
    }

    /// <summary>
    /// The caller's data, and InfoList with differItem, must hold the new item already, since
    /// sizing and filling happen in here.
    /// </summary>
    public void AddItem(int at)
    {
        if (at < 0 || at > dataCount) return;
        bool tailShown = listItem.Exists(i => i.Index >= dataCount - 1);
        setDataCount(dataCount + 1);
        // With the last item in view, later items move up one index and the gap is filled below:
        // adding at 2 to items 0 to 4 turns 2, 3, 4 into 3, 4, 5 and then shows 2. Otherwise the
        // objects keep their indexes and are only filled with the shifted data.
        foreach (UIWarpContentItem item in listItem.ToArray())
            if (item.Index >= at) item.Index = tailShown ? item.Index + 1 : item.Index;
        if (tailShown) refreshCurrentItem();
    }

    public void DelItem(int at)
    {
        if (at < 0 || at >= dataCount) return;
        // If everything was shown, no further item will need the removed object, so it is
        // destroyed. Otherwise it is parked and used again: with 3 to 7 of 20 shown, deleting 4
        // turns 5, 6, 7 into 4, 5, 6, and the object returns as 7.
        bool allShown = listItem.Count >= dataCount;
        setDataCount(dataCount - 1);
        for (int i = listItem.Count - 1; i >= 0; i--)
        {
            UIWarpContentItem item = listItem[i];
            if (item.Index > at) item.Index--;
            else if (item.Index == at && !allShown) Park(i);
            else if (item.Index == at)
            {
                listItem.RemoveAt(i);
                DestroyNow(item.Object);
            }
        }
        refreshCurrentItem();
    }

    /// <summary>
    /// Destroys whatever lies under the content, whoever made it, so neither the prefab nor any
    /// decoration may be kept there.
    /// </summary>
    void DestroyItems()
    {
        unUseItem.Clear();
        listItem.Clear();
        while (content.ChildCount > 0) DestroyNow(content.Child(0).Object);
    }

    public void ClearWarpItem()
    {
        if (content == null) return;
        itemPositionMap.Clear();
        DestroyItems();
        dataCount = 0;
    }

    protected override void OnDestroyed()
    {
        itemPositionMap.Clear();
        listItem.Clear();
        unUseItem.Clear();
        onInitializeItem = null;
        InfoList = null;
    }
}

/// <summary>One object of the list. Its index moves, names and fills it.</summary>
public sealed class UIWarpContentItem : Component
{
    int index;

    public UIWarpContent WarpContent { get; set; }
    /// <summary>
    /// Changes the number only, without moving, naming or filling the object.
    /// </summary>
    public void SetIndex(int value) => index = value;

    public int Index
    {
        get => index;
        set
        {
            index = value;
            if (WarpContent.leveScreenHidden) Object.Active = index >= 0;
            Transform.LocalPosition = WarpContent.getLocalPositionByIndex(index);
            // Keeps the text after the arrow and replaces what is before it: "Item" becomes
            // "03➜Item" and later "12➜Item". Without an arrow IndexOf gives -1, so the whole name
            // is kept.
            Object.Name = $"{index:00}➜{Object.Name[(Object.Name.IndexOf('➜') + 1)..]}";
            if (index < 0 || WarpContent.onInitializeItem == null) return;

            // The size is set before the callback, which can then lay out its content by it.
            if (WarpContent.differItem) Object.setContentSize(WarpContent.InfoList[index].Width, WarpContent.InfoList[index].Height);
            WarpContent.onInitializeItem(Object, index);
        }
    }

    public static Rect RectTransToScreenPos(UiRect rect)
    {
        Span<Vector3> corners = stackalloc Vector3[4];
        rect.WorldCorners(corners);
        Vector2 low = Camera.Main.WorldToScreen(corners[0]), high = Camera.Main.WorldToScreen(corners[2]);
        return new Rect(low.x, low.y, high.x - low.x, high.y - low.y);
    }

    protected override void OnDestroyed() => WarpContent = null;
}
