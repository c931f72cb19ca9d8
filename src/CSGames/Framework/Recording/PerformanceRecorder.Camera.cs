namespace CSGames;

// For games that film the child with the camera while the app does not record screens.
public sealed partial class PerformanceRecorder
{
    const float Rim = 20, SignRim = 6;

    readonly CameraTake camera = new();
    bool isHeld;

    bool UsesCamera => Options.Filming.Of == FilmOf.Camera || Options.Filming.Of == FilmOf.ScreenOrCamera && !LittleGameBase.isReplayKitAll;
    bool CanFilm => LittleGameBase.isReplayKitAll || Options.Filming.Of != FilmOf.Screen;
    public bool IsFilming => isUnfilmed || (UsesCamera ? camera.IsCapturing : ScreenRecorder.IsRecording);

    void startVideoCapture()
    {
        OpenCamera();
        camera.Start();
        (isHeld, Take) = (false, new Take(""));
    }

    /// <summary>Without one the round goes on unfilmed.</summary>
    void LookForPicture()
    {
        if (!camera.IsCapturing || CameraTake.HasCamera) return;
        UploadChain.Toast(CameraTake.NoCamera);
        SwitchOff();
    }

    /// <summary>The child sees itself before it is asked.</summary>
    void ShowCamera()
    {
        if (!isHaveRecord || !CameraTake.HasCamera) return;
        if (!UsesCamera)
        {
            Init_RecordVideo();
            return;
        }
        OpenCamera();
    }

    /// <summary>The child's picture alone, also in a round that is not recorded.</summary>
    public void OpenCamera()
    {
        if (recordObj == null)
        {
            Build();
            HideResult();
            recordObj.Active = false;
            if (Options.Filming.PicturePlace != null) PlacePicture(Options.Filming.PicturePlace);
        }
        rawImage.Transform.Parent.Object.Active = true;
        camera.Open(1, rawImage);
    }

    public void TakePushed(nint texPtr) => camera.TakePushed(texPtr);

    /// <summary>The child's picture stands still, or moves again.</summary>
    public void FreezePicture(bool isFrozen)
    {
        if (isFrozen) camera.StopPicture();
        else camera.ResumePicture();
    }

    /// <summary>The camera leaves a pause out of its film.</summary>
    public void HoldCamera(bool isHeld)
    {
        this.isHeld = isHeld;
        FollowWindow();
    }

    /// <summary>As a film of the screen, it leaves out another window, too.</summary>
    void FollowWindow()
    {
        if (!camera.IsCapturing) return;
        if (isHeld || CMonoMonitor.isBackRun) camera.Pause();
        else camera.Resume();
    }

    /// <summary>For games that take the child's picture away while they are paused.</summary>
    public void ShowPicture(bool isShown)
    {
        if (!RecordsHere || recordObj == null || !IsFilming) return;
        recordObj.Active = isShown;
        if (UsesCamera || CameraTake.HasCamera) rawImage.Transform.Parent.Object.Active = isShown;
    }

    void PlacePicture(SceneObject place)
    {
        UiRect frame = rawImage.Transform.Parent.Object.Rect;
        frame.SetParent(place.Transform, false);
        Fill(frame, 0);
        Fill(rawImage.Object.Rect, Rim);
        // The sign stands in the picture's corner, wherever that is.
        recordObj.Rect.SetParent(place.Transform, false);
        recordObj.Rect.AnchoredPosition = new Vector2(Rim + SignRim, -Rim - SignRim);

        static void Fill(UiRect rect, float margin)
        {
            (rect.AnchorMin, rect.AnchorMax) = (Vector2.zero, Vector2.one);
            (rect.OffsetMin, rect.OffsetMax) = (new Vector2(margin, margin), new Vector2(-margin, -margin));
        }
    }

    void BlinkDot()
    {
        Image dot = recordObj.Get<Image>();
        dot.Color = dot.Color with { a = MathF.Abs(game.videoDuration % 2 - 1) };
    }

    void stopVideoCapture()
    {
        Take filmed = camera.Take;
        rawImage.Transform.Parent.Object.Active = false;
        camera.End(isThere =>
        {
            if (this == null || !IsResultOpen) return;
            if (!isThere)
            {
                if (Options.Filming.NothingFilmed != null) EndWithout(UploadChain.FilmFailed);
                return;
            }
            Take = filmed;
            if (Options.Ending.SkipsPreview) ChallengeResult(Take.Path);
        });
    }

    public void CloseFilmCamera()
    {
        if (!camera.IsOpen) return;
        camera.Close();
        rawImage.Transform.Parent.Object.Active = false;
    }

    /// <summary>The child has agreed already and plays once more: the last take goes, and a new one begins.</summary>
    public void RecordAnew()
    {
        if (!RecordsHere) return;
        HideResult();
        DeleteUnsent();
        Stop();
        game.videoDuration = 0;
        OnRecordBeginCall();
    }
}
