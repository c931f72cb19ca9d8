namespace CServer;

public static class CExtend_List
{
    /// <summary>A new list with the same items in a random order.</summary>
    public static List<T> FRandomSort<T>(this List<T> list) => [.. list.Shuffle()];
}
