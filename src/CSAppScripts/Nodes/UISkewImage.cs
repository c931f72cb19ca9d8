/*
 * Shifts each corner of a picture by its own offset once the base class has built the mesh. The
 * setters go through Set, which marks the image dirty when a corner really changes, so that
 * BuildMesh can apply the new offsets.
 */
using StageEngine;

namespace CSAppScripts;

/// <summary>An image whose four corners move on their own: sloped beams, brackets and lines from one picture.</summary>
public sealed class UISkewImage : Image
{
    [TemplateField] Vector3 offsetLeftBottom, offsetRightBottom, offsetLeftTop, offsetRightTop;

    public Vector3 OffsetLeftBottom { get => offsetLeftBottom; set => Set(ref offsetLeftBottom, value); }
    public Vector3 OffsetRightBottom { get => offsetRightBottom; set => Set(ref offsetRightBottom, value); }
    public Vector3 OffsetLeftTop { get => offsetLeftTop; set => Set(ref offsetLeftTop, value); }
    public Vector3 OffsetRightTop { get => offsetRightTop; set => Set(ref offsetRightTop, value); }

    public void ResetCorners() => OffsetLeftBottom = OffsetRightBottom = OffsetLeftTop = OffsetRightTop = Vector3.zero;

    void Set(ref Vector3 corner, Vector3 value)
    {
        if (corner == value) return;
        corner = value;
        MarkDirty();
    }

    /// <summary>
    /// Follows the vertex order left bottom, left top, right top, right bottom. Any index above 2
    /// counts as right bottom, so the offsets fit a mesh of four vertices, which
    /// createSkewImageWithSprite prepares with ImageType.Simple.
    /// </summary>
    public Vector3 GetOffsetVector(int vertex) => vertex switch
    {
        0 => offsetLeftBottom,
        1 => offsetLeftTop,
        2 => offsetRightTop,
        _ => offsetRightBottom,
    };

    protected override void BuildMesh(MeshBuilder mesh)
    {
        base.BuildMesh(mesh);
        for (int i = 0; i < mesh.Vertices.Count; i++)
        {
            Vertex vertex = mesh.Vertices[i];
            vertex.Position += GetOffsetVector(i);
            mesh.Vertices[i] = vertex;
        }
    }
}
