/*
 * Forms the typed commands of a live class out of plain fields: a shared header, then a body. Many
 * commands only close the generic base over a body type, a few add fields of their own, and the
 * practice commands put a second header in between. BITCommand.ToJson turns an instance into text
 * and orders fields by how deep in the inheritance chain they are declared, so moving a field to
 * another level moves it in the text. Field names are the keys there, and properties are dropped.
 */
namespace CSAppScripts;

/// <summary>The header of all typed commands.</summary>
public class BITCommandBase
{
    /// <summary>
    /// The class doesn't set it: until the sender assigns a value it is 0, which is CmdType_Event
    /// and not CmdType_Null.
    /// </summary>
    public BITCommandType type;
    public int sub_type;
    /// <summary>The sender's user id and <see cref="Role"/>.</summary>
    public int src, role;
    public long timestamp;
    /// <summary>The receivers' user ids.</summary>
    public int[] target = [];
}

/// <summary>
/// Counting object as 1, ToJson gives the header depth 2 and this body depth 3, so data follows the
/// header.
/// </summary>
public abstract class BITCommandBase<TBody> : BITCommandBase
{
    public TBody data;
}

public sealed class BITCommandUpdate : BITCommandBase<UpdateData>;
public sealed class BITCommandCurrentProgress : BITCommandBase<CurrentProgressData>;
public sealed class BITCommandResult_Sample : BITCommandBase<ResultStrData>;
public sealed class BITCommandResult_MusicBasisGame : BITCommandBase<ResultMusicBasisGameData>;
public sealed class BITCommandResult_Stave : BITCommandBase<ResultStaveData>;
public sealed class BITCommandEvent_Play : BITCommandBase<EventPlayData>;
public sealed class BITCommandEvent_Pause : BITCommandBase<EventPauseData>;
public sealed class BITCommandEvent_Scroll : BITCommandBase<EventScrollData>;
public sealed class BITCommandEvent_GameOver : BITCommandBase<EventGameOverData>;
public sealed class BITCommandEvent_ClearStatus : BITCommandBase<EventClearStatusData>;
public sealed class BITCommandModify : BITCommandBase<ModifyData>;
public sealed class BITCommandHomeWork : BITCommandBase<HomeWorkData>;
public sealed class BITCommandKikOut : BITCommandBase<KikOutData>;
public sealed class BITCommandStatus : BITCommandBase<StatusData>;
public sealed class BITCommandStudentStatus : BITCommandBase<StudentStatusData>;
public sealed class BITCommandCallStatus : BITCommandBase<CallStatusData>;
public sealed class BITCommandTakeOver : BITCommandBase<TakeOverData>;
public sealed class BITCommandControl : BITCommandBase<ControlData>;
public sealed class BITCommandResultControl : BITCommandBase<ResultControlData>;
public sealed class BITCommandDrawingBoard : BITCommandBase<DrawingBoardData>;
public sealed class BITCommandString : BITCommandBase<StringData>;
public sealed class BITCommandControlCameraMicrophone : BITCommandBase<ControlCameraMicrophoneData>;
public sealed class BITCommandConnectedGroup : BITCommandBase<ConnectedGroupData>;
public sealed class BITCommandStudentJoined : BITCommandBase<StudentJoinedData>;
public sealed class BITCommandChangeGroups : BITCommandBase { public int groupIndex; }
public sealed class BITCommandAllStudentData : BITCommandBase { public List<StudentUserData> allData = []; }

/// <summary>
/// These fields sit at depth 3 and the data of a derived command at 4, so the text runs header,
/// practice, data.
/// </summary>
public class BITCommandPractice : BITCommandBase
{
    public string res_id, lesson_id;
    public ResourceType res_type;
    public int res_sub_type, mode;
}

public sealed class BITCommandPractice_Chord : BITCommandPractice { public PracticeChordData data; }
public sealed class BITCommandPractice_Tuner : BITCommandPractice { public PracticeTunerData data; }
public sealed class BITCommandPractice_Stave : BITCommandPractice { public PracticeStaveData data; }
public sealed class BITCommandPractice_Quiz : BITCommandPractice { public PracticeQuizData data; }
