/*
 * Checks geometry on a running stage: filling outlines, box intersection, collisions and falling
 * bodies, movers along paths, and the merging of solids by region. Pure functions are called
 * directly with shapes whose areas or distances can be worked out by hand. The others place scene
 * objects, let the fixture run and read positions or collected events. One StageFixture per test
 * is held in a field and disposed afterwards, so objects of one test do not reach the next.
 */
using StageEngine;
using StgUtils;
using Xunit;

namespace Tests.Foundation;

[Collection("stage")]
public sealed class GeometryTests : IDisposable
{
    readonly StageFixture stage = new();

    public void Dispose() => stage.Dispose();

    /// <summary>
    /// The numbers are x and z in pairs. The first outline is an L of area 3; the second is a
    /// triangle of area 8 with a notch of 2 cut out of its base, leaving 6.
    /// </summary>
    [Theory]
    [InlineData(new float[] { 0, 0, 0, 2, 1, 2, 1, 1, 2, 1, 2, 0 }, 3)]
    [InlineData(new float[] { 0, 0, 2, 4, 4, 0, 2, 1 }, 6)]
    [InlineData(new float[] { 0, 0, 0, 2, 2, 0 }, 2)]
    public void An_outline_is_filled_exactly_and_faces_up_in_both_windings(float[] numbers, float area)
    {
        Vector3[] outline = [.. numbers.Chunk(2).Select(pair => new Vector3(pair[0], 0, pair[1]))];
        // Reversing the points turns the winding round, and the mesh must face up all the same.
        foreach (Vector3[] points in (Vector3[][])[outline, [.. Enumerable.Reverse(outline)]])
        {
            var mesh = new Mesh([], []);
            CPointArrCreatePolaygon.S_CreatePolygon(points, mesh);
            // Half the y of the cross product is the signed area of a triangle, positive when it
            // faces up. A triangle laid outside the outline or over another one would make the sum
            // too large.
            float[] areas = [.. mesh.Triangles.Chunk(3)
                .Select(t => Vector3.Cross(points[t[1]] - points[t[0]], points[t[2]] - points[t[0]]).y / 2)];
            Assert.All(areas, each => Assert.True(each > 0));
            Assert.Equal(area, areas.Sum());
        }
    }

    [Fact]
    public void Four_points_are_cut_from_the_first_to_the_third()
    {
        // The cut from 0 to 2 is the long diagonal, 2 against 0.4, so the order of the points
        // decides and not the shorter cut.
        List<CTriangle> cut = CPointArrCreatePolaygon.S_CreateTriangle([new(0, 0, 0), new(1, 0, 0.2f), new(2, 0, 0), new(1, 0, -0.2f)], true);
        // Sorting the indices leaves the starting corner and winding of a triangle out of the
        // comparison; the order of the two triangles still counts.
        Assert.Equal([[0, 1, 2], [0, 2, 3]], cut.Select(t => (int[])[.. new[] { t.o_index1, t.o_index2, t.o_index3 }.Order()]));
    }

    /// <summary>
    /// Half widths add up to 0.5 + 0.5 = 1, and exact contact counts as a hit. Turned by 45
    /// degrees, one box reaches 0.707 towards the other, so the limit moves to 1.207, between 1.2
    /// and 1.22.
    /// </summary>
    [Theory]
    [InlineData(1.0f, 0, true)]
    [InlineData(1.01f, 0, false)]
    [InlineData(1.2f, 45, true)]
    [InlineData(1.22f, 45, false)]
    public void Boxes_that_touch_intersect(float apart, float turn, bool intersect)
    {
        static CMathOBB.Box At(float x, float turn) =>
            new() { center = new(x, 0), rotation = Quaternion.Euler(0, turn, 0), extents = Vector3.one / 2 };
        Assert.Equal(intersect, CMathOBB.IntersectBoxBox(At(0, 0), At(apart, turn)));
    }

