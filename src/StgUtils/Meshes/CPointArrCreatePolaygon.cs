/*
 * Turns an outline into a mesh of triangles that uses the outline's own points. S_CreatePolygon
 * first finds which way the outline runs, as the later steps depend on it. S_CreateTriangle then
 * gets the inner lines and looks for triples of points joined on three sides by inner lines or
 * outline edges. S_CreateMesh finally orders the corners so that the faces point up. With fewer
 * than three points the mesh is left as it was.
 */
using StageEngine;

namespace StgUtils;

/// <summary>
/// Fills an outline that lies flat on the ground, by the shortest inner lines
/// that don't cross; one of four points from its first to its third where it can. Clockwise is as seen from above.
/// </summary>
public static class CPointArrCreatePolaygon
{
    public static void S_CreatePolygon(Vector3[] polygon, Mesh mesh)
    {
        if (polygon.Length < 3) return;
        bool isClockwise = S_多边形否顺时针旋转(polygon);
        S_CreateMesh(polygon, [.. S_CreateTriangle(polygon, isClockwise)], mesh, isClockwise);
    }

    /// <summary>
    /// Adding the length keeps the index from going negative: of five points, one step back from 0
    /// is (0 - 1 + 5) % 5 = 4.
    /// </summary>
    static Vector3 Towards(Vector3[] polygon, int from, int steps) =>
        polygon[(from + steps + polygon.Length) % polygon.Length] - polygon[from];

    public static bool S_多边形否顺时针旋转(Vector3[] polygon)
    {
        float angles = Enumerable.Range(0, polygon.Length)
            .Sum(i => CVector3.S_GetAngle(Towards(polygon, i, -1), Towards(polygon, i, 1), false, out _));
        // The inner angles of n points add up to n * 180 - 360, which is 360 for a square. The
        // outer ones add up to n * 180 + 360, or 1080, so a margin of 40 takes up rounding without
        // mixing up the two.
        return polygon.Length >= 3 && Math.Abs(angles - (polygon.Length * 180 - 360)) < 40;
    }

    /// <summary>Each with its middle index first, then its lowest.</summary>
    public static List<CTriangle> S_CreateTriangle(Vector3[] polygon, bool _是否顺时针)
    {
        int count = polygon.Length;
        if (count < 3) return null;
        if (count == 3) return [new() { o_index1 = 1, o_index2 = 0, o_index3 = 2 }];
        var across = new CLineNode { o_index1 = 0, o_index2 = 2 };
        // If the outline is dented at point 1 or 3, the line from 0 to 2 runs outside, and the
        // general search has to find the other one.
        List<CLineNode> inner =
            count == 4 && IsInside(polygon, across, _是否顺时针) ? [across] : S_获取多边形的三角形填充线(polygon, _是否顺时针);
        List<CLineNode> links =
            [.. inner, .. Enumerable.Range(0, count).Select(i => new CLineNode { o_index1 = i, o_index2 = (i + 1) % count })];
        List<CTriangle> triangles = [];
        // With four or more points each triangle has at least one inner line as a side, so
        // starting from these finds them all. A triangle with two or three inner sides turns up
        // repeatedly, and S_CheckAddTriangle keeps it once.
        foreach (CLineNode line in inner)
            for (int third = 0; third < count; third++)
            {
                int[] corners = [line.o_index1, line.o_index2, third];
                Array.Sort(corners);
                S_CheckAddTriangle(links, corners[1], corners[0], corners[2], triangles);
            }
        return triangles;
    }

    public static List<CLineNode> S_获取多边形的三角形填充线(Vector3[] polygon, bool _a向量是否顺时针旋转到b向量)
    {
        if (polygon.Length < 3) return null;
        List<CLineNode> candidates = [];
        // Neighbours are left out, as they are joined by the outline; so are 0 and the last point.
        // Five points give 0-2, 0-3, 1-3, 1-4 and 2-4.
        for (int i = 0; i < polygon.Length; i++)
            for (int j = i + 2; j < polygon.Length - (i == 0 ? 1 : 0); j++)
            {
                var line = new CLineNode { o_index1 = i, o_index2 = j, o_distance = Vector3.Distance(polygon[i], polygon[j]) };
                if (IsInside(polygon, line, _a向量是否顺时针旋转到b向量)) candidates.Add(line);
            }
        candidates = [.. candidates.OrderBy(line => line.o_distance)];
        S_递归给多边形添加最近的连线直到全部填充成三角形(polygon, candidates);
        return candidates;
    }

    static bool IsInside(Vector3[] polygon, CLineNode line, bool isClockwise)
    {
        int from = line.o_index1;
        Vector3 way = polygon[line.o_index2] - polygon[from];
        // One end is enough for the angle test: a line that sets out inside and crosses no edge of
        // the outline stays inside.
        return CVector3.S_判断向量是否在夹角内(Towards(polygon, from, 1), Towards(polygon, from, -1), isClockwise, way)
            && !Enumerable.Range(0, polygon.Length).Any(edge => Crosses(polygon, line, edge, (edge + 1) % polygon.Length));
    }

    /// <summary>Lines that share an end don't count.</summary>
    static bool Crosses(Vector3[] polygon, CLineNode line, int from, int to)
    {
        (int a, int b) = (line.o_index1, line.o_index2);
        return a != from
            && a != to
            && b != from
            && b != to
            && CVector3.S_GetIntersection(polygon[a], polygon[b], polygon[from], polygon[to], out _) == 1;
    }

    /// <summary>Takes the shortest line, drops those that cross it, and so on.</summary>
    public static void S_递归给多边形添加最近的连线直到全部填充成三角形(Vector3[] polygon, List<CLineNode> lineList)
    {
        // Ends because each round confirms one more line. Confirmed lines survive later rounds,
        // since whatever crosses them is already gone, and the shortest doesn't remove itself
        // because it shares its ends with itself.
        while (lineList.Where(line => !line.o_isComfirm).MinBy(line => line.o_distance) is { } shortest)
        {
            shortest.o_isComfirm = true;
            lineList.RemoveAll(line => Crosses(polygon, shortest, line.o_index1, line.o_index2));
        }
    }

    /// <summary>Adds a triangle that is new and, where lines are given, has its three sides among them.</summary>
    public static void S_CheckAddTriangle(List<CLineNode> links, int i1, int i2, int i3, List<CTriangle> triangles)
    {
        bool IsSide(int a, int b) => a != b && (links == null || links.Exists(line => line.Equals(a, b)));
        var triangle = new CTriangle { o_index1 = i1, o_index2 = i2, o_index3 = i3 };
        if (IsSide(i1, i2) && IsSide(i2, i3) && IsSide(i3, i1) && !triangles.Contains(triangle)) triangles.Add(triangle);
    }

    /// <summary>It faces up, whichever way the outline runs.</summary>
    public static void S_CreateMesh(Vector3[] polygon, CTriangle[] triangles, Mesh mesh, bool _是否顺时针)
    {
        if (polygon.Length < 3) return;
        // Relies on the order middle, lowest, highest. Corners 1, 2, 4 are stored as 2, 1, 4: a
        // clockwise outline gets 1, 2, 4, which follows it, and any other gets 2, 1, 4, which runs
        // against it.
        int[] Corners(CTriangle t) => _是否顺时针 ? [t.o_index2, t.o_index1, t.o_index3] : [t.o_index1, t.o_index2, t.o_index3];
        mesh.Set(Array.ConvertAll(polygon, point => new SolidVertex(point, Vector3.up)), [.. triangles.SelectMany(Corners)]);
    }
}
