using System.Collections;
using System.Globalization;
using StageEngine;

namespace CSNotation;

/// <summary>Counts the seconds down on a panel before a run.</summary>
/// <param name="host">Runs it; the count ends when the host is hidden.</param>
public sealed class StripCountdown(Component host, SceneObject panel, Text number)
{
    Routine routine;

    /// <summary>Told of each second that is counted.</summary>
    public Action<int> Counted { get; init; }
    public bool IsCounting => routine is { IsDone: false } && host.IsRunning;

    /// <param name="seconds">A broken second comes first and shows as the whole one above it.</param>
    /// <param name="over">Not called when the count is stopped.</param>
    public void Start(float seconds, Action over)
    {
        Stop();
        Show((int)MathF.Ceiling(seconds));
        if (host.IsRunning) routine = host.StartRoutine(Count(seconds, over));
    }

    public void Stop()
    {
        if (routine != null) host.StopRoutine(routine);
        routine = null;
        panel.Active = false;
    }

    void Show(int second) => number.Value = second.ToString(CultureInfo.InvariantCulture);

    IEnumerator Count(float seconds, Action over)
    {
        panel.Active = true;
        int whole = (int)seconds;
        if (seconds > whole) yield return Wait.Seconds(seconds - whole);
        for (int i = whole; i > 0; i--)
        {
            Show(i);
            Counted?.Invoke(i);
            yield return Wait.Seconds(1);
        }
        panel.Active = false;
        routine = null;
        over();
    }
}
