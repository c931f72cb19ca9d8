/*
 * Runs the clock, fires the blocks and decides what the play button does next. Fire sets the
 * current index and hands the event to doBITEvent, which plays a video, shows a picture or sound,
 * or enters a practice. Video files open asynchronously: OpenVideo notes the wanted place, and
 * OnVideoEvent seeks and plays when the file is ready. When a practice closes,
 * onBranchBackCallBack moves the index on. The flags on top of the class and _curEventIndex tie
 * these paths together and must be changed together.
 */
using static CSAppScripts.BITEventType;
using static CSAppScripts.ResourceType;

namespace CSGames;

// The clock is the start of the current block plus, in a video, the video's own time.
public sealed partial class BITMediaBlockPlayer
{
    /// <summary>The current block's video has played to its end.</summary>
    bool isFinishPlaying;
    /// <summary>The current block has not had its turn: the play button starts it instead of the next one.</summary>
    bool _isPlayCurIndex;
    /// <summary>The video goes to the clock's time as soon as it is ready.</summary>
    bool _isNeedSeek;
    /// <summary>
    /// Speaks of the open file, not of the current block: OpenFile clears it for a new path, and
    /// the ready event sets it, even while another kind of block is on the screen.
    /// </summary>
    bool isVideoReady;
    /// <summary>Two blocks may show the same file.</summary>
    BITResource playingBlock;

    bool IsInVideo => HasBlocks && GetCurRes().type == ResourceType_Video;

    /// <summary>
    /// Never less than 1, even for a lesson with a single picture, whose timeline is 0 long.
    /// </summary>
    protected override float getDuration() => Math.Max(1, _totalDuration);

    protected override float getCurrentPosition()
    {
        if (!HasBlocks) return 0;
        // The player may hold a file opened for a later block. Its time counts only when it was
        // opened for the current one; otherwise the position is the block's start.
        bool isOpen = IsInVideo && isVideoReady && playingBlock == GetCurRes();
        return GetCurRes().timeNode + (isOpen ? (int)_mediaPlayer.CurrentTimeMs : 0);
    }

    /// <summary>
    /// Rounded and not cut: a product of 105999.99 cut to 105999 would fall before a block that
    /// starts at 106000 and select the one before it.
    /// </summary>
    int SliderTime => (int)MathF.Round(_videoSeekSlider.Value * getDuration());

    /// <summary>
    /// Between the videos the slider has room for the other blocks, but no time passes there: the total counts videos alone, too.
    /// </summary>
    protected override int ClockAt(int time)
    {
        int filmed = 0;
        for (int i = 0; i < _bitEvents.Length; i++)
        {
            BITMediaBlockResource block = BlockAt(i);
            // Adds the part of every video that lies before the time. With videos of 100000 at 0
            // and 50000 at 106600 and a picture between them, 110600 gives 100000 + 0 + 4000 =
            // 104000. In the gap the sum stays at 100000.
            filmed += Math.Clamp(time - block.timeNode, 0, block.duration);
        }
        return filmed;
    }

    void ShowClock()
    {
        // The slider gets the time on the whole timeline, the text only the filmed part of it.
        ShowPosition(_curPlayTime);
        playTimeText.Value = TimeUtil.TimeUtil.millisSecToStr(ClockAt(_curPlayTime));
    }

    void MarkCurrent() => SetCurrentEventItem(_curEventIndex, EventNodeScroll.Current, false);

    protected override void OnFrame()
    {
        if (openTouch && HasBlocks) handleTouch();
        if (!stage.IsFilmRunning || !isVideoReady || !_mediaPlayer.IsPlaying) return;
        BITMediaBlockResource block = GetCurRes();
        _curPlayTime = (int)getCurrentPosition();
        // A file may run longer than the duration the service gave; the slider then waits at the
        // block's end instead of running into the next one.
        if (_curPlayTime <= block.timeNode + block.duration) ShowPosition(_curPlayTime);
        playTimeText.Value = TimeUtil.TimeUtil.millisSecToStr(ClockAt(_curPlayTime));
        if (_eventsEnd) return;
        if (CheckEventScrollItemNeedPaurse(_bitEvents[_curEventIndex], _curEventIndex, true)) Pause(true);
        else if (IsLastBlock)
        {
            // Set before firing, so that the last block is fired only once and later frames return
            // above.
            _eventsEnd = true;
            Fire(_curEventIndex);
        }
    }

