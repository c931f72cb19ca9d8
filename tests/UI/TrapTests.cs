/*
 * Checks how touches, scroll lists, input fields, sorting, rects and text behave in cases that are
 * easily broken. A row of Traps builds its scene in a new UiWorld, feeds input, steps the stage
 * and returns a text, which Holds compares with the expected story. Witnesses and callbacks add
 * words to world.Log, and world.Take hands these over joined by spaces and starts afresh.
 * Touches.Feed takes effect in the next step, so the tests depend on which feeds share a step and
 * on the time run between them.
 */
using System.Globalization;
using StageEngine;
using Xunit;

namespace UI;

/// <summary>What hundreds of screens rely on without saying so. Each row is played and its story compared.</summary>
[Collection("stage")]
public class TrapTests
{
    /// <summary>
    /// Play returns what happened and Story what should have; the order of words in a story is part
    /// of the check.
    /// </summary>
    static readonly Dictionary<string, (Func<UiWorld, string> Play, string Story)> Traps = new()
    {
        ["a click listener lets the list around it scroll"] = (world =>
        {
            ScrollView list = List(world, out SceneObject row);
            row.Add<ClickWitness>().Log = world.Log;
            // The first 30 only start the drag, so the content follows the second 30 alone. The
            // drag also costs the row its click.
            world.Finger(new(100, 100), new(100, 130), new(100, 160));
            string drag = world.Take();
            float moved = list.Content.AnchoredPosition.y;
            // The same row does get its click when the finger stays in place.
            world.Finger(new Vector2(100, 100));
            return $"{drag}; {moved}; {world.Take()}";
        }, "down up exit; 30; down up click exit"),

        ["a listener for everything keeps the drag from the list"] = (world =>
        {
            ScrollView list = List(world, out SceneObject row);
            // This witness takes drags itself, so the list gets none and stays at 0. The word
            // after "drag:" names what lies under the finger: Content, since the dragged row is
            // passed over.
            row.Add<TriggerWitness>().Log = world.Log;
            world.Finger(new(100, 100), new(100, 130));
            return $"{world.Take()}; {list.Content.AnchoredPosition.y}";
        }, "enter down begin exit drag:Content up end:Content; 0"),

        ["a finger that stops a gliding list opens nothing"] = (world =>
        {
            ScrollView list = List(world, out SceneObject row);
            row.Add<ClickWitness>().Log = world.Log;
            list.Inertia = true;
            // Starts the glide by hand. The press must set the velocity to zero, and its release
            // must not count as a click.
            list.Velocity = new(0, 300);
            world.Stage.Step();
            world.Finger(new Vector2(100, 100));
            return $"{world.Take()}; {list.Velocity}";
        }, "down up exit; (0.00, 0.00)"),

        ["a finger that stops a gliding score chooses no place in it"] = (world =>
        {
            ScrollView list = List(world, out _);
            CSAppScripts.EventTriggerListener.Get(list.Object).onScrollClick = (_, _) => world.Log.Add("tap");
            list.Inertia = true;
            list.Velocity = new(0, 300);
            world.Finger(new Vector2(100, 100));
            // Parts the two taps: the first only stops the glide and logs nothing, the second
            // reports.
            world.Log.Add("|");
            world.Finger(new Vector2(100, 100));
            return world.Take();
        }, "| tap"),

        ["of two fingers on a list the newer one leads"] = (world =>
        {
            ScrollView list = List(world, out _);
            // The first move of either finger just starts its drag. Finger 2 then goes from 420 to
            // 450 and moves the content by 30, while the later move of finger 1 changes nothing.
            foreach ((int finger, int y, TouchPhase phase) in new[]
            {
                (1, 100, TouchPhase.Began), (1, 120, TouchPhase.Moved), (2, 400, TouchPhase.Began), (2, 420, TouchPhase.Moved),
                (2, 450, TouchPhase.Moved), (1, 130, TouchPhase.Moved),
            })
            {
                Touches.Feed(finger, new(100, y), phase);
                world.Stage.Run(0.1f);
            }
            return $"{list.Content.AnchoredPosition.y}";
        }, "30"),

        ["a list reports that code moved its content, once, in the same frame"] = (world =>
        {
            ScrollView list = List(world, out _);
            // Lets the list settle before the listener is added, so that no report from its setup
            // gets into the log.
            world.Stage.Steps(2);
            list.Changed.Add(p => world.Log.Add(p.y.ToString("0.##", CultureInfo.InvariantCulture)));
            list.Content.AnchoredPosition = new(0, 250);
            // Stands before the 0.5 in the story: the report comes with the next step, not from
            // the setter. 250 of the 500 that can be scrolled make 0.5, and the remaining steps
            // add no second report.
            world.Log.Add("moved");
            world.Stage.Steps(3);
            return world.Take();
        }, "moved 0.5"),

        ["a value tells its exact number, at once and only when it changes"] = (world =>
        {
            Slider slider = world.Box("Slider", 0, 0, 100, 10, null, typeof(Slider)).Get<Slider>();
            // Tests for equality with 0.1f, so a value that was rounded on its way would log its
            // digits and not "exact".
            slider.Changed.Add(v => world.Log.Add(v == 0.1f ? "exact" : v.ToString(CultureInfo.InvariantCulture)));
            slider.Value = 0.1f;
            world.Log.Add("set");
            slider.Value = 0.1f;
            slider.SetSilently(0.5f);
            // Limited to the slider's upper end, hence the 1 in the story. The same value again
            // and the silent change before it report nothing.
            slider.Value = 7;
            return world.Take();
        }, "exact set 1"),

        ["who clicks on a number writes another one"] = (world =>
        {
            InputField field = world.Picture("Field", 0, 0, 200, 50, null, typeof(InputField)).Get<InputField>();
            (field.Content, field.Value) = (InputContent.Integer, "90");
            world.Finger(new Vector2(50, 25));
            // The click has selected the old number, so typing replaces it; otherwise both numbers
            // would stand in the field.
            Keys.FeedText("60");
            world.Stage.Step();
            return field.Value;
        }, "60"),

        ["the mouse is a finger, and only while it is pressed"] = (world =>
        {
            world.Picture("Key", 0, 0, 200, 200).Add<TriggerWitness>().Log = world.Log;
            TouchPhase[] phases =
                [TouchPhase.Moved, TouchPhase.Began, TouchPhase.Stationary, TouchPhase.Ended, TouchPhase.Moved];
            foreach (TouchPhase phase in phases)
            {
                // Stationary feeds nothing: a held button must go on counting as a touch without
                // news. In the step of its release it still counts, one step later it is gone.
                if (phase != TouchPhase.Stationary) Touches.Feed(0, new(50, 50), phase);
                world.Stage.Step();
                world.Log.Add(Touches.Count.ToString(CultureInfo.InvariantCulture));
            }
            return world.Take();
        }, "0 enter down 1 1 up click exit 1 0"),

        ["hands take turns on a pad, and each makes a stroke"] = (world =>
        {
            var pad = world.Picture("Pad", 0, 0, 200, 200).Add<CSGames.StrokePad>();
            (pad.Down, pad.Up) = (_ => world.Log.Add("down"), _ => world.Log.Add("up"));
            // A new press ends the running stroke and begins its own. The release of a finger
            // whose stroke was taken over logs nothing, so six events give three pairs.
            foreach ((int finger, TouchPhase phase) in new[]
            {
                (1, TouchPhase.Began), (2, TouchPhase.Began), (1, TouchPhase.Ended), (1, TouchPhase.Began), (2, TouchPhase.Ended),
                (1, TouchPhase.Ended),
            })
            {
                Touches.Feed(finger, new(50, 50), phase);
                world.Stage.Run(0.1f);
            }
            return world.Take();
        }, "down up down up down up"),

        ["two fingertips on one key are one tap, on two keys two"] = (world =>
        {
            // Key ends at 100, where Next begins, so 95 and 105 are close together but on
            // different keys.
            SceneObject key = world.Picture("Key", 0, 0, 100, 100), next = world.Picture("Next", 100, 0, 100, 100);
            key.Add<ClickWitness>().Log = next.Add<ClickWitness>().Log = world.Log;
            Touches.Feed(1, new(80, 50), TouchPhase.Began);
            Touches.Feed(2, new(95, 50), TouchPhase.Began);
            // On a slow computer.
            for (int frame = 0; frame < 2; frame++) world.Stage.Step(1 / 30f);
            // Finger 3 comes two slow frames after the first press, about 0.07 seconds, and still
            // counts as part of the tap on Key. Finger 4 presses Next.
            Touches.Feed(3, new(60, 50), TouchPhase.Began);
            Touches.Feed(4, new(105, 50), TouchPhase.Began);
            world.Stage.Step();
            world.Log.Add("|");
            // Cancelled touches give up and exit but no click.
            Touches.CancelAll();
            world.Stage.Step();
            return world.Take();
        }, "down down | up exit up exit"),

        ["a flat hand on a drum is one tap"] = (world =>
        {
            world.Picture("Drum", 0, 0, 300, 300).Add<ClickWitness>().Log = world.Log;
            // The fingers land 80 apart and one frame after another, and only the first may press.
            for (int finger = 1; finger <= 3; finger++)
            {
                Touches.Feed(finger, new(80 * finger, 50), TouchPhase.Began);
                world.Stage.Step();
            }
            return world.Take();
        }, "down"),

        ["a thumb that lay on a film plays nothing in the game that follows it"] = (world =>
        {
            SceneObject film = world.Picture("Film", 0, 0, 200, 200);
            // A list that nobody reads, so only the ball is heard.
            film.Add<ClickWitness>().Log = [];
            world.Picture("Ball", 200, 0, 100, 100).Add<ClickWitness>().Log = world.Log;
            Touches.Feed(1, new(50, 50), TouchPhase.Began);
            world.Stage.Step();
            // Finger 1 is never lifted. With its target gone it drops out of Touches.Count, which
            // is 1 for the finger on the ball alone.
            film.Active = false;
            world.Stage.Run(0.1f);
            Touches.Feed(2, new(250, 50), TouchPhase.Began);
            world.Stage.Step();
            return $"{world.Take()} {Touches.Count}";
        }, "down 1"),

        ["what one finger carries another can't pull"] = (world =>
        {
            world.Picture("Ball", 0, 0, 200, 200).Add<TriggerWitness>().Log = world.Log;
            foreach (int finger in new[] { 1, 2 })
            {
                Touches.Feed(finger, new(50, 50), TouchPhase.Began);
                world.Stage.Run(0.1f);
            }
            // Throws away the words of the two presses; the story starts with the moves.
            world.Take();
            foreach (TouchPhase phase in new[] { TouchPhase.Moved, TouchPhase.Ended })
                foreach (int finger in new[] { 1, 2 })
                {
                    Touches.Feed(finger, new(90, 50), phase);
                    world.Stage.Run(0.1f);
                }
            // Only one begin and one drag appear although both fingers move. Nothing follows
            // "drag:" because the ball is the only picture there and is itself passed over.
            return world.Take();
        }, "begin exit drag: exit up end: enter up click exit"),

        ["a double tap on what answers the press does not reach what it brings"] = (world =>
        {
            SceneObject key = world.Picture("Key", 0, 0, 100, 100), panel = world.Picture("Panel", 0, 0, 300, 300);
            SceneObject button = world.Picture("Next", 0, 0, 100, 100, panel, typeof(ClickWitness));
            (key.Add<ClickWitness>().Log, button.Get<ClickWitness>().Log) = ([], world.Log);
            // Hidden during the press and shown before the release, so the button comes up under a
            // finger that is already down.
            panel.Active = false;
            Touches.Feed(1, new(50, 50), TouchPhase.Began);
            world.Stage.Step();
            panel.Active = true;
            Touches.Feed(1, new(50, 50), TouchPhase.Ended);
            world.Stage.Step();
            // Two fingertips, a little beside the first one.
            Touches.Feed(2, new(62, 50), TouchPhase.Began);
            // Both new fingertips lie on the button and follow the release at once, yet no down
            // may appear before the bar.
            Touches.Feed(3, new(95, 50), TouchPhase.Began);
            world.Stage.Step();
            Touches.CancelAll();
            world.Stage.Step();
            world.Log.Add("|");
            // After half a second the button answers an ordinary tap.
            world.Stage.Run(0.5f);
            world.Finger(new Vector2(50, 50));
            return world.Take();
        }, "exit | down up click exit"),

        ["a drag ends although a second finger has come"] = (world =>
        {
            CSGames.UIEventListener piece = CSGames.UIEventListener.Get(world.Picture("Piece", 0, 0, 200, 200));
            (piece.onBeginDrag, piece.onEndDrag) = (_ => world.Log.Add("begin"), _ => world.Log.Add("end"));
            Touches.Feed(1, new(50, 50), TouchPhase.Began);
            world.Stage.Step();
            Touches.Feed(1, new(90, 50), TouchPhase.Moved);
            world.Stage.Step();
            // Lands on the same piece during the drag and must neither end it nor begin another.
            Touches.Feed(2, new(150, 150), TouchPhase.Began);
            world.Stage.Step();
            Touches.Feed(1, new(90, 50), TouchPhase.Ended);
            world.Stage.Step();
            return world.Take();
        }, "begin end"),

        ["a panel that loses two fingertips in a drag finds one, and who gets an old number moves nothing"] = (world =>
        {
            world.Picture("Ball", 0, 0, 200, 200).Add<TriggerWitness>().Log = world.Log;
            // Both fingertips leave and two others land 0.05 seconds later; the drag goes on, so
            // no up or end stands between the first bars. Finger 1 then returns far outside the
            // ball, and its old number must not pull it. Only when nothing has come back for
            // longer do up and end follow.
            foreach ((int finger, int x, TouchPhase phase, float seconds) in new[]
            {
                (1, 50, TouchPhase.Began, 0), (2, 70, TouchPhase.Began, 0.2f), (1, 90, TouchPhase.Moved, 0.1f),
                (1, 90, TouchPhase.Ended, 0), (2, 110, TouchPhase.Ended, 0.05f),
                (3, 120, TouchPhase.Began, 0), (4, 140, TouchPhase.Began, 0.1f),
                (1, 600, TouchPhase.Began, 0.1f), (1, 700, TouchPhase.Moved, 0.1f),
                (3, 150, TouchPhase.Ended, 0.05f), (1, 700, TouchPhase.Ended, 0.1f),
            })
            {
                Touches.Feed(finger, new(x, 50), phase);
                world.Stage.Run(seconds);
                if (phase == TouchPhase.Ended) world.Log.Add("|");
            }
            return world.Take();
        }, "enter down begin exit drag: | | drag: drag: | up end: |"),

        ["a mouse whose button fails for a moment drags on"] = (world =>
        {
            world.Picture("Ball", 0, 0, 200, 200).Add<TriggerWitness>().Log = world.Log;
            // The button is lost for 0.05 seconds and comes back 20 further on. The story has one
            // press and one release, with the drag running through.
            foreach ((int x, TouchPhase phase, float seconds) in new[]
            {
                (50, TouchPhase.Began, 0.2f), (90, TouchPhase.Moved, 0.1f), (90, TouchPhase.Ended, 0), (100, TouchPhase.Moved, 0.05f),
                (110, TouchPhase.Began, 0.1f), (110, TouchPhase.Ended, 0.1f),
            })
            {
                Touches.Feed(0, new(x, 50), phase);
                world.Stage.Run(seconds);
            }
            return world.Take();
        }, "enter down begin exit drag: drag: up end:"),

        ["who lets go and taps another thing at once has put down the first"] = (world =>
        {
            world.Picture("Ball", 0, 0, 200, 200).Add<TriggerWitness>().Log = world.Log;
            world.Picture("Key", 600, 0, 200, 200).Add<ClickWitness>().Log = world.Log;
            Touches.Feed(1, new(50, 50), TouchPhase.Began);
            world.Stage.Run(0.2f);
            Touches.Feed(1, new(90, 50), TouchPhase.Moved);
            world.Stage.Step();
            // The release and the whole next tap are fed before one step. The ball must still get
            // its up and end before the key's down.
            Touches.Feed(1, new(90, 50), TouchPhase.Ended);
            Touches.Feed(2, new(700, 50), TouchPhase.Began);
            Touches.Feed(2, new(700, 50), TouchPhase.Ended);
            // Several steps are needed because a press and a release fed together are played in
            // separate steps.
            world.Stage.Steps(3);
            return world.Take();
        }, "enter down begin exit drag: up end: down up click exit"),

        ["hands that have slid on keys in a list play on at once"] = (world =>
        {
            SceneObject keys = world.Picture("Keys", 0, 0, 900, 200, null, typeof(ScrollView));
            // The key is the list's content, so sliding on it drags the list and takes the clicks
            // from both held fingers.
            keys.Get<ScrollView>().Content = world.Picture("Key", 0, 0, 900, 200, keys, typeof(ClickWitness)).Rect;
            keys.GetInChildren<ClickWitness>().Log = world.Log;
            foreach ((int finger, int x, TouchPhase phase) in new[]
            {
                (1, 100, TouchPhase.Began), (2, 700, TouchPhase.Began), (1, 130, TouchPhase.Moved), (2, 730, TouchPhase.Moved),
                (2, 730, TouchPhase.Ended), (1, 130, TouchPhase.Ended), (3, 150, TouchPhase.Began), (3, 150, TouchPhase.Ended),
            })
            {
                Touches.Feed(finger, new(x, 50), phase);
                // The new press comes only 0.05 seconds after the last lift. It must count as a
                // fresh tap and not continue the slide.
                world.Stage.Run(phase == TouchPhase.Ended ? 0.05f : 0.1f);
            }
            return world.Take();
        }, "down down up up exit exit down up click exit"),

        ["a drag begins although a second finger comes to rest just then"] = (world =>
        {
            CSGames.UIEventListener piece = CSGames.UIEventListener.Get(world.Picture("Piece", 0, 0, 200, 200));
            (piece.onBeginDrag, piece.onEndDrag) = (_ => world.Log.Add("begin"), _ => world.Log.Add("end"));
            Touches.Feed(1, new(50, 50), TouchPhase.Began);
            world.Stage.Step();
            Touches.Feed(1, new(90, 50), TouchPhase.Moved);
            // Fed before the same step as the move that starts the drag; the second finger lies
            // off the piece and must not swallow the begin.
            Touches.Feed(2, new(400, 400), TouchPhase.Began);
            world.Stage.Step();
            Touches.Feed(1, new(120, 50), TouchPhase.Ended);
            world.Stage.Step();
            return world.Take();
        }, "begin end"),

        ["what one finger holds does not end with another's press"] = (world =>
        {
            CSGames.UIEventListener piece = CSGames.UIEventListener.Get(world.Picture("Piece", 0, 0, 200, 200));
            (piece.onDown, piece.onUp) = (_ => world.Log.Add("down"), _ => world.Log.Add("up"));
            // Finger 2 presses and leaves the piece while finger 1 stays, so neither a second down
            // nor an up may be logged.
            foreach ((int finger, TouchPhase phase) in new[] { (1, TouchPhase.Began), (2, TouchPhase.Began), (2, TouchPhase.Ended) })
            {
                Touches.Feed(finger, new(50, 50), phase);
                world.Stage.Run(0.1f);
            }
            return world.Take();
        }, "down"),

        ["a quick tap within one frame is still a press and a release"] = (world =>
        {
            world.Picture("Key", 0, 0, 200, 200).Add<ClickWitness>().Log = world.Log;
            Touches.Feed(0, new(50, 50), TouchPhase.Began);
            Touches.Feed(0, new(50, 50), TouchPhase.Ended);
            // Plays only the press; the release waits for the next step, so code that looks once
            // per frame can see the key held.
            world.Stage.Step();
            world.Log.Add("|");
            world.Stage.Step();
            return world.Take();
        }, "down | up click exit"),

        ["hits come front first, as drawn"] = (world =>
        {
            SceneObject low = world.Picture("Low", 0, 0, 200, 200),
                high = world.Picture("High", 0, 0, 200, 200, null, typeof(Canvas), typeof(PointerCaster));
            world.Picture("Child", 0, 0, 200, 200, low);
            SceneObject deaf = world.Picture("Deaf", 0, 0, 200, 200, null, typeof(Canvas));
            // Has its own sorting but no PointerCaster, so it never shows up among the hits.
            deaf.Get<Canvas>().OverrideSorting = true;
            string first = Hits();
            // As the last sibling Low is drawn over High, and its child with it.
            low.Transform.SetLast();
            string second = Hits();
            high.Get<Canvas>().OverrideSorting = true;
            // A higher order beats the order of siblings, which brings High to the front again.
            high.Get<Canvas>().Order = 1;
            return $"{first}; {second}; {Hits()}";

            string Hits()
            {
                List<PointerHit> hits = [];
                PointerDispatcher.Current.CastAll(new(50, 50), hits);
                return string.Join(" ", hits.Select(h => h.Object.Name));
            }
        }, "High Child Low; Child Low High; High Child Low"),

        ["a card that shows its back is tapped only where that is wanted"] = (world =>
        {
            for (int i = 0; i < 4; i++)
            {
                // The first two are turned about their left edge, so they are placed at 200 to
                // cover 0 to 200 afterwards. All four thus lie under (50, 50), and only Alert0,
                // turned and shown with true, is missing from the hits.
                SceneObject alert = world.Picture("Alert" + i, i < 2 ? 200 : 0, 0, 200, 200);
                CSAppScripts.UtilTools.ShowOnAlertCanvas(alert, i, i % 2 == 0);
                alert.Transform.LocalEulerAngles = new(0, i < 2 ? 180 : 0, 0);
            }
            List<PointerHit> hits = [];
            PointerDispatcher.Current.CastAll(new(50, 50), hits);
            return string.Join(" ", hits.Select(h => h.Object.Name));
        }, "Alert3 Alert2 Alert1"),

        ["pivot, anchors and parents leave position and size as they were set"] = (world =>
        {
            SceneObject parent = world.Box("Parent", 0, 0, 400, 300), box = world.Box("Box", 10, 20, 30, 40);
            UiRect rect = box.Rect;
            rect.Pivot = new(0.5f, 1);
            // With the anchors spread over the whole parent, the unchanged 30 x 40 is added to the
            // parent's size: 1334 + 30 and 750 + 40 on the screen, 400 + 30 and 300 + 40 in the
            // new parent.
            rect.AnchorMax = Vector2.one;
            Vector2 large = rect.Size;
            rect.SetParent(parent.Transform, false);
            SceneObject plain = new("Plain");
            plain.Transform.SetParent(parent.Transform, false);
            plain.Transform.LocalPosition = new(7, 8);
            // Adding an Image gives a plain object a rect, which must keep the position set
            // before.
            world.Log.Add(plain.Add<Image>().Rect.LocalPosition.ToString());
            return $"{world.Take()} {rect.AnchoredPosition} {rect.SizeDelta} {large} {rect.Size}";
        }, "(7.00, 8.00, 0.00) (10.00, 20.00) (30.00, 40.00) (1364.00, 790.00) (430.00, 340.00)"),

        ["what lies under the finger is the picture itself, clear ones too, and a dragged one lets go at once"] = (world =>
        {
            SceneObject target = world.Box("Answer", 200, 0, 100, 100, null, typeof(ClickWitness));
            target.Get<ClickWitness>().Log = [];
            // Fully transparent, yet it is what the drag reports, and not the parent that holds
            // the listener.
            world.Picture("Answer_picture", 0, 0, 100, 100, target).Get<Image>().Color = Color.clear;
            world.Picture("Note", 0, 0, 100, 100).Add<TriggerWitness>().Log = world.Log;
            world.Finger(new(50, 50), new(250, 50));
            return world.Take();
        }, "enter down exit begin drag:Answer_picture up end:Answer_picture"),

        ["a text knows its width at once and unwrapped, Chinese in any font too"] = (world =>
        {
            // The box is only 1 wide, so a width that took wrapping into account would come out
            // smaller. The longest line counts: 3 * 20 = 60, then 7 * 20 = 140.
            Text text = world.Box("Text", 0, 0, 1, 1, null, typeof(Text)).Get<Text>();
            text.Font = Font.Get("Arial.ttf");
            text.Size = 20;
            text.Value = "小星星";
            float three = text.PreferredWidth;
            text.Value = "小星星\n一闪一闪亮晶晶";
            return $"{three:0.##} {text.PreferredWidth:0.##}";
        }, "60 140"),
    };

