/*
 * Builds its scene once, on the first frame: two filled outlines, two rows of ten boxes, the lower
 * of which goes through CMeshMerge, and a small box that CPathAnimction moves along a path again
 * and again.
 */
using StageEngine;

namespace StgUtils;

/// <summary>For the scene Geometry: a concave outline in both windings, a row of parts beside its merged twin, and a mover.</summary>
public sealed class GeometryDemo : Component
{
    public Sprite picture;

    protected override void OnFirstFrame()
    {
        Vector3[] outline = [new(0, 0, 0), new(0, 0, 3), new(1, 0, 3), new(1, 0, 1), new(3, 0, 1), new(3, 0, 0)];
        Fill(outline, new(-4.5f, -2, -1), Color.Parse("#4DA3FF"));
        // Enumerable.Reverse yields the points backwards and leaves outline itself unchanged, so
        // the same shape arrives in the opposite winding.
        Fill([.. Enumerable.Reverse(outline)], new(1.5f, -2, -1), Color.Parse("#3DC98A"));
        Row(2.2f);
        CMeshMerge.Combining(Row(1));

        var mover = new CPathAnimction(CVector3_Test.Mark("Mover", new(0, -0.5f, 0), Vector3.one * 0.5f).Transform);
        // The end event plays the path again, so the motion loops; the direct call below starts
        // the first round.
        mover.d_AnimEndEvent = () => mover.S_Play([new(4, -0.5f, 0), new(0, -0.5f, 4), new(-4, -0.5f, 0)], 4, 0.5f);
        mover.d_AnimEndEvent();
    }

    static void Fill(Vector3[] outline, Vector3 place, Color color)
    {
        Solid solid = new SceneObject("Outline").Add<Solid>();
        (solid.Mesh, solid.Color, solid.Transform.Position) = (new Mesh([], []), color, place);
        CPointArrCreatePolaygon.S_CreatePolygon(outline, solid.Mesh);
    }

    SceneObject Row(float height)
    {
        var row = new SceneObject("Row");
        for (int i = 0; i < 10; i++)
        {
            // x runs from -4.5 to 4.5 and i / 9f from 0 to 1, so the last part gets the second
            // colour in full.
            BoxShape part = CVector3_Test.Mark("Part", new(i - 4.5f, height, 0), Vector3.one * 0.8f);
            (part.Picture, part.Color) = (picture, Color.Lerp(Color.Parse("#FF6B6B"), Color.Parse("#4DA3FF"), i / 9f));
            part.Transform.SetParent(row.Transform, true);
        }
        return row;
    }
}
