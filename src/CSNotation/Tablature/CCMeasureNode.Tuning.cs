/*
 * Draws what stands before the first measure: a framed box with the tuning, then the capo.
 * drawCapoTune asks needShowTuneArr whether the tuning departs from the table in
 * getStandardTuneArr, has DrawTuningBox draw it if so, and uses the returned width to place the
 * capo to its right. The labels in the box come from _calTuneName, which turns a note number into
 * a name with its octave.
 */
using StageEngine;

// Before the first measure: how the strings are tuned, when that is not the usual way, and the capo.
public sealed partial class CCMeasureNode
{
    const float TuningCell = 26, TuningGap = 2;
    /// <summary>
    /// Indexed by note number modulo 12, so the order must start at C.
    /// </summary>
    static readonly string[] NoteNames = ["C", "Db", "D", "Eb", "E", "F", "Gb", "G", "Ab", "A", "Bb", "B"];

    public void drawCapoTune(byte capo, byte[] tuneArr, int instrument, int stringNum, float leftWidth)
    {
        float left = radius - leftWidth;
        // At the start of a line the tempo and the key stand where the box would.
        if (leftWidth == 0) left += 110;
        float bottom = StringsHeight - spaceHeight / 4 + (leftWidth == 0 ? 18 : 0);
        // Without a box the width is 0, and the capo moves up to the left edge.
        float width = needShowTuneArr(tuneArr, instrument, stringNum) ? DrawTuningBox(tuneArr, left, bottom + TuningGap) : 0;
        if (capo == 0) return;

        Sprite word = spriteSet.littleLetterSpriteMap.GetValueOrDefault("capo");
        var middle = new Vector2(left + width + 4 + Width(word) / 2, bottom + Height(word));
        Draw(word, middle.x, middle.y);
        WriteEquals(capo, middle.x + Width(word) / 2, middle.y + 5);
    }

    /// <summary>The strings in two columns; returns the width of the box.</summary>
    float DrawTuningBox(byte[] tuning, float left, float bottom)
    {
        // Rounded up, so an odd string goes to the first column: 7 strings give 4 rows, with 4 on
        // the left and 3 on the right.
        int rows = (tuning.Length + 1) / 2;
        float height = TuningGap * (tuning.Length + 1) + TuningCell * rows;
        float column = left + TuningGap, right = column;
        for (int i = 0; i < tuning.Length; i++)
        {
            // The second column starts past the widest label of the first, which right has
            // gathered by now.
            if (i == rows) column = right + 3 * TuningGap;
            float y = bottom + height - 2 * TuningGap - TuningCell / 2 - i % rows * (TuningCell + TuningGap);
            // One digit is enough: needShowTuneArr lets through no more strings than the table's
            // longest row, which has eight.
            Sprite circle = CCStaveSpriteSet.Of(spriteSet.strNumSpriteMap, (char)('1' + i));
            Stretch(circle, column + TuningCell / 2, y, TuningCell, TuningCell);

            var label = new Vector2(column + 1.5f * TuningCell - 3, y);
            float labelWidth = drawNum(gameObject, "=" + _calTuneName(tuning[i]), label,
                Color.black, spriteSet.littleLetterSpriteMap, 0, 1);
            right = MathF.Max(right, column + TuningCell + TuningGap + labelWidth);
        }
        float width = right - left + 2 * TuningGap;
        Bar(left, bottom + height / 2, 1, height);
        Bar(left + width, bottom + height / 2, 1, height);
        Bar(left + width / 2, bottom, width, 1);
        Bar(left + width / 2, bottom + height, width, 1);
        return width;
    }

    public static bool needShowTuneArr(byte[] tuneArr, int instrument, int stringNum)
    {
        // A missing tuning, or one with a 0 in it, draws no box.
        if (tuneArr == null || tuneArr.Contains((byte)0)) return false;
        // The table is read from the top: program 25 with six strings gets the guitar row, with
        // four the row it shares with 40.
        byte[] standard = getStandardTuneArr(instrument, stringNum);
        return standard is not [0] && standard.Length == tuneArr.Length && !standard.SequenceEqual(tuneArr);
    }

    /// <summary>
    /// 64 gives 64 % 12 = 4 and 64 / 12 - 1 = 4, so "E4". Below 12 the name is empty; from 132 on
    /// the octave is left out.
    /// </summary>
    public static string _calTuneName(int tuneValue) =>
        tuneValue < 12 ? "" : NoteNames[tuneValue % 12] + (tuneValue / 12 - 1 is var octave and <= 9 ? octave : "");

    /// <summary>By General MIDI program, the first string first; a single 0 for an instrument that has none.</summary>
    public static byte[] getStandardTuneArr(int instrument, int stringNum) => (instrument, stringNum) switch
    {
        ( >= 24 and <= 31, 8) => [64, 59, 55, 50, 45, 40, 35, 30],
        ( >= 24 and <= 31, 7) => [64, 59, 55, 50, 45, 40, 35],
        ((>= 24 and <= 31) or 105, 6) => [64, 59, 55, 50, 45, 40],
        (25 or 40, _) => [76, 69, 62, 55],
        (106, _) => [69, 64, 60, 67],
        (105, 4) => [64, 57, 50, 43],
        (105, 5) => [62, 59, 55, 50, 67],
        ( >= 32 and <= 39, 4) or (43, _) => [43, 38, 33, 28],
        ( >= 32 and <= 39, 5) => [43, 38, 33, 28, 23],
        ( >= 32 and <= 39, 6) => [48, 43, 38, 33, 28, 23],
        ( >= 32 and <= 39, 7) => [48, 43, 38, 33, 28, 23, 17],
        (41, _) => [69, 62, 55, 48],
        (42, _) => [57, 50, 43, 36],
        _ => [0],
    };
}
