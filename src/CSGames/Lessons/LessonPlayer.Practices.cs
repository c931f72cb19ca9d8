using static CSAppScripts.BITEventType;
using static CSAppScripts.ResourceType;

namespace CSGames;

// Practices stop the lesson and hold it until they are passed.
public abstract partial class LessonPlayer
{
    /// <summary>Just before a practice, so that it is reached again.</summary>
    const int StepBack = 10;

    /// <summary>A practice owns the screen.</summary>
    protected bool _inBranchTimeLine;
    /// <summary>A practice was reached; it may still wait for the video to introduce it.</summary>
    protected bool _inShowBranchTimeLine;
    protected bool _branchTimeLinePlaying;
    protected ResourceType curBranchType = ResourceType_Null;
    protected BITEventType curBranchSubType = BITEventType_Hidden;
    /// <summary>The event of the practice on the screen.</summary>
    int _currentPracticeIndex;

    bool _checkEventHasBranchRecognize(int index) => index + 1 < _bitEvents.Length && _checkBitEventIsBranchRecognize(_bitEvents[index + 1]);
    static bool _checkBitEventIsBranchRecognize(in BITEvent e) => e.type == BITEventType_BranchTimeline && e.Branch.subType == BITEventType_Recognize;

    // Entering

    void EnterPractice(BITEvent bitEvent, int index, BITResource resource, IBITResourceObject view)
    {
        _inShowBranchTimeLine = true;
        BITEventType subType = bitEvent.Branch.subType;
        if (subType == BITEventType_Recognize)
        {
            _inBranchTimeLine = true;
            _currentPracticeIndex = index - 1;
            Pause(false);
            BranchPlay(false);
            return;
        }
        if (subType is not (BITEventType_Show or BITEventType_Play)) return;

        _currentPracticeIndex = index;
        Texture before = Drawing.IsReady ? Drawing.TakePicture() : null;
        Pause(false);
        bool hasVoice = _checkEventHasBranchRecognize(index);
        if (!hasVoice) _inBranchTimeLine = true;
        CLog.i(_tag, "BITPlayer.隐藏.1..videoContent.Node");
        videoContentNode.Active = false;
        ShowPractice(bitEvent, resource, view);
        setPlayControlStatus(true, false);
        Object.GetOrAdd<TransitionAnimation>().DoTransition(before, null, () =>
        {
            if (before != null) EngineObject.DestroyNow(before);
            // The learner may have left the practice already.
            if (!_inShowBranchTimeLine) return;
            if (hasVoice) Play(false);
            else BranchPlay(false);
        }, TransitionViewQuad, TransitionViewBG);
    }

    void ShowPractice(BITEvent bitEvent, BITResource resource, IBITResourceObject view)
    {
        branchTimelineLayer.ShowSubObject(objectContentNode, view, resource, bitEvent, onBranchBackCallBack, 0, materialId);
        curBranchType = resource.type;
        curBranchSubType = bitEvent.Branch.subType;
        _branchTimeLinePlaying = true;
        if (resource.type == ResourceType_MusicalBasisGame) gameCtrl.ShowPause();
    }

    // Running

    public void BranchPlay(bool setControlAnimation)
    {
        CLog.i(_tag, "=========== BIT Branch Play");
        doBranchPlay();
        setPlayControlStatus(true, setControlAnimation);
    }

    public void BranchPause(bool setControlAnimation)
    {
        CLog.i(_tag, "=========== BIT Branch Pause");
        doBranchPause();
        setPlayControlStatus(false, setControlAnimation);
    }

    void doBranchPlay()
    {
        Hide(helpButtonObj, reStartButtonObj);
        _branchTimeLinePlaying = true;
        branchTimelineLayer.BranchPlay();
    }

    void doBranchPause()
    {
        Hide(helpButtonObj);
        _branchTimeLinePlaying = false;
        branchTimelineLayer.BranchPause();
    }

