/*
 * Turns the chord held by the node into pictures on its copied template. drawChordUI settles the
 * number of rows, clears the last drawing, writes name and base fret, places grid, barres and
 * dots, and tints the template's parts at the end. StringX and FretY turn strings and frets into
 * places, from sizes that subclasses may override. Parts made here carry a tag by which the next
 * clearing finds them, while the template's own parts stay and are reused.
 */
using CSAppScripts;
using StageEngine;
using StgComm;

namespace CSNotation;

// The grid's origin is its lower left corner; the first string is its right edge.
public partial class ChordNode
{
    /// <summary>
    /// The tag tells drawn parts from the template's: clearUI destroys the children of the border
    /// that carry it, so a part added without it would pile up with each redraw.
    /// </summary>
    const string Drawn = "dync";
    const float LetterBox = 26;
    static readonly Color transColor = new(1, 1, 1, 36 / 255f), newStyleColor = Color.Parse("#666666");

    protected virtual float borderW => 104;
    protected virtual float borderH => 104;
    /// <summary>From the grid's left edge to its last string.</summary>
    protected virtual float Inset => 0;
    protected virtual Color InkColor => newStyleColor;
    protected virtual Color[] fingerColorArr => ChordUtil.FingerColors;

    float perWidth => borderW / (StringNumber - 1);
    float DotScale => fretNum < 5 ? 1 : 0.8f;
    /// <summary>
    /// With six strings and a width of 104 the gap is 20.8, so string 0 lies at 104 and string 5 at
    /// 0. A fraction is allowed: 2.5 is the middle of a full barre.
    /// </summary>
    float StringX(float s) => Inset + borderW - perWidth * s;
    /// <summary>
    /// The half puts a dot in the middle of its row. With height 104, four rows and base fret 1,
    /// fret 1 lies at 104 - 26 * 0.5 = 91, counted from the bottom.
    /// </summary>
    float FretY(int fret) => borderH - borderH / fretNum * (fret - baseFret + 0.5f);

    public void drawChordUI()
    {
        // Must come first, as FretY, DotScale and the choice of the grid picture depend on it.
        fretNum = calcFretNum();
        clearUI();
        // clearUI has just blanked the name and the digits, so they are written again from the
        // stored chord.
        updateBaseFretAndName(chordname ?? "", baseFret);
        showFullDisplay();
        if (chordBorder != null)
        {
            updateChordBorder();
            UpdateBarre();
            UpdateFretFinger();
        }
        setWhiteStyleUI();
    }

    /// <summary>
    /// Leaves the stored chord alone, so drawChordUI can bring the diagram back; only chordNameStr
    /// becomes empty with the shown name.
    /// </summary>
    public void clearUI()
    {
        if (chordBorder != null) chordBorder.getChildren().FindAll(child => child.Tag == Drawn).ForEach(child => child.destroy());
        Show(false, matchFlag, errorFlag, doneFlag);
        Show(false, marks);
        updateBaseFretAndName("", 0);
    }

    static SceneObject CopyOf(string template, Transform parent) =>
        EngineObject.Copy(MainAssetsManager.Load<SceneObject>("Prefabs/Chords/" + template), parent);

    SceneObject Draw(string template, string name, float x, float y)
    {
        SceneObject part = CopyOf(template, chordBorder.Transform);
        (part.Name, part.Tag) = (name, Drawn);
        part.setAnchorsPoint(Vector2.zero);
        part.setPosition(x, y);
        return part;
    }

    protected virtual void updateChordBorder()
    {
        // The picture's name counts one more than the rows: six strings with three rows ask for
        // "new_6_4". Without such a picture the plain border is used and the lines between the
        // rows are drawn one by one.
        Sprite table = spriteSet.getChordTableSprite($"new_{StringNumber}_{fretNum + 1}");
        Sprite plain = StringNumber == 6 ? spriteSet.guitarBorder : spriteSet.ukuleleBorder;
        chordBorder.setSpriteWithoutChangeSize(table == null ? plain : table);
        if (table != null) return;
        for (int k = 1; k < fretNum; k++) Draw("h_line", "h_line" + k, 1, borderH * k / fretNum);
    }

    void UpdateBarre()
    {
        // A finger on one string or on two neighbours gets no bar, only its dots. A barre from 0
        // to 5 is 5.8 gaps wide, which lets it reach 0.4 of a gap past both outer strings.
        foreach (Barre barre in Barres.Where(barre => barre.End - barre.Start >= 2))
        {
            SceneObject bar = Draw("Barre", "barre" + barre.Finger, StringX((barre.Start + barre.End) / 2f), FretY(barre.Fret));
            bar.setContentSize(perWidth * (barre.End - barre.Start + 0.8f), bar.Rect.Size.y * DotScale);
            bar.Get<ChordFingerMark>().SetFinger(barre.Finger, fingerColorArr);
        }
    }

