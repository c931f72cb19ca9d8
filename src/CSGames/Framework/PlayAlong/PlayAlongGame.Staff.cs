namespace CSGames;

// Where the staff lies on the screen.
public abstract partial class PlayAlongGame
{
    const float SideMargin = 25;

    /// <summary>Only a staff that was made small is there to be pushed.</summary>
    public void SetStaveLayer(SceneObject parent, float scale)
    {
        SetVideoParent(mnPractice.Object, parent);
        (mnPractice.Rect.OffsetMin, mnPractice.Rect.OffsetMax) = (new(SideMargin, 0), new(-SideMargin, 0));
        mnPractice.Transform.LocalScale = Vector3.one * scale;
        Layer.setEnableScroll(scale <= 0.6f);
    }

    /// <summary>The staff fills this, and can be pushed until the next run.</summary>
    public void SetParent(SceneObject parent)
    {
        SetStaveLayer(parent, 1);
        Layer.setEnableScroll(true);
    }

    public static void SetVideoParent(SceneObject child, SceneObject parent)
    {
        child.Transform.SetParent(parent.Transform, false);
        child.Transform.LocalScale = Vector3.one;
        UiRect rect = child.Rect;
        (rect.AnchorMin, rect.AnchorMax, rect.OffsetMin, rect.OffsetMax) = (Vector2.zero, Vector2.one, Vector2.zero, Vector2.zero);
    }
}
