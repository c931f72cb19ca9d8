/*
 * Lends out objects of several kinds and takes them back for reuse, keeping one list of free and
 * one of lent objects for each kind. In CObjectPool the owner supplies callbacks: GetObj makes a
 * batch when no free object is left, SetToDeathList brings objects back, and IUpdate, driven by
 * the owner's clock, destroys the free objects of kinds that went unused. The create callback must
 * be installed before the first GetObj. CWeObjectPool runs the same cycle with objects that
 * construct themselves, without callbacks, clock or limits. The lists have no locks, so one thread
 * at a time may use a pool.
 */
namespace CSUtils;

/// <summary>The objects of one kind. Free ones are called dead.</summary>
public sealed class CPool<TCategory, TObj>(TCategory key)
{
    public TCategory key = key;
    /// <summary>Oldest first.</summary>
    public List<TObj> deathList = [];
    public List<TObj> useList = [];
    /// <summary>The most free objects that are kept.</summary>
    public int o_Max存活Number = 20;
    /// <summary>Free objects go when none was taken for so long.</summary>
    public float o_Max存活Time = 160;
    /// <summary>
    /// Clock value at the last GetObj. Returning an object doesn't move it, so idle time counts
    /// from the last taking.
    /// </summary>
    public float o_useTime;
}

/// <summary>Keeps short-lived objects of several kinds for reuse. Its owner installs how one is made, parked and destroyed.</summary>
public class CObjectPool<TCategory, TObj>
{
    const string tag = "CObjectPool";

    /// <summary>
    /// Needed by GetObj and by the return of a single object; the other two callbacks may stay
    /// null.
    /// </summary>
    public Func<TCategory, TObj> onObjCreateEvent;
    /// <summary>
    /// Runs first on each return, before the lists change, and also for an object that turns out to
    /// be free already.
    /// </summary>
    public Action<TCategory, TObj> onObjDeathEvent;
    public Action<TCategory, TObj> onObjDestroyEvent;
    public Dictionary<TCategory, CPool<TCategory, TObj>> o_poolDic = [];
    float currentTime, last_refreshTime;

    CPool<TCategory, TObj> PoolOf(TCategory key)
    {
        if (!o_poolDic.TryGetValue(key, out var pool)) o_poolDic[key] = pool = new(key);
        return pool;
    }

    public virtual TObj GetObj(TCategory typeKey, int batchCreateNumber = 5)
    {
        if (typeKey == null) return Refuse("错误_onlyId == null ");
        if (onObjCreateEvent == null) return Refuse("错误_对象池创建事件不能为null " + typeof(TObj).FullName);
        CPool<TCategory, TObj> pool = PoolOf(typeKey);
        if (pool.deathList.Count == 0)
        {
            // Makes a whole batch, of 3 if the caller's number is zero or negative. The batch
            // isn't held to o_Max存活Number, which counts only when objects come back.
            for (int left = batchCreateNumber > 0 ? batchCreateNumber : 3; left > 0; left--)
            {
                TObj made = onObjCreateEvent(typeKey);
                // Equals(null) also catches an object whose type overrides Equals to pass as null
                // though the reference is set. Objects made earlier in the batch stay free for the
                // next call.
                if (made == null || made.Equals(null)) return Refuse($"对象池创建物体==null {typeKey}");
                pool.deathList.Add(made);
            }
        }
        TObj obj = pool.deathList[0];
        pool.deathList.RemoveAt(0);
        pool.useList.Add(obj);
        pool.o_useTime = currentTime;
        return obj;
    }

    static TObj Refuse(string message)
    {
        CLog.Ex(tag, message);
        return default;
    }

    public virtual void SetToDeathList(TCategory typeKey, TObj obj, bool repeatDeathIsError = true)
    {
        if (typeKey == null) CLog.Ex(tag, "错误_对象池死亡事件___assetsOnlyPath不能为null ");
        else if (obj == null) CLog.Ex(tag, "错误_对象池死亡事件___value不能为null ");
        else if (onObjCreateEvent == null) CLog.Ex(tag, "错误_对象池死亡事件__d_ObjCreateEvent不能为null " + typeof(TObj).FullName);
        else
        {
            // Must be asked before PoolOf, which adds a missing kind.
            if (!o_poolDic.ContainsKey(typeKey))
                CLog.Ex(tag, $"错误_对象池死亡事件...莫名其妙出现的对象__未使用对象池创建却往死亡对象池里添加...{typeKey}....{typeof(TObj).FullName}");
            Return(PoolOf(typeKey), obj, repeatDeathIsError);
        }
    }

    /// <summary>Returns everything of this kind that is in use.</summary>
    public virtual void SetToDeathList(TCategory typeKey, bool repeatDeathIsError = true)
    {
        if (typeKey == null) CLog.Ex(tag, "错误_对象池死亡事件___assetsOnlyPath不能为null ");
        else if (o_poolDic.TryGetValue(typeKey, out var pool)) ReturnAll(pool, repeatDeathIsError);
    }

    /// <summary>Returns everything that is in use.</summary>
    public virtual void SetToDeathList(bool repeatDeathIsError = true)
    {
        foreach (var pool in o_poolDic.Values.ToArray()) ReturnAll(pool, repeatDeathIsError);
    }

    void ReturnAll(CPool<TCategory, TObj> pool, bool repeatDeathIsError)
    {
        // Return takes the object out of useList, and a list changed during its own foreach
        // throws, hence the copy.
        foreach (TObj obj in pool.useList.ToArray()) Return(pool, obj, repeatDeathIsError);
    }

