/*
 * Runs the score past the cursor and tells listeners which beats, measures and pulses it enters.
 * While isRun is 1, each frame moves the content on and then compares the distance passed with
 * sorted arrays of places, stepping the current indices forward and raising events. In multiple
 * line mode a frame moves and tests a judge line instead. FindPlace looks the measure and pulse up
 * afresh from the position, without events. The arrays come from MeasurePlaces, which must run
 * again whenever tracks or widths change.
 */
using com.quorble.BGT.structs;
using CSAppScripts;
using CSUtils;
using StageEngine;

namespace com.quorble.MusicalNotation;

// Running, and what the cursor meets.
public partial class MusicalNotationGameLayer
{
    /// <summary>
    /// isGameEnd is set at the end of a run and makes the next Play start over. Scrolling back
    /// while the score stands clears it: with a totalWidth of 1000 it survives at -999.95 and falls
    /// at -999.
    /// </summary>
    bool enableScroll = true, isGameEnd;
    int curMeasureIndex, curTempoIndex;
    /// <summary>
    /// Keyed by slot, 0 or 1, and not by track index. It holds beats only between EnterBeats and
    /// TellSoundingBeats of the same frame.
    /// </summary>
    readonly Dictionary<int, BeatRender> collisionBeatRenders = [];
    /// <summary>Where beats (by staff), measures and pulses begin, and last where the score ends; lines count as laid end to end.</summary>
    readonly float[][] beatPlaces = [[], []];
    float[] measurePlaces = [], pulsePlaces = [];

    public float CurPlayTime => curPlayTime;
    public int IsRun => isRun;

    public void Play()
    {
        // After a mere Pause the flag is not set, so the run goes on from where it stood.
        if (isGameEnd) Reset();
        if (MULTIPLE_LINE_MODE && judgeLineNode == null) setJudgeLineNode(0, 0, 0);
        isRun = 1;
        setEnableScroll(false);
    }

    public void Pause()
    {
        isRun = 0;
        setEnableScroll(enableScroll);
    }

    public void Reset()
    {
        if (isRun == 1) Pause();
        BackToStart();
        sectionWidthDic.Clear();
        if (MULTIPLE_LINE_MODE) RewindLines();
        else JumpTo(0);
        // Called by hand because the scroll view reports only when the content has moved, and the
        // score may stand at the start already. The argument is not used.
        onScrollviewChanged(Vector2.zero);
        if (isHaveSectionTip)
        {
            // EndRun raises the strips to 0 and the lines to 1; this puts them back to -2 and -1.
            // The lines stay one above the strips either way.
            SetSectionBgTipContentNodeCanvas(true, -2);
            SetStringContentNodeCanvas(true, -1);
        }
        else if (upper.Lines.Get<Canvas>() is { } canvas) Destroy(canvas);
        resetBeatsColor();
    }

    protected override void BackToStart()
    {
        base.BackToStart();
        curMeasureIndex = curTempoIndex = 0;
        collisionBeatRenders.Clear();
        isGameEnd = false;
    }

    public void setSpeed(float speed) => speedValue = speed;

    /// <summary>Whether the user may push the score while it stands.</summary>
    public void setEnableScroll(bool enable)
    {
        enableScroll = enable;
        AllowDrag(enable);
        (scrollViewRect.Horizontal, scrollViewRect.Vertical) = (enable && !MULTIPLE_LINE_MODE, enable && MULTIPLE_LINE_MODE);
    }

    /// <summary>
    /// Progress is a share of totalWidth, so 0.25 of a width of 1200 pushes to 300. Dragging is
    /// locked even when the score is there already, and in multiple line mode that lock is the only
    /// effect.
    /// </summary>
    public void setPlayProgress(float progress)
    {
        setEnableScroll(false);
        if (!MULTIPLE_LINE_MODE && getPlayProgress() != progress) PushTo(progress * totalWidth);
    }

    public void GoToMeasureIndex(int trackIndex, int measureIndex) =>
        setPlayProgress(TrackOf(trackIndex).measureWidthOffsetArr[measureIndex] / totalWidth);
    public void GoToBeatIndex(int trackIndex, int beatIndex) =>
        setPlayProgress(TrackOf(trackIndex).beatWidthOffsetArr[beatIndex] / totalWidth);
    public Vector2 getCurOffset() => contentNode.getPosition();

