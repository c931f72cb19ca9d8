using StageEngine;

namespace CSAppScripts;

/// <summary>A screen whose practices end with panels of their own, and which is not left by accident.</summary>
public interface ILessonScreen
{
    /// <summary>The panel that asks whether to leave.</summary>
    const string Question = "CourseNotCompleteTipPanel";

    /// <summary>Null outside a lesson.</summary>
    static ILessonScreen Open => SceneObject.FindComponent<ILessonScreen>();

    /// <summary>For a result that was on its way while the learner was asked. The arrow above it asks again.</summary>
    static void TakeBackQuestion()
    {
        if (Open != null) PanelManager.ClosePanel(Question);
    }

    /// <summary>As the screen's own arrow does it.</summary>
    /// <param name="leaving">Runs just before the screen is left.</param>
    void AskToLeave(Action leaving, Action stay);
    /// <summary>A practice is about to begin anew, whatever has paused it behind its result.</summary>
    void BeginRound();
    /// <summary>The practice is passed, whatever the child does next. Its own end tells so again.</summary>
    void KeepPass();
    /// <summary>A practice plays on after its result, or rests when that was only closed. Whatever has paused it meanwhile.</summary>
    void SetPracticeRunning(bool isRunning);
}
