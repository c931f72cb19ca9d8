/*
 * Runs named countdowns that report progress and then an end to callbacks. AddTimer builds a
 * timer, files it under its flag and rebuilds the array that the frame walk uses; the constructor
 * alone does not register it. TimerDriver, found or created with the first timer, calls
 * UpdateAllTimer each frame, and each running timer measures its elapsed time from a stored clock
 * reading. Stop takes a timer out of the shared dictionary and array.
 */
using System.Globalization;
using CSUtils;
using StageEngine;
using Clock = StageEngine.Time;

namespace CSAppScripts;

/// <summary>A countdown under a name, ticked once a frame: progress from 0 to 1, then its end; once, several times or for ever.</summary>
public sealed class CSTimer
{
    static readonly Dictionary<string, CSTimer> flag_timerDic = [];
    static CSTimer[] timerArr;
    static TimerDriver driver;
    static bool showLog = true;

    Action<float> UpdateEvent;
    Action EndEvent;
    float _time;
    bool _loop;
    bool _ignorTimescale;
    readonly string _flag;
    int _loopTimes;
    double cachedTime;
    float timePassed;
    bool _isFinish;
    bool _isPause;

    public CSTimer(float time, string flag, bool loop, bool ignorTimescale, int loopTimes)
    {
        if (driver == null) driver = TimerDriver.Get;
        _time = time;
        _loopTimes = loopTimes;
        _loop = loop;
        _ignorTimescale = ignorTimescale;
        cachedTime = CurrentTime;
        _flag = string.IsNullOrEmpty(flag) ? GetHashCode().ToString(CultureInfo.InvariantCulture) : flag;
        if (flag_timerDic.ContainsKey(_flag)) Note(LogKind.Error, $"存在相同的标识符【{flag}】！");
    }

    public static bool ShowLog { set => showLog = value; }

    /// <summary>0 or 1 times fire once, more fire as often, a negative number for ever. A timer under the same flag is replaced.</summary>
    public static CSTimer AddTimer(float time, string flag = "", bool loop = false, bool ignorTimescale = true, int loopTimes = 0)
    {
        CLog.E("CSTimer", "timer ======== " + flag, false);
        var timer = new CSTimer(time, flag, loop, ignorTimescale, loopTimes);
        flag_timerDic[timer._flag] = timer;
        Rebuild();
        return timer;
    }

    static void Rebuild() => timerArr = [.. flag_timerDic.Values];

    public static bool HasTimer(string flag) => !string.IsNullOrEmpty(flag) && flag_timerDic.ContainsKey(flag);

    public static void PauseTimer(string flag) => Find(flag)?.Pause();
    public static void ResumTimer(string flag) => Find(flag)?.Resum();

    static CSTimer Find(string flag)
    {
        // A null key would make the dictionary throw; the empty string finds nothing, since the
        // constructor replaces an empty flag with the hash code.
        if (flag_timerDic.TryGetValue(flag ?? "", out CSTimer timer)) return timer;
        CLog.Ex("CSTimer", $"错误....{flag}...不存在");
        return null;
    }

    public static void DelTimer(string flag)
    {
        if (flag_timerDic.TryGetValue(flag ?? "", out CSTimer timer)) timer.Stop();
    }

    public static void DelTimer(CSTimer csTimer)
    {
        if (flag_timerDic.ContainsKey(csTimer._flag)) csTimer.Stop();
        else Note(LogKind.Log, "此定时器已完成触发或无此定时器！");
    }

    public static void UpdateAllTimer()
    {
        if (timerArr == null) return;
        // A callback may add or remove timers; the walk goes on in the newest list.
        for (int i = 0; i < timerArr.Length; i++) timerArr[i].Update();
    }

    public double CurrentTime => _ignorTimescale ? Clock.RealNow : Clock.Now;

