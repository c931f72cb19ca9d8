namespace DravikMusical;

/// <summary>Its tune plays while a finger is on it, goes on where the last touch ended, and begins again at its end.</summary>
public abstract class ScoreClockMusical(EMusicalType kind, int bank, int preset) : Musical(kind, bank, preset)
{
    /// <summary>The tune starts over this many seconds before the player would stop by itself.</summary>
    const float EarlyTurn = 0.1f;

    float curBeatTime;
    bool isClockRunning;

    protected override void StartUp() => isClockRunning = false;
    protected override void OnLeft() => curBeatTime = 0;

    /// <summary>The part whose outline a touch takes away.</summary>
    protected virtual Transform OutlineEndedBy(Transform touched) => touched;

    protected override void Press(Transform part, TouchFinger finger)
    {
        SetHightLighting(OutlineEndedBy(part), false);
        PlayOn();
    }

    protected override void Lift(Transform part, TouchFinger finger)
    {
        if (HoldingFingers.Count == 0) Hold();
    }

    protected void PlayOn()
    {
        isClockRunning = true;
        StopMIDI();
        PlayMIDIAtTime(curBeatTime);
    }

    protected void Hold()
    {
        StopMIDI();
        isClockRunning = false;
    }

    protected override void OnFrame()
    {
        if (!isClockRunning || curBgtPath == "") return;
        curBeatTime += Time.Delta;
        float period = MathF.Max(musicScoreRender.totalTime - EarlyTurn, EarlyTurn);
        if (curBeatTime < period) return;
        curBeatTime %= period;
        PlayOn();
    }
}
