namespace CSGames;

/// <summary>A small note that rises from a singer again and again, as long as it is shown.</summary>
public sealed class PutPitchGameMove : Component
{
    const float RiseTime = 3, Pause = 0.1f, Speed = 38;

    Vector3 start;
    float time;

    protected override void OnCreated() => start = Transform.LocalPosition;
    protected override void OnEnabled() => BackOriginPos();

    public void BackOriginPos()
    {
        Transform.LocalPosition = start;
        time = 0;
    }

    protected override void OnFrame()
    {
        time += Time.Delta;
        if (time > RiseTime + Pause) BackOriginPos();
        else if (time is > 0 and < RiseTime) Transform.LocalPosition += Transform.LocalRotation * Vector3.up * (Speed * Time.Delta);
    }
}