    void Update()
    {
        if (_isFinish || _isPause) return;

        timePassed = (float)(CurrentTime - cachedTime);
        try
        {
            UpdateEvent?.Invoke(Math.Clamp(timePassed / _time, 0, 1));
            // Stop called by the listener sets the duration to -1, so the time test alone would
            // take the timer for due; _isFinish tells the two apart.
            if (!(timePassed >= _time) || _isFinish) return;
            EndEvent?.Invoke();
        }
        catch (Exception e)
        {
            // A timer whose end throws would otherwise end again in each frame.
            CLog.Ex("CSTimer", $"Timer {_flag}", e);
            // An error before the time is up leaves the period running, and the listener is called
            // again next frame. Once the time is up the period counts as ended, even if the
            // progress listener threw and the end callback was not reached.
            if (!(timePassed >= _time)) return;
        }
        // The end callback may have stopped this timer and added another under the same flag;
        // going on could call Stop again and remove the new one.
        if (_isFinish) return;
        NextPeriod();
    }

    void NextPeriod()
    {
        if (_loop)
        {
            // The period restarts at the present reading and carries no overshoot over: a 1 second
            // loop that ends at 1.02 ends next at 2.02 or later.
            cachedTime = CurrentTime;
            return;
        }
        // With 3, the ends leave 2, 1 and 0, and the third stops the timer. 0 is not lowered and
        // stops at the first end, while -1 stays -1.
        if (_loopTimes >= 1) _loopTimes--;
        if (_loopTimes == 0)
        {
            Stop();
            return;
        }
        timePassed = 0;
        cachedTime = CurrentTime;
    }

    /// <summary>The first listener stays; a second one is refused.</summary>
    public CSTimer OnUpdated(Action<float> callback)
    {
        if (UpdateEvent == null) UpdateEvent = callback;
        else Note(LogKind.Log, "定时器已注册了Update事件，请整合！");
        return this;
    }

    public CSTimer OnCompleted(Action callback)
    {
        if (EndEvent == null) EndEvent = callback;
        else Note(LogKind.Log, "定时器已注册了Completed事件,请整合！");
        return this;
    }

    public void Setloop(bool loop)
    {
        if (_isFinish) Note(LogKind.Log, "定时器已失效,设置Loop Fail！");
        else _loop = loop;
    }

    public void SetIgnoreTimeScale(bool ignoreTimescale)
    {
        if (_isFinish) Note(LogKind.Log, "定时器已失效，设置IgnoreTimescale Fail！");
        else _ignorTimescale = ignoreTimescale;
    }

    public bool IsPause
    {
        get => _isPause;
        set { if (value) Pause(); else Resum(); }
    }

    public void Pause()
    {
        if (_isFinish) Note(LogKind.Warning, "计时已经结束！");
        else _isPause = true;
    }

    public void Resum()
    {
        if (_isFinish)
        {
            Note(LogKind.Warning, "计时已经结束！");
        }
        else if (_isPause)
        {
            _isPause = false;
            // Sets the start back by the time run up to the last tick: with 2 seconds passed and
            // the clock at 10, the start becomes 8 and progress goes on from 2.
            cachedTime = CurrentTime - timePassed;
        }
        else
        {
            Note(LogKind.Warning, "计时并未处于暂停状态！");
        }
    }

    /// <summary>
    /// Ends the timer without calling its end callback. From then on Pause, Resum, Setloop and
    /// SetIgnoreTimeScale change nothing, and clearing both callbacks releases what they hold.
    /// </summary>
    public void Stop()
    {
        // By its flag: a newer timer under the same one goes too, as its callers expect.
        if (flag_timerDic.Remove(_flag)) Rebuild();
        _loopTimes = 0;
        _time = -1;
        _isFinish = true;
        _isPause = false;
        UpdateEvent = null;
        EndEvent = null;
    }

    static void Note(LogKind kind, string text)
    {
        if (showLog) Platform.Log(kind, "【TimerTrigger（容错）】:" + text);
    }
}

/// <summary>Ticks all timers once a frame, for as long as the program runs.</summary>
public sealed class TimerDriver : Component
{
    static TimerDriver _instance;

    public static TimerDriver Get
    {
        get
        {
            if (_instance == null)
            {
                // A driver already in the scene is reused, since a second one would tick each
                // timer twice a frame.
                _instance = SceneObject.FindComponent<TimerDriver>();
                if (_instance == null) _instance = new SceneObject("TimerEntity").Add<TimerDriver>();
                KeepAcrossScenes(_instance.Object);
            }
            return _instance;
        }
        set => _instance = value;
    }

    protected override void OnCreated() => _instance = this;
    protected override void OnFrame() => CSTimer.UpdateAllTimer();
}
