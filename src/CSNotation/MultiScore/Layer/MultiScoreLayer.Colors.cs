/*
 * Colours the beats by how they were played, lights the drum lights, and moves the judge line with
 * the clock. Beats are looked up by node name in the strip or in a line, so one that is out of
 * view is passed over. Fades and swells carry this layer as their id, by which clearBeatColors and
 * RemoveLine finish them together. For the judge line, _setJudgeLineNode enters a line,
 * ShapeJudgeLine sets height and colour, and MoveJudgeLine sets x from the play time; ScrollToLine
 * then turns the page or sets the goal that Glide approaches step by step.
 */
using CSAppScripts;
using CSUtils;
using StageEngine;

namespace MultiScore;

// Colours of beats, the drum lights, and the judge line.
public sealed partial class MultiScoreLayer
{
    /// <summary>
    /// In seconds; shared by beat colours, both halves of a drum light and the glide to a line.
    /// </summary>
    const float FadeTime = 0.3f;

    public Color rightBeatColor = Color.green, wrongBeatColor = Color.red;
    /// <summary>In a report: too early and too late.</summary>
    public Color blueBeatColor = Color.Parse("00D6F3"), yellowBeatColor = Color.Parse("F3CD00");
    /// <summary>A tap may move the judge line.</summary>
    public bool EnableSelectBeat = true;
    [NotCopied] public HandMode _curHandMode;
    [NotCopied] public SceneObject judgeLineNode, lineHighlightNode;

    bool isJudgeLineClear;
    /// <summary>The content's way to the current line, and the seconds that it still takes.</summary>
    float glideFrom, glideTo, glideLeft;

    public HandMode CurHandMode => _curHandMode;
    static float _radius => CCStaveSpriteSet.Instance.Radius;

    // Beats

    TrackInfor JudgedRowOf(int trackIndex)
    {
        // Rows of the track without lines are passed over. Null means that no row can show judged
        // beats; FindBeatNode checks this, so a caller that got a node from it may use the row
        // unchecked.
        foreach (TrackInfor row in trackInforList)
            if (row.trackIndex == trackIndex && row.HasLines) return row;
        return null;
    }

    /// <summary>Null while the beat is out of view.</summary>
    /// <param name="lineIndex">Not asked for in the strip.</param>
    public SceneObject FindBeatNode(int trackIndex, int voiceIndex, int beatIndex, int microBeatIndex, int lineIndex)
    {
        if (JudgedRowOf(trackIndex) is not { } row) return null;
        // In lines, an index out of range and a line without nodes both give null, as for a beat
        // out of view.
        RowNodes nodes = !HasLines ? row.nodes
            : lineIndex >= 0 && lineIndex < lineNodes.Length ? lineNodes[lineIndex]?.Rows[row.index]
            : null;
        if (nodes == null) return null;
        // Beats of voice 0 hang directly in the row, the others inside their measure with the
        // voice counted from 0. Voice 1, beat 5 in measure 3 is found at ccNode-3/ccNode-0-5.
        return voiceIndex == 0
            ? nodes.beatContentNode.getChildByName(CCNode.NameOf(beatIndex))
            : nodes.measureContentNode.getChildByName($"ccNode-{MeasureOf(microBeatIndex)}/ccNode-{voiceIndex - 1}-{beatIndex}");
    }

    /// <param name="status">From 1 on right, 0 wrong, below 0 not judged.</param>
    /// <param name="showReportColor">Asks the owner for the colour instead.</param>
    public void changeBeatNodeColor(
        int status, int trackIndex, int voiceIndex, int beatIndex, int microBeatIndex, bool doTween, int lineIndex, bool showReportColor)
    {
        SceneObject node = FindBeatNode(trackIndex, voiceIndex, beatIndex, microBeatIndex, lineIndex);
        if (node == null) return;
        // Without onMNBeatCreateDelegate the report falls through to the layer's own colours, for
        // the other voices too.
        if (showReportColor && onMNBeatCreateDelegate != null)
        {
            if (voiceIndex == 0) onMNBeatCreateDelegate(trackIndex, beatIndex, node);
            else onVoiceBeatCreateDelegate?.Invoke(trackIndex, MeasureOf(microBeatIndex), voiceIndex, beatIndex, node);
        }
        else if (JudgedRowOf(trackIndex).IsStaff) Paint(node, ColorOf(status), doTween);
        else CCBeatNode.ShowStatus(node, Math.Max(status, -1));
    }

    /// <param name="showPlayResultMode">Tells early and late beats from timely ones.</param>
    public void changeBeatNodeObjColor(SceneObject node, int status, bool showPlayResultMode)
    {
        if (node == null) return;
        // With showPlayResultMode, 1 turns blue and 4 yellow, while 2 and 3 stay green; without it
        // all four are green.
        Color color = (showPlayResultMode, status) switch
        {
            (true, 1) => blueBeatColor,
            (true, 4) => yellowBeatColor,
            _ => ColorOf(status)
        };
        Paint(node, color, doTween: false);
    }

