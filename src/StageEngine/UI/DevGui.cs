/*
 * Runs the subscribed draw methods one after another in RunPass and gathers their quads and text
 * in one shared mesh, which the sheet hands to the painter. RunPass first empties the mesh and the
 * covered rectangles and reads the first touch, then gives each subscriber fresh style and layout
 * values. Buttons, fields and scroll windows enter their rectangles in covered, and Covers answers
 * from that list until the next pass rebuilds it. Rectangles count y downwards while touches and
 * the mesh count it upwards, so Pointer and Covers flip what comes in and Up flips what goes out.
 */
namespace StageEngine;

/// <summary>
/// Buttons and labels written straight down in a method that runs once a frame, over everything else. For developers:
/// <c>DevGui.Pass += Draw</c> when the component is enabled, <c>-=</c> when it is disabled.
/// Rectangles are device pixels from the upper left corner.
/// </summary>
public static class DevGui
{
    sealed class Sheet : ISorted
    {
        public readonly MeshBuilder Mesh = new();
        public int SortingLayer => 7;
        public int Order => short.MaxValue;
        public Camera OnlyCamera => null;
        public bool IsOverlay => true;
        public void Paint(Painter painter)
        {
            if (Mesh.Triangles.Count > 0) painter.Draw(Mesh, System.Numerics.Matrix4x4.Identity, null, Color.white);
        }
    }

    static readonly Color Face = new(0.24f, 0.29f, 0.4f, 0.9f), Lit = new(0.3f, 0.64f, 1, 0.95f), Paper = new(1, 1, 1, 0.92f);
    static readonly Vector4 whole = new(0, 0, 1, 1);
    static readonly Sheet sheet = new();
    static readonly TextLayout layout = new();
    static readonly List<Rect> covered = [];
    /// <summary>
    /// Where each surrounding group stood when BeginRow opened a new one; EndRow takes it back.
    /// </summary>
    static readonly Stack<(bool IsRow, float X, float Y, float Far)> groups = new();
    static Action passes;
    /// <summary>
    /// pressedAt outlives the pass in which the finger went down, so that later passes can tell
    /// where the press began.
    /// </summary>
    static Vector2 pressedAt, penAt;
    static bool released, isRow;
    /// <summary>
    /// The lowest edge that the open row has reached, margin included; the line after the row
    /// begins there.
    /// </summary>
    static float far;

    public static event Action Pass
    {
        add { passes += value; SortedItems.Add(sheet); }
        remove => passes -= value;
    }

    public static int FontSize { get; set; } = 20;
    public static Color LabelColor { get; set; } = Color.black;
    public static TextAlign LabelAlign { get; set; }

    internal static void Reset()
    {
        passes = null;
        covered.Clear();
    }

    /// <summary>A finger put down here belongs to the overlay, not to what lies below.</summary>
    internal static bool Covers(Vector2 finger)
    {
        // On a screen 1000 high, a finger at y 900 is 100 below the top.
        Vector2 point = new(finger.x, Platform.ScreenHeight - finger.y);
        foreach (Rect rect in covered) if (rect.Contains(point)) return true;
        return false;
    }

    internal static void RunPass()
    {
        // With the last handler gone but rectangles still covered, one more pass goes on to empty
        // the mesh and the list, so that those places stop taking touches.
        if (passes == null && covered.Count == 0) return;
        sheet.Mesh.Clear();
        covered.Clear();
        released = false;
        if (Touches.Count > 0)
        {
            Touch finger = Touches.At(0);
            if (finger.Phase == TouchPhase.Began) pressedAt = Pointer;
            // True for the one pass in which the first finger lifts; the touch still counts then,
            // so Holds can be true as well.
            released = finger.Phase == TouchPhase.Ended;
        }
        if (passes == null) return;
        // Each handler is called by itself, so one that throws does not keep the others from
        // drawing. What it drew before it failed stays in the mesh.
        foreach (Action pass in passes.GetInvocationList())
        {
            (FontSize, LabelColor, LabelAlign) = (20, Color.black, TextAlign.UpperLeft);
            (isRow, far, penAt) = (false, 0, Vector2.zero);
            // A row that the handler before left open must not shift this one.
            groups.Clear();
            try { pass(); }
            catch (Exception fault) { Platform.Log(LogKind.Exception, "A developer overlay failed: " + fault.Message, fault); }
        }
    }

    static Vector2 Pointer => new(Touches.PointerPosition.x, Platform.ScreenHeight - Touches.PointerPosition.y);
    /// <summary>
    /// The press must have begun inside and the finger must still be there: sliding in from
    /// elsewhere does not count, nor does lifting after sliding off.
    /// </summary>
    static bool Holds(Rect at) => Touches.Count > 0 && at.Contains(pressedAt) && at.Contains(Pointer);

    // At fixed places

    public static void Label(Rect at, string text) => Write(at, text, LabelColor, LabelAlign);

    /// <summary>True in the pass in which it is released.</summary>
    public static bool Button(Rect at, string text)
    {
        covered.Add(at);
        bool isHeld = Holds(at);
        Fill(at, isHeld ? Lit : Face);
        Write(at, text, Color.white, TextAlign.MiddleCenter);
        return isHeld && released;
    }

