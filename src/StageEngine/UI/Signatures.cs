// The public names of the UI. Each type moves to a file of its own when its body is written.
#pragma warning disable CS0067
using Matrix4x4 = System.Numerics.Matrix4x4;

namespace StageEngine;

/// <summary>
/// Scrolling leans on this type: the scroll view reads LocalRect, Size and Pivot to find where a
/// content's edges lie, and writes AnchoredPosition to move it.
/// </summary>
public class UiRect : Transform
{
    public Vector2 AnchorMin { get; set; }
    public Vector2 AnchorMax { get; set; }
    /// <summary>
    /// A fraction of the size, measured from the left and bottom edge. The scroll view puts the
    /// left edge at x - width * pivot.x: a content 200 wide at local x 10 with pivot.x 0.25 reaches
    /// from -40 to 160. If the window is 300 wide, the spare 100 is shared out the same way, 25 to
    /// the left and 75 to the right.
    /// </summary>
    public Vector2 Pivot { get; set; }
    /// <summary>
    /// The scroll view compares this with its last value late in each frame, so a write from
    /// elsewhere is noticed too. During a drag with inertia it also counts as speed: 5 units in a
    /// frame of 0.02 s are 250 units a second, of which a blend of 0.02 * 10 = 0.2 takes over a
    /// fifth.
    /// </summary>
    public Vector2 AnchoredPosition { get; set; }
    public Vector3 AnchoredPosition3D { get; set; }
    public Vector2 SizeDelta { get; set; }
    public Vector2 OffsetMin { get; set; }
    public Vector2 OffsetMax { get; set; }
    /// <summary>In local space, from the pivot.</summary>
    public Rect LocalRect => throw new NotImplementedException();
    /// <summary>
    /// Taken from LocalRect at each read and without LocalScale, so whoever needs the extent seen
    /// in the parent has to multiply by the scale, as the scroll view does for its edges and bars.
    /// </summary>
    public Vector2 Size => LocalRect.Size;
    /// <summary>Lower left, upper left, upper right, lower right.</summary>
    public void WorldCorners(Span<Vector3> into) => throw new NotImplementedException();
}

/// <summary>
/// Overlay is the zero value and so what a new canvas starts with.
/// </summary>
public enum CanvasMode { Overlay, Camera }
public enum ScaleMode { Match, Expand, Shrink }

public sealed class Canvas : Component, ISorted
{
    public CanvasMode Mode { get; set; }
    public Camera Camera { get; set; }
    public float PlaneDistance { get; set; }
    public bool OverrideSorting { get; set; }
    public int SortingLayer { get; set; }
    public int Order { get; set; }
    /// <summary>Device pixels per UI unit.</summary>
    public float ScaleFactor { get; }
    public Canvas RootCanvas { get; }
    /// <summary>
    /// Implemented explicitly, so it can be reached through ISorted but not through a Canvas
    /// variable. Mode is not consulted: a Camera that is set while Mode is Overlay is handed out as
    /// well.
    /// </summary>
    Camera ISorted.OnlyCamera => Camera;
    void ISorted.Paint(Painter painter) => throw new NotImplementedException();
}

public sealed class CanvasScaling : Component
{
    public ScaleMode Mode { get; set; }
    public Vector2 ReferenceSize { get; set; }
    /// <summary>0 width, 1 height.</summary>
    public float Match { get; set; }
}

/// <summary>A canvas takes hits only with one of these on it.</summary>
public sealed class PointerCaster : Component;

/// <summary>
/// The initialisers matter: without them Alpha would start at 0 and the flags at false.
/// </summary>
public sealed class CanvasGroup : Component
{
    public float Alpha { get; set; } = 1;
    /// <summary>
    /// Controls ask for the consent of their groups at the press and again at the click, so a
    /// button whose group is switched off in between does not raise Clicked.
    /// </summary>
    public bool Interactable { get; set; } = true;
    public bool BlocksHits { get; set; } = true;
    public bool IgnoreParents { get; set; }
}

