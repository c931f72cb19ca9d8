namespace CSUtils;

public delegate void EventFun(object[] param);

public static class CEventName
{
    /// <summary>The configuration from the network has been loaded.</summary>
    public const string cNetCfgRefresh = "e__NetCfgRefresh";
}

/// <summary>
/// Events under text keys, sent at once or, with <see cref="OnlySend"/>, delayed with at most one pending for each key.
/// A listener whose owner has been destroyed is skipped and dropped. Main thread only.
/// </summary>
public class CEventManager : Singleton<CEventManager>
{
    const string tag = "CEventManager";
    const string callObj = "callObj";

    readonly Dictionary<string, EventTable> eventKey_eventTableDic = new(50);
    EventTable[] _eventTableArr = [];
    string sendLastKey;
    double currTime;

    public bool Register(string key, EventFun fun) => Register(key, callObj, fun);

    /// <summary>A listener is held once; registering it again gives it the new owner.</summary>
    public bool Register(string key, object owner, EventFun fun)
    {
        if (string.IsNullOrEmpty(key))
        {
            CLog.Ee(tag, "Register..注册事件失败...key==null");
            return false;
        }
        if (!eventKey_eventTableDic.TryGetValue(key, out EventTable table))
        {
            eventKey_eventTableDic[key] = table = new EventTable(key);
            _eventTableArr = [.. eventKey_eventTableDic.Values];
        }
        table.EventAdd(owner, fun);
        return true;
    }

    /// <summary>Stays true when the listeners were removed one by one.</summary>
    public bool hasRegister(string key)
    {
        if (!string.IsNullOrEmpty(key)) return eventKey_eventTableDic.ContainsKey(key);
        CLog.Ee(tag, "hasRegister..失败...key==null");
        return false;
    }

    public void UnRegister(string key, EventFun fun)
    {
        if (string.IsNullOrEmpty(key) || fun == null) CLog.Ee(tag, "UnRegister..失败...key==null/fun==null");
        else if (eventKey_eventTableDic.TryGetValue(key, out EventTable table)) table.EventRemove(fun);
    }

    public void UnRegister(string key)
    {
        if (string.IsNullOrEmpty(key))
        {
            CLog.Ee(tag, "UnRegister..失败...key==null");
            return;
        }
        CLog.E(tag, "移除事件监听..........." + key);
        if (eventKey_eventTableDic.Remove(key, out EventTable table)) table.Clear();
        _eventTableArr = [.. eventKey_eventTableDic.Values];
    }

    public bool Send(string key, params object[] param)
    {
        if (Refused(key, param)) return false;
        LogSend(key, param);
        if (eventKey_eventTableDic.TryGetValue(key, out EventTable table)) table.Send(param);
        return false;
    }

    /// <summary>A later call moves the pending send only when it is due later; within one frame the first one's parameters win.</summary>
    public bool OnlySend(float delayTime, string key, params object[] param)
    {
        if (Refused(key, param) || !eventKey_eventTableDic.TryGetValue(key, out EventTable table)) return false;
        double due = currTime + delayTime;
        if (due <= table.onlySendTime) return false;
        table.onlySendTime = due;
        table.param = param;
        return false;
    }

    /// <summary>Once a frame, with growing seconds.</summary>
    public void IUpdate(double currTime)
    {
        this.currTime = currTime;
        foreach (EventTable table in _eventTableArr)
        {
            if (table.onlySendTime <= 0 || table.onlySendTime >= currTime) continue;
            object[] param = table.param;
            table.Send(param);
            LogSend(table.key, param);
        }
    }

    public void Clear()
    {
        foreach (EventTable table in _eventTableArr) table.Clear();
        eventKey_eventTableDic.Clear();
        _eventTableArr = [];
    }

    static bool Refused(string key, object[] param)
    {
        if (!string.IsNullOrEmpty(key)) return false;
        CLog.E(tag, "事件名称为null.....无法发送事件..." + key + "...." + CString.ToStr(param));
        return true;
    }

    // Keys that are sent over and over are logged once.
    void LogSend(string key, object[] param)
    {
        if (key == sendLastKey) return;
        sendLastKey = key;
        if (CLog.IsHeard) CLog.E(tag, "发送事件..." + key + "...." + CString.ToStr(param));
    }

    /// <summary>The listeners of one key.</summary>
    public class EventTable(string key)
    {
        record struct Listener(EventFun Fun, object Owner);

        // Replaced on every change, never altered, so that a running send keeps its own.
        Listener[] listeners = [];
        internal double onlySendTime = -1;
        internal object[] param;

        public string key { get; } = key;

        public void EventAdd(object owner, EventFun fun)
        {
            if (fun == null) return;
            int known = Array.FindIndex(listeners, l => l.Fun == fun);
            Listener[] changed = known < 0 ? [.. listeners, default] : [.. listeners];
            changed[known < 0 ? ^1 : known] = new(fun, owner);
            listeners = changed;
            if (CLog.IsHeard) CLog.i(tag, $"Register..注册事件.....{key}/({owner}).....len={listeners.Length}");
        }

        public void EventRemove(EventFun fun)
        {
            if (fun == null) return;
            CLog.i(tag, "移除事件监听...单个方法........" + key);
            listeners = Array.FindAll(listeners, l => l.Fun != fun);
        }

        public void Clear()
        {
            listeners = [];
            onlySendTime = -1;
        }

        /// <summary>
        /// Calls who is listening now, without those that an earlier listener removes meanwhile, and then those it added.
        /// Of the listeners whose owners are gone, each send drops the last one.
        /// </summary>
        public void Send(object[] param)
        {
            // Cleared first: a listener may ask for the next delayed send.
            onlySendTime = -1;
            Listener[] start = listeners;
            EventFun dead = null;
            foreach (Listener listener in start)
                if (ReferenceEquals(start, listeners) || Holds(listeners, listener.Fun)) Call(listener, param, ref dead);
            if (!ReferenceEquals(start, listeners))
                foreach (Listener listener in listeners)
                    if (!Holds(start, listener.Fun) && Holds(listeners, listener.Fun)) Call(listener, param, ref dead);
            EventRemove(dead);
        }

        static bool Holds(Listener[] list, EventFun fun) => Array.Exists(list, l => l.Fun == fun);

        void Call(Listener listener, object[] param, ref EventFun dead)
        {
            if (listener.Owner == null || listener.Owner.Equals(null))
            {
                dead = listener.Fun;
                return;
            }
            try { listener.Fun(param); }
            catch (Exception e) { CLog.Ex(tag, "发送事件错误..." + key + "...." + CString.ToStr(param), e); }
        }
    }
}
