using com.quorble.BGT.structs;

namespace CSGames;

/// <summary>
/// Draws one bird of a group: "ccNode-PLACE", with "-1" behind it when a sign raises its note and "-0" when one lowers it.
/// </summary>
public sealed class BGTwoBirdBeatNode : CCNode
{
    /// <summary>A template with the children "imageNode", which has a text, and "Sign", which has an image.</summary>
    public SceneObject spriteNode;
    public Transform parent;
    public float spaceHeight, posX, birdSpace;
    public BeatRender beatRender;
    /// <summary>The measure whose clef and key are shown.</summary>
    public MeasureRender measureRender;
    public int i, positionIndex;
    /// <summary>1 for do up to 7 for ti.</summary>
    public int noteName;

    public void initBeatNode()
    {
        gameObject = EngineObject.Copy(spriteNode, parent);
        gameObject.Name = NameOf(i);
        gameObject.Rect.AnchoredPosition = new(posX + birdSpace * i, 0);
    }

    /// <summary>A rest keeps its place free.</summary>
    public void drawBeatNode()
    {
        gameObject.Active = beatRender.isEmpty != 1;
        if (!gameObject.Active) return;
        foreach (SceneObject piece in gameObject.getChildren())
            piece.Rect.AnchoredPosition += new Vector2(0, positionIndex * spaceHeight / 2);

        int pitch = beatRender.pitchArr[0], kind = BirdNotation.GetHalfNoteType(pitch, positionIndex, measureRender);
        gameObject.getChildByName("imageNode").GetInChildren<Text>().Value = BgtExtend.pitchNameArr[noteName];
        SceneObject sign = gameObject.getChildByName("Sign");
        sign.Active = kind >= 0;
        if (kind < 0) return;
        sign.Name = kind == 1 ? "1" : "0";
        gameObject.Name += "-" + sign.Name;
        Image glyph = sign.getChildByName("Glyph").Get<Image>();
        int alteration = BirdNotation.Alteration(pitch, positionIndex, measureRender.clef);
        glyph.Sprite = BirdNotation.SignOf(alteration);
        // The belly of a flat stands at the note's height.
        if (alteration < 0) glyph.Rect.Pivot = new(0.5f, 0.285f);
        glyph.SetNativeSize();
    }
}
