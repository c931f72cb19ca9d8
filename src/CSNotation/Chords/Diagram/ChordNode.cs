/*
 * Keeps a chord's frets, fingers, base fret and barres together with the template's parts that
 * display them. The constructor finds the parts through init, initChordData stores a chord and
 * derives what was not given, and drawChordUI paints from that state. New data therefore shows
 * only after another draw; updateChordUI does both steps. Frets and fingers are indexed by string,
 * with the first string at 0.
 */
using com.quorble.BGT.structs;
using CSAppScripts;
using StageEngine;

namespace CSNotation;

/// <summary>Draws one chord into a copy of a diagram template, and shows on it how the chord is being played.</summary>
public partial class ChordNode
{
    /// <summary>
    /// The order matters: showChordMode passes the first two on as the numbers 0 and 1.
    /// </summary>
    public enum ChordMode { FullDisplay, NoFinger, OnlyName }

    /// <summary>The strings from the first to the last that one finger presses.</summary>
    public readonly record struct Barre(int Finger, int Fret, int Start, int End);

    /// <summary>
    /// In turn the fewest rows of a grid, the number of letter slots, and the highest fret for
    /// which a diagram still starts at the nut.
    /// </summary>
    const int fretMixLimit = 3, nameLimit = 14, HighestFretAtNut = 5;

    public readonly SceneObject chordGameObj;
    public readonly CCStaveSpriteSet spriteSet;
    public SceneObject matchFlag;
    public string chordname, chordNameStr;
    public byte baseFret;
    /// <summary>
    /// A fret below 0 is a silent string, 0 an open one. Either array may be null or shorter than
    /// the strings: reading goes through Frets and FingerOn, or checks the length.
    /// </summary>
    public sbyte[] fretArr, fingerArr;
    public int StringNumber { get; }
    /// <summary>The rows of the grid.</summary>
    public int fretNum { get; private set; } = fretMixLimit;
    public IReadOnlyList<Barre> Barres { get; private set; } = [];

    protected SceneObject chordBorder;
    SceneObject errorFlag, doneFlag, chordBox, chordNameObj, oxContainer, onlyNameText, tensDigit, unitsDigit;
    SceneObject[] letters, marks, bars;

    /// <param name="chordType">0 is a guitar, all else a ukulele.</param>
    public ChordNode(SceneObject chordGameObj, CCStaveSpriteSet spriteSet, int chordType = 0)
    {
        (this.chordGameObj, this.spriteSet, StringNumber) = (chordGameObj, spriteSet, StringsOf(chordType));
        init();
    }

    /// <summary>
    /// Stores the chord but does not draw it; drawChordUI has to follow.
    /// </summary>
    public ChordNode(SceneObject chordGameObj, CCStaveSpriteSet spriteSet, ChordInfor chord, int chordType, float scale)
        : this(chordGameObj, spriteSet, chordType)
    {
        chordGameObj.setScale1(scale);
        initChordData(chord);
    }

    public static int StringsOf(int chordType) => chordType == 0 ? 6 : 4;

    /// <summary>A diagram on a new copy of the instrument's template, with the chord drawn.</summary>
    public static ChordNode Make(Transform parent, int chordType, ChordInfor chord)
    {
        SceneObject cell = CopyOf(chordType == 0 ? "ChordNew" : "UkuleleChordNew", parent);
        CCStaveSpriteSet pictures = CCStaveSpriteSet.Instance;
        ChordNode node = chordType == 0 ? new ChordNode(cell, pictures) : new UkuleleChordNode(cell, pictures);
        node.updateChordUI(chord);
        return node;
    }

    /// <summary>Finds the parts of the template; those that it lacks are not drawn.</summary>
    public void init()
    {
        SceneObject Part(string name) => chordGameObj.getChildByName(name);
        (matchFlag, errorFlag, doneFlag) = (Part("matchFlag"), Part("ErrorFlag"), Part("DoneFlag"));
        (chordBox, chordBorder, chordNameObj) = (Part("chordBox"), Part("chordBorder"), Part("chordNameObj"));
        (oxContainer, onlyNameText) = (Part("OXContainer"), Part("OnlyNameText"));
        (tensDigit, unitsDigit) = (Part("fretBase0"), Part("fretBase1"));
        letters = [.. Enumerable.Range(0, nameLimit).Select(k => Part("chordNameObj/name" + k))];
        marks = [.. Enumerable.Range(1, StringNumber).Select(n => Part("OXContainer/chordOX_" + n))];
        // Stops at the first bar that is missing, so this array holds no null and loops over it
        // need no check. The letters and marks above may hold nulls.
        bars = [.. Enumerable.Range(1, StringNumber).Select(n => Part("chordBorder/" + BarPath("string" + n)))
            .TakeWhile(bar => bar != null)];
    }