    /// <summary>
    /// A Show event is asked about from anywhere, other events only from OnFrame. The answer is
    /// autoNextStep, which prepareEventTimeNode never sets for a video.
    /// </summary>
    protected override bool CheckEventScrollItemNeedPaurse(in BITEvent bitEvent, int index, bool fromUpdate) =>
        eventNodeScroll != null && index >= 0 && (bitEvent.type == BITEventType_Show || fromUpdate) && BlockAt(index).autoNextStep;

    protected override bool _checkPractivePassStatus(bool goPlay, int itemIndex) => true;

    // Blocks come and go

    void Fire(int index)
    {
        // Must be set first, because GetCurRes in the next line reads the start time through it.
        _curEventIndex = index;
        doBITEvent(_bitEvents[index], index, GetCurRes().timeNode);
    }

    protected override void doBITEvent(BITEvent bitEvent, int index, int curTime)
    {
        HideVoice();
        (_curPlayTime, _isPlayCurIndex) = (curTime, false);
        ShowClock();
        MarkCurrent();
        Find(bitEvent, out BITResource block, out IBITResourceObject view);
        curBranchType = block.type;
        if (block.type == ResourceType_Video)
        {
            // A video that is already running for this block is left where it is; otherwise its
            // file is opened or moved to the block's start.
            if (!stage.IsFilmRunning || playingBlock != block) OpenVideo();
            Play(true);
            return;
        }
        changeControlNodeStatus(true);
        if (bitEvent.type == BITEventType_Show) ShowBlock(bitEvent, index, view);
        else EnterPractice(bitEvent, index, block, view);
        LogEvent(bitEvent, index, block);
    }

    void ShowBlock(BITEvent bitEvent, int index, IBITResourceObject view)
    {
        Pause(true);
        ShowView(bitEvent, view, BITShowMode.BITShowMode_Reserve1);
        // A picture stays silent even if it has a voice, which waits for the sound button; a block
        // without a picture plays its sound at once.
        if (view is BITImage picture) FadeIn(view, picture._image);
        else PlayVoice();
        MarkSeen(practices[index]);
    }

    /// <summary>There is nothing to pass in a picture or sound: without this no lesson with one could be completed.</summary>
    void MarkSeen(PracticeMark mark)
    {
        // A block shown again changes nothing and does not trigger the check for completion a
        // second time.
        if (mark.IsPassed) return;
        mark.IsPassed = true;
        _setDotColor(mark.Dot, greenColor);
        checkAndSendLessonComplete();
    }

    void ShowView(BITEvent bitEvent, IBITResourceObject view, BITShowMode mode)
    {
        BITResource block = ResourceOf(bitEvent);
        Finish(view);
        view.ShowEvent(objectContentNode, block, mode, bitEvent);
        if (view is not BITImage picture) return;
        (picture.Rect.AnchorMin, picture.Rect.AnchorMax) = (Vector2.zero, Vector2.one);
        picture.Rect.OffsetMin = picture.Rect.OffsetMax = Vector2.zero;
        audioBtnObj.Active = block.type == Resourcetype_ImageAndAudio;
        // The picture has just been shown in the same place, so the button is moved behind it in
        // the order to lie on top.
        audioBtnObj.Transform.SetLast();
    }

    void HideVoice()
    {
        AudioManager.Instance.StopMp3();
        audioBtnObj.Active = false;
    }