    /// <summary>The practice itself started or stopped.</summary>
    void onBranchPlayStatesChange(bool isPlaying)
    {
        if (isPlaying != _branchTimeLinePlaying) OnPlayButtonClick();
        changeControlNodeStatus(true);
        ResetGamePlayBtnStatus();
    }

    void OnReStartButtonClick() => branchTimelineLayer.Restart();
    public void OnVideoButtonClick() => branchTimelineLayer.videoRecordButtonAction?.Invoke();

    // Coming back

    protected void onBranchBackCallBack(bool needPass, bool passed, bool timelineClick, int passStatus)
    {
        MVideoPlayer.Refresh(ref _mediaPlayer, ref videoDisplayUI);
        curBranchSubType = BITEventType_Hidden;
        _inBranchTimeLine = _inShowBranchTimeLine = _branchTimeLinePlaying = false;
        if (isOnDestroy) return;
        changeControlNodeStatus(true);
        videoContentNode.Active = true;
        Hide(expandButtonObj, videoBuutonObj);
        gameCtrl.Hide();

        if (timelineClick)
        {
            resetObjectsStatus(_curPlayTime);
            return;
        }
        if (passed) Passed(_currentPracticeIndex, needPass, passStatus);
        else if (needPass)
        {
            resetObjectsStatus(_curPlayTime);
            Tip("通过本练习，才能继续学习本课后面的内容。");
            return;
        }
        Play(true);
    }

    void Passed(int eventIndex, bool needPass, int passStatus)
    {
        CLog.i(_tag, "onBranchBackCallBack_______________________" + passStatus);
        PracticeMark mark = practices.Find(p => p.EventIndex == eventIndex);
        // A gate opens whatever the practice thinks of itself, else nobody could go on.
        if (!needPass && mark is not { IsGate: true }) return;
        if (mark != null)
        {
            mark.IsPassed = true;
            StorePass(mark, passStatus);
            _setDotColor(mark.Dot, passStatus == 0 ? greenColor : redColor);
        }
        checkAndSendLessonComplete();
    }

    // How far the learner has come, on this device

    string ProgressKey => $"LessonPracticeStatus-{UserHelper.Instance.UID}-{LessonData.Instance.lessonId}-{PracticeResults.Text((int)materialType)}";
    string StatusKey(int ordinal) => $"{ProgressKey}-{practiceCount}-{ordinal}";

    void StorePass(PracticeMark mark, int passStatus)
    {
        Preferences.Set(ProgressKey, $"{practiceCount}-{mark.Ordinal}");
        string key = StatusKey(mark.Ordinal);
        // A clean pass stays one.
        if (Preferences.GetInt(key, -1) != 0) Preferences.Set(key, passStatus);
        Preferences.Save();
    }

    /// <summary>How many practices were passed before; a lesson that has changed begins anew.</summary>
    int ReadProgress()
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
    protected bool _checkPractivePassStatus(bool goPlay, int itemIndex)
    {
        if (ApplicationData.isCanDragLesson || isPreview || LessonData.Instance.completed) return true;
        foreach (PracticeMark practice in practices)
        {
            if (!practice.IsGate || practice.IsPassed) continue;
            // One that the video introduces holds the learner when the introduction is over.
            bool hasVoice = _checkEventHasBranchRecognize(practice.EventIndex);
            int index = hasVoice ? practice.EventIndex + 1 : practice.EventIndex, time = _bitEvents[index].absoluteTime;
            bool isSkipped = goPlay ? _eventsEnd || index < _curEventIndex : hasVoice ? _curPlayTime >= time : _curPlayTime > time;
            if (!isSkipped) continue;

            Tip("请先通过本练习，才能继续学习后面的内容！");
            _curPlayTime = Math.Max(0, time - StepBack);
            if (!goPlay)
            {
                ShowPosition(_curPlayTime);
                _mediaPlayer.SeekMs(_curPlayTime);
            }
            playTimeText.Value = TimeUtil.TimeUtil.millisSecToStr(_curPlayTime);
            resetObjectsStatus(_curPlayTime);
            return false;
        }
        return true;
    }
}
