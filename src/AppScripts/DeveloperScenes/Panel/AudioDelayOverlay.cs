/*
 * Draws a row of delay buttons in immediate mode for as long as the component is enabled, and
 * survives scene changes. Subclasses say where the delay is kept, what its default is and which
 * figures to show. The buttons that change the delay go through Set, which rounds, stores and
 * reports; the two echo buttons bypass the delay and go straight to AudioProcess.
 */
using com.quorble.Audio;
using CSAppScripts;
using StageEngine;

namespace AppScripts;

/// <summary>A row of buttons over every screen, to try delays by hand.</summary>
public abstract class AudioDelayOverlay : Component
{
    const float Step = 0.05f, Height = 50;

    /// <summary>Seconds.</summary>
    protected abstract float Delay { get; set; }
    protected abstract float DefaultDelay { get; }
    /// <summary>
    /// Null leaves the line of figures out.
    /// </summary>
    protected virtual string Figures => null;

    protected override void OnCreated()
    {
        Platform.LogEnabled = Platform.LogsPlainLines = true;
        KeepAcrossScenes(Object);
    }

    /// <summary>
    /// Must stay paired with the removal in OnDisabled, or a disabled overlay would go on drawing.
    /// </summary>
    protected override void OnEnabled() => DevGui.Pass += Draw;
    protected override void OnDisabled() => DevGui.Pass -= Draw;

    void Draw()
    {
        DevGui.LabelAlign = TextAlign.MiddleLeft;
        DevGui.Space(100);
        if (Figures != null) DevGui.Label(Figures);
        DevGui.BeginRow();
        DevGui.Space(50);
        if (DevGui.Button("+0.05", 150, Height)) Set(Delay + Step);
        if (DevGui.Button("-0.05", 150, Height)) Set(Delay - Step);
        if (DevGui.Button("还原默认值", 200, Height)) Set(DefaultDelay);
        if (DevGui.Button("清除时延", 150, Height)) Set(0);
        EchoButton("关消音", false);
        EchoButton("开消音", true);
        DevGui.EndRow();
    }

    void Set(float delay)
    {
        // Rounding to four places stops float noise from piling up over many steps of 0.05. The
        // toast then reads Delay back, so it shows what the subclass stored.
        Delay = MathF.Round(delay, 4);
        PanelManager.ShowToast(1, $"已设置时延({Delay})");
    }

    static void EchoButton(string label, bool isSuppressed)
    {
        if (!DevGui.Button(label, 150, Height)) return;
        AudioProcess.enableES(isSuppressed);
        PanelManager.ShowToast(1, label);
    }
}
