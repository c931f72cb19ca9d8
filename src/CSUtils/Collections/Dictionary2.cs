namespace CSUtils;

/// <summary>A dictionary with two keys.</summary>
public class Dictionary2<TKey1, TKey2, TValue>
{
    const string tag = "Dictionary2";

    public Dictionary<TKey1, Dictionary<TKey2, TValue>> _dic = [];

    public TValue this[TKey1 key1, TKey2 key2]
    {
        get
        {
            Dictionary<TKey2, TValue> inner = this[key1];
            if (!inner.ContainsKey(key2)) CLog.Ex(tag, $"k2不存在....{key2}");
            return inner[key2];
        }
        set
        {
            if (!_dic.TryGetValue(key1, out var inner)) _dic[key1] = inner = [];
            inner[key2] = value;
        }
    }

    public Dictionary<TKey2, TValue> this[TKey1 key1]
    {
        get
        {
            if (!_dic.ContainsKey(key1)) CLog.Ex(tag, $"k1不存在....{key1}");
            return _dic[key1];
        }
        set => _dic[key1] = value;
    }

    public TKey1[] Keys => [.. _dic.Keys];
    public Dictionary<TKey2, TValue>[] Values => [.. _dic.Values];
    public bool ContainsKey(TKey1 key1) => _dic.ContainsKey(key1);
    public bool ContainsKey(TKey1 key1, TKey2 key2) => _dic.TryGetValue(key1, out var inner) && inner.ContainsKey(key2);
    public bool Remove(TKey1 key1) => _dic.Remove(key1);
    public bool Remove(TKey1 key1, TKey2 key2) => _dic.TryGetValue(key1, out var inner) && inner.Remove(key2);
}
