namespace CSGames;

/// <summary>Ties a recording of the screen to a game: its states are heard while the game shows, and it is dropped when the game goes.</summary>
sealed class ScreenRecorderListener : Component
{
    public Action<ScreenRecordingState, string> Heard;

    void Hear(ScreenRecordingState state, string message) => Heard?.Invoke(state, message);

    protected override void OnEnabled() => ScreenRecorder.StateChanged += Hear;

    protected override void OnDisabled()
    {
        ScreenRecorder.StateChanged -= Hear;
        ScreenRecorder.Discard();
    }
}
