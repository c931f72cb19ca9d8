/*
 * Draws a short excerpt of the manager's score, stretched to fill the component's rectangle. init
 * must run first, because it stores the manager and the size that all drawing relies on. Each of
 * showChords, showMeasures and showBeats calls Take, which cuts the excerpt anew and replaces the
 * drawers. The methods that create single nodes take indices of the whole score and subtract where
 * the last excerpt began, so they only suit elements of that excerpt.
 */
using com.quorble.BGT.structs;
using CSAppScripts;
using StageEngine;

namespace CSNotation;

/// <summary>A question or an answer as a few measures of tablature that fill its rectangle.</summary>
public sealed class CCStaveFragment : Component
{
    [TemplateField] SceneObject stringContentNode, contentNode, chordNode;

    StaveMultipleChoiceManager smcManager;
    /// <summary>
    /// Measured once in init; a rectangle that is resized later needs another init.
    /// </summary>
    Vector2 contentSize;
    /// <summary>The measures shown last as a track of their own, and where it begins in the score.</summary>
    TrackRender shown;
    /// <summary>
    /// Offsets from score indices to excerpt indices. Only Take writes them, together with shown
    /// and drawers, and they are valid only as a set.
    /// </summary>
    int firstMeasure, firstBeat, firstChord;
    TabDrawers drawers;

    /// <summary>Draws the strings and takes away what was shown before.</summary>
    public void init(StaveMultipleChoiceManager manager)
    {
        (smcManager, contentSize) = (manager, Rect.Size);
        dealStringContentNode(manager.curStringNum, manager.renderInfor.spaceHeight);
        float stringsHeight = manager.renderInfor.spaceHeight * manager.curStringNum;
        // Centres the strings: with a height of 200 and six strings spaced 25 apart, the block is
        // 150 high, begins at 25, and the chord diagrams sit at 185.
        float bottom = (contentSize.y - stringsHeight) / 2;
        stringContentNode.setPositionY(bottom);
        contentNode.setPositionY(bottom);
        chordNode.setPositionY(bottom + stringsHeight + 10);
        contentNode.removeAllChildren();
        chordNode.removeAllChildren();
    }

    public void dealStringContentNode(int strNum, float spaceHeight) =>
        TabDrawers.DrawStrings(stringContentNode, strNum, spaceHeight, contentSize.x, CCPieceNode.Gray);

    /// <summary>
    /// Uses topicLength and not measureLength, which covers the whole block and would show the
    /// answers together with the question.
    /// </summary>
    public void showStave(TopicInfor topic) => Show(topic.measureIndex, topic.topicLength, topic.beatIndex, topic.beatLength);
    public void showStave(AnserInfor answer) => Show(answer.measureIndex, answer.measureLength, answer.beatIndex, answer.beatLength);

    void Show(int firstMeasure, int measureCount, int firstBeat, int beatCount)
    {
        showChords(firstBeat, firstMeasure, measureCount);
        // Before the beats, whose discs cover the stems.
        showMeasures(firstMeasure, beatCount, measureCount);
        showBeats(firstBeat, beatCount, measureCount);
    }

    public void showChords(int beatOffsetIndex, int measureIndex, int measureLength)
    {
        // Counts the beats of all measures shown: measures of 4 and 3 beats give 7.
        int beatCount = smcManager.measureRenderArr[measureIndex..(measureIndex + measureLength)].Sum(measure => measure.length);
        Take(measureIndex, measureLength, beatOffsetIndex, beatCount);
        for (int i = 0; i < shown.chordRenderArr.Length; i++) chordNode.addChild(createChordNode(firstChord + i));
    }

    public void showMeasures(int measureIndex, int beatCount, int measureLength)
    {
        Take(measureIndex, measureLength, smcManager.measureRenderArr[measureIndex].beatOffsetLength, beatCount);
        for (int i = 0; i < measureLength; i++) contentNode.addChild(createMeasureNode(measureIndex + i, beatCount, measureLength));
    }