/// <summary>
/// A subclass has to supply BuildMesh; HitFilter and SetNativeSize have bodies here and may be left
/// alone.
/// </summary>
public abstract class Graphic : Component
{
    public Color Color { get; set; } = Color.white;
    public Material Material { get; set; }
    /// <summary>
    /// Starts on, so a graphic that is mere decoration has to be switched off by hand.
    /// </summary>
    public bool CatchesPointer { get; set; } = true;
    public void MarkDirty() => throw new NotImplementedException();
    protected abstract void BuildMesh(MeshBuilder mesh);
    /// <summary>
    /// The base accepts each point and ignores both arguments; an override can refuse some of them,
    /// for instance outside a round shape.
    /// </summary>
    public virtual bool HitFilter(Vector2 screenPoint, Camera camera) => true;
    /// <summary>
    /// Empty rather than abstract, so it can be called on a graphic that has no natural size.
    /// </summary>
    public virtual void SetNativeSize() { }
}

public enum ImageType { Simple, Sliced, Tiled, Filled }
public enum FillMethod { Horizontal, Vertical, Radial90, Radial180, Radial360 }

public class Image : Graphic
{
    public Sprite Sprite { get; set; }
    public ImageType Type { get; set; }
    public float FillAmount { get; set; }
    public FillMethod FillMethod { get; set; }
    public int FillOrigin { get; set; }
    public bool FillClockwise { get; set; }
    public bool PreserveAspect { get; set; }
    protected override void BuildMesh(MeshBuilder mesh) => throw new NotImplementedException();
}

public sealed class RawImage : Graphic
{
    public Texture Texture { get; set; }
    public Rect Region { get; set; }
    protected override void BuildMesh(MeshBuilder mesh) => throw new NotImplementedException();
}

public sealed class Text : Graphic
{
    /// <summary>
    /// Null until first set, so readers must be ready for null as well as for an empty string.
    /// </summary>
    public string Value { get; set; }
    public Font Font { get; set; }
    public int Size { get; set; }
    public FontStyle Style { get; set; }
    public TextAlign Align { get; set; }
    public bool Wrap { get; set; }
    public bool Truncate { get; set; }
    public bool BestFit { get; set; }
    public int MinSize { get; set; }
    public int MaxSize { get; set; }
    public float LineSpacing { get; set; }
    public bool RichText { get; set; }
    public float PreferredWidth { get; }
    public float PreferredHeight { get; }
    protected override void BuildMesh(MeshBuilder mesh) => throw new NotImplementedException();
}

/// <summary>
/// Returns nothing, so an effect works by changing the builder it is handed, which is of the type
/// that Graphic.BuildMesh fills.
/// </summary>
public abstract class MeshEffect : Component { public abstract void ModifyMesh(MeshBuilder mesh); }
/// <summary>
/// Holds no settings; being on an object is all it says.
/// </summary>
public sealed class RectMask : Component;
public sealed class ShapeMask : Component { public bool ShowGraphic { get; set; } }

/// <summary>Listeners in order; one that throws is logged and the rest still hear. Listeners may change the list.</summary>
public sealed class UiEvent
{
    public void Add(Action listener) => throw new NotImplementedException();
    /// <summary>
    /// A lambda written out a second time is in general a different delegate. Keep the one given to
    /// Add in a field if it is to be removed later.
    /// </summary>
    public void Remove(Action listener) => throw new NotImplementedException();
    public void RemoveAll() => throw new NotImplementedException();
    /// <summary>
    /// Button calls this on a click if the button can be used at that moment.
    /// </summary>
    public void Raise() => throw new NotImplementedException();
}

public sealed class UiEvent<T>
{
    public void Add(Action<T> listener) => throw new NotImplementedException();
    public void Remove(Action<T> listener) => throw new NotImplementedException();
    public void RemoveAll() => throw new NotImplementedException();
    /// <summary>
    /// The scroll view notes what it reports, and updates its bars, before it calls this. A
    /// listener that moves the content therefore causes a new report in the next frame instead of a
    /// nested one.
    /// </summary>
    public void Raise(T value) => throw new NotImplementedException();
}

