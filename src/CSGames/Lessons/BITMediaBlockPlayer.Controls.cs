/*
 * Turns the slider, its dots and the buttons into moves of the current block and the clock. Dots
 * are made once the blocks have their times, one for each event and in the same order. A jump to
 * another block first leaves the old one, then sets _curEventIndex and fires the new event; a move
 * inside a video only changes _curPlayTime and puts the film there. All of them share
 * _curEventIndex, _curPlayTime and _isPlayCurIndex with the playing code, so the old block must be
 * left before the index changes.
 */
using static CSAppScripts.ResourceType;

namespace CSGames;

// The slider with a dot for every block, and the buttons that only this player has.
public sealed partial class BITMediaBlockPlayer
{
    const int _tenSecond = 10000;

    /// <summary>
    /// Decides which dots get a number. For a counted, an uncounted and another counted block the
    /// ordinals become 1, 0 and 2. A drum game practice that is not counted is still a gate, but
    /// has no number.
    /// </summary>
    static bool Counts(ResourceType type) =>
        IsShown(type) || (int)type is 4 or 5 or 6 or 7 or 8 or 15 or 16 or 18 or 19 or 20 or 23 or 25 or 26 or 28;

    /// <summary>
    /// Adds one mark for every event, so that practices[i] belongs to _bitEvents[i]. ShowBlock and
    /// MoveToSliderPercent rely on this and use the event's index directly.
    /// </summary>
    protected override void _dealEventsForSlider()
    {
        for (int i = 0; i < _bitEvents.Length; i++)
        {
            ResourceType type = BlockAt(i).type;
            bool counts = Counts(type);
            practices.Add(new()
            {
                EventIndex = i,
                IsGate = counts || type == ResourceType_DrumGamePractice,
                Ordinal = counts ? ++practiceCount : 0,
            });
        }
        int passed = ReadProgress();
        foreach (PracticeMark mark in practices)
        {
            BITMediaBlockResource block = BlockAt(mark.EventIndex);
            AddDot(mark, block, block.timeNode, passed, mark.IsGate);
            float height = sliderEventNodeContent.Rect.Size.y;
            mark.Dot.getChildByName("DotNode").setContentSize(height, height);
            mark.Dot.setContentSize(BlockWidth, mark.Dot.Rect.Size.y);
            if (block.type != ResourceType_Video) continue;
            mark.Dot.getChildByName("BigNode").Active = false;
            _setDotColor(mark.Dot, blueColor);
            // It stands right beside the block before it, whose taps it must not take.
            mark.Dot.Transform.SetFirst();
        }
        DealEventItemCount();
        _showAllBranchDot(false, true);
    }

    public override void OnSliderValueChange(float value)
    {
        if (value == _setVideoSeekSliderValue || !HasBlocks) return;
        lastPlayedTime = 0;
        ClosePractice();
        _curPlayTime = SliderTime;
        // The index must follow the new time before GetCurRes is asked below, or the flags would
        // describe the block that was left.
        UpdateCurEventIndex(_curPlayTime);
        Pause(true);
        BITMediaBlockResource block = GetCurRes();
        _isPlayCurIndex = IsPractice(block.type);
        // True in the gap behind a video. With a video from 0 to 60000 and the next block at
        // 63000, a slider at 61000 still has the video as current block, and the play button then
        // goes on to the next block.
        isFinishPlaying = _curPlayTime > block.timeNode + block.duration;
        if (IsInVideo && !isFinishPlaying) OpenVideo();
        ShowClock();
        resetObjectsStatus(_curPlayTime);
    }

    void OnSliderPointerUp()
    {
        if (!HasBlocks) return;
        UpdateCurEventIndex(SliderTime);
        if (GetCurRes().type != Resourcetype_ImageAndAudio) audioBtnObj.Active = false;
    }

    protected override void onSliderEventItemClick(SceneObject dot, int time, int eventIndex)
    {
        lastPlayedTime = 0;
        // Hides by _curEventIndex, so it has to run while that is still the old block.
        LeaveBlock();
        Pause(false);
        resetObjectsStatus(time);
        // resetObjectsStatus still worked with the old index and, on a jump forward, may have
        // shown the old picture again; this takes it away. _eventsEnd is then cleared because a
        // jump to the last block has just set it.
        DoHidden(_curEventIndex, 0);
        (_curEventIndex, _eventsEnd) = (eventIndex, false);
        // A block without film leaves time to open the next video in advance.
        if (!IsInVideo) OpenNextVideo(eventIndex);
        Fire(eventIndex);
    }

