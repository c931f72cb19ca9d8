/*
 * Takes a picture from a pool through clone and sets its colour, corners, type, sprite and size
 * anew, because a reused one may still carry those of its last use.
 */
using com.quorble.common;
using StageEngine;

namespace CSAppScripts;

public static class SkewImageExtend
{
    /// <summary>A pooled skew image with this picture; a fully clear colour means opaque black.</summary>
    public static SceneObject createSkewImageWithSprite(
        this SceneObject gameObj, Sprite sprite, string poolName = "skimageNode", bool setNativeSize = true,
        Color color = default)
    {
        ObjectPool pool = ObjectPool.getInstance();
        if (!pool.hasPool(poolName) && pool.hasPool("imageNode")) poolName = "imageNode";

        SceneObject copy = gameObj.clone<SceneObject>(true, poolName);
        if (copy == null) return null;

        Image image = copy.Get<Image>();
        if (image == null) return copy;

        image.Color = color == default ? Color.black : color;
        if (image is UISkewImage skew) skew.ResetCorners();
        image.Type = ImageType.Simple;
        image.Sprite = sprite;
        // The native size is that of the sprite, so this has to follow the assignment above.
        if (sprite != null && setNativeSize) image.SetNativeSize();
        return copy;
    }
}