/// <summary>
/// Interactable is just the control's own switch. CanBeUsed also wants the component running and
/// the consent of the canvas groups, so true here does not mean that a click gets through.
/// </summary>
public abstract class Selectable : Component { public bool Interactable { get; set; } = true; public Graphic TargetGraphic { get; set; } }
/// <summary>
/// The event is made with the button and cannot be replaced, so listeners may be added before the
/// button is first enabled.
/// </summary>
public sealed class Button : Selectable { public UiEvent Clicked { get; } = new(); }
public sealed class ToggleGroup : Component { public bool AllowOff { get; set; } }
public sealed class Toggle : Selectable
{
    public bool IsOn { get; set; }
    public ToggleGroup Group { get; set; }
    public Graphic Mark { get; set; }
    public UiEvent<bool> Changed { get; } = new();
    public void SetSilently(bool on) => throw new NotImplementedException();
}
/// <summary>
/// LeftToRight is the zero value, so a vertical bar needs its direction set. The scroll view hands
/// over 0 for the bottom and 1 for the top without looking at the direction, which agrees with
/// BottomToTop.
/// </summary>
public enum BarDirection { LeftToRight, RightToLeft, BottomToTop, TopToBottom }
public class Slider : Selectable
{
    public float Value { get; set; }
    public float Min { get; set; }
    /// <summary>
    /// Together with Min, which starts at 0, this gives a new slider the range 0 to 1.
    /// </summary>
    public float Max { get; set; } = 1;
    public BarDirection Direction { get; set; }
    public UiRect FillRect { get; set; }
    public UiRect HandleRect { get; set; }
    public UiEvent<float> Changed { get; } = new();
    public void SetSilently(float value) => throw new NotImplementedException();
}
public sealed class ScrollBar : Selectable
{
    public float Value { get; set; }
    /// <summary>
    /// The scroll view sets this to window / content, held between 0.05 and 1 so that the handle
    /// can still be gripped in a long list: 400 / 1600 gives 0.25, while 400 / 16000 = 0.025 is
    /// raised to 0.05. A content without extent gives 1.
    /// </summary>
    public float HandleSize { get; set; }
    public BarDirection Direction { get; set; }
    public UiRect HandleRect { get; set; }
    public UiEvent<float> Changed { get; } = new();
    /// <summary>
    /// The scroll view shows its position through this, because a user's move of the bar sets
    /// NormalizedPosition and the two would otherwise feed each other. The value is not clamped
    /// beforehand: with a window 400 wide and a content of 1600 pulled 24 past the left edge it is
    /// -24 / 1200 = -0.02.
    /// </summary>
    public void SetSilently(float value) => throw new NotImplementedException();
}
public sealed class Dropdown : Selectable
{
    /// <summary>
    /// The list itself cannot be replaced, but its entries can change, and a List tells nobody when
    /// they do.
    /// </summary>
    public List<string> Options { get; } = [];
    public int Value { get; set; }
    public Text Caption { get; set; }
    public UiEvent<int> Changed { get; } = new();
}
public enum InputContent { Any, Integer, Decimal, Password }
public sealed class InputField : Selectable
{
    /// <summary>
    /// Null until something is set or typed.
    /// </summary>
    public string Value { get; set; }
    public InputContent Content { get; set; }
    public bool Multiline { get; set; }
    public int MaxLength { get; set; }
    public Text TextPart { get; set; }
    public Graphic Placeholder { get; set; }
    public UiEvent<string> Changed { get; } = new();
    public UiEvent<string> EditEnded { get; } = new();
}
/// <summary>
/// Unrestricted makes WayBack answer zero, so nothing pulls the content back. Clamped applies the
/// whole correction at once. Elastic lets a drag go past the edge by a damped amount and springs
/// back after release: 100 units too far in a window of 400 show as (1 - 1 / (100 * 0.55 / 400 +
/// 1)) * 400, about 48.
/// </summary>
public enum ScrollMovement { Unrestricted, Elastic, Clamped }
/// <summary>
/// The drag callbacks place the content under the finger; LateStep, once a frame, measures the
/// speed during a drag, glides or springs back otherwise, and then reports.
/// </summary>
public class ScrollView : Component, IBeginDrag, IDrag, IEndDrag
{
    /// <summary>
    /// May be null: NormalizedPosition then reads as zero and ignores writes, and dragging and
    /// LateStep do nothing.
    /// </summary>
    public UiRect Content { get; set; }
    public UiRect Viewport { get; set; }
    /// <summary>
    /// A locked axis is left alone by drags and glides, but setting NormalizedPosition, and so a
    /// bar too, still moves it.
    /// </summary>
    public bool Horizontal { get; set; } = true;
    public bool Vertical { get; set; } = true;
    public ScrollMovement Movement { get; set; }
    /// <summary>
    /// When off, a drag gathers no speed and a glide stops at once; the elastic spring still works.
    /// </summary>
    public bool Inertia { get; set; } = true;
    /// <summary>
    /// Applied as a power of the frame time, so the glide slows alike at any frame rate: 1000 units
    /// a second become 1000 * 0.135^0.5, about 367, after half a second. Below 1 unit a second the
    /// speed is cut to 0.
    /// </summary>
    public float Deceleration { get; set; } = 0.135f;
    /// <summary>
    /// Above a length of 100, a finger put on the content stops it and takes away the click.
    /// Disabling the view sets this to zero.
    /// </summary>
    public Vector2 Velocity { get; set; }
    /// <summary>x 0 left to 1 right, y 0 bottom to 1 top.</summary>
    public Vector2 NormalizedPosition { get; set; }
    /// <summary>
    /// Setting a bar unhooks the former one first. Each bar changes its own axis and keeps the
    /// other.
    /// </summary>
    public ScrollBar HorizontalBar { get; set; }
    public ScrollBar VerticalBar { get; set; }
    /// <summary>
    /// Raised when the content, its position, its size or the window's size differs from the last
    /// report. A content moved and put back within one frame raises nothing.
    /// </summary>
    public UiEvent<Vector2> Changed { get; } = new();
    /// <summary>
    /// Clears the speed and nothing else, so an elastic content beyond its edge still springs back.
    /// </summary>
    public void StopMovement() => throw new NotImplementedException();
    /// <summary>
    /// An override should call the base, or the drag does not start. A second finger takes the lead
    /// with start points of its own, and moves of the first are then ignored.
    /// </summary>
    public virtual void OnBeginDrag(PointerEvent e) { }
    /// <summary>
    /// The target is reckoned from the start of the drag, not summed from steps, so errors do not
    /// pile up: content at 0, finger from 10 to 35, gives 25 before the limits are applied.
    /// </summary>
    public virtual void OnDrag(PointerEvent e) { }
    /// <summary>
    /// The speed gathered so far is kept, and the next LateStep glides on with it.
    /// </summary>
    public virtual void OnEndDrag(PointerEvent e) { }
    /// <summary>
    /// Speed is a distance divided by the frame time, so a frame of zero length skips the movement
    /// but still reports.
    /// </summary>
    protected virtual void LateStep() { }
}

