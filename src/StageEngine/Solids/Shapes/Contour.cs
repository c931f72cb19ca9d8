/*
 * Turns path data into lines of points, and those into points with normals for shapes to build on.
 * Read cuts curves into short straight pieces and passes new points through Extend; WithNormals
 * then takes its directions from the neighbours of each point.
 */
using SkiaSharp;

namespace StageEngine;

/// <summary>Lines written as SVG path data, with y growing upwards.</summary>
static class Contour
{
    const int CurveSteps = 16;
    const float SharpDegrees = 32;

    /// <summary>The points of each line that the data begins with "M".</summary>
    public static List<List<Vector2>> Read(string data)
    {
        using SKPath path = SKPath.ParseSvgPathData(data ?? "") ?? throw new FormatException($"'{data}' is no path like 'M 0 0 L 1 0'.");
        using SKPath.RawIterator steps = path.CreateRawIterator();
        List<List<Vector2>> lines = [];
        var given = new SKPoint[4];
        for (SKPathVerb verb; (verb = steps.Next(given)) != SKPathVerb.Done;)
        {
            Vector2[] p = Array.ConvertAll(given, point => new Vector2(point.X, point.Y));
            if (verb == SKPathVerb.Move) lines.Add([p[0]]);
            else if (verb == SKPathVerb.Line) Extend(lines[^1], p[1]);
            else if (verb == SKPathVerb.Close) Extend(lines[^1], lines[^1][0]);
            else
            {
                // With a weight of 1 a conic is a plain quadratic curve, so both share one
                // formula.
                float weight = verb == SKPathVerb.Conic ? steps.ConicWeight() : 1;
                for (int i = 1; i <= CurveSteps; i++)
                    Extend(lines[^1], OnCurve(p, verb == SKPathVerb.Cubic, weight, (float)i / CurveSteps));
            }
        }
        // A lone point has no direction to take a normal from.
        lines.RemoveAll(line => line.Count < 2);
        return lines;
    }

    static void Extend(List<Vector2> line, Vector2 point)
    {
        // Repeated points are left out, as the step between them would have no usable direction.
        if (Vector2.Distance(line[^1], point) > 1e-5f) line.Add(point);
    }

    static Vector2 OnCurve(Vector2[] p, bool isCubic, float weight, float t)
    {
        float s = 1 - t, middle = 2 * s * t * weight;
        if (isCubic) return p[0] * (s * s * s) + p[1] * (3 * s * s * t) + p[2] * (3 * s * t * t) + p[3] * (t * t * t);
        return (p[0] * (s * s) + p[1] * middle + p[2] * (t * t)) / (s * s + middle + t * t);
    }

    /// <summary>
    /// Each point with the direction out of the area that the line goes round. A
    /// sharp corner comes twice, once for each side.
    /// </summary>
    public static List<(Vector2 At, Vector2 Normal)> WithNormals(List<Vector2> line, bool isClosed, float area)
    {
        List<(Vector2, Vector2)> points = [];
        // An edge running right, (1, 0), gives (0, -1), which is outward if the area lies above
        // it; a negative area flips that.
        Vector2 Outward(Vector2 along) => (Vector2)MeshMaker.Unit(new Vector3(along.y, -along.x)) * (area < 0 ? -1 : 1);
        for (int i = 0; i < line.Count; i++)
        {
            Vector2 before = line[i] - line[(i + line.Count - 1) % line.Count], after = line[(i + 1) % line.Count] - line[i];
            // The ends of an open line have one neighbour; the wrapped index would reach across to
            // the other end.
            if (!isClosed && i == 0) before = after;
            if (!isClosed && i == line.Count - 1) after = before;
            // In a gentle bend the two steps are added, so the longer one counts more.
            if (Vector3.Angle(Outward(before), Outward(after)) < SharpDegrees) points.Add((line[i], Outward(before + after)));
            else points.AddRange((line[i], Outward(before)), (line[i], Outward(after)));
        }
        return points;
    }
}