    public int GetCurBeatIndex(int trackIndex) => curBeatIndexArr[trackIndex];
    /// <summary>
    /// Entering the last beat leaves the next index one past the end: with 8 beats it is 8, and the
    /// cap gives 7.
    /// </summary>
    public int GetNextBeatIndex(int trackIndex) => Math.Min(nextBeatIndexArr[trackIndex], TrackOf(trackIndex).beatRenderLength - 1);
    /// <summary>How far the cursor has gone past a beat.</summary>
    public float getBeatOffset(int trackIndex, int beatIndex) =>
        MathF.Abs(contentOffsetX) - TrackOf(trackIndex).beatRenderArr[beatIndex].beatOffsetWidth;
    public float GetBeatBetweenWidth(int startBeatIndex, int endBeatIndex) =>
        Main.beatWidthOffsetArr[endBeatIndex] - Main.beatWidthOffsetArr[startBeatIndex];

    /// <summary>From the scroll view, late in each frame in which the content has moved, whoever moved it.</summary>
    public void onScrollviewChanged(Vector2 point)
    {
        if (trackNum == 0) return;
        if (MULTIPLE_LINE_MODE)
        {
            FollowScroll();
            return;
        }
        FollowContent();
        // The scroll view brings the score back to its end only nearly.
        if (isRun == 0 && isGameEnd && ContentX > 0.1f - totalWidth) isGameEnd = false;
        onScrollViewChangedEvent?.Invoke(ContentX, scrollViewRect.NormalizedPosition.x);
    }

    protected override void FindPlace()
    {
        base.FindPlace();
        FindMeasureAndPulse(Passed);
    }

    /// <summary>
    /// The place arrays have one entry more than their offsets, for the end of the score, so a
    /// search there could give an index without a measure or pulse. The caps prevent that.
    /// </summary>
    void FindMeasureAndPulse(float at)
    {
        curMeasureIndex = Math.Min(RowSearch.IndexAt(measurePlaces, at), Main.measureRenderLength - 1);
        curTempoIndex = Math.Min(RowSearch.IndexAt(pulsePlaces, at), Main.tempoRenderLength - 1);
    }

    /// <summary>
    /// beatPlaces goes by slot, so its order follows TrackIn and not the track indices.
    /// </summary>
    void MeasurePlaces()
    {
        for (int slot = 0; slot < SlotCount; slot++) beatPlaces[slot] = EndToEnd(TrackOf(TrackIn(slot)).beatWidthOffsetArr);
        measurePlaces = EndToEnd(Main.measureWidthOffsetArr);
        pulsePlaces = EndToEnd(Main.tempoWidthOffsetArr);
    }

    float[] EndToEnd(float[] offsets)
    {
        var places = new float[offsets.Length + 1];
        float above = 0;
        for (int i = 1; i < offsets.Length; i++)
        {
            // Offsets begin anew on each line, so one that does not rise marks a new line. With a
            // multipleWidth of 500, the offsets 0, 200, 400, 0, 250 become 0, 200, 400, 500, 750.
            // Within a line offsets must therefore rise strictly.
            if (offsets[i] <= offsets[i - 1]) above += multipleWidth;
            places[i] = above + offsets[i];
        }
        places[^1] = above + Main.measureWidthOffsetArr[^1] + Main.measureWidthArr[^1];
        return places;
    }

    // A frame of a run

    protected override void OnFrame()
    {
        if (isRun != 1) return;
        // An exception, also one from a listener, is logged and ends only this frame's work.
        try
        {
            if (MULTIPLE_LINE_MODE)
            {
                _moveJudgeLineNode();
                _collisionJudgeLine();
                return;
            }
            // The end is handled first, so listeners hear of the game's end before the beats
            // entered in that same frame.
            if (MoveOn()) EndRun();
            _collision();
        }
        catch (Exception e) { CLog.Ex("错误", e); }
    }

