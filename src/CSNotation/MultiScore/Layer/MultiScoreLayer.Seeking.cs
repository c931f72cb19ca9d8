/*
 * Decides where a run stands before it starts or goes on: at the beginning, a section, a line, a
 * progress value or a tapped beat. With lines, seeking ends in StartAt, which takes a micro-beat
 * and a time. In the strip the scroll position leads instead: ScrollStripTo moves the content, and
 * FollowStrip reads clock and micro-beat back from it. Dragging the strip while no run is on takes
 * the same way back. Automatic scrolling is separate; it moves only the content and leaves the
 * clock alone.
 */
using CSAppScripts;
using CSNotation;
using CSUtils;
using StageEngine;

namespace MultiScore;

// Where a run begins: resets, seeking, sections, the loop, and the finger.
public sealed partial class MultiScoreLayer
{
    /// <summary>Seconds before its first note at which a run begins, so that the note is heard.</summary>
    const float RunUp = 0.01f;

    /// <summary>
    /// Both are -1 while no section is set, but HasSection looks at the start alone. ClearView
    /// resets them, so a section has to be set again after initUI.
    /// </summary>
    [NotCopied] public int _currentSectionStartIndex = -1, _currentSectionEndIndex = -1;
    [NotCopied] public SceneObject cycleSelectedNode;
    [NotCopied] public bool isScrollingMode;
    /// <summary>
    /// In content units per second; StepAutoScroll multiplies it by the frame time.
    /// </summary>
    [NotCopied] public float scrollModeSpeed;

    readonly StripLoop loop = new();

    public bool cyclePlayEnable => loop.IsOn;
    public int cycleFromMeasure => loop.FromMeasure;
    public int cycleToMeasure => loop.ToMeasure;
    bool HasSection => _currentSectionStartIndex >= 0;

    /// <summary>Clock, next micro-beat, next click and judge line always move together.</summary>
    void StartAt(int microBeat, float time)
    {
        (Clock.Time, curMicroBeatIndex, isGameEnd) = (time, microBeat, false);
        curTempoIndex = RowSearch.IndexAt(markTimes, time);
        // A click more than a millisecond past is skipped, one at the start itself stays due. With
        // marks at 0 and 0.5, a search that lands on 0 for time 0.49 moves on to 0.5. Past the
        // last mark the index equals the length, which StepLine checks for.
        if (markTimes[curTempoIndex] < time - 0.001f) curTempoIndex++;
        if (HasLines) _setJudgeLineNode(LineOf(microBeat));
    }

    /// <summary>
    /// A micro-beat at 2 s sets the clock to 1.99, so it is still ahead and is reported once the
    /// clock has passed 2.
    /// </summary>
    void StartBefore(int microBeat) => StartAt(microBeat, _offsetTimeWithMicroBeatIndex(microBeat) - RunUp);

    /// <summary>
    /// IndexOf gives the first micro-beat of the measure. A measure beyond the last one with a
    /// micro-beat is lowered to that one.
    /// </summary>
    void StartAtMeasure(int measure) => StartBefore(Array.IndexOf(measureOfMicroBeat, Math.Min(measure, measureOfMicroBeat[^1])));

    void StartAtTime(float time) => StartAt(_calCurMicroBeatIndexWithTime(time), time);

    /// <summary>A new layout of the same score goes on where the last one stood.</summary>
    void TakeUpPlace()
    {
        // The clock advances by whole frames and can overshoot the end, hence the cap. The strip
        // reads its time from the content position that BuildStrip has kept.
        if (HasLines) StartAtTime(MathF.Min(curPlayTime, totalTime));
        else ScrollStripTo(ContentX);
    }

    /// <param name="showReportColor">Hides the judge line and lets the owner colour the beats.</param>
    public void Reset(bool showReportColor = false)
    {
        // Comes before the score check, so a run is stopped and its pause told even when there is
        // no score.
        if (isRun == 1) Pause();
        if (!HasScore) return;
        scrollRect.StopMovement();
        if (_showMode == ShowMode.Vertical)
        {
            contentNode.setPosition(0, 0);
            ShowLines();
        }
        StartAt(0, 0);
        // Overrides the time just set, as the strip takes its clock from the content. Content x is
        // the negative of the place in the score.
        if (!HasLines) ScrollStripTo(loop.IsOn ? -loop.Start(Main) : 0);
        clearBeatColors(showReportColor);
        if (!showReportColor || judgeLineNode == null) return;
        judgeLineNode.Active = lineHighlightNode.Active = false;
    }

    public void ResetCurrentMeasureSection()
    {
        if (totalLine == 0) return;
        clearBeatColors(false);
        // Without a section the start is -1, which becomes measure 0.
        StartAtMeasure(Math.Max(_currentSectionStartIndex, 0));
    }

    public void ResetCurrentLine()
    {
        if (totalLine == 0) return;
        clearBeatColors(false);
        StartBefore(CurLine.microBeatStartIndex);
    }

    public void GoOnNextLineSection()
    {
        clearBeatColors(false);
        // On the last line only the colours are cleared and the position stays.
        if (curLineIndex + 1 < totalLine) StartBefore(multipleLineRenderArr[curLineIndex + 1].microBeatStartIndex);
    }

    /// <param name="progress">From 0 to 1. Ignored during a run that is to be seen.</param>
    public void SetProgress(float progress)
    {
        if (!HasScore || isRun == 1 && IsRunning) return;
        progress = Math.Clamp(progress, 0, 1);
        // Progress counts time here but width in the strip: 0.25 of a strip 4000 wide puts the
        // content at -1000.
        if (HasLines) StartAtTime(totalTime * progress);
        else ScrollStripTo(-totalWidth * progress);
    }

