/*
 * Checks the movement helpers, vector functions, path names and flat physics bodies against values
 * worked out by hand. Timed tests start a move through CTransform, step a StageFixture and read
 * the position, the reported state or both. A transform has one current move: starting another
 * takes over from the one before. The vector functions keep no state and are tested without a
 * stage, with Near as the tolerant comparison.
 */
using StageEngine;
using StgUtils;
using Xunit;

namespace Tests.Foundation;

[Collection("stage")]
public class MovementTests
{
    /// <summary>
    /// A move of 1 s gets at most 60 points and shows one per frame. At 120 frames per second it
    /// therefore ends at frame 61, after about half a second; at 30 it has only 30 points.
    /// </summary>
    [Theory]
    [InlineData(120, 60, 61)]
    [InlineData(60, 59, 60)]
    [InlineData(30, 29, 30)]
    public void AMoveShowsOnePointAFrame(int framesPerSecond, int steps, int endFrame)
    {
        using StageFixture stage = new();
        Transform t = new SceneObject("t").Transform;
        int shown = 0, ended = 0;
        // Counts the running reports and notes the frame of the end, which is reported once the
        // last point is reached.
        CTransform.Move_FixedTime(t, new(6, 0), 1, false,
            (state, place) => { if (state == EAnimState.e02_run) shown++; else ended = Time.Frame; });
        for (int i = 0; i < 70; i++) stage.Step(1f / framesPerSecond);
        Assert.Equal((steps, endFrame), (shown, ended));
        Assert.Equal(new Vector3(6, 0), t.Position);
    }

    [Fact]
    public void TheNewestRunWins()
    {
        using StageFixture stage = new();
        Transform t = new SceneObject("t").Transform;
        List<string> log = [];
        CTransform.Move_FixedTime(t, new(6, 0), 1, false, (state, _) => log.Add("first"));
        // With a duration of zero it ends straight away. The move before it is replaced without a
        // single report, so the log holds only this end.
        CTransform.Move_FixedTime(t, new(0, 6), 0, false, (state, _) => log.Add(state.ToString()));
        stage.Run(2);
        Assert.Equal(["e03_end"], log);
        Assert.Equal(new Vector3(0, 6), t.Position);

        int id = CTransform.ResetMoveId(t);
        // Starting a move changes the id of the transform, which makes an id fetched earlier
        // stale. The checks before and after the next start show both sides.
        Assert.True(CTransform.MoveIdIsEqual(t, id));
        CTransform.MoveData stopped = CTransform.Move_FixedSpeed(t, new(6, 6), 1, true);
        Assert.False(CTransform.MoveIdIsEqual(t, id));
        stage.Run(1);
        // Stopped after 1 s at speed 1, the object stays near x = 1 although 9 s more go by.
        stopped.isStopDelay = true;
        stage.Run(9);
        Assert.InRange(t.Position.x, 0.9f, 1.1f);
    }

    [Fact]
    public void AHiddenObjectGoesOnToTheEnd()
    {
        using StageFixture stage = new();
        Transform t = new SceneObject("t").Transform;
        EAnimState last = default;
        CTransform.Move_FixedTime(t, new(6, 0), 1, false, (state, _) => last = state);
        stage.Run(0.5f);
        // Hiding must not end the move: 0.5 s before and 0.5 s after are enough for it to report
        // its end at the exact target.
        t.Object.Active = false;
        stage.Run(0.2f);
        t.Object.Active = true;
        stage.Run(0.5f);
        Assert.Equal((EAnimState.e03_end, 6), (last, t.Position.x));
    }

    [Fact]
    public void KeyPointsShareTheTime()
    {
        using StageFixture stage = new();
        Transform t = new SceneObject("t").Transform;
        // The second array gives the share of the time at which each point is reached. In 2 s
        // there are 120 points, and the share 0.5 puts the object at x = 2 after 1 s.
        CTransform.MoveData move = CTransform.Move_FixedTime(t, [new(1, 0), new(2, 0), new(3, 0)], [0, 0.5f, 1], 2, true);
        Assert.Equal(120, move.posArr.Length);
        stage.Run(1);
        Assert.InRange(t.Position.x, 1.95f, 2.05f);
        stage.Run(1.1f);
        Assert.Equal(3, t.Position.x);
        // A single point makes no path, so there is no move to return.
        Assert.Null(CTransform.Move_FixedTime(t, [new(1, 0)], [1], 2, true));
    }

    /// <summary>
    /// Compares by distance, so one tolerance covers the rounding in all three axes.
    /// </summary>
    static void Near(Vector3 expected, Vector3 actual) =>
        Assert.True(Vector3.Distance(expected, actual) < 1e-3f, $"{actual} instead of {expected}");

