using com.quorble.BGT;
using com.quorble.BGT.structs;
using CSAppScripts;

namespace CSNotation;

/// <summary>The piano part of a score as the points of a stream of blocks, with one measure of count-in.</summary>
public sealed class BlockScore
{
    const int PianoPrograms = 8;

    public readonly MusicScoreRender musicScoreRender;
    /// <summary>The right hand's track, and the left one's if there is one.</summary>
    public readonly int[] trackIndexArr;
    /// <summary>By the whole part of their start.</summary>
    public readonly SortedList<int, PointBean> pointDic = [];
    /// <summary>Seconds of the count-in.</summary>
    public readonly float bgtHeadTime;

    public ref TrackRender RightHand => ref musicScoreRender.trackRenderArr[trackIndexArr[0]];

    /// <param name="voiceShowArr">By voice; -1 leaves it out.</param>
    public BlockScore(string path, float baseNoteWidth, int[] voiceShowArr)
    {
        BgtInfor score = BGTParse.parse(path, new BgtConfig(1));
        int[] pianos = [.. Enumerable.Range(0, score.trackNum).Where(track => score.instrumentArr[track] < PianoPrograms).Take(2)];
        trackIndexArr = pianos.Length > 0 ? pianos : [0];

        // The room that a staff keeps for its signs would make the blocks lurch, so the staff is as good as flat.
        var paper = new RenderInfor { baseNoteWidth = baseNoteWidth, spaceHeight = 1 };
        paper.alterSplitSize.width = 4;
        musicScoreRender = BGTParse.render(paper, trackIndexArr, voiceShowArr, -1, 1);
        bgtHeadTime = RightHand.measureRenderArr[0].measureTime;
        for (int hand = 0; hand < trackIndexArr.Length; hand++) AddHand(hand, voiceShowArr);
    }

    void AddHand(int hand, int[] voiceShowArr)
    {
        TrackRender track = musicScoreRender.trackRenderArr[trackIndexArr[hand]];
        BeatRender before = default;
        for (int i = 0; i < track.beatRenderLength; i++)
        {
            BeatRender beat = track.beatRenderArr[i] with { isEmpty = 0, beatRenderIndex = hand };
            // What other notes of the chord hold on is not struck again.
            beat.pitchArr = Stroke.StruckOf(beat, beat.pitchArr ?? []);
            // One block for a note and those that hold it on.
            i = Stroke.LastBeatOf(track, i);
            BeatRender last = track.beatRenderArr[i];
            beat.beatWidth = last.beatOffsetWidth + last.beatWidth - beat.beatOffsetWidth;
            beat.beatTime = last.beatOffsetTime + last.beatTime - beat.beatOffsetTime;
            addPoint(beat, before);
            before = beat;
        }
        foreach (MeasureRender measure in track.measureRenderArr)
            for (int voice = 0; voice < measure.voiceNum; voice++)
                if (voiceShowArr[measure.voiceIndexArr[voice]] != -1) AddVoice(measure.voiceArr[voice].beatRenderArr ?? [], hand);
    }

    void AddVoice(BeatRender[] beats, int hand)
    {
        foreach (BeatRender beat in beats)
        {
            BeatRender copy = beat with { isEmpty = 1, beatRenderIndex = hand };
            addPoint(copy, default);
            if (copy.pitchArr is not { Length: > 0 }) continue;
            // A silent point of no hand and no length puts the voice's keys out.
            addPoint(new BeatRender { isEmpty = 1, beatRenderIndex = -1, beatOffsetWidth = beat.beatOffsetWidth + beat.beatWidth }, copy);
        }
    }

    void addPoint(BeatRender beat, BeatRender preBeatRender)
    {
        // Other instruments have notes for which the piano has no key.
        beat.pitchArr = Array.FindAll(beat.pitchArr ?? [], pitch => pitch - PianoKeys.LowestPitch is >= 0 and < PianoKeys.Count);
        if (!pointDic.TryGetValue((int)beat.beatOffsetWidth, out PointBean point))
        {
            point = pointDic[(int)beat.beatOffsetWidth] = new PointBean { startPiont = beat.beatOffsetWidth };
            if (beat.beatRenderIndex == 0) (point.speed, point.startTime) = (beat.beatWidth / beat.beatTime, beat.beatOffsetTime);
        }
        point.beatRenderArr.Add(beat);
        point.preBeatRenderArr.Add(preBeatRender);
        point.pitchArrLength += beat.pitchArr.Length;
        point.endPiont = MathF.Max(point.endPiont, beat.beatOffsetWidth + beat.beatWidth);
    }
}
