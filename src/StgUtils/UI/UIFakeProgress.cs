/*
 * Reports an invented progress to a listener. Start picks a rate and runs a routine that waits a
 * random number of frames, moves on and reports, while ChooseRate slows it stage by stage. End
 * only sets flags, which the routine reads after its current wait.
 */
using System.Collections;
using System.Globalization;
using StageEngine;

namespace StgUtils;

/// <summary>Progress for a wait that cannot be measured: quick at first, ever slower, whole only when the owner ends it.</summary>
public sealed class UIFakeProgress
{
    /// <summary>
    /// Of 22 entries 18 are a single frame; the rest make the display halt now and then, for up to
    /// 30 frames.
    /// </summary>
    static readonly int[] randomArr = [.. Enumerable.Repeat(1, 18), 3, 5, 20, 30];

    public string key;
    public float currProgress { get; set; }
    double _startTime;
    float _endTime, _incr, _delayPos;
    bool isEnd, isUpdate;
    Action<string, float, string> _onProgressEvent;

    public void Start(string progressKey, float endTime, Action<string, float, string> onProgressEvent)
    {
        key = progressKey;
        _startTime = Time.Now;
        _endTime = endTime;
        _onProgressEvent = onProgressEvent;
        currProgress = 0;
        isEnd = false;
        isUpdate = true;
        ChooseRate();
        CMono.mono.StartRoutine(Run());
    }

    /// <summary>With true the whole is reported once; with false nothing more.</summary>
    public void End(bool ended)
    {
        isEnd = ended;
        isUpdate = false;
    }

    void ChooseRate()
    {
        // Each stage covers a fifth of what is left. With _endTime 10 the first goes to 0.2 at
        // 0.02 a second; if that took 10 seconds, the next goes to 0.36 at 0.16 / 20 = 0.008.
        // _endTime must be above zero, as it is the whole divisor at the start.
        _delayPos = currProgress + 0.2f * (1 - currProgress);
        _incr = (_delayPos - currProgress) / ((float)(Time.Now - _startTime) + _endTime);
    }

    IEnumerator Run()
    {
        while (true)
        {
            int frames = randomArr[RandomSource.Range(0, randomArr.Length)];
            for (int i = 0; i < frames; i++) yield return Wait.NextFrame;
            if (isEnd)
            {
                Report(1, "100%");
                yield break;
            }
            if (!isUpdate) yield break;

            if (currProgress > _delayPos) ChooseRate();
            currProgress += _incr * Time.Delta * frames;
            Report(currProgress, (currProgress * 100).ToString("0.00", CultureInfo.InvariantCulture) + "%");
        }
    }

    void Report(float progress, string text)
    {
        // An exception that got out here would end the routine, and the progress with it.
        try { _onProgressEvent?.Invoke(key, progress, text); }
        catch (Exception e) { Platform.Log(LogKind.Exception, "A listener of the progress " + key, e); }
    }
}
