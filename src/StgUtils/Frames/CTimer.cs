/*
 * Runs a timer through a routine that reports the time to listeners. StartExecute sets the range
 * and a new run id; Run notes how far the game clock is ahead of real time and starts Tick with
 * that id. Tick then reads real time plus this offset, and stops once the time is past its end,
 * onIsStopEvent returns true, or Close or a newer start has changed o_runId.
 */
using System.Collections;
using CSUtils;
using StageEngine;

namespace StgUtils;

/// <summary>Counts up or down on the game clock, each frame or, with only a text listener, each second.</summary>
public sealed class CTimer
{
    const string tag = "CTimer";

    public float startTime, endTime, totalTime;
    public bool isCountDown;
    /// <summary>The time as text, when its whole seconds change.</summary>
    public Action<string> onUpdateStringEvent;
    /// <summary>The time and the timer's length.</summary>
    public Action<float, float> onUpdateFloatEvent;
    public Func<bool> onIsStopEvent;
    public Action onEndEvent;

    int bootUpTime, o_runId, frontTimeValue;
    float mmTime;
    public bool isRunning { get; private set; }

    static CGameSystemTime clock;
    static float currentTime;
    static int lastCurrentTimeFrame;

    /// <summary>The game clock, the same for everybody within a frame.</summary>
    public static float GetCurrTime()
    {
        CGameSystemTime current = CGameSystemTime.GetInstance;
        // The clock is asked once a frame, and again if GetInstance gives another object.
        if (current == clock && lastCurrentTimeFrame == Time.Frame) return currentTime;
        (clock, lastCurrentTimeFrame) = (current, Time.Frame);
        return currentTime = current.CurrentGameSystemTime;
    }

    public void StartExecute(float startTime, float totalTime, bool isCountDown)
    {
        this.isCountDown = isCountDown;
        this.startTime = startTime;
        this.totalTime = totalTime;
        endTime = startTime + totalTime;
        o_runId++;
        Run();
    }

    public void CurrStartExecute(float startTime, float totalTime, bool isCountDown) =>
        StartExecute(GetCurrTime() + startTime, totalTime, isCountDown);

    /// <summary>Goes on after a <see cref="Close"/>.</summary>
    public void ContinueExecute()
    {
        if (isRunning) return;
        totalTime = (int)(endTime - startTime);
        // The start and end times stay as they were, so the time spent closed counts as elapsed.
        Run();
    }

    public void Restart()
    {
        Close();
        StartExecute(GetCurrTime(), totalTime, isCountDown);
    }

    public void Close()
    {
        isRunning = false;
        // Clearing the flag is not enough: ContinueExecute may set it again before the old Tick
        // wakes, and then only the changed id ends that Tick.
        o_runId++;
    }

    void Run()
    {
        isRunning = true;
        // The cast drops the fraction: 1000.75 on the game clock at real time 12.25 gives 988, so
        // Tick starts from 1000.25.
        bootUpTime = (int)(GetCurrTime() - (float)Time.RealNow);
        CMonoMonitor.mono.StartRoutine(Tick(o_runId));
    }

    IEnumerator Tick(int id)
    {
        while (isRunning && id == o_runId)
        {
            float now = (float)Time.RealNow + bootUpTime;
            mmTime = isCountDown ? endTime - now : now - startTime;
            if (isCountDown ? mmTime < 0 : mmTime > totalTime) isRunning = false;
            // A stop from here still reports the time and fires onEndEvent below; a Close between
            // two ticks ends the loop without it.
            if (onIsStopEvent?.Invoke() == true) Close();
            ExeCuteEvent(mmTime);
            if (!isRunning)
            {
                ExeCuteEvent(mmTime);
                onEndEvent?.Invoke();
                yield break;
            }
            yield return onUpdateFloatEvent != null ? null : Wait.Seconds(UntilNextSecond);
        }
    }

    /// <summary>Just past it, so that a wait that is a frame too long skips none.</summary>
    float UntilNextSecond => (isCountDown ? mmTime - MathF.Floor(mmTime) : 1 - (mmTime - MathF.Floor(mmTime))) + 0.001f;

    public void ExeCuteEvent(float mmTime)
    {
        try
        {
            onUpdateFloatEvent?.Invoke(mmTime, totalTime);
            // The casts cut toward zero, so 0.4 and a countdown's closing -0.2 are the same second
            // and send one text.
            if ((int)mmTime == frontTimeValue || onUpdateStringEvent == null) return;
            frontTimeValue = (int)mmTime;
            onUpdateStringEvent(CString.TimeToStr(mmTime));
        }
        catch (Exception e) { CLog.Ex(tag, "计时器事件处理错误____", e); }
    }
}
