/*
 * Lets a learner edit text with a caret, a selection, the clipboard and input-method drafts. While
 * the field holds Keys.Focus, OnUpdateSelected hands each stroke of the frame to Type or Press,
 * and edits end in Set, which filters, cuts, stores and raises Changed. Show rebuilds the visible
 * text from value and draft and passes positions to TextMarks, which draws the caret and the
 * selection or draft line. Whatever moves caret or anchor has to be followed by Show, or the
 * picture stays behind.
 */
namespace StageEngine;

public enum InputContent { Any, Integer, Decimal, Password }

/// <summary>Text that the learner writes, by keyboard or through the system's input method.</summary>
public class InputField : Selectable, IUpdateSelected, IDeselected, IDrag, IDragAhead
{
    /// <summary>
    /// The draft is drawn at the caret but stays out of value, and so out of the filter and
    /// MaxLength, until settled text arrives.
    /// </summary>
    string value = "", draft = "";
    Text textPart;
    Graphic placeholder;
    InputContent content;
    bool multiline;
    /// <summary>
    /// Caret and anchor are UTF-16 indexes into value with the selection between them, in either
    /// order. The draftCaret counts from the start of draft; firstShown is where the visible
    /// stretch of a one-line field begins.
    /// </summary>
    int caret, anchor, draftCaret, firstShown;
    TextMarks marks;
    double lastChange;
    /// <summary>The frame in which the field got the focus.</summary>
    int openedIn;

    public InputContent Content { get => content; set { content = value; Show(); } }
    public bool Multiline { get => multiline; set { multiline = value; Show(); } }
    /// <summary>0 for any length.</summary>
    public int MaxLength { get; set; }
    public Text TextPart { get => textPart; set { textPart = value; Show(); } }
    /// <summary>Shown while nothing is written.</summary>
    public Graphic Placeholder { get => placeholder; set { placeholder = value; Show(); } }
    public string Value { get => value; set => Set(value, true); }
    /// <summary>After every change, those made by code included.</summary>
    public UiEvent<string> Changed { get; } = new();
    /// <summary>The field lost the focus, or Return was pressed.</summary>
    public UiEvent<string> EditEnded { get; } = new();
    /// <summary>Return was pressed in a field of one line: the learner is done.</summary>
    public UiEvent<string> Submitted { get; } = new();

    public void SetSilently(string text) => Set(text, false);

    public bool HasFocus => ReferenceEquals(Keys.Focus, this);
    int SelectionStart => Math.Min(caret, anchor);
    int SelectionLength => Math.Abs(caret - anchor);

    /// <summary>
    /// Filters before it cuts, so dropped characters use up none of MaxLength. A result equal to
    /// value ends without redraw or event. Caret and anchor are pulled into a shorter value before
    /// Show uses them.
    /// </summary>
    void Set(string wanted, bool tell)
    {
        wanted = Allowed(wanted ?? "");
        if (MaxLength > 0 && wanted.Length > MaxLength) wanted = wanted[..Boundary(wanted, MaxLength)];
        if (wanted == value) return;
        value = wanted;
        caret = Math.Min(caret, value.Length);
        anchor = Math.Min(anchor, value.Length);
        Show();
        if (tell) Changed.Raise(value);
    }

    /// <summary>
    /// Each rule looks at what was kept so far: a minus passes only as the first kept character, a
    /// point only once. Decimal turns "-1.2.3" into "-1.23", Integer turns "1.5" into "15".
    /// </summary>
    string Allowed(string text)
    {
        var kept = new System.Text.StringBuilder(text.Length);
        foreach (char c in text)
        {
            if (char.IsControl(c) && !(multiline && c == '\n')) continue;
            bool isNumber = char.IsAsciiDigit(c)
                || c == '-' && kept.Length == 0
                || c == '.' && content == InputContent.Decimal && !kept.ToString().Contains('.');
            if (content is InputContent.Integer or InputContent.Decimal && !isNumber) continue;
            kept.Append(c);
        }
        return kept.ToString();
    }

    /// <summary>Never between the two halves of one character.</summary>
    static int Boundary(string text, int index) => index > 0 && index < text.Length && char.IsLowSurrogate(text[index]) ? index - 1 : index;

