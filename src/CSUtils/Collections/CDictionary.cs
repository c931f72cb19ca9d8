namespace CSUtils;

public static class CDictionary
{
    public static Dictionary<TK, TV> Clone<TK, TV>(Dictionary<TK, TV> dic) => new(dic);
}
