using StageEngine;

namespace UI;

/// <summary>A canvas of 1334 x 750 whose units are pixels from the lower left, and fingers that follow a track.</summary>
sealed class UiWorld : IDisposable
{
    public StageFixture Stage { get; } = new();
    public Canvas Canvas { get; }
    public List<string> Log { get; } = [];

    public UiWorld()
    {
        Canvas = new SceneObject("Canvas", typeof(UiRect), typeof(Canvas), typeof(PointerCaster)).Get<Canvas>();
        Canvas.Mode = CanvasMode.Overlay;
        new SceneObject("Events", typeof(PointerDispatcher));
    }

    /// <summary>An object with this rectangle, measured from the parent's lower left corner.</summary>
    public SceneObject Box(string name, float x, float y, float width, float height, SceneObject parent = null, params Type[] components)
    {
        var box = new SceneObject(name, [typeof(UiRect), .. components]);
        box.Transform.SetParent((parent ?? Canvas.Object).Transform, false);
        UiRect rect = box.Rect;
        rect.AnchorMin = rect.AnchorMax = rect.Pivot = Vector2.zero;
        rect.AnchoredPosition = new(x, y);
        rect.SizeDelta = new(width, height);
        return box;
    }

    public SceneObject Picture(string name, float x, float y, float width, float height,
        SceneObject parent = null, params Type[] components) =>
        Box(name, x, y, width, height, parent, [typeof(Image), .. components]);

    /// <summary>Puts the finger down at the first point, moves it to one more each frame and lifts it at the last.</summary>
    public void Finger(params Vector2[] track)
    {
        Touches.Feed(0, track[0], TouchPhase.Began);
        Stage.Step();
        foreach (Vector2 point in track.Skip(1))
        {
            Touches.Feed(0, point, TouchPhase.Moved);
            Stage.Step();
        }
        Touches.Feed(0, track[^1], TouchPhase.Ended);
        Stage.Step();
    }

    /// <summary>The log since it was last taken.</summary>
    public string Take()
    {
        string all = string.Join(" ", Log);
        Log.Clear();
        return all;
    }

    public void Dispose() => Stage.Dispose();
}

/// <summary>Hears clicks and what belongs to them, like most buttons of the app.</summary>
class ClickWitness : Component, IPointerClick, IPointerDown, IPointerUp, IPointerExit
{
    public List<string> Log;
    public void OnPointerClick(PointerEvent e) => Log.Add("click");
    public void OnPointerDown(PointerEvent e) => Log.Add("down");
    public void OnPointerUp(PointerEvent e) => Log.Add("up");
    public void OnPointerExit(PointerEvent e) => Log.Add("exit");
}

/// <summary>Hears everything and says what lies under the finger while it drags.</summary>
class TriggerWitness : EventTrigger
{
    public List<string> Log;
    public override void OnPointerEnter(PointerEvent e) => Log.Add("enter");
    public override void OnPointerExit(PointerEvent e) => Log.Add("exit");
    public override void OnPointerDown(PointerEvent e) => Log.Add("down");
    public override void OnPointerUp(PointerEvent e) => Log.Add("up");
    public override void OnPointerClick(PointerEvent e) => Log.Add("click");
    public override void OnBeginDrag(PointerEvent e) { Log.Add("begin"); Object.Get<Graphic>().CatchesPointer = false; }
    public override void OnDrag(PointerEvent e) => Log.Add("drag:" + e.Under?.Name);
    public override void OnEndDrag(PointerEvent e) { Log.Add("end:" + e.Under?.Name); Object.Get<Graphic>().CatchesPointer = true; }
}
