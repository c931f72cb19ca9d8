namespace CSGames;

/// <summary>What differs between the games that use a <see cref="PerformanceRecorder"/>, in the order of its story.</summary>
/// <param name="StartPlay">Starts the round or goes on with it. It may be called while the round runs.</param>
public sealed record RecordingOptions(Action StartPlay)
{
    public Asking Asking { get; init; } = new();
    public Filming Filming { get; init; } = new();
    public Ending Ending { get; init; } = new();

    /// <summary>What the guitar's stage show and its fishing game have in common.</summary>
    public static RecordingOptions OfGuitarGame(LittleGameBase game, Action startPlay,
        SceneObject picturePlace = null, Action replay = null) =>
        new(startPlay)
        {
            Asking = new() { Again = AskAgain.Never, StartDelay = 1 },
            Filming = new()
            {
                PicturePlace = picturePlace,
                WaitingToast = "请稍等",
                LookEvery = 2,
                Looks = 10,
                FailureToast = _ => "录屏失败，请确认是否授权",
                NothingFilmed = () => game.log("不可预览....:直接提交成绩"),
            },
            Ending = new() { Done = DoneButton.Ends, ResultDelay = 1, Replay = replay },
        };
}

/// <summary>Whether a child that has answered is asked again, before later rounds.</summary>
public enum AskAgain
{
    EachRound,
    /// <summary>Who has agreed is not, until the game clears isInitRecordTip.</summary>
    AfterRefusal,
    Never,
}

/// <summary>The consent, and how the round begins after it.</summary>
public sealed record Asking
{
    public AskAgain Again { get; init; }
    /// <summary>Also before a round that the host records as a show.</summary>
    public bool InShow { get; init; } = true;
    /// <summary>Also where nothing can film: the child sees itself, and <see cref="Filming.NothingFilmed"/> follows.</summary>
    public bool WithoutFilm { get; init; }
    /// <summary>The camera's picture is there before the child is asked; where it declines, the picture goes.</summary>
    public bool ShowsCameraFirst { get; init; }
    /// <summary>The round does not wait for the recorder.</summary>
    public bool StartsAtOnce { get; init; }
    /// <summary>Seconds in which the child is seen before the round begins.</summary>
    public float StartDelay { get; init; }
}

public enum FilmOf
{
    Screen,
    /// <summary>While the app does not record screens, the camera films the child.</summary>
    ScreenOrCamera,
    Camera,
}

/// <summary>What is filmed, where that is seen, and the wait for the finished file.</summary>
public sealed record Filming
{
    public FilmOf Of { get; init; }
    /// <summary>The child's picture fills this, in place of its corner.</summary>
    public SceneObject PicturePlace { get; init; }
    /// <summary>The sign of the recording is there also when the host records a show.</summary>
    public bool SignInShow { get; init; }
    /// <summary>The sign comes when the child has agreed; else it is there while the child is asked.</summary>
    public bool SignWaits { get; init; }
    /// <summary>Shown in place of the waiting panel while the film is being made.</summary>
    public string WaitingToast { get; init; }
    /// <summary>Seconds between the looks for the finished file, and how many there are.</summary>
    public float LookEvery { get; init; } = 0.5f;
    public int Looks { get; init; } = 20;
    /// <summary>The toast when recording fails, from the recorder's own words.</summary>
    public Func<string, string> FailureToast { get; init; } = _ => UploadChain.ScreenRefused;
    /// <summary>Called before the result when no film has come of the round. Without it the child is offered another take.</summary>
    public Action NothingFilmed { get; init; }
}

/// <summary>What "done" does in the preview of a take that is no homework.</summary>
public enum DoneButton
{
    /// <summary>Uploads and shares, but only ends the game where the lesson or the user is a special one.</summary>
    SharesUnlessSpecial,
    Shares,
    /// <summary>Ends the game without an upload. So does handing in where the lesson or the user is a special one.</summary>
    Ends,
}

/// <summary>What becomes of a take that is neither homework nor uploaded when the game is left.</summary>
public enum UnsentTake
{
    Stays,
    /// <summary>It stays only if it has not been in the preview yet.</summary>
    StaysUnseen,
    Goes,
}

/// <summary>The preview, the way to the service, and what follows.</summary>
public sealed record Ending
{
    /// <summary>The result follows as soon as the film is complete.</summary>
    public bool SkipsPreview { get; init; }
    public int PreviewLayout { get; init; }
    /// <summary>Last word on the preview before it opens: other buttons, other actions, inserted films.</summary>
    public Action<PlayPreviewVideo> PreparePreview { get; init; }
    /// <summary>In place of the host's replay.</summary>
    public Action Replay { get; init; }
    /// <summary>The toast when the film is in the album, from whether it was there before.</summary>
    public Func<bool, string> SavedToast { get; init; } = _ => UploadChain.Saved;
    public DoneButton Done { get; init; }
    public UnsentTake Unsent { get; init; }

    /// <summary>Makes the film to upload out of the recorded one, and hands back its path.</summary>
    public Action<string, Action<string>> Compose { get; init; }
    /// <summary>The token's "is_create"; null leaves it out.</summary>
    public string IsCreate { get; init; }
    /// <summary>The token is asked for a work of the child.</summary>
    public bool IsProduct { get; init; }
    /// <summary>False asks for the token with a duration of 0.</summary>
    public bool TellsDuration { get; init; } = true;
    /// <summary>False keeps the wish to hand in homework out of the statistics.</summary>
    public bool CountsAskedHomework { get; init; } = true;
    /// <summary>Once, when the film is stored.</summary>
    public Action<Take> Uploaded { get; init; }

    /// <summary>False leaves the preview open after a take that is no homework was shared.</summary>
    public bool FollowsSharing { get; init; } = true;
    /// <summary>A failed upload still ends the game with its result. Never so for homework.</summary>
    public bool FollowsFailure { get; init; }
    /// <summary>In place of the result, when the file to upload is gone.</summary>
    public Action FileMissing { get; init; }
    /// <summary>Seconds from accepted homework to the result.</summary>
    public float ResultDelay { get; init; } = 2;
}
