/*
 * Lays the score out as a page and runs the judge line over it. SpreadLines rebuilds everything:
 * it fits the width, sizes the template line, makes a record for each line and shows those in
 * view, which createLineNode draws on demand. While playing, _moveJudgeLineNode moves the judge
 * line by the clock and _collisionJudgeLine reports what it reaches. Both rely on curLineIndex,
 * which stays valid while that line is out of view and has no node.
 */
using com.quorble.BGT.structs;
using com.quorble.common;
using CSAppScripts;
using CSNotation;
using CSUtils;
using StageEngine;
using StgComm;

namespace com.quorble.MusicalNotation;

// The score as a page: lines below each other, and a judge line that walks along them.
public partial class MusicalNotationGameLayer
{
    const float LeftMargin = 30, RightMargin = 15;
    static readonly string[] LineParts = ["contentNode/part1ContentNode", "contentNode/part2ContentNode"];

    readonly MNLineNode _mnLineNode = new();
    bool MULTIPLE_LINE_MODE;
    float MULTIPLE_LINE_HEIGHT = 400, totalHeight;
    /// <summary>Room for clef, key and time between the margin and a line's first note.</summary>
    float lineStartWidth;
    SceneObject multipleContentNode, lineNode, judgeLineNode;
    MultipleLineRender[] multipleLineRenderArr = [];
    LineRow lineRow;
    int curLineIndex;

    /// <summary>Where the judge line is, as if the lines were laid end to end.</summary>
    float JudgePlace => curLineIndex * multipleWidth + judgeLineNode.getPosition().x;

    sealed class LineRow(MusicalNotationGameLayer strip) : StripRow(strip.multipleContentNode, "", strip.createLineNode)
    {
        protected override string NameAt(int index) => MNLineNode.LineName(index);

        protected override void Remove(int index)
        {
            // Has to come before the base call, while the judge line can still be taken off the
            // line.
            if (index == strip.curLineIndex) strip.HangJudgeLine(null);
            base.Remove(index);
        }
    }

    // Lines

    void _initLineContentSize()
    {
        // The template and its row are made once; later calls only fit the staff heights and
        // strings to the present Space.
        if (lineNode == null)
        {
            lineNode = Copy(MainAssetsManager.LittleGame.Load<SceneObject>(MNNode.MNGamePrefabPath + "lineNode"),
                multipleContentNode.Transform);
            (lineNode.Name, lineNode.Active) = ("lineNode", false);
            lineRow = new LineRow(this) { HasSpare = true };
        }
        foreach (string part in LineParts)
        {
            lineNode.getChildByName(part).setContentSizeY(4 * Space);
            StripStaff.SetUpLines(lineNode.getChildByName(part + "/stringContentNode"), Space, splitWidth);
        }
    }

    /// <summary>How wide lines may be is known only from a first layout, which tells the widest signatures.</summary>
    void FitLines()
    {
        // Any measure may come to begin a line, so the widest start among all measures of the
        // shown tracks counts for every line.
        float room = 0;
        for (int slot = 0; slot < SlotCount; slot++)
            for (int m = 0; m < Main.measureRenderLength; m++)
                room = MathF.Max(room, MeasureDrawer(m, TrackIn(slot)).LineStartWidth() + AccidentalsAt(m));
        lineStartWidth = room;
        // A content width of 1000 and a room of 80 leave 1000 - 30 - 15 - 80 = 875 for the notes.
        multipleWidth = contentSize.x - LeftMargin - RightMargin - room;
        LayOut(combineFlag ? [curTrackIndex, combineTrackIndex] : [curTrackIndex]);
    }