    /// <summary>Answers the text as it is now.</summary>
    public static string TextField(Rect at, string text)
    {
        covered.Add(at);
        text ??= "";
        // A release inside takes the focus. One outside gives it up only if this field had it, so
        // fields do not rob each other whatever their order. The rectangle is the field's
        // identity: a field that moves loses the focus.
        if (released) Keys.Focus = Holds(at) ? at : Keys.Focus is Rect old && old == at ? null : Keys.Focus;
        bool hasFocus = Keys.Focus is Rect focused && focused == at;
        if (hasFocus)
            foreach (Keys.Stroke stroke in Keys.Strokes)
            {
                if (stroke.Text != null) text += stroke.Text;
                else if (stroke.Key == "Backspace" && text.Length > 0) text = text[..^1];
            }
        Fill(at, hasFocus ? Color.white : Paper);
        Write(new Rect(at.x + 6, at.y, at.width - 12, at.height), hasFocus ? text + "|" : text, Color.black, TextAlign.MiddleLeft);
        return text;
    }

    /// <summary>A long text in a window, with colours in it; a finger pushes it up and down. Answers the new place, from the top.</summary>
    public static float Scroll(Rect at, string text, float place)
    {
        covered.Add(at);
        Fill(at, Paper);
        // Whole lines only: the sheet has no clip.
        string[] lines = text.Split('\n');
        // A line takes 1.2 times the font size, 24 pixels at size 20.
        float line = FontSize * 1.2f;
        if (Holds(at)) place += Touches.At(0).Delta.y;
        // The last line stops at the lower edge: 100 lines of 24 in a window of 600 give at most
        // 1800. A text shorter than the window stays at 0.
        place = Math.Clamp(place, 0, MathF.Max(0, lines.Length * line - at.height));
        // At place 50 with lines of 24, two lines are skipped, and a window of 600 shows the next
        // 25. The caller has to keep the returned place and pass it in again.
        Write(at, string.Join('\n', lines.Skip((int)(place / line)).Take((int)(at.height / line))), LabelColor,
            TextAlign.UpperLeft, isRich: true);
        return place;
    }

    // One after another: downwards, and in a row to the right

    public static void BeginRow()
    {
        // The row's far starts at its own top, so an empty row takes no height.
        groups.Push((isRow, penAt.x, penAt.y, far));
        (isRow, far) = (true, penAt.y);
    }

    /// <summary>
    /// Needs a BeginRow before it in the same handler, or the empty stack throws and the rest of
    /// that handler is lost for this pass.
    /// </summary>
    public static void EndRow()
    {
        float bottom = far, end = penAt.x;
        (isRow, float x, float y, far) = groups.Pop();
        // Inside an outer row the pen goes on to the right at the old height; in a column it
        // returns to the left edge, below the tallest item. At size 20 a row begun at (0, 0) with
        // one button of default height ends with the pen at (0, 36).
        penAt = isRow ? new(end, y) : new(x, bottom);
        // The outer row must grow with a taller inner one, or what follows it would overlap.
        if (isRow) far = MathF.Max(far, bottom);
    }

    /// <summary>
    /// Moves only the pen: a space in a row does not make the row taller.
    /// </summary>
    public static void Space(float pixels) => penAt += isRow ? new Vector2(pixels, 0) : new Vector2(0, pixels);
    public static void Label(string text, float width = 0, float height = 0) => Label(Next(text, width, height), text);
    public static bool Button(string text, float width = 0, float height = 0) => Button(Next(text, width, height), text);
    public static string TextField(string text, float width, float height = 0) => TextField(Next(text, width, height), text);

    static Rect Next(string text, float width, float height)
    {
        // Zero or less means to measure: the text's own width and 24 pixels of padding.
        if (width <= 0) width = TextLayout.PreferredWidth(text, Settings(Color.white, default)) + 24;
        if (height <= 0) height = FontSize * 1.6f;
        // Two pixels are left free on every side, so neighbours stand four apart.
        Rect at = new(penAt.x + 2, penAt.y + 2, width, height);
        if (isRow) far = MathF.Max(far, at.yMax + 2);
        penAt = isRow ? new(at.xMax + 2, penAt.y) : new(penAt.x, at.yMax + 2);
        return at;
    }

    // Drawing

    static TextSettings Settings(Color color, TextAlign align, bool isRich = false) =>
        new(Font.Default, FontSize, FontStyle.Normal, color, align, 1, isRich, false, false);

    /// <summary>
    /// The mesh wants the lower edge counted from below: on a screen 1000 high, y 100 and height 50
    /// become y 850.
    /// </summary>
    static Rect Up(Rect at) => new(at.x, Platform.ScreenHeight - at.yMax, at.width, at.height);

    static void Fill(Rect at, Color color)
    {
        sheet.Mesh.Use(Texture.White);
        sheet.Mesh.AddQuad(Up(at), whole, color);
    }

    static void Write(Rect at, string text, Color color, TextAlign align, bool isRich = false)
    {
        if (string.IsNullOrEmpty(text)) return;
        layout.Set(text, Settings(color, align, isRich), at.Size);
        Rect box = Up(at);
        layout.Build(sheet.Mesh, new Vector2(box.x, box.y), 1);
    }
}