    /// <summary>
    /// A time of 0 removes the view at once, as jumps need; onRemove passes half a second to let it
    /// fade.
    /// </summary>
    void DoHidden(int index, float animationTime)
    {
        HideVoice();
        if (!Find(_bitEvents[index], out BITResource block, out IBITResourceObject view)) return;
        Finish(view);
        if (view.isShowing()) Leave(block.type, view, animationTime, animationTime);
        if (animationTime <= 0) Finish(view);
    }

    void onRemove(IBITResourceObject resObject)
    {
        changeControlNodeStatus(true);
        DoHidden(_curEventIndex, 0.5f);
    }

    void UpdateCurEventIndex(float time)
    {
        // Takes the last event that has started. With events at 0, 106000 and 106600, a time of
        // 106300 gives index 1. A time before the first event leaves the index as it was.
        for (int i = 0; i < _bitEvents.Length && time >= _bitEvents[i].absoluteTime; i++) _curEventIndex = i;
    }

    /// <summary>Only the current block can be on the screen, and a practice is not opened again by moving the lesson.</summary>
    protected override void resetObjectsStatus(int playTime)
    {
        if (!HasBlocks) return;
        // Reached as soon as the last block begins, not when it ends; OnFrame then stops looking
        // for further events.
        _eventsEnd = playTime >= _bitEvents[^1].absoluteTime;
        if (!_eventsEnd) CLog.i(tag_, "!!!!! CurEventIndex maybe is " + _curEventIndex);
        HideVoice();
        ShowRemains([], playTime);
        HidePractices();
        BITEvent current = _bitEvents[_curEventIndex];
        // Only a picture or sound that has already begun is put back; videos and practices wait
        // for their own start.
        if (current.type != BITEventType_Show || playTime < current.absoluteTime || !Find(current, out _, out IBITResourceObject view))
            return;
        ShowView(current, view, view is BITImage ? BITShowMode.BITShowMode_Reserve0 : BITShowMode.BITShowMode_Master);
    }

    // Playing

    public override void OnPlayButtonClick()
    {
        // The cases are tried in this order: a practice or running lesson goes to the base class,
        // a block that has not had its turn is fired, an unfinished video plays on, the last block
        // ends the lesson, and otherwise the next block follows.
        if (!HasBlocks) return;
        if (stage.IsInPractice || stage.IsRunning) base.OnPlayButtonClick();
        else if (_isPlayCurIndex) Fire(_curEventIndex);
        else if (IsInVideo && !isFinishPlaying) Play(true);
        else if (IsLastBlock) End();
        else
        {
            // The time is that of the block being left, but the index has already moved on when
            // the call begins. The new block therefore counts as not yet begun and is left for
            // Fire to show.
            resetObjectsStatus(_bitEvents[_curEventIndex++].absoluteTime);
            Fire(_curEventIndex);
        }
    }

    /// <summary>A video that is still being opened begins by itself, and a picture stands there already.</summary>
    protected override void PlayWhenReady()
    {
        if (_isPlayCurIndex || IsInVideo && isVideoReady && !isFinishPlaying) OnPlayButtonClick();
    }

    void End()
    {
        CLog.i(tag_, "LessonPlayEnd~~~~~~");
        LessonPlayEnd();
    }

    public override void Play(bool setControlAnimation)
    {
        Hide(helpButtonObj, _speedSlider.Object);
        OfferRestart(false);
        // The slider is the source of the time here, so whoever moves the lesson must bring the
        // slider along before calling Play.
        _curPlayTime = SliderTime;
        PlayNeedToPlayObjects(_curPlayTime);
        if (IsInVideo)
        {
            audioBtnObj.Active = false;
            HidePractices();
            SetRunning(true, setControlAnimation);
            if (playingBlock != GetCurRes()) OpenVideo();
            // If the file is not ready, nothing plays yet; OnVideoEvent calls Play again once it
            // is.
            if (isVideoReady) _mediaPlayer.Play();
            // Undoes the OfferRestart(false) above, which has to hold for the blocks that are no
            // video.
            OfferVideoAgain();
        }
        CLog.i(tag_, "=========== BIT Play at CurrentTimeMs=" + _curPlayTime);
    }

