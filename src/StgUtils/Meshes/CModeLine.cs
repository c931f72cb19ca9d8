using StageEngine;

namespace StgUtils;

/// <summary>Shows a line through points, and lets its texture flow along it.</summary>
public sealed class CModeLine(SceneObject owner)
{
    /// <summary>With a new copy of a packaged template.</summary>
    public CModeLine(string path) : this(BuiltIn.LoadGo(path, null)) { }

    public LineRenderer lineRenderer { get; set; } = owner == null ? null : owner.Get<LineRenderer>();
    /// <summary>When its points were last set.</summary>
    public double setTime { get; set; }

    public CModeLine Init(string shaderPathName, Texture tex)
    {
        if (lineRenderer == null) return this;
        if (!string.IsNullOrEmpty(shaderPathName)) lineRenderer.Material = new Material(shaderPathName);
        if (tex == null) return this;
        tex.Repeats = true;
        (lineRenderer.Color, lineRenderer.Texture) = (Color.white, tex);
        return this;
    }

    public void SetPositions(Vector3[] arr)
    {
        setTime = Time.Now;
        Hide();
        lineRenderer.Points.AddRange(arr);
    }

    public void Hide() => lineRenderer.Points.Clear();

    /// <summary>For its owner to call once a frame.</summary>
    public void IUpdate() => lineRenderer.TextureOffset += Time.Delta;
}
