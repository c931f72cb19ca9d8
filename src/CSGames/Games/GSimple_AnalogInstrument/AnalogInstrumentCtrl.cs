namespace CSGames;

/// <summary>
/// An instrument on the screen with the areas that sound under a finger. One of them may be carried along, a bow for example.
/// </summary>
public sealed class AnalogInstrumentCtrl : Component
{
    public enum InstrumentType { erhu = 0, guzheng = 1, dizi = 2, pipa = 3, suona = 4, yangqin = 5 }
    public enum Relativity { Self, World }

    /// <summary>The touch area follows the finger, so far around its place.</summary>
    public bool isClamp;
    /// <summary>Whether the bounds lie around the area's own place or around the middle of the screen.</summary>
    public Relativity relativity;
    public Vector2 bounds, boundsOffset;
    /// <summary>Turns round when the instrument comes in.</summary>
    public SceneObject targetObj;
    public Image targetHighlight;
    public List<SceneObject> targetStrings = [];

    [NotCopied] public Action onDown, onDrag, onUp;

    Vector2 minForearmPos, maxForearmPos;

    protected override void OnCreated()
    {
        ApplyClamp();
        Init();
        targetHighlight.Object.Active = false;
    }

    void ApplyClamp() => (minForearmPos, maxForearmPos) = (boundsOffset - bounds / 2, boundsOffset + bounds / 2);

    public void Init()
    {
        foreach (SceneObject area in targetStrings)
        {
            UIEventListener listener = UIEventListener.Get(area);
            Vector3 home = relativity == Relativity.Self ? area.Transform.LocalPosition : -Transform.LocalPosition;
            // Two hands take turns or strike together: it sounds until the last one is off the strings.
            StrokePad pad = area.GetOrAdd<StrokePad>();
            pad.Down = _ => onDown?.Invoke();
            pad.Up = _ => { if (!pad.IsDown) onUp?.Invoke(); };
            listener.onDrag = o =>
            {
                if (isClamp) OnDragByClamp(o.Rect, home);
                onDrag?.Invoke();
            };
        }
    }

    void OnDragByClamp(UiRect area, Vector3 home)
    {
        Canvas canvas = area.Object.GetInParents<Canvas>();
        if (!UiSpace.ScreenToLocal(
            (UiRect)area.Parent,
            Touches.PointerPosition,
            canvas == null ? null : ((ISorted)canvas).OnlyCamera,
            out Vector2 finger))
            return;
        area.LocalPosition = new(
            Math.Clamp(finger.x, home.x + minForearmPos.x, home.x + maxForearmPos.x),
            Math.Clamp(finger.y, home.y + minForearmPos.y, home.y + maxForearmPos.y),
            0);
    }

    /// <summary>Comes in with a turn, then shows where to touch.</summary>
    public void ShowAnima(float seconds, bool isScale)
    {
        HideHighlight();
        Tween.Kill(targetObj.Transform);
        targetObj.Transform.LocalEulerAngles = Vector3.zero;
        targetObj.Transform.LocalScale = Vector3.one;
        Tween.Rotate(targetObj.Transform, new(0, 0, -360), seconds).OnEnd(() =>
        {
            if (isScale) Tween.Scale(targetObj.Transform, 1.2f, 1);
            // Who holds it already must not let go.
            targetHighlight.Object.Active = !targetStrings.Exists(area => area.Get<StrokePad>().IsDown);
            targetHighlight.Color = targetHighlight.Color.WithAlpha(0.9f);
            Tween.Fade(targetHighlight, 0.3f, 0.5f).Loops(-1, LoopKind.ThereAndBack);
        });
    }

    public void HideHighlight()
    {
        Tween.Kill(targetHighlight);
        targetHighlight.Object.Active = false;
    }
}
