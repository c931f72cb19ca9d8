namespace CSGames;

/// <summary>
/// Without a camera a dialog asks the child whether to look for one again, and neither the film nor the round may begin behind it. With a
/// camera nothing is asked.
/// </summary>
sealed class CameraQuestion(Action begin)
{
    public bool IsOpen { get; private set; } = !CameraTake.HasCamera;

    /// <summary>There is a picture now, or there will be none.</summary>
    public void Answer()
    {
        if (!IsOpen) return;
        IsOpen = false;
        begin();
    }

    /// <summary>The answer begins nothing any more.</summary>
    public void Drop() => IsOpen = false;
}
