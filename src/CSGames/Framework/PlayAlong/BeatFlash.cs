namespace CSGames;

/// <summary>
/// The glow behind a note that was right, and the note's own hop. Notes belong to the staff's pools, so nothing is hung on them.
/// </summary>
public sealed class BeatFlash : Component
{
    const float Growth = 0.2f, PulseSeconds = 0.15f, HopSeconds = 0.2f;

    [TemplateField] SceneObject effectImg, happyImg;

    /// <summary>With the size that each note has at rest; digits are larger than notes.</summary>
    readonly List<(SceneObject Node, double Since, Vector3 Size)> hopping = [];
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

    public void ShowEffect(SceneObject beatNode)
    {
        if (beatNode == null) return;
        int before = hopping.FindIndex(hop => hop.Node == beatNode);
        Vector3 size = before < 0 ? beatNode.Transform.LocalScale : hopping[before].Size;
        if (before >= 0) hopping.RemoveAt(before);
        hopping.Add((beatNode, Time.Now, size));
    }

    /// <summary>Before the staff makes its notes anew.</summary>
    public void Clear()
    {
        foreach ((SceneObject node, _, Vector3 size) in hopping)
            if (node != null) node.Transform.LocalScale = size;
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
            (SceneObject node, double since, Vector3 size) = hopping[i];
            float rise = 1 - MathF.Abs((float)(Time.Now - since) / HopSeconds - 1);
            if (node != null) node.Transform.LocalScale = size * (1 + Growth * MathF.Max(0, rise));
            if (rise < 0) hopping.RemoveAt(i);
        }
        if (head == null) return;
        age += Time.Delta;
        if (age < 2 * PulseSeconds) Follow();
        else EndGlow();
    }
}
