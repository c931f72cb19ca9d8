using com.quorble.common;
using CSAppScripts;
using StageEngine;

/// <summary>
/// The pieces that tablature and numbered notation are put together from. A pool is made in a scene when its first
/// piece is asked for, and removing a drawn node gives all its pieces back.
/// </summary>
public static class NotationPools
{
    public const string Holder = "ccNode", Bar = "unitBarNode", Disc = "backNode1", Discs = "backNode", MeasureMesh = "measureNode";
    public const string ChordName = "chordNameNode", NumberedChordName = "nsChordNameNode",
        ChordTap = "chordClickBg", BallMesh = "pointPath";
    public const string Picture = "spriteNode", Lyric = "lyricsNode";
    /// <summary>What the templates of these two are called, by which others know the pools as not theirs.</summary>
    const string OwnName = "notationPiece";

    public static readonly string[] Digits = [.. Enumerable.Range(0, 10).Select(digit => "noteNumNode-" + digit)];

    public static SceneObject Take(string pool)
    {
        // The staff of the same lesson may keep other objects under these names; ours then lie beside them.
        if (pool is Picture or Lyric && ObjectPool.getInstance().hasPool(pool) && !Holds(pool))
            pool = pool == Picture ? "spriteImageNode" : "lyricsTextNode";
        Make(pool);
        return PanelExtends.clone<SceneObject>(null, true, pool);
    }

    /// <summary>Leaves a pool that is there as it is.</summary>
    public static void Make(string pool, int size = 0)
    {
        ObjectPool pools = ObjectPool.getInstance();
        if (!pools.hasPool(pool)) pools.createPool(pool, size > 0 ? size : SizeOf(pool), TemplateOf(pool));
    }

    /// <summary>Whether the scene's pool of that name has pieces of tablature and numbered notation.</summary>
    public static bool Holds(string pool) => ObjectPool.getInstance().templateOf(pool) is { Name: OwnName };

    static int SizeOf(string pool) => pool switch
    {
        Holder or Picture or Bar or "spriteImageNode" => 100,
        Disc or Discs or Lyric or "lyricsTextNode" or "deadNode" or "dottedNode" => 50,
        _ => 20,
    };

    static SceneObject TemplateOf(string pool)
    {
        if (pool == Holder) return new SceneObject(pool);
        if (pool is Discs or MeasureMesh or BallMesh) return Widget<NotationMesh>(pool).Object;
        if (pool is Lyric or "lyricsTextNode" or ChordName or NumberedChordName) return NewText(OwnName).Object;
        SceneObject picture = EngineObject.Copy(CCNode._SpriteNode.getSpriteNode());
        picture.Name = OwnName;
        return picture;
    }

    public static Text NewText(string name)
    {
        Text text = Widget<Text>(name);
        text.Font = Font.Get("Arial.ttf");
        text.Size = CCLyricsNode.LyricsFontSize;
        text.Color = Color.black;
        text.Align = TextAlign.UpperCenter;
        (text.Wrap, text.Truncate, text.RichText) = (false, false, false);
        return text;
    }

    static T Widget<T>(string name) where T : Graphic
    {
        T graphic = new SceneObject(name, typeof(UiRect)).Add<T>();
        graphic.CatchesPointer = false;
        return graphic;
    }

    /// <summary>A picture from a pool, placed by its middle. A missing picture shows nothing.</summary>
    public static SceneObject Draw(SceneObject into, string pool, Sprite sprite, Vector2 at, Vector2 scale, Color color)
    {
        SceneObject piece = Take(pool);
        Image image = piece.Get<Image>();
        image.Sprite = sprite;
        image.Color = sprite == null ? Color.clear : color;
        if (sprite != null) piece.Rect.SizeDelta = new Vector2(sprite.Pixels.width, sprite.Pixels.height);
        into.addChild(piece);
        piece.Transform.LocalPosition = new Vector3(at.x, at.y);
        piece.Transform.LocalScale = new Vector3(scale.x, scale.y, 1);
        return piece;
    }
}
