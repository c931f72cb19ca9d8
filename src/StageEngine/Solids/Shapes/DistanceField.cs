/*
 * Samples bodies on a regular grid and turns their joint surface into a mesh. The constructor lays
 * out the grid with each point outside, Melt is called once for each body to lower the distances,
 * and Surface then reads them. Points are addressed by one flat index, and strides lead from one
 * to its neighbours.
 */
namespace StageEngine;

/// <summary>For each point of a grid, how far it is from a surface; below zero inside.</summary>
sealed class DistanceField
{
    const int MostPoints = 16 << 20;

    readonly Vector3 origin;
    readonly float grain;
    readonly int width, height, depth;
    readonly float[] distances;
    /// <summary>From one point to the next along x, y and z.</summary>
    readonly int[] strides;

    public DistanceField(Bounds box, float grain)
    {
        this.grain = grain;
        origin = box.Min;
        Vector3 size = box.Size / grain + Vector3.one * 2;
        // Checked as floats before the casts, which could overflow. Written as a negation, it also
        // turns away NaN.
        if (!(size.x * size.y * size.z < MostPoints))
            throw new ArgumentException($"A grain of {grain} is too fine for a shape of {box.Size}.");
        (width, height, depth) = ((int)size.x, (int)size.y, (int)size.z);
        strides = [1, width, width * height];
        distances = new float[width * height * depth];
        // No two points of the box are farther apart than its diagonal.
        Array.Fill(distances, box.Size.Length);
    }

    /// <summary>Adds a body that lies within the box; where it meets what is there, the crease is filled over the given distance.</summary>
    public void Melt(Bounds box, Func<Vector3, float> distanceTo, float over)
    {
        Vector3 low = (box.Min - origin) / grain, high = (box.Max - origin) / grain;
        for (int z = Math.Max(0, (int)low.z); z < Math.Min(depth, high.z); z++)
            for (int y = Math.Max(0, (int)low.y); y < Math.Min(height, high.y); y++)
                for (int x = Math.Max(0, (int)low.x); x < Math.Min(width, high.x); x++)
                {
                    ref float known = ref distances[x + width * (y + height * z)];
                    float added = distanceTo(origin + new Vector3(x, y, z) * grain);
                    // Bodies whose distances differ by less than the given one are pulled
                    // together: with both at 0.1 and over at 0.2, the result is 0.1 - 0.05 = 0.05.
                    float nearness = over > 0 ? MathF.Max(0, 1 - MathF.Abs(known - added) / over) : 0;
                    known = MathF.Min(known, added) - nearness * nearness * over / 4;
                }
    }

    /// <summary>A corner in each cell that the surface passes, joined across each edge of the grid that it cuts.</summary>
    public Mesh Surface()
    {
        var maker = new MeshMaker();
        Dictionary<int, int> corners = [];
        int Corner(int cell) => corners.TryGetValue(cell, out int known) ? known : corners[cell] = maker.Add(CornerIn(cell));

        // Keeps the neighbours that CornerIn and SlopeAt read within the array.
        int margin = 2 * strides.Sum();
        for (int at = margin; at < distances.Length - margin; at++)
            for (int axis = 0; axis < 3; axis++)
            {
                if (distances[at] < 0 == distances[at + strides[axis]] < 0) continue;
                // The edge runs along one axis, so the four cells around it lie back along the
                // other two. A cell goes by its lowest point.
                int u = strides[(axis + 1) % 3], v = strides[(axis + 2) % 3];
                maker.AddQuad(Corner(at), Corner(at - u), Corner(at - u - v), Corner(at - v));
            }
        return maker.ToMesh();
    }

    SolidVertex CornerIn(int cell)
    {
        Vector3 place = default, slope = default;
        int cuts = 0;
        for (int edge = 0; edge < 12; edge++)
        {
            // Four edges for each axis, with the low bits choosing among them: edge 6 runs along
            // y, one step over in x.
            int axis = edge / 4;
            int from = cell + (edge & 1) * strides[(axis + 1) % 3] + (edge >> 1 & 1) * strides[(axis + 2) % 3], to = from + strides[axis];
            if (distances[from] < 0 == distances[to] < 0) continue;
            // Where the distance crosses zero: from 0.3 to -0.1 it is 0.75 of the way.
            float share = distances[from] / (distances[from] - distances[to]);
            place += Vector3.Lerp(PlaceOf(from), PlaceOf(to), share);
            slope += Vector3.Lerp(SlopeAt(from), SlopeAt(to), share);
            cuts++;
        }
        // Surface asks only for cells with a cut edge, so cuts is at least 1. Distances grow
        // outwards, and so the slope serves as the normal.
        return new SolidVertex(place / cuts, MeshMaker.Unit(slope));
    }

    Vector3 PlaceOf(int at) => origin + new Vector3(at % width, at / width % height, at / (width * height)) * grain;

    Vector3 SlopeAt(int at) => new(Rise(at, strides[0]), Rise(at, strides[1]), Rise(at, strides[2]));

    /// <summary>
    /// Not divided by the spacing, since only the direction of the slope is used.
    /// </summary>
    float Rise(int at, int stride) => distances[at + stride] - distances[at - stride];
}
