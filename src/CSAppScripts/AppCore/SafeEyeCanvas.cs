using StageEngine;

namespace CSAppScripts;

/// <summary>A warm veil over one scene. Taps go through it.</summary>
public sealed class SafeEyeCanvas : Component
{
    public static readonly Color safeColor = new(1, 0.7294118f, 0.40784314f, 0.3f);

    /// <summary>In the active scene. The scene stack knows it by its name.</summary>
    public static SafeEyeCanvas Create() => new SceneObject(nameof(SafeEyeCanvas), typeof(UiRect)).Add<SafeEyeCanvas>();

    protected override void OnCreated()
    {
        Canvas canvas = Object.Add<Canvas>();
        // Not bound to a camera: some screens have several, and dialogs lie over all of them.
        (canvas.Mode, canvas.SortingLayer) = (CanvasMode.Overlay, SortingLayers.Get(nameof(SafeEyeCanvas)));
        Image safeImage = Object.Add<Image>();
        (safeImage.Color, safeImage.CatchesPointer) = (safeColor, false);
        Transform.SetLast();
    }

    public void turnOn() => Object.Active = true;
    public void turnOff() => Object.Active = false;
}
