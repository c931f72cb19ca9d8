namespace CSGames;

/// <summary>A spark of a firework: it rises for a second, each its own way, and sinks. The whole firework goes with it.</summary>
public sealed class BalancefireWorkMove : Component
{
    const float RiseTime = 1, WholeTime = 5;

    /// <summary>In canvas units a second.</summary>
    float tempNum2, tempNum3;
    float time;

    protected override void OnFirstFrame()
    {
        Transform.LocalEulerAngles = new(0, 0, RandomSource.Range(-50, 50));
        tempNum2 = RandomSource.Range(52.5f, 97.5f);
        tempNum3 = RandomSource.Range(225f, 375f);
    }

    protected override void OnFrame()
    {
        time += Time.Delta;
        Transform.LocalPosition += time <= RiseTime
            ? Transform.LocalRotation * Vector3.up * (tempNum3 * Time.Delta)
            : Vector3.up * (-tempNum2 * Time.Delta);
        if (time > WholeTime) Destroy(Transform.Parent.Object);
    }
}
