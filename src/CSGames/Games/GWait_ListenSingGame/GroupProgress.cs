/*
 * Builds the row in InitProgress and then marks it as the song goes on. SetProgressUI completes
 * only the point just before its index, so the index should rise by one from 0, and Finish
 * completes the last point.
 */
namespace CSGames;

/// <summary>A row of points, one for each group of a song: done, being sung, or still to come.</summary>
public sealed class GroupProgress : Component
{
    const float Gap = 80, FirstX = 48, Ends = 90, Widest = 900;
    static readonly Color reached = Color.Parse("#78CF7B"), ahead = Color.Parse("#E2A306");

    [TemplateField] SceneObject pointObj;
    readonly List<SceneObject> points = [];

    public void InitProgress(int groups)
    {
        foreach (SceneObject point in points) Destroy(point);
        points.Clear();
        // A single group needs no row, but its point is still made, so the later calls find it.
        Object.Active = groups > 1;
        float width = (groups - 1) * Gap + Ends;
        Object.setContentSizeX(width);
        // Long rows shrink to fit: 10 groups are 810 wide and keep their size, 12 are 970 and
        // scale to about 0.93.
        Transform.LocalScale = Vector3.one * MathF.Min(1, Widest / width);
        for (int i = 0; i < groups; i++)
        {
            SceneObject point = Copy(pointObj, Transform);
            point.Active = true;
            point.setPositionX(FirstX + i * Gap);
            point.getChildByName("line").Active = i < groups - 1;
            point.getChildByName("line").setColor(ahead);
            point.getChildByName("select").Active = point.getChildByName("nextSelect").Active = false;
            points.Add(point);
        }
        // With no groups there is no point at index 0 to mark.
        if (groups > 0) SetProgressUI(0);
    }

    /// <summary>This group is being sung, and the one before it is done.</summary>
    public void SetProgressUI(int index)
    {
        if (index > 0) MarkDone(points[index - 1]);
        points[index].getChildByName("nextSelect").Active = true;
        points[index].getChildByName("line").setColor(reached);
    }

    public void Finish() => MarkDone(points[^1]);

    static void MarkDone(SceneObject point) =>
        (point.getChildByName("select").Active, point.getChildByName("nextSelect").Active) = (true, false);
}