    public void showBeats(int beatOffsetIndex, int beatCount, int measureLength)
    {
        // The first measure is looked up from the first beat. The beats must fit into
        // measureLength measures, or Excerpt would index past its measures and throw.
        Take(smcManager.beatRenderArr[beatOffsetIndex].measureRenderIndex, measureLength, beatOffsetIndex, beatCount);
        for (int i = 0; i < beatCount; i++) contentNode.addChild(createBeatNode(beatOffsetIndex + i, beatCount));
    }

    // Single elements of the measures that were shown last, by their index in the score

    public SceneObject createChordNode(int index) => drawers.createChordNode(index - firstChord);

    public SceneObject createBeatNode(int index, int beatCount)
    {
        drawers.ccBeatNode.beatCount = beatCount;
        SceneObject beat = drawers.createBeatNode(index - firstBeat);
        // Named by the index in the score, although it was drawn by the index in the excerpt.
        beat.Name = CCNode.NameOf(index, "b-");
        return beat;
    }

    public SceneObject createMeasureNode(int index, int beatCount, int measureCount)
    {
        drawers.ccMeasureNode.measureCount = measureCount;
        return drawers.createMeasureNode(index - firstMeasure);
    }

    void Take(int measure, int measureCount, int beat, int beatCount)
    {
        (firstMeasure, firstBeat) = (measure, beat);
        // The number of chords on earlier beats is the score index of the excerpt's first chord,
        // given chords in beat order: with chords on beats 0, 4 and 8 and a start at beat 5 it is
        // 2.
        firstChord = smcManager.chordRenderArr.Count(chord => chord.beatRenderIndex < beat);
        shown = Excerpt(measure, measureCount, beat, beatCount);
        RenderInfor paper = smcManager.renderInfor;
        var style = new TabStyle(paper.spaceHeight, paper.baseNoteWidth)
        {
            HasSmallBeats = true,
            ChordScale = 0.6f,
            IsOnLines = true,
            IsFragment = true
        };
        drawers = new TabDrawers(shown, style);
    }

    /// <summary>A copy of the measures as a track of its own, each with an equal share of the width.</summary>
    TrackRender Excerpt(int firstMeasure, int measureCount, int firstBeat, int beatCount)
    {
        // A range of an array is a new array, so the changes below stay out of the score, which
        // the next Take reads again.
        MeasureRender[] measures = smcManager.measureRenderArr[firstMeasure..(firstMeasure + measureCount)];
        BeatRender[] beats = smcManager.beatRenderArr[firstBeat..(firstBeat + beatCount)];
        float width = contentSize.x / measureCount, inset = CCStaveSpriteSet.Instance.Radius / 2;
        for (int i = 0; i < beats.Length; i++)
        {
            ref BeatRender beat = ref beats[i];
            (beat.beatRenderIndex, beat.measureRenderIndex) = (i, beat.measureRenderIndex - firstMeasure);
            // The measure index is already relative here. If a measure of 240 gets a share of 300,
            // the scale is 1.25, and a beat at 80 moves to 100 plus the inset; in the second
            // measure 300 is added.
            float scale = width / measures[beat.measureRenderIndex].measureWidth;
            beat.beatWidth *= scale;
            beat.beatOffsetMeasureWidth = scale * beat.beatOffsetMeasureWidth + inset;
            beat.beatOffsetWidth = beat.measureRenderIndex * width + beat.beatOffsetMeasureWidth;
        }
        // Runs after the beats, whose scale needs the measures' old widths.
        for (int j = 0; j < measures.Length; j++)
        {
            (measures[j].measureRenderIndex, measures[j].measureWidth, measures[j].measureOffsetWidth) = (j, width, j * width);
            // Makes the first beat relative too: 16 becomes 4 in an excerpt that begins at beat
            // 12.
            measures[j].beatOffsetLength -= firstBeat;
        }
        IEnumerable<ChordRender> chords = smcManager.chordRenderArr
            .Where(chord => chord.beatRenderIndex >= firstBeat && chord.beatRenderIndex < firstBeat + beatCount)
            .Select(chord => chord with { chordOffsetWidth = beats[chord.beatRenderIndex - firstBeat].beatOffsetWidth - inset });
        return smcManager.Track with { measureRenderArr = measures, beatRenderArr = beats, chordRenderArr = [.. chords] };
    }
}
