namespace CSGames;

/// <summary>
/// Without a camera a dialog asks the child whether to look for one again. Neither film nor round may begin behind it, and
/// as the camera is not looked for behind another screen, whoever is covered drops the question and asks anew.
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
