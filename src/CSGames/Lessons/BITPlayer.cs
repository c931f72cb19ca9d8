namespace CSGames;

/// <summary>Plays a lesson that is one video with events.</summary>
public sealed partial class BITPlayer : LessonPlayer
{
    static BITPlayer() => CheckSignInStatus.PauseSteps[nameof(BITPlayer)] = root => root.GetInChildren<BITPlayer>(true).Pause(true);

    bool isStarted;

    protected override void Init()
    {
        switch (CSceneManager.GetParams("mode"))
        {
            case null: OpenForDevelopers(); break;
            case "preview":
                isPreview = true;
                OpenAlone(CSceneManager.GetStrParams("mainVideoPath"), CSceneManager.GetStrParams("eventJSON"), CSceneManager.GetStrParams("captionPath"));
                break;
            case "local":
                LessonData.Instance.lessonName = CSceneManager.GetStrParams("lessonName");
                LessonData.Instance.lessonId = lessonId = "600";
                string document = LessonUtil.lessonPath(lessonId) + "main.json";
                OpenAlone(CSceneManager.GetStrParams("videoPath"), File.Exists(document) ? File.ReadAllText(document) : "", "");
                break;
            case "play":
                lessonId = CSceneManager.GetStrParams("lessonId");
                courseId = CSceneManager.GetStrParams("courseId");
                playGameType = CSceneManager.GetStrParams("playGameMode");
                materialType = ApplicationData.Instance.GetLessonType();
                isPreview = CSceneManager.GetStrParams("preview") == "1";
                AskForLesson();
                break;
        }
    }

    /// <summary>A document and a video beside the program, or those that an editor left in the preferences.</summary>
    void OpenForDevelopers()
    {
        string document = Preferences.GetText("bitJSON"), recorded = Preferences.GetText("recordPath"), file = Platform.PackagedFolder + "/bit.json";
        Preferences.Delete("bitJSON");
        Preferences.Delete("recordPath");
        if (document == "" && File.Exists(file)) document = File.ReadAllText(file);
        OpenAlone(File.Exists(recorded) ? recorded : Platform.PackagedFolder + "/mp4/class.mp4", document, "");
    }

    /// <summary>Without the service.</summary>
    void OpenAlone(string videoPath, string document, string captions)
    {
        LessonData.Instance.type = 0;
        OnAPIDataOK(videoPath, document, captions, null);
        _dealResourceObject();
    }

    protected override void OnFrame()
    {
        if (openTouch) handleTouch();
        if (!_masterTimeLinePlaying) return;
        if (_mediaPlayer.DurationMs > 0)
        {
            ShowPosition(getCurrentPosition());
            playTimeText.Value = TimeUtil.TimeUtil.millisSecToStr((int)getCurrentPosition());
            _curPlayTime = (int)_mediaPlayer.CurrentTimeMs;
        }
        if (_masterTimeLinePlaying && !_eventsEnd && _mediaPlayer.IsPlaying && _bitEvents.Length > 0) FireNext();
    }

    /// <summary>One event a frame at most, so that each is seen to do its work before the next.</summary>
    void FireNext()
    {
        _checkPractivePassStatus(true, 0);
        float time = _mediaPlayer.CurrentTimeMs;
        int index = _curEventIndex;
        BITEvent next = _bitEvents[index];
        if (time < next.absoluteTime) return;
        if (index == _bitEvents.Length - 1)
        {
            Pause(true);
            _eventsEnd = true;
        }
        else _curEventIndex++;
        doBITEvent(next, index, (int)time);
    }

    protected override void OnVideoEvent(MediaPlayer player, MediaPlayerEvent what, ErrorCode error)
    {
        CLog.i(_tag, "视频回调......." + what);
        switch (what)
        {
            case MediaPlayerEvent.MetaDataReady:
                allTimeText.Value = "/" + TimeUtil.TimeUtil.millisSecToStr((int)getDuration());
                _dealEventsForSlider();
                _dealLastTimeView();
                break;
            case MediaPlayerEvent.ReadyToPlay when !isStarted:
                isStarted = true;
                changeControlNodeStatus(true);
                Play(true);
                break;
            case MediaPlayerEvent.FinishedPlaying:
                Pause(true);
                LessonPlayEnd();
                break;
            case MediaPlayerEvent.Error:
                OnVideoError(error);
                break;
        }
    }

    void OnVideoError(ErrorCode error)
    {
        // The display says so, and the film is not to blame.
        if (_mediaPlayer.Video.IsDecoderMissing) return;

        string path = _mediaPlayer.Path, detail = "";
        if (!path.StartsWith("http", StringComparison.Ordinal))
        {
            bool exists = File.Exists(path);
            detail = exists ? $"   文件大小:{UtilTools.getFileSize(path)}  文件MD5={UtilTools.md5file(path)}" : "  文件不存在！";
            // A copy that the lesson fetched is fetched again next time. Other people's files stay.
            if (exists && SafePath.IsInside(Platform.DataFolder + "/lessons", path)) File.Delete(path);
        }
        CLog.LogUpload(CLogType.Error, $"视频播放失败 errorCode={error}{detail}", path);
        PanelManager.ShowToast(1, "视频播放失败 errorCode=" + error);
    }
}
