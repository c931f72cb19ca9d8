/*
 * Plain data with the fields of BeatRender except graceRender, isPedalStart and isPedalStop, so a
 * grace beat cannot carry a further one. The two types are unrelated to the compiler: a value
 * passes from one to the other only field by field, and a field meant for both must be declared in
 * both.
 */
namespace com.quorble.BGT.structs;

/// <summary>The grace beat that hangs from a beat.</summary>
public struct BeatRender1
{
    public byte isEmpty;
    public int numerator, denominator, measureInforIndex, measureRenderIndex, beatInMeasureIndex, beatRenderIndex;
    public byte upStroke, downStroke, upArpeggio, downArpeggio, isTapping, isPopping, isSlapping, isRasguedo, pickStroke;
    public BendRender tremoloBarRender;
    public byte octaveAB, isTorus, isCrescendo, isDiminendo;
    /// <summary>
    /// Assigning this field hands over the reference, so a BeatRender given the same array shares
    /// its notes.
    /// </summary>
    public NoteRender[] noteRenderArr;
    public int length;
    public string markName, chordName;
    public byte baseFret;
    public sbyte[] fretArr, fingerArr;
    public string rawName;
    public float chordWidth;
    public string lyrics;
    public float beatTime, beatOffsetTime;
    public BGTPoint point;
    public float beatWidth, beatOffsetWidth, beatOffsetMeasureWidth, leftX, midX, rightX, midScaleX, marginScaleX;
    public int[] soundArr, pitchArr, dynamicArr;
    public int status, blockStatus, chordStatus, zIndex;
    public byte isDotted, isDoubleDotted;
    public int duration;
    public byte nTuplet;
    public NoteRender[] noteRenderLinearArr;
    public byte linearType;
    public sbyte direction, directionValue, maxPositionIndex, minPositionIndex;
    public float startY, endY;
    public int groupNum;
    public string text;
    public byte numbered, isAsc, isDesc, isReset, isHeavyAsc, isHeavyDesc;
    public sbyte octave;
    public byte _isHPS, _isTie, _isDead, Fermata, isTenuto, isBreath, acc;
    public sbyte _isDirection;
    public int _isGroup, _isX, _isStroke, _isMono;
}
