namespace StageEngine;

/// <summary>Tells when the next picture of a strip is due: at most one each frame, however long the frame was.</summary>
public struct FrameClock
{
    float gathered;

    /// <summary>What is left of the frame counts towards the next picture. Otherwise a strip runs a little slower than its rate.</summary>
    public bool KeepsSurplus { get; set; }

    public bool IsDue(float delta, float interval)
    {
        gathered += delta;
        // The same moment reached in small steps may fall short by a rounding error.
        if (gathered < interval - 1e-5f) return false;
        gathered = KeepsSurplus ? gathered - interval : 0;
        return true;
    }

    public void Restart() => gathered = 0;
}
