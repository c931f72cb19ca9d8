using StageEngine;

namespace StgUtils;

/// <summary>
/// While this is on the screen, toasts stand here and not in its middle. For
/// objects of a panel or a node that fills the screen.
/// </summary>
public sealed class ToastPlace : Component
{
    /// <summary>A panel may open right after a toast.</summary>
    protected override void OnEnabled() => SystemTipsUI.PlaceToasts();
}
