using StageEngine;
using StgUtils;

namespace CSAppScripts;

/// <summary>Makes a background as large as the screen, or as another rect.</summary>
public sealed class UIBackgroundAdjustor : Component
{
    public UiRect adjustParentRecttransform;

    protected override void OnFirstFrame() => SetBackgroundSize();

    public void SetBackgroundSize()
    {
        if (Rect == null) return;
        Rect.SetSize(adjustParentRecttransform != null ? adjustParentRecttransform.Size : ScreenResolution.m_currUIScreenSize);
    }
}
