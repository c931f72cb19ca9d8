namespace CSAppScripts;

public enum BITEventType
{
    BITEventType_Show = 1,
    BITEventType_Hidden = 2,
    BITEventType_Play = 3,
    BITEventType_Pause = 4,
    BITEventType_Scroll = 5,
    BITEventType_Drag = 6,
    BITEventType_SetIndex = 7,
    BITEventType_TunerData = 8, BITEventType_ChordData = 9, BITEventType_StaveData = 10,
    BITEventType_Recognize = 11, BITEventType_BranchTimeline = 12,
}

/// <summary>Who asks a view to show itself.</summary>
public enum BITShowMode
{
    BITShowMode_Record = 0, BITShowMode_Master = 1, BITShowMode_Branch = 2, BITShowMode_Editor = 3, BITShowMode_Player = 4,
    /// <summary>Over the whole screen; the second one can be closed.</summary>
    BITShowMode_Reserve0 = 5, BITShowMode_Reserve1 = 6,
}

public enum BITPlayMode { BITPlayMode_TeacherPlay = 1, BITPlayMode_ModelPlay = 2, BITPlayMode_StudentPlay = 3, BITPlayMode_FreePlay = 4 }

/// <summary>Something that happens to a resource at a moment of the lesson. All times are milliseconds.</summary>
public struct BITEvent
{
    /// <summary>After the event before.</summary>
    public int time;
    public BITEventType type;
    public int resourceId;
    /// <summary>On the lesson's clock.</summary>
    public int absoluteTime;
    public long timestamp;
    /// <summary>What the kind needs besides, or null.</summary>
    public object obj;
    public string debug;

    public readonly BITEvent_BranchTimeline Branch => obj is BITEvent_BranchTimeline branch ? branch : default;
}

public struct BITEvent_Show
{
    public int time;
    public BITEventType type;
    public int resourceId, trackIndex;
    public int[] ledData;
    /// <summary>Both -1: no position given, so a picture fills the screen.</summary>
    public float x, y;
}

public struct BITEvent_Hidden
{
    public int time;
    public BITEventType type;
    public int resourceId;
}

public struct BITEvent_Play
{
    public int time;
    public BITEventType type;
    public int resourceId;
    public float speed;
    public BITPlayMode mode;
    /// <summary>Where to start, as a part of the whole.</summary>
    public float x;
    public int countdown;
}

public struct BITEvent_Pause
{
    public int time;
    public BITEventType type;
    public int resourceId;
    public float x;
}

public struct BITEvent_Scroll
{
    public int time;
    public BITEventType type;
    public int resourceId;
    public BITEventData_Move[] children;
}

public struct BITEvent_Drag
{
    public int time;
    public BITEventType type;
    public int resourceId;
    public BITEventData_Move[] children;
}

public struct BITEvent_SetIndex
{
    public int time;
    public BITEventType type;
    public int resourceId, index, beatIndex;
}

public struct BITEvent_TunerData
{
    public int time;
    public BITEventType type;
    public int resourceId;
    public BITEventData_TunerData[] children;
}

public struct BITEvent_ChordData
{
    public int time;
    public BITEventType type;
    public int resourceId;
    public BITEventData_ChordData[] children;
}

public struct BITEvent_StaveData
{
    public int time;
    public BITEventType type;
    public int resourceId;
    public BITEventData_StaveData[] children;
}

public struct BITEvent_SetRecognize
{
    public int time;
    public BITEventType type;
    public int resourceId, isTurn;
}

/// <summary>The lesson stops for a practice.</summary>
public struct BITEvent_BranchTimeline
{
    public int time;
    public BITEventType type;
    public int resourceId;
    /// <summary>Show and Play open the practice; Recognize starts one that was opened before, while the video spoke on.</summary>
    public BITEventType subType;
    public int limitTime;
    public int[] ruleArr;

    /// <summary>The practice must be passed before the lesson goes on.</summary>
    public readonly bool HasRule => ruleArr is { Length: > 0 } && ruleArr[0] >= 1;
}

public struct BITEventData_Move
{
    public int time;
    public float x, y;
}

public struct BITEventData_TunerData
{
    public int time;
    /// <summary>Hertz.</summary>
    public float fre;
}

public struct BITEventData_ChordData
{
    public int index, status1, time;
    public int[] status;
}

public struct BITEventData_StaveData { public int time, beatIndex, status, totalScore, trackIndex; }

/// <summary>A mark on the timeline.</summary>
public struct BITEventNodeInfo
{
    public int serialNum, absoluteTime;
    public BITEventType eventType, eventSubType;
    public string resName;
}
