using com.quorble.BGT.structs;
using com.quorble.common;
using com.quorble.MusicalNotation;

namespace CSGames;

/// <summary>The card of a note: it slides into the middle with a digit or a picture of the material, and out to the left.</summary>
public sealed class SmallCrocodilePictureNode : CCNode
{
    const string CardPool = "sccNode", PicturePool = "simageNode";
    const int Cards = 100, Pictures = 300;
    const float Gone = 1000, SlideTime = 1, PulseTime = 0.2f;
    /// <summary>Materials bring large pictures; digits are drawn in their own size.</summary>
    const float CardScale = 2, PictureScale = 0.3f, PicturePulse = 0.32f, DigitPulse = 1.1f;
    static readonly Vector2 pictureAt = new(0, 60), starAt = new(-37, 79), starSize = new(208, 204);
    static readonly Vector2 markerSize = new(36.8f, 52), smallMarkerSize = new(21, 30);

    public BeatRender beatRender;
    public KeyData keyData;
    public int pictureType, curHandFlag;

    Image imageNodeImg;
    /// <summary>0 for a picture of the material.</summary>
    int digit;

    float Scale => digit == 0 ? PictureScale : 1;

    public static void MakePools(SceneObject card, SceneObject picture)
    {
        ObjectPool pools = ObjectPool.getInstance();
        StaffPools.Make("spriteNode", 10, () => MusicalNotationGameLayer.NewSpriteNode(null));
        if (!pools.hasPool(CardPool)) pools.createPool(CardPool, Cards, EngineObject.Copy(card));
        if (!pools.hasPool(PicturePool)) pools.createPool(PicturePool, Pictures, EngineObject.Copy(picture));
    }

    public void initBeatNode(SceneObject area, Action arrived)
    {
        gameObject = area.clone<SceneObject>(true, CardPool);
        gameObject.Name = CardPool + "-0";
        area.addChild(gameObject);
        gameObject.Transform.LocalScale = new Vector3(CardScale, CardScale, 0);
        gameObject.Rect.AnchoredPosition = new Vector2(Gone, 0);
        Tween.MoveAnchoredX(gameObject.Rect, 0, SlideTime).SetEase(Ease.InQuad).OnEnd(arrived);
    }

    /// <param name="numbered">0 for a picture that is still to come.</param>
    public SceneObject drawBeatNode(int numbered)
    {
        digit = numbered;
        SceneObject picture = createWithSpriteFrame(gameObject, digit == 0 ? null : NumberedMgr.GetSprite(digit, true), true);
        gameObject.addChild(picture);
        picture.Rect.AnchoredPosition = pictureAt;
        imageNodeImg = picture.Get<Image>();
        DrawNumber(picture.Rect.Size.x, picture);
        Settle();
        return picture;
    }

    /// <summary>Before the digit or the picture, whatever its size.</summary>
    public void ShowSign(string sign)
    {
        SceneObject before = gameObject.getChildByName("KeySign");
        before.Get<Text>().Value = sign;
        before.Transform.SetParent(imageNodeImg.Transform, false);
        before.Transform.LocalScale = Vector3.one / Scale;
    }

    public void LoadPicture(string url)
    {
        if (url == "") imageNodeImg.Enabled = false;
        else MaterialPicture.Show(url, imageNodeImg, imageNodeImg.SetNativeSize);
    }

    public static SceneObject createWithSpriteFrame(SceneObject template, Sprite sprite, bool isNativeSize)
    {
        SceneObject picture = template.clone<SceneObject>(true, PicturePool);
        Image image = picture.Get<Image>();
        (image.Enabled, image.Sprite, image.Color) = (true, sprite, Color.white);
        if (sprite != null && isNativeSize) image.SetNativeSize();
        return picture;
    }

    /// <summary>
    /// Lays a hidden mark on the picture for each key of the beat, by its place among the black ones. The first becomes the star.
    /// </summary>
    public void DrawNumber(float width, SceneObject picture)
    {
        bool isSmall = pictureType == 2, isLeft = curHandFlag == 0, isHalf = beatRender.duration == 2;
        (float firstNumberX, float step, float y) = (keyData.keyGroupType == 2, isSmall) switch
        {
            (true, false) => (100f, 100f, 0f),
            (false, false) => (75, 75, 0),
            (true, true) => isLeft ? (50, 54, 95) : isHalf ? (44, 50, -38) : (50, 54, -92),
            (false, true) => isLeft ? (25, 50, 79) : isHalf ? (25, 45, -38) : (25, 50, -82),
        };
        for (int i = 0; i < beatRender.pitchArr.Length; i++)
        {
            SceneObject marker = createWithSpriteFrame(gameObject, null, true);
            marker.Name = FormattableString.Invariant($"{PicturePool}{i}");
            picture.addChild(marker);
            UiRect rect = marker.Rect;
            rect.AnchorMin = rect.AnchorMax = rect.Pivot = new Vector2(0, 0.5f);
            rect.SizeDelta = isSmall ? smallMarkerSize : markerSize;
            int place = i < keyData.keyGroupKeyPositionArr.Length ? keyData.keyGroupKeyPositionArr[i] : 0;
            rect.AnchoredPosition = new Vector2(firstNumberX + step * place, y);
            marker.Active = false;
        }
    }

    public void ShowWrong()
    {
        Settle();
        if (digit != 0) imageNodeImg.Sprite = NumberedMgr.GetSprite(digit, false);
        Tween.Scale(imageNodeImg.Transform, digit == 0 ? PicturePulse : DigitPulse, PulseTime).Loops(2, LoopKind.ThereAndBack)
            .OnEnd(Settle);
    }

    void Settle()
    {
        Tween.Kill(imageNodeImg.Transform);
        imageNodeImg.Transform.LocalScale = Vector3.one * Scale;
        if (digit != 0) imageNodeImg.Sprite = NumberedMgr.GetSprite(digit, true);
    }

    public void ShowStar(Sprite scoreSpr)
    {
        SceneObject star = imageNodeImg.Transform.Child(0).Object;
        star.Get<Image>().Sprite = scoreSpr;
        // On a digit, which is not drawn smaller, the whole star would fill the river.
        (star.Rect.SizeDelta, star.Rect.AnchoredPosition) = (digit == 0 ? starSize : starSize * PictureScale, starAt);
        star.Active = true;
        Tween.Kill(star.Transform);
        star.Transform.LocalScale = Vector3.one;
        Tween.Scale(star.Transform, 1.3f, PulseTime).Loops(2, LoopKind.ThereAndBack);
    }

    /// <summary>The picture leaves as far as it came, by the card's measure, and takes the card along.</summary>
    public void MoveOut(float delay, Action gone)
    {
        Vector2 way = (new Vector2(-Gone, 0) - pictureAt) * CardScale;
        Tween.MoveAnchored(gameObject.Rect, way, SlideTime).SetDelay(delay).OnEnd(gone);
    }

    public void Remove()
    {
        if (gameObject == null) return;
        Tween.Kill(gameObject.Rect);
        Tween.Kill(imageNodeImg.Transform);
        // Without its fish and its sign it is no card that a pool could lend again.
        gameObject.removeAllChildren();
        EngineObject.DestroyNow(gameObject);
        gameObject = null;
    }
}