    /// <summary>
    /// Gives xUnit one case per key, so a failing trap is reported by its name.
    /// </summary>
    public static IEnumerable<object[]> Names => Traps.Keys.Select(name => new object[] { name });

    [Theory, MemberData(nameof(Names))]
    public void Holds(string name)
    {
        using UiWorld world = new();
        Assert.Equal(Traps[name].Story, Traps[name].Play(world));
    }

    /// <summary>A window of 200 x 500 on a content of 1000, with one row at its lower end.</summary>
    static ScrollView List(UiWorld world, out SceneObject row)
    {
        SceneObject window = world.Picture("List", 0, 0, 200, 500, null, typeof(ScrollView), typeof(RectMask));
        ScrollView list = window.Get<ScrollView>();
        list.Movement = ScrollMovement.Clamped;
        // Without a glide the distances in the stories are exact; rows about gliding switch it on
        // themselves.
        list.Inertia = false;
        list.Content = world.Picture("Content", 0, -500, 200, 1000, window).Rect;
        list.Content.Pivot = list.Content.AnchorMin = list.Content.AnchorMax = new(0, 1);
        // Has to follow the change of pivot and anchors, which keeps the numbers but not the
        // place. Zero then puts the content's top left corner on that of the window.
        list.Content.AnchoredPosition = Vector2.zero;
        // 500 above the content's lower edge is the window's lower edge, so the row covers the
        // heights 0 to 200, where the tests press.
        row = world.Picture("Row", 0, 500, 200, 200, list.Content.Object);
        return list;
    }
}
