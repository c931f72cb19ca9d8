using CSAppScripts;
using CSUtils;
using StageEngine;

namespace MultiScore;

// The run through the score. Its position is a micro-beat: a moment at which a beat of any shown track begins.
public sealed partial class MultiScoreLayer
{
    /// <summary>Play speed as a factor.</summary>
    public float speedValue = 1;
    /// <summary>In <c>Section</c> a run stops at the end of each line.</summary>
    public MultiScorePractice.PlayMode CurPlayMode;
    /// <summary>The next micro-beat and the next metronome mark to be reached.</summary>
    [NotCopied] public int curMicroBeatIndex, curTempoIndex;
    [NotCopied] public int curLineIndex;
    /// <summary>Of the content in the strip, of the judge line within its line otherwise.</summary>
    [NotCopied] public float curContentX;
    [NotCopied] public int isRun;
    [NotCopied] public bool isGameEnd;

    /// <summary>Asked in each frame at the end of a run; while it says yes, the end is not told yet.</summary>
    public Func<bool> holdsEnd;

    /// <summary>When the metronome clicks, in seconds.</summary>
    float[] markTimes = [];
    int[] measureOfMicroBeat = [];

    public StripClock Clock { get; } = new();
    public float curPlayTime => Clock.Time;
    public float CurPlayTime => Clock.Time;
    public int CurMicroBeatIndex => curMicroBeatIndex;
    public int CurLineIndex => curLineIndex;
    public int IsRun => isRun;
    public bool IsGameEnd => isGameEnd;

    internal int MicroBeatCount => measureOfMicroBeat.Length;

    void FollowScore()
    {
        Clock.Follow(Main, byMicroBeats: true);
        var measures = Main.measureRenderArr;
        markTimes = [.. measures.SelectMany(m =>
            Enumerable.Range(0, m.numerator).Select(i => m.measureOffsetTime + m.measureTime * i / m.numerator))];
        float[] starts = Array.ConvertAll(measures, measure => measure.measureOffsetTime);
        measureOfMicroBeat = Array.ConvertAll(Main.microBeatTimeOffsetArr, time => RowSearch.IndexAt(starts, time + 0.001f));
    }

    // Micro-beats

    /// <summary>The one after the last begins where the score ends.</summary>
    public float _offsetTimeWithMicroBeatIndex(int microBeatIndex) =>
        microBeatIndex < MicroBeatCount ? Main.microBeatTimeOffsetArr[microBeatIndex] : totalTime;

    public int _calCurMicroBeatIndexWithTime(float time) => RowSearch.IndexAt(Main.microBeatTimeOffsetArr, time);

    /// <param name="x">From the left edge of the content.</param>
    public int _findMicroBeatIndexOfX(int lineIndex, float x)
    {
        LineInfor line = multipleLineRenderArr[lineIndex];
        x -= leftMargin + CURSOR_OFFSET_WIDTH;
        int microBeat = line.microBeatStartIndex;
        while (microBeat < line.microBeatEndIndex && Main.microBeatWidthOffsetArr[microBeat + 1] <= x) microBeat++;
        CLog.E(tag, "microBeatIndex = " + microBeat, false);
        return microBeat;
    }

    public int MeasureOf(int microBeatIndex) => measureOfMicroBeat[microBeatIndex];

    /// <summary>-1 in the strip.</summary>
    public int LineOf(int microBeatIndex) => HasLines ? _lineIndexWithMeasureIndex(MeasureOf(microBeatIndex)) : -1;

    /// <summary>The nearest measure of that line.</summary>
    public int _measureIndexWithMicroBeatIndex(int microBeatIndex, int lineIndex) =>
        Math.Clamp(MeasureOf(microBeatIndex), multipleLineRenderArr[lineIndex].measureStartIndex,
            multipleLineRenderArr[lineIndex].measureEndIndex);

    /// <summary>All beats that begin there; returns how many they are.</summary>
    public int getBeatIndexWithMicroBeatIndex(int microBeatIndex, out int[] tracks, out int[] voices, out int[] beats)
    {
        int[] entry = Main.microBeatIndexArrArr[microBeatIndex];
        int count = entry.Length / 3;
        (tracks, voices, beats) = (new int[count], new int[count], new int[count]);
        for (int i = 0; i < count; i++) (tracks[i], voices[i], beats[i]) = (entry[3 * i], entry[3 * i + 1], entry[3 * i + 2]);
        return count;
    }

