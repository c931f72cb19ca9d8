/*
 * Gathers the engine's log lines in one string and draws them in a scroll box at the lower right.
 * Gathering runs from the first frame until destruction, even while the component is disabled or
 * printLog is off, so turning printLog on later also shows earlier lines.
 */
using StageEngine;
using StgUtils;

namespace AppScripts;

/// <summary>The engine's log on the screen: where a template or the setting "printLog" asks for it.</summary>
public sealed class ErrTesk : Component
{
    const int MostCharacters = 15000;

    public bool printLog;

    /// <summary>
    /// Makes appending and trimming one step, so lines logged by two threads at once are not lost.
    /// </summary>
    readonly Lock gate = new();
    string m_logs = "";
    float m_scroll;

    protected override void OnFirstFrame()
    {
        // The setting can only switch the display on; a template's own true stays.
        printLog |= AppConfig.GetBool("printLog");
        Platform.Logged += Keep;
    }

    protected override void OnDestroyed() => Platform.Logged -= Keep;
    protected override void OnEnabled() => DevGui.Pass += Draw;
    protected override void OnDisabled() => DevGui.Pass -= Draw;

    void Keep(string text, Func<string> stack, LogKind kind)
    {
        lock (gate)
        {
            m_logs += text + "\n";
            // Past the limit the whole text goes, the newest line included, and gathering starts
            // afresh.
            if (m_logs.Length > MostCharacters) m_logs = "";
        }
    }

    void Draw()
    {
        Rect lowerRight = new(Platform.ScreenWidth / 2f, Platform.ScreenHeight * 0.6f, Platform.ScreenWidth / 2f,
            Platform.ScreenHeight * 0.4f);
        if (printLog) m_scroll = DevGui.Scroll(lowerRight, m_logs, m_scroll);
    }
}
