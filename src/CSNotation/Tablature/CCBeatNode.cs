using com.quorble.BGT.structs;
using CSAppScripts;
using StageEngine;

/// <summary>Draws one beat of a tablature: its frets or its rest, ties, strokes and the other signs of playing.</summary>
public sealed partial class CCBeatNode : CCTabNode
{
    /// <summary>Distance of two points of the ball's path.</summary>
    public static int BeatBallPathWidth = 4;

    public BeatRender beatRender;
    public int beatCount;
    /// <summary>1 gives the discs the guitar's colour.</summary>
    public int uiType;
    public float deadScale, fretScale;
    /// <summary>Every note lies on the chord in force.</summary>
    public bool matchChord;
    public bool hasStroke;
    /// <summary>The frets of the chord in force, or null.</summary>
    public sbyte[] findFretArr;

    ReadOnlySpan<NoteRender> Notes => beatRender.noteRenderArr;

    public void initBeatNode()
    {
        Begin(beatRender.beatRenderIndex, beatRender.beatOffsetWidth);
        deadScale = scaleSizeFlag ? 0.64f : 0.8f;
        fretScale = scaleSizeFlag ? 0.8f : 1;
    }

    public void drawBeatNode(bool vMode)
    {
        verticalMode = vMode;
        findFretArr = ChordInForce(beatRenderArr, beatRender);
        _calChordMatch();
        // A strip has room before its first beat.
        if (!noShader) drawTimeSignature(verticalMode ? 0 : -4.5f * radius);
        if (Notes.IsEmpty) DrawRest();
        else
        {
            DrawDiscs();
            DrawFrets();
            DrawTies();
            DrawEffects();
        }
        if (noShader && beatRender.text?.Contains("COLOR:", StringComparison.Ordinal) == true) drawSelected(HighlightOf(beatRender.text));
    }

    /// <summary>A chord holds from its beat to the end of the measure.</summary>
    public static sbyte[] ChordInForce(BeatRender[] beats, in BeatRender beat)
    {
        sbyte[] frets = beat.fretArr;
        for (int back = 1; frets == null && back <= beat.beatInMeasureIndex; back++) frets = beats[beat.beatRenderIndex - back].fretArr;
        return frets;
    }

    /// <summary>The note is fretted as the chord has it.</summary>
    public static bool LiesOn(sbyte[] chord, in NoteRender note) => note.index < chord?.Length && chord[note.index] == note.fret;

    void _calChordMatch()
    {
        hasStroke = beatRender.upStroke != 0 || beatRender.downStroke != 0;
        matchChord = !Notes.IsEmpty;
        foreach (ref readonly NoteRender note in Notes) matchChord &= LiesOn(findFretArr, note);
    }

    bool IsChordTone(int stringIndex, int fret) => stringIndex < findFretArr?.Length && findFretArr[stringIndex] == fret;

    static Color HighlightOf(string text) => BeatText.ValueOf(text, "COLOR") switch
    {
        "RED" => Color.red,
        "YELLOW" => new Color32(255, 235, 4, 255),
        "BLUE" => Color.blue,
        "GREEN" => Color.green,
        string hex => UtilTools.hexToColor(hex),
    };

    void DrawDiscs()
    {
        if (HasMeshes && CCCalculationManager.useBackNodeShader)
        {
            int beat = beatRender.beatRenderIndex;
            AddMesh(NotationPools.Discs).Show(calculation.DiscsOf(beat), spriteSet.noteBackgroundSprite,
                calculation.ColorsOf(beat, uiType == 1));
            return;
        }
        Color plain = uiType == 1 ? CCCalculationManager.GuitarColor : Color.white;
        foreach (ref readonly NoteRender note in Notes)
            Draw(spriteSet.noteBackgroundSprite, radius, Row(note.index), 1, plain, NotationPools.Disc);
    }

    /// <summary>Colours the discs of a drawn beat of either notation: green from 1 on, red for 0, plain for -1.</summary>
    public static void ShowStatus(SceneObject beat, int status, bool isGuitar = false)
    {
        if (beat == null || status < -1) return;
        Color plain = isGuitar ? CCCalculationManager.GuitarColor : Color.white;
        Color color = status switch { -1 => plain, 0 => Color.red, _ => Color.green };
        for (int i = 0; i < beat.Transform.ChildCount; i++)
        {
            SceneObject piece = beat.Transform.Child(i).Object;
            if (piece.Name == NotationPools.Disc) piece.Get<Graphic>().Color = color;
            else if (piece.Name == NotationPools.Discs && piece.Get<NotationMesh>() is var discs)
                discs.CornerColors = discs.Judged.Of(status);
        }
    }

    void DrawFrets()
    {
        // The stroke alone stands for a strummed chord.
        if (hasStroke && matchChord && Notes.Length > 1) return;
        foreach (ref readonly NoteRender note in Notes)
        {
            var point = new Vector2(radius, Row(note.index));
            if (note.isDead != 0) Draw(spriteSet.dead1Sprite, point.x, point.y, scaleSizeFlag ? 0.7f : 1);
            else drawFretNum(note.index, note.fret, point);
        }
    }

