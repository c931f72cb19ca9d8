/*
 * Runs the playing of a lesson, from the scene's parameters through the video to its timed events.
 * Init chooses by mode where the lesson comes from and sets readyToPlay, which is invoked when the
 * video reports that it is ready. From then on OnFrame updates the position and lets FireNext
 * compare the film's time with the next event. _curEventIndex and _eventsEnd carry the progress
 * between frames, and reading a new document sets both back.
 */
namespace CSGames;

/// <summary>Plays a lesson that is one video with events, or several of them one after the other.</summary>
public sealed partial class BITPlayer : LessonPlayer
{
    const string LeaveEvent = "OnBackButtonClick";

    protected override void SetUpVideo()
    {
        MVideoPlayer.GetObj(ref _mediaPlayer, ref videoDisplayUI, true);
        videoDisplayUISize = ScreenResolution.UIFullScreenAdapter(videoDisplayUI.Object);
    }

    protected override void RefreshVideo() => MVideoPlayer.Refresh(ref _mediaPlayer, ref videoDisplayUI);

    protected override void Adaptive()
    {
        if (IsInstitution) UseSlimBars(10, 120, 0);
    }

    protected override void OnFirstFrame()
    {
        if (lessonId != "") GA.PageBegin("课程页-" + lessonId);
        base.OnFirstFrame();
        if (ApplicationData.isCanDragLesson) Tip("测试模式，可以自由拖动未练习节点");
    }

    protected override void OnDestroyed()
    {
        // The event manager is reached through a static instance, so a handler left there would
        // still call this player after its end.
        CEventManager.Instance.UnRegister(LeaveEvent, Leave);
        base.OnDestroyed();
    }

    void Leave(object[] arguments) => OnBackButtonClick();

    protected override void Init()
    {
        CEventManager.Instance.Register(LeaveEvent, Leave);
        lessonId = CSceneManager.GetStrParams("lessonId");
        materialId = CSceneManager.GetStrParams("materialId");
        courseId = CSceneManager.GetStrParams("courseId");
        // Set before any source is opened, since the video may report that it is ready at any time
        // afterwards. StartCombined replaces it.
        readyToPlay = () =>
        {
            changeControlNodeStatus(true);
            PlayUnlessGuided();
        };
        // A scene opened without a mode goes to the developers' lesson; an unknown mode opens
        // nothing.
        switch (CSceneManager.GetParams("mode"))
        {
            case null: OpenForDevelopers(); break;
            case "preview":
                isPreview = true;
                OpenAlone(CSceneManager.GetStrParams("mainVideoPath"), CSceneManager.GetStrParams("eventJSON"),
                    CSceneManager.GetStrParams("captionPath"));
                break;
            case "local":
                LessonData.Instance.lessonName = CSceneManager.GetStrParams("lessonName");
                LessonData.Instance.lessonId = lessonId = "600";
                string document = LessonUtil.lessonPath(lessonId) + "main.json";
                // Without a main.json the document is empty text and the video is still opened.
                OpenAlone(CSceneManager.GetStrParams("videoPath"), File.Exists(document) ? File.ReadAllText(document) : "", "");
                break;
            case "play":
                playGameType = CSceneManager.GetStrParams("playGameMode");
                materialType = ApplicationData.Instance.GetLessonType();
                isPreview = CSceneManager.GetStrParams("preview") == "1";
                // Comes before the lesson is requested, so the mode is already set when the answer
                // is handled.
                if (CSceneManager.GetParams("teacherMode") == "1") BeginTeacherMode();
                if (CSceneManager.GetParams("combine") == "1") StartCombined();
                else AskForLesson();
                break;
        }
    }

