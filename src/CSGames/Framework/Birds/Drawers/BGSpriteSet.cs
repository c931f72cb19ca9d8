using com.quorble.common;

namespace CSGames;

/// <summary>The pictures of the bird games, and the pooled pieces that they are drawn on.</summary>
public sealed class BGSpriteSet : StgNoSingleton<BGSpriteSet>
{
    /// <summary>The clefs and signs are drawn for lines so far apart.</summary>
    public const float GlyphSpace = 76;
    public static readonly Color Ink = Color.Parse("#33415C");

    // The staff keeps world sprites under "ccNode" and "imageNode", and a lesson shows both in one scene.
    const string Holders = "bird ccNode", Pictures = "bird imageNode";

    SceneObject setObj;

    /// <summary>Any picture of the set, by its name there.</summary>
    public Sprite this[string name] => setObj == null || setObj.getChildByName(name) is not { } child ? null : child.getSprite();

    public Sprite highG2 => this["highG2"];
    public Sprite centerC3 => this["centerC3"];
    public Sprite lowF4 => this["lowF4"];
    public Sprite asc => this["asc"];
    public Sprite desc => this["desc"];
    public Sprite natural => this["natural"];
    public Sprite four => this["four"];
    public Sprite bulltEye => this["bulleteye"];
    public Sprite perfect => this["perfect"];
    public Sprite miss => this["MISS"];
    public Sprite shockIcon => this["ShockiconL"];
    public Sprite defaultBird => this["defaultbird"];
    public Sprite songBird => this["songbird"];
    public Sprite flyIcon => this["flyicon"];
    public Sprite greenLight => this["greenlight"];
    public Sprite redLigth => this["redlight"];
    public Sprite monster => this["monster"];
    public Sprite banana => this["banana"];
    public Sprite diamond => this["diamond"];
    public Sprite perfect2 => this["perfect2"];
    public Sprite great => this["great"];
    public Sprite good => this["good"];

    protected override void OnCreated() => Init();

    void Init()
    {
        Platform.Log(LogKind.Log, "MNSpriteSet init");
        SceneObject template = LittleGameAssetsTools.Load<SceneObject>("Common/Prefabs/Prefabs/birdSpriteSet");
        if (template == null) return;
        setObj = Copy(template, Transform);
        setObj.Active = false;
    }

    /// <summary>An empty node at a place on the lowest line.</summary>
    public static SceneObject Holder(string name, float x) => Take(Holders, name, null, new(x, 0), Vector2.zero);

    /// <summary>Without a sprite it is a plain field.</summary>
    public static Image Picture(SceneObject parent, string name, Sprite sprite, Vector2 place, Vector2 size, Color color)
    {
        Image image = Take(Pictures, name, parent, place, size).Get<Image>();
        (image.Sprite, image.PreserveAspect, image.Color, image.CatchesPointer) = (sprite, false, color, false);
        return image;
    }

    /// <summary>A clef or a sign, in its size for a staff.</summary>
    public static Image Glyph(SceneObject parent, string name, Sprite sprite, Vector2 place, float spaceHeight)
    {
        Image image = Picture(parent, name, sprite, place, Vector2.zero, Ink);
        image.SetNativeSize();
        image.Rect.SizeDelta *= spaceHeight / GlyphSpace;
        return image;
    }

    static SceneObject Take(string kind, string name, SceneObject parent, Vector2 place, Vector2 size)
    {
        ObjectPool pool = ObjectPool.getInstance();
        if (!pool.hasPool(kind))
        {
            string path = "Common/Prefabs/Prefabs/" + (kind == Holders ? "birdHolder" : "birdPicture");
            pool.createPool(kind, kind == Holders ? 16 : 48, LittleGameAssetsTools.Load<SceneObject>(path));
        }
        var piece = (SceneObject)pool[kind];
        piece.Name = name;
        if (parent != null) parent.addChild(piece);
        piece.setRotation(0);
        piece.Transform.LocalScale = Vector3.one;
        (piece.Rect.Pivot, piece.Rect.SizeDelta, piece.Rect.AnchoredPosition) = (new(0.5f, 0.5f), size, place);
        return piece;
    }

    /// <summary>Takes a piece back, with all that was drawn on it.</summary>
    public static void GiveBack(SceneObject piece)
    {
        Clear(piece);
        Tween.Kill(piece.Transform);
        ObjectPool pool = ObjectPool.getInstance();
        pool.getPoolRootObject().addChild(piece);
        pool[piece.Get<Image>() == null ? Holders : Pictures] = piece;
    }

    public static void Clear(SceneObject container)
    {
        for (int i = container.Transform.ChildCount - 1; i >= 0; i--) GiveBack(container.Transform.Child(i).Object);
    }
}
