namespace DanceLineGame;

/// <summary>The head of the line: runs straight on, turns at every press and falls where no safe ground carries it.</summary>
public sealed class HeroLine : Component
{
    const float Height = 0.25f, Gravity = 9.81f, OutOfSight = -25;
    /// <summary>Sunk less than this, the line still climbs back onto ground that it reaches.</summary>
    const float Foothold = 0.02f;
    static readonly Vector3 leftDirection = Vector3.zero, forwardDirection = new(0, 90, 0);

    public Vector3 currentDir;
    public float speed;
    public bool isPlaying;
    DanceLineTrail _trailLineTrail;
    float fallSpeed;
    bool isPressed;

    protected override void OnCreated()
    {
        _trailLineTrail = Object.GetInChildren<DanceLineTrail>(true);
        _trailLineTrail.SetParent(Transform.Parent);
    }

    public void SetPlayStatus(bool isPlaying) => (this.isPlaying, _trailLineTrail.isPlaying, isPressed) = (isPlaying, isPlaying, false);
    public void Reset() => SetPlayStatus(false);
    public void SetSpeed(float speed) => this.speed = speed;
    public void Free() => _trailLineTrail.Clear(0, true, true);

    /// <summary>A finger went down on the game.</summary>
    public void Press() => isPressed = true;

    public void SetStatus(Vector3 pos, bool isLeftDir)
    {
        currentDir = isLeftDir ? leftDirection : forwardDirection;
        _trailLineTrail.Clear(0, true, false);
        Transform.LocalPosition = new(pos.x, Height, pos.z);
        Transform.EulerAngles = currentDir;
        Transform.LocalScale = Vector3.one;
        fallSpeed = 0;
    }

    protected override void OnFrame()
    {
        if (!isPlaying)
        {
            // A pause holds the line in the air; a lost one drops out of the picture.
            if (Transform.LocalPosition.y is <= 0 and > OutOfSight) Fall();
            return;
        }
        Transform.LocalPosition += Transform.Forward * (speed * Time.Delta);
        if (IsCarried()) Stand(); else Fall();
        if (!isPressed && !Keys.WentDown("Space")) return;
        isPressed = false;
        currentDir = currentDir == leftDirection ? forwardDirection : leftDirection;
        Transform.EulerAngles = currentDir;
    }

    bool IsCarried() =>
        Transform.LocalPosition.y > Height - Foothold && new Ray(Transform.Position, -Vector3.up).Cast(out _, Height + Foothold);

    void Stand()
    {
        fallSpeed = 0;
        Transform.LocalPosition = Transform.LocalPosition with { y = Height };
    }

    void Fall()
    {
        fallSpeed += Gravity * Time.Delta;
        Transform.LocalPosition -= Vector3.up * (fallSpeed * Time.Delta);
    }
}