/// <summary>
/// Horizontal is the zero value, and so where GridLayout.StartAxis and LineLayout.Axis begin.
/// </summary>
public enum LayoutAxis { Horizontal, Vertical }
public sealed class GridLayout : Component
{
    public Vector2 CellSize { get; set; }
    public Vector2 Spacing { get; set; }
    /// <summary>Left, bottom, right, top.</summary>
    public Vector4 Padding { get; set; }
    public LayoutAxis StartAxis { get; set; }
    /// <summary>0 for as many as fit.</summary>
    public int Columns { get; set; }
    public TextAlign Align { get; set; }
}
public sealed class LineLayout : Component
{
    public LayoutAxis Axis { get; set; }
    public float Spacing { get; set; }
    public Vector4 Padding { get; set; }
    public TextAlign Align { get; set; }
    public bool ControlsSize { get; set; }
    public bool Expands { get; set; }
}
public sealed class LayoutItem : Component { public Vector2 Preferred { get; set; } public bool Ignore { get; set; } }
public sealed class SizeFitter : Component { public bool Width { get; set; } public bool Height { get; set; } }
public enum AspectMode { None, WidthFromHeight, HeightFromWidth, FitInParent, FillParent }
/// <summary>
/// Ratio starts at 1, a square, because the float default of 0 would describe no usable shape.
/// </summary>
public sealed class AspectFitter : Component { public AspectMode Mode { get; set; } public float Ratio { get; set; } = 1; }
public static class Layout { public static void RebuildNow(UiRect rect) => throw new NotImplementedException(); }

