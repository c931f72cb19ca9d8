/*
 * Places, sizes, scales and turns scene objects. Most methods serve two kinds: one with a
 * rectangle is moved by its anchored position and sized by its size delta, a plain one by its
 * local position and scale. Some know rectangles only and then leave a plain object alone or
 * answer zero. Objects with a sprite renderer carry a scale a hundred times the nominal one, which
 * the scale setters put in, except setScale1, and the getters do not take out. Nothing is stored
 * here; all state lies in the object's transform.
 */
using StageEngine;

namespace CSAppScripts;

public static partial class PanelExtends
{
    /// <summary>
    /// Puts a rectangle at depth 0, while a plain object keeps its depth.
    /// </summary>
    public static void setPosition(this SceneObject gameObj, float x, float y)
    {
        if (gameObj.Rect != null) gameObj.Rect.AnchoredPosition3D = new Vector3(x, y, 0);
        else gameObj.Transform.LocalPosition = new Vector3(x, y, gameObj.Transform.LocalPosition.z);
    }

    public static void setPosition(this SceneObject gameObj, Vector2 p) => gameObj.setPosition(p.x, p.y);

    /// <summary>
    /// Takes the depth from the point for both kinds, unlike the flat overloads.
    /// </summary>
    public static void setPosition(this SceneObject gameObj, Vector3 p)
    {
        if (gameObj.Rect != null) gameObj.Rect.AnchoredPosition3D = p;
        else gameObj.Transform.LocalPosition = p;
    }

    /// <summary>
    /// A rectangle keeps its y but goes to depth 0, so setPositionZ has to come after this.
    /// </summary>
    public static void setPositionX(this SceneObject gameObj, float x)
    {
        Vector3 local = gameObj.Transform.LocalPosition;
        if (gameObj.Rect != null) gameObj.Rect.AnchoredPosition3D = new Vector3(x, gameObj.Rect.AnchoredPosition.y, 0);
        else gameObj.Transform.LocalPosition = new Vector3(x, local.y, local.z);
    }

    /// <summary>
    /// Writes the flat anchored position and hands over no depth, unlike setPositionX.
    /// </summary>
    public static void setPositionY(this SceneObject gameObj, float y)
    {
        Vector3 local = gameObj.Transform.LocalPosition;
        if (gameObj.Rect != null) gameObj.Rect.AnchoredPosition = new Vector2(gameObj.Rect.AnchoredPosition.x, y);
        else gameObj.Transform.LocalPosition = new Vector3(local.x, y, local.z);
    }

    public static void setPositionZ(this SceneObject gameObj, float z)
    {
        if (gameObj.Rect == null) return;
        Vector2 at = gameObj.Rect.AnchoredPosition;
        gameObj.Rect.AnchoredPosition3D = new Vector3(at.x, at.y, z);
    }

    /// <summary>
    /// A plain object gives zero wherever it stands, though setPosition can move it.
    /// </summary>
    public static Vector2 getPosition(this SceneObject gameObj) => gameObj.Rect != null ? gameObj.Rect.AnchoredPosition : Vector2.zero;

    /// <summary>Distances from the parent's edges.</summary>
    public static void setPositionOffset(this SceneObject gameObj, float top, float left, float bottom, float right)
    {
        if (gameObj.Rect == null) return;
        gameObj.Rect.OffsetMin = new Vector2(left, bottom);
        // The upper right offset counts rightwards and upwards, so distances inwards are negated:
        // top 10 and right 20 are stored as (-20, -10).
        gameObj.Rect.OffsetMax = new Vector2(-right, -top);
    }

    /// <summary>
    /// The right distance shares this vector and is written back as it was.
    /// </summary>
    public static void setPositionOffsetTop(this SceneObject gameObj, float v)
    {
        if (gameObj.Rect != null) gameObj.Rect.OffsetMax = new Vector2(gameObj.Rect.OffsetMax.x, -v);
    }

    public static void setPositionOffsetBottom(this SceneObject gameObj, float v)
    {
        if (gameObj.Rect != null) gameObj.Rect.OffsetMin = new Vector2(gameObj.Rect.OffsetMin.x, v);
    }

    public static void setPositionOffsetLeft(this SceneObject gameObj, float v)
    {
        if (gameObj.Rect != null) gameObj.Rect.OffsetMin = new Vector2(v, gameObj.Rect.OffsetMin.y);
    }

    public static void setPositionOffsetRight(this SceneObject gameObj, float v)
    {
        if (gameObj.Rect != null) gameObj.Rect.OffsetMax = new Vector2(-v, gameObj.Rect.OffsetMax.y);
    }