    /// <summary>
    /// A surrogate pair counts as one step: with one at 3 and 4, Before(5) gives 3 and After(3)
    /// gives 5.
    /// </summary>
    int Before(int index) => index <= 0 ? 0 : Boundary(value, index - 1);
    int After(int index) =>
        index >= value.Length ? value.Length : index + (char.IsHighSurrogate(value[index]) && index + 1 < value.Length ? 2 : 1);

    public override void OnSelect(PointerEvent e)
    {
        if (!CanBeUsed) return;
        (Keys.Focus, openedIn) = (this, Time.Frame);
        caret = anchor = value.Length;
        draft = "";
        Show();
    }

    /// <summary>
    /// The focus goes before Show, which hides the marks only without it. EditEnded comes last, so
    /// handlers meet a field already closed.
    /// </summary>
    void IDeselected.OnDeselected()
    {
        if (!HasFocus) return;
        Keys.Focus = null;
        draft = "";
        anchor = caret;
        firstShown = 0;
        Show();
        EditEnded.Raise(value);
    }

    protected override void OnEnabled()
    {
        base.OnEnabled();
        Show();
    }

    protected override void OnDisabled()
    {
        base.OnDisabled();
        if (HasFocus) Leave();
        // Still needed when there is no dispatcher or it has something else selected; a focus left
        // behind would keep Keys silent for games.
        if (HasFocus) Keys.Focus = null;
    }

    /// <summary>To the field after this one on the same panel; from the last one to the first.</summary>
    void GoToNext()
    {
        InputField[] fields = [.. Enumerable.Range(0, Transform.Parent == null ? 0 : Transform.Parent.ChildCount)
            .Select(i => Transform.Parent.Child(i).Object.Get<InputField>())
            .Where(field => field != null && field.IsRunning && field.CanBeUsed)];
        if (fields.Length > 1) PointerDispatcher.Current.Selected = fields[(Array.IndexOf(fields, this) + 1) % fields.Length].Object;
    }

    void Leave() { if (PointerDispatcher.Current is { } dispatcher && dispatcher.Selected == Object) dispatcher.Selected = null; }

    public void OnDragAhead(PointerEvent e) => e.waitsForThreshold = false;

    public override void OnPointerDown(PointerEvent e)
    {
        base.OnPointerDown(e);
        if (HasFocus) PutCaret(e, Keys.ShiftHeld);
    }

    /// <summary>Who goes to a number writes another one. Only a longer one, as of a phone, is corrected.</summary>
    public override void OnPointerUp(PointerEvent e)
    {
        base.OnPointerUp(e);
        if (!HasFocus || content is not (InputContent.Integer or InputContent.Decimal)) return;
        // A second click selects at any length. A first one does so only if its press opened the
        // field and value has at most six characters: "250" is selected, "1234567" is not.
        if (!IsSecondClick() && (openedIn != e.pressFrame || value.Length > 6)) return;
        ChooseAll();
        Show();
    }

    void ChooseAll() => (anchor, caret) = (0, value.Length);

    public virtual void OnDrag(PointerEvent e) { if (HasFocus) PutCaret(e, true); }

    void PutCaret(PointerEvent e, bool selects)
    {
        // With a draft on screen, positions in the shown text would not fit value.
        if (textPart == null
            || draft.Length > 0
            || !UiSpace.ScreenToLocal(textPart.Rect, e.Position, e.PressCamera, out Vector2 at))
            return;
        // IndexAt counts within the visible stretch: with firstShown 5, a hit at 3 is index 8 of
        // value.
        caret = Math.Clamp(firstShown + textPart.IndexAt(at), 0, value.Length);
        if (!selects) anchor = caret;
        Show();
    }

