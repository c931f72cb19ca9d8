/*
 * Shows frame rate and machine load in a small box that it builds itself and keeps across scenes.
 * Two loops run side by side: OnFrame averages the frame rate over windows of about a second, and
 * the ShowFigures routine starts a BackgroundTask, waits for it and writes the text. They meet
 * only in fps, which the first sets and the second prints.
 */
using System.Collections;
using System.Diagnostics;
using CSAppScripts;
using CSUtils;
using StageEngine;
using StgUtils;

namespace AppScripts;

/// <summary>Frame rate, processor and memory over every screen. A double tap removes it.</summary>
public sealed class DeviceInfoTest : Component
{
    /// <summary>
    /// Seconds in one averaging window.
    /// </summary>
    const float updateInterval = 1;

    /// <summary>
    /// The 15 is only a starting figure, shown until the first window is full.
    /// </summary>
    float accumulated, timeRemaining = updateInterval, fps = 15;
    double lastSample;
    int frames;
    Text text;

    protected override void OnCreated()
    {
        KeepAcrossScenes(Object);
        Platform.LogEnabled = Platform.LogsPlainLines = true;
        Canvas canvas = Object.Add<Canvas>();
        (canvas.Mode, canvas.SortingLayer) = (CanvasMode.Overlay, SortingLayers.Get(nameof(SafeEyeCanvas)));
        Object.Add<PointerCaster>();

        UiRect box = Child("contentObj", Transform);
        // Anchors and pivot share one corner, so the offset below counts from that corner whatever
        // the screen's size.
        box.AnchorMin = box.AnchorMax = box.Pivot = new Vector2(0, 1);
        (box.SizeDelta, box.AnchoredPosition) = (new Vector2(500, 50), new Vector2(100, -100));
        box.Object.Add<Image>().Color = Color.black.WithAlpha(50 / 255f);
        box.Object.Add<ClickListener>().OnDoubleClick(_ => Destroy(Object), null);

        // Anchors from zero to one with no extra size make the text fill the box.
        UiRect line = Child("textObj", box);
        (line.AnchorMin, line.AnchorMax, line.SizeDelta) = (Vector2.zero, Vector2.one, Vector2.zero);
        text = line.Object.Add<Text>();
        (text.Color, text.Align, text.Size, text.Wrap) = (new Color(0, 1, 0), TextAlign.MiddleLeft, 20, false);
    }

    static UiRect Child(string name, Transform parent)
    {
        SceneObject child = new(name, typeof(UiRect));
        child.Transform.SetParent(parent, false);
        return child.Rect;
    }

    protected override void OnFirstFrame()
    {
        lastSample = Time.RealNow;
        StartRoutine(ShowFigures());
    }

    protected override void OnFrame()
    {
        float passed = (float)(Time.RealNow - lastSample);
        // Guards the division below. lastSample stays as it was, so the time is counted with the
        // next frame.
        if (passed <= 0) return;
        lastSample = Time.RealNow;
        frames++;
        timeRemaining -= passed;
        // Sums the rate of each frame, not the frames per second of the window: frames of 0.01 s
        // and 0.04 s give (100 + 25) / 2 = 62.5, where two frames in 0.05 s would be 40.
        accumulated += 1 / passed;
        if (timeRemaining > 0) return;
        fps = accumulated / frames;
        (accumulated, frames, timeRemaining) = (0, 0, updateInterval);
    }

    IEnumerator ShowFigures()
    {
        while (IsRunning)
        {
            var watch = Stopwatch.StartNew();
            // Creating the task starts the reading. Its figures may be used only after isRun has
            // turned false, so the loop below gives frames away until then.
            Native.BackgroundTask load = new();
            while (load.isRun) yield return null;
            text.Value = $"FPS={fps:f2}  CPU={load.cpuUsage:f2}% ({load.cpuNumber}) Mem={load.appRamUsage}Mb / {load.totalRAM}Mb";
            long elapsed = watch.ElapsedMilliseconds;
            CLog.i(nameof(DeviceInfoTest), $"耗时${elapsed}毫秒", false);
            // Fills the round up to a second: after 300 ms it waits 0.7 s. A reading that took
            // longer is followed by the next one at once.
            if (elapsed < 1000) yield return Wait.Seconds((1000 - elapsed) / 1000f);
        }
    }
}