    /// <summary>Top, left, bottom, right as stored: top and right come back negated.</summary>
    public static Vector4 getPositionOffset(this SceneObject gameObj) => gameObj.Rect == null
        ? Vector4.zero
        : new Vector4(gameObj.Rect.OffsetMax.y, gameObj.Rect.OffsetMin.x, gameObj.Rect.OffsetMin.y, gameObj.Rect.OffsetMax.x);

    /// <summary>Size and middle, measured from the parent's upper left corner.</summary>
    public static void PlaceFromCorner(this SceneObject gameObj, float x, float y, float width, float height)
    {
        // The object must have a rectangle; there is no check as in the other methods.
        UiRect rect = gameObj.Rect;
        // Both anchors in one point keep the rectangle from stretching with its parent, so that
        // the size delta below is its real size.
        rect.AnchorMin = rect.AnchorMax = new Vector2(0, 1);
        rect.Pivot = new Vector2(0.5f, 0.5f);
        rect.SizeDelta = new Vector2(width, height);
        // Anchored positions count upwards and y here counts downwards, hence the sign. With x 50,
        // y 30, width 100 and height 40 the object spans 0 to 100 across and 10 to 50 down.
        rect.AnchoredPosition = new Vector2(x, -y);
    }

    public static void setContentSize(this SceneObject gameObj, Vector2 size) => gameObj.setContentSize(size.x, size.y);

    /// <summary>
    /// A rectangle takes the size as its size delta, which is the real size only if it does not
    /// stretch. A plain object is scaled until its sprite has the wanted size.
    /// </summary>
    public static void setContentSize(this SceneObject gameObj, double w, double h)
    {
        if (gameObj.Rect != null)
        {
            gameObj.Rect.SizeDelta = new Vector2((float)w, (float)h);
            return;
        }
        SpriteRenderer renderer = gameObj.Get<SpriteRenderer>();
        // The factor 100 agrees with SpriteFactor: a sprite 50 pixels wide gets scale 100 for a
        // width of 50, just as from setScale(1), and 400 for 200. Without a sprite there is
        // nothing to measure, and the scale becomes 1.
        gameObj.Transform.LocalScale = renderer == null || renderer.Sprite == null
            ? Vector3.one
            : new Vector3((float)(w / renderer.Sprite.Pixels.width * 100), (float)(h / renderer.Sprite.Pixels.height * 100), 1);
    }

    /// <summary>
    /// Does nothing to a plain object, although setContentSize can size its sprite.
    /// </summary>
    public static void setContentSizeX(this SceneObject gameObj, float w)
    {
        if (gameObj.Rect != null) gameObj.Rect.SizeDelta = new Vector2(w, gameObj.Rect.SizeDelta.y);
    }

    public static void setContentSizeY(this SceneObject gameObj, float h)
    {
        if (gameObj.Rect != null) gameObj.Rect.SizeDelta = new Vector2(gameObj.Rect.SizeDelta.x, h);
    }

    /// <summary>The size delta: 0 or negative on stretched rectangles. The real size is <see cref="getContentRectSize"/>.</summary>
    public static Vector2 getContentSize(this SceneObject gameObj) => gameObj.Rect != null ? gameObj.Rect.SizeDelta : Vector2.zero;
    /// <summary>
    /// Includes what the anchors stretch, so it also holds for rectangles that follow their parent.
    /// </summary>
    public static Vector2 getContentRectSize(this SceneObject gameObj) => gameObj.Rect != null ? gameObj.Rect.Size : Vector2.zero;

    /// <summary>
    /// Brings a nominal scale to the one stored: 1 becomes 100 with a sprite renderer and stays 1
    /// without.
    /// </summary>
    static float SpriteFactor(SceneObject gameObj) => gameObj.Get<SpriteRenderer>() != null ? 100 : 1;

    public static void setScale(this SceneObject gameObj, float s) => gameObj.setScale(s, s);

    public static void setScale(this SceneObject gameObj, float sx, float sy)
    {
        float factor = SpriteFactor(gameObj);
        gameObj.Transform.LocalScale = new Vector3(sx * factor, sy * factor, 1);
    }

    /// <summary>
    /// Stores the scale as given, without the sprite factor: what getScaleX returned can be put
    /// back with this.
    /// </summary>
    public static void setScale1(this SceneObject gameObj, float s) => gameObj.Transform.LocalScale = new Vector3(s, s, 1);
    /// <summary>
    /// Only x is multiplied; y is taken over as stored and already holds its factor.
    /// </summary>
    public static void setScaleX(this SceneObject gameObj, float sx) =>
        gameObj.Transform.LocalScale = new Vector3(sx * SpriteFactor(gameObj), gameObj.Transform.LocalScale.y, 1);
    public static void setScaleY(this SceneObject gameObj, float sy) =>
        gameObj.Transform.LocalScale = new Vector3(gameObj.Transform.LocalScale.x, sy * SpriteFactor(gameObj), 1);
    /// <summary>
    /// The stored scale: after setScaleX(2) a sprite object answers 200, and passing that to
    /// setScaleX would multiply it again.
    /// </summary>
    public static float getScaleX(this SceneObject gameObj) => gameObj.Transform.LocalScale.x;
    public static float getScaleY(this SceneObject gameObj) => gameObj.Transform.LocalScale.y;