    /// <summary>
    /// The percent is not used: the move goes to the start of the block at the index.
    /// </summary>
    protected override void MoveToSliderPercent(float percent, int index) =>
        onSliderEventItemClick(practices[index].Dot, BlockAt(index).timeNode, index);

    void LeaveBlock()
    {
        ClosePractice();
        DoHidden(_curEventIndex, 0);
        _isPlayCurIndex = false;
    }

    // Steps

    public void OnFFButtonClick() => OnFFREWButtonClick(true);
    public void OnREWButtonClick() => OnFFREWButtonClick(false);

    public void OnFFREWButtonClick(bool isFF)
    {
        if (!HasBlocks) return;
        BITMediaBlockResource block = GetCurRes();
        // With a video from 0 to 30000 and the clock at 25000, a step forward gives 35000, which
        // is outside, so the next block comes. In the last block the same step stays in the video
        // and is cut to 30000.
        int time = _curPlayTime + (isFF ? _tenSecond : -_tenSecond), end = block.timeNode + block.duration;
        bool isAtEdge = isFF ? IsLastBlock : _curEventIndex == 0;
        if (IsInVideo && (isAtEdge || time > block.timeNode && time < end)) MoveInVideo(time);
        else if (!isFF || !isAtEdge) StepTo(Math.Max(0, _curEventIndex + (isFF ? 1 : -1)), isFF);
        MarkCurrent();
    }

    /// <summary>Backwards a video is entered one step before its end.</summary>
    void StepTo(int index, bool isForward)
    {
        LeaveBlock();
        _curEventIndex = index;
        if (isForward || !IsInVideo)
        {
            Fire(index);
            return;
        }
        Pause(true);
        // A video shorter than ten seconds is entered at its start, because MoveInVideo clamps the
        // time: 20000 + 8000 - 10000 = 18000 becomes 20000.
        MoveInVideo(GetCurRes().timeNode + GetCurRes().duration - _tenSecond);
    }

    void MoveInVideo(int time)
    {
        BITMediaBlockResource block = GetCurRes();
        _curPlayTime = Math.Clamp(time, block.timeNode, block.timeNode + block.duration);
        // Otherwise the play button would fire the block, which begins at its start and loses the
        // chosen time.
        _isPlayCurIndex = false;
        ShowClock();
        OpenVideo();
    }

    // Again, slower, aloud

    /// <summary>The button keeps its place on the bar; only a video enables it.</summary>
    protected override void OfferRestart(bool isOffered) => reStartButtonBtn.Interactable = false;

    void OfferVideoAgain()
    {
        reStartTipText.Value = "重新播放";
        reStartButtonBtn.Interactable = true;
    }

    public override void OnReStartButtonClick()
    {
        CLog.i(tag_, $"OnReStartButtonClick - {(int)_branchTimeLineType}, - {curBranchType}");
        if (!IsInVideo)
        {
            base.OnReStartButtonClick();
            return;
        }
        // Has to come before Play, which takes its time from the slider.
        MoveInVideo(GetCurRes().timeNode);
        Play(true);
    }

    /// <summary>
    /// Opening the speed slider pauses a running video; closing it does not start the video again,
    /// but Play hides the slider.
    /// </summary>
    public void OnSpeedButtonClick()
    {
        _speedSlider.Object.Active = !_speedSlider.Object.Active;
        if (_speedSlider.Object.Active && _mediaPlayer.IsPlaying) Pause(true);
    }

    public void OnAudioBtnClick()
    {
        AudioManager.Instance.StopMp3();
        // The slider may have been moved since the last event, so the block is looked up again
        // before its sound is chosen.
        UpdateCurEventIndex(SliderTime);
        if (GetCurRes().type == Resourcetype_ImageAndAudio) PlayVoice();
    }

    void PlayVoice() =>
        AudioManager.Instance.PlayMp3(LessonUtil.URLtoLessonPath(GetCurRes().audioUrl, lessonId, false),
            null, () => CLog.i(tag_, "audioPlayEdn"), 1);

    protected override void OnDestroyed()
    {
        AudioManager.Instance.StopMp3();
        base.OnDestroyed();
    }
}
