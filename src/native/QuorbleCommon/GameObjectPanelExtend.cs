using StageEngine;

namespace com.quorble.common;

public static class GameObjectPanelExtend
{
    public delegate bool ExtendsHandle(SceneObject obj);

    /// <summary>Set by screens while they live.</summary>
    public static ExtendsHandle onRevemoFromParentHandle;

    /// <summary>Brings a world sprite to this size in UI units, the factors rounded to one decimal.</summary>
    public static void setScaleWithSize(this SceneObject gameObj, Vector2 size)
    {
        SpriteRenderer renderer = gameObj.Get<SpriteRenderer>();
        Sprite sprite = renderer != null ? renderer.Sprite : null;
        gameObj.Transform.LocalScale = sprite == null
            ? Vector3.one
            : new Vector3(Factor(size.x, sprite.Pixels.width), Factor(size.y, sprite.Pixels.height), 1);

        static float Factor(float wanted, float pixels) => (float)Math.Round(wanted / pixels * 100, 1, MidpointRounding.ToEven);
    }

    public static void setPivot(this SceneObject gameObj, Vector2 point)
    {
        if (gameObj.Rect != null) gameObj.Rect.Pivot = point;
    }
}
