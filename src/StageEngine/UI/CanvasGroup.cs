/*
 * Stores itself in its UiRect while enabled, so that the static walks up the parents find groups
 * by a field: AlphaAbove multiplies their alphas, AllowsUse and AllowsHits need the consent of
 * each group they meet.
 */
namespace StageEngine;

/// <summary>Fades, mutes or lets through everything below it.</summary>
[Requires(typeof(UiRect))]
public sealed class CanvasGroup : Component
{
    public float Alpha { get; set; } = 1;
    public bool Interactable { get; set; } = true;
    public bool BlocksHits { get; set; } = true;
    public bool IgnoreParents { get; set; }

    protected override void OnEnabled() => Rect.group = this;
    /// <summary>
    /// Clears the field only if it still holds this group, so another that has taken the place
    /// stays.
    /// </summary>
    protected override void OnDisabled() { if (ReferenceEquals(Rect.group, this)) Rect.group = null; }

    /// <summary>
    /// Starts at the parent, because CanvasWalk applies the rect's own group itself.
    /// </summary>
    internal static float AlphaAbove(Transform rect)
    {
        float alpha = 1;
        for (Transform t = rect.Parent; t is not null; t = t.Parent)
        {
            if (t is not UiRect { group: { } group }) continue;
            alpha *= group.Alpha;
            if (group.IgnoreParents) break;
        }
        return alpha;
    }

    internal static bool AllowsUse(Transform t) => Every(t, static group => group.Interactable);
    internal static bool AllowsHits(Transform t) => Every(t, static group => group.BlocksHits);

    static bool Every(Transform from, Func<CanvasGroup, bool> test)
    {
        for (Transform t = from; t is not null; t = t.Parent)
        {
            if (t is not UiRect { group: { } group }) continue;
            if (!test(group)) return false;
            // Comes after the test: a group that ignores its parents still has its own say.
            if (group.IgnoreParents) break;
        }
        return true;
    }
}
