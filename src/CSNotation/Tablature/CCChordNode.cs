using com.quorble.BGT.structs;
using StageEngine;

/// <summary>Draws a chord above the tablature: its diagram with fingers, and its name.</summary>
public sealed class CCChordNode : CCPieceNode
{
    public static float chordTableWidth = 72;

    /// <summary>By the lines of the grid from four on.</summary>
    static readonly string[] SixStringGrids = ["6x4", "6x5", "6x6"], FourStringGrids = ["4x4", "4x5", "4x6"];

    public readonly Color[] fingerColorArr =
    [
        new Color32(78, 87, 145, 255),
        new Color32(154, 42, 186, 255),
        new Color32(0, 198, 255, 255),
        new Color32(206, 116, 36, 255),
        new Color32(217, 73, 144, 255),
    ];

    public ChordRender chordRender;
    public int chordRenderIndex, curStringNum;
    /// <summary>The small style leaves out the fingers' numbers.</summary>
    public bool scaleSizeFlag;
    /// <summary>The clear field that catches taps on the chord drawn last; null on lines.</summary>
    public SceneObject tapArea;

    public static float getHeight(CCStaveSpriteSet spriteSet, float spaceHeight) =>
        spriteSet.Radius + spaceHeight + chordTableWidth + 10 + 30;

    public void initChordNode() => Begin(chordRenderIndex, chordRender.chordOffsetWidth);

    float Middle => chordTableWidth / 2 + radius;
    float Top => chordTableWidth + radius;

    public void drawChordNode(bool vMode)
    {
        tapArea = vMode ? null : Stretch(spriteSet.unitBarSprite, Middle, Middle, 100, 100, Color.clear, NotationPools.ChordTap);
        if (tapArea != null) tapArea.Get<Image>().CatchesPointer = true;
        if (chordRender.markName == null) return;
        layoutChordTable();
        drawChordName(chordRender.markName);
    }

    public void layoutChordTable()
    {
        if (chordRender.fretArr == null) return;
        ReadOnlySpan<sbyte> frets = chordRender.fretArr.AsSpan(0, Math.Min(curStringNum, chordRender.fretArr.Length));
        int highest = 0, lowest = int.MaxValue;
        bool isKnown = false;
        foreach (sbyte fret in frets)
        {
            isKnown |= fret >= 0;
            if (fret > 0) (lowest, highest) = (Math.Min(lowest, fret), Math.Max(highest, fret));
        }
        int rows = Math.Max(3, highest - lowest + 1);
        // A chord that is only named, or that no grid can hold, shows its name alone.
        if (!isKnown || rows > 5 || curStringNum is not (4 or 6)) return;

        DrawGrid(rows);
        int firstFret = highest > rows + chordRender.baseFret - 1 ? lowest : chordRender.baseFret;
        float rowHeight = chordTableWidth / rows;
        for (int s = 0; s < frets.Length; s++) DrawString(s, frets[s], firstFret, rowHeight);
        DrawFirstFret(firstFret, rowHeight);
    }

    void DrawGrid(int rows)
    {
        Sprite grid = spriteSet.getChordTableSprite((curStringNum == 6 ? SixStringGrids : FourStringGrids)[rows - 3]);
        string pool = rows > 3 ? NotationPools.Picture : curStringNum == 6 ? "chordTable6x4" : "chordTable4x4";
        Draw(grid, Middle, Middle, 0.9f, pool: pool);
    }

    void DrawString(int s, int fret, int firstFret, float rowHeight)
    {
        float x = Top - (curStringNum == 6 ? 13.5f : 22.5f) * s - 1.5f;
        int finger = s < chordRender.fingerArr?.Length ? chordRender.fingerArr[s] : -1;
        if (fret < 0) Draw(spriteSet.getChordNameSprite("x"), x, Top + 7, pool: "chord_x");
        else if (fret == 0) Draw(spriteSet.getChordNameSprite("o"), x, Top + 7, pool: "chord_o");
        else
        {
            Color color = (uint)finger < fingerColorArr.Length ? fingerColorArr[finger] : Color.black;
            Draw(spriteSet.dottedSprite, s == 0 ? x : x - 1, Top - rowHeight * (fret - firstFret + 0.5f), 1, color, "dottedNode");
        }
        if (chordRender.fingerArr == null || scaleSizeFlag) return;

        float y = radius - rowHeight / 2;
        if (finger is >= 1 and <= 9) Digit(finger, x, y, 0.5f);
        else Draw(spriteSet.getChordNameSprite("-"), x, y, 0.5f, pool: "chord_-");
    }

    void DrawFirstFret(int fret, float rowHeight)
    {
        if (fret is < 2 or > 99) return;
        // Beside the first row, which it names.
        float y = Top - rowHeight / 2;
        Digit(fret % 10, 0, y, 0.7f);
        if (fret > 9) Digit(fret / 10, -0.7f * Width(spriteSet.getFretSprite(fret % 10)), y, 0.7f);
    }

    public void drawChordName(string chordName)
    {
        var corner = new Vector2(Middle - 125, Top + 54 + (scaleSizeFlag ? 4 : 0));
        Write(NotationPools.ChordName, chordName, scaleSizeFlag ? 35 : 30, new(0, 1), new(250, 40), corner);
    }
}
