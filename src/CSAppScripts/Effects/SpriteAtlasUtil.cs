/*
 * Wraps a sprite atlas with a lookup by name and caches the wrappers by path. GetSpriteAtlas is
 * the way in, as the constructor is private: it answers from the cache or tries three sources in
 * turn, and the first hit wins. The cache is emptied whenever FrameLoop.Beginning is raised.
 */
using CSUtils;
using StageEngine;
using StgComm;

namespace CSAppScripts;

/// <summary>The pictures of an atlas by name. Each atlas is looked for once: with the games, the app, then the packaged files.</summary>
public sealed class SpriteAtlasUtil
{
    static readonly Dictionary<string, SpriteAtlasUtil> name_spriteAtlasDic = [];

    static SpriteAtlasUtil() => FrameLoop.Beginning += Clear;

    public readonly SpriteAtlas atlas;
    public readonly Sprite[] Array;
    readonly Dictionary<string, Sprite> nameDic = [];

    SpriteAtlasUtil(SpriteAtlas atlas)
    {
        this.atlas = atlas;
        Array = [.. atlas.All];
        for (int i = 0; i < Array.Length; i++)
        {
            // The "(Clone)" mark is cut off so that callers can ask by the plain name. If two
            // sprites then share a name, the later one wins here, while Array keeps both.
            nameDic[Array[i].Name.Replace("(Clone)", "", StringComparison.Ordinal)] = Array[i];
            CLog.i(nameof(SpriteAtlasUtil), $"{atlas.Name}_初始化图集_________________{i}____{Array[i].Name}", false);
        }
    }

    /// <summary>Null when nobody has such an atlas.</summary>
    public static SpriteAtlasUtil GetSpriteAtlas(string spriteAtlasPath)
    {
        if (name_spriteAtlasDic.TryGetValue(spriteAtlasPath, out SpriteAtlasUtil known)) return known;
        SpriteAtlas atlas = MainAssetsManager.LittleGame.Load<SpriteAtlas>(spriteAtlasPath);
        if (atlas == null) atlas = MainAssetsManager.Load<SpriteAtlas>(spriteAtlasPath, "", true);
        if (atlas == null) atlas = MainAssetsManager.GetBuiltinResource<SpriteAtlas>(spriteAtlasPath);
        // Only a hit is stored. A path that found nothing is searched again on the next request,
        // so an atlas that arrives later can still be found.
        return atlas == null ? null : name_spriteAtlasDic[spriteAtlasPath] = new SpriteAtlasUtil(atlas);
    }

    /// <summary>
    /// Null for an unknown name. The empty test comes first because a dictionary throws on a null
    /// key.
    /// </summary>
    public Sprite GetSprite(string name) => string.IsNullOrEmpty(name) ? null : nameDic.GetValueOrDefault(name);

    /// <summary>
    /// Forgets the wrappers but releases nothing: one already handed out keeps its atlas and
    /// sprites, and the next request builds another.
    /// </summary>
    public static void Clear() => name_spriteAtlasDic.Clear();
}
