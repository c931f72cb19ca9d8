using com.quorble.BGT.structs;

namespace CSAppScripts;

/// <summary>An address, a text, or a whole material as JSON.</summary>
public struct SampleData { public string url; }

public struct BLEData
{
    public int ins_type;
    public int[] ble_arr;
}

/// <summary>A caption over the video. The position is a part of the screen, from its upper right corner.</summary>
public struct TipsTextData
{
    public int tips_width, tips_hight;
    public string tips_text, tips_color;
    public int tips_size;
    public string tips_bg_color;
    public float tips_posx, tips_posy;
}

/// <summary>A tuning: one pitch for each string.</summary>
public struct TunerInfo
{
    public string name;
    public string[] keys;
    public int[] values;
    public float[] freArr;
}

/// <summary>Type 0 is a guitar, 1 a ukulele, 2 a kalimba.</summary>
public struct ChordGroupData
{
    public int type;
    public byte stringNum;
    public TunerInfo tunerInfo;
    public int capo;
    public float addKey;
    public ChordInfor[] chordInforArr;
}

public struct TunerData
{
    /// <summary>1: led by videos, which the arrays name and cut.</summary>
    public int guideType;
    public int type;
    public byte stringNum;
    public TunerInfo tunerInfo;
    public string[] videoArr;
    public int[][] offArr, durArr;
    public string[] voiceArr;
}

public struct MetronomeData { public int tempo, numerator, denominator, tone; }

public struct StaveData
{
    public string bgtName, original_url, accompaniment_url;
    public int startIndex, endIndex, show_type;
    public string remark;
    public int inClassGameType;
}

public struct VideoStaveData
{
    public string bgtName, original_url, accompaniment_url, videoUrl;
    public int startIndex, endIndex, offsetTime;
    public BITEventData_StaveData[] children;
    public int show_type;
    public string remark;
    public int inClassGameType;
}

public struct ExpandInfo
{
    public int infoType, duration;
    public string title, coverUrl, content;
}

public struct ExpandData { public ExpandInfo[] extendInfoArr; }
