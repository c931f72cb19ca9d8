using System.Text.Json;
using System.Text.Json.Serialization.Metadata;

namespace CSAppScripts;

// What the devices of a live class can say to each other. Nothing in this program sends or receives it.

public enum BITCommandType
{
    CmdType_Null = -1, CmdType_Event, CmdType_Event_Res, CmdType_Update, CmdType_Result, CmdType_Modify, CmdType_Clear, CmdType_HomeWork,
    CmdType_KikOut, CmdType_Exit, CmdType_Status, CmdType_CallTeacher, CmdType_CallStudent, CmdType_CallStatus, CmdType_StudentStatus,
    CmdType_TakeOver = 17, CmdType_PracticeData, CmdType_Control, CmdType_String, CmdType_OnEvent, CmdType_ResultCtrl, CmdType_Draw,
    cmdType_ControlCameraMicrophone, cmdType_ConnectedGroup, cmdType_CurrentProgress, CmdType_StudentJoined, CmdType_ChangeGroups,
    CmdType_AllStudentData,
}

public enum Role { Student, TeacherPC, TeacherPad, Admin }

/// <summary>The events of a lesson that a class hands on.</summary>
public enum OnEventType
{
    OnEventType_Show = 1, OnEventType_Hidden, OnEventType_Play, OnEventType_Pause,
    OnEventType_Scroll, OnEventType_Drag, OnEventType_SetIndex,
    OnEventType_TunerData, OnEventType_ChordData, OnEventType_StaveData, OnEventType_Recognize, OnEventType_BranchTimeline,
    OnEventType_GameOver, OnEventType_ClearStatus,
}

/// <summary>A command with any body.</summary>
public sealed class BITCommand
{
    public BITCommandType type;
    public int src, role;
    public long timestamp;
    public int[] target = [];
    public object data;
    public string desc = "";

    static readonly JsonSerializerOptions Fields = new()
    {
        IncludeFields = true,
        TypeInfoResolver = new DefaultJsonTypeInfoResolver { Modifiers = { OnlyFieldsInheritedFirst } },
    };

    /// <summary>The text form of this or of a typed command: its fields by name, the header first.</summary>
    public static string ToJson(object command) => JsonSerializer.Serialize(command, Fields);

    static void OnlyFieldsInheritedFirst(JsonTypeInfo type)
    {
        if (type.Kind != JsonTypeInfoKind.Object) return;
        foreach (JsonPropertyInfo member in type.Properties.ToArray())
        {
            if (member.AttributeProvider is System.Reflection.FieldInfo field) member.Order = Depth(field.DeclaringType);
            else type.Properties.Remove(member);
        }

        static int Depth(Type declaring) => declaring == null ? 0 : 1 + Depth(declaring.BaseType);
    }
}