    /// <summary>A document and a video beside the program, or those that an editor left in the preferences.</summary>
    void OpenForDevelopers()
    {
        string document = Preferences.GetText("bitJSON"), recorded = Preferences.GetText("recordPath"),
            file = Platform.PackagedFolder + "/bit.json";
        // Both entries serve for one start: they are read above and then removed, so the next
        // start falls back on the packaged files.
        Preferences.Delete("bitJSON");
        Preferences.Delete("recordPath");
        if (document == "" && File.Exists(file)) document = File.ReadAllText(file);
        OpenAlone(File.Exists(recorded) ? recorded : Platform.PackagedFolder + "/mp4/class.mp4", document, "");
    }

    /// <summary>Without the service.</summary>
    void OpenAlone(string videoPath, string document, string captions)
    {
        LessonData.Instance.type = 0;
        if (videoPath == "" && OperatingSystem.IsWindows()) videoPath = Platform.PackagedFolder + "/mp4/class.mp4";
        // No service materials here, so the resources stay as the document describes them.
        OnAPIDataOK(videoPath, document, captions, null);
        _dealResourceObject();
    }

    protected override void OnFrame()
    {
        // Touches are handled before the check below, so they work while the film stands still.
        if (openTouch) handleTouch();
        if (!stage.IsFilmRunning) return;
        // The duration is zero until the video's data is known, and no position can be shown
        // before that.
        if (_mediaPlayer.DurationMs > 0)
        {
            ShowPosition(getCurrentPosition());
            playTimeText.Value = TimeUtil.TimeUtil.millisSecToStr((int)getCurrentPosition());
            _curPlayTime = (int)_mediaPlayer.CurrentTimeMs;
        }
        if (!_eventsEnd && _mediaPlayer.IsPlaying && _bitEvents.Length > 0) FireNext();
    }

    /// <summary>One event a frame at most, so that each is seen to do its work before the next.</summary>
    void FireNext()
    {
        // While the practice check fails, the event waits at its index and is tried again on a
        // later frame.
        if (!_checkPractivePassStatus(true, currentItemIndex)) return;
        float time = _mediaPlayer.CurrentTimeMs;
        int index = _curEventIndex;
        BITEvent next = _bitEvents[index];
        if (time < next.absoluteTime) return;
        // With events at 2000 and 3000 ms, a frame at 2040 fires the first and moves the index to
        // 1. The frame that reaches 3000 pauses the film, sets _eventsEnd and fires the last one.
        bool isLast = index == _bitEvents.Length - 1, isHeld = CheckEventScrollItemNeedPaurse(next, index, true);
        if (isHeld || isLast) Pause(true);
        // A held event is neither fired nor counted, so it comes up again once the film is
        // playing.
        if (isHeld) return;
        if (isLast) _eventsEnd = true;
        else _curEventIndex++;
        // Gets the index saved above, because _curEventIndex may already point to the following
        // event.
        doBITEvent(next, index, (int)time);
    }

    protected override void OnVideoEvent(MediaPlayer player, MediaPlayerEvent what, ErrorCode error)
    {
        CLog.i(_tag, "视频回调......." + what);
        switch (what)
        {
            // A combined lesson has done these steps in OnCombineAPIDataOK, partly in its own way,
            // so it is left out here.
            case MediaPlayerEvent.MetaDataReady when !isCombineMode:
                ShowDuration();
                _dealEventsForSlider();
                _dealLastTimeView();
                break;
            case MediaPlayerEvent.ReadyToPlay:
                Action waiting = readyToPlay;
                // Emptied before the call, so a later ReadyToPlay does not repeat it and an action
                // set during the call is not wiped out.
                readyToPlay = null;
                waiting?.Invoke();
                break;
            case MediaPlayerEvent.FinishedPlaying:
                Pause(true);
                // The end of one item is not the end of a combined lesson, so it has its own path.
                if (isCombineMode) onItemLessonEnd(false);
                else LessonPlayEnd();
                break;
            case MediaPlayerEvent.Error:
                OnVideoError(error);
                break;
        }
        CLog.i(_tag, "OnVideoEvent: " + what);
    }

    void PlayUnlessGuided()
    {
        // Behind another window it waits for the child, as after a change of window.
        if (!guide.IsShowing && !CMonoMonitor.isBackRun) Play(true);
    }
}
