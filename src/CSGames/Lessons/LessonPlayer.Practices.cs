using CSNotation;
using static CSAppScripts.BITEventType;
using static CSAppScripts.ResourceType;

namespace CSGames;

// Practices stop the lesson and hold it until they are passed.
public abstract partial class LessonPlayer
{
    /// <summary>Just before a practice, so that it is reached again.</summary>
    const int StepBack = 10;

    protected ResourceType curBranchType = ResourceType_Null;
    protected BITEventType curBranchSubType = BITEventType_Hidden;
    protected enum BranchKind { Layer, Stave, RestartableInLayer }

    protected BranchKind _branchTimeLineType;
    /// <summary>The event of the practice on the screen. -1 for one between two items.</summary>
    protected int _currentPracticeIndex;
    /// <summary>For a tablature practice whose resource is shown by another kind of view.</summary>
    CCStaveLayer spareStave;

    protected static bool IsStave(ResourceType type) => type is ResourceType_Stave or ResourceType_VideoStaveInternal
        or ResourceType_VideoStaveExternal or ResourceType_VideoStaveExternalGuitar;

    static BranchKind LayerTypeOf(ResourceType type) =>
        type is ResourceType_DrumGamePractice or ResourceType_DrumStavePractice or ResourceType_MusicalNotationVideo
            ? BranchKind.RestartableInLayer
            : BranchKind.Layer;

    /// <summary>The video speaks on over the practice until the next event starts it.</summary>
    static bool IsIntroduced(BITEvent[] events, int index) =>
        index + 1 < events.Length && _checkBitEventIsBranchRecognize(events[index + 1]);
    protected virtual bool _checkEventHasBranchRecognize(int index) => IsIntroduced(_bitEvents, index);
    static bool _checkBitEventIsBranchRecognize(in BITEvent e) =>
        e.type == BITEventType_BranchTimeline && e.Branch.subType == BITEventType_Recognize;

    /// <summary>The event at which a practice holds the learner: for one that the video introduces, the end of the introduction.</summary>
    static int HoldOf(PracticeMark practice, BITEvent[] events) => practice.EventIndex + (IsIntroduced(events, practice.EventIndex) ? 1 : 0);

    // Entering

    protected void EnterPractice(BITEvent bitEvent, int index, BITResource resource, IBITResourceObject view)
    {
        BITEventType subType = bitEvent.Branch.subType;
        if (subType == BITEventType_Recognize)
        {
            // It may have been skipped while it was introduced.
            if (!branchTimelineLayer.Object.Active && !stavePratice.Object.Active) return;
            _currentPracticeIndex = index - 1;
            Pause(false);
            stage = new(LessonPart.Practice, false);
            BranchPlay(false);
            return;
        }
        if (subType is not (BITEventType_Show or BITEventType_Play)) return;

        _currentPracticeIndex = index;
        Texture before = Drawing.IsReady ? CTexture2D.TakePicture() : null;
        Pause(false);
        bool hasVoice = _checkEventHasBranchRecognize(index);
        CLog.i(_tag, "BITPlayer.隐藏.1..videoContent.Node");
        ShowPractice(bitEvent, resource, view);
        (stage, areDotsMoving) = (new(hasVoice ? LessonPart.Introduction : LessonPart.Practice, true), false);
        // After a practice that ran, too: the bars leave by themselves.
        changeControlNodeStatus(controlContentNode.Active);
        Object.GetOrAdd<TransitionAnimation>().DoTransition(before, null, () =>
        {
            if (before != null) EngineObject.DestroyNow(before);
            // The learner may have left the practice already, or paused it.
            if (stage is { Shown: not LessonPart.Film, IsRunning: true }) BeginPractice(resource, hasVoice);
        }, TransitionViewQuad, TransitionViewBG);
    }

    void BeginPractice(BITResource resource, bool hasVoice)
    {
        Action begin = hasVoice ? () => Play(false) : () => BranchPlay(false);
        if (_branchTimeLineType == BranchKind.Stave && curBranchSubType == BITEventType_Play && !LessonGuide.HasSeenButtons)
        {
            BranchPause(false);
            guide.showButtonGuide(begin);
        }
        // A tuner that is guided by videos starts itself.
        else if (hasVoice || resource is not { type: ResourceType_Tuner, data: TunerData { guideType: 1 } }) begin();
    }

