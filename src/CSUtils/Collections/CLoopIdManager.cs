namespace CSUtils;

/// <summary>Numbers the runs started on an object: the newest makes every older one stale.</summary>
public sealed class CLoopIdManager
{
    const int highest = 2147483637;
    readonly Dictionary<int, int> objHashCode_moveIdDic = [];

    public int ResetLoopId(int objHashCode, string tagStr = "")
    {
        int last = objHashCode_moveIdDic.GetValueOrDefault(objHashCode);
        return objHashCode_moveIdDic[objHashCode] = last < highest ? last + 1 : -highest - 1;
    }

    public bool isEqual(int objHashCode, int moveId, string tagStr = "") =>
        objHashCode_moveIdDic.TryGetValue(objHashCode, out int current) && current == moveId;
    public void Clear() => objHashCode_moveIdDic.Clear();
}