    Color ColorOf(int status) => status switch { < 0 => Color.black, 0 => wrongBeatColor, _ => rightBeatColor };

    void Paint(SceneObject beat, Color color, bool doTween)
    {
        for (int i = 0; i < beat.Transform.ChildCount; i++)
        {
            SceneObject piece = beat.Transform.Child(i).Object;
            if (!piece.Name.EndsWith("doColor", StringComparison.Ordinal)) continue;
            Image head = piece.Get<Image>();
            // A fade still running would go on writing its own colour over the new one.
            Tween.Kill(head);
            if (doTween && head.Color != color) Tween.Color(head, color, FadeTime).SetId(this);
            else head.Color = color;
        }
    }

    /// <param name="showReportColor">Lets the owner colour each beat instead.</param>
    public void clearBeatColors(bool showReportColor)
    {
        if (!HasScore) return;
        // This also ends the swelling of a drum light, which runs on its transform and is not
        // reached by the Kill on its image in doRedLight.
        Tween.Complete(this, false);
        if (!HasLines)
        {
            // Only the stretch around the view is cleared. With ContentX at -500 and an offset of
            // 100, it begins at 400.
            float from = -ContentX - CURSOR_OFFSET_WIDTH;
            int last = RowSearch.IndexAt(Main.microBeatWidthOffsetArr, from + contentSize.x * reuseScale);
            for (int m = RowSearch.IndexAt(Main.microBeatWidthOffsetArr, from); m <= last; m++) Clear(m, -1);
        }
        foreach (LineInfor line in multipleLineRenderArr)
            for (int m = line.microBeatStartIndex; m <= line.microBeatEndIndex && lineNodes[line.index] != null; m++) Clear(m, line.index);

        void Clear(int microBeat, int line)
        {
            // Triples of track, voice and beat: 0, 0, 7, 0, 1, 2 names beat 7 of voice 0 and beat
            // 2 of voice 1, both in track 0.
            int[] beats = Main.microBeatIndexArrArr[microBeat];
            for (int i = 0; i + 2 < beats.Length; i += 3)
                changeBeatNodeColor(-1, beats[i], beats[i + 1], beats[i + 2], microBeat, !HasLines, line, HasLines && showReportColor);
            LightMeasure(beats, line, resetFlag: true);
        }
    }

    // Drum lights

    void LightMeasure(int[] beats, int line, bool resetFlag)
    {
        if (_curScoreType != ScoreType.JazzDrum) return;
        // Only voice 0 of track 0 is asked, and only the first beat of a measure, the one over
        // which JDBeatNode draws a light.
        for (int i = 0; i + 2 < beats.Length; i += 3)
            if (beats[i] == 0 && beats[i + 1] == 0 && getBeatRender(0, beats[i + 2]).beatInMeasureIndex == 0)
                doRedLight(0, beats[i + 2], line, resetFlag);
    }

    /// <param name="resetFlag">Only lights it again; otherwise it swells and goes out.</param>
    public void doRedLight(int trackIndex, int beatIndex, int lineIndex, bool resetFlag)
    {
        // The micro-beat may be 0 here, because FindBeatNode uses it only for voices above 0.
        SceneObject beat = FindBeatNode(trackIndex, 0, beatIndex, 0, lineIndex);
        SceneObject light = beat == null ? null : beat.getChildByName(JDBeatNode.RED_LIGHT_NODE_NAME);
        if (light == null) return;
        Image image = light.Get<Image>();
        Tween.Kill(image);
        // An earlier run may have left the light transparent, so it starts from full white each
        // time.
        image.Color = Color.white;
        if (resetFlag) return;
        // It swells during the first 0.3 seconds; the delay below puts the fading into the 0.3
        // seconds after that.
        Tween.PunchScale(light.Transform, new Vector3(1.5f, 1.5f, 0), FadeTime).SetId(this);
        Tween.Color(image, Color.white.WithAlpha(0), FadeTime).SetDelay(FadeTime).SetId(this);
    }

    // The judge line

    public void setJudgeLineNodeActive(bool isActive)
    {
        if (judgeLineNode == null) return;
        judgeLineNode.Active = isActive;
        ShapeJudgeLine();
    }

    /// <summary>For a picture of the score.</summary>
    public void hiddenJudgeLineNode()
    {
        setJudgeLineNodeActive(false);
        EnableSelectBeat = false;
    }