    void ShowPractice(BITEvent bitEvent, BITResource resource, IBITResourceObject view)
    {
        if (view != null) Finish(view);
        ForgetPlaying(resource.type);
        videoContentNode.Active = false;
        // The layer says so when a score is lacking, and offers the way on.
        bool isStave = IsStave(resource.type) && PracticeMaterial.IsPlayable(resource);
        if (isStave)
        {
            string id = LessonData.Instance.getCurrentLessonId();
            stavePratice.ShowAsBranchTimeline(objectContentNode, StaveOf(view), resource, bitEvent, onBranchBackCallBack, id, false);
            if (bitEvent.Branch.subType == BITEventType_Play) Hide(videoBuutonObj);
        }
        else branchTimelineLayer.ShowSubObject(objectContentNode, view, resource, bitEvent, onBranchBackCallBack, 0, materialId);
        TakeScreen(resource.type, bitEvent.Branch.subType, isStave ? BranchKind.Stave : LayerTypeOf(resource.type));
    }

    CCStaveLayer StaveOf(IBITResourceObject view)
    {
        if (view is CCStaveLayer layer) return layer;
        if (spareStave == null) spareStave = CCStaveLayer.Create(false);
        return spareStave;
    }

    void TakeScreen(ResourceType type, BITEventType subType, BranchKind kind)
    {
        (curBranchType, curBranchSubType, _branchTimeLineType) = (type, subType, kind);
        if (kind == BranchKind.Stave) stavePratice.Transform.SetLast();
    }

    // Running

    public void BranchPlay(bool setControlAnimation)
    {
        CLog.i(_tag, "=========== BIT Branch Play");
        SetRunning(true, setControlAnimation);
        doBranchPlay();
    }

    public void BranchPause(bool setControlAnimation)
    {
        CLog.i(_tag, "=========== BIT Branch Pause");
        SetRunning(false, setControlAnimation);
        doBranchPause();
    }

    void BeginShownPractice()
    {
        if (stage is { IsInPractice: true, IsRunning: true } && branchTimelineLayer.Object.Active) BranchPlay(false);
    }

    void doBranchPlay()
    {
        Hide(helpButtonObj);
        OfferRestart(false);
        if (_branchTimeLineType == BranchKind.Stave) stavePratice.BranchPlay();
        else branchTimelineLayer.BranchPlay();
    }

    void doBranchPause()
    {
        Hide(helpButtonObj);
        if (_branchTimeLineType == BranchKind.Stave) stavePratice.BranchPause();
        else branchTimelineLayer.BranchPause();
        if (_branchTimeLineType == BranchKind.Layer) return;
        if (curBranchSubType is BITEventType_Show or BITEventType_Play)
            reStartTipText.Value = curBranchSubType == BITEventType_Show ? "重新示范" : "重新练习";
        OfferRestart(true);
    }

    protected virtual void OfferRestart(bool isOffered) => reStartButtonObj.Active = isOffered;

    /// <summary>The practice itself started or stopped.</summary>
    void onBranchPlayStatesChange(bool isPlaying)
    {
        if (stage.IsInPractice && isPlaying != stage.IsRunning) OnPlayButtonClick();
        changeControlNodeStatus(true);
    }

    public void KeepPass()
    {
        if (stage.IsInPractice && _currentPracticeIndex >= 0) Passed(NumberOf(_currentPracticeIndex), false, 0, isOver: false);
    }

    public void BeginRound()
    {
        if (!stage.IsInPractice) return;
        OfferRestart(false);
        SetRunning(true, true);
    }

    public void SetPracticeRunning(bool isRunning)
    {
        if (stage.IsInPractice) onBranchPlayStatesChange(isRunning);
    }

    public virtual void OnReStartButtonClick()
    {
        if (_branchTimeLineType == BranchKind.Stave) stavePratice.OnReplayButtonClick();
        else branchTimelineLayer.Restart();
    }

    public void OnExpandButtonClick() => stavePratice.OnExpandButtonClick();

    public void OnVideoButtonClick()
    {
        if (curBranchType == ResourceType_MusicalBasisGame) branchTimelineLayer.videoRecordButtonAction?.Invoke();
        else if (stavePratice.Object.Active)
        {
            // The score goes back to its start and waits there.
            doPause();
            stavePratice.OnVideoRecordButtonClick();
        }
    }

    // Coming back

    /// <summary>Because the lesson is moved or left.</summary>
    protected void ClosePractice()
    {
        if (!stage.IsInPractice) return;
        if (_branchTimeLineType == BranchKind.Stave) stavePratice.OnBackButtonClick(true);
        else branchTimelineLayer.OnBackButtonClick(true, 0);
    }

    protected virtual void RefreshVideo() { }

    /// <summary>The film has the screen again, and runs if it spoke over the practice.</summary>
    void LeavePractice()
    {
        stage = new(LessonPart.Film, stage.IsFilmRunning);
        Hide(gameCtrl.Back);
    }

    protected void GiveScreenBack()
    {
        curBranchSubType = BITEventType_Hidden;
        LeavePractice();
        if (isOnDestroy) return;
        RefreshVideo();
        changeControlNodeStatus(true);
        videoContentNode.Active = true;
        Hide(expandButtonObj, videoBuutonObj);
        OfferRestart(false);
    }

