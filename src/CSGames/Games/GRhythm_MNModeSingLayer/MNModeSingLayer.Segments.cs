using com.quorble.BGT.structs;
using CSNotation;

namespace CSGames;

// Practice segment by segment, and then the whole score once more.
public sealed partial class MNModeSingLayer
{
    /// <summary>Where the first segment begins when segments are given in beats.</summary>
    const int startBeatIndex = 4;
    const int MostAttempts = 3;

    [TemplateField] SegmentMarks marks;

    /// <summary>The material's "isNeedSection".</summary>
    int isCurSection;
    bool isInSegments, isPlayAll, isSelectSegment, isInBeats;
    /// <summary>The last judged run covered the whole score.</summary>
    bool isWholeSection = true;
    bool isFirstInitSegment = true;
    int curSegmentIndex, eachSegmentPlayTimes, touchSegment;
    /// <summary>The first beat or measure of each segment, and after them the one that follows the last.</summary>
    int[] segmentBounds = [0];
    float[] eachSegmentContentPosXArr = [0];
    /// <summary>For each segment the shares of its attempts.</summary>
    float[][] eachSegmentPercentageList = [];
    readonly List<float> teachePlayTimeList = [];
    Action OnReplayCallBack, OnNextGameCallBack, OnPlayAllCallBack, OnShowPanelCountineCallBack, afterTip;

    int SegmentCount => segmentBounds.Length - 1;
    bool OffersSegments => isCurSection == 1 && SegmentCount > 0;
    bool PractisesSegment => isInSegments && !isPlayAll;

    void BuildSegments(JsonNode item)
    {
        isInBeats = item.Int("isNeedNoteSection") == 1;
        int[] given = [.. item.At(isInBeats ? "sectionEndIndex" : "section").Items().Select(number => number.AsInt())];
        ref TrackRender track = ref staff.Track(0);
        if (isInBeats)
        {
            segmentBounds = [startBeatIndex, .. given];
            float first = track.beatWidthOffsetArr[Math.Min(startBeatIndex, track.beatRenderLength - 1)];
            eachSegmentContentPosXArr = StripSegments.Starts(first, StripSegments.ByBeats(track, startBeatIndex, given));
        }
        else
        {
            // The first count includes the empty measures, which are not practised.
            int empty = Enumerable.Range(0, staff.Staves).Min(staff.EmptyMeasures);
            segmentBounds = [empty, .. given.Select((_, i) => Math.Max(empty, given[..(i + 1)].Sum()))];
            int[] counts = [.. segmentBounds.Skip(1).Zip(segmentBounds, (end, start) => end - start)];
            float first = StripSegments.BarLine(track, empty, staff.calSplitX);
            eachSegmentContentPosXArr = StripSegments.Starts(first, StripSegments.ByMeasures(track, empty, counts, staff.calSplitX));
        }
        eachSegmentPercentageList = [.. given.Select(_ => new float[MostAttempts])];
        marks.Build(staff, eachSegmentContentPosXArr, PointBtnCallBack);
        marks.AllowPoints(isPlayAll);
    }

    void ForgetSegmentPractice()
    {
        curSegmentIndex = eachSegmentPlayTimes = touchSegment = bitPlayTimes = 0;
        isSelectSegment = isStopTeacher = isOpenTeacher = false;
        isFirstInitSegment = isWholeSection = true;
        teachePlayTimeList.Clear();
        if (!isPlayAll)
        {
            marks.ShowBars(false);
            marks.ShowPoints(false);
            return;
        }
        if (!OffersSegments || OnShowPanelCountineCallBack == null) return;
        OnShowPanelCountineCallBack();
        OnShowPanelCountineCallBack = OnPlayAllCallBack = null;
    }

    void initSegment()
    {
        bool beginsWhole = !isInSegments && isPlayAll && OffersSegments;
        if (isInSegments) Reset();
        if (!isInSegments || isPlayAll)
        {
            SetPlayMode(PlayMode.Sing);
            enableAudioRecord = true;
        }
        if (beginsWhole) NextGame();
        if (isInSegments || beginsWhole) isFirstInitSegment = false;
        marks.ShowPoints(isInSegments || beginsWhole);
        marks.ShowBars(isInSegments);
    }

    void InitFirstSegment()
    {
        if (!isFirstInitSegment) return;
        isInSegments = true;
        initSegment();
        if (!isPlayAll) return;
        marks.ShowBars(false);
        marks.AllowPoints(true);
    }

    void ChangePointColor(int point) => marks.Highlight(point);