    /// <summary>It walks on unseen.</summary>
    public void hiddenJudeLineNode(bool isHidden)
    {
        // Kept as a flag and drawn as alpha 0, because _setJudgeLineNode makes the node active
        // again at each line.
        isJudgeLineClear = isHidden;
        ShapeJudgeLine();
    }

    public void setHandMode(HandMode handMode)
    {
        _curHandMode = handMode;
        ShapeJudgeLine();
    }

    /// <summary>Shows the judge line where the clock stands in this line, and brings the line into view.</summary>
    void _setJudgeLineNode(int lineIndex)
    {
        // Set before the return for chord tabs, since CurLine reads it whatever the score type.
        curLineIndex = lineIndex;
        if (_curScoreType == ScoreType.ChordTabs) return;
        // Made at the first call and kept; until then the other judge line methods find null and
        // do nothing.
        if (judgeLineNode == null)
        {
            lineHighlightNode = RowNodes.Field(contentNode, "lineHighlightNode", Highlight).Object;
            judgeLineNode = RowNodes.Field(contentNode, "judgeLineNode", Orange).Object;
        }
        Vector2 corner = CornerOf(CurLine);
        Put(lineHighlightNode, corner.x, corner.y, FullWidth, CurLine.lineHeight);
        lineHighlightNode.Active = CurPlayMode == MultiScorePractice.PlayMode.Section;
        setJudgeLineNodeActive(true);
        ScrollToLine();
    }

    void ShapeJudgeLine()
    {
        if (judgeLineNode == null || !HasScore) return;
        // With two staves of one kind, LeftHand spans row 1 alone, RightHand row 0 alone, and any
        // other mode both. Otherwise the line spans row 0 only.
        bool hasTwo = HasTwoRowsOf(TrackType.MusicalNotation) || HasTwoRowsOf(TrackType.JazzDrum);
        TrackInfor upper = trackInforList[hasTwo && _curHandMode == HandMode.LeftHand ? 1 : 0];
        TrackInfor lower = trackInforList[hasTwo && _curHandMode != HandMode.RightHand ? 1 : 0];
        // Reaches one Space above the upper row and one below the lower. With tops 0 and 150, a
        // row height of 40 and a Space of 20 it is 150 + 40 - 0 + 40 = 230.
        float height = lower.top + lower.trackContentHeight - upper.top + 2 * Space;
        Put(judgeLineNode, 0, CornerOf(CurLine).y - upper.top + Space, _radius, height);
        judgeLineNode.Get<Image>().Color = Orange.WithAlpha(isJudgeLineClear ? 0 : 0.5f);
        MoveJudgeLine();
    }

    void MoveJudgeLine()
    {
        // A run may begin a moment before its line, and end a moment after it.
        float start = _offsetTimeWithMicroBeatIndex(CurLine.microBeatStartIndex);
        // Stops just short of the next line's first micro-beat, whose place belongs to that line.
        // Math.Clamp throws if end is below start, so a line must last longer than this
        // millisecond.
        float end = _offsetTimeWithMicroBeatIndex(CurLine.microBeatEndIndex + 1) - 0.001f;
        curContentX = CURSOR_OFFSET_WIDTH + Clock.PlaceAt(Math.Clamp(curPlayTime, start, end));
        float x = CornerOf(CurLine).x + curContentX + (MainRow.trackType == TrackType.GuitarTabs ? _radius / 2 : 0);
        // Only x changes; ShapeJudgeLine has set y for the line and hand.
        judgeLineNode.Rect.AnchoredPosition = judgeLineNode.Rect.AnchoredPosition with { x = x };
    }

    void ScrollToLine()
    {
        if (_showMode == ShowMode.Page)
        {
            if (CurLine.page != _curMovePage) _moveToPage(CurLine.page);
            return;
        }
        if (totalHeight < ViewHeight) return;
        // The line goes to the top of the view, but not past the end of the content: with 1000 in
        // all, a view of 400, a line at 700 and a margin of 50, it is 600 and not 650.
        float y = MathF.Max(0, MathF.Min(totalHeight - ViewHeight, CurLine.linePositionY - topMargin));
        // A swing left over from the user's drag would pull against the glide.
        scrollRect.StopMovement();
        (glideFrom, glideTo, glideLeft) = (ContentY, y, y == ContentY ? 0 : FadeTime);
    }

    /// <summary>By hand, because a tween would allocate at every line of a run.</summary>
    void Glide()
    {
        if (glideLeft <= 0) return;
        glideLeft = MathF.Max(0, glideLeft - Time.Delta);
        // Falls from 1 to 0, and its square slows the arrival: from 0 to 200, half the time brings
        // the content to 150.
        float rest = glideLeft / FadeTime;
        contentNode.setPosition(ContentX, glideTo + (glideFrom - glideTo) * rest * rest);
    }
}