    public void drawFretNum(int index, int fret, Vector2 point)
    {
        if (IsChordTone(index, fret)) Draw(spriteSet.deadSprite, point.x, point.y, deadScale, pool: "deadNode");
        else if (fret is >= 0 and < 10) Digit(fret, point.x, point.y, fretScale);
        else if (fret is >= 10 and < 100)
        {
            Digit(fret / 10, point.x - Width(spriteSet.getFretSprite(fret / 10)) / 2, point.y, fretScale);
            Digit(fret % 10, point.x + Width(spriteSet.getFretSprite(fret % 10)) / 2, point.y, fretScale);
        }
    }

    void DrawRest()
    {
        Sprite sign = beatRender.duration switch
        {
            1 => spriteSet.pauseWholeSprite,
            2 => spriteSet.pauseHalfSprite,
            4 => spriteSet.pauseQuarterSprite,
            8 => spriteSet.pauseEighthSprite,
            16 => spriteSet.pauseSixteenthSprite,
            32 => spriteSet.pauseThirtySecondSprite,
            _ => spriteSet.pauseSixtyFourthSprite,
        };
        // A whole rest hangs from a string, a half rest lies on one.
        float y = beatRender.duration switch
        {
            1 => yArr[stringNum / 2] - Height(sign) / 2,
            2 => yArr[(stringNum - 1) / 2] + Height(sign) / 2,
            _ => StringsHeight / 2,
        };
        Draw(sign, radius, y);
        if (beatRender.isDotted != 1 && beatRender.isDoubleDotted != 1) return;

        Sprite dots = beatRender.isDotted == 1 ? spriteSet.dottedSprite : spriteSet.doubleDottedSprite;
        Draw(dots, radius + (Width(sign) + Width(dots)) / 2 + 3, StringsHeight / 2);
    }

    static bool TryNoteOn(in BeatRender beat, int stringIndex, out int fret)
    {
        foreach (ref readonly NoteRender note in beat.noteRenderArr.AsSpan())
        {
            fret = note.fret;
            if (note.index == stringIndex) return true;
        }
        fret = 0;
        return false;
    }

    void DrawTies()
    {
        int index = beatRender.beatRenderIndex;
        foreach (ref readonly NoteRender note in Notes)
        {
            if (note.isTied != 1 || index < 1 || !TryNoteOn(beatRenderArr[index - 1], note.index, out _)) continue;
            ref BeatRender before = ref beatRenderArr[index - 1];
            // From the line above it only comes in at the edge.
            float width = before.beatOffsetWidth < beatRender.beatOffsetWidth ? before.beatWidth : 2 * radius;
            DrawTie(radius - width, width, note.index);
        }
        if (!verticalMode || index + 1 >= beatCount) return;

        // A tie into the next line also leaves this one.
        ref BeatRender next = ref beatRenderArr[index + 1];
        if (next.beatInMeasureIndex != 0 || next.beatOffsetWidth >= beatRender.beatOffsetWidth) return;
        foreach (ref readonly NoteRender note in next.noteRenderArr.AsSpan())
            if (note.isTied == 1 && TryNoteOn(beatRender, note.index, out _)) DrawTie(radius, beatRender.beatWidth, note.index);
    }

    void DrawTie(float from, float width, int stringIndex)
    {
        float height = ArcHeight * fretScale;
        Stretch(spriteSet.tileSprite, from + width / 2, Row(stringIndex) - radius - (scaleSizeFlag ? 0 : height / 2), width, height);
    }

    /// <summary>
    /// Pale, behind the first beat of a measure that changes the time; that of the first measure stands at <paramref name="x"/>.
    /// </summary>
    public void drawTimeSignature(float x)
    {
        if (beatRender.beatInMeasureIndex != 0) return;
        ref MeasureRender measure = ref measureRenderArr[beatRender.measureRenderIndex];
        if (beatRender.measureRenderIndex != 0)
        {
            ref MeasureRender before = ref measureRenderArr[beatRender.measureRenderIndex - 1];
            if (before.numerator == measure.numerator && before.denominator == measure.denominator) return;
            x = BarLineX(measure);
        }
        Dictionary<string, Sprite> digits = spriteSet.tempoNumSpriteMap;
        Sprite zero = CCStaveSpriteSet.Of(digits, '0');
        if (zero == null) return;

        float height = 0.3f * StringsHeight;
        float scale = height / Height(zero);
        bool isWide = Math.Max(measure.numerator, measure.denominator) > 9;
        var upper = new Vector2(x + 1.5f * radius + (isWide ? Width(zero) * scale / 2 : 0), (height + StringsHeight) / 2);
        Color pale = Color.black.WithAlpha(34 / 255f);
        Number(measure.numerator, upper, pale, digits, 1, scale);
        Number(measure.denominator, upper - new Vector2(0, height + radius / 2), pale, digits, 1, scale);
    }

    public void drawSelected(Color color) => Bar(radius, StringsHeight / 2, 20, 100, color.WithAlpha(0.4f));

    public void drawBallPath(float[] ballYArr, Vector3[] vertices, Vector2[] uv, int[] indices)
    {
        if (CCCalculationManager.useBallPathShader)
        {
            AddMesh(NotationPools.BallMesh).Show(new QuadMesh(vertices, uv, indices), null, Color.red);
            return;
        }
        for (int i = 0; i < ballYArr.Length; i++)
            Draw(spriteSet.unitBarSprite, BeatBallPathWidth * i, ballYArr[i], 1, Color.red, "ballPath");
    }
}
