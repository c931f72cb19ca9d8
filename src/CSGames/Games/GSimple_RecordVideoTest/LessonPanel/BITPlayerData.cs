using System.Runtime.CompilerServices;

namespace GamesTools;

/// <summary>A lesson's event, flat. Times are milliseconds: from the video's start, and from the event before.</summary>
public sealed class BITNodeData
{
    public float startTime, lastNodeTime;
    public int type, resourceId, subType, limitTime;
    public int[] ruleArr;
    public UIEventNode m_uiNode;
}

public sealed record CResource(int id, string name, int type, int sub_type, string data);

/// <summary>What the test panel keeps of a lesson.</summary>
public sealed class BITPlayerData
{
    /// <summary>By identity, in the order of the lesson.</summary>
    public readonly OrderedDictionary<int, BITNodeData> nodeId_nodeObjDic = [];
    public readonly Dictionary<int, CResource> resourceId_nodeObjDic = [];

    public BITNodeData[] eventNodeArr { get; private set; } = [];

    public void AddBITNode(int startTime, int lastNodeTime, int type, int resourceId, int subType, int limitTime, int[] ruleArr)
    {
        BITNodeData node = new()
        {
            startTime = startTime,
            lastNodeTime = lastNodeTime,
            type = type,
            resourceId = resourceId,
            subType = subType,
            limitTime = limitTime,
            ruleArr = ruleArr ?? [],
        };
        // Two objects may share a hash.
        int id = RuntimeHelpers.GetHashCode(node);
        while (!nodeId_nodeObjDic.TryAdd(id, node)) id++;
        eventNodeArr = [.. nodeId_nodeObjDic.Values];
    }

    public void AddBITResource(int id, string name, int type, int sub_type, string data) =>
        resourceId_nodeObjDic[id] = new(id, name, type, sub_type, data);

    public void SetEventNodePos(float totalLen)
    {
        foreach (BITNodeData node in eventNodeArr) node.m_uiNode.SetEventNodePos(totalLen);
    }
}
