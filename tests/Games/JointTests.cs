/*
 * Tests joint chains and keyed movements on a bare stage. Each test opens its own StageFixture
 * before making nodes, and disposes it at the end. The chain test drives Init and Update by hand,
 * while the movement test hands its animation to CTrans and lets stage.Run pass the time.
 */
using CSGames;
using StageEngine;
using Xunit;

namespace Games;

[Collection("stage")]
public sealed class JointTests
{
    static Transform Node(Vector3 at, Transform parent = null)
    {
        Transform node = new SceneObject("Node").Transform;
        node.SetParent(parent, false);
        node.LocalPosition = at;
        return node;
    }

    /// <summary>
    /// Segments are one unit long, so two of them reach 1.414, about √2, with a right angle between
    /// them. Where the last value is false, only the reach and finite positions are checked.
    /// </summary>
    [Theory]
    [InlineData(2, 0, 1.414f, true)]
    [InlineData(3, 0, 2.6f, true)]
    [InlineData(3, 0, -2.6f, true)]
    [InlineData(3, 2.6f, 0, true)]
    [InlineData(3, 0, 0, false)]
    [InlineData(4, 0, 3, false)]
    public void A_chain_reaches_its_target_without_allocating_and_never_loses_a_joint(int segments, float y, float z, bool keepsLengths)
    {
        using var stage = new StageFixture();
        List<Transform> joints = [Node(Vector3.zero)];
        for (int i = 0; i < segments; i++) joints.Add(Node(Vector3.forward, joints[^1]));
        var chain = new CJointIK { jointGoArr = [.. joints], targetGo = Node(new(0, y, z)), anchorGo = Node(Vector3.up) };
        chain.Init(null);
        chain.Update();
        // Counted from the second Update on, so one-time work in the first is left out.
        long before = GC.GetAllocatedBytesForCurrentThread();
        chain.Update();
        Assert.Equal(before, GC.GetAllocatedBytesForCurrentThread());

        Assert.InRange(Vector3.Distance(joints[^1].Position, chain.IKPosition), 0, 1e-4f);
        Assert.All(joints, joint => Assert.True(float.IsFinite(joint.Position.Length)));
        if (!keepsLengths) return;
        // Joints start one unit ahead of their parent; an unchanged local z means the chain turned
        // without stretching.
        Assert.All(joints.Skip(1), joint => Assert.Equal(1, joint.LocalPosition.z, 0.001f));
        Assert.True(joints[1].Position.y > 0, "It bends towards the anchor.");
    }

    [Fact]
    public void A_keyed_movement_passes_its_keys_and_gives_way_to_a_newer_one()
    {
        using var stage = new StageFixture();
        Transform node = Node(Vector3.zero);
        List<Vector3> ends = [];
        void Heard(byte type, int _, Vector3 at)
        {
            if (type == CAnim.Finished) ends.Add(at);
        }

        var anim = new CAnim(node, 1, false, Heard);
        anim.SetKey(1, Vector3.right);
        anim.SetKey(0.65f, Vector3.up);
        CTrans.Move(anim);
        stage.Run(0.64f);
        Assert.InRange(node.Position.y, 0.94f, 1);

        // Starts at 0.64, before the first animation's last key at 1. Both report to Heard, so a
        // single recorded end shows that the older one never finished.
        CTrans.Move_FixedTime(node, Vector3.forward, 0.5f, false, Heard);
        stage.Run(1);
        Assert.Equal([Vector3.forward], ends);
        Assert.InRange(node.Position.z, 0.98f, 1);
    }
}
