using CSAppScripts;
using StageEngine;

namespace com.quorble.MusicalNotation;

// What hosts show, hide and colour.
public partial class MusicalNotationGameLayer
{
    bool hiddenCursorFlag, hiddenStringNodeFlag, hiddenMeasureSplitFlag, hiddenMeasureEffectFlag, hiddenMeasureKeyAndTimeFlag;
    bool drawPosLine = true, emptyIsDog, isCustomCursor;
    float dogScale = 0.4f;

    public Color RightBeatColor { get; set; } = new(0, 1, 0);
    public Color WrongBeatColor { get; set; } = new(1, 0, 0);

    bool IsNumbered => trackType == MultiScore.TrackType.NumberedNotation;
    protected override bool ShowsLines => !IsNumbered && !hiddenStringNodeFlag && !MULTIPLE_LINE_MODE;
    protected override bool ShowsClefs => !IsNumbered && !hiddenMeasureKeyAndTimeFlag;
    protected override bool ShowsMarks => !IsNumbered;
    protected override bool KeepsWordsClear => combineFlag;
    protected override float LyricsScale => IsNumbered ? 1.5f : 1;
    protected override float HeadWidth => IsNumbered ? 6 * CCStaveSpriteSet.Instance.Radius : base.HeadWidth;
    protected override float StaffDistance => MULTIPLE_LINE_MODE ? TRACK_SPACE_HEIGHT + 4 * Space : TRACK_SPACE_HEIGHT;

    protected override void showPart2(bool isShow)
    {
        base.showPart2(isShow);
        if (!isCustomCursor) cursorNode.setContentSizeY(isShow ? 500 : 200);
    }

    // Switches

    public void hiddenCursorNode(bool hidden)
    {
        hiddenCursorFlag = hidden;
        cursorNode.Active = !hidden;
    }

    /// <summary>The staff lines.</summary>
    public void hiddenStringNode(bool hidden)
    {
        hiddenStringNodeFlag = hidden;
        upper.Lines.Active = lower.Lines.Active = ShowsLines;
    }

    public void hiddenBeatNode(bool hidden) => upper.Beats.Active = lower.Beats.Active = !hidden;
    public void hiddenMeasureNode(bool hidden) => upper.Measures.Active = lower.Measures.Active = !hidden;
    public void hiddenLyricsNode(bool hidden) => upper.Lyrics.Active = lower.Lyrics.Active = !hidden;

    // Hiding one staff shows the other.
    public void HiddenBeatNodeByIndex(int index, bool hidde) => Choose(upper.Beats, lower.Beats, index, hidde);
    public void hiddenMeasureNodeByIndex(int index, bool hidden) => Choose(upper.Measures, lower.Measures, index, hidden);
    public void hiddenLyricsNodeByIndex(int index, bool hidde) => Choose(upper.Lyrics, lower.Lyrics, index, hidde);
    static void Choose(SceneObject first, SceneObject second, int index, bool hidden) =>
        (first.Active, second.Active) = index == 1 ? (hidden, !hidden) : (!hidden, hidden);

    /// <summary>Beams and tuplets of measures that come into view later. Their short notes have flags then.</summary>
    public void hiddenMeasureEffect(bool hidden) => hiddenMeasureEffectFlag = hidden;
    /// <summary>Clefs and signatures of measures that come into view later.</summary>
    public void hiddenMeasureKeyAndTimeNode(bool hidden) => hiddenMeasureKeyAndTimeFlag = hidden;

    public void hiddenMeasureSplitNode(bool hidden)
    {
        hiddenMeasureSplitFlag = hidden;
        ReloadStave();
    }

    /// <summary>The bar lines before these measures stay away, in scores that are read from now on.</summary>
    public void setHiddenMeasureIndexArr(int[] measures) => _mnMeasureNode.hiddenMeasureIndexList = [.. measures];

    /// <summary>Between two staves, words that would lie on the lowest notes of the upper one move down.</summary>
    public void setLyricsOffset(float y)
    {
        if (combineFlag && !IsNumbered) y = MathF.Min(y, LowestHead - _mnLyricsNode.Top);
        upper.Lyrics.setPositionY(y);
        lower.Lyrics.setPositionY(y);
    }

    /// <summary>The lower edge of the upper staff or of its lowest note.</summary>
    float LowestHead => Main.beatRenderArr.Min(static beat => beat.isEmpty == 1 ? 0 : Math.Min(0, beat.minPositionIndex - 1)) * Space / 2;

    /// <summary>
    /// Height of the words from the bottom line, before the offset;
    /// null goes by the size of the staff. For scores that are read from now on.
    /// </summary>
    public void SetLyricsRow(float? y) => _mnLyricsNode.rowY = y;

    public void SetDrawPosLine(bool draws) => drawPosLine = draws;
    public void EmptyISDog(bool isDog, float _dogScale) => (emptyIsDog, dogScale) = (isDog, _dogScale);

    public void SetCursorNodeSprite(Sprite sprite, Color color, bool _isCustomCursor)
    {
        isCustomCursor = _isCustomCursor;
        Image image = cursorNode.Get<Image>();
        (image.Color, image.Sprite) = (color, sprite);
        if (sprite != null) image.SetNativeSize();
        else cursorNode.setContentSizeX(4);
    }

    public void SetScrollViewNodeSprite(Color color) { }

    public void SetScrollViewNodeState(bool state)
    {
        foreach (Image image in scrollViewRect.Object.GetAllInChildren<Image>()) image.Enabled = state;
    }

    /// <summary>True shows them.</summary>
    public void HideSectionBgTipContentNode(bool isHide) => upper.SectionTips.Active = isHide;

    // Drawing order

