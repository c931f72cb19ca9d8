using com.quorble.BGT.structs;
using CSAppScripts;
using StageEngine;

namespace com.quorble.MusicalNotation;

/// <summary>Writes a chord's name above the staff.</summary>
public class MNChordNode : MNNode
{
    public ChordRender chordRender;
    public int chordRenderIndex;
    /// <summary>Room for hairpins between the staff and the name.</summary>
    public float lift;

    public MNChordNode() : base(new SpritePen()) { }
    protected MNChordNode(StaffPen pen) : base(pen) { }

    public void initChordNode(float scale) =>
        Begin(NameOf(chordRenderIndex), chordRender.chordOffsetWidth + cursorOffsetWidth, 5 * spaceHeight, scale);

    public void drawChordNode(int vMode)
    {
        if (chordRender.markName != null) drawChordName(chordRender.markName);
    }

    public void drawChordName(string chordName)
    {
        if (chordName == null) return;
        SceneObject text = Pen.TakeText(gameObject, "mnChordNameNode", Color.black);
        Pen.Write(text, chordName);
        text.setPosition(0, 1.2f * spaceHeight + lift);
    }
}