    void IUpdateSelected.OnUpdateSelected(PointerEvent e)
    {
        if (!HasFocus) return;
        foreach (Keys.Stroke stroke in Keys.Strokes)
        {
            if (stroke.Draft != null) (draft, draftCaret) = (stroke.Draft, Math.Clamp(stroke.DraftCaret, 0, stroke.Draft.Length));
            else if (stroke.Text != null)
            {
                draft = "";
                Type(stroke.Text);
            }
            else if (draft.Length == 0) Press(stroke.Key);
            // Tab or Return can end the focus; the strokes left in this frame must then not change
            // this field.
            if (!HasFocus) return;
            Show();
        }
        // Lit for the first half of each second since the last ShowMarks: at 1.3 s visible, at 1.7
        // s not. The selection shares this tint, so it holds the light steady.
        bool isShown = SelectionLength > 0 || (Time.RealNow - lastChange) % 1 < 0.5f;
        if (marks != null) marks.StateTint = Color.white.WithAlpha(isShown ? 1 : 0);
    }

    void Type(string text)
    {
        // Empty text passes, since Type("") deletes the selection; text of which nothing is
        // allowed leaves the selection alone.
        if (text != "" && Allowed(text) == "") return;
        string rest = value.Remove(SelectionStart, SelectionLength);
        int room = MaxLength > 0 ? Math.Max(0, MaxLength - rest.Length) : int.MaxValue;
        if (text.Length > room) text = text[..Boundary(text, room)];
        int at = SelectionStart, before = rest.Length;
        string wanted = Allowed(rest.Insert(at, text));
        // Moves by what remained after filtering: "a3" typed at 1 into the integer "12" gives
        // "132", so 1 + 3 - 2 = 2. This precedes Set because Show and the Changed handlers run
        // inside it.
        caret = anchor = Math.Clamp(at + wanted.Length - before, 0, wanted.Length);
        Set(wanted, true);
    }

    void Erase(int from, int to)
    {
        // An existing selection wins over the range. At the edge of the text from equals to, and
        // nothing is removed.
        if (SelectionLength == 0) (anchor, caret) = (from, to);
        Type("");
    }

    void Press(string key)
    {
        if (Keys.ControlHeld) { PressWithControl(key); return; }
        switch (key)
        {
            case "Backspace": Erase(Before(caret), caret); break;
            case "Delete": Erase(caret, After(caret)); break;
            // Without Shift a selection collapses to its edge: with 2 to 5 selected, Left goes to
            // 2 and Right to 5.
            case "Left": MoveCaret(SelectionLength > 0 && !Keys.ShiftHeld ? SelectionStart : Before(caret)); break;
            case "Right": MoveCaret(SelectionLength > 0 && !Keys.ShiftHeld ? SelectionStart + SelectionLength : After(caret)); break;
            case "Home": MoveCaret(0); break;
            case "End": MoveCaret(value.Length); break;
            case "Return" or "Keypad Enter" when multiline: Type("\n"); break;
            case "Return" or "Keypad Enter":
                Leave();
                Submitted.Raise(value);
                break;
            case "Escape": Leave(); break;
            case "Tab": GoToNext(); break;
        }
    }

    void PressWithControl(string key)
    {
        switch (key)
        {
            case "A": ChooseAll(); break;
            case "V": Type(Platform.Clipboard ?? ""); break;
            case "C" or "X" when SelectionLength > 0 && content != InputContent.Password:
                Platform.Clipboard = value.Substring(SelectionStart, SelectionLength);
                if (key == "X") Type("");
                break;
        }
    }

    void MoveCaret(int to)
    {
        caret = to;
        if (!Keys.ShiftHeld) anchor = to;
    }

    void Show()
    {
        if (textPart == null) return;
        string all = value.Insert(Math.Min(caret, value.Length), draft);
        // Masked after the draft is inserted, so that is hidden too; the length stays, and so do
        // the indexes.
        if (content == InputContent.Password) all = new string('●', all.Length);
        if (placeholder != null) placeholder.Enabled = all.Length == 0;
        textPart.RichText = false;
        int mark = caret + (draft.Length > 0 ? draftCaret : 0);
        if (!multiline) textPart.Wrap = false;
        textPart.Value = multiline ? all : Visible(all, mark);
        ShowMarks(mark);
    }