    /// <param name="id">The point after the last segment's stands for the whole score.</param>
    void PointBtnCallBack(int id)
    {
        StopTip();
        if (curPlayMode == PlayMode.TeacherDemo) NoteListeningTime();
        SetPlayMode(PlayMode.Sing);
        (curSegmentIndex, touchSegment, isSelectSegment) = (id, 1, id < SegmentCount);
        eachSegmentPlayTimes = bitPlayTimes = 0;
        if (isSelectSegment)
        {
            OnVideoStartBackCall?.Invoke();
            if (OnVideoStartBackCall != null) onSetPlayingStatusCallback?.Invoke(true);
            if (isPlayAll) marks.ShowWholePoint(true);
            (isInSegments, isPlayAll, enableAudioRecord) = (true, false, false);
            marks.ShowBars(true, id);
            ResetSegment(eachSegmentContentPosXArr[id]);
        }
        else
        {
            (isInSegments, isPlayAll) = (false, true);
            Reset();
            NextGame();
        }
        ChangePointColor(id);
        BranchPlay();
    }

    /// <summary>True when the segment is over.</summary>
    bool StepSegment()
    {
        if (curSegmentIndex >= SegmentCount) return false;
        marks.HideBar(curSegmentIndex);
        if (staff.Place <= eachSegmentContentPosXArr[curSegmentIndex + 1]) return false;
        ComputeCurrentSegmentResult();
        return true;
    }

    void ComputeCurrentSegmentResult()
    {
        BranchPause();
        if (curPlayMode == PlayMode.Sing && !isOpenTeacher)
        {
            AfterVerdicts(DealResult);
            return;
        }
        // The teacher has sung it; now it is the child's turn.
        (isOpenTeacher, isStopTeacher, enableAudioRecord) = (false, true, false);
        RePlay();
        Say("againTip", ContinuePlay);
    }

    void DealResult()
    {
        float share = ShareOf(curSegmentIndex);
        eachSegmentPercentageList[curSegmentIndex][eachSegmentPlayTimes] = share;
        (resultPanel.segmentPercentage, resultPanel.segmentPlayTimes) = (share, eachSegmentPlayTimes + 1);
        eachSegmentPlayTimes = Math.Min(eachSegmentPlayTimes + 1, MostAttempts - 1);
        SettingRule();
        isWholeSection = false;
        showResultPanel();
    }

    /// <summary>Of its notes that were sung right. A segment of rests is passed.</summary>
    float ShareOf(int segment)
    {
        int notes = 0, right = 0;
        for (int track = 0; track < (isInBeats ? 1 : staff.Staves); track++)
            foreach (BeatRender beat in staff.Track(track).beatRenderArr)
            {
                int place = isInBeats ? beat.beatRenderIndex : beat.measureRenderIndex;
                if (beat.isEmpty == 1 || place < segmentBounds[segment] || place >= segmentBounds[segment + 1]) continue;
                notes++;
                if (staff.beatStatusResultDict[track].GetValueOrDefault(beat.beatRenderIndex) >= 1) right++;
            }
        return notes == 0 ? 1 : right / (float)notes;
    }

    void SettingRule()
    {
        bitPlayTimes = 0;
        ChangePointColor(curSegmentIndex);
        OnPlayAllCallBack = resultPanel.playAllAction = curSegmentIndex == SegmentCount - 1 ? PlayAll : null;
        OnReplayCallBack = ReplayCallBack;
        OnNextGameCallBack = resultPanel.onDefaultCallBack = NextGameCallBack;
        Say("segmentpasstip");
    }

    void PlayAll() => isPlayAll = enableAudioRecord = true;

    void NextGame()
    {
        eachSegmentPlayTimes = 0;
        marks.ShowBars(!isPlayAll, curSegmentIndex + 1);
        if (isPlayAll)
        {
            ResetSegment(0);
            ChangePointColor(-1);
            marks.AllowPoints(true);
            marks.ShowWholePoint(false);
            SetPlayMode(PlayMode.Sing);
            isWholeSection = enableAudioRecord = true;
            return;
        }
        marks.AllowPoint(curSegmentIndex++);
        ResetSegment(eachSegmentContentPosXArr[Math.Min(curSegmentIndex, SegmentCount)]);
        isStopTeacher = false;
        ChangePointColor(curSegmentIndex);
    }

    void NextGameCallBack()
    {
        OnPlayAllCallBack = null;
        NextGame();
        if (isPlayAll) Say("singalltip", ContinuePlay);
        else ContinuePlay();
    }

    void RePlay()
    {
        ResetSegment(eachSegmentContentPosXArr[curSegmentIndex]);
        ChangePointColor(curSegmentIndex);
        SetPlayMode(PlayMode.Sing);
    }

    void ReplayCallBack()
    {
        marks.ShowBars(!isPlayAll, curSegmentIndex);
        if (isPlayAll) Reset();
        else RePlay();
        ContinuePlay();
    }

    /// <param name="then">Dropped when the game is paused meanwhile.</param>
    void Say(string tip, Action then = null)
    {
        afterTip = then;
        AudioManager.Instance.PlayMp3($"{Platform.PackagedFolder}/mp3/SingTip/{tip}.mp3", null, () =>
        {
            if (this != null && IsRunning && afterTip == then) then?.Invoke();
        });
    }

    void StopTip()
    {
        afterTip = null;
        AudioManager.Instance.StopMp3();
    }
}
