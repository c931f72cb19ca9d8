namespace CSGames;

/// <summary>What differs between the games that use a <see cref="PerformanceRecorder"/>.</summary>
/// <param name="StartPlay">Starts the round or goes on with it. It may be called while the round runs.</param>
public sealed record RecordingOptions(Action StartPlay)
{
    /// <summary>What the guitar's stage show and its fishing game have in common.</summary>
    public static RecordingOptions OfGuitarGame(LittleGameBase game, Action startPlay) => new(startPlay)
    {
        AsksOnce = true,
        StartDelay = 1,
        WaitingToast = "请稍等",
        LookEvery = 2,
        Looks = 10,
        ResultDelay = 1,
        MayEndUnsent = true,
        FailureToast = _ => "录屏失败，请确认是否授权",
        NothingFilmed = () => game.log("不可预览....:直接提交成绩"),
    };

    /// <summary>Seconds between the looks for the finished file, and how many there are.</summary>
    public float LookEvery { get; init; } = 0.5f;
    public int Looks { get; init; } = 20;
    /// <summary>The toast when recording fails, from the recorder's own words.</summary>
    public Func<string, string> FailureToast { get; init; } = _ => UploadChain.ScreenRefused;
    /// <summary>The toast when the film is in the album, from whether it was there before.</summary>
    public Func<bool, string> SavedToast { get; init; } = _ => UploadChain.Saved;
    /// <summary>The round begins with the consent and does not wait for the recorder.</summary>
    public bool StartsAtConsent { get; init; }
    /// <summary>When the host records a show, the child is asked before the round begins.</summary>
    public bool AsksInShow { get; init; } = true;
    /// <summary>The sign of the recording is there also when the host records a show.</summary>
    public bool SignInShow { get; init; }
    /// <summary>A failed upload still ends the game with its result. Never so for homework.</summary>
    public bool EndsAfterFailedUpload { get; init; }
    /// <summary>In place of the result, when the file to upload is gone.</summary>
    public Action FileMissing { get; init; }
    /// <summary>Called before the result when no film has come of the round. Without it the child is offered another take.</summary>
    public Action NothingFilmed { get; init; }
    /// <summary>Seconds in which the child is seen before the round begins.</summary>
    public float StartDelay { get; init; }
    /// <summary>The child's first answer holds for all later rounds.</summary>
    public bool AsksOnce { get; init; }
    /// <summary>Who has agreed to be filmed is not asked again, until the game clears isInitRecordTip.</summary>
    public bool RemembersConsent { get; init; }
    /// <summary>Shown in place of the waiting panel while the film is being made.</summary>
    public string WaitingToast { get; init; }
    /// <summary>In place of the host's replay.</summary>
    public Action Replay { get; init; }
    /// <summary>Seconds from accepted homework to the result.</summary>
    public float ResultDelay { get; init; } = 2;
    /// <summary>The token's "is_create"; null leaves it out.</summary>
    public string IsCreate { get; init; }
    /// <summary>False asks for the token with a duration of 0.</summary>
    public bool TellsDuration { get; init; } = true;
    /// <summary>False keeps the wish to hand in homework out of the statistics.</summary>
    public bool CountsAskedHomework { get; init; } = true;
    public string SongName { get; init; } = "";
    /// <summary>Last word on the preview before it opens: other buttons, other actions, inserted films.</summary>
    public Action<PlayPreviewVideo> PreparePreview { get; init; }
    /// <summary>While the app does not record screens, the camera films the child.</summary>
    public bool FilmsCamera { get; init; }
    /// <summary>Where neither screen nor camera is filmed, the child is asked all the same and sees itself; <see cref="NothingFilmed"/> follows.</summary>
    public bool AsksWithoutFilm { get; init; }
    /// <summary>False leaves the preview open after a take that is no homework was shared.</summary>
    public bool EndsAfterSharing { get; init; } = true;
    /// <summary>"Done" ends the game without an upload, and so does handing in where the lesson or the user is a special one.</summary>
    public bool MayEndUnsent { get; init; }
    /// <summary>"Done" uploads and shares also where the lesson or the user is a special one.</summary>
    public bool AlwaysUploads { get; init; }
    /// <summary>A take that is no homework is deleted when the game is left, uploaded or not.</summary>
    public bool KeepsOnlyHomework { get; init; }
    /// <summary>A take that has not been in the preview yet outlasts the game all the same.</summary>
    public bool KeepsUnseen { get; init; }
    public int PreviewLayout { get; init; }
    /// <summary>The camera films the child also where the app records screens.</summary>
    public bool PrefersCamera { get; init; }
    /// <summary>The camera's picture is there before the child is asked; where it declines, the picture goes.</summary>
    public bool ShowsCameraFirst { get; init; }
    /// <summary>The child's picture fills this, in place of its corner.</summary>
    public SceneObject PicturePlace { get; init; }
    /// <summary>The result follows as soon as the film is complete.</summary>
    public bool SkipsPreview { get; init; }
    /// <summary>The token is asked for a work of the child.</summary>
    public bool IsProduct { get; init; }
    /// <summary>Makes the film to upload out of the recorded one, and hands back its path.</summary>
    public Action<string, Action<string>> Compose { get; init; }
    /// <summary>Once, when the film is stored.</summary>
    public Action<UploadTicket> Uploaded { get; init; }
}
