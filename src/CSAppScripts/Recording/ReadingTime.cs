using System.Collections;
using StageEngine;
using StgUtils;

namespace CSAppScripts;

/// <summary>
/// In which a child reads that its homework was taken, or waits for its film to be sent. What follows on the screen waits for that, and
/// would cover whatever began meanwhile.
/// </summary>
public sealed class ReadingTime
{
    double endsAt;
    Action follows;

    public bool IsOn => Time.Now < endsAt;
    /// <summary>The child goes on by its own hand.</summary>
    public bool IsLeftToChild => double.IsInfinity(endsAt);

    /// <param name="seconds">Null leaves the end to the child.</param>
    public void Begin(Component reader, float? seconds)
    {
        (endsAt, follows) = (Time.Now + (seconds ?? float.PositiveInfinity), null);
        if (seconds != null) CMono.mono.StartRoutine(EndInTime(reader));
    }

    /// <summary>Not the reader's own routine: many games drop theirs in a pause, and some hide themselves when they are through.</summary>
    IEnumerator EndInTime(Component reader)
    {
        yield return Wait.Until(() => !IsOn || IsLeftToChild || reader == null);
        if (reader != null && !IsOn) End();
    }

    /// <summary>At once when nothing is being read.</summary>
    public void Show(Action next)
    {
        if (IsOn) follows += next;
        else next();
    }

    public void End()
    {
        Action next = follows;
        (endsAt, follows) = (0, null);
        next?.Invoke();
    }

    /// <summary>The child has left or begun anew: nothing follows any more, nor what is still on its way.</summary>
    public void Abandon()
    {
        if (IsOn) (endsAt, follows) = (float.PositiveInfinity, null);
    }
}