    /// <summary>A line longer than the field shows the stretch around the text mark.</summary>
    string Visible(string all, int mark)
    {
        if (!HasFocus) firstShown = 0;
        float room = textPart.Rect.Size.x;
        // The start is kept between calls and moves only when the mark would leave the view. With
        // 12 characters 10 wide, room 50 and the mark at 12, it advances from 0 to 7; Home brings
        // it back to 0.
        firstShown = Math.Min(firstShown, mark);
        while (firstShown < mark && textPart.WidthOf(all[firstShown..mark]) > room) firstShown++;
        int end = all.Length;
        while (end > Math.Max(mark, firstShown + 1) && textPart.WidthOf(all[firstShown..end]) > room) end--;
        return all[firstShown..end];
    }

    void ShowMarks(int mark)
    {
        if (!HasFocus)
        {
            if (marks != null) marks.Object.Active = false;
            return;
        }
        lastChange = Time.RealNow;
        if (marks == null)
        {
            marks = new SceneObject("Text mark", typeof(UiRect), typeof(TextMarks)).Get<TextMarks>();
            marks.CatchesPointer = false;
            marks.Rect.SetParent(textPart.Rect, false);
            // Stretched over the text part with the same pivot, the marks share its local
            // coordinates, so positions from CaretAt are drawn unconverted.
            marks.Rect.AnchorMin = Vector2.zero;
            marks.Rect.AnchorMax = Vector2.one;
            marks.Rect.Pivot = textPart.Rect.Pivot;
            marks.Rect.SizeDelta = Vector2.zero;
        }
        marks.Object.Active = true;
        (int from, int to) = draft.Length > 0 ? (caret, caret + draft.Length) : (SelectionStart, SelectionStart + SelectionLength);
        // Made relative to the visible stretch, these may fall outside it: firstShown 7 turns a
        // selection of 5 to 9 into -2 to 2, which TextMarks limits.
        marks.Set(textPart, mark - firstShown, from - firstShown, to - firstShown, draft.Length > 0);
        Keys.TextArea = marks.ScreenArea;
    }
}

/// <summary>The blinking mark, and what is selected or still a draft.</summary>
sealed class TextMarks : Graphic
{
    static readonly Color32 Blue = new(77, 163, 255), Selection = new(77, 163, 255, 90);
    Text text;
    int mark, from, to;
    bool underlines;

    public void Set(Text text, int mark, int from, int to, bool underlines)
    {
        (this.text, this.mark, this.from, this.to, this.underlines) = (text, mark, from, to, underlines);
        MarkDirty();
    }

    Vector2 At(int index) => text.CaretAt(Math.Clamp(index, 0, text.Value.Length));

    protected override void BuildMesh(MeshBuilder mesh)
    {
        if (text == null) return;
        mesh.Use(Texture.White);
        float size = text.Size, below = size * 0.18f;
        Vector2 at = At(mark);
        mesh.AddQuad(new Rect(at.x - 1, at.y - below, 3, size * 1.1f), new Vector4(0, 0, 1, 1), Blue);
        // A stretch over several lines is drawn line by line.
        for (int i = Math.Max(0, from); i < Math.Min(to, text.Value.Length); i++)
        {
            Vector2 left = At(i), right = At(i + 1);
            // At a line's end the next caret position lies on another line, and a quad between the
            // two would run backwards.
            if (right.y != left.y) continue;
            Rect part = underlines
                ? new(left.x, left.y - below, right.x - left.x, 2)
                : new(left.x, left.y - below, right.x - left.x, size * 1.1f);
            mesh.AddQuad(part, new Vector4(0, 0, 1, 1), underlines ? Blue : Selection);
        }
    }

    public Rect ScreenArea
    {
        get
        {
            // Foot and top of the mark are converted separately, so the height follows the scale
            // on screen. Needs Set to have run, as it reads text and mark.
            Vector2 at = At(mark);
            Camera viewer = Canvas.Above(Rect)?.Viewer;
            Vector2 low = UiSpace.WorldToScreen(viewer, Rect.ToWorldPoint(at));
            Vector2 high = UiSpace.WorldToScreen(viewer, Rect.ToWorldPoint(at + new Vector2(0, text.Size)));
            return new(low.x, low.y, 2, high.y - low.y);
        }
    }
}
