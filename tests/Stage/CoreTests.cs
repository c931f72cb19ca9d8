using System.Collections;
using StageEngine;
using Xunit;

namespace Stage;

[Collection("stage")]
public class CoreTests
{
    /// <summary>Writes down each step of its life.</summary>
    sealed class Witness : Component
    {
        public static readonly List<string> Seen = [];
        public string Label = "";
        public SceneObject Friend;
        public Witness[] Family;
        public int Private { get; private set; } = 7;
        public void SetPrivate(int value) => Private = value;
        void See(string step) => Seen.Add(Label + " " + step);

        protected override void OnCreated() => See("created");
        protected override void OnEnabled() => See("enabled");
        protected override void OnFirstFrame() => See("first");
        protected override void OnFrame() => See("frame");
        protected override void OnLateFrame() => See("late");
        protected override void OnDisabled() => See("disabled");
        protected override void OnDestroyed() => See(this == null ? "destroyed too late" : "destroyed");
    }

    static string Take()
    {
        string all = string.Join(", ", Witness.Seen);
        Witness.Seen.Clear();
        return all;
    }

    static Witness Make(string label, Transform parent = null)
    {
        SceneObject o = new(label) { Active = false };
        if (parent != null) o.Transform.SetParent(parent, false);
        Witness w = o.Add<Witness>();
        w.Label = label;
        return w;
    }

    [Fact]
    public void A_life_runs_in_order_and_the_first_frame_waits_for_the_host()
    {
        using StageFixture stage = new();
        Take();
        Witness a = Make("a");
        Make("b", a.Transform).Object.Active = true;
        Assert.Equal("", Take());

        a.Object.Active = true;
        Assert.Equal("a created, b created, a enabled, b enabled", Take());
        a.Label = "A";
        stage.Step();
        Assert.Equal("A first, b first, A frame, b frame, A late, b late", Take());

        a.Enabled = false;
        a.Object.Active = false;
        a.Object.Active = true;
        Assert.Equal("A disabled, b disabled, b enabled", Take());

        EngineObject.Destroy(a.Object);
        Assert.True(a.Object.IsAlive());
        stage.Step();
        Assert.Equal("b frame, b late, b disabled, A destroyed, b destroyed", Take());
        object plain = a.Object;
        Assert.False(plain.IsAlive());
        Assert.True(a == null && plain.Equals(null));
    }

    IEnumerator Count(List<string> seen, object wait)
    {
        for (int i = 0; ; i++)
        {
            seen.Add($"{i}@{Time.Frame}");
            yield return wait;
        }
    }

    [Fact]
    public void Routines_wait_end_and_go_on()
    {
        using StageFixture stage = new();
        Witness host = new SceneObject("host").Add<Witness>();
        stage.Step();
        List<string> seen = [];
        IEnumerator steps = Count(seen, Wait.Seconds(0));
        Routine routine = host.StartRoutine(steps);
        stage.Steps(2);
        Assert.Equal(["0@1", "1@2", "2@3"], seen);
        host.StopRoutine(routine);
        stage.Step();
        host.StartRoutine(steps);
        Assert.Equal("3@4", seen[^1]);

        host.Object.Active = false;
        host.Object.Active = true;
        stage.Steps(3);
        Assert.Equal("3@4", seen[^1]);

        seen.Clear();
        host.StartRoutine(Count(seen, Wait.Seconds(0.5f)));
        stage.Run(1);
        Assert.Equal(["0@7", "1@37", "2@67"], seen);
    }

    [Fact]
    public void A_copy_takes_live_state_and_points_into_itself()
    {
        using StageFixture stage = new();
        SceneObject outside = new("outside");
        SceneObject template = SceneObject.NewPrototype("Pair");
        Witness top = template.Add<Witness>();
        SceneObject child = SceneObject.NewPrototype("Child");
        child.Transform.SetParent(template.Transform, false);
        Witness below = child.Add<Witness>();
        top.Family = [below, null];
        top.Friend = outside;
        below.Friend = template;
        top.SetPrivate(9);
        Take();

        SceneObject copy = EngineObject.Copy(template);
        Witness newTop = copy.Get<Witness>(), newBelow = copy.Transform.Find("Child").Get<Witness>();
        Assert.Equal("Pair(Clone)", copy.Name);
        Assert.Same(newBelow, newTop.Family[0]);
        Assert.Same(outside, newTop.Friend);
        Assert.Same(copy, newBelow.Friend);
        Assert.Equal(7, newTop.Private);
        Assert.Equal(" created,  created,  enabled,  enabled", Take());

        stage.ExpectsErrors = true;
        EngineObject.DestroyNow(template);
        Assert.True(template.IsAlive());
        Assert.Single(stage.Errors);
        EngineObject.DestroyNow(template, true);
        Assert.False(template.IsAlive());
    }
}
