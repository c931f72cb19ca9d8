using com.quorble.BGT.structs;
using CSAppScripts;
using CSUtils;
using StageEngine;

namespace com.quorble.MusicalNotation;

// The play clock: where the score stands under the cursor, and what the cursor meets.
public sealed partial class MusicalNotationGameLayer
{
    bool enableScroll = true, isGameEnd;
    /// <summary>Seconds of the score under the cursor. While it plays the content follows this clock, so nothing adds up over a long piece.</summary>
    double playTime;
    /// <summary>How far the sound is ahead.</summary>
    float soundAhead;
    float contentOffsetX;
    int[] curBeatIndexArr = [];
    int curMeasureIndex, curTempoIndex;
    readonly Dictionary<int, BeatRender> collisionBeatRenders = [];

    public float CurPlayTime => (float)playTime;
    public int IsRun { get; private set; }

    float ContentX => contentNode.Rect.AnchoredPosition.x;

    public void Play()
    {
        if (isGameEnd) Reset();
        IsRun = 1;
        setEnableScroll(false);
    }

    public void Pause()
    {
        IsRun = 0;
        setEnableScroll(enableScroll);
    }

    public void Reset()
    {
        if (IsRun == 1) Pause();
        BackToStart();
        sectionWidthDic.Clear();
        MoveTo(0);
        onScrollviewChanged(Vector2.zero);
        if (isHaveSectionTip)
        {
            SetSectionBgTipContentNodeCanvas(true, -2);
            SetStringContentNodeCanvas(true, -1);
        }
        else if (upper.Lines.Get<Canvas>() is { } canvas) Destroy(canvas);
        resetBeatsColor();
    }

    void BackToStart()
    {
        Array.Clear(curBeatIndexArr);
        curMeasureIndex = curTempoIndex = 0;
        collisionBeatRenders.Clear();
        isGameEnd = false;
        playTime = soundAhead = 0;
    }

    public void setSpeed(float speed) => speedValue = speed;

    /// <summary>Whether the user may push the score while it stands.</summary>
    public void setEnableScroll(bool enable)
    {
        enableScroll = enable;
        scrollBar.Interactable = scrollViewRect.Inertia = scrollViewRect.Horizontal = enable;
    }

    public void setPlayProgress(float progress)
    {
        setEnableScroll(false);
        if (scrollBar.Value == progress) return;
        MoveTo(-progress * totalWidth);
        scrollBar.SetSilently(progress);
        Follow();
    }

    public float getPlayProgress() => scrollBar.Value;
    public void GoToMeasureIndex(int trackIndex, int measureIndex) =>
        setPlayProgress(GetMeasureRender(trackIndex, measureIndex).measureOffsetWidth / totalWidth);
    public void GoToBeatIndex(int trackIndex, int beatIndex) => setPlayProgress(GetBeatRender(trackIndex, beatIndex).beatOffsetWidth / totalWidth);
    public Vector2 getCurOffset() => contentNode.getPosition();

    public int GetCurBeatIndex(int trackIndex) => curBeatIndexArr[trackIndex];
    public int GetNextBeatIndex(int trackIndex) => Math.Min(curBeatIndexArr[trackIndex] + 1, TrackOf(trackIndex).beatRenderLength - 1);
    /// <summary>How far the cursor has gone past a beat.</summary>
    public float getBeatOffset(int trackIndex, int beatIndex) => MathF.Abs(contentOffsetX) - TrackOf(trackIndex).beatRenderArr[beatIndex].beatOffsetWidth;
    public float GetBeatBetweenWidth(int startBeatIndex, int endBeatIndex) => Main.beatWidthOffsetArr[endBeatIndex] - Main.beatWidthOffsetArr[startBeatIndex];

    /// <summary>Tells where the sound is, in seconds of the score; the strip gives way a little in each frame until it is in step.</summary>
    public void KeepStep(float soundTime) => soundAhead = soundTime - (float)playTime;

    protected override void OnFrame()
    {
        if (IsRun != 1) return;
        try
        {
            _moveContent();
            _collision();
        }
        catch (Exception e) { CLog.Ex("错误", e); }
    }

    void MoveTo(float x)
    {
        contentNode.Rect.AnchoredPosition = new Vector2(x, contentNode.Rect.AnchoredPosition.y);
        contentOffsetX = x;
    }

    void _moveContent()
    {
        // Someone else has moved the score.
        if (ContentX != contentOffsetX) playTime = TimeAt(-ContentX);
        float passed = Time.Delta * speedValue;
        float towardsSound = Math.Clamp(soundAhead * 0.1f, -0.25f * passed, 0.25f * passed);
        soundAhead -= towardsSound;
        playTime += passed + towardsSound;
        MoveTo(-PlaceAt(playTime));
        ShowWindow();
        if (contentOffsetX > -totalWidth) return;

        IsRun = 0;
        setEnableScroll(enableScroll);
        isGameEnd = true;
        if (onGameOverEvent == null) return;
        onGameOverEvent();
        if (!isHaveSectionTip) return;
        SetSectionBgTipContentNodeCanvas(true, 0);
        SetStringContentNodeCanvas(true, 1);
    }

    // With two staves the content moves by the steps that both share, else by the beats of the one.

