/*
 * Hangs a chord's name on a node that stands five spaces up, at the chord's own offset. Both calls
 * read chordRender, so it has to be set first.
 */
using com.quorble.BGT.structs;
using CSAppScripts;
using StageEngine;

namespace com.quorble.MusicalNotation;

/// <summary>Writes a chord's name above the staff.</summary>
public sealed class MNChordNode() : MNNode(new SpritePen())
{
    public ChordRender chordRender;
    public int chordRenderIndex;
    public Sprite noteHeadSprite;

    public void initChordNode(float scale) => Begin(NameOf(chordRenderIndex), chordRender.chordOffsetWidth + cursorOffsetWidth, 5 * spaceHeight, scale);

    public void drawChordNode(int vMode)
    {
        if (chordRender.markName != null) drawChordName(chordRender.markName);
    }

    public void drawChordName(string chordName)
    {
        if (chordName == null) return;
        SceneObject text = gameObject.clone<SceneObject>(true, "mnChordNameNode");
        if (text == null) return;
        gameObject.addChild(text);
        text.setText(chordName);
        // Shifts the name by the head's width scaled to the staff: 120 pixels at a space of 20
        // give 20. Without a head it starts at 0.
        text.setPosition(noteHeadSprite == null ? 0 : noteHeadSprite.Pixels.width * spaceHeight / 120, 1.2f * spaceHeight);
    }
}
