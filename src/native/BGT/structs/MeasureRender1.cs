/*
 * Plain data for a voice, close to MeasureRender but not interchangeable with it. It adds isX and
 * isS, has no voiceArr, so voices do not nest, and leaves out voiceIndexArr and the closing byte
 * fields from isLightLight to denominator1.
 */
namespace com.quorble.BGT.structs;

/// <summary>One further voice of a measure.</summary>
public struct MeasureRender1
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
    public int isEmpty, isChord, isMono, isResolve, isStroke, isResolveMix, isStrokeMix, isX, isS, resolveTypeIndex, strokeTypeIndex,
        resolveRhythmIndex, strokeRhythmIndex;
    public int[] directionArr;
    public int validLength, isBeginRepeat, endRepeatNum;
    /// <summary>
    /// Holds int here but byte in MeasureRender, as do the two jump arrays, so entries must be
    /// converted one by one; going to byte, an unchecked cast turns 256 into 0.
    /// </summary>
    public int[] alternateNumArr;
    public int alternateNumLength;
    public int[] jumpStartArr;
    public int jumpStartLength;
    public int[] jumpEndArr;
    public int jumpEndLength;
    public int[] gameValueArr1, gameValueArr2;
    public int gameValueLen;
    public BeatRender[] beatRenderArr;
    public float[] beatWidthArr, beatWidthOffsetArr, beatTimeArr, beatTimeOffsetArr;
    public int voiceNum;
}
