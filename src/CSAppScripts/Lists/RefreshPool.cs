using StageEngine;

namespace CSAppScripts;

/// <summary>
/// A flow of items of mixed kinds and sizes in a scroll view's content, with objects only for those in view.
/// The owner calls <see cref="Refresh"/> after changes and whenever the content has moved.
/// </summary>
public sealed partial class RefreshPool(UiRect parent)
{
    public delegate void OnItemInit(SceneObject obj, string key, int index);
    /// <summary>For an owner who moves the objects to their new places, and refreshes afterwards.</summary>
    public delegate void OnItemRefreshPos(SceneObject obj, string key, int index, Vector2 pos);

    public sealed class Item
    {
        public string key;
        /// <summary>The owner's number for it among those of its key.</summary>
        public int index;
        /// <summary>The upper left corner.</summary>
        public Vector2 pos;
        public Vector2 size;
        public SceneObject obj;
        public bool isShow;
    }

    const int NoWindow = -1;

    public bool isHorizontal;
    public float space, startSpace, endSpace;
    public OnItemInit onItemInit, onItemRemove;

    readonly Dictionary<string, SceneObject> prefabsDic = [], otherRefreshList = [];
    readonly Dictionary<string, Stack<SceneObject>> unUseObjPoolDic = [];
    /// <summary>In the order in which they were shown.</summary>
    readonly List<Item> shown = [];
    List<Item> poolList = [];
    /// <summary>The edges of what was examined; each may be a parked item just outside the view.</summary>
    int leftIndex = NoWindow, rightIndex = NoWindow;
    float lastPos;
    bool needSort;

    // Everything is reckoned along the flow: to the right, or downwards.
    float Along(Vector2 point) => isHorizontal ? point.x : -point.y;
    float Extent(Vector2 size) => isHorizontal ? size.x : size.y;
    Vector2 PointAt(float along) => isHorizontal ? new Vector2(along, 0) : new Vector2(0, -along);
    float StartOf(Item item) => Along(item.pos);
    float EndOf(Item item) => StartOf(item) + Extent(item.size);
    float ViewStart => -Along(parent.AnchoredPosition);
    float ViewLength => Extent(((UiRect)parent.Parent).Size);
    float ViewEnd => ViewStart + ViewLength;

    Vector2 PlaceAfter(int position) => PointAt(position < 0 ? startSpace : EndOf(poolList[position]) + space);
    int PositionOf(string key, int index) => poolList.FindIndex(item => item.key == key && item.index == index);

    public void AddPrefab(string key, SceneObject prefab)
    {
        if (prefabsDic.TryAdd(key, prefab)) unUseObjPoolDic[key] = [];
    }

    public void AddItem(string key, int index, Vector2 size)
    {
        if (!prefabsDic.ContainsKey(key)) return;
        poolList.Add(new Item { key = key, index = index, pos = PlaceAfter(poolList.Count - 1), size = size });
        FitContent();
    }

    /// <summary>At a place of its own. The content becomes as high as this one item.</summary>
    public void AddItem(string key, int index, Vector2 pos, Vector2 size)
    {
        if (!prefabsDic.ContainsKey(key)) return;
        poolList.Add(new Item { key = key, index = index, pos = pos, size = size });
        needSort = shown.Count == 0;
        parent.SizeDelta = parent.SizeDelta with { y = size.y + endSpace };
    }

    /// <summary>After the item named first, or at the head when there is no such item.</summary>
    public void AddByIndex(string upKey, int upIndex, string key, int index, Vector2 size)
    {
        if (!prefabsDic.ContainsKey(upKey) || !prefabsDic.ContainsKey(key)) return;
        int at = PositionOf(upKey, upIndex) + 1;
        poolList.Insert(at, new Item { key = key, index = index, pos = PlaceAfter(at - 1), size = size });
        Reflow(at + 1, null);
        if (rightIndex >= at) rightIndex++;
        if (at < leftIndex) leftIndex++;
        if (leftIndex <= at && at <= rightIndex) Show(at);
        FitContent();
        RefreshBothEdges();
    }

    /// <param name="updateAll">False leaves the gap.</param>
    public void RemoveByIndex(string key, int index, bool updateAll, OnItemRefreshPos refreshPos = null)
    {
        int at = PositionOf(key, index);
        if (at < 0) return;
        Item removed = poolList[at];
        Park(removed);
        poolList.RemoveAt(at);
        if (rightIndex >= at) rightIndex--;
        if (leftIndex >= at) leftIndex--;
        if (!updateAll) return;

        Vector2 gap = PointAt(Extent(removed.size) + space);
        foreach (Item later in poolList[at..]) Move(later, later.pos - gap, refreshPos);
        if (refreshPos == null) RefreshBothEdges();
        FitContent();
    }

    public void ReviseByIndex(string key, int index, Vector2 size, OnItemRefreshPos refreshPos = null)
    {
        int at = PositionOf(key, index);
        if (at < 0) return;
        Item item = poolList[at];
        item.size = size;
        if (item.isShow) item.obj.Rect.SizeDelta = size;
        Reflow(at + 1, refreshPos);
        FitContent();
        if (refreshPos == null) RefreshBothEdges();
    }

    void Reflow(int from, OnItemRefreshPos refreshPos)
    {
        for (int i = from; i < poolList.Count; i++) Move(poolList[i], PlaceAfter(i - 1), refreshPos);
    }

    static void Move(Item item, Vector2 to, OnItemRefreshPos refreshPos)
    {
        item.pos = to;
        if (!item.isShow) return;
        if (refreshPos != null) refreshPos(item.obj, item.key, item.index, to);
        else item.obj.Rect.AnchoredPosition = to;
    }

    void FitContent()
    {
        float length = (poolList.Count > 0 ? EndOf(poolList[^1]) : startSpace) + endSpace;
        parent.SizeDelta = isHorizontal ? parent.SizeDelta with { x = length } : parent.SizeDelta with { y = length };
    }

    /// <param name="isDelete">Destroys the parked objects too.</param>
    public void Clear(bool isDelete)
    {
        ParkAll();
        poolList.Clear();
        (leftIndex, rightIndex, lastPos, needSort) = (NoWindow, NoWindow, 0, true);
        if (!isDelete) return;
        foreach (Stack<SceneObject> parked in unUseObjPoolDic.Values)
            while (parked.TryPop(out SceneObject obj)) EngineObject.Destroy(obj);
    }

    public Item[] GetAllVisibleItem() => [.. shown];

    /// <summary>The shown item of this key that is nearest the middle of the view.</summary>
    public Item GetCenterItem(string key)
    {
        float middle = ViewStart + ViewLength / 2;
        return shown.Where(item => item.key == key).OrderBy(StartOf).MinBy(item => Math.Abs((StartOf(item) + EndOf(item)) / 2 - middle));
    }

    public Item GetItemByIndex(int position) => poolList.ElementAtOrDefault(position);
    public Vector2 GetItemPosition(int position) => GetItemByIndex(position)?.pos ?? Vector2.zero;
    public Vector2 GetItemPosition(string key, int index) => GetItemPosition(PositionOf(key, index));

    /// <summary>An object of the owner's in the content, to be shown only while it is in view.</summary>
    public void AddToOtherRefreshObj(string key, SceneObject obj) => otherRefreshList.TryAdd(key, obj);
    public void RemoveOtherRefreshObj(string key) => otherRefreshList.Remove(key);
}
