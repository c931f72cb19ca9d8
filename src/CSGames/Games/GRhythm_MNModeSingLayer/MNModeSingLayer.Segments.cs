using com.quorble.BGT.structs;
using CSNotation;

namespace CSGames;

// What the child sings. A song that went badly leads to its segments, one after the other, and these to the whole song once more.
public sealed partial class MNModeSingLayer
{
    /// <summary>Where the first segment begins when segments are given in beats.</summary>
    const int startBeatIndex = 4;
    const int MostAttempts = 3;

    /// <summary>
    /// During the last whole song the child may choose a segment instead. One that was sung well at once is the last too.
    /// </summary>
    enum Run { Whole, Segment, LastWhole }

    [TemplateField] SegmentMarks marks;

    Run run;
    /// <summary>The material's "isNeedSection".</summary>
    int isCurSection;
    bool isInBeats;
    int curSegmentIndex, eachSegmentPlayTimes, touchSegment;
    /// <summary>The first beat or measure of each segment, and after them the one that follows the last.</summary>
    int[] segmentBounds = [0];
    float[] eachSegmentContentPosXArr = [0];
    /// <summary>For each segment the shares of its attempts.</summary>
    float[][] eachSegmentPercentageList = [];
    readonly List<float> teachePlayTimeList = [];
    Action afterTip;

    int SegmentCount => segmentBounds.Length - 1;
    bool OffersSegments => isCurSection == 1 && SegmentCount > 0;

    void initSegment(JsonNode item)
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
    }

    // From run to run

    /// <summary>The whole song from its start.</summary>
    void EnterWhole(Run which)
    {
        if (which != run) bitPlayTimes = 0;
        (run, curSegmentIndex) = (which, 0);
        SetPlayMode(PlayMode.Sing);
        Reset();
        bool offersAll = OffersSegments && run == Run.LastWhole;
        marks.ShowBars(false);
        marks.ShowPoints(offersAll);
        marks.AllowPoints(offersAll);
        marks.ShowWholePoint(false);
    }

    void EnterSegment(int index)
    {
        if (run != Run.Segment || index != curSegmentIndex) eachSegmentPlayTimes = 0;
        (run, curSegmentIndex) = (Run.Segment, index);
        SetPlayMode(PlayMode.Sing);
        ResetSegment(eachSegmentContentPosXArr[index]);
        marks.ShowPoints(true);
        marks.ShowBars(true, index);
        marks.Highlight(index);
    }

    /// <summary>What the result of a run leads to.</summary>
    void GoOn()
    {
        switch (run)
        {
            case Run.Whole:
                EnterSegment(0);
                ContinuePlay();
                break;
            case Run.Segment when curSegmentIndex < SegmentCount - 1:
                marks.AllowPoint(curSegmentIndex);
                EnterSegment(curSegmentIndex + 1);
                ContinuePlay();
                break;
            case Run.Segment:
                EnterWhole(Run.LastWhole);
                Say("singalltip", ContinuePlay);
                break;
            case Run.LastWhole:
                Report(Passed, resultPanel.score, ResultMode.Usual);
                break;
        }
    }

    /// <summary>A weak song is sung again in segments.</summary>
    void SingAgain()
    {
        if (OffersSegments && run != Run.LastWhole) EnterSegment(curSegmentIndex);
        else EnterWhole(run);
        ContinuePlay();
    }

    /// <param name="id">The point after the last segment's stands for the whole score.</param>
    void PointBtnCallBack(int id)
    {
        Choose(true);
        StopTip();
        if (curPlayMode == PlayMode.TeacherDemo) NoteListeningTime();
        (touchSegment, eachSegmentPlayTimes) = (1, 0);
        if (id == SegmentCount) EnterWhole(Run.LastWhole);
        else
        {
            OnVideoStartBackCall?.Invoke();
            if (OnVideoStartBackCall != null) onSetPlayingStatusCallback?.Invoke(true);
            if (run == Run.LastWhole) marks.ShowWholePoint(true);
            EnterSegment(id);
        }
        BranchPlay();
    }

    void ForgetSegmentPractice()
    {
        touchSegment = bitPlayTimes = 0;
        teachePlayTimeList.Clear();
        if (run != Run.Segment) return;
        // Whoever comes back begins with the whole song.
        (run, curSegmentIndex, isGameEnd) = (Run.Whole, 0, true);
        marks.ShowBars(false);
        marks.ShowPoints(false);
    }

    // The end of a segment

    /// <summary>True when the segment is over.</summary>
    bool StepSegment(bool isSongOver)
    {
        marks.HideBar(curSegmentIndex);
        if (!isSongOver && staff.Place <= eachSegmentContentPosXArr[curSegmentIndex + 1]) return false;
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
        EnterSegment(curSegmentIndex);
        Say("againTip", ContinuePlay);
    }

    void DealResult()
    {
        float share = ShareOf(curSegmentIndex);
        eachSegmentPercentageList[curSegmentIndex][eachSegmentPlayTimes] = share;
        (resultPanel.segmentPercentage, resultPanel.segmentPlayTimes) = (share, eachSegmentPlayTimes + 1);
        eachSegmentPlayTimes = Math.Min(eachSegmentPlayTimes + 1, MostAttempts - 1);
        Say("segmentpasstip");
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

    /// <param name="then">Dropped when the game is paused meanwhile.</param>
    void Say(string tip, Action then = null)
    {
        afterTip = then;
        AudioManager.Instance.PlayMp3($"{Platform.PackagedFolder}/mp3/SingTip/{tip}.mp3", null, () =>
        {
            if (this == null || afterTip != then) return;
            afterTip = null;
            if (IsRunning) then?.Invoke();
        });
    }

    void StopTip()
    {
        afterTip = null;
        AudioManager.Instance.StopMp3();
    }
}
