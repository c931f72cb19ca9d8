/*
 * Plain data for one beat, with no logic: its notes, marks, timing and place in the layout.
 * Copying the struct copies the numbers and flags but shares the arrays. The grace beat sits
 * inside by value as BeatRender1, because a struct cannot have a field of its own type.
 */
namespace com.quorble.BGT.structs;

/// <summary>Notes that sound together, or a rest when isEmpty is 1.</summary>
public struct BeatRender
{
    /// <summary>
    /// A default value has 0 here, so it does not read as a rest although its noteRenderArr is
    /// null.
    /// </summary>
    public byte isEmpty;
    public int numerator, denominator, measureInforIndex, measureRenderIndex, beatInMeasureIndex, beatRenderIndex;
    public byte upStroke, downStroke, upArpeggio, downArpeggio, isTapping, isPopping, isSlapping, isRasguedo, pickStroke;
    public BendRender tremoloBarRender;
    public byte octaveAB, isTorus, isCrescendo, isDiminendo, isPedalStop, isPedalStart;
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
    public byte _isHPS, _isTie, _isDead;
    /// <summary>
    /// Being a struct, this is there even when nothing was filled in, so a null test cannot tell
    /// whether a grace beat exists.
    /// </summary>
    public BeatRender1 graceRender;
    public byte Fermata, isTenuto, isBreath, acc;
    public sbyte _isDirection;
    public int _isGroup, _isX, _isStroke, _isMono;
}