    [Fact]
    public void GeometryGivesTheKnownPoints()
    {
        Vector3[] arc = CVector3.RoleJumpHigh(new(0, 0), new(4, 2), 4);
        Assert.Equal(4, arc.Length);
        // Points sit in the middle of their intervals: number 1 of 4 is at 1.5 / 4 = 0.375. That
        // gives x = 4 * 0.375 = 1.5 and 2 * 0.375 = 0.75 on the straight line, and the sine adds
        // the arc.
        Near(new(1.5f, 0.75f + 4.8f * MathF.Sin(0.375f * MathF.PI), 0), arc[1]);

        Assert.Equal(1, CVector3.S_GetIntersection(new(0, 0, 0), new(2, 0, 2), new(0, 0, 2), new(2, 0, 0), out Vector3 hit));
        Near(new(1, 0, 1), hit);
        // The second segment ends at x = 0.5, before the crossing. The result is -1, yet hit still
        // holds the point where the extended lines meet. Parallel lines give 0 below.
        Assert.Equal(-1, CVector3.S_GetIntersection(new(0, 0, 0), new(2, 0, 2), new(0, 0, 2), new(0.5f, 0, 1.5f), out hit));
        Near(new(1, 0, 1), hit);
        Assert.Equal(0, CVector3.S_GetIntersection(new(0, 0, 0), new(2, 0, 2), new(1, 0, 0), new(3, 0, 2), out _));

        // Angles run counter-clockwise from the positive x axis and stay positive, so straight
        // down is 270 and not -90.
        Assert.Equal([270, 0, 270],
            [CVector3.S_向量的世界角度(new Vector3(0, 0, -1)), CVector3.S_向量的世界角度(Vector3.right), CVector3.S_UI方向(new(0, -1))]);
        // The point is 0.2 from the wall and should keep 0.5, so it is pushed out by 0.3. In the
        // next line the last argument is longer than that gap and sets the length instead.
        Near(new(0.3f, 0, 0), CVector3.S_GetWallReboundOffect(new(0.2f, 0), default, Vector3.right, 0.5f, 0.1f));
        Assert.Equal(0.5f, CVector3.S_GetWallReboundOffect(new(0.2f, 0), default, Vector3.right, 0.5f, 0.5f).Length, 0.001f);
        Near(CVector3.S_Rebound2(new(1, -1), Vector3.up), CVector3.S_Rebound(new(1, -1), Vector3.up));
        Near(new(1, 1), CVector3.S_Rebound2(new(1, -1), Vector3.up));
        // Rounded to two places, with halves going to the even digit: 2.675 becomes 2.68, but
        // -0.125 becomes -0.12.
        Assert.Equal([1, 2.68f, -0.12f], new Vector3(1.005f, 2.675f, -0.125f).ToFloatArr());
        // Normalised to (0.6, -0.8), of which only the longer component is kept.
        Near(new(0, -0.8f), new Vector3(3, -4).Axis());
        // Divided by the box size of 50 and rounded to the nearest number, halves to the even one:
        // 0.5 gives 0, -0.52 gives -1 and 1.5 gives 2.
        Assert.Equal(new Vector3Int(0, -1, 2), CVector3Region.Vector3ToRegionBoxId(new(25, -26, 75), new(default, new(50, 50, 50))));
    }

    [Fact]
    public void PathsNameTheAncestors()
    {
        using StageFixture stage = new();
        Transform canvas = new SceneObject("Canvas").Transform, panel = new SceneObject("Panel").Transform,
            button = new SceneObject("Button").Transform;
        panel.SetParent(canvas, false);
        button.SetParent(panel, false);
        panel.Object.Active = false;
        // The named ancestor is left out of the path. With null, as below, the path starts at the
        // root, and each ancestor shows its own active flag.
        Assert.Equal("Panel/Button", CTransform.GetToParentPath(button, canvas));
        Assert.Equal("Canvas=True/Panel=False/Button", CTransform.GetToParentPathIsShow(button, null));
        // Part of a name is enough, and the search goes through the inactive panel too.
        Assert.Same(button, CTransform.SearchPoint(canvas, "utt"));
    }

    /// <summary>
    /// Makes a square body whose overlap box and physics body sit on one object, with the collider
    /// switched on explicitly.
    /// </summary>
    static Body2D Box(float x, float y, float size = 1)
    {
        SceneObject o = new("box", typeof(OverlapBox), typeof(Body2D));
        o.Transform.Position = new(x, y);
        o.Get<OverlapBox>().Size = new(size, size);
        Body2D body = o.Get<Body2D>();
        CTransform.SetColliderEnabled(body, o.Get<OverlapBox>(), true);
        return body;
    }

    [Fact]
    public void BoxesPushEachOtherAndComeToRest()
    {
        using StageFixture stage = new();
        // The two small boxes overlap at the start: their centres are 0.9 apart in x and 0.5 in y,
        // with a width of 1. They must be pushed apart while they fall.
        Body2D floor = Box(0, 0, 4), left = Box(-0.6f, 4), right = Box(0.3f, 4.5f);
        floor.IsKinematic = true;
        for (int frame = 0; frame < 600; frame++)
        {
            // Forces are given anew in each frame and stand in for gravity.
            left.AddForce(new(0, -0.5f));
            right.AddForce(new(0, -0.5f));
            stage.Step();
        }
        // The floor reaches up to 2 and a small box has the half height 0.5, so its centre rests
        // at 2.5.
        Assert.Equal(2.5f, left.Transform.Position.y, 0.02f);
        Assert.Equal(2.5f, right.Transform.Position.y, 0.02f);
        Assert.True(right.Transform.Position.x - left.Transform.Position.x > 0.99f);
        Assert.True(left.Velocity.Length < 0.05f && Math.Abs(right.AngularVelocity) < 1);
        Assert.Equal(Vector3.zero, floor.Transform.Position);
    }

    [Fact]
    public void AParkedBodyPassesThroughOthers()
    {
        using StageFixture stage = new();
        Body2D mover = Box(0, 0), other = Box(1.5f, 0);
        bool ended = false;
        // Covering 3 at speed 3 takes 1 s, so the end falls between step 59 and step 61. The other
        // box stands in the way at 1.5 and must not be moved.
        CTransform.Rigidbody2DFixedMove(mover.Transform, mover, mover.Get<OverlapBox>(), new(3, 0), 3, () => ended = true);
        stage.Steps(59);
        Assert.False(ended);
        stage.Steps(2);
        Assert.True(ended);
        Assert.Equal(1.5f, other.Transform.Position.x);
        // The last point is taken in the middle of the sixtieth frame, 3 * 59.5 / 60 = 2.975, and
        // the body stays there without a jump to 3.
        Assert.Equal(2.975f, mover.Transform.Position.x, 0.001f);
    }
}
