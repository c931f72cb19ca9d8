namespace CSGames;

/// <summary>A dial: its handle runs along the upper arc of a circle, from the left end (0) to the right one (1).</summary>
public sealed class ArcSlider : Component, IPointerEnter, IPointerExit, IPointerDown, IPointerUp, IDrag
{
    const float Degree = MathF.PI / 180;

    public Image handleButton;
    public float firstAngle = 30, secondAngle = 150;
    /// <summary>How far inside the arc a finger still counts.</summary>
    public float ignoreInTouchRadiusHandleOffset = 10;
    [NotCopied] public float value;
    [NotCopied] public Action<float> onValueChanged;

    float circleRadius, tempAngle = 30;
    Camera camera;
    Vector2 finger;
    bool isPointerDown, isPointerOver;

    public ArcSlider Init()
    {
        Vector3 place = handleButton.Transform.LocalPosition;
        circleRadius = new Vector2(place.x, place.y).Length;
        return this;
    }

    /// <summary>Moves the handle without telling anybody.</summary>
    public void ReSet(float to) => PlaceHandle(firstAngle + (secondAngle - firstAngle) * to);

    public void OnPointerEnter(PointerEvent e) => isPointerOver = true;
    public void OnPointerExit(PointerEvent e) => isPointerOver = false;
    public void OnPointerDown(PointerEvent e) => (isPointerDown, finger, camera) = (true, e.Position, e.PressCamera);
    public void OnDrag(PointerEvent e) => finger = e.Position;
    public void OnPointerUp(PointerEvent e) => isPointerDown = false;
    protected override void OnDisabled() => isPointerDown = isPointerOver = false;

    protected override void OnFrame()
    {
        if (Keys.WentDown("R")) ReSet(0);
        if (!isPointerDown
            || !isPointerOver
            || !UiSpace.ScreenToLocal(Rect, finger, camera, out Vector2 at)
            || at.Length <= circleRadius - ignoreInTouchRadiusHandleOffset)
            return;
        float angle = MathF.Atan2(at.y, -at.x) / Degree;
        if (angle < 0) angle += 360;
        // Half way each frame: the handle glides after the finger.
        tempAngle = (Math.Clamp(angle, firstAngle, secondAngle) + tempAngle) / 2;
        PlaceHandle(tempAngle);
        value = (tempAngle - firstAngle) / (secondAngle - firstAngle);
        onValueChanged?.Invoke(value);
    }

    void PlaceHandle(float angle) =>
        handleButton.Transform.LocalPosition = new Vector3(-circleRadius * MathF.Cos(angle * Degree),
            circleRadius * MathF.Sin(angle * Degree), 0);
}
