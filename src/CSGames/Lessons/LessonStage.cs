namespace CSGames;

public enum LessonPart
{
    Film,
    /// <summary>The film speaks on over a practice that still waits.</summary>
    Introduction,
    Practice,
}

/// <summary>What a lesson shows, and whether that runs. The player draws its bars, buttons and dots from it.</summary>
public readonly record struct LessonStage(LessonPart Shown, bool IsRunning)
{
    public bool IsInPractice => Shown == LessonPart.Practice;
    public bool IsFilmRunning => IsRunning && !IsInPractice;
}
