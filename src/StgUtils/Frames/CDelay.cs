using System.Collections;
using System.Diagnostics;
using CSUtils;
using StageEngine;

namespace StgUtils;

/// <summary>Runs the delays.</summary>
public sealed class CDelayMono : Component
{
    static CDelayMono _mono;
    public static CDelayMono mono => _mono != null ? _mono : _mono = CMono.New<CDelayMono>("StgUtils.CDelay.Mono");
}

/// <summary>
/// Calls back after some seconds of game time or some frames, once or again and again. The caller sets the callback on the
/// returned object. A new delay under a key breaks the one that holds it.
/// </summary>
public sealed class CDelay
{
    const string _tag = "CDelay";
    /// <summary>What a gradual assumes; the loop is paced accordingly.</summary>
    const float framesPerSecond = 60;

    static readonly Dictionary<string, CDelay> key_delayObjDic = [];
    static CDelay() => FrameLoop.Beginning += key_delayObjDic.Clear;

    public Action<CDelay> onDelayCallback;
    /// <summary>Once, when the delay is replaced or stopped or its owner is gone.</summary>
    public Action<CDelay> onBreakCallback;
    public string key { get; set; }
    public bool isStopDelay;
    /// <summary>The caller's own.</summary>
    public object callbackObj;
    public int currLoopCount { get; set; }
    /// <summary>0 for no limit.</summary>
    public int loopLimitCount { get; set; }

    readonly StackTrace stackTrace = new(1, false);
    SceneObject gameObj = CDelayMono.mono.Object;
    string gameObjNullErrorMsg;

    public CDelay(string key = null) => SetKey(key);

    public static CDelay Delay(float duration, bool isLoop = false, string key = null) => new CDelay(key).Start(duration, false, isLoop);
    public static CDelay Delay(float duration, int loopCount, string key = null) =>
        new CDelay(key) { loopLimitCount = loopCount }.Start(duration, false, loopCount > 0);
    public static CDelay Wait(float duration, bool isLoop = false, string key = null) => Delay(duration, isLoop, key);
    public static CDelay Wait(float duration, string key, bool isLoop = false) => Delay(duration, isLoop, key);
    /// <summary>The time is drawn once, for all repetitions.</summary>
    public static CDelay WaitTimeRandom(float range1, float range2, bool isLoop = false, string key = null) =>
        Delay(RandomSource.Range(range1, range2), isLoop, key);
    public static CDelay DelayFrame(int delayFrame, bool isLoop = false, string key = null) =>
        new CDelay(key).Start(delayFrame, true, isLoop);
    public static CDelay DelayFrame(int delayFrame, int loopCount, string key = null) =>
        new CDelay(key) { loopLimitCount = loopCount }.Start(delayFrame, true, loopCount > 0);
    public static CDelay WaitFrame(int delayFrame, bool isLoop = false, string key = null) => DelayFrame(delayFrame, isLoop, key);

    public void SetKey(string _key)
    {
        FreeKey();
        key = _key;
        if (string.IsNullOrEmpty(key)) return;
        if (key_delayObjDic.TryGetValue(key, out CDelay holder))
        {
            holder.isStopDelay = true;
            holder.Break();
        }
        key_delayObjDic[key] = this;
    }

    /// <summary>
    /// The delay breaks when this object is gone or switched off at the end of the wait. It waits while a screen covers the object's.
    /// </summary>
    /// <param name="gameObjNullErrorMsg">With a label that is logged as an error.</param>
    public CDelay SetCallGo(SceneObject gameObj, string gameObjNullErrorMsg = null)
    {
        if (gameObj == null) return this;
        this.gameObj = gameObj;
        this.gameObjNullErrorMsg = gameObjNullErrorMsg;
        return this;
    }

    public CDelay SetCallGo(Component comp, string gameObjNullErrorMsg = null) =>
        comp == null ? this : SetCallGo(comp.Object, gameObjNullErrorMsg);

    /// <summary>Its break callback comes at the end of the running wait.</summary>
    public static void RemoveDelay(string key)
    {
        if (!string.IsNullOrEmpty(key) && key_delayObjDic.Remove(key, out CDelay delay)) delay.isStopDelay = true;
    }

