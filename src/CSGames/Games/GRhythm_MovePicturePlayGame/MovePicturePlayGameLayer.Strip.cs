using com.quorble.BGT;
using com.quorble.BGT.structs;
using com.quorble.common;
using CSNotation;

namespace CSGames;

// The score as a row of cards, with its words below.
public sealed partial class MovePicturePlayGameLayer
{
    const float spaceHeight = 16, baseNoteWidth = 100;
    /// <summary>Of a whole note's head, which the bar line between two measures leaves room for.</summary>
    const float HeadWidth = 27;
    /// <summary>From which the first segment is measured when segments are given in beats.</summary>
    const int startBeatIndex = 6;

    [TemplateField] SceneObject beatContentNode, lyricsContentNode, cardPattern, lyricPattern, contentPanel, cursorNode;

    /// <summary>Measures of each segment; or the beats between them, when <see cref="isNeedNoteSection"/> is 1.</summary>
    [NotCopied] public int[] eachSegmentNumsArr = [];
    [NotCopied] public int isNeedNoteSection = -1;

    PooledWindow cards, lyrics;
    MovePictureNode cardDrawer;
    MovePictureLyricsNode lyricDrawer;
    float[] eachSegmentContentPosXArr = [0];
    int pictureType = PictureCard.NoteValues;
    bool isStave;

    BeatRender[] Beats => Main.beatRenderArr;
    static bool IsRest(in BeatRender beat) => beat.isEmpty == 1 || beat.pitchArr is not { Length: > 0 };

    void initData(string bgtPath)
    {
        cursorOffsetWidth = ScreenResolution.width / 3f;
        cursorNode.setPositionX(cursorOffsetWidth);
        contentSize = new Vector2(ScreenResolution.width, 4 * spaceHeight);
        cardDrawer = new()
        {
            spaceHeight = spaceHeight,
            cursorOffsetWidth = cursorOffsetWidth,
            pictureType = pictureType,
            isStave = isStave,
        };
        lyricDrawer = new() { cursorOffsetWidth = cursorOffsetWidth };
        cards ??= new PooledWindow(cardPattern, beatContentNode, DrawCard) { HasSpare = true };
        lyrics ??= new PooledWindow(lyricPattern, lyricsContentNode, DrawLyric);

        SharedEngine.Scores.Claim(this);
        int words = BGTParse.parse(File.Exists(bgtPath) ? bgtPath : Platform.PackagedFolder + "/bgt/demo.bgt", new BgtConfig(0))
            .lyricsTrackIndex;
        var layout = new RenderInfor
        {
            viewWidth = contentSize.x,
            viewHeight = contentSize.y,
            spaceHeight = spaceHeight,
            baseNoteWidth = baseNoteWidth,
            type = 1,
        };
        MusicScoreRender render = BGTParse.render(layout, words > 0 ? [0, words] : [0]);
        WrittenPitch.Take(render.trackRenderArr);
        TakeScore(render, BGTParse.currentMSRenderPtr(), 0);
        strokes = Stroke.Of(Main);
        touches = new StrokeJudge(strokes, StrokeWindow.Around(0.2f, StrokeWindow.HalfWay));
        Spread();
        eachSegmentContentPosXArr = StripSegments.Starts(0, GetEachSegmentWidth());
        sound.ClearBacking();
        onResetVideoCallback?.Invoke();
    }

    float[] GetEachSegmentWidth() => isNeedNoteSection == 1
        ? StripSegments.ByBeats(Main, startBeatIndex, [.. eachSegmentNumsArr.Skip(1)])
        : StripSegments.ByMeasures(Main, 0, eachSegmentNumsArr, _calSplitX);

    float _calSplitX(int measure) =>
        measure == 0
            ? 0
            : -MathF.Min((Beats[Main.measureRenderArr[measure].beatOffsetLength - 1].beatWidth - HeadWidth) / 2, baseNoteWidth);

    protected override void MakeRows(int slot, int trackIndex)
    {
        cards.Clear();
        lyrics.Clear();
        cards.Offsets = Main.beatWidthOffsetArr;
        int words = musicScoreRender.lyricsTrackIndex;
        cardDrawer.hasWords = words >= 0;
        lyrics.Offsets = words < 0 ? null : TrackOf(words).lyricsWidthOffsetArr;
    }

    protected override void FollowScroll()
    {
        float from = -(ContentX + cursorOffsetWidth);
        cards.Show(from, contentSize.x);
        lyrics.Show(from, contentSize.x);
    }

    /// <summary>Draws all cards anew, with a place of the score under the cursor.</summary>
    void reload(float place)
    {
        MakeRows(0, 0);
        JumpTo(place);
        touches.Begin(curPlayTime);
    }

    /// <summary>For a slider: the standing strip goes there.</summary>
    public void OnSliderChange(float value)
    {
        if (isRun == 0) JumpTo(Math.Clamp(value, 0, 1) * totalWidth);
    }

    public void onScrollviewChanged(Vector2 point) => FollowContent();

    bool DrawCard(SceneObject node, int index)
    {
        if (IsRest(Beats[index])) return false;
        (cardDrawer.gameObject, cardDrawer.resultDic) = (node, isGameEnd ? resultIndexDic : null);
        cardDrawer.drawBeatNode(Beats[index], Main.measureRenderArr[Beats[index].measureRenderIndex].key);
        return true;
    }

    bool DrawLyric(SceneObject node, int index)
    {
        lyricDrawer.gameObject = node;
        ref TrackRender words = ref TrackOf(musicScoreRender.lyricsTrackIndex);
        float[] starts = words.lyricsWidthOffsetArr;
        return lyricDrawer.drawLyricsNode(words.lyricsRenderArr[index], index + 1 < starts.Length ? starts[index + 1] : words.totalWidth);
    }

    /// <summary>Null while it is out of view.</summary>
    PictureCard CardOf(int index) => cards.Find(index) is { } node ? node.Get<PictureCard>() : null;

    /// <param name="isSlider">The child may scroll the strip there.</param>
    void SetBeatContent(SceneObject parent, bool isSlider)
    {
        scrollViewRect.Transform.SetParent(parent.Transform, false);
        AllowDrag(isSlider);
        pianoToggle.Object.Active = !isSlider;
    }
}
