namespace CSGames;

/// <summary>Turns its node all the time.</summary>
public sealed class ImageRotate : Component
{
    /// <summary>Degrees a second.</summary>
    public float rotateSpeed = 50;

    protected override void OnFrame() => Transform.Rotate(new Vector3(0, 0, rotateSpeed * Time.Delta));
}
