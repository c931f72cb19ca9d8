/*
 * Counts frames while isShow is set and, once updateInterval seconds of real time have passed,
 * writes a smoothed rate to the label; creation also sets the engine's target frame rate to 60.
 */
using System.Globalization;
using StageEngine;

namespace StgUtils;

/// <summary>The smoothed frame rate in a label.</summary>
public sealed class ShowFPS : Component
{
    public static ShowFPS instance;
    public Text text;
    public bool isShow;
    public float updateInterval = 0.5f;
    double lastTime;
    float lastFps = 60;
    int frameNumber;

    protected override void OnCreated()
    {
        instance = this;
        Time.TargetFrameRate = 60;
        lastTime = Time.RealNow;
    }

    public void S_SetIsShow(bool show)
    {
        isShow = show;
        text.Object.Active = show;
    }

    protected override void OnFrame()
    {
        if (!isShow) return;
        frameNumber++;
        float elapsed = (float)(Time.RealNow - lastTime);
        if (elapsed < updateInterval) return;

        // Goes 40% of the way to the measured rate: from 60, 15 frames in 0.5 s measure 30 and
        // give 48.
        lastFps += (frameNumber / elapsed - lastFps) * 0.4f;
        text.Value = lastFps.ToString("0.00", CultureInfo.InvariantCulture) + "FPS";
        frameNumber = 0;
        lastTime = Time.RealNow;
    }
}
