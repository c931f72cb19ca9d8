/*
 * Builds a neck that can be tapped and keeps one state for each string in fretArr: -1 silent, 0
 * open, above that the pressed fret. Init has to run before taps count, as it sizes that array and
 * fills the lists with lines, inlays and labels. OnClick turns a screen point into string and
 * fret, Calculate changes the state, DrawPoint shows it, and the listener gets a copy.
 */
using CSAppScripts;
using CSUtils;
using StageEngine;
using StgUtils;

namespace CSNotation;

/// <summary>A neck to press frets on. Above the nut a tap silences a string or lets it sound. Strings count from 1 on the left.</summary>
public sealed class DrawGuitarPlate : Component
{
    /// <summary>Frets for each string, the lowest place first, and the string and fret that were tapped.</summary>
    public delegate void OnClickCall(int[] fretArr, Vector2 point);

    /// <summary>
    /// String places count from 0 here, unlike taps: 2.5 is the middle of six strings, and 1.5 that
    /// of four.
    /// </summary>
    static readonly (float String, int Fret)[] guitarInlays =
        [(2.5f, 5), (2.5f, 7), (2.5f, 9), (1.5f, 12), (3.5f, 12), (2.5f, 15), (2.5f, 17)];
    static readonly (float String, int Fret)[] ukuleleInlays = [(1.5f, 5), (1.5f, 7), (1.5f, 10), (0.6f, 12), (2.4f, 12), (1.5f, 15)];

    public OnClickCall onClickCall;
    public float TOP_DIS = 20, LEFT_DIS = 20, BOTTOM_DIS = 20, RIGHT_DIS = 20, FRET_DIS = 30;
    public float lineWidth = 1, flagPointWidth = 30, pointWidth = 50, textSize = 20;
    public int total_fret_num = 18, fretSpan = 5;
    /// <summary>0 is upright. Any other only takes the room of a lying neck.</summary>
    public int direction;
    public Color lineColor = Color.black, flagPointColor = Color.black, pointColor = Color.black, textColor = Color.black;
    /// <summary>Of the inlays and the pressed points, in place of the template's.</summary>
    public Sprite pointTexture;
    /// <summary>
    /// Turn it off to set sizes or the number of strings first and then call Init yourself.
    /// </summary>
    public bool autoInit = true;
    /// <summary>Lists, each with one child to copy.</summary>
    [TemplateField] SceneObject frets, strings, inlays, points;
    /// <summary>Every label is a copy of it.</summary>
    public Text flagText;
    [TemplateField] SceneObject numbers, marks;

    int[] fretArr = [];
    /// <summary>
    /// False until the first tap or reset; it tells an untouched neck from one whose strings were
    /// all silenced by hand.
    /// </summary>
    bool hasChord;
    ClickGuard clicks;
    (int String, int Fret) lastTapped;

    float NeckWidth => Rect.Size.x - LEFT_DIS - RIGHT_DIS;
    /// <summary>
    /// Gaps are one fewer than strings, so this needs at least two strings.
    /// </summary>
    float stringDis => NeckWidth / (fretArr.Length - 1);
    float StringX(float index) => LEFT_DIS + stringDis * index;
    /// <summary>
    /// The middle between two fret lines, counted down from the top: with the default sizes fret 1
    /// lies at 20 + 30 * 0.5 = 35.
    /// </summary>
    float FretY(float fret) => TOP_DIS + FRET_DIS * (fret - 0.5f);

    protected override void OnCreated()
    {
        ClickListener.Get(Object).onClickCarryEventData = OnClick;
        if (autoInit) Init();
    }

    /// <summary>For the child's instrument.</summary>
    public void Init() => Init(ApplicationData.GetGuitarTune().Length);

    public void Init(int stringNum)
    {
        float length = FRET_DIS * total_fret_num;
        if (direction != 0)
        {
            Object.setContentSizeX(length + LEFT_DIS + RIGHT_DIS);
            return;
        }
        // Comes before any drawing, because StringX takes the number of strings from this array.
        fretArr = new int[stringNum];
        Object.setContentSizeY(TOP_DIS + BOTTOM_DIS + length);
        frets.FillWith(total_fret_num + 1, (line, k) =>
            Draw(line, lineColor, LEFT_DIS + NeckWidth / 2, TOP_DIS + FRET_DIS * k, NeckWidth + lineWidth, lineWidth * (k == 0 ? 10 : 3)));
        strings.FillWith(stringNum, (line, s) => Draw(line, lineColor, StringX(s), TOP_DIS + length / 2, lineWidth, length));
        if (flagText == null) CLog.E(nameof(DrawGuitarPlate), "请建一个Text放到子类里");
        FillLabels(numbers, total_fret_num, (label, k) => CreateText(label, (k + 1).ToString(), LEFT_DIS - textSize, FretY(k + 1)));
        // A shorter neck leaves out the inlays that would lie below its end.
        var places = Array.FindAll(stringNum == 6 ? guitarInlays : ukuleleInlays, place => place.Fret <= total_fret_num);
        inlays.FillWith(places.Length, (dot, i) =>
            DrawDot(dot, flagPointColor, places[i].String, places[i].Fret, flagPointWidth));
        hasChord = false;
        Array.Fill(fretArr, -1);
        DrawPoint();
    }

