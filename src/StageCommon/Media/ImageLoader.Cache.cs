/*
 * Keeps loaded sprites by address in a stack of cache levels, where lookups, additions and
 * clearing work on the top level only. Each level pairs a dictionary with a list of addresses in
 * order of use, which decides what is freed first. The record of which objects were given a
 * picture is shared by all levels.
 */
using CSUtils;
using StageEngine;

namespace StgComm;

public sealed partial class ImageLoader
{
    readonly Stack<Dictionary<string, Sprite>> imageMemoryCacheDicStack = new([[]]);
    readonly Stack<List<string>> imageMemoryListStack = new([[]]);
    readonly Dictionary<string, HashSet<EngineObject>> referenceDic = [];

    Dictionary<string, Sprite> imageMemoryCacheDic => imageMemoryCacheDicStack.Peek();
    /// <summary>Used longest ago first.</summary>
    List<string> imageMemoryList => imageMemoryListStack.Peek();

    Sprite Keep(string url, Texture texture)
    {
        // Removing the address first moves a repeated one to the end, so it counts as just used
        // and is listed once.
        imageMemoryList.Remove(url);
        imageMemoryList.Add(url);
        return imageMemoryCacheDic[url] = MakeSprite(texture);
    }

    public void ReferenceDic_Add(string url, EngineObject image)
    {
        if (!referenceDic.TryGetValue(url, out HashSet<EngineObject> users)) referenceDic[url] = users = [];
        users.Add(image);
    }

    /// <summary>Frees the pictures that no living object was given.</summary>
    public void ReferenceDic_Clear()
    {
        CLog.E(tag, "ImageLoader.ReferenceDic_Clear...清除全部....非引用图片", false);
        // Only addresses with a recorded user are looked at, so a picture that was merely
        // preloaded stays. The array lets the loop remove entries while it runs.
        foreach (string url in referenceDic.Where(e => e.Value.All(user => user == null)).Select(e => e.Key).ToArray())
        {
            referenceDic.Remove(url);
            if (imageMemoryCacheDic.Remove(url, out Sprite sprite)) Free(sprite);
        }
    }

    /// <summary>Frees the pictures that came from files.</summary>
    public void clearMemoryCache()
    {
        CLog.E(tag, "ImageLoader.clearMemoryCache...清除全部....非引用图片", false);
        foreach (string url in imageMemoryCacheDic.Keys.Where(u => !u.StartsWith("http", StringComparison.Ordinal)).ToArray())
            if (imageMemoryCacheDic.Remove(url, out Sprite sprite)) Free(sprite);
    }

    /// <summary>What loads from now on goes with this level.</summary>
    public void CreateSPCacheStack()
    {
        imageMemoryCacheDicStack.Push([]);
        imageMemoryListStack.Push([]);
    }

    public void RemoveSPCacheStack()
    {
        // The bottom level has to stay, since each access peeks at the stack.
        if (imageMemoryCacheDicStack.Count < 2) return;
        clearMemoryStackCache(-1);
        imageMemoryCacheDicStack.Pop();
        imageMemoryListStack.Pop();
    }

    /// <summary>Frees what was used longest ago until so many are left; all with -1.</summary>
    public void clearMemoryStackCache(int imgCacheNum)
    {
        CLog.E(tag, "ImageLoader.clearMemoryStackCache...清除全部....非引用图片", false);
        // With 5 addresses and 3 to keep, surplus is 2. An address whose sprite is already gone is
        // skipped without lowering surplus.
        int surplus = imgCacheNum == -1 ? imageMemoryList.Count : imageMemoryList.Count - imgCacheNum, at = 0;
        for (; surplus > 0 && at < imageMemoryList.Count; at++)
        {
            if (!imageMemoryCacheDic.Remove(imageMemoryList[at], out Sprite sprite)) continue;
            Free(sprite);
            imageMemoryList[at] = null;
            surplus--;
        }
        imageMemoryList.RemoveAll(url => url == null);
    }

    /// <summary>
    /// The texture goes first because it is reached through the sprite.
    /// </summary>
    static void Free(Sprite sprite)
    {
        if (sprite == null) return;
        EngineObject.DestroyNow(sprite.Texture);
        EngineObject.DestroyNow(sprite);
    }
}