    // The key may have passed on to a newer delay, which stays removable.
    void FreeKey()
    {
        if (!string.IsNullOrEmpty(key) && key_delayObjDic.TryGetValue(key, out CDelay holder) && holder == this)
            key_delayObjDic.Remove(key);
    }

    void Break()
    {
        Action<CDelay> call = onBreakCallback;
        onBreakCallback = null;
        call?.Invoke(this);
    }

    bool OwnerRuns => gameObj != null && gameObj.ActiveInScene;
    /// <summary>Its screen comes back.</summary>
    bool IsOwnerCovered => !OwnerRuns && gameObj != null && gameObj.Transform.IsPresent;

    CDelay Start(float duration, bool isFrames, bool isLoop)
    {
        CDelayMono.mono.StartRoutine(Run(duration, isFrames, isLoop));
        return this;
    }

    IEnumerator Run(float duration, bool isFrames, bool isLoop)
    {
        bool goesOn = true;
        while (goesOn)
        {
            if (isFrames) for (int end = Time.Frame + Math.Max((int)duration, 1); Time.Frame < end;) yield return null;
            else yield return StageEngine.Wait.Seconds(duration > 0 ? duration : 0);
            while (IsOwnerCovered) yield return null;

            try { goesOn = Fire(ref isLoop); }
            catch (Exception e)
            {
                CLog.Ex(_tag, "超级错误", e, stackTrace);
                goesOn = false;
            }
        }
        FreeKey();
    }

    /// <summary>Whether another wait follows.</summary>
    bool Fire(ref bool isLoop)
    {
        if (!OwnerRuns)
        {
            if (!string.IsNullOrEmpty(gameObjNullErrorMsg))
                CLog.Ee(_tag,
                    $"{key}....等待终止/{gameObjNullErrorMsg}/{(gameObj == null ? "gameObj==null" : $"({gameObj.Name}).active==false")}");
            Break();
            return false;
        }
        if (isStopDelay)
        {
            CLog.E(_tag, $"{key}....等待终止/{gameObjNullErrorMsg}");
            Break();
            return false;
        }
        if (onDelayCallback == null) return false;

        currLoopCount++;
        onDelayCallback(this);
        if (loopLimitCount > 0 && currLoopCount >= loopLimitCount) isLoop = false;
        if (isLoop && !isStopDelay) return true;
        isStopDelay = true;
        onDelayCallback = null;
        return false;
    }

    /// <summary>Steps a number to its end, one step a frame; the callback gets value and progress.</summary>
    public static CDelay FloatGradual_fixedSpeed(
        float startValue, float endValue, float speed, Action<float, float> changeEvent = null, Action endCall = null,
        string key = null) =>
        _FloatGradual(startValue, endValue, Steps(Math.Abs(endValue - startValue) * framesPerSecond / speed), changeEvent, endCall, key);

    public static CDelay FloatGradual_fixedTime(
        float startValue, float endValue, float time, Action<float, float> changeEvent = null, Action endCall = null,
        string key = null) =>
        _FloatGradual(startValue, endValue, Steps(time * framesPerSecond), changeEvent, endCall, key);

    /// <summary>One step for what never ends.</summary>
    internal static int Steps(float count) => float.IsFinite(count) ? Math.Max((int)count, 1) : 1;

    public static CDelay _FloatGradual(
        float startValue, float endValue, int count, Action<float, float> changeEvent = null, Action endCall = null,
        string key = null)
    {
        var delay = new CDelay(key);
        CDelayMono.mono.StartRoutine(delay.Change(startValue, endValue, Math.Max(count, 1), changeEvent, endCall));
        return delay;
    }

    IEnumerator Change(float start, float end, int count, Action<float, float> changeEvent, Action endCall)
    {
        for (int i = 0; i < count; i++)
        {
            do yield return null;
            while (IsOwnerCovered);
            if (!OwnerRuns) yield break;
            if (isStopDelay)
            {
                endCall?.Invoke();
                yield break;
            }
            changeEvent?.Invoke(start + (end - start) * ((i + 0.5f) / count), (float)i / count);
        }
        FreeKey();
        changeEvent?.Invoke(end, 1);
        endCall?.Invoke();
    }
}