    /// <summary>
    /// The factor is found for each child by itself, so sprites and rectangles may be mixed. The
    /// object's own scale stays.
    /// </summary>
    public static void setChildrenScale(this SceneObject gameObj, float s)
    {
        foreach (SceneObject child in gameObj.getChildren()) child.setScale(s);
    }

    /// <summary>
    /// Turns in the picture's plane and sets the other two angles to 0.
    /// </summary>
    public static void setRotation(this SceneObject gameObj, float degrees) =>
        gameObj.Transform.LocalEulerAngles = new Vector3(0, 0, degrees);
    public static void setRotation(this SceneObject gameObj, Vector3 angles) => gameObj.Transform.LocalEulerAngles = angles;
    public static float getRotation(this SceneObject gameObj) => gameObj.Transform.LocalEulerAngles.z;

    /// <summary>
    /// Sets the pivot, the point of the rectangle itself that its position refers to; the anchors
    /// in the parent are the matter of setAnchorsPoint.
    /// </summary>
    public static void setAnchorPoint(this SceneObject gameObj, Vector2 point)
    {
        if (gameObj.Rect != null) gameObj.Rect.Pivot = point;
    }

    /// <summary>
    /// Both anchors fall into one point, which ends any stretching: from then on the size delta is
    /// the whole size.
    /// </summary>
    public static void setAnchorsPoint(this SceneObject gameObj, Vector2 point)
    {
        if (gameObj.Rect == null) return;
        gameObj.Rect.AnchorMax = point;
        gameObj.Rect.AnchorMin = point;
    }

    /// <summary>
    /// The pivot, as counterpart of setAnchorPoint, and not the anchors.
    /// </summary>
    public static Vector2 getAnchorPoint(this SceneObject gameObj) => gameObj.Rect != null ? gameObj.Rect.Pivot : Vector2.zero;

    public static void setSpriteRenderOrder(this SceneObject gameObj, int order)
    {
        SpriteRenderer renderer = gameObj.Get<SpriteRenderer>();
        if (renderer != null) renderer.Order = order;
    }

    /// <summary>
    /// As the main camera sees it, so the answer changes when that camera moves.
    /// </summary>
    public static Vector2 getScreenPosition(this SceneObject gameObj) => Camera.Main.WorldToScreen(gameObj.Transform.Position);

    /// <summary>
    /// Zero also stands for a point that could not be converted, so a caller can't tell this from
    /// the world's origin.
    /// </summary>
    public static Vector3 ScreenPointToWorldPointInRectangle(Vector3 screenPos, Canvas canvas) =>
        UiSpace.ScreenToWorld(canvas.Rect, screenPos, null, out Vector3 world) ? world : Vector3.zero;

    /// <summary>Shears what lies below the content node, by two turned and stretched parents.</summary>
    public static void setTransformSkew(
        this SceneObject gameObj, float m_SkewAngle, float m_FacingAngle, Transform m_ChildTransform,
        Transform m_ContentTransform)
    {
        // The cotangent of half the angle. The angle must lie between 0 and 180, both excluded: at
        // 0 the stretch is infinite. 90 gives 1, no shear; 60 gives about 1.73.
        float a = 1 / MathF.Tan(m_SkewAngle * MathF.PI / 180 / 2);
        gameObj.Transform.LocalScale = new Vector3(a, 1, 1);
        // The length that a line of length 1 at 45 degrees has after the stretch; dividing by it
        // keeps the sheared edges at their length. For 60 degrees b is about 1.41 and the child's
        // scale 0.71.
        float b = MathF.Sqrt(a * a * 0.5f + 0.5f);
        m_ChildTransform.LocalScale = new Vector3(1 / b, 1 / b, 1);
        Quaternion facing = Quaternion.AngleAxis(m_FacingAngle, Vector3.up);
        // The right factor acts first. The stretch brings lines at 45 degrees up and down to half
        // the skew angle; this turn then lays the lower one level and the upper one at the full
        // angle. That suits a child which is itself turned by -45 degrees, and this method does
        // not turn it.
        gameObj.Transform.LocalRotation = facing * Quaternion.AngleAxis(m_SkewAngle / 2, Vector3.forward);
        // Takes the facing back for the content: with 180 degrees the shear leans to the other
        // side, but the content does not appear mirrored.
        m_ContentTransform.LocalRotation = Quaternion.Inverse(facing);
    }
}
