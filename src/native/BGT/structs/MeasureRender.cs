/*
 * Plain data for one measure: its signature, place, timing, beats and groupings, with further
 * voices held as MeasureRender1 in voiceArr. Counts such as lineGroupLength are separate fields
 * that nothing here ties to an array, so code that replaces an array must set its count too.
 */
namespace com.quorble.BGT.structs;

/// <summary>One measure of a track.</summary>
public struct MeasureRender
{
    public int measureInforIndex, measureRenderIndex, numerator, denominator, tempo;
    public byte clef;
    public BGTPoint point;
    public float scaleX, scaleY;
    public BGTPoint[] alterSplitPointArr, borderSplitPointArr;
    public sbyte key;
    public byte triplet;
    public int length, beatOffsetLength;
    public float measureWidth, measureOffsetWidth, measureTime, measureOffsetTime;
    public int[] lineGroupArr;
    public int lineGroupLength;
    public int[] lineGroupTypeArr;
    /// <summary>
    /// The rows are arrays of their own, so they can differ in length or be null.
    /// </summary>
    public int[][] lineGroupTypeIndexArrArr;
    public int[] lineGroupTypeIndexLenArr;
    public int lineGroupTypeLength;
    public int[] standGroupArr;
    public int standGroupLength;
    public int[] startIndexArr;
    public int startIndexLength;
    public int[] tupletArr, tupletIndexArr, tupletCountArr;
    public int tupletLength;
    public int[] numArr, denArr, durationArr;
    public int isEmpty, isChord, isMono, isResolve, isStroke, isResolveMix, isStrokeMix, resolveTypeIndex, strokeTypeIndex,
        resolveRhythmIndex,
        strokeRhythmIndex;
    public int[] directionArr;
    public int validLength, isBeginRepeat, endRepeatNum;
    public byte[] alternateNumArr;
    /// <summary>
    /// A byte, like the two jump lengths below, so it tops out at 255; MeasureRender1 uses int for
    /// these lengths and their arrays.
    /// </summary>
    public byte alternateNumLength;
    public byte[] jumpStartArr;
    public byte jumpStartLength;
    public byte[] jumpEndArr;
    public byte jumpEndLength;
    public int[] gameValueArr1, gameValueArr2;
    public int gameValueLen;
    public BeatRender[] beatRenderArr;
    public float[] beatWidthArr, beatWidthOffsetArr, beatTimeArr, beatTimeOffsetArr;
    public byte voiceNum;
    public MeasureRender1[] voiceArr;
    public byte[] voiceIndexArr;
    public byte isLightLight, isTie, isReset, isWeak, numerator1, denominator1;
}
