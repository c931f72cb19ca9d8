namespace DravikMusical;

/// <summary>Its bow or slide follows the finger, by a share of the finger's way.</summary>
public abstract class SlidingMusical(EMusicalType kind, int preset, float share) : ScoreClockMusical(kind, 0, preset)
{
    Vector3 startPos;

    protected virtual string NoCamera => "主相机或者当钱物体相机不存在 !!!";

    protected override void StartUp()
    {
        base.StartUp();
        startPos = Transform.Position;
    }

    protected override void Drag(Transform[] parts, TouchFinger[] fingers)
    {
        if (parts.Length == 0) return;
        Camera camera = curCamera != null ? curCamera : Camera.Main;
        if (camera == null)
        {
            Platform.Log(LogKind.Error, NoCamera);
            return;
        }
        Vector3 moved = camera.ScreenToWorld(camera.WorldToScreen(startPos) + (Vector3)fingers[0].ScreenDelta);
        clampInfo.Move(parts[0], (moved - startPos) * share);
    }
}
