using StageEngine;
using StgComm;

namespace CSAppScripts;

/// <summary>A warm veil over one scene. Taps go through it.</summary>
public sealed class SafeEyeCanvas : Component
{
    public static readonly Color safeColor = new(1, 0.7294118f, 0.40784314f, 0.3f);

    static readonly byte[][] clear = [Clear(safeColor.r), Clear(safeColor.g), Clear(safeColor.b)];

    /// <summary>What each value under the veil was without it.</summary>
    static byte[] Clear(float veil)
    {
        float added = 255 * safeColor.a * veil;
        return [.. Enumerable.Range(0, 256).Select(value => (byte)Math.Clamp(MathF.Round((value - added) / (1 - safeColor.a)), 0, 255))];
    }

    /// <summary>Takes it off a picture of the screen: films and photos are for others, too.</summary>
    public static void TakeOff(Span<Color32> pixels)
    {
        if (!CSceneManager.isSafeEye) return;
        foreach (ref Color32 pixel in pixels) pixel = new Color32(clear[0][pixel.r], clear[1][pixel.g], clear[2][pixel.b], pixel.a);
    }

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
