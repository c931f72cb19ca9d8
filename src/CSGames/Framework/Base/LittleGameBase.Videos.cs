namespace CSGames;

// The steps of a recorded performance that need to know the game: token, homework, statistics, the overlay of the upload.
public abstract partial class LittleGameBase
{
    public const string UploadOverlay = "Common/Prefabs/Prefabs/UploadingProgress";

    public Action<int, VideoInfo> videoInfoCallBack;

    /// <summary>The host records the performance itself.</summary>
    public bool IsEnterStageShow() => baseData.isEnterStageShow || baseData.isNeedAloneVideo;

    /// <summary>To a stage that keeps it: the game forgets the film. Null where the stage films.</summary>
    public virtual (Take Film, float Seconds)? GiveFilm() => null;

    string MaterialId => UploadChain.Text(baseData.material_id);

    public static void registerVideoInfoCallBack(int gameType, Action<int, VideoInfo> call) =>
        On(gameType, game => game.videoInfoCallBack = call);
    public void VideoInfoCallBack(VideoInfo info) => videoInfoCallBack?.Invoke(baseData.game_Type, info);

    /// <summary>A failure is shown here; the action then gets nothing but nulls.</summary>
    public void GetToken(Dictionary<string, string> fields, UploadTokenCallback done) =>
        UploadChain.RequestTicket(UploadChain.TokenCall, fields, ticket =>
        {
            if (ticket == null) SetUploadObjState(false);
            UploadChain.Hand(ticket, done);
        });

    /// <summary>The waiting video is deleted only when the service has accepted it.</summary>
    public void OnSubmitJobCallBack(string videoUrl, bool isOnlyShare = false, Action<bool> answered = null)
    {
        // The child may be in another game by the time of the answer, or film the same one anew.
        string key = jobVideoPathTag, film = jobUploadVideoPathDic.GetValueOrDefault(key, "");
        Take.NoteHandIn(film, this);
        ShowHandingIn(!isOnlyShare);
        UploadChain.SubmitJob(videoUrl, MaterialId, LessonData.Instance.getCurrentLessonId(), (isAccepted, words, isAnswered) =>
        {
            ShowHandingIn(false);
            Take.NoteAnswer(film);
            if (isAccepted) DeleteJobUploadVideo(key, film);
            // A share keeps the words of the last submission.
            if (!isOnlyShare || !isAnswered) message = words;
            if (!isOnlyShare) UploadChain.TellOfHandIn(this, isAccepted, message);
            StatisticsJobSubmit(UploadChain.Answered);
            answered?.Invoke(isAccepted);
        });
        // The child has left while the film went up.
        if (this != null && WasLeft) Remove(baseData.game_Type, isDestroy: true);
    }

    /// <summary>While a result is reported for a child who has left.</summary>
    [NotCarried] bool isCountedLate;
    [NotCopied, NotCarried] ReadingTime reading = new();

    /// <summary>
    /// The service has taken the round's film as homework, so that its result counts from this moment, whatever becomes of child and
    /// program. Only what follows it on the screen waits.
    /// </summary>
    /// <param name="report">Ends the round; the game may be gone by then.</param>
    /// <param name="seconds">In which the child reads that it was taken. Null when it goes on by its own hand (<see cref="EndReading"/>).</param>
    public void CountHomework(Take film, Action report, float? seconds)
    {
        // Somebody else may have signed in since.
        if (WasLeft || film.Owner != Outbox.OwnFolder)
        {
            CountLate(film.Owner, report);
            return;
        }
        reading.Begin(this, seconds);
        report();
    }

    /// <summary>
    /// The child is done with the round's film, which is no homework: the result counts from this moment, whatever becomes of film, child
    /// and program. What follows it on the screen waits for <see cref="EndReading"/>.
    /// </summary>
    public void CountBeforeUpload(Take film, Action report)
    {
        reading.Begin(this, null);
        // Somebody else may have signed in since.
        Outbox.SendFor(film.Owner, report);
    }

    /// <summary>The result counts, and nothing of it is shown.</summary>
    /// <param name="owner">The account that it belongs to, as the <see cref="Outbox"/> knows it.</param>
    public void CountLate(string owner, Action report)
    {
        isCountedLate = true;
        Outbox.SendFor(owner, report);
        isCountedLate = false;
    }

    /// <returns>Whether that was left to the child; the result has counted then.</returns>
    public bool EndReading()
    {
        bool wasLeftToChild = reading.IsLeftToChild;
        reading.End();
        return wasLeftToChild;
    }

    /// <summary>Hosts that wait for an answer still hold the one of the round before.</summary>
    void AbandonReading()
    {
        reading.Abandon();
        reading = new();
    }

