/*
 * Writes a chord's name into a pooled text above its beat; initChordNode must run first, as it
 * makes the node.
 */
using com.quorble.BGT.structs;

/// <summary>Writes a chord's name above a beat of numbered notation.</summary>
public sealed class NSChordNode : CCPieceNode
{
    const float chordTableWidth = 72;

    public ChordRender chordRender;
    public int chordRenderIndex;

    public static float getHeight(float spaceHeight) => spaceHeight + 40;

    public void initChordNode(float contentHeight) => Begin(chordRenderIndex, chordRender.chordOffsetWidth, contentHeight);

    public void drawChordNode(bool vMode) => drawChordName(chordRender.markName);

    public void drawChordName(string chordName)
    {
        // A null name writes nothing. Held at its top middle, the box reaches from 112 down to 72.
        if (chordName != null)
            Write(NotationPools.NumberedChordName, chordName, 30, new(0.5f, 1), new(100, 40), new(20, chordTableWidth + 40));
    }
}
