/*
 * Searches the ids in the shared asset data by their leading parts and a range for the next one.
 * The four public searches differ only in how many parts they fix; each hands a filter and a part
 * selector to Find, which draws its candidates from IdsOf. The typed ones pass the result through
 * Told, which logs an empty one.
 */
using CSUtils;
using StageEngine;

namespace StgComm;

public static partial class MainAssetsManager
{
    // Ids whose fixed parts match and whose next part lies in a range, both ends included.

    public static CInt4[] FindPrefabArrayA(int aMin, int aMax) => Find(null, _ => true, id => id.a, ref aMin, ref aMax, -256, 256);

    public static CInt4[] FindPrefabArrayA(Type type, int aMin, int aMax)
    {
        // Find changes the range by reference, so the message below shows the limits that were
        // really used.
        CInt4[] found = Find(type, _ => true, id => id.a, ref aMin, ref aMax, -256, 256);
        return Told(found, $"FindPrefabArrayA..数据获取为空.......{type}....{aMin}/{aMax}");
    }

    public static CInt4[] FindPrefabArrayB(int a, Type type, int bMin, int bMax)
    {
        CInt4[] found = Find(type, id => id.a == a, id => id.b, ref bMin, ref bMax, 0, 32);
        return Told(found, $"FindPrefabArrayB..数据获取为空....{a}...{type}....{bMin}/{bMax}");
    }

    public static CInt4[] FindPrefabArrayC(int a, int b, Type type, int cMin, int cMax)
    {
        CInt4[] found = Find(type, id => id.a == a && id.b == b, id => id.c, ref cMin, ref cMax, 0, 512);
        return Told(found, $"FindPrefabArrayC..数据获取为空....{a}_{b}...{type}....{cMin}/{cMax}");
    }

    public static CInt4[] FindPrefabArrayD(int a, int b, int c, Type type, int dMin, int dMax)
    {
        CInt4[] found = Find(type, id => id.a == a && id.b == b && id.c == c, id => id.d, ref dMin, ref dMax, 0, 512);
        return Told(found, $"FindPrefabArrayD..数据获取为空...{a}_{b}_{c}....{type}....{dMin}/{dMax}");
    }

    static CInt4[] Find(Type type, Func<CInt4, bool> matches, Func<CInt4, int> part, ref int min, ref int max, int defaultMin,
        int defaultMax)
    {
        // Two zeros mean that no range was given: for part b that becomes 0 to 32. A maximum below
        // the minimum is raised to it, so 5 and 0 search for 5 alone.
        if (min == 0 && max == 0) (min, max) = (defaultMin, defaultMax);
        if (max < min) max = min;
        (int from, int to) = (min, max);
        // The range is held in locals because a lambda cannot capture ref parameters.
        return [.. IdsOf(type).Where(id => matches(id) && part(id) >= from && part(id) <= to)];
    }

    /// <summary>
    /// Without a type, all ids in m_onlyPath_abDic are candidates. For sprites the ids of atlases
    /// are added, since a sprite may lie in one; an id listed under both types comes twice.
    /// </summary>
    static IEnumerable<CInt4> IdsOf(Type type)
    {
        if (type == null) return data.m_onlyPath_abDic.Keys;
        IEnumerable<CInt4> ids = data.m_type_onlyPath_objDic.GetValueOrDefault(type)?.Keys ?? Enumerable.Empty<CInt4>();
        bool mayBeInAtlas = type == typeof(Sprite) && data.m_type_onlyPath_objDic.ContainsKey(typeof(SpriteAtlas));
        return mayBeInAtlas ? ids.Concat(data.m_type_onlyPath_objDic[typeof(SpriteAtlas)].Keys) : ids;
    }

    static CInt4[] Told(CInt4[] found, string whenEmpty)
    {
        if (found.Length == 0) CLog.Ee(tag, whenEmpty);
        return found;
    }
}