    public void SetSectionBgTipContentNodeCanvas(bool enable, int order)
    {
        upper.SectionTips.Active = true;
        SetOrder(upper.SectionTips, enable, order);
    }
    public void SetStringContentNodeCanvas(bool enable, int order) => SetOrder(upper.Lines, enable, order);
    public void SetCursorNodeCanvas(bool enable, int order) => SetOrder(cursorNode, enable, order);

    static void SetOrder(SceneObject node, bool enable, int order)
    {
        Canvas canvas = node.GetOrAdd<Canvas>();
        (canvas.OverrideSorting, canvas.Order) = (enable, order);
    }

    /// <summary>At the start of the score, from the left edge of the strip.</summary>
    public float ClefLeft => cursorOffsetWidth + headLeft;

    /// <summary>
    /// Shows the start of the score with clef and key. Where they would begin left of the screen, score and cursor stand further right,
    /// the cursor in the middle at most. For one endless line.
    /// </summary>
    /// <param name="covered">So much of the screen's left side is hidden.</param>
    /// <returns>The part of their size that the lines may have for all to be in view; 1 when it is.</returns>
    public float RevealClef(UiRect screen, float covered = 0)
    {
        const float Margin = 12, Brace = 2.2f;
        float PlaceOf(float x) => Transform.ToLocalPoint(screen.ToWorldPoint(new Vector3(x, 0))).x - Rect.LocalRect.xMin;
        JumpTo(0);
        float left = PlaceOf(screen.LocalRect.xMin + covered), cursor = givenCursorOffset, part = 1;
        if (ShowsClefs && upper.Measures.Active && cursor + headLeft < left)
        {
            left += combineFlag ? Brace * Space : Margin;
            cursor = MathF.Min(left - headLeft, MathF.Max(cursor, PlaceOf(screen.LocalRect.Center.x)));
            part = MathF.Min(1, (cursor - left) / -headLeft);
        }
        if (cursor == cursorOffsetWidth) return part;
        cursorOffsetWidth = cursor;
        cursorNode.setPositionX(cursor);
        Spread();
        return part;
    }

    // Parts for hosts

    /// <summary>Null while the beat is out of view.</summary>
    public SceneObject GetBeatNode(int trackIndex, int beatIndex) => BeatNode(SlotOf(trackIndex), beatIndex);
    public SceneObject GetCursorNode() => cursorNode;
    public SceneObject GetcontentNode() => contentNode;
    public SceneObject GetScrollViewNode() => scrollViewRect.Object;
    public SceneObject GetbeatContentNode(int index) => index switch { 0 => upper.Beats, 1 => lower.Beats, _ => null };
    public SceneObject GetstringContentNode1() => upper.Lines;
    public SceneObject GetstringContentNode2() => lower.Lines;
    public SceneObject GetLyricsContentNode() => upper.Lyrics;
    public SceneObject GetMeasureNode1() => upper.Measures;
    public SceneObject GetMeasureNode2() => lower.Measures;
    public SceneObject GetstaveLeftNode() => staveLeftNode;

    // Colours

    /// <summary>
    /// Colours the heads of a beat, and of those that are tied to it, while they are in view: right from status 1 on, wrong for 0, as
    /// written for -1.
    /// </summary>
    public void changeBeatNodeColor(int status, int beatIndex, int trackIndex, bool doTween)
    {
        if (isTeacherSing || trackIndex < 0 || trackIndex != curTrackIndex && trackIndex != combineTrackIndex) return;
        if (Stroke.IsTied(TrackOf(trackIndex), beatIndex + 1)) changeBeatNodeColor(status, beatIndex + 1, trackIndex, doTween);
        SceneObject node = MULTIPLE_LINE_MODE ? BeatInLines(SlotOf(trackIndex), beatIndex) : BeatNode(SlotOf(trackIndex), beatIndex);
        if (node == null) return;

        ref BGT.structs.BeatRender beat = ref TrackOf(trackIndex).beatRenderArr[beatIndex];
        if (ChangeBeatColorEvent != null)
        {
            ChangeBeatColorEvent(status, node, beat, beatIndex, trackIndex);
            return;
        }
        Colour(node, "doColor", status >= 1 ? RightBeatColor : status == 0 ? WrongBeatColor
            : status == -1 && isGameMode && beat.isEmpty != 1
                ? MNBeatNode.GameHeadColor(beat, beat.noteRenderArr[0], GetMeasureRender(trackIndex, beat.measureRenderIndex).key)
                : Color.black);
    }

    static void Colour(SceneObject node, string nameEnd, Color color) => ForHeads(node, nameEnd, color, PanelExtends.setColor);

    /// <summary>For stored statuses: 999 and -1000 are marks that hosts leave for beats without a result.</summary>
    public Color GetStatusColor(int status, Color defualtColor)
    {
        return status switch
        {
            >= 1 and <= 5 => new Color(0, 1, 0),
            999 => IsNumbered ? Color.white : new Color(0.5f, 0.5f, 0.5f),
            -1000 => IsNumbered ? Color.white : Color.black,
            _ => new Color(1, 0, 0),
        };
    }

    public void resetBeatsColor()
    {
        if (beatColorsMap != null) return;
        ForVisibleBeats((slot, beat) => changeBeatNodeColor(-1, beat, TrackIn(slot), false));
        if (!MULTIPLE_LINE_MODE) return;
        foreach (MultipleLineRender line in multipleLineRenderArr.AsSpan(lineRow.First..(lineRow.Last + 1)))
            for (int slot = 0; slot < SlotCount; slot++)
                for (int i = line.beatStartIndexArr[slot]; i <= line.beatEndIndexArr[slot]; i++)
                    changeBeatNodeColor(-1, i, TrackIn(slot), false);
    }
}
