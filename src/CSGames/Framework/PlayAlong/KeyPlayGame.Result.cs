namespace CSGames;

// The film of the performance, and what the host is told at the end.
public abstract partial class KeyPlayGame
{
    const int PointsPerRightBeat = 20;

    PerformanceRecorder recorder;

    protected virtual int getStarNumber => PlayAlongScore.ResultStars(score.correctNum);

    void MakeRecorder() => recorder = PerformanceRecorder.On(this, new RecordingOptions(StartRound)
    {
        Asking = new() { ShowsCameraFirst = true },
        Filming = new()
        {
            Of = FilmOf.ScreenOrCamera,
            PicturePlace = recordPlace,
            WaitingToast = "请稍等...",
            LookEvery = 3,
            Looks = 5,
        },
        Ending = new()
        {
            PreparePreview = preview => preview.playPreviewVideoInfo = preview.playPreviewVideoInfo with
            {
                isShowCompleteBtn = false,
                isShowContinueBtn = !baseData.isJob,
                isShowShareBtn = !baseData.isJob,
                continueAction = recorder.KeepAndDeliver,
                completeAction = recorder.KeepAndDeliver,
            },
            Replay = Replay,
            Unsent = UnsentTake.Goes,
            FollowsSharing = false,
        },
    });

    /// <summary>The sound of a filmed run begins with its film, before the count-in.</summary>
    void StartRound()
    {
        if (recorder.isHaveRecord && RecordsSound && !isAllGameOver) voice.Start();
        StartOrResume();
    }

    void PrepareEnding()
    {
        playGameCallBack = StartOrResume;
        ResultData data = ResultData.Instance;
        (data.pitchRightPercent, data.rhythmRightPercent, data.totalScore) = (0, 0, 0);
        (data.shareButtonCallBack, data.playBackMusicButtonCallBack) = (Share, PlayBackRecording);
        (data.playAgainButtonCallback, data.playNextButtonCallback) = (Replay, PlayNext);

        recorder.Reset(jsonNode.Flag("is_have_record"), () => ShowPianoResultPanel(stars: 3));
        if (!recorder.IsResultOpen)
        {
            ShowHostControls();
            return;
        }
        Halt();
        phase = Phase.Over;
    }

    protected override void _BranchPlay()
    {
        if (isAllGameOver) return;
        if (recorder.isHaveRecord && !isPause) log(isReplayKitAll ? "开始录屏：BranchPlay" : "开始录像：BranchPlay");
        recorder.RequestPlay();
    }

    protected override void OnScored(PlayAlongScore score)
    {
        base.OnScored(score);
        WriteResultData(score);
    }

    protected override void OnDemonstrated(PlayAlongScore score) => WriteResultData(score);

    static void WriteResultData(PlayAlongScore score)
    {
        ResultData data = ResultData.Instance;
        (data.pitchRightPercent, data.rhythmRightPercent) = (score.Heard, score.InTime);
        data.totalScore = score.Total + PointsPerRightBeat * score.Right;
    }

    protected override void OnMaterialEnd()
    {
        flash.Clear();
        if (IsEnterStageShow())
        {
            pasueCaptureCallBack?.Invoke();
            ShowPianoResultPanelNew(getStarNumber);
            isPlayGame = false;
            return;
        }
        SetGameEndPanel();
    }

    void SetGameEndPanel()
    {
        log("显示评分界面***************");
        log($"isHaveRecord{recorder.isHaveRecord},isreplayKit{isReplayKitAll},isRecordCmera{!isReplayKitAll}");
        RestGame();
        // The notes would lie over the film's preview.
        if (recorder.isHaveRecord) staveLayer.Active = false;
        recorder.Finish(() => ShowPianoResultPanel(getStarNumber));
    }

    protected override void HideEndView()
    {
        staveLayer.Active = true;
        if (musicScoreParentObj.Active) SetStaveLayer(staveLayer, 1);
        musicScoreParentObj.Active = false;
        ShowHead(true);
        if (isGameOver)
        {
            ShowHandButtons(true);
            bgBtnObj.Active = keyborad.Active;
        }
        Layer.reuseScale = 1;
        base.HideEndView();
    }

    void ShowPianoResultPanel(int stars)
    {
        staveLayer.Active = true;
        SetIsHidePauseButton(!IsBareStage);
        _onResultCallback(0, 0, 0, 0, 0, ResultMode.PostOnly, "", "", showIntegralTime, integral);
        ShowPianoResultPanelNew(stars);
    }

    void ShowPianoResultPanelNew(int stars)
    {
        ResultData data = ResultData.Instance;
        var result = new GameResultInfo
        {
            mode = baseData.isEnterStageShow ? ResultMode.Leave : ResultMode.Usual,
            isShowPlayBgMusic = voice.Mp3Path != "",
            isShowShare = recorder.isHaveRecord,
            resultPanelParent = Object,
            ResulType = 1,
            score = (int)data.totalScore,
            rhythmRightPercent = data.rhythmRightPercent,
            pitchRightPercent = data.pitchRightPercent,
            OnShowResultComplete = ShowSmallScore,
            BtnOnClickCallBack = ResultData.OnResultButton,
            getStar = stars,
            integral = stars,
        };
        if (baseData.isEnterStageShow) result.isCanNext = false;
        GameEnd(result);
    }

    /// <summary>Over the keys, and below the panel with the stars.</summary>
    void ShowSmallScore()
    {
        if (this == null) return;
        ShowHead(false);
        ShowHandButtons(false);
        bgBtnObj.Active = false;
        const float scale = 0.6f;
        musicScoreParentObj.Active = true;
        SetStaveLayer(musicScoreParentObj, scale);
        // A smaller staff still fills its place.
        Vector2 beyond = musicScoreParentObj.Rect.Size * ((1 / scale - 1) / 2);
        mnPractice.Rect.OffsetMin -= beyond;
        mnPractice.Rect.OffsetMax += beyond;
        Layer.reuseScale = 2;
        Layer.ReloadStave();
        musicScoreParentObj.Transform.SetLast();
    }

    void Share()
    {
        AudioManager.Instance.StopMp3();
        recorder.OnShareBtnClick();
    }

    void PlayNext()
    {
        Restore();
        _onResultCallback(0, 0, 0, 0, 0, ResultMode.Leave, "", "", -1, 3);
        AudioManager.Instance.StopMp3();
    }

    public override void Replay()
    {
        recorder.RecordAnew();
        score = default;
        // Who has agreed to be filmed is not asked in the middle of the round.
        isPlayGame = true;
        ShowHostControls();
        base.Replay();
        if (RecordsSound) voice.Start();
    }
}
