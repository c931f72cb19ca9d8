using CSUtils;

namespace StgComm;

/// <summary>A stored search for ids: the parts that are not 0 are fixed, the next one lies in a range.</summary>
public sealed class ArtFindPrefab(int a, int b, int c, string type, int dMin, int dMax)
{
    public int findA = a, findB = b, findC = c;
    public string typeStr = type;
    public int dMin = dMin, dMax = dMax;

    public ArtFindPrefab() : this(0, 0, 0, null, 0, 0) { }

    public CInt4[] FindPrefab()
    {
        Type kind = CBaseType.GetStrType(typeStr);
        if (findC != 0) return MainAssetsManager.FindPrefabArrayD(findA, findB, findC, kind, dMin, dMax);
        if (findB != 0) return MainAssetsManager.FindPrefabArrayC(findA, findB, kind, dMin, dMax);
        if (findA != 0) return MainAssetsManager.FindPrefabArrayB(findA, kind, dMin, dMax);
        return MainAssetsManager.FindPrefabArrayA(kind, dMin, dMax);
    }
}
