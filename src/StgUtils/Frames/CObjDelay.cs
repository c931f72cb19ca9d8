/*
 * Hides or destroys objects a set time after a root above them is enabled. Each CObjDelay adds
 * itself to the list of its nearest CObjDelayRoot when it is created, and the root, on being
 * enabled, has the listed children start their own delays.
 */
using StageEngine;

namespace StgUtils;

public enum ObjDelayType { e00_hide = 0, e01_destroy = 1 }

/// <summary>Hides or destroys its object some time after the <see cref="CObjDelayRoot"/> above it was switched on.</summary>
public sealed class CObjDelay : Component
{
    public float o_delay = 1;
    public ObjDelayType delayType = ObjDelayType.e00_hide;

    protected override void OnCreated() => Object.GetInParents<CObjDelayRoot>()?.objDelays.Add(this);

    public void S_OnEnable() => After(o_delay, End);

    void End()
    {
        if (delayType == ObjDelayType.e01_destroy) CObject.Destroy(Object);
        else if (delayType == ObjDelayType.e00_hide) Object.Active = false;
    }
}

public sealed class CObjDelayRoot : Component
{
    [NotCopied] public List<CObjDelay> objDelays = [];

    protected override void OnEnabled()
    {
        foreach (CObjDelay child in objDelays)
        {
            // A child that throws is logged and does not keep the later ones from starting.
            try { child.S_OnEnable(); }
            catch (Exception e) { Platform.Log(LogKind.Error, $"错误...Message=={e.Message}\nStackTrace=={e.StackTrace}", e); }
        }
    }
}
