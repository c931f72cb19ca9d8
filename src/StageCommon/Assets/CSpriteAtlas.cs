/*
 * Wraps a list of sprites in two lookups, by name and by the id read from the name. GetSpriteAtlas
 * is the way in for atlases: it answers from a static cache by path, or loads the atlas and caches
 * the new wrapper. GetObj wraps a loose array instead, which has no atlas and is not cached.
 * FrameLoop's Beginning event empties the cache.
 */
using CSUtils;
using StageEngine;
using StgUtils;

namespace StgComm;

/// <summary>Sprites by name, and by id where the name is one.</summary>
public sealed class CSpriteAtlas
{
    const string tag = "CSpriteAtlas";
    static readonly Dictionary<string, CSpriteAtlas> m_assetsPath_spriteAtlasDic = [];

    readonly Dictionary<CInt4, Sprite> int4Dic = [];
    readonly Dictionary<string, Sprite> nameDic = [];

    static CSpriteAtlas() => FrameLoop.Beginning += m_assetsPath_spriteAtlasDic.Clear;

    CSpriteAtlas(Sprite[] sprites) => Init(sprites);

    public CSpriteAtlas(string spriteAtlasPath, SpriteAtlas atlas) : this(atlas == null ? [] : [.. atlas.All])
    {
        this.atlas = atlas;
        m_assetsPath_spriteAtlasDic[spriteAtlasPath] = this;
    }

    public SpriteAtlas atlas { get; }
    public Sprite[] spriteArr { get; private set; }

    /// <summary>Empty when there is no such atlas; it is looked for again next time, when its art set may have come.</summary>
    public static CSpriteAtlas GetSpriteAtlas(string spriteAtlasPath, AssetBundleData data)
    {
        // An entry whose atlas is null does not count as known, so the load below is tried again
        // and its result replaces the entry.
        if (m_assetsPath_spriteAtlasDic.TryGetValue(spriteAtlasPath, out CSpriteAtlas known) && known.atlas != null) return known;
        var loaded = data.Load<SpriteAtlas>(spriteAtlasPath);
        return new(spriteAtlasPath, loaded != null ? loaded : data.GetBuiltinResource<SpriteAtlas>(spriteAtlasPath));
    }

    public static CSpriteAtlas GetObj(Sprite[] spriteArr) => new(spriteArr);

    public void Init(Sprite[] spriteArr)
    {
        this.spriteArr = spriteArr;
        // Of two sprites with the same name the later one wins. Only names that give a non-null id
        // can also be found by CInt4.
        foreach (Sprite sprite in spriteArr)
        {
            nameDic[sprite.Name] = sprite;
            if (CInt4.Get(sprite.Name) is var id && id.isNoNull()) int4Dic[id] = sprite;
        }
    }

    public bool HasKey(string name) => nameDic.ContainsKey(name);
    public Sprite GetSprite(CInt4 onlyPath) => Find(int4Dic, onlyPath);
    public Sprite GetSprite(string name) => Find(nameDic, name);

    /// <summary>
    /// A missing key is logged and gives null, so callers have to check the result.
    /// </summary>
    static Sprite Find<T>(Dictionary<T, Sprite> sprites, T key)
    {
        if (!sprites.TryGetValue(key, out Sprite sprite)) CLog.E(tag, $"错误_要访问的图标不存在_..........{key}");
        return sprite;
    }
}