    public override void Pause(bool setControlAnimation)
    {
        // The video's own time is not the lesson's.
        int time = _curPlayTime;
        base.Pause(setControlAnimation);
        _curPlayTime = time;
    }

    /// <summary>Puts the current block's video at the clock's time. One that must be opened first starts when it is ready.</summary>
    void OpenVideo()
    {
        (playingBlock, isFinishPlaying) = (GetCurRes(), false);
        string path = GetCurLocalVideoPath();
        if (path == "") CLog.E(tag_, "！！！ 视频路径不存在 ：" + path);
        else CLog.i(tag_, $"Video {GetVideoIndex(playingBlock.id)}: {path}");
        OpenFile(path);
        // The seek happens now if the file is open, else it is left to the ready event.
        _isNeedSeek = !isVideoReady;
        if (isVideoReady) _mediaPlayer.SeekMs(_curPlayTime - GetCurRes().timeNode);
    }

    void OpenFile(string path)
    {
        // The same file stays open and ready, so going to another block with that file needs only
        // a seek. An empty path is never taken as already open.
        if (path == _mediaPlayer.Path && path != "") return;
        isVideoReady = false;
        // A file opened in advance belongs to no block yet, so a later video must go through
        // OpenVideo before it plays.
        if (!IsInVideo) playingBlock = null;
        OpenVideoFile(path);
    }

    protected override void OnVideoEvent(MediaPlayer player, MediaPlayerEvent what, ErrorCode error)
    {
        // Noted before the check below, because a file opened in advance becomes ready while the
        // current block is a picture or practice.
        isVideoReady |= what == MediaPlayerEvent.ReadyToPlay;
        if (!IsInVideo) return;
        switch (what)
        {
            case MediaPlayerEvent.ReadyToPlay:
                if (_isNeedSeek) _mediaPlayer.SeekMs(Math.Max(0, _curPlayTime - GetCurRes().timeNode));
                _isNeedSeek = isFinishPlaying = false;
                Play(true);
                // Play has already set everything up; if a guide is open or the program is in the
                // background, it is paused again at once.
                if (guide.IsShowing || CMonoMonitor.isBackRun) Pause(true);
                break;
            case MediaPlayerEvent.FinishedPlaying:
                StandAtVideoEnd();
                break;
            case MediaPlayerEvent.Error:
                OnVideoError(error);
                // The play button leads past it.
                StandAtVideoEnd();
                break;
        }
        CLog.i(tag_, "OnVideoEvent: " + what);
    }

    void StandAtVideoEnd()
    {
        // Makes the play button go on to the next block instead of playing this video.
        isFinishPlaying = true;
        Pause(true);
        OfferVideoAgain();
        changeControlNodeStatus(true);
    }

    // Practices

    protected override void onBranchBackCallBack(bool needPass, bool passed, bool timelineClick, int passStatus)
    {
        GiveScreenBack();
        // The screen is given back in any case, but a destroyed player must not touch its blocks
        // any more.
        if (isOnDestroy) return;
        // Closed by a tap on the timeline: the index stays, and the play button will open the same
        // practice again.
        if (timelineClick)
        {
            resetObjectsStatus(_curPlayTime);
            _isPlayCurIndex = true;
            return;
        }
        if (passed) Passed(_currentPracticeIndex, needPass, passStatus);
        Pause(true);
        // A practice in the last block ends the lesson, whether it was passed or not.
        if (IsLastBlock)
        {
            End();
            return;
        }
        _curEventIndex++;
        _isPlayCurIndex = true;
        // Three ways on: after failing a practice that must be passed, the next block waits for
        // the play button; otherwise a video, picture or sound starts at once, while another
        // practice is only marked on the slider and waits too.
        if (needPass && !passed) resetObjectsStatus(_curPlayTime);
        else if (!IsPractice(GetCurRes().type)) Fire(_curEventIndex);
        else SetCurrentEventItem(_curEventIndex, needPass ? EventNodeScroll.Current : EventNodeScroll.Upcoming, false);
    }
}
