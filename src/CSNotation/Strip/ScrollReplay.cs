using System.Collections;
using CSAppScripts;
using StageEngine;

namespace CSNotation;

/// <summary>Scrolls a score as the teacher did when the lesson was recorded.</summary>
/// <param name="scrollTo">Takes a progress from 0 to 1.</param>
public sealed class ScrollReplay(Action<float> scrollTo)
{
    BITEventData_Move[] moves = [];
    int next;
    /// <summary>Milliseconds of the lesson: now, and of the move before the next.</summary>
    double clock, previous;

    public bool IsMoving => next < moves.Length;

    /// <summary>Goes on from the last move that lies before the lesson's time.</summary>
    public void Start(BITEventData_Move[] recorded, int eventTime, int curTime)
    {
        (moves, next, clock, previous) = (recorded ?? [], 0, curTime, eventTime);
        while (next + 1 < moves.Length && previous + moves[next].time + moves[next + 1].time < curTime) previous += moves[next++].time;
    }

    public void Stop() => next = moves.Length;

    /// <summary>Once a frame while the score stands.</summary>
    public void Step()
    {
        if (!IsMoving) return;
        clock += Time.Delta * 1000.0;
        if (clock < previous + moves[next].time) return;
        previous += moves[next].time;
        scrollTo(moves[next++].x);
    }

    /// <summary>A routine for moves that have no place on the lesson's clock.</summary>
    public IEnumerator doScrollMove(BITEventData_Move[] recorded)
    {
        foreach (BITEventData_Move move in recorded ?? [])
        {
            scrollTo(move.x);
            yield return Wait.NextFrame;
        }
    }

    /// <summary>Where the score stood at a time of the lesson; 0 before the first move.</summary>
    public static float ProgressAt(BITEventData_Move[] recorded, int eventTime, int curTime)
    {
        float progress = 0;
        foreach (BITEventData_Move move in recorded ?? [])
        {
            eventTime += move.time;
            if (eventTime > curTime) break;
            progress = move.x;
        }
        return progress;
    }
}
