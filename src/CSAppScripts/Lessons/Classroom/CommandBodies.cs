/*
 * Holds bodies that the typed commands carry in their data field, as bare public fields whose
 * names become keys of the text, so renaming one, countdownn included, changes what is written.
 * The struct bodies exist with zeros as soon as their command is created, but their arrays and
 * strings are null until they are assigned.
 */
using StageEngine;

namespace CSAppScripts;

// The bodies of commands. The order of their fields is that of the text form.

public struct UpdateData { public UpdateDataItem[] dataArr; }

public struct UpdateDataItem { public int uid, type, index, res_id, current, duration; }

public struct CurrentProgressData { public int uid, type, index, res_id, timeline, countdownn; }

public struct ModifyData
{
    public int type, index, res_id;
    public int[] rule;
}

public struct HomeWorkData
{
    public int type;
    public int[] res_id, rule;
}

public struct KikOutData
{
    public int type;
    public int[] user_arr;
}

public struct StatusData { public int status; }

public struct StudentStatusData { public StudentUserData[] user_data; }

/// <summary>
/// A class, so an entry in an array of these can be null.
/// </summary>
public sealed class StudentUserData
{
    public int status, gender, user_uid, user_aid, user_age;
    public string user_level, user_name, user_avatar;
}

public struct CallStatusData { public int status, from_user, to_user, mode; }

public struct TakeOverData { public int mode, sub_type, user_id; }

public struct ControlData
{
    public int mode, value;
    public float fvalue;
}

public struct ResultControlData
{
    public string res_id;
    public ResourceType res_type;
    public int sub_type, index, value;
}

public struct DrawingBoardData
{
    public int type, mode, size;
    public string color;
    public DrawData[] draw_data;
}

public struct DrawData { public Vector2 vFrom, vTo; }

public struct StringData
{
    public int flag;
    public string str;
}

public struct ControlCameraMicrophoneData { public int isMute, muteType, teacherUID, studentUID; }

public struct ConnectedGroupData { public ConnectedGroupStudentInfo[] studentsInfo; }

public sealed class ConnectedGroupStudentInfo { public int uid, isMuteAudio; }

/// <summary>
/// Also a class: the command's data is null until an object is assigned, whereas a struct body can
/// be filled field by field in place.
/// </summary>
public sealed class StudentJoinedData { public int uid; }
