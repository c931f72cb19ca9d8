using Matrix4x4 = System.Numerics.Matrix4x4;

namespace StageEngine;

/// <summary>Gathers corners and triangles for a <see cref="Mesh"/>.</summary>
public sealed class MeshMaker
{
    readonly List<SolidVertex> vertices = [];
    readonly List<int> triangles = [];

    public int Count => vertices.Count;

    public int Add(SolidVertex vertex)
    {
        vertices.Add(vertex);
        return vertices.Count - 1;
    }

    /// <summary>In any order: it faces the way its corners' normals look.</summary>
    public void AddTriangle(int a, int b, int c)
    {
        Vector3 face = Vector3.Cross(vertices[b].Position - vertices[a].Position, vertices[c].Position - vertices[a].Position);
        bool isTurned = Vector3.Dot(face, vertices[a].Normal + vertices[b].Normal + vertices[c].Normal) < 0;
        triangles.AddRange(a, isTurned ? c : b, isTurned ? b : c);
    }

    public void AddQuad(int a, int b, int c, int d)
    {
        AddTriangle(a, b, c);
        AddTriangle(a, c, d);
    }

    /// <summary>A net of so many rows and columns of corners.</summary>
    public void AddNet(int rows, int columns, Func<int, int, SolidVertex> corner)
    {
        for (int row = 0; row < rows; row++)
            for (int column = 0; column < columns; column++)
            {
                int at = Add(corner(row, column));
                if (row > 0 && column > 0) AddQuad(at, at - 1, at - 1 - columns, at - columns);
            }
    }

    /// <summary>Another mesh, moved by the matrix.</summary>
    public void Add(Mesh mesh, in Matrix4x4 move)
    {
        int first = Count;
        Matrix4x4 turn = ForNormals(move);
        foreach (SolidVertex vertex in mesh.Vertices)
            Add(vertex with { Position = Through(move, vertex.Position), Normal = Unit(Through(turn, vertex.Normal)) });
        bool mirrors = move.GetDeterminant() < 0;
        for (int i = 0; i < mesh.Triangles.Length; i += 3)
            triangles.AddRange(first + mesh.Triangles[i], first + mesh.Triangles[i + (mirrors ? 2 : 1)],
                first + mesh.Triangles[i + (mirrors ? 1 : 2)]);
    }

    public Mesh ToMesh() => new([.. vertices], [.. triangles]);

    /// <summary>Of length one however short it is; small models have very short normals before this.</summary>
    internal static Vector3 Unit(Vector3 v) => v.LengthSquared > 0 ? v / v.Length : v;

    internal static Vector3 Through(in Matrix4x4 m, Vector3 p)
    {
        var moved = System.Numerics.Vector3.Transform(new(p.x, p.y, p.z), m);
        return new Vector3(moved.X, moved.Y, moved.Z);
    }

    /// <summary>Keeps normals upright on a surface that the matrix stretches unevenly.</summary>
    internal static Matrix4x4 ForNormals(Matrix4x4 move)
    {
        move.Translation = default;
        return Matrix4x4.Invert(move, out Matrix4x4 back) ? Matrix4x4.Transpose(back) : move;
    }
}