    static void Draw(SceneObject part, Color color, float x, float y, float width, float height)
    {
        part.setColor(color);
        part.PlaceFromCorner(x, y, width, height);
    }

    void DrawDot(SceneObject dot, Color color, float stringIndex, int fret, float width)
    {
        if (pointTexture != null) dot.setSpriteWithoutChangeSize(pointTexture);
        Draw(dot, color, StringX(stringIndex), FretY(fret), width, width);
    }

    /// <summary>
    /// Without a label to copy nothing is filled, and the neck still works without numbers and
    /// marks.
    /// </summary>
    void FillLabels(SceneObject list, int count, Action<SceneObject, int> draw)
    {
        if (flagText != null) UtilTools.InitChildByTransform(flagText.Object, list.Transform, count, draw);
    }

    void CreateText(SceneObject label, string text, float x, float y)
    {
        label.Get<Text>().Value = text;
        Draw(label, textColor, x, y, 2 * textSize, 2 * textSize);
    }

    /// <summary>Every string sounds open. Until then, or until the first tap, all are silent.</summary>
    public void ResetChordInfor()
    {
        hasChord = true;
        Array.Clear(fretArr);
        DrawPoint();
    }

    public void OnClick(SceneObject tapped, PointerEvent e)
    {
        if (fretArr.Length == 0 || !UiSpace.ScreenToLocal(Rect, e.Position, e.PressCamera, out Vector2 at)) return;
        // Local y grows upwards, so it is subtracted from the top edge. Both values count from the
        // left string and the nut; a negative one below means above the nut.
        float across = at.x - Rect.LocalRect.x - LEFT_DIS, below = Rect.LocalRect.y + Rect.LocalRect.height - at.y - TOP_DIS;
        // With strings 50 apart, a tap at 80 has passed 1 and is 30 further, more than half, so it
        // takes string 3. The cast cuts towards zero, so a tap less than one gap left of the first
        // string still counts for it.
        int passed = (int)(across / stringDis);
        if (passed < 0) return;
        bool isNearerToNext = stringDis / 2 < (int)(across % stringDis);
        int stringNumber = Math.Min(passed + (isNearerToNext ? 2 : 1), fretArr.Length);
        // With frets 30 apart, a tap 70 below the nut gives 2 + 1 = 3. Taps below the neck count
        // for the last fret.
        int fret = below < 0 ? 0 : Math.Min((int)(below / FRET_DIS) + 1, total_fret_num);
        // Only a repeat on the same string and fret is ignored; quick taps on different places all
        // count.
        bool isSecondClick = clicks.IsSecondClick() && lastTapped == (stringNumber, fret);
        lastTapped = (stringNumber, fret);
        if (isSecondClick) return;
        Calculate(stringNumber, fret);
        DrawPoint();
        // Called even if the fret was out of reach and nothing changed. The listener gets its own
        // array, so it cannot alter the neck's state.
        onClickCall?.Invoke([.. fretArr], new Vector2(stringNumber, fret));
    }

    /// <summary>
    /// Strings count from 1. The first tap opens all strings before it takes effect, so a first tap
    /// above the nut silences its string. Tapping a pressed fret again opens the string. A new fret
    /// must lie less than fretSpan from the pressed frets of the other strings: with 5, a string
    /// pressed at 6 allows 2 to 10. Otherwise the state stays as it was.
    /// </summary>
    public void Calculate(int stringNumber, int fret)
    {
        if (!hasChord) ResetChordInfor();
        ref int state = ref fretArr[stringNumber - 1];
        if (fret == 0) state = state < 0 ? 0 : -1;
        else if (state == fret) state = 0;
        else if (CheckLegitimacy(stringNumber, fret)) state = fret;
    }

    /// <summary>A hand reaches only so far.</summary>
    public bool CheckLegitimacy(int stringNumber, int fret) =>
        fretArr.Where((pressed, s) => s != stringNumber - 1 && pressed > 0).All(pressed => Math.Abs(pressed - fret) < fretSpan);

    public void DrawPoint()
    {
        points.FillWith(fretArr.Length, (point, s) =>
        {
            point.Active = fretArr[s] > 0;
            DrawDot(point, pointColor, s, fretArr[s], pointWidth);
        });
        // The mark tells only whether a string sounds, so a pressed string has an "O" too.
        FillLabels(marks, fretArr.Length, (label, s) => CreateText(label, fretArr[s] < 0 ? "X" : "O", StringX(s), TOP_DIS - textSize));
    }
}