    public void StatisticsJobSubmit(int status) => UploadChain.Report(MaterialId, status, message);

    /// <summary>Remembers recorded homework, also when the program is ended in the next moment.</summary>
    /// <param name="earned">The round's result, if it depends on what was played.</param>
    public void AddJobUploadVideo(string path, GameResultInfo earned = null)
    {
        if (!baseData.isJob) return;
        jobUploadVideoPathDic[jobVideoPathTag] = path;
        if (earned != null) FilmedRound.Of(earned).Keep(path);
        RememberTake(path);
    }

    /// <summary>The round counts without its homework film, which may still be being made. A later visit hands that in alone.</summary>
    public void NoteCounted()
    {
        // A guest's result counts nowhere yet.
        if (!baseData.isJob || !UserHelper.Instance.isLogin) return;
        if (!jobUploadVideoPathDic.TryGetValue(jobVideoPathTag, out string film)) return;
        // Games that keep nothing of the round give full stars for its film.
        ((FilmedRound.Find(film) ?? new(Stars: 3)) with { HasCounted = true }).Keep(film);
    }

    /// <summary>What was played in homework of an earlier visit that is offered again.</summary>
    [NotCarried] FilmedRound offeredRound;

    /// <summary>Null when there is none, or once it was taken. Else the next result that is sent becomes that of this round.</summary>
    public FilmedRound TakeOfferedRound()
    {
        FilmedRound round = offeredRound;
        offeredRound = null;
        return round;
    }

    /// <summary>The homework that waits from an earlier visit, if any.</summary>
    public Take FindOfferedTake()
    {
        if (!baseData.isJob || !FindJobVideo()) return null;
        var film = new Take(jobUploadVideoPathDic[jobVideoPathTag]);
        offeredRound = FilmedRound.Find(film.Path);
        return film;
    }

    /// <summary>The last take of this material: homework is offered again, any other goes when the child records anew.</summary>
    public static void RememberTake(string path) => Take.Keep(jobVideoPathTag, path);

    public void DeleteJobUploadVideo() =>
        DeleteJobUploadVideo(jobVideoPathTag, jobUploadVideoPathDic.GetValueOrDefault(jobVideoPathTag));

    static void DeleteJobUploadVideo(string key, string film)
    {
        if (jobUploadVideoPathDic.GetValueOrDefault(key) == film) jobUploadVideoPathDic.Remove(key);
        if (!File.Exists(film)) return;
        CFile.DeleteFile(film, null);
        if (Preferences.GetText(key) == film) Preferences.Delete(key);
    }

    // The overlay

    public void UploadingProgress(SceneObject parent, SceneObject template)
    {
        if (template == null) return;
        uploadingObj = Copy(template, parent.Transform);
        uploadingObj.Active = false;
        Transform place = uploadingObj.Transform;
        (place.LocalPosition, place.LocalScale) = (Vector3.zero, Vector3.one);
        uploadingObj.setRotation(0);
        place.SetLast();
        uploadingText = place.Find("ProgressText").Get<Text>();
        progressSlider = place.Find("Slider").Get<Slider>();
        uploadingObj.GetOrAdd<UploadingProgress>();
    }

    public void SetUploadObjState(bool isShown)
    {
        if (uploadingObj != null) uploadingObj.Get<UploadingProgress>().ShowStoring(isShown);
    }

    public void ShowHandingIn(bool isShown)
    {
        if (uploadingObj != null) uploadingObj.Get<UploadingProgress>().ShowHandingIn(isShown);
    }

    public void ShowUploadProgress(float progress)
    {
        if (uploadingObj == null) return;
        progressSlider.Value = progress;
        uploadingText.Value = uploadingTipStr + UploadChain.Percent(progress);
        if (progress >= 1) SetUploadObjState(false);
    }

    /// <summary>How this game uploads a take: its token call, its overlay, its statistics.</summary>
    public UploadPlan PlanUpload(Dictionary<string, string> tokenFields) => new(this)
    {
        AskTicket = done => GetToken(tokenFields, UploadChain.Hand(done)),
        Progress = ShowUploadProgress,
        StatisticsId = MaterialId,
        Starting = () =>
        {
            if (uploadingObj == null) UploadingProgress(Object, LittleGameAssetsTools.Load<SceneObject>(UploadOverlay));
            SetUploadObjState(true);
            ShowUploadProgress(0);
        },
    };

    /// <summary>An overriding game calls this first.</summary>
    public virtual void OnVideoUploadCompleteCallback(bool isSuccess, string localFilePath)
    {
        if (!isSuccess) Take.LogFailure(localFilePath);
        SetUploadObjState(false);
    }
}
