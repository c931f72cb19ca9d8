namespace com.quorble.BGT.structs;

public struct BGTSize { public float width, height; }

/// <summary>A grace note of one note.</summary>
public struct GraceRender { public byte fret, dynamic, transition; public int duration; }

/// <summary>A bend; type 0 is none.</summary>
public struct BendRender { public char type; }

/// <summary>A chord diagram as the chord screens describe it.</summary>
[Serializable]
public struct ChordInfor
{
    public string name;
    public byte baseFret;
    public sbyte[] fretArr, fingerArr;
    public byte barreNum;
    public byte[] barreFretArr, barreStartArr, barreEndArr;
    public byte capo;
    public sbyte addKey;
}
