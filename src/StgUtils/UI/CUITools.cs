/*
 * Switches images to a grey or a gleaming material and back. Both effects write the image's one
 * Material, so the later call wins, and switching either off sets it to null whatever was there.
 * Objects without an Image are passed over.
 */
using StageEngine;

namespace StgUtils;

/// <summary>Grey and gleaming pictures.</summary>
public static class CUITools
{
    static Material _grayMat, _logoLight;

    /// <summary>
    /// Made at first use and then shared by all grey images, so changing a property on it would
    /// show on each of them.
    /// </summary>
    public static Material grayMat => _grayMat == null ? _grayMat = new Material("Custom/GrayShader") : _grayMat;
    public static Material logoLight => _logoLight == null ? _logoLight = MakeLogoLight() : _logoLight;

    static Material MakeLogoLight()
    {
        var light = new Material("Custom/logo闪光");
        light.Set("Flash Angle", 70);
        light.Set("Flash Width", 0.14f);
        light.Set("Loop Time", 0.4f);
        light.Set("Time Interval", 1);
        return light;
    }

    public static void S_SetUIGray(Transform root, bool isGray, bool isChild = false)
    {
        S_SetUIGray(root.Get<Image>(), isGray);
        // With isChild the whole tree below root is walked, depth first; without it the loop ends
        // at once.
        for (int i = 0; isChild && i < root.ChildCount; i++) S_SetUIGray(root.Child(i), isGray, true);
    }

    public static void S_SetUIGray(Image image, bool isGray)
    {
        if (image != null) image.Material = isGray ? grayMat : null;
    }

    /// <summary>Texts keep their colour.</summary>
    public static void S_SetUIGray(Text text, bool isGray) { }

    public static void S_SetUiLogoLight(UiRect root, bool isLogoLight) => S_SetUiLogoLight(root.Get<Image>(), isLogoLight);

    public static void S_SetUiLogoLight(Image image, bool isLogoLight)
    {
        if (image != null) image.Material = isLogoLight ? logoLight : null;
    }
}
