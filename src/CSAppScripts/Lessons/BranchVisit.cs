using StageEngine;
using StgUtils;

namespace CSAppScripts;

/// <summary>One opening of a practice by the branch layer: what to show, and the ways back into the lesson.</summary>
public sealed class BranchVisit
{
    public required SceneObject Parent { get; init; }
    public required BITResource Resource { get; init; }
    /// <summary>Null when the practice was chosen from the list, where no rule holds.</summary>
    public BITEvent? Event { get; init; }
    public int[] Rules => Event?.Branch.ruleArr;
    /// <summary>0 for an event of the lesson, 1 from the list.</summary>
    public int Mode { get; init; }
    public int HistoryPassedTime { get; init; }
    public string MaterialId { get; init; }

    /// <summary>The learner has passed; the practice stays on the screen.</summary>
    public Action Succeed { get; init; }
    /// <summary>The lesson goes on, passed only if <see cref="Succeed"/> came before.</summary>
    public Action Leave { get; init; }
    /// <summary>Both at once.</summary>
    public Action Finish { get; init; }
    /// <summary>The lesson goes on, passed as the view says.</summary>
    public OnBranchBackCallBack Back { get; init; }
    /// <summary>The view has started or stopped by itself.</summary>
    public Action<bool> PlayStateChanged { get; init; }
    /// <summary>Posts a chord practice's result, awards its coins and opens its panel.</summary>
    public Action<GameResultInfo> ChordResult { get; init; }

    // For tuners
    public (SceneObject Outer, SceneObject Inner) Backgrounds { get; init; }
    /// <summary>On the screen when the resource is guided by videos.</summary>
    public MediaPlayer GuideVideo { get; init; }
    public bool IsOnLive { get; init; }
}
