namespace CSGames;

// For games that film the child with the camera while the app does not record screens.
public sealed partial class PerformanceRecorder
{
    readonly CameraTake camera = new();

    bool UsesCamera => Options.FilmsCamera && !LittleGameBase.isReplayKitAll;
    bool IsFilming => UsesCamera ? camera.IsCapturing : ScreenRecorder.IsRecording;

    void startVideoCapture()
    {
        rawImage.Transform.Parent.Object.Active = true;
        camera.Open(1, rawImage);
        camera.Start();
        Take = new Take("");
    }

    void BlinkDot()
    {
        Image dot = recordObj.Get<Image>();
        dot.Color = dot.Color with { a = MathF.Abs(game.videoDuration % 2 - 1) };
    }

    void stopVideoCapture()
    {
        Take filmed = camera.Take;
        Remember(filmed.Path);
        rawImage.Transform.Parent.Object.Active = false;
        camera.End(isThere =>
        {
            if (this != null && isThere && IsResultOpen) Take = filmed;
        });
    }

    /// <summary>The child has agreed already and plays once more: the last take goes, and a new one begins.</summary>
    public void RecordAnew()
    {
        if (!RecordsHere) return;
        HideResult();
        DeleteUnsent();
        Stop();
        (game.videoDuration, recordObj.Active) = (0, true);
        OnRecordBeginCall();
    }
}