    [Fact]
    public void A_wall_is_found_on_its_layer_only_and_tells_who_enters_it()
    {
        Transform wall = new SceneObject { Layer = 3 }.Transform, role = new SceneObject().Transform;
        wall.Position = new(0, 0, 1.5f);
        int entered = 0;
        // Added and run before the wall has a collider, so the check must pick up one that arrives
        // later.
        wall.Object.Add<CCollisionCheck>().d_OverlapBegin = _ => entered++;
        stage.Run(0.1f);
        CTransform.AddBoxCollider(wall, true);
        // The layers are a bit mask here, whereas SearchSphere below takes the plain layer number
        // 3. With layer 4 nothing is hit and z is 2 instead.
        Assert.Equal(-2, CVector3.S_碰撞反弹点(role, 1 << 3).z, 0.01f);
        Assert.Equal(2, CVector3.S_碰撞反弹点(role, 1 << 4).z);
        // The wall is 1 thick around z = 1.5, so its near face lies at 1.
        Assert.Equal(1, CRaycast.SearchSphere(Vector3.zero, 10, 3)[0].Point.z, 0.01f);

        CTransform.AddBoxCollider(role, false);
        stage.Run(0.1f);
        // The role stood clear of the wall until now. It stays inside for several frames, and the
        // entry is still told once.
        role.Position = wall.Position;
        stage.Run(0.2f);
        Assert.Equal(1, entered);
    }

    [Fact]
    public void A_body_falls_onto_the_ground_slides_on_and_tells_how_hard_it_hit()
    {
        Transform ground = new SceneObject().Transform, crate = new SceneObject().Transform;
        CTransform.AddBoxCollider(ground, false).Size = new(20, 1, 20);
        CTransform.AddBoxCollider(crate, false);
        // The ground's top is at 0.5 and the crate's half height is 0.5, so it comes to rest at y
        // = 1 after falling 2.
        crate.Position = new(0, 3, 0);
        CTransform.AddRigidbody(crate, false).Velocity = new(1, 0, 0);
        List<Vector3> blows = [];
        ground.Object.Add<CCollisionCheck>().d_ContactBegin = hit => blows.Add(hit.RelativeVelocity);
        stage.Run(2);
        // A fall of 2 ends at the speed sqrt(2 * 9.81 * 2), about 6.26, downwards. Assert.Single
        // also demands that there was one contact and no bounce that reported another.
        Assert.Equal(-MathF.Sqrt(2 * 9.81f * 2), Assert.Single(blows).y, 0.2f);
        // In 2 s at speed 1 the crate reaches x = 2, so neither the impact nor friction may slow
        // it.
        Assert.InRange(Vector3.Distance(crate.Position, new(2, 1, 0)), 0, 0.05f);
    }

    [Fact]
    public void A_flight_waits_at_speed_zero_and_goes_round_at_any_other()
    {
        CPathAnimation flight = new SceneObject().Add<CPathAnimation>();
        flight.m_targetArr = [new(), new(), new()];
        (flight.m_targetArr[1].Transform.Position, flight.m_targetArr[2].Transform.Position) = (new(2, 0, 0), new(2, 0, 2));
        (flight.m_flyGo, flight.flySpeed) = (new(), 0);
        stage.Steps(5);
        Assert.Equal(Vector3.zero, flight.m_flyGo.Transform.Position);
        flight.flySpeed = 1;
        // Beyond z = 1.5 the flight is close to its last target. The next wait ends only if it
        // then turns back towards the first one, so the path is closed.
        stage.RunUntil(() => flight.m_flyGo.Transform.Position.z > 1.5f);
        stage.RunUntil(() => flight.m_flyGo.Transform.Position.x < 0.5f);
    }

    [Fact]
    public void Movers_end_once_at_the_last_point_and_not_at_all_when_stopped_or_destroyed()
    {
        List<string> ends = [];
        // Built anew on each call, so the movers do not share an array.
        static Vector3[] Points() => [new(2, 0, 0), new(2, 0, 3), new(-1, 0, 3)];
        CPathAnimction Start(string name)
        {
            CPathAnimction mover = new SceneObject().Transform.S_PathAnimction(Points(), 4, 0.5f);
            mover.d_AnimEndEvent = () => ends.Add(name);
            return mover;
        }
        CPathAnimction whole = Start("whole"), stopped = Start("stopped"), destroyed = Start("destroyed");
        var exact = new CPathAnimction2 { onEndEvent = _ => ends.Add("exact") };
        Transform placed = new SceneObject().Transform;
        exact.S_Init(placed);
        exact.Play(Points(), 4, 0.5f);
        // At speed 4 about 1.2 of the path's length is covered by now, so both movers are
        // interrupted well before the end.
        stage.Run(0.3f);
        stopped.S_Stop();
        EngineObject.Destroy(destroyed.Root.Object);
        stage.Run(15);
        // Sorted because the order of the two ends does not matter; a second end of either would
        // still show as an extra entry.
        Assert.Equal(["exact", "whole"], ends.Order());
        Assert.Equal(Points()[2], placed.Position);
        // CPathAnimction only has to come near the last point, whereas CPathAnimction2 above must
        // land on it exactly.
        Assert.InRange(Vector3.Distance(whole.Root.Position, Points()[2]), 0, 0.11f);
    }

