using com.quorble.BGT.structs;

namespace CSGames;

// Where the staff lies on the screen.
public abstract partial class PlayAlongGame
{
    const float SideMargin = 25;

    /// <summary>Lays the staff out with lines so far apart, or closer where clef, key or notes would else be out of view.</summary>
    /// <param name="fitting">What the notes of the staff that has just been laid out allow.</param>
    /// <param name="covered">So much of the screen's left side is hidden.</param>
    protected void FitStaff(float space, Action<float> lay, Func<float> fitting, float covered = 0)
    {
        lay(space);
        float most = fitting();
        if (most < space) lay(space = most);
        float part = Layer.RevealClef(Rect, covered);
        if (part == 1) return;
        lay(space * part);
        Layer.RevealClef(Rect, covered);
    }

    /// <summary>The distance of the lines with which the highest and the lowest note of the upper staff just stay in view.</summary>
    /// <param name="up">What can be seen above the staff's middle.</param>
    protected float FittingSpace(float up, float down)
    {
        const int TopLine = 8;
        BeatRender[] notes = [.. Layer.getTrackRender(Layer.CurTrackIndex).beatRenderArr.Where(beat => PlayAlongJudge.IsNote(beat))];
        int highest = notes.Select(beat => (int)beat.maxPositionIndex).Append(TopLine).Max();
        int lowest = notes.Select(beat => (int)beat.minPositionIndex).Append(0).Min();
        // In half spaces from the middle, with half a head.
        return 2 * MathF.Min(up / (highest - 3), down / (5 - lowest));
    }

    /// <summary>Only a staff that was made small is there to be pushed.</summary>
    public void SetStaveLayer(SceneObject parent, float scale)
    {
        SetVideoParent(mnPractice.Object, parent);
        (mnPractice.Rect.OffsetMin, mnPractice.Rect.OffsetMax) = (new(SideMargin, 0), new(scale < 1 ? -SideMargin : 0, 0));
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