    void UpdateFretFinger()
    {
        // The shorter length counts, so a chord with too few, too many or no frets draws what
        // fits.
        for (int s = 0; s < Math.Min(StringNumber, fretArr?.Length ?? 0); s++)
        {
            if (fretArr[s] > 0)
            {
                SceneObject dot = Draw("FingerPoint", "finger" + FingerOn(s), StringX(s), FretY(fretArr[s]));
                dot.setScale1(DotScale);
                dot.Get<ChordFingerMark>().SetFinger(FingerOn(s), fingerColorArr);
            }
            else if (marks[s] != null)
            {
                marks[s].setSprite(spriteSet.getChordNameSprite(fretArr[s] == 0 ? "o" : "x"));
                marks[s].Active = true;
            }
        }
    }

    void updateBaseFretAndName(string name, int firstFret)
    {
        chordNameStr = name;
        if (onlyNameText != null) onlyNameText.Get<Text>().Value = name;
        if (chordNameObj != null) DrawLetters(name);
        // Fret 1 shows no digit, fret 7 only the units, and fret 12 a 2 here and a 1 in the tens.
        DrawDigit(unitsDigit, firstFret % 10, firstFret > 1);
        DrawDigit(tensDigit, firstFret / 10 % 10, firstFret > 9);
    }

    void DrawLetters(string name)
    {
        // Up to four letters (104) keep their full size and the name's box is fitted to them.
        // Longer names shrink by 5 / length, so ten letters are drawn at half size.
        bool isShort = LetterBox * name.Length < 128;
        float scale = isShort ? 1 : 5f / name.Length;
        if (isShort) chordNameObj.setContentSizeX(LetterBox * name.Length);
        Show(false, letters);
        Vector2 box = Vector2.zero;
        // Letters beyond the limit are cut off, and the first slot that the template lacks ends
        // the name.
        for (int k = 0; k < Math.Min(name.Length, nameLimit) && letters[k] != null; k++)
        {
            Sprite picture = CCStaveSpriteSet.Of(spriteSet.chordLetterSpriteMap, name[k]);
            // A character without a picture becomes a transparent one, so no old letter shows in
            // its slot.
            letters[k].setSprite(picture == null ? spriteSet.transparent : picture);
            Vector2 size = letters[k].getContentSize();
            // Only shrinks: a picture 52 wide gets 0.5, while one smaller than the box keeps its
            // size.
            float fit = MathF.Min(1, LetterBox / MathF.Max(size.x, size.y));
            letters[k].setContentSize(size * (scale * fit));
            letters[k].Active = true;
            box = new Vector2(box.x + size.x * scale * fit, size.y * scale);
        }
        if (scale < 1) chordNameObj.setContentSize(box);
    }

    void DrawDigit(SceneObject digit, int value, bool isShown)
    {
        Show(isShown, digit);
        if (!isShown || digit == null) return;
        digit.setSprite(spriteSet.getFretSprite(value));
        // Relies on setSprite to give the digit its picture's size; otherwise each redraw would
        // halve it again.
        digit.setContentSize(digit.getContentSize() / 2);
    }

    void setWhiteStyleUI()
    {
        chordGameObj.setColor(Color.white);
        foreach (SceneObject part in marks.Concat(letters).Concat([chordBorder, tensDigit, unitsDigit]))
            if (part != null) part.setColor(InkColor);
    }

    // Modes

    public void showChordMode(ChordMode mode)
    {
        // Brings back what OnlyName hid, so the modes can follow each other in any order.
        showFullDisplay();
        chordGameObj.setColor(mode == ChordMode.OnlyName ? transColor : Color.white);
        if (mode == ChordMode.OnlyName)
        {
            Show(false, tensDigit, unitsDigit, chordNameObj, chordBorder, oxContainer);
            // The cast works because FullDisplay is 0, which shows the fingers, and NoFinger is 1,
            // which hides them. This reaches the marks of other diagrams too.
            Show(true, onlyNameText);
        }
        else if (mode is ChordMode.FullDisplay or ChordMode.NoFinger) switchFingerMode((int)mode);
    }

    void showFullDisplay()
    {
        Show(false, chordBox, onlyNameText);
        Show(false, bars);
        Show(true, chordNameObj, chordBorder, oxContainer);
        Show(baseFret > 1, unitsDigit);
        Show(baseFret > 9, tensDigit);
    }

    /// <summary>With 0 all diagrams on the screen tell their fingers, with anything else none does.</summary>
    public static void switchFingerMode(int mode)
    {
        // Holds only for marks that exist now: a later draw makes new ones, and SetFinger shows
        // their fingers.
        foreach (ChordFingerMark mark in SceneObject.FindComponents<ChordFingerMark>()) mark.ShowFinger(mode == 0);
    }
}
