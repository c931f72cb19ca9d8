/*
 * Matches live objects to the part of the flow in view, with leftIndex and rightIndex bounding the
 * examined run of poolList. Refresh measures the movement since lastPos, then either searches anew
 * through FindWindow or extends the run at one edge. Show takes a parked object of the item's key
 * or copies its prefab, and Park puts it back. The walks stop at the first item beyond the view,
 * so they rely on poolList being ordered along the flow.
 */
using StageEngine;

namespace CSAppScripts;

// Which items have objects. Only the edges of the shown run are walked, unless the content has jumped.
public sealed partial class RefreshPool
{
    /// <param name="refreshDir">1 looks for new items ahead, -1 behind, anything else where the content has moved to.</param>
    public void Refresh(bool farceRefreshAll = false, int refreshDir = 0)
    {
        // Items that start level are ordered across the flow: left to right in a vertical list,
        // top to bottom in a horizontal one, where y falls downwards.
        if (needSort) poolList = [.. poolList.OrderBy(StartOf).ThenBy(item => isHorizontal ? -item.pos.y : item.pos.x)];
        needSort = false;
        RefreshOthers();
        if (farceRefreshAll) FarceRefreshAll();

        float moved = ViewStart - lastPos;
        lastPos = ViewStart;
        if (Math.Abs(moved) > ViewLength || leftIndex == NoWindow) FindWindow();
        else if (refreshDir == 1 || refreshDir != -1 && moved >= 0) WalkForward();
        else WalkBackward();
    }

    /// <summary>Fills every shown object again.</summary>
    public void FarceRefreshAll()
    {
        foreach (Item item in shown.ToArray()) onItemInit?.Invoke(item.obj, item.key, item.index);
    }

    void RefreshBothEdges()
    {
        Refresh(false, 1);
        Refresh(false, -1);
    }

    void FindWindow()
    {
        ParkAll();
        float start = ViewStart, end = ViewEnd;
        // If nothing overlaps the view, both edges become NoWindow and the next Refresh searches
        // again.
        leftIndex = rightIndex = poolList.FindIndex(item => StartOf(item) < end && EndOf(item) > start);
        if (leftIndex != NoWindow) WalkForward();
    }

    void WalkForward()
    {
        // Starts at the edge itself, which may be parked. When a view 100 long moves from 0 to 60
        // over items of 50 without space, the run 0 to 2 becomes 0 to 3, with item 0 parked as its
        // left edge.
        for (int i = rightIndex; i < poolList.Count && StartOf(poolList[i]) <= ViewEnd; i++)
        {
            Show(rightIndex = i);
            for (int j = leftIndex; j <= rightIndex && EndOf(poolList[j]) <= ViewStart; j++) Park(poolList[leftIndex = j]);
        }
    }

    void WalkBackward()
    {
        for (int i = leftIndex; i >= 0 && EndOf(poolList[i]) >= ViewStart; i--)
        {
            Show(leftIndex = i);
            for (int j = rightIndex; j >= leftIndex && StartOf(poolList[j]) >= ViewEnd; j--) Park(poolList[rightIndex = j]);
        }
    }

    void Show(int position)
    {
        Item item = poolList[position];
        if (item.isShow) return;
        if (!unUseObjPoolDic[item.key].TryPop(out SceneObject obj)) obj = EngineObject.Copy(prefabsDic[item.key], parent);
        // Cuts off the number from an earlier use; without an arrow IndexOf gives -1, and the
        // whole name is kept.
        obj.Name = $"{position}➜{obj.Name[(obj.Name.IndexOf('➜') + 1)..]}";
        UiRect rect = obj.Rect;
        rect.Pivot = new Vector2(0, 1);
        rect.LocalScale = Vector3.one;
        rect.AnchoredPosition3D = item.pos;
        rect.SizeDelta = item.size;
        obj.Active = true;
        (item.obj, item.isShow) = (obj, true);
        shown.Add(item);
        onItemInit?.Invoke(obj, item.key, item.index);
    }

    void Park(Item item)
    {
        if (!item.isShow) return;
        // Called while the item still has its active object, so the owner can undo what it set up.
        onItemRemove?.Invoke(item.obj, item.key, item.index);
        item.obj.Active = false;
        unUseObjPoolDic[item.key].Push(item.obj);
        (item.obj, item.isShow) = (null, false);
        shown.Remove(item);
    }

    void ParkAll()
    {
        // Park removes from shown, so the loop needs a copy.
        foreach (Item item in shown.ToArray()) Park(item);
    }

    void RefreshOthers()
    {
        foreach (SceneObject other in otherRefreshList.Values)
        {
            if (other == null) continue;
            float start = Along(other.Rect.AnchoredPosition), end = start + Extent(other.Rect.Size);
            // An object that merely touches an edge of the view meets neither test and keeps its
            // state.
            if (end < ViewStart || start > ViewEnd) other.Active = false;
            else if (start < ViewEnd && end > ViewStart) other.Active = true;
        }
    }
}