    void resetLineNode()
    {
        float height = combineFlag ? 8 * Space + TRACK_SPACE_HEIGHT : 4 * Space;
        MULTIPLE_LINE_HEIGHT = height + TRACK_SPACE_HEIGHT;
        lineNode.setContentSize(contentSize.x, MULTIPLE_LINE_HEIGHT);
        SceneObject brace = lineNode.getChildByName("leftBrackets"), content = lineNode.getChildByName("contentNode");
        brace.Active = lineNode.getChildByName(LineParts[1]).Active = combineFlag;
        // Stays at least 8 clear of the left margin's width: a Space of 30 would ask for 33 but
        // gets 22.
        brace.setContentSize(MathF.Min(1.1f * Space, LeftMargin - 8), height);
        content.setContentSize(multipleWidth, height);
        content.setPositionX(LeftMargin + lineStartWidth);
        // The pool gets a copy made after the sizing, as lineNode itself is sized again on the
        // next call.
        ObjectPool.getInstance().createPool("lineNode", 10, Copy(lineNode));
    }

    /// <summary>
    /// Needs the line height that resetLineNode sets. Three lines of 360 get the offsets 0, 360 and
    /// 720 and a total of 1080.
    /// </summary>
    void dealLineRender()
    {
        int lines = Main.multipleLength;
        multipleLineRenderArr = [.. Enumerable.Range(0, lines).Select(LineRecord)];
        lineRow.Offsets = [.. multipleLineRenderArr.Select(line => line.lineOffsetHeight)];
        totalHeight = lines * MULTIPLE_LINE_HEIGHT;
    }

    /// <summary>
    /// A line ends one measure before the next begins, the last one with the score. Starts of 0, 4
    /// and 9 in a score of 12 measures give 0 to 8 in two lines, 0 to 3 and 4 to 8, then 9 to 11.
    /// Beat ranges also include their last index and are kept for each staff, since staves may
    /// differ in their number of beats.
    /// </summary>
    MultipleLineRender LineRecord(int index)
    {
        var line = new MultipleLineRender
        {
            index = index,
            lineHeight = MULTIPLE_LINE_HEIGHT,
            lineOffsetHeight = MULTIPLE_LINE_HEIGHT * index,
            measureStartIndex = Main.multipleIndexArr[index],
            measureEndIndex = (index + 1 < Main.multipleLength ? Main.multipleIndexArr[index + 1] : Main.measureRenderLength) - 1,
        };
        for (int slot = 0; slot < SlotCount; slot++)
        {
            ref TrackRender track = ref TrackOf(TrackIn(slot));
            ref MeasureRender end = ref track.measureRenderArr[line.measureEndIndex];
            int first = line.beatStartIndexArr[slot] = track.measureRenderArr[line.measureStartIndex].beatOffsetLength;
            int last = line.beatEndIndexArr[slot] = end.beatOffsetLength + end.length - 1;
            for (int k = 0; k < BeatMark.Kinds.Length; k++) line.Marks[k][slot] = BeatMark.InLine(track, BeatMark.Kinds[k], first, last);
        }
        return line;
    }

    void SpreadLines()
    {
        // The shown lines belong to the old layout, so they go before any width or record changes.
        lineRow.Clear();
        FitLines();
        totalWidth = Main.totalWidth;
        Clock.Follow(Main, combineFlag);
        MeasurePlaces();
        resetLineNode();
        dealLineRender();
        multipleContentNode.setContentSizeY(totalHeight);
        // A new layout may have fewer lines: index 7 becomes 4 when five are left. This precedes
        // the layout below, where createLineNode compares against it.
        curLineIndex = Math.Min(curLineIndex, multipleLineRenderArr.Length - 1);
        layoutLineWithPoint();
        // Beats may have moved to other places and lines, so the judge line is found again by its
        // time.
        if (judgeLineNode != null) GoToTime(curPlayTime);
    }

    void layoutLineWithPoint() => lineRow.Show(multipleContentNode.getPosition().y, mnRenderInfor.viewHeight);

