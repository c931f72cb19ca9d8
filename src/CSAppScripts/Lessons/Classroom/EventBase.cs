/*
 * Names the resource that an event concerns and adds what happened to it; in the text form the
 * inherited resource fields come first and the event's own field last.
 */
namespace CSAppScripts;

/// <summary>What happened to a resource of the teacher's lesson.</summary>
public class EventBase
{
    public string res_id;
    public ResourceType res_type;
    public int res_sub_type;
}

public sealed class EventPlayData : EventBase { public BITEvent_Play eventObject; }
public sealed class EventPauseData : EventBase { public BITEvent_Pause eventObject; }
public sealed class EventScrollData : EventBase { public BITEvent_Scroll eventObject; }
public sealed class EventGameOverData : EventBase { public int gameOver; }
public sealed class EventClearStatusData : EventBase { public int clear; }