    void EndRun()
    {
        Pause();
        isGameEnd = true;
        if (onGameOverEvent == null) return;
        onGameOverEvent();
        if (!isHaveSectionTip) return;
        SetSectionBgTipContentNodeCanvas(true, 0);
        SetStringContentNodeCanvas(true, 1);
    }

    void _collision()
    {
        // Read once, so that the events of one frame carry the same x even if a listener moves the
        // content.
        float x = ContentX, at = Passed;
        EnterBeats(x, at);
        TellSoundingBeats(x);
        EnterMeasureAndPulse(x, at);
    }

    /// <summary>At most one beat a track in a frame; the event comes before the beat counts as the current one.</summary>
    void EnterBeats(float x, float at)
    {
        for (int slot = 0; slot < SlotCount; slot++)
        {
            int trackIndex = TrackIn(slot), next = curBeatIndexArr[trackIndex] + 1;
            ref TrackRender track = ref TrackOf(trackIndex);
            // When a long frame passes several beats, the index lags behind and catches up by one
            // beat in each following frame.
            if (next >= track.beatRenderLength || at <= beatPlaces[slot][next]) continue;
            // Empty beats still raise their own event below but are left out of the combined one.
            if (track.beatRenderArr[next].isEmpty != 1) collisionBeatRenders[slot] = track.beatRenderArr[next];
            onBeatCollisionEvent?.Invoke(x, trackIndex, next);
            (curBeatIndexArr[trackIndex], nextBeatIndexArr[trackIndex]) = (next, next + 1);
        }
    }

    void TellSoundingBeats(float x)
    {
        if (collisionBeatRenders.Count == 0) return;
        onCombineBeatCollisionEvent?.Invoke(x, collisionBeatRenders);
        // The same dictionary serves the next frame, so a listener that wants to keep the beats
        // has to copy them.
        collisionBeatRenders.Clear();
    }

    void EnterMeasureAndPulse(float x, float at)
    {
        // Here the index moves before the event, unlike in EnterBeats. The last entry is the end
        // of the score, so the index can come to stand one past the last measure.
        if (curMeasureIndex + 1 < measurePlaces.Length && at > measurePlaces[curMeasureIndex + 1])
        {
            curMeasureIndex++;
            onMeasureCollisionEvent?.Invoke(x, curMeasureIndex);
        }
        if (curTempoIndex + 1 < pulsePlaces.Length && at > pulsePlaces[curTempoIndex + 1])
        {
            curTempoIndex++;
            onTempoCollisionEvent?.Invoke(x, curTempoIndex);
        }
    }

    /// <summary>Judges a tap along with the pulse, from the second beat on: within 0.2 seconds of a pulse it hits.</summary>
    public void onTempoTap()
    {
        int beat = curBeatIndexArr.Length == 0 ? 0 : curBeatIndexArr[curTrackIndex];
        if (isRun != 1 || beat == 0 || onTempoTapCallback == null) return;
        ref TrackRender track = ref Main;
        // Turns seconds into width at the speed of the current beat: 60 wide in 0.5 seconds gives
        // 120 per second, so 0.2 seconds are 24 wide.
        float perSecond = track.beatWidthArr[beat] / track.beatTimeArr[beat],
            at = MULTIPLE_LINE_MODE ? JudgePlace : MathF.Abs(contentOffsetX);
        int cur = Math.Min(curTempoIndex, track.tempoRenderLength - 1), next = Math.Min(cur + 1, track.tempoRenderLength - 1);
        float past = at - pulsePlaces[cur], ahead = MathF.Abs(pulsePlaces[next] - at);
        // After the last pulse there is no next one, so the gap counts as endless and sets no
        // bound to the window.
        float gap = next == cur ? float.MaxValue : (past + ahead) / perSecond;
        float window = StrokeWindow.Around(0.2f).LateSide(gap) * perSecond;
        // A late tap can hit at any pulse, an early one only when the current pulse index is 2 or
        // more.
        bool isHit = past < window || cur > 1 && ahead < window;
        // Names the nearer pulse; at equal distance it is the next one.
        onTempoTapCallback(isHit ? 1 : 0, past < ahead ? cur : next);
    }
}
