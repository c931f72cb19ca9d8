/*
 * Holds the art sets by number in one static dictionary, which the static constructor fills before
 * the class is first used. Making a CArt is enough to register it, so callers only look sets up:
 * GetArt finds one by number, and GetArtName builds on it to give the folder name.
 */
using CSUtils;

namespace StgComm;

/// <summary>A group of bundles that is fetched by itself.</summary>
public sealed class CArt
{
    public const int ab = -1, art00 = 0, art01 = 1, art02 = 2, art03 = 3, art04 = 4, art05 = 5, art06 = 6, art07 = 7;
    public const int art24 = 24, art25 = 25, art32 = 32, art33 = 33, art34 = 34, art35 = 35;

    /// <summary>
    /// GetAllArtIndex gives the numbers in the order of registration, so it starts with ab, which
    /// is -1.
    /// </summary>
    static readonly OrderedDictionary<int, CArt> artIndex_ArtDic = [];

    static CArt()
    {
        _ = new CArt("AssetBundles", ab);
        _ = new CArt("StgCore", art00);
        _ = new CArt("Art01", art01);
        _ = new CArt("Art02_LowPoly", art02);
        _ = new CArt("Art03_Effect", art03);
        _ = new CArt("Art04_Effect", art04);
        _ = new CArt("Art05_Cartoon", art05);
        _ = new CArt("Art06_Seabed", art06);
        _ = new CArt("Art07_2D", art07);
        _ = new CArt("Art24_Scene", art24);
        _ = new CArt("Art25_Night", art25);
        _ = new CArt("Art32_Role", art32);
        _ = new CArt("Art33_moba", art33);
        _ = new CArt("Art34_Animal", art34);
        _ = new CArt("Art35_mmo", art35);
    }

    /// <summary>A set is known from the moment it is made.</summary>
    public CArt(string fullName, int artType)
    {
        (this.fullName, artIndex) = (fullName, artType);
        // A number that is already known gets the new set in its old place in the order.
        artIndex_ArtDic[artType] = this;
    }

    public string fullName { get; }
    public int artIndex { get; }
    /// <summary>Its folder, on the server and here.</summary>
    public string name => fullName.Split('_')[0];

    public static CArt GetArt(int artIndex)
    {
        // A miss is logged and leaves art null, which GetArtName turns into an empty string.
        if (!artIndex_ArtDic.TryGetValue(artIndex, out CArt art)) CLog.Ex("CArtInfo", $"Art类型不存在.......{artIndex}");
        return art;
    }

    public static string GetArtName(int artIndex) => GetArt(artIndex)?.name ?? "";
    public static int[] GetAllArtIndex() => [.. artIndex_ArtDic.Keys];
}