/// <summary>What pointer handlers are given. Positions are pixels from the lower left.</summary>
public sealed class PointerEvent
{
    /// <summary>
    /// Tells fingers apart; the scroll view follows the Id that began the newest drag.
    /// </summary>
    public int Id { get; set; }
    public Vector2 Position { get; set; }
    public Vector2 PressPosition { get; set; }
    public Vector2 Delta { get; set; }
    public int Button { get; set; }
    /// <summary>
    /// The scroll view converts the start and each later position with this camera, so that both
    /// lie in the same space and can be subtracted.
    /// </summary>
    public Camera PressCamera { get; set; }
    /// <summary>The hit graphic's own object, now.</summary>
    public SceneObject Under { get; set; }
    public SceneObject Pressed { get; set; }
    public SceneObject Dragged { get; set; }
    public SceneObject Selected { get; set; }
    public bool Used { get; set; }
}

/// <summary>
/// One method per interface lets a component take just the kinds it handles: Selectable takes down,
/// up and select, and Button adds the click.
/// </summary>
public interface IPointerDown { void OnPointerDown(PointerEvent e); }
public interface IPointerUp { void OnPointerUp(PointerEvent e); }
public interface IPointerClick { void OnPointerClick(PointerEvent e); }
public interface IPointerEnter { void OnPointerEnter(PointerEvent e); }
public interface IPointerExit { void OnPointerExit(PointerEvent e); }
public interface IBeginDrag { void OnBeginDrag(PointerEvent e); }
/// <summary>
/// A handler may have declined the drag at its start, as the scroll view does without a content, so
/// it must check its own state here.
/// </summary>
public interface IDrag { void OnDrag(PointerEvent e); }
public interface IEndDrag { void OnEndDrag(PointerEvent e); }
public interface ISelect { void OnSelect(PointerEvent e); }
public interface IUpdateSelected { void OnUpdateSelected(PointerEvent e); }

/// <summary>Handles every kind, so nothing above it hears what it catches.</summary>
public class EventTrigger : Component, IPointerDown, IPointerUp, IPointerClick, IPointerEnter, IPointerExit, IBeginDrag, IDrag, IEndDrag, ISelect, IUpdateSelected
{
    /// <summary>
    /// Each kind has its interface and its handler below; a new one needs all three.
    /// </summary>
    public enum Kind { Down, Up, Click, Enter, Exit, BeginDrag, Drag, EndDrag, Select, UpdateSelected }
    /// <summary>
    /// A list and not a dictionary, so one kind may have several calls, kept in the order they were
    /// added.
    /// </summary>
    public List<(Kind Kind, Action<PointerEvent> Call)> Entries { get; } = [];
    public virtual void OnPointerDown(PointerEvent e) { }
    public virtual void OnPointerUp(PointerEvent e) { }
    public virtual void OnPointerClick(PointerEvent e) { }
    public virtual void OnPointerEnter(PointerEvent e) { }
    public virtual void OnPointerExit(PointerEvent e) { }
    public virtual void OnBeginDrag(PointerEvent e) { }
    public virtual void OnDrag(PointerEvent e) { }
    public virtual void OnEndDrag(PointerEvent e) { }
    public virtual void OnSelect(PointerEvent e) { }
    public virtual void OnUpdateSelected(PointerEvent e) { }
}