    public void setProgressMicroBeatIndex(int microBeatIndex)
    {
        if (HasLines) StartBefore(microBeatIndex);
        else ScrollStripTo(-Main.microBeatWidthOffsetArr[microBeatIndex]);
    }

    /// <summary>The measures that a run covers, both included; -1 for all.</summary>
    public void setMeasureSectionIndex(int startIndex, int endIndex)
    {
        (_currentSectionStartIndex, _currentSectionEndIndex) = (startIndex, endIndex);
        // Runs before the early return, so that the lines also learn of a section being taken away
        // with -1.
        foreach (LineInfor line in multipleLineRenderArr) setMeasureSection(line);
        if (!HasSection || totalLine == 0) return;
        StartAtMeasure(startIndex);
        CLog.E(tag, "curMicroBeatIndex =========== " + curMicroBeatIndex, false);
    }

    // The loop of the strip

    public void setCycleSelectFromTo(int fromMeasure, int toMeasure)
    {
        // Must be read before Set stores the new measures; it decides below which edge is shown.
        bool hasNewEnd = toMeasure != loop.ToMeasure;
        bool hasMoved = loop.Set(fromMeasure, toMeasure) >= 0;
        if (!HasScore || HasLines) return;
        TrackInfor row = JudgedRowOf(_curMainTrackIndex) ?? MainRow;
        if (cycleSelectedNode == null)
            cycleSelectedNode = RowNodes.Field(row.nodes.trackContentNode, "cycleSelectedNode",
                Color.Parse("FFEF00").WithAlpha(0.2f)).Object;
        float start = loop.Start(Main), end = loop.End(Main);
        // Place 0 of the score stands at the cursor offset. With offset 200, a loop from 500 to
        // 900 gets x 700 and width 400.
        Put(cycleSelectedNode, CURSOR_OFFSET_WIDTH + start, 0, end - start, row.trackContentHeight);
        if (hasMoved) ScrollStripTo(hasNewEnd ? -end : -start);
    }

    public void clearCycleSelect()
    {
        loop.Clear();
        if (cycleSelectedNode != null) DestroyNow(cycleSelectedNode);
    }

    // The finger

    public void setEnableScroll(bool enable)
    {
        scrollRect.Inertia = enable && _showMode != ShowMode.Page;
        scrollRect.Vertical = enable && _showMode == ShowMode.Vertical;
        scrollRect.Horizontal = enable && _showMode != ShowMode.Vertical;
    }

    /// <summary>
    /// FollowStrip is called outright because PutStripAt has already made curContentX equal to
    /// ContentX, so onScrollViewChanged would see no movement to follow.
    /// </summary>
    void ScrollStripTo(float x)
    {
        PutStripAt(x);
        FollowStrip();
        onScrollViewChanged(default);
    }

    void FollowStrip()
    {
        (curContentX, isGameEnd) = (ContentX, false);
        // The content can be dragged past either end; the clamp keeps the time within the score.
        Clock.Time = Clock.TimeAt(Math.Clamp(-curContentX, 0, totalWidth));
        // The 0.01 makes a strip that stands on a micro-beat find that one, even if rounding left
        // it slightly short.
        curMicroBeatIndex = RowSearch.IndexAt(Main.microBeatWidthOffsetArr, 0.01f - curContentX);
    }

    public void onScrollViewChanged(Vector2 position)
    {
        if (!HasScore) return;
        if (HasLines)
        {
            ShowLines();
            return;
        }
        ShowWindows();
        // The layer's own steps are reported too, and must not undo a wait or the end.
        if (isRun == 0 && MathF.Abs(ContentX - curContentX) > 0.01f) FollowStrip();
        onScrollValueChange?.Invoke(ContentX);
    }

    public void onScrollClick(SceneObject tapped, PointerEvent pointer)
    {
        if (!HasScore || !EnableSelectBeat || isRun == 1 || _curScoreType == ScoreType.ChordTabs) return;
        // Done before the mode is checked, so a tap in another mode also clears the end, and the
        // next Play goes on without a reset.
        isGameEnd = false;
        if (_showMode != ShowMode.Vertical
            || !UiSpace.ScreenToLocal(contentNode.Rect, pointer.Position, pointer.PressCamera, out Vector2 at))
            return;

        // Local y is negative below the top edge, so the sign is turned to get the distance from
        // the top.
        StartBefore(_findMicroBeatIndexOfX(_lineOfPointY(-at.y), at.x));
    }

    // Scrolling by itself

    public void startAutoScroll()
    {
        // Tempo 40 gives 0 and 200 gives 1. Tempo 120 gives 0.5, which makes the scroll take three
        // times as long as the piece.
        setAutoScrollSpeed((tempo - 40) / 160f);
        isScrollingMode = true;
        scrollRect.Inertia = false;
        // Ends a glide under way, which would otherwise move the content in the same frames.
        glideLeft = 0;
        setJudgeLineNodeActive(false);
    }

    /// <param name="speed">From 0, five times as long as the piece, to 1, as long as the piece.</param>
    public void setAutoScrollSpeed(float speed) => scrollModeSpeed = contentNode.Rect.Size.y / totalTime / (5 - 4 * MathF.Min(speed, 1));

    public void stopAutoScroll()
    {
        isScrollingMode = false;
        scrollRect.Inertia = true;
        setJudgeLineNodeActive(true);
    }

    void StepAutoScroll()
    {
        float y = ContentY + scrollModeSpeed * Time.Delta;
        contentNode.setPosition(ContentX, y);
        // Goes on while content is left below the view: at height 3000 and view 1000 it ends once
        // y reaches 2000.
        if (contentNode.Rect.Size.y > y + ViewHeight) return;
        CLog.i(tag, "isScrollingMode over");
        stopAutoScroll();
    }
}