    float PlaceAt(double time)
    {
        ref TrackRender track = ref Main;
        return CombineFlag
            ? Along(track.microBeatTimeOffsetArr, track.microBeatTimeArr, track.microBeatWidthOffsetArr, track.microBeatWidthArr, time)
            : Along(track.beatTimeOffsetArr, track.beatTimeArr, track.beatWidthOffsetArr, track.beatWidthArr, time);
    }

    float TimeAt(double place)
    {
        ref TrackRender track = ref Main;
        return CombineFlag
            ? Along(track.microBeatWidthOffsetArr, track.microBeatWidthArr, track.microBeatTimeOffsetArr, track.microBeatTimeArr, place)
            : Along(track.beatWidthOffsetArr, track.beatWidthArr, track.beatTimeOffsetArr, track.beatTimeArr, place);
    }

    static float Along(float[] from, float[] fromSizes, float[] to, float[] toSizes, double at)
    {
        int i = StripRow.IndexAt(from, (float)at);
        return (float)(to[i] + (at - from[i]) * toSizes[i] / fromSizes[i]);
    }

    void _updateCurTime(float x)
    {
        if (TrackNum > 0) playTime = TimeAt(MathF.Max(0, -x));
    }

    /// <summary>At most one beat a track in a frame; the event comes before the beat counts as the current one.</summary>
    void _collision()
    {
        float x = ContentX, at = MathF.Abs(x) - 0.01f;
        EnterBeat(curTrackIndex, 0, x, at);
        if (CombineFlag) EnterBeat(combineTrackIndex, 1, x, at);
        if (collisionBeatRenders.Count > 0)
        {
            onCombineBeatCollisionEvent?.Invoke(x, collisionBeatRenders);
            collisionBeatRenders.Clear();
        }
        ref TrackRender track = ref Main;
        int m = curMeasureIndex;
        if (m < track.measureRenderLength && at > track.measureWidthOffsetArr[m] + track.measureWidthArr[m])
            onMeasureCollisionEvent?.Invoke(x, ++curMeasureIndex);
        if (curTempoIndex >= track.tempoRenderLength) return;
        float next = curTempoIndex + 1 == track.tempoRenderLength ? totalWidth : track.tempoWidthOffsetArr[curTempoIndex + 1];
        if (at <= next) return;
        curTempoIndex++;
        onTempoCollisionEvent?.Invoke(x, curTempoIndex);
    }

    void EnterBeat(int trackIndex, int slot, float x, float at)
    {
        ref TrackRender track = ref TrackOf(trackIndex);
        int i = curBeatIndexArr[trackIndex];
        if (i + 1 >= track.beatRenderLength || at <= track.beatWidthOffsetArr[i] + track.beatWidthArr[i]) return;
        if (track.beatRenderArr[i + 1].isEmpty != 1) collisionBeatRenders[slot] = track.beatRenderArr[i + 1];
        onBeatCollisionEvent?.Invoke(x, trackIndex, i + 1);
        curBeatIndexArr[trackIndex] = i + 1;
    }

    /// <summary>From the scroll view, late in each frame in which the content has moved, whoever moved it.</summary>
    public void onScrollviewChanged(Vector2 point)
    {
        if (TrackNum == 0) return;
        Follow();
        if (IsRun == 0 && isGameEnd && scrollViewRect.NormalizedPosition.x < 1) isGameEnd = false;
        onScrollViewChangedEvent?.Invoke(ContentX, scrollViewRect.NormalizedPosition.x);
    }

    void ShowWindow()
    {
        _updateObjects(0, curTrackIndex);
        _updateObjects(0, combineTrackIndex);
        PlaceStaveLeft();
    }

    /// <summary>Nodes, and while the score stands also the indexes and the time, go where the content is.</summary>
    void Follow()
    {
        ShowWindow();
        if (IsRun == 1) return;

        _updateCurTime(ContentX);
        float at = MathF.Max(0, -ContentX - 0.01f);
        curBeatIndexArr[curTrackIndex] = StripRow.IndexAt(Main.beatWidthOffsetArr, at);
        if (CombineFlag) curBeatIndexArr[combineTrackIndex] = StripRow.IndexAt(TrackOf(combineTrackIndex).beatWidthOffsetArr, at);
        curMeasureIndex = StripRow.IndexAt(Main.measureWidthOffsetArr, at);
        curTempoIndex = StripRow.IndexAt(Main.tempoWidthOffsetArr, at);
    }

    /// <summary>Judges a tap along with the pulse: within 0.2 seconds of a pulse it hits.</summary>
    public void onTempoTap()
    {
        int beat = curBeatIndexArr.Length == 0 ? 0 : curBeatIndexArr[curTrackIndex];
        if (IsRun != 1 || beat == 0 || onTempoTapCallback == null) return;
        ref TrackRender track = ref Main;
        float window = track.beatWidthArr[beat] / track.beatTimeArr[beat] * 0.2f, at = MathF.Abs(contentOffsetX);
        int cur = Math.Min(curTempoIndex, track.tempoRenderLength - 1), next = Math.Min(cur + 1, track.tempoRenderLength - 1);
        float past = at - track.tempoWidthOffsetArr[cur], ahead = MathF.Abs(track.tempoWidthOffsetArr[next] - at);
        if (past < window) onTempoTapCallback(1, cur);
        else if (curTempoIndex >= 2 && ahead < window) onTempoTapCallback(1, next);
        else onTempoTapCallback(0, past < ahead ? cur : next);
    }
}