    public SceneObject createLineNode(int index)
    {
        // One drawer serves all lines, so every field must be set anew before it draws.
        MNLineNode node = _mnLineNode;
        (node.lineRender, node.lineIndex, node.mnLayer) = (multipleLineRenderArr[index], index, this);
        (node.spriteNode, node.spaceHeight, node.curTrackIndex, node.combineTrackIndex) =
            (spriteNode, Space, curTrackIndex, combineTrackIndex);
        node.initLineNode();
        node.drawLineNode(false);

        int last = node.lineRender.measureEndIndex;
        // What the last measure leaves free on the right: a width of 875 with that measure at 700
        // and 150 wide leaves 25.
        float unused = multipleWidth - Main.measureWidthOffsetArr[last] - Main.measureWidthArr[last];
        foreach (string part in LineParts)
        {
            SceneObject strings = node.gameObject.getChildByName(part + "/stringContentNode");
            strings.setPositionOffsetLeft(-lineStartWidth);
            strings.setPositionOffsetRight(unused);
        }
        // A line that comes back into view takes up the judge line that was waiting for it.
        if (index == curLineIndex) HangJudgeLine(node.gameObject);
        return node.gameObject;
    }

    /// <summary>Null while its line is out of view.</summary>
    SceneObject BeatInLines(int slot, int beatIndex)
    {
        SceneObject line = lineRow.Find(Array.FindLastIndex(multipleLineRenderArr, line => line.beatStartIndexArr[slot] <= beatIndex));
        return line == null ? null : line.getChildByName(LineParts[slot] + "/beatContentNode/" + CCNode.NameOf(beatIndex));
    }

    /// <summary>The view never scrolls past the last page, and not at all while the whole score is in it.</summary>
    void _moveLineToTop(int lineIndex)
    {
        // With a total of 1800 and a view of 1000 the limit is 800, so a line at 720 goes to 721
        // but one at 1080 stops at 800.
        float lowest = MathF.Max(0, totalHeight - mnRenderInfor.viewHeight);
        multipleContentNode.setPositionY(MathF.Min(lowest, multipleLineRenderArr[lineIndex].lineOffsetHeight + 1));
        layoutLineWithPoint();
    }

    // The judge line

    /// <param name="trackFlag">0 for a beat of the upper staff.</param>
    public void setJudgeLineNode(int lineIndex, int trackFlag, int beatIndex)
    {
        if (judgeLineNode == null)
        {
            judgeLineNode = NewRect("judgeLineNode", multipleContentNode, new(0, 0), new(0, 1), new(0.5f, 0.5f));
            Picture(judgeLineNode, spriteSet.unit44, new Color(1, 0, 0, 0.5f));
            judgeLineNode.setContentSizeX(2);
        }
        curLineIndex = lineIndex;
        // When the line has no node yet, the judge line is hidden until createLineNode finds
        // curLineIndex matching.
        HangJudgeLine(lineRow.Find(lineIndex));
        judgeLineNode.setPosition(TrackOf(TrackIn(trackFlag)).beatWidthOffsetArr[beatIndex], 0);
    }

    /// <summary>While its line is out of view it waits unseen, so that it does not go into the pool with it.</summary>
    void HangJudgeLine(SceneObject line)
    {
        // Lines are also made and removed before the first setJudgeLineNode, when there is nothing
        // to hang.
        if (judgeLineNode == null) return;
        judgeLineNode.setParent(line == null ? multipleContentNode : line.getChildByName("contentNode"));
        judgeLineNode.Active = line != null;
    }

    void RewindLines()
    {
        if (trackNum == 0) return;
        multipleContentNode.setPosition(0, 0);
        // Shows the first line before the judge line is hung on it.
        layoutLineWithPoint();
        setJudgeLineNode(0, 0, 0);
    }

    void _moveJudgeLineNode()
    {
        Clock.Advance(Time.Delta * speedValue);
        float x = Clock.Place;
        // Moves on by at most one line a call. The line index changes before the scroll, so that a
        // line which only the scroll brings into view picks up the judge line as it is made.
        if (curLineIndex + 1 < multipleLineRenderArr.Length && curPlayTime >= StartTimeOf(curLineIndex + 1))
        {
            setJudgeLineNode(curLineIndex + 1, 0, multipleLineRenderArr[curLineIndex + 1].beatStartIndexArr[0]);
            _moveLineToTop(curLineIndex);
        }
        // Replaces the place of the first beat, which setJudgeLineNode gives on a change of line,
        // with that of the clock.
        judgeLineNode.setPositionX(x);
    }

