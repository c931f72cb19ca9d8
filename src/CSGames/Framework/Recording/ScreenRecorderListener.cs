namespace CSGames;

/// <summary>
/// Ties a recording of the screen to a game: its states are heard while the game shows, and it is dropped when the game goes.
/// </summary>
sealed class ScreenRecorderListener : Component
{
    public Action<ScreenRecordingState, string> Heard;

    void Hear(ScreenRecordingState state, string message) => Heard?.Invoke(state, message);

    protected override void OnEnabled()
    {
        // It still listens when its screen was only covered.
        ScreenRecorder.StateChanged -= Hear;
        ScreenRecorder.StateChanged += Hear;
        ScreenRecorder.Resume();
    }

    protected override void OnDisabled() => ScreenRecorder.Pause();

    protected override void OnLeft()
    {
        ScreenRecorder.StateChanged -= Hear;
        ScreenRecorder.Discard();
    }
}
