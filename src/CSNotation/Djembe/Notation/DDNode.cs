using com.quorble.BGT.structs;
using com.quorble.MusicalNotation;
using CSAppScripts;
using StageEngine;

namespace CSNotation;

/// <summary>What the two drawers of djembe notation share. Places are measured from the start of the node, on the line.</summary>
public abstract class DDNode : CCNode
{
    protected const float Scale = DDConfig.globalScale;
    protected static readonly Vector2 LeftMiddle = new(0, 0.5f), LeftTop = new(0, 1);

    public float spaceHeight = DDConfig.spaceHeight, stemWidth = 2;
    /// <summary>The score begins this far right of the layer's edge.</summary>
    public float cursorOffsetWidth;
    public DDSpriteSet spriteSet;
    /// <summary>All beats of the track.</summary>
    public BeatRender[] beatRenderArr;

    /// <summary>As it is drawn.</summary>
    protected float HeadWidth => spriteSet.noteHeadBass.Pixels.width * Scale;

    protected void Begin(int index, float offset)
    {
        // Under "imageNode" the staff of a game in the same lesson keeps world sprites.
        StaffPools.Make("skimageNode", 200, ImagePen.NewImage);
        gameObject = NotationPools.Take(NotationPools.Holder);
        gameObject.Name = NameOf(index);
        gameObject.setPosition(offset + cursorOffsetWidth, 0);
        gameObject.setScale1(1);
    }

    /// <summary>A black picture, held at its pivot.</summary>
    protected SceneObject Draw(Sprite picture, Vector2 pivot, float x, float y, float scale = Scale)
    {
        SceneObject piece = gameObject.createSkewImageWithSprite(picture);
        piece.Name = "imageNode";
        // It may have left the window in the middle of a judgement.
        Tween.Kill(piece.Get<Image>());
        Tween.Kill(piece.Transform);
        Place(piece, pivot, x, y);
        piece.setScale1(scale);
        return piece;
    }

    protected void Place(SceneObject piece, Vector2 pivot, float x, float y)
    {
        gameObject.addChild(piece);
        piece.Rect.Pivot = pivot;
        piece.Transform.LocalPosition = new Vector3(x, y);
    }

    protected void Box(Vector2 pivot, float x, float y, float width, float height) =>
        Draw(spriteSet.unit44, pivot, x, y, 1).setContentSize(width, height);
}