    /// <summary>
    /// Called by init from within the base constructor, before the body of a subclass constructor
    /// has run, so an override must not depend on what that body sets.
    /// </summary>
    protected virtual string BarPath(string name) => name;

    // The chord

    public void initChordData(ChordInfor chord) => initChordData(chord.name, chord.baseFret, chord.fretArr, chord.fingerArr);
    public void initChordData(string name, sbyte[] frets, sbyte[] fingers) => initChordData(name, 0, frets, fingers);

    /// <param name="firstFret">0 lets the frets decide.</param>
    public void initChordData(string name, byte firstFret, sbyte[] frets, sbyte[] fingers)
    {
        (chordname, fretArr, fingerArr) = (name, frets, fingers);
        // Needs the new frets, and the barres need the new fingers, so the arrays are stored
        // first.
        baseFret = firstFret == 0 ? calcBaseFret() : firstFret;
        Barres = calcBarreArr();
    }

    /// <summary>
    /// Takes the barres as given in place of those found from the fingers. The three last arrays
    /// run in parallel, and entries with fret 0 or less are dropped. The finger is the one on the
    /// barre's starting string.
    /// </summary>
    public void initChordData(string name, byte firstFret, sbyte[] frets, sbyte[] fingers, sbyte[] barreFrets, sbyte[] starts, sbyte[] ends)
    {
        initChordData(name, firstFret, frets, fingers);
        Barres = [.. barreFrets.Select((fret, i) => new Barre(FingerOn(starts[i]), fret, starts[i], ends[i]))
            .Where(barre => barre.Fret > 0)];
    }

    /// <summary>One for each string of the diagram; those that the chord does not name are silent.</summary>
    public int[] Frets => [.. Enumerable.Range(0, StringNumber).Select(s => s < fretArr?.Length ? fretArr[s] : -1)];

    int FingerOn(int s) => s >= 0 && s < fingerArr?.Length ? fingerArr[s] : -1;

    /// <summary>
    /// Frets up to 5 are shown from the nut. With 6, 8, 8, 7, 6 the highest is 8, so the grid
    /// starts at the lowest pressed fret, 6.
    /// </summary>
    byte calcBaseFret()
    {
        (int lowest, int highest) = ChordUtil.FretRange(Frets);
        return (byte)(highest <= HighestFretAtNut ? 1 : lowest);
    }

    /// <summary>
    /// Gives one entry for each known finger that presses, even on a single string; UpdateBarre
    /// leaves out the narrow ones. Finger 1 on strings 1 and 5 at fret 6 gives Barre(1, 6, 1, 5).
    /// Strings without a finger number are left out, or they would join into one false barre.
    /// </summary>
    Barre[] calcBarreArr()
    {
        int[] frets = Frets;
        var fingers = Enumerable.Range(0, StringNumber).Where(s => frets[s] > 0 && FingerOn(s) >= 0).GroupBy(FingerOn);
        return [.. fingers.Select(strings => new Barre(strings.Key, frets[strings.First()], strings.First(), strings.Last()))];
    }

    /// <summary>
    /// Given barres count too, as they may lie higher than the frets. Base fret 1 with top fret 5
    /// needs five rows; 6 to 8 needs three.
    /// </summary>
    int calcFretNum()
    {
        int top = Frets.Concat(Barres.Select(barre => barre.Fret)).Max();
        return Math.Max(fretMixLimit, top - baseFret + 1);
    }

    /// <summary>
    /// The name as last drawn: null before the first draw and empty after clearUI, unlike
    /// chordname.
    /// </summary>
    public string getChordName() => chordNameStr;

    public void updateChordUI(ChordInfor chord)
    {
        initChordData(chord);
        drawChordUI();
    }

    /// <summary>
    /// Looks up the parts again before drawing, for a template whose children have changed.
    /// </summary>
    public void initUI(ChordInfor chord)
    {
        init();
        updateChordUI(chord);
    }

    public virtual void showTestData()
    {
        initChordData("#Dm", 6, [-1, 6, 8, 8, 7, 6], [-1, 1, 2, 3, 4, 1]);
        drawChordUI();
    }

    /// <summary>
    /// Skips parts that the template lacks, so callers can pass them unchecked.
    /// </summary>
    static void Show(bool isShown, params ReadOnlySpan<SceneObject> parts)
    {
        foreach (SceneObject part in parts)
            if (part != null) part.Active = isShown;
    }
}