    // Running

    public void Play()
    {
        if (!HasScore) return;
        if (isGameEnd && HasSection) ResetCurrentMeasureSection();
        else if (isGameEnd) Reset(false);
        if (HasLines) _setJudgeLineNode(curLineIndex);
        isRun = 1;
        scrollRect.StopMovement();
        scrollRect.Inertia = false;
    }

    public void Pause()
    {
        onGamePausedDelegate?.Invoke();
        isRun = 0;
        scrollRect.Inertia = _showMode != ShowMode.Page;
    }

    /// <summary>Stands still until <see cref="GoOn"/>, while the owner waits for a note.</summary>
    public void Wait()
    {
        onGameWaitDelegate?.Invoke();
        isRun = 0;
    }

    public void GoOn()
    {
        isRun = 1;
        onGameGoOnDelegate?.Invoke();
    }

    public void setSpeed(float speed) => speedValue = speed;

    public void onGameOver()
    {
        Pause();
        isGameEnd = true;
        onGameOverDelegate?.Invoke();
    }

    public void onTempoCollision(int index) => onTempoCollisionDelegate?.Invoke(index, null);

    public void onMicroBeatCollision(int trackIndex, int microBeatIndex)
    {
        int[] entry = musicScoreRender.trackRenderArr[trackIndex].microBeatIndexArrArr[microBeatIndex];
        LightMeasure(entry, curLineIndex, resetFlag: false);
        onMicroBeatCollisionDelegate?.Invoke(microBeatIndex, entry);
    }

    protected override void OnFrame()
    {
        if (!HasScore) return;
        BuildWaitingLine();
        Glide();
        if (isRun != 1)
        {
            if (isScrollingMode) StepAutoScroll();
            return;
        }
        Clock.Advance(Time.Delta * speedValue);
        if (!HasLines) StepStrip();
        else if (judgeLineNode != null) StepLine();
    }

    bool IsMicroBeatDue => curMicroBeatIndex < MicroBeatCount && curPlayTime > _offsetTimeWithMicroBeatIndex(curMicroBeatIndex);
    bool IsAtEnd => curMicroBeatIndex >= MicroBeatCount && curPlayTime >= totalTime && holdsEnd?.Invoke() != true;

    void ReachMicroBeat() => onMicroBeatCollision(MainRow.trackIndex, curMicroBeatIndex++);

    void StepStrip()
    {
        PutStripAt(-MathF.Min(Clock.Place, totalWidth));
        if (IsMicroBeatDue) ReachMicroBeat();
        else if (IsAtEnd)
        {
            CLog.i(tag, "MultiScoreLayer GameOver");
            onGameOver();
        }
    }

    void PutStripAt(float x) => contentNode.Rect.AnchoredPosition = new Vector2(curContentX = x, 0);

    void StepLine()
    {
        MoveJudgeLine();
        if (IsAtEnd)
        {
            CLog.i(tag, "game over");
            onGameOver();
            return;
        }
        bool leavesLine = IsMicroBeatDue && curMicroBeatIndex > CurLine.microBeatEndIndex;
        bool leavesSection = IsMicroBeatDue && HasSection && MeasureOf(curMicroBeatIndex) > _currentSectionEndIndex;
        if (leavesSection || leavesLine && CurPlayMode == MultiScorePractice.PlayMode.Section)
        {
            if (holdsEnd?.Invoke() == true) return;
            Pause();
            onSectionOverDelegate?.Invoke();
            return;
        }
        if (leavesLine) _setJudgeLineNode(curLineIndex + 1);
        bool isMarkDue = curTempoIndex < markTimes.Length && curPlayTime > markTimes[curTempoIndex] - 0.0001f;
        if (isMarkDue && _showMode == ShowMode.Vertical) onTempoCollision(curTempoIndex++);
        if (IsMicroBeatDue) ReachMicroBeat();
    }
}
