/*
 * Checks the engine's core: the life of components, routines and timed calls, the tree of
 * transforms, scenes, copies and static fields. A test opens a StageFixture and moves the frames
 * by hand with Step, Steps or Run. Witness writes its steps into one static list, which Take joins
 * into a text and empties, so the order across several objects can be compared at once. Count does
 * the same for routines, with the frame in which they went on. A test that provokes an engine
 * error sets ExpectsErrors beforehand.
 */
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
        /// <summary>
        /// Static, so that the steps of different objects stand in one order. It outlives a test,
        /// which is why tests begin with a Take whose result is dropped.
        /// </summary>
        public static readonly List<string> Seen = [];
        public string Label = "";
        public SceneObject Friend;
        public Witness[] Family;
        /// <summary>
        /// Has a private setter, so the copy test can tell this state from the public fields: a
        /// copy starts again at 7.
        /// </summary>
        public int Private { get; private set; } = 7;
        public void SetPrivate(int value) => Private = value;
        /// <summary>
        /// The label is read at the moment of the step, so renaming a witness shows in its later
        /// entries.
        /// </summary>
        void See(string step) => Seen.Add(Label + " " + step);

        protected override void OnCreated() => See("created");
        protected override void OnEnabled() => See("enabled");
        protected override void OnFirstFrame() => See("first");
        protected override void OnFrame() => See("frame");
        protected override void OnLateFrame() => See("late");
        protected override void OnDisabled() => See("disabled");
        /// <summary>
        /// A destroyed object equals null through the engine's own comparison. The label "destroyed
        /// too late" would show that this step ran after the component had stopped counting as
        /// alive.
        /// </summary>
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
        // Inactive from the start, so that the label is set before OnCreated writes it. The caller
        // has to switch the object on.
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
        // b is active itself but stands under an inactive parent, so nothing has run yet.
        Assert.Equal("", Take());

        a.Object.Active = true;
        // The whole tree is created before anything in it is enabled, parent before child in both
        // rounds.
        Assert.Equal("a created, b created, a enabled, b enabled", Take());
        a.Label = "A";
        stage.Step();
        // A step goes through both objects before the next step begins.
        Assert.Equal("A first, b first, A frame, b frame, A late, b late", Take());

        // With the component itself off, switching the object off and on touches b alone. A is not
        // enabled again, and neither is created twice.
        a.Enabled = false;
        a.Object.Active = false;
        a.Object.Active = true;
        Assert.Equal("A disabled, b disabled, b enabled", Take());

        // Destroy takes effect at the end of the coming frame: b still gets its frame and late
        // steps. A was disabled already, so it is destroyed without a further "disabled".
        EngineObject.Destroy(a.Object);
        Assert.True(a.Object.IsAlive());
        stage.Step();
        Assert.Equal("b frame, b late, b disabled, A destroyed, b destroyed", Take());
        // Held as a plain object, so no overloaded operator helps: IsAlive and Equals must find
        // out for themselves that the object is gone.
        object plain = a.Object;
        Assert.False(plain.IsAlive());
        Assert.True(a == null && plain.Equals(null));
    }

    /// <summary>
    /// Never ends by itself. It runs up to the first yield within StartRoutine, so entry 0 bears
    /// the frame in which it was started.
    /// </summary>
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
        // The iterator is kept so that it can be started a second time after the stop. It then
        // goes on with its own counter, as 3 and not 0.
        IEnumerator steps = Count(seen, Wait.Seconds(0));
        Routine routine = host.StartRoutine(steps);
        stage.Steps(2);
        // A wait of zero seconds still takes one frame.
        Assert.Equal(["0@1", "1@2", "2@3"], seen);
        host.StopRoutine(routine);
        stage.Step();
        host.StartRoutine(steps);
        Assert.Equal("3@4", seen[^1]);

        // Switching the object off ends its routines for good; switching it on again does not
        // bring them back.
        host.Object.Active = false;
        host.Object.Active = true;
        stage.Steps(3);
        Assert.Equal("3@4", seen[^1]);

        seen.Clear();
        host.StartRoutine(Count(seen, Wait.Seconds(0.5f)));
        stage.Run(1);
        // Half a second is 30 frames of 1/60 s: 7, 37, 67.
        Assert.Equal(["0@7", "1@37", "2@67"], seen);
        // What is covered keeps the rest of its time.
        host.Object.Suspend();
        stage.Run(1);
        host.Object.Active = true;
        stage.Run(0.5f);
        // Unlike switching off, Suspend keeps the routine. At frame 67 a full wait of 30 frames
        // was still due. The 60 frames of cover do not count, so it goes on at 67 + 60 + 30 = 157.
        Assert.Equal(["2@67", "3@157"], seen[2..]);

        // After drawing, and still in the frame that asked for it.
        host.StopAllRoutines();
        seen.Clear();
        // Marks the moment of drawing in the same list, so the order shows that the routine went
        // on after it.
        stage.Loop.Draw += () => seen.Add("drawn");
        host.StartRoutine(Count(seen, Wait.EndOfFrame));
        stage.Step();
        Assert.Equal(["0@157", "drawn", "1@158"], seen);
    }

    [Fact]
    public void A_pause_of_game_time_holds_routines_and_calls_but_not_the_real_clock()
    {
        using StageFixture stage = new();
        Witness host = new SceneObject("host").Add<Witness>();
        List<string> seen = [];
        host.StartRoutine(Count(seen, Wait.Seconds(0.1f)));
        host.After(0.25f, () => seen.Add("later"));
        host.Every(0.15f, () => seen.Add("again"));
        Time.Scale = 0;
        // 60 frames pass with the game clock at 0. The routine has run to its first yield, and
        // neither timed call comes due.
        stage.Run(1);
        Assert.Equal(["0@0"], seen);
        Assert.Equal((0, 1), (Time.Now, Math.Round(Time.RealNow, 3)));

        Time.Scale = 1;
        stage.Run(0.35f);
        // Counted from frame 60: the routine is due every 6 frames (66, 72, 78), "again" every 9
        // (69, 78) and "later" after 15 (75). Where two meet in frame 78, the routine goes first.
        Assert.Equal(["0@0", "1@66", "again", "2@72", "later", "3@78", "again"], seen);
        // A hang counts for a third of a second at most.
        double before = Time.Now;
        stage.Step(5);
        Assert.InRange(Time.Now - before, 0.3f, 0.34f);
        // It takes both calls to silence the host: one for the timed calls, one for the routines.
        host.DropWaits();
        host.StopAllRoutines();
        seen.Clear();
        stage.Run(0.5f);
        Assert.Empty(seen);
    }

    [Fact]
    public void A_failing_step_stops_nobody_else()
    {
        using StageFixture stage = new() { ExpectsErrors = true };
        new SceneObject("bad").Add<Faulty>();
        List<string> seen = [];
        // A null wait means the next frame.
        new SceneObject("good").Add<Witness>().StartRoutine(Count(seen, null));
        stage.Steps(2);
        Assert.Equal(["0@0", "1@1", "2@2"], seen);
        // The faulty component is not switched off by its failure: two frames give two errors.
        Assert.Equal(2, stage.Errors.Count);
        Assert.Contains("Faulty on 'bad' failed in OnFrame", stage.Errors[0]);
        // The first line names the component, its object and the step. The lines after it must
        // lead to the class that threw.
        Assert.Contains(nameof(Faulty), stage.Errors[0].Split('\n')[1..].Aggregate(string.Concat));
    }

    sealed class Faulty : Component { protected override void OnFrame() => throw new InvalidOperationException("on purpose"); }

    [Fact]
    public void A_tree_keeps_order_and_place()
    {
        using StageFixture stage = new();
        Transform pool = new SceneObject("pool").Transform;
        for (int i = 0; i < 4; i++) new SceneObject($"{i}").Transform.SetParent(pool, false);
        string Order() => string.Concat(Enumerable.Range(0, pool.ChildCount).Select(i => pool.Child(i).Name));
        // An index past the end is cut to the last place, giving 0231. Moving "3" to the front
        // then gives 3021.
        pool.Find("1").SiblingIndex = 1000;
        pool.Find("3").SetFirst();
        Assert.Equal("3021", Order());
        EngineObject.Destroy(pool.Child(0).Object);
        Assert.Equal("3021", Order());
        stage.Step();
        // DestroyNow takes the child out at once, so child 0 is a new one in each round. The count
        // is read a single time, before the loop.
        for (int i = pool.ChildCount; i > 0; i--) EngineObject.DestroyNow(pool.Child(0).Object);
        Assert.Equal("", Order());

        pool.Position = new Vector3(10, 0, 0);
        pool.EulerAngles = new Vector3(0, 90, 0);
        pool.LocalScale = new Vector3(2, 2, 2);
        Transform note = new SceneObject("note").Transform;
        note.Position = new Vector3(10, 0, 4);
        // With true the place in the world is kept and the local values are worked out. The note
        // is 4 away along z; the parent's turn of 90° and scale of 2 make that -2 along the local
        // x, and its scale 0.5.
        note.SetParent(pool, true);
        Assert.True(Vector3.Distance(note.Position, new Vector3(10, 0, 4)) < 1e-4f, note.Position.ToString());
        Assert.True(Vector3.Distance(note.LocalPosition, new Vector3(-2, 0, 0)) < 1e-4f, note.LocalPosition.ToString());
        Assert.True(Vector3.Distance(note.LocalScale, new Vector3(0.5f, 0.5f, 0.5f)) < 1e-4f, note.LocalScale.ToString());
        // With false the local values are kept instead and now hold in the world: position -2
        // along x, and the turn of -90° reads as 270°.
        note.SetParent(null, false);
        Assert.True(Vector3.Distance(note.Position, new Vector3(-2, 0, 0)) < 1e-4f, note.Position.ToString());
        Assert.Equal(new Vector3(0, 270, 0), new Vector3(0, MathF.Round(note.EulerAngles.y), 0));

        note.SetParent(pool, false);
        note.LookAt(note.Position + new Vector3(1, 2, 3));
        Vector3 angles = note.EulerAngles;
        // Angles that are read and written back must give the same direction, under a parent that
        // is turned itself.
        note.EulerAngles = angles;
        Assert.True(Vector3.Angle(note.Forward, new Vector3(1, 2, 3)) < 0.1f, note.Forward.ToString());
        stage.ExpectsErrors = true;
        // The pool would become a child of its own child. The engine refuses, and the pool stays
        // without a parent.
        pool.SetParent(note, false);
        Assert.Null(pool.Parent);
    }

    [Fact]
    public void Scenes_cover_each_other_and_leave_kept_objects_alone()
    {
        using StageFixture stage = new();
        // Gives a builder of the scene's roots for a name, or null where there is no such scene.
        Scenes.Source = name =>
        {
            SceneObject root = SceneObject.NewPrototype("Canvas", typeof(Witness));
            root.Get<Witness>().Label = name;
            SceneObject hidden = SceneObject.NewPrototype("hidden");
            hidden.Active = false;
            hidden.Transform.SetParent(root.Transform, false);
            return name == "nowhere" ? null : () => [root];
        };
        // The driver has no label, so its entries begin with a space.
        SceneObject driver = new("driver", typeof(Witness));
        EngineObject.KeepAcrossScenes(driver);
        // Asking a second time must do no harm.
        EngineObject.KeepAcrossScenes(driver);
        Take();

        Scenes.Load("menu", LoadMode.Single);
        // Load only asks for the scene: it is in the list at once but not loaded until the next
        // step.
        Assert.False(Scenes.At(Scenes.Count - 1).IsLoaded);
        stage.Step();
        Assert.Equal("menu created, menu enabled,  first, menu first,  frame, menu frame,  late, menu late", Take());
        Assert.Equal(("menu", 1), (Scenes.Active.Name, Scenes.Count));

        Scene menu = Scenes.Active;
        string found = "";
        Scenes.Loaded += (scene, mode) =>
        {
            found = SceneObject.Find("Canvas").Get<Witness>().Label;
            // Runs inside the loading step. The menu stays loaded but is switched off, so "menu
            // disabled" comes after "game enabled" and before the first frame of the game.
            foreach (SceneObject root in menu.Roots) root.Active = false;
            Scenes.Active = scene;
        };
        SceneLoad load = Scenes.LoadAsync("game", LoadMode.Additive);
        load.AllowActivation = false;
        stage.Steps(3);
        // A load that may not activate stops at 0.9, is not done, and is counted among the scenes.
        Assert.Equal((0.9f, false, 2), (load.Progress, load.IsDone, Scenes.Count));
        load.AllowActivation = true;
        Take();
        stage.Step();
        Assert.Equal("game created, game enabled, menu disabled, game first,  frame, game frame,  late, game late", Take());
        // Two roots are called "Canvas", and the menu's was still active when the hook searched.
        // The scene just loaded is searched first.
        Assert.Equal(("game", "game"), (found, SceneObject.FindComponents<Witness>()[0].Label));
        // A search from the top passes over inactive objects; a search from a transform finds
        // them.
        Assert.Null(SceneObject.Find("Canvas/hidden"));
        Assert.NotNull(SceneObject.Find("Canvas").Transform.Find("hidden"));

        // New objects go into the active scene, here the game, and are unloaded with it. The kept
        // driver stays, and the menu becomes active again.
        SceneObject left = new("left in the game");
        Scenes.Unload(load.Scene);
        Assert.True(left == null && driver != null && !load.Scene.IsValid && Scenes.Active == menu);
        Assert.Null(SceneObject.Find("Canvas"));

        stage.ExpectsErrors = true;
        Scenes.Load("nowhere", LoadMode.Single);
        stage.Step();
        // A load that fails leaves the present scene in place and reports one error.
        Assert.Equal(("menu", 1, 1), (Scenes.Active.Name, Scenes.Count, stage.Errors.Count));
    }

    class Only : Component
    {
        public static Only One { get; private set; }
        protected override void OnCreated() => One = this;
        /// <summary>
        /// The static field must still hold something while this step runs; it is emptied
        /// afterwards.
        /// </summary>
        protected override void OnDestroyed() => Assert.NotNull(One);
    }
    /// <summary>
    /// The field belongs to the base class, so it must be emptied for a derived component too.
    /// </summary>
    sealed class OnlyOfItsKind : Only;

    [Fact]
    public void What_was_destroyed_leaves_the_static_field_of_its_class()
    {
        using (StageFixture stage = new())
        {
            Only first = new SceneObject("first").Add<Only>(), second = new SceneObject("second").Add<OnlyOfItsKind>();
            EngineObject.DestroyNow(first.Object);
            // The second component has taken the field over, so the end of the first must not
            // empty it.
            Assert.Same(second, Only.One);
            EngineObject.DestroyNow(second);
            // "is null" looks at the reference itself. The comparison with == would also be true
            // for a destroyed object that is still held.
            Assert.True(Only.One is null);
            new SceneObject("third").Add<Only>();
        }
        using StageFixture next = new();
        // The third object was alive when its fixture ended, and that must empty the field as
        // well.
        Assert.True(Only.One is null);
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
        // One reference into the tree and one empty place: the copy must point to its own child
        // and keep the array's shape. Friend points outside and stays as it is.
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

        // Made, put into its place and hidden until its material is there: it must not have been switched on before.
        template.Active = false;
        SceneObject game = EngineObject.Copy(template, outside.Transform);
        game.Active = false;
        // The copy of an inactive template starts inactive, so none of its steps has run.
        Assert.Equal("", Take());
        game.Active = true;
        Assert.Equal(" created,  created,  enabled,  enabled", Take());

        stage.ExpectsErrors = true;
        // A prototype is refused with an error unless the second argument allows it.
        EngineObject.DestroyNow(template);
        Assert.True(template.IsAlive());
        Assert.Single(stage.Errors);
        EngineObject.DestroyNow(template, true);
        Assert.False(template.IsAlive());
    }

    [Fact]
    public void Under_a_parent_flattened_to_no_depth_a_world_position_still_holds()
    {
        using StageFixture stage = new();
        SceneObject parent = new("flat"), child = new("child");
        parent.Transform.LocalEulerAngles = new(0, 0, 30);
        // A depth of 0 cannot be undone by dividing, so the local position has to be found without
        // a plain inverse. The target lies at depth 0, which the flat parent can still reach.
        parent.Transform.LocalScale = new(2, 3, 0);
        child.Transform.SetParent(parent.Transform, false);
        child.Transform.Position = new(5, 7, 0);
        Assert.True(Vector3.Distance(new(5, 7, 0), child.Transform.Position) < 1e-4f, child.Transform.Position.ToString());
    }
}