    protected virtual void onBranchBackCallBack(bool needPass, bool passed, bool timelineClick, int passStatus)
    {
        GiveScreenBack();
        if (isOnDestroy) return;
        if (timelineClick)
        {
            resetObjectsStatus(_curPlayTime);
            return;
        }
        if (passed) Passed(NumberOf(_currentPracticeIndex), needPass, passStatus);
        else if (needPass)
        {
            resetObjectsStatus(_curPlayTime);
            Tip("通过本练习，才能继续学习本课后面的内容。");
            return;
        }
        ShowAgain(curBranchType);
        Play(true);
    }

    /// <param name="eventIndex">In the whole lesson.</param>
    /// <param name="isOver">Else its result has only just come.</param>
    protected void Passed(int eventIndex, bool needPass, int passStatus, bool isOver = true)
    {
        CLog.i(_tag, "onBranchBackCallBack_______________________" + passStatus);
        PracticeMark mark = practices.Find(p => p.EventIndex == eventIndex);
        if (mark == null) return;
        if (passStatus == BITBranchTimelineLayer.NotOpened)
        {
            mark.IsWaived = true;
            return;
        }
        // A gate opens whatever the practice thinks of itself, else nobody could go on.
        if (!needPass && !mark.IsGate) return;
        mark.IsPassed = true;
        if (mark.IsGate) SetCurrentEventItem(eventIndex, EventNodeScroll.Passed, false);
        if (mark.Ordinal > 0) StorePass(mark, passStatus);
        _setDotColor(mark.Dot, passStatus == 0 ? greenColor : redColor);
        if (!mark.IsReported) checkAndSendLessonComplete();
        mark.IsReported = !isOver;
    }

    // How far the learner has come, on this device

    protected virtual string ProgressKey => LessonCatalog.ProgressKey(LessonData.Instance.lessonId, (int)materialType);
    string StatusKey(int ordinal) => $"{ProgressKey}-{practiceCount}-{ordinal}";

    void StorePass(PracticeMark mark, int passStatus)
    {
        // All up to the stored one count as passed on the next visit, so it stays before one that could not be opened.
        int reached = practices.Where(p => p is { IsWaived: true, IsPassed: false, Ordinal: > 0 })
            .Select(p => p.Ordinal - 1).Append(mark.Ordinal).Min();
        // An earlier one that is played again takes nothing back.
        Preferences.Set(ProgressKey, $"{practiceCount}-{Math.Max(reached, ReadProgress())}");
        string key = StatusKey(mark.Ordinal);
        // A clean pass stays one.
        if (Preferences.GetInt(key, -1) != 0) Preferences.Set(key, passStatus);
        Preferences.Save();
        // Whatever ends the program from here on, the child does not begin anew.
        KeepPlace();
    }

    /// <summary>How many practices were passed before; a lesson that has changed begins anew.</summary>
    protected int ReadProgress()
    {
        if (LessonData.Instance.completed) return practiceCount;
        return Preferences.GetText(ProgressKey).Split('-') is [string count, string passed]
            && count == PracticeResults.Text(practiceCount)
            && int.TryParse(passed, out int number)
            ? number
            : 0;
    }

    // The gates

    /// <summary>False when a practice before this moment is still to be passed: the lesson then stands just before it.</summary>
    /// <param name="goPlay">
    /// Playing on may only leave out practices that were skipped: the next one is reached in time. Without it the lesson is moved, and
    /// the clock alone counts.
    /// </param>
    /// <param name="itemIndex">The item in which the clock's time lies.</param>
    protected virtual bool _checkPractivePassStatus(bool goPlay, int itemIndex)
    {
        if (ApplicationData.isCanDragLesson || bIsTeacher || isPreview || LessonData.Instance.completed) return true;
        BITEvent[] events = getAllEventArr();
        int now = subTime2AllTime(_curPlayTime, itemIndex), next = NumberOf(_curEventIndex + (_eventsEnd ? 1 : 0));
        foreach (PracticeMark practice in practices)
        {
            if (!practice.IsGate || practice.IsPassed || practice.IsWaived) continue;
            int index = HoldOf(practice, events), time = events[index].absoluteTime;
            bool hasVoice = index > practice.EventIndex;
            bool isSkipped = goPlay ? index < next : hasVoice ? now >= time : now > time;
            if (!isSkipped) continue;

            seekTo(Math.Max(0, time - StepBack), false, false);
            void Explain() => Tip("请先通过本练习，才能继续学习后面的内容！");
            if (readyToPlay != null) readyToPlay += Explain;
            else Explain();
            return false;
        }
        return true;
    }
}
