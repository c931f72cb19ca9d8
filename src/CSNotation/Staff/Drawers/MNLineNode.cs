using CSAppScripts;
using StageEngine;

namespace com.quorble.MusicalNotation;

/// <summary>Fills one line of a page with the measures, beats and marks that the strip makes for it.</summary>
public sealed class MNLineNode() : MNNode(new SpritePen())
{
    public MultipleLineRender lineRender;
    public int lineIndex;
    public int curTrackIndex, combineTrackIndex = -1;
    public MusicalNotationGameLayer mnLayer;
    SceneObject measureContentNode, beatContentNode, measureContentNode2, beatContentNode2;

    int StaffCount => combineTrackIndex == -1 ? 1 : 2;
    int TrackOf(int staff) => staff == 0 ? curTrackIndex : combineTrackIndex;
    SceneObject BeatsOf(int staff) => staff == 0 ? beatContentNode : beatContentNode2;

    public static string LineName(int index) => "lineNode-" + index;

    public void initLineNode()
    {
        gameObject = spriteNode.clone<SceneObject>(true, "lineNode");
        gameObject.Name = LineName(lineIndex);
        gameObject.setAnchorPoint(new Vector2(0, 1));
        gameObject.setPosition(0, -lineRender.lineOffsetHeight);
        measureContentNode = gameObject.getChildByName("contentNode/part1ContentNode/measureContentNode");
        beatContentNode = gameObject.getChildByName("contentNode/part1ContentNode/beatContentNode");
        measureContentNode2 = gameObject.getChildByName("contentNode/part2ContentNode/measureContentNode");
        beatContentNode2 = gameObject.getChildByName("contentNode/part2ContentNode/beatContentNode");
    }

    public void drawLineNode(bool vMode)
    {
        drawMeasureNode();
        drawBeatNode();
        drawEffectNode();
    }

    public void drawMeasureNode()
    {
        for (int i = lineRender.measureStartIndex; i <= lineRender.measureEndIndex; i++)
        {
            measureContentNode.addChild(mnLayer.createMeasureNode(i, curTrackIndex, lineRender));
            if (StaffCount == 2) measureContentNode2.addChild(mnLayer.createMeasureNode(i, combineTrackIndex, lineRender));
        }
    }

    public void drawBeatNode()
    {
        for (int staff = 0; staff < StaffCount; staff++)
            for (int i = lineRender.beatStartIndexArr[staff]; i <= lineRender.beatEndIndexArr[staff]; i++)
                BeatsOf(staff).addChild(mnLayer.createBeatNode(i, TrackOf(staff)));
    }

    public void drawEffectNode()
    {
        for (int staff = 0; staff < StaffCount; staff++)
            foreach (BeatMark mark in lineRender.Marks.SelectMany(kind => kind[staff]))
                BeatsOf(staff).addChild(mnLayer.createEffectNode(mark.Index, TrackOf(staff), mark.Kind, mark));
    }
}
