using CSUtils;
using StageEngine;
using StgUtils;

namespace UI00;

static class CardPool
{
    /// <summary>What every list does with a card that it gets back: hides and renames it, and destroys those that are too many.</summary>
    public static void ParkAndDestroy<TKey, TCard>(CObjectPool<TKey, TCard> pool, Func<TCard, UiRect> rootOf, Func<TKey, string> parkedName)
    {
        pool.onObjDeathEvent = (key, card) =>
        {
            rootOf(card).Object.Active = false;
            rootOf(card).Name = parkedName(key);
        };
        pool.onObjDestroyEvent = (_, card) => CObject.DestroyImmediate(rootOf(card).Object);
    }
}
