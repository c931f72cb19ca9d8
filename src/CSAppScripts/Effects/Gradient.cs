/*
 * Recolours a finished mesh by position: ModifyMesh measures the extent of the vertices along one
 * axis and blends the two colours across it. Height hides the direction, so the same arithmetic
 * serves both arrangements. The colour setters ask for a rebuild, which leads back to ModifyMesh.
 */
using StageEngine;

namespace CSAppScripts;

/// <summary>Colours the graphic from one edge to the other. Lying down, the top colour is at the left.</summary>
public sealed class Gradient : MeshEffect
{
    public enum Arrangement { Horizontal, Vertical }

    /// <summary>
    /// A plain field: unlike the colour setters, changing it requests no rebuild.
    /// </summary>
    public Arrangement arrangement = Arrangement.Vertical;
    Color topColor = Color.white, bottomColor = Color.black;

    public Color TopColor { get => topColor; set { topColor = value; Rebuild(); } }
    public Color BottomColor { get => bottomColor; set { bottomColor = value; Rebuild(); } }

    public override void ModifyMesh(MeshBuilder mesh)
    {
        if (mesh.Vertices.Count == 0) return;
        float bottom = mesh.Vertices.Min(Height), span = mesh.Vertices.Max(Height) - bottom;
        for (int i = 0; i < mesh.Vertices.Count; i++)
        {
            Vertex vertex = mesh.Vertices[i];
            // Replaces the vertex colour instead of tinting it. A mesh without extent on this axis
            // gets the top colour, which also avoids dividing by zero.
            vertex.Color = Color.Lerp(bottomColor, topColor, span > 0 ? (Height(vertex) - bottom) / span : 1);
            mesh.Vertices[i] = vertex;
        }
    }

    /// <summary>
    /// Negating x makes the leftmost vertex the highest. With x from 0 to 200, bottom is -200 and
    /// span 200, so x = 50 gives (-50 + 200) / 200 = 0.75, three quarters top colour.
    /// </summary>
    float Height(Vertex vertex) => arrangement == Arrangement.Vertical ? vertex.Position.y : -vertex.Position.x;
}
