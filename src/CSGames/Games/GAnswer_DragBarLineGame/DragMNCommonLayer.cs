using com.quorble.BGT.structs;
using com.quorble.MusicalNotation;

namespace CSGames;

/// <summary>The silent staff of the bar-line game. The shared strip beside it draws and scrolls; this one knows where the gaps are.</summary>
public sealed class DragMNCommonLayer : Component
{
    /// <summary>The first note stands here; the clef and the time come before it.</summary>
    public const float cursorOffsetWidth = 150;
    public const float spaceHeight = 30;
    const float NoteWidth = 50;

    MusicalNotationGameLayer Strip => Get<MusicalNotationGameLayer>();
    TrackRender Track => getTrackRender(curTrackIndex);

    public int curTrackIndex => Strip.CurTrackIndex;
    public UiRect contentNode => Strip.GetcontentNode().Rect;
    public int Numerator => Track.measureRenderArr[0].numerator;
    public int Denominator => Track.measureRenderArr[0].denominator;
    public int Tempo => Strip.Tempo;

    public void initUI()
    {
        Strip.initUI(NoteWidth, spaceHeight, 0, 0, false, cursorOffsetWidth, false, true, false);
        Strip.hiddenCursorNode(true);
        Strip.RightBeatColor = Color.Parse("#79FF00");
    }

    public void setHiddenMeasureIndexArr(int[] measures) => Strip.setHiddenMeasureIndexArr(measures);

    /// <summary>The demo score stands in for a missing file.</summary>
    public void initData(string bgtPath)
    {
        Strip.initData(bgtPath);
        Strip.changeTrack(0);
        bool isLong = cursorOffsetWidth + getBeatWidthOffsetArr()[^1] + getBeatWidthArr()[^1] > Rect.Size.x;
        Strip.GetScrollViewNode().getChildByName("Scrollbar Horizontal").Active = isLong;
    }

    public TrackRender getTrackRender(int index) => Strip.getTrackRender(index);
    public float[] getBeatWidthOffsetArr() => [.. Beats.Select(beat => beat.beatOffsetWidth)];
    public float[] getBeatWidthArr() => [.. Beats.Select(beat => beat.beatWidth)];
    public float[] getMeasureOffsetWidthArr() => [.. Measures.Select(measure => measure.measureOffsetWidth)];

    /// <summary>For each measure, where the last note before it ends.</summary>
    public float[] getPreMeasureOffsetWidthArr()
    {
        float[] beats = getBeatWidthOffsetArr();
        float wholeRest = MNSpriteSet.Instance.pauseWhole.Pixels.width;
        return [.. Measures.Select((measure, m) => m == 0 ? 0 : beats[measure.beatOffsetLength - 1] + wholeRest)];
    }

    /// <summary>Where a measure's bar line stands, counted from the measure's start.</summary>
    public float calSplitX(int measure) => Strip._calSplitX(measure, curTrackIndex);
    public float calTimeSignatureX(float x, int measure) => measure == 0 ? x : calSplitX(measure);

    IEnumerable<BeatRender> Beats => Track.beatRenderArr.Take(Track.beatRenderLength);
    IEnumerable<MeasureRender> Measures => Track.measureRenderArr.Take(Track.measureRenderLength);

    public void Reset() => Strip.Reset();
    public void setEnableScroll(bool enable) => Strip.setEnableScroll(enable);
    public float getPlayProgress() => Strip.getPlayProgress();

    public void setPlayProgress(float progress)
    {
        bool couldScroll = Strip.GetScrollViewNode().Get<ScrollView>().Horizontal;
        Strip.setPlayProgress(progress);
        setEnableScroll(couldScroll);
    }
}