    void Return(CPool<TCategory, TObj> pool, TObj obj, bool repeatDeathIsError)
    {
        onObjDeathEvent?.Invoke(pool.key, obj);
        pool.useList.Remove(obj);
        // An object listed twice would be lent to two users, so this is tested before adding. With
        // the limit at 20, a return that finds 20 free objects goes to onObjDestroyEvent instead.
        if (pool.deathList.Contains(obj))
        {
            if (repeatDeathIsError) CLog.Ex(tag, $"对象池__元素重复死亡_____{typeof(TObj).Name}_______{pool.key}___{obj.GetHashCode()}_");
        }
        else if (pool.deathList.Count < pool.o_Max存活Number) pool.deathList.Add(obj);
        else onObjDestroyEvent?.Invoke(pool.key, obj);
    }

    /// <summary>
    /// Creates the pool if needed, so limits can be set before the first object is taken. A lower
    /// number doesn't trim the free list at once; it acts on later returns.
    /// </summary>
    public virtual void SetInfo(TCategory onlyId, int maxSurvivalNumber, float maxSurvivalTime)
    {
        CPool<TCategory, TObj> pool = PoolOf(onlyId);
        pool.o_Max存活Number = maxSurvivalNumber;
        pool.o_Max存活Time = maxSurvivalTime;
    }

    /// <summary>The owner's clock; what was not used for long is destroyed.</summary>
    public virtual void IUpdate(float currentTime)
    {
        this.currentTime = currentTime;
        // After a pass at 10.0, a call at 10.9 only stores the time for GetObj to stamp.
        if (currentTime - last_refreshTime < 1) return;
        last_refreshTime = currentTime;
        foreach (var pool in o_poolDic.Values.ToArray())
        {
            if (currentTime - pool.o_useTime <= pool.o_Max存活Time) continue;
            DestroyFree(pool);
            // A kind with objects in use keeps its pool, so that their return still finds it.
            if (pool.useList.Count == 0) o_poolDic.Remove(pool.key);
        }
    }

    void DestroyFree(CPool<TCategory, TObj> pool)
    {
        // Emptied before the callbacks run, so that a callback which asks the pool for an object
        // can't get one that is about to be destroyed.
        TObj[] free = [.. pool.deathList];
        pool.deathList.Clear();
        foreach (TObj obj in free) onObjDestroyEvent?.Invoke(pool.key, obj);
    }

    /// <summary>Drops these kinds. What is in use belongs to its users.</summary>
    public virtual void Clear(params TCategory[] onlyIds)
    {
        foreach (TCategory id in onlyIds)
            if (o_poolDic.Remove(id, out var pool)) DestroyFree(pool);
    }

    /// <summary>
    /// A call without arguments binds here and not to the params overload, which would get an empty
    /// array and clear nothing.
    /// </summary>
    public virtual void Clear()
    {
        foreach (var pool in o_poolDic.Values.ToArray()) DestroyFree(pool);
        o_poolDic.Clear();
    }
}

/// <summary>
/// Init runs once, right after construction; a value that is reused doesn't get it again.
/// </summary>
public interface IWeObjectPool<TCategory>
{
    /// <summary>Tells a new value the kind it was made for.</summary>
    void Init(TCategory onlyId);
}

/// <summary>The simpler pool: values make themselves, and all are kept.</summary>
public class CWeObjectPool<TCategory, TValue> where TValue : class
{
    const string tag = "CWeObjectPool0";

    public Dictionary<TCategory, List<TValue>> deathDic = [], useDic = [];

    static List<TValue> ListOf(Dictionary<TCategory, List<TValue>> dic, TCategory key)
    {
        if (!dic.TryGetValue(key, out List<TValue> list)) dic[key] = list = [];
        return list;
    }

    public class2T GetObj<class2T>(TCategory onlyId, int batchCreateNumber = 5)
        where class2T : class, TValue, IWeObjectPool<TCategory>, new()
    {
        List<TValue> free = ListOf(deathDic, onlyId);
        for (int left = free.Count > 0 ? 0 : batchCreateNumber > 0 ? batchCreateNumber : 3; left > 0; left--)
        {
            var made = new class2T();
            made.Init(onlyId);
            free.Add(made);
        }
        TValue value = free[0];
        free.RemoveAt(0);
        ListOf(useDic, onlyId).Add(value);
        // The free list is found by the id alone, so an id must go with one class2T; a free value
        // of another class makes this cast throw.
        return (class2T)value;
    }

    public void SetToDeathList(TCategory onlyId, TValue obj)
    {
        if (onlyId == null) CLog.E(tag, "错误_对象池死亡事件___assetsOnlyPath不能为null ");
        else if (obj == null) CLog.E(tag, "错误_对象池死亡事件___obj不能为null ");
        else if (ListOf(deathDic, onlyId).Contains(obj))
            CLog.E(tag, $"对象池__元素重复死亡_____{typeof(TValue).Name}_______{onlyId}___{obj.GetHashCode()}_");
        else
        {
            ListOf(useDic, onlyId).Remove(obj);
            // The Contains test above went through ListOf, which created the entry if it was
            // missing, so this lookup finds it.
            deathDic[onlyId].Add(obj);
        }
    }

    public virtual void Clear()
    {
        deathDic.Clear();
        useDic.Clear();
    }
}