/// <summary>
/// A record struct: copied on assignment, and equal when all three members are equal.
/// </summary>
public record struct PointerHit(SceneObject Object, Graphic Graphic, Canvas Canvas);

/// <summary>One per run of the program; scenes bring their own and the extra ones are removed.</summary>
public sealed class PointerDispatcher : Component
{
    public static PointerDispatcher Current { get; }
    /// <summary>Front to back.</summary>
    public void CastAll(Vector2 screenPoint, List<PointerHit> into) => throw new NotImplementedException();
    public SceneObject Selected { get; set; }
}

/// <summary>
/// Began is the zero value, so a default Touch looks like finger 0 just touching down.
/// </summary>
public enum TouchPhase { Began, Moved, Stationary, Ended, Cancelled }
public record struct Touch(int Id, Vector2 Position, Vector2 Delta, TouchPhase Phase);

/// <summary>The fingers of this frame; the mouse is a finger while its button is down, and in the frame of its release.</summary>
public static class Touches
{
    public static int Count { get; }
    /// <summary>
    /// The index is a place among this frame's touches, from 0 to Count - 1. To follow one finger
    /// over several frames compare Touch.Id.
    /// </summary>
    public static Touch At(int index) => throw new NotImplementedException();
    public static Vector2 PointerPosition { get; }
    /// <summary>Fed by the window or by a test, from any moment before the frame.</summary>
    public static void Feed(int id, Vector2 position, TouchPhase phase) => throw new NotImplementedException();
}

/// <summary>Physical keys and typed text; silent for games while a text field has the focus.</summary>
public static class Keys
{
    /// <summary>
    /// Keys are named by strings, so the compiler does not catch a misspelt one.
    /// </summary>
    public static bool WentDown(string key) => throw new NotImplementedException();
    public static bool IsHeld(string key) => throw new NotImplementedException();
    public static void Feed(string key, bool down) => throw new NotImplementedException();
    public static void FeedText(string text) => throw new NotImplementedException();
}

public static class UiSpace
{
    /// <summary>
    /// Check the result before using the point: on false the scroll view starts no drag, or skips
    /// that move.
    /// </summary>
    public static bool ScreenToLocal(UiRect rect, Vector2 screen, Camera camera, out Vector2 local) => throw new NotImplementedException();
    public static bool ScreenToWorld(UiRect rect, Vector2 screen, Camera camera, out Vector3 world) => throw new NotImplementedException();
    public static Vector2 WorldToScreen(Camera camera, Vector3 world) => throw new NotImplementedException();
}

public enum Ease { Linear, InQuad, OutQuad, InOutQuad, InCubic, OutCubic, InOutCubic, InQuart, OutQuart, InOutQuart, InSine, OutSine, InOutSine,
    InExpo, OutExpo, InOutExpo, InCirc, OutCirc, InOutCirc, InBack, OutBack, InOutBack, InElastic, OutElastic, InOutElastic, InBounce, OutBounce, InOutBounce }
public enum LoopKind { Restart, ThereAndBack }