    [Fact]
    public void A_role_walks_its_path_and_keeps_its_place_when_the_speed_changes()
    {
        // A static setting; with it the adapter's requests are answered by Corner instead of a
        // real path search.
        RoleFindPathAdapter.findPathAgent = new Corner();
        RoleFindPathAdapter walker = RoleFindPathAdapter.GetNewObj();
        Transform role = new SceneObject().Transform;
        walker.SetRoleRoot(role, role);
        string heard = "";
        walker.parameter.onPathCalcEnd += (_, index, _) => heard += index;
        walker.parameter.onReachedTarget += distance => heard += $"({distance})";
        void Walk(int frames)
        {
            for (int i = 0; i < frames; i++)
            {
                stage.Step();
                // The stage does not drive the adapter, so it is updated by hand after each step.
                walker.IUpdate();
            }
        }
        walker.StartFindPath(new(4, 0, 5));
        Walk(30);
        walker.parameter.moveSpeed = 8;
        Walk(1);
        // Thirty frames lead to x = 2, and one frame at speed 8 adds 8 / 60 = 0.13. Working out
        // the place anew from the elapsed time would make the role jump to about 4.1.
        Assert.Equal(2.13f, role.Position.x, 0.1f);
        Walk(60);
        // The path stops at z = 4 while the target lies at z = 5, hence the distance 1. The
        // arrival is told before the last index.
        Assert.Equal("01(1)2", heard);
    }

    sealed class Corner : IRoleFindPathAgent
    {
        Action<Vector3[]> answer;

        public IRoleFindPathAgent GetNewObj() => new Corner();
        public void GetPathCallback(Action<Vector3[]> onGetPathsEvent) => answer = onGetPathsEvent;
        /// <summary>
        /// Answers within the call itself, so GetPathCallback must have run before; answer is null
        /// until then.
        /// </summary>
        public void StartFindPath(Vector3 startPoint, Vector3 targetPoint) => answer([startPoint, new(4, 0, 0), new(4, 0, 4)]);
        public Vector3 GetWallReboundOffect(Vector3 startPoint, Vector3 targetPoint, float safetyDistance, float roleFrameSpeed) => default;
        public void SetRoleRoot(Transform roleRoot, Transform rotateRoot) { }
        public void Romove() { }
    }

    [Fact]
    public void A_region_shows_its_parts_as_one_solid_until_one_is_taken_out()
    {
        CVector3_Test.S_ModelArray(Color.red, "part", [new(0, 0), new(4, 0), new(26, 0)]);
        List<Solid> parts = SceneObject.FindComponents<Solid>();
        parts.ForEach(CMeshMerge2.MeshAdd);
        // A merged region is found by its name, which is its index in space.
        static float Width() => CMesh.CalcBounds(SceneObject.Find("(0, 0, 0)").Transform, true).Size.x;
        CMeshMerge2.MargeRigion();
        // Solids at 0 and 4, each 0.5 wide, make one body 4.5 wide; the one at 26 belongs to
        // another region.
        Assert.Equal((2, 4.5f), (SceneObject.FindComponents<Solid>().Count, Width()));
        CMeshMerge2.MeshRemove(parts.Find(part => part.Name == "part_1"));
        CMeshMerge2.MargeRigion();
        stage.Step();
        // Three solids are now found: the two regions and part_1, which is shown by itself again.
        Assert.Equal((3, 0.5f), (SceneObject.FindComponents<Solid>().Count, Width()));
    }
}
