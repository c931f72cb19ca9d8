using com.quorble.BGT;

namespace CSAppScripts;

/// <summary>Index and offset -1 mean every item of the row's present run.</summary>
public delegate void ReuseLayoutItemDelegate(string key, int index, float offset);

/// <summary>Tells its owner which items of its rows to make and to remove while they scroll sideways.</summary>
public sealed class ReuseLayoutController
{
    sealed record Row(float ViewportWidth, float[] Offsets);

    public ReuseLayoutItemDelegate onItemCreateCallback, onItemRemoveCallback;
    public float reuseScale = 1.1f;
    readonly Dictionary<string, Row> rows = [];
    readonly Dictionary<string, int[]> keyItemIndexArr = [];

    /// <summary>The offsets ascend and decide alone. After a change of a row's items, <see cref="reloadLayout"/> follows.</summary>
    public void initLayout(string key, float viewportWidth, float[] itemWidthArr, float[] itemWidthOffsetArr) =>
        rows[key] = new Row(viewportWidth, itemWidthOffsetArr);

    public int[] getCurItemIndexArr(string key) => keyItemIndexArr.GetValueOrDefault(key) ?? [];

    public void reloadLayout(string key, float offsetX)
    {
        onItemRemoveCallback?.Invoke(key, -1, -1);
        int[] run = keyItemIndexArr[key] = RunAt(rows[key], offsetX);
        foreach (int index in run) Create(key, index);
    }

    public void updateLayoutWithPoint(string key, float offsetX)
    {
        if (!keyItemIndexArr.TryGetValue(key, out int[] before))
        {
            reloadLayout(key, offsetX);
            return;
        }
        int[] run = RunAt(rows[key], offsetX);
        if (BGTParse.reuse_isEqual(before, run)) return;

        if (BGTParse.reuse_calUnionLength(before, run) == 0)
        {
            onItemRemoveCallback?.Invoke(key, -1, -1);
            foreach (int index in run) Create(key, index);
        }
        else
        {
            for (int i = before[0]; i < run[0]; i++) Remove(key, i);
            for (int i = run[^1] + 1; i <= before[^1]; i++) Remove(key, i);
            for (int i = before[^1] + 1; i <= run[^1]; i++) Create(key, i);
            for (int i = before[0] - 1; i >= run[0]; i--) Create(key, i);
        }
        keyItemIndexArr[key] = run;
    }

    /// <summary>What the widened viewport covers, and one item more.</summary>
    int[] RunAt(Row row, float offsetX)
    {
        int[] run = BGTParse.reuse_createArr(offsetX, row.Offsets, row.ViewportWidth * reuseScale);
        if (run == null) return [];
        return run[^1] < row.Offsets.Length - 1 ? [.. run, run[^1] + 1] : run;
    }

    void Create(string key, int index) => onItemCreateCallback?.Invoke(key, index, rows[key].Offsets[index]);
    void Remove(string key, int index) => onItemRemoveCallback?.Invoke(key, index, rows[key].Offsets.ElementAtOrDefault(index));
}