    float StartTimeOf(int line) => Main.beatTimeOffsetArr[multipleLineRenderArr[line].beatStartIndexArr[0]];

    void _collisionJudgeLine()
    {
        float x = judgeLineNode.getPosition().x, at = JudgePlace - 0.01f;
        EnterMeasureAndPulse(x, at);
        if (at > measurePlaces[^1])
        {
            EndRun();
            return;
        }
        EnterBeats(x, at);
        TellSoundingBeats(x);
    }

    /// <summary>Puts the judge line on the beat that sounds at a time, and counts on from there.</summary>
    void GoToTime(float time)
    {
        // Set first, because Clock.Place is read further down.
        Clock.Time = time;
        for (int slot = 0; slot < SlotCount; slot++)
        {
            int track = TrackIn(slot);
            curBeatIndexArr[track] = RowSearch.IndexAt(TrackOf(track).beatTimeOffsetArr, time);
            nextBeatIndexArr[track] = curBeatIndexArr[track] + 1;
        }
        // The upper staff chooses the line, even after a tap on the lower one.
        int beat = curBeatIndexArr[curTrackIndex];
        setJudgeLineNode(Array.FindLastIndex(multipleLineRenderArr, line => line.beatStartIndexArr[0] <= beat), 0, beat);
        // The time may fall between two beats, so the clock's place replaces that of the beat.
        // JudgePlace below reads this position.
        judgeLineNode.setPositionX(Clock.Place);
        FindMeasureAndPulse(JudgePlace + 0.01f);
    }

    // Taps

    public override void onScrollClick(SceneObject go, PointerEvent eventData)
    {
        if (!MULTIPLE_LINE_MODE)
        {
            base.onScrollClick(go, eventData);
            return;
        }
        if (!_enableSelectBeat || !FingerAt(eventData, out Vector2 finger)) return;
        // Turns the finger's height into a depth below the top of the page: a view 800 high, a
        // finger at 300 and a scroll of 360 give 400 - 300 + 360 = 460.
        float depth = Rect.Size.y / 2 - finger.y + multipleContentNode.getPosition().y;
        int line = _lineOfPointY(depth);
        if (line < 0) return;
        // The lower half of a line counts as the second staff: in a line of 360 that begins at
        // 360, a depth of 460 is the upper staff and 560 the lower.
        int staff = combineFlag && depth - multipleLineRenderArr[line].lineOffsetHeight >= MULTIPLE_LINE_HEIGHT / 2 ? 1 : 0;
        int beat = _findBeatIndexOfX(line, staff, finger.x - LeftMargin - lineStartWidth);
        if (beat < 0) return;
        isGameEnd = false;
        GoToTime(TrackOf(TrackIn(staff)).beatTimeOffsetArr[beat]);
    }

    /// <summary>-1 above the first line.</summary>
    int _lineOfPointY(float y) => y < 0 ? -1 : RowSearch.IndexAt(lineRow.Offsets, y);

    /// <summary>The last beat of a line that begins at or before x; -1 left of the first.</summary>
    int _findBeatIndexOfX(int lineIndex, int trackFlag, float x)
    {
        MultipleLineRender line = multipleLineRenderArr[lineIndex];
        // Offsets start over in each line, so the search must stay among this line's beats. It
        // runs backwards from the last: beats 12 to 24 make a count of 13.
        int last = line.beatEndIndexArr[trackFlag], count = last - line.beatStartIndexArr[trackFlag] + 1;
        return Array.FindLastIndex(TrackOf(TrackIn(trackFlag)).beatWidthOffsetArr, last, count, offset => offset <= x);
    }
}
