namespace com.quorble.BGT.structs;

/// <summary>The view that a score is laid out for. The score engine itself only asks for spaceHeight, baseNoteWidth and type.</summary>
public struct RenderInfor
{
    public int baseTempo;
    /// <summary>Widest line of the line layout, and its margins.</summary>
    public float baseWidth, viewHeight, viewWidth, top, bottom, detMargin;
    public BGTSize fingerSize, fingerMarginSize, backgroundSize;
    public BGTSize[] strSizeArr;
    public float[] validStrHeightArr;
    public BGTSize[] rawStrSizeArr;
    public float[] rawValidStrHeightArr;
    public int rawStrCount;
    public int[] strCountArr;
    public int[][] indexArrArr;
    public BGTSize[][] strSizeArrArr;
    public float[][] validStrHeightArrArr;
    public int strCount;
    public BGTSize borderSplitSize, alterSplitSize;
    /// <summary>Distance of two staff lines, and the width of an eighth note.</summary>
    public float spaceHeight, baseNoteWidth;
    public int type;
}

/// <summary>Where the sounds of drum kits stand on the staff.</summary>
public struct PercussionInfor
{
    public int[] instrumentArr, presetArr, bankArr;
    public int[][] pitchArrArr, positionArrArr;
    public int[] stringNumArr, layoutArr;
}

/// <summary>The optional inputs of a layout; -1 and null mean "not given".</summary>
public class RenderParams
{
    public PercussionInfor percussionInfor;
    public int[] indexArr, voiceArr;
    public float multipleWidth = -1;
    public int isNoTail = -1;
}
