using StageEngine;

namespace CSAppScripts;

/// <summary>Lists the marks side by side from its right end; only practices can be picked.</summary>
public sealed class TimeLineBar : EventMarkLine
{
    protected override string TemplateFolder => "Prefabs/Event/";
    protected override SceneObject MarkContainer => Object;

    float NextPlace => totalLength - (marks.Count + 0.5f) * markWidth;

    public void showEventLineFlag(BITEventNodeInfo[] infos, int mode)
    {
        clear();
        foreach (BITEventNodeInfo info in infos) Add(info, NextPlace);
        ShowForm(marks.Values.Select(mark => mark.Object), mode == Free);
    }

    public void addOneNode(BITEventNodeInfo info)
    {
        if (info.eventSubType != BITEventType.BITEventType_Recognize) Add(info with { serialNum = marks.Count + 1 }, NextPlace);
    }

    protected override bool CanPick(in BITEventNodeInfo info) => info.eventType == BITEventType.BITEventType_BranchTimeline;

    /// <summary>They come from left to right, which here is from the last to the first; a deletion must not turn the list round.</summary>
    protected override void Rebuild(BITEventNodeInfo[] infos) =>
        showEventLineFlag([.. Enumerable.Reverse(infos).Select((info, i) => info with { serialNum = i + 1 })], currentMode);
}
