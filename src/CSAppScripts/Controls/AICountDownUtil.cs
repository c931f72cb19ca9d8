using System.Collections;
using System.Globalization;
using com.quorble.Midi;
using CSUtils;
using StageEngine;
using StgUtils;

namespace CSAppScripts;

/// <summary>Counts in before a practice plays: a large number and a click for each beat, the first one higher.</summary>
public sealed class AICountDownUtil : StgNoSingleton<AICountDownUtil>
{
    public delegate void CountDownDelegate(int count, float tempoTime);

    public Text countDownText;
    int _countDownTimes = 6;
    float _perTempoTime;
    Action _doneCallback;
    CountDownDelegate _updateCallback;

    public void Begin(int tempo, int numerator, int denominator, Action doneCallback,
        CountDownDelegate updateCallback = null, bool isSpeak = true)
    {
        Object.Active = true;
        Transform.SetLast();
        _doneCallback = doneCallback;
        _updateCallback = updateCallback;
        _countDownTimes = numerator == 12 ? 6 : Math.Max(numerator, 4);
        _perTempoTime = 60f / tempo * 4 / denominator;
        CLog.W(nameof(AICountDownUtil), FormattableString.Invariant($"Countdown with tempo = {tempo} _perTempoTime={_perTempoTime} "));
        StartRoutine(Count());
    }

    public void Cancel()
    {
        StopAllRoutines();
        Object.Active = false;
    }

    public void Pause() => StopAllRoutines();

    /// <summary>From the first count again.</summary>
    public void Resume() => StartRoutine(Count());

    IEnumerator Count()
    {
        double start = Time.Now;
        for (int i = _countDownTimes; i > 0; i--)
        {
            countDownText.Value = i.ToString(CultureInfo.InvariantCulture);
            _updateCallback?.Invoke(i, _perTempoTime);
            MidiToolbox.midiToolbox_playNode([i == _countDownTimes ? 76 : 71], [127], 1, -1);
            // From the first count on, or each one would be a part of a frame later than the last.
            yield return Wait.Seconds((float)(start + (_countDownTimes - i + 1) * _perTempoTime - Time.Now));
        }
        if (_doneCallback == null) yield break;
        Object.Active = false;
        _doneCallback();
    }
}
