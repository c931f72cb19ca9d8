namespace CSGames;

/// <summary>The glow behind a note that was right, and the note's own hop. Notes belong to the staff's pools, so nothing is hung on them.</summary>
public sealed class BeatFlash : Component
{
    const float Growth = 0.2f, PulseSeconds = 0.15f, HopSeconds = 0.2f;

    [TemplateField] SceneObject effectImg, happyImg;

    readonly List<(SceneObject Node, float Since, float Growth)> hopping = [];
    SceneObject head;
    float age;

    public static IEnumerable<SceneObject> HeadsOf(SceneObject beatNode) =>
        beatNode.getChildren().Where(child => child.Name.EndsWith("doColor", StringComparison.Ordinal));

    public void Glow(SceneObject beatNode)
    {
        (head, age) = (HeadsOf(beatNode).LastOrDefault(), 0);
        effectImg.Active = happyImg.Active = head != null;
        if (head != null) Follow();
    }

    public void PlaceFace(SceneObject cursor)
    {
        happyImg.Transform.SetParent(cursor.Transform, false);
        UiRect face = happyImg.Rect;
        (face.AnchorMin, face.AnchorMax, face.Pivot) = (new(0.5f, 1), new(0.5f, 1), new(0.5f, 0.9f));
        face.AnchoredPosition = Vector2.zero;
    }

    public void HideFace() => happyImg.Active = false;

    public void ShowEffect(SceneObject beatNode, float scale = 1 + Growth)
    {
        if (beatNode != null) hopping.Add((beatNode, Time.Now, scale - 1));
    }

    /// <summary>Before the staff makes its notes anew.</summary>
    public void Clear()
    {
        foreach ((SceneObject node, _, _) in hopping)
            if (node != null) node.Transform.LocalScale = Vector3.one;
        hopping.Clear();
        EndGlow();
    }

    void EndGlow()
    {
        head = null;
        effectImg.Active = happyImg.Active = false;
    }

    void Follow()
    {
        effectImg.Transform.Position = head.Transform.Position;
        effectImg.Transform.LocalScale = Vector3.one * (1 + Growth * (age % PulseSeconds) / PulseSeconds);
    }

    protected override void OnFrame()
    {
        for (int i = hopping.Count - 1; i >= 0; i--)
        {
            (SceneObject node, float since, float growth) = hopping[i];
            float rise = 1 - MathF.Abs((Time.Now - since) / HopSeconds - 1);
            if (node != null) node.Transform.LocalScale = Vector3.one * (1 + growth * MathF.Max(0, rise));
            if (rise < 0) hopping.RemoveAt(i);
        }
        if (head == null) return;
        age += Time.Delta;
        if (age < 2 * PulseSeconds) Follow();
        else EndGlow();
    }
}