/// <summary>A timed change. Runs on inactive objects too and dies silently with its target. A handle on a finished one does nothing.</summary>
public class Tween
{
    public static Tween Move(Transform t, Vector3 to, float seconds) => throw new NotImplementedException();
    public static Tween MoveLocal(Transform t, Vector3 to, float seconds) => throw new NotImplementedException();
    public static Tween MoveAnchored(UiRect t, Vector2 to, float seconds) => throw new NotImplementedException();
    public static Tween MoveAnchoredX(UiRect t, float to, float seconds) => throw new NotImplementedException();
    public static Tween MoveAnchoredY(UiRect t, float to, float seconds) => throw new NotImplementedException();
    public static Tween Scale(Transform t, Vector3 to, float seconds) => throw new NotImplementedException();
    /// <summary>
    /// Stretches all three axes alike, z included: 2 becomes (2, 2, 2).
    /// </summary>
    public static Tween Scale(Transform t, float to, float seconds) => Scale(t, new Vector3(to, to, to), seconds);
    public static Tween Rotate(Transform t, Vector3 toDegrees, float seconds) => throw new NotImplementedException();
    /// <summary>Alpha of a graphic, sprite renderer or canvas group.</summary>
    public static Tween Fade(Component target, float to, float seconds) => throw new NotImplementedException();
    public static Tween Color(Component target, Color to, float seconds) => throw new NotImplementedException();
    public static Tween Size(UiRect t, Vector2 to, float seconds) => throw new NotImplementedException();
    public static Tween Fill(Image image, float to, float seconds) => throw new NotImplementedException();
    /// <summary>
    /// The two delegates hide which object they touch, so name it as target if the tween is to end
    /// with that object or be found by it.
    /// </summary>
    public static Tween Value(Func<float> get, Action<float> set, float to, float seconds, object target = null) => throw new NotImplementedException();
    public static Tween ShakePosition(Transform t, float seconds, Vector3 strength, int vibrato = 10, float randomness = 90) => throw new NotImplementedException();
    public static Tween ShakeRotation(Transform t, float seconds, Vector3 strength, int vibrato = 10, float randomness = 90) => throw new NotImplementedException();
    public static Tween ShakeScale(Transform t, float seconds, Vector3 strength, int vibrato = 10, float randomness = 90) => throw new NotImplementedException();
    public static Tween PunchScale(Transform t, Vector3 by, float seconds, int vibrato = 10, float elasticity = 1) => throw new NotImplementedException();
    public static Tween Delay(float seconds, Action then, object target = null) => throw new NotImplementedException();

    /// <summary>The given end becomes the start, applied at once.</summary>
    public Tween From() => throw new NotImplementedException();
    /// <summary>The end is relative to the start.</summary>
    public Tween By() => throw new NotImplementedException();
    public Tween SetEase(Ease ease) => throw new NotImplementedException();
    public Tween SetEase(Func<float, float> curve) => throw new NotImplementedException();
    /// <summary>-1 for endless.</summary>
    public Tween Loops(int count, LoopKind kind = LoopKind.Restart) => throw new NotImplementedException();
    public Tween SetDelay(float seconds) => throw new NotImplementedException();
    public Tween Unscaled() => throw new NotImplementedException();
    public Tween SetId(object id) => throw new NotImplementedException();
    public Tween Snap() => throw new NotImplementedException();
    public Tween OnStep(Action call) => throw new NotImplementedException();
    public Tween OnEnd(Action call) => throw new NotImplementedException();
    public bool IsRunning { get; }
    public void Pause() => throw new NotImplementedException();
    public void Resume() => throw new NotImplementedException();
    public void Complete(bool runEnd = true) => throw new NotImplementedException();
    public void Kill() => throw new NotImplementedException();
    // By target or id: each answers how many it reached.
    public static int KillAll() => throw new NotImplementedException();
    /// <summary>
    /// Zero means that nothing matched, which is an answer and not an error.
    /// </summary>
    public static int Kill(object targetOrId) => throw new NotImplementedException();
    public static int Complete(object targetOrId, bool runEnd = true) => throw new NotImplementedException();
    public static int Pause(object targetOrId) => throw new NotImplementedException();
    public static int Resume(object targetOrId) => throw new NotImplementedException();
    /// <summary>
    /// Answers yes or no, unlike the calls before it, which count.
    /// </summary>
    public static bool Running(object targetOrId) => throw new NotImplementedException();
}

/// <summary>Tweens, waits and calls one after another or together.</summary>
public sealed class TweenSequence : Tween
{
    /// <summary>
    /// Returns the sequence type, so the building calls can be chained. The settings inherited from
    /// Tween, such as SetEase, return a plain Tween and have to come last, or a following Append
    /// does not compile.
    /// </summary>
    public TweenSequence Append(Tween tween) => throw new NotImplementedException();
    public TweenSequence Join(Tween tween) => throw new NotImplementedException();
    public TweenSequence Call(Action call) => throw new NotImplementedException();
    public TweenSequence Wait(float seconds) => throw new NotImplementedException();
}
