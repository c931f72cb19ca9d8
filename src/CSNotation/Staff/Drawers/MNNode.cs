using CSAppScripts;
using StageEngine;
using StgComm;

namespace com.quorble.MusicalNotation;

/// <summary>
/// Base of the drawers of the staff. A drawer is no element itself: its owner fills it for one element after another and takes
/// the object that it has drawn.
/// </summary>
public abstract class MNNode : CCNode
{
    /// <summary>Where the object templates of the staff lie.</summary>
    public static string MNGamePrefabPath = "Common/MusicalNotationGame/Prefabs/";

    /// <summary>The score begins this far right of the layer's edge, under the cursor.</summary>
    public float cursorOffsetWidth;
    /// <summary>Distance of two staff lines.</summary>
    public float spaceHeight;
    public float globalScale;
    public SceneObject spriteNode;
    public MNSpriteSet spriteSet;

    protected MNNode(StaffPen pen) => Pen = pen;

    protected StaffPen Pen { get; }
    protected float Width(Sprite picture) => picture.Pixels.width * globalScale;
    protected float Height(Sprite picture) => picture.Pixels.height * globalScale;
    /// <summary>Staff positions are counted in half spaces from the bottom line.</summary>
    protected float Y(float position) => position * spaceHeight / 2;

    protected static readonly string[] Digits = ["0", "1", "2", "3", "4", "5", "6", "7", "8", "9"];

    protected float StemThickness => MathF.Max(1.5f, 0.12f * spaceHeight);
    protected float BeamThickness => 0.5f * spaceHeight;
    /// <summary>Of bar lines and ledger lines; null leaves them black.</summary>
    public Color? barColor;
    /// <summary>Of stems, flags and beams; null leaves them black.</summary>
    public Color? tailColor;

    protected void InkTail(SceneObject tail)
    {
        if (tailColor is { } color && tail != null) Pen.Tint(tail, color);
    }

    protected SceneObject Inked(SceneObject line)
    {
        if (barColor is { } color && line != null) Pen.Tint(line, color);
        return line;
    }

    protected float LedgerThickness => MathF.Max(1.5f, 0.1f * spaceHeight);

    protected SceneObject Draw(Sprite picture, float x, float y, float holdX = 0.5f, float holdY = 0.5f) =>
        Pen.Picture(gameObject, picture, x, y, globalScale, globalScale, holdX, holdY);

    protected void Begin(string name, float x, float y, float scale)
    {
        gameObject = Pen.Group(null, name, x, y);
        gameObject.setScale1(scale);
    }

    public new sealed class _SpriteNode
    {
        public static _SpriteNode node;
        public SceneObject spriteNode;

        /// <summary>The template of all drawn pieces itself, not a copy.</summary>
        public static SceneObject getSpriteNode()
        {
            node ??= new _SpriteNode();
            if (node.spriteNode == null) node.spriteNode = MainAssetsManager.LittleGame.Load<SceneObject>(MNGamePrefabPath + "spriteNode");
            return node.spriteNode;
        }
    }
}
