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
        Object.Active = groups > 1;
        float width = (groups - 1) * Gap + Ends;
        Object.setContentSizeX(width);
        Transform.LocalScale = Vector3.one * MathF.Min(1, Widest / width);
        for (int i = 0; i < groups; i++)
        {
            SceneObject point = Copy(pointObj, Transform);
            point.Active = true;
            point.setPositionX(FirstX + i * Gap);
            point.getChildByName("line").Active = i < groups - 1;
            points.Add(point);
        }
        SetProgressUI(0);
    }

    /// <param name="index">The group that is sung; beyond the last when all are done.</param>
    public void SetProgressUI(int index)
    {
        for (int i = 0; i < points.Count; i++)
        {
            points[i].getChildByName("select").Active = i < index;
            points[i].getChildByName("nextSelect").Active = i == index;
            points[i].getChildByName("line").setColor(i <= index ? reached : ahead);
        }
    }
}
