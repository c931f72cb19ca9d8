namespace CSGames;

/// <summary>The preview of <see cref="Part_VideoRecording"/>: watch, save, record again, finish, or upload.</summary>
public sealed class CSPlayPreviewVideo : Component
{
    const string _tag = "CSPlayPreviewVideo", Template = "Common/Prefabs/Prefabs/CSPlayPreviewVideo";

    CSVideoPlayer _csVideoPlayer;
    UpLoadVideo _upLoadVideo;
    SceneObject m_backBtn;
    RecordVideoData data;
    Part_VideoRecording part;
    Take take;

    public static CSPlayPreviewVideo GetObj(SceneObject parent)
    {
        var preview = LittleGameAssetsTools.LoadGo(Template, parent).GetOrAdd<CSPlayPreviewVideo>();
        preview.Init();
        return preview;
    }

    public void Init()
    {
        Transform blackbg = Transform.Find("VideoPreview/blackbg");
        _csVideoPlayer = CSVideoPlayer.GetInstance(blackbg);
        CSVideoPlayer.CParameter look = _csVideoPlayer.parameter;
        (look.videoAdapt, look.videoShowSize) = (EVideoAdapt.e6_windowAdapt, blackbg.Object.Rect.Size);
        (look.palyEnd, look.isShowPregrossTime) = (CSVideoPlayer.PalyEnd.e03_loopPlay, false);
        _upLoadVideo = new UpLoadVideo(Transform.Find("UploadProgress"), this);
        m_backBtn = Bind("m_backBtn", () =>
        {
            Close(false);
            CSceneManager.BackScene();
        });
        Bind("btnArr/m_replayBtn", () =>
        {
            Close(true);
            data.gameObj = LittleGameBase.Replay(data.gameObj);
        });
        Bind("btnArr/m_saveBtn", Save);
        Bind("btnArr/m_completeBtn", () =>
        {
            if (!data.isLastVideo) take.Keep();
            GoOn();
        });
        Bind("btnArr/m_submitBtn", () =>
        {
            _csVideoPlayer.Pause();
            _upLoadVideo.UploadRecord(data);
        });
    }

    SceneObject Bind(string path, Action action)
    {
        var button = Transform.Find(path).Get<Button>();
        button.Clicked.Add(() =>
        {
            if (!take.IsBusy && !_upLoadVideo.IsLeaving) action();
        });
        return button.Object;
    }

    public void Play(RecordVideoData data, Part_VideoRecording part)
    {
        (this.data, this.part) = (data, part);
        if (take?.Path != data.recordVideoPath) take = new Take(data.recordVideoPath);
        CLog.i(_tag, "打开预览视频.Play....." + take.Path);
        Object.Active = true;
        m_backBtn.Active = data.isShowBackBtn;
        _csVideoPlayer.SetIsShowBlackEdge(false);
        _csVideoPlayer.SetIsShowBackBtn(false);
        _csVideoPlayer.Play(take.Path, "", null);
    }

    /// <param name="isAgain">The child records anew.</param>
    public void Close(bool isAgain)
    {
        _csVideoPlayer.Stop();
        Object.Active = false;
        part.Restart(isAgain);
    }

    /// <summary>To the result, or to the round when the recording is one of an earlier day.</summary>
    void GoOn()
    {
        Close(false);
        if (data.gameObj == null) return;
        if (data.isLastVideo) data.gameObj.BranchPlay();
        else data.gameObj.GameEnd(data.resultInfo);
    }

    void Save()
    {
        if (!take.Exists)
        {
            SystemTipsUI.TipsView(UploadChain.SaveFailed, "视频不存在");
            return;
        }
        take.Save($"Pelloran游戏录屏__{UploadChain.Text(CTimer.GetCurrTime())}.mp4", isSaved =>
            SystemTipsUI.TipsView(isSaved ? "保存成功" : UploadChain.SaveFailed, isSaved ? "视频已保存到相册" : "视频没有存进相册"));
    }

    public sealed class UpLoadVideo(Transform m_root, CSPlayPreviewVideo parentObj)
    {
        const float GoOnDelay = 0.5f;

        readonly Slider m_progressSlider = m_root.Find("m_Slider").Get<Slider>();
        readonly Text m_ProgressText = m_root.Find("m_ProgressText").Get<Text>();

        public bool upLoadOk => parentObj.take.IsUploaded;
        /// <summary>The panel is about to close by itself.</summary>
        public bool IsLeaving { get; private set; }

        public void UploadRecord(RecordVideoData data)
        {
            LGameData game = data.gameObj.baseData;
            (string material, string lesson) = (UploadChain.Text(game.material_id), UploadChain.Text(game.lesson_id));
            var plan = new UploadPlan(parentObj)
            {
                TokenFields = UploadChain.TokenFields(material, lesson, game.isJob, data.videoDuration, game.game_Type, isCreate: "0"),
                Starting = () => _ShowProgress(0),
                Progress = _ShowProgress,
                StatisticsId = material,
            };
            parentObj.take.Upload(plan, outcome =>
            {
                PanelManager.HideToast();
                m_root.Object.Active = false;
                if (outcome == UploadOutcome.Uploaded && game.isJob)
                    parentObj.take.Submit(material, lesson, isTaken => _onEndCallback(isTaken, data));
                else if (outcome is UploadOutcome.Uploaded or UploadOutcome.Failed) _onEndCallback(upLoadOk, data);
            });
        }

        void _ShowProgress(float fraction)
        {
            m_progressSlider.Value = fraction;
            m_ProgressText.Value = UploadChain.Uploading + UploadChain.Percent(fraction);
            m_root.Object.Active = fraction < 1;
        }

        void _onEndCallback(bool isSuccess, RecordVideoData data)
        {
            if (parentObj == null) return;
            if (isSuccess) parentObj._csVideoPlayer.Stop();
            parentObj.part.UploadVideoEnd(isSuccess, data.isLastVideo);
            if (!isSuccess && (data.isLastVideo || data.gameObj.baseData.isJob)) return;
            IsLeaving = true;
            parentObj.After(GoOnDelay, parentObj.GoOn);
        }
    }
}
