using com.quorble.BGT.structs;
using com.quorble.MusicalNotation;

namespace CSGames;

/// <summary>The silent staff of the bar-line game. It knows where the gaps between the notes are.</summary>
public sealed class DragMNCommonLayer : MusicalNotationGameLayer
{
    /// <summary>The first note stands so far from the left, or further where the signs of the key come before it too.</summary>
    const float FirstNote = 150;
    const float WithoutKey = 56, WithKey = 38;
    public const float StaffSpace = 30;
    const float NoteWidth = 50;
    /// <summary>The scroll bar's way down, where it leaves the words free.</summary>
    const float BelowLyrics = 38;

    /// <summary>The one made last.</summary>
    public static DragMNCommonLayer mnLayer { get; private set; }

    /// <summary>Clef, key and time stand so much closer together than in scores of several lines.</summary>
    float Slack => Track.measureRenderArr[0].key % 10 == 0 ? WithoutKey : WithKey;

    TrackRender Track => getTrackRender(curTrackIndex);
    IEnumerable<BeatRender> TrackBeats => Track.beatRenderArr.Take(Track.beatRenderLength);
    IEnumerable<MeasureRender> TrackMeasures => Track.measureRenderArr.Take(Track.measureRenderLength);

    public int Numerator => Track.measureRenderArr[0].numerator;
    public int Denominator => Track.measureRenderArr[0].denominator;

    protected override void OnCreated()
    {
        base.OnCreated();
        mnLayer = this;
    }

    public void initUI()
    {
        initUI(NoteWidth, StaffSpace, 0, 0, false, FirstNote, false, true, false);
        hiddenCursorNode(true);
        RightBeatColor = Color.Parse("#79FF00");
    }

    /// <summary>The demo score stands in for a missing file.</summary>
    public new void initData(string bgtPath)
    {
        base.initData(bgtPath);
        changeTrack(0);
        bool isLong = cursorOffsetWidth + getBeatWidthOffsetArr()[^1] + getBeatWidthArr()[^1] > Rect.Size.x;
        SceneObject scrollBar = GetScrollViewNode().getChildByName("Scrollbar Horizontal");
        scrollBar.Active = isLong;
        scrollBar.Rect.AnchoredPosition = new Vector2(0, -BelowLyrics);
    }

    /// <summary>There is no cursor that the end would have to reach: it stops at the edge, and a short score stands still.</summary>
    protected override void Spread()
    {
        cursorOffsetWidth = MathF.Max(FirstNote, MeasureDrawer(0, curTrackIndex).LineStartWidth() + AccidentalsAt(0) - Slack);
        base.Spread();
        contentNode.setContentSizeX(cursorOffsetWidth + totalWidth);
    }

    public float[] getBeatWidthOffsetArr() => [.. TrackBeats.Select(beat => beat.beatOffsetWidth)];
    public float[] getBeatWidthArr() => [.. TrackBeats.Select(beat => beat.beatWidth)];
    public float[] getMeasureOffsetWidthArr() => [.. TrackMeasures.Select(measure => measure.measureOffsetWidth)];

    /// <summary>For each measure, where the last note before it ends.</summary>
    public float[] getPreMeasureOffsetWidthArr()
    {
        float[] beats = getBeatWidthOffsetArr();
        float wholeRest = MNSpriteSet.Instance.pauseWhole.Pixels.width;
        return [.. TrackMeasures.Select((measure, m) => m == 0 ? 0 : beats[measure.beatOffsetLength - 1] + wholeRest)];
    }

    /// <summary>Where a bar line stands between bare notes, counted from the measure's start.</summary>
    public new float calSplitX(int measure) => _calSplitX(measure, curTrackIndex);
    public new float calTimeSignatureX(float x, int measure) => measure == 0 ? x : calSplitX(measure);

    /// <summary>Whether the child may push the staff stays as it was.</summary>
    public new void setPlayProgress(float progress)
    {
        bool couldScroll = GetScrollViewNode().Get<ScrollView>().Horizontal;
        base.setPlayProgress(progress);
        setEnableScroll(couldScroll);
    }
}
