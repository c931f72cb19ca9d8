/*
 * Opens the 3D instruments in the simulated classroom, plays them by touch and listens to the
 * mixer to check that each one sounds, falls silent and leaves no solid parts behind. The class is
 * its own listener: PeakDuring hangs it on the mixer, runs an action that lets time pass, and
 * returns the loudest sample that Hear met. Parts of an instrument are touched by name, while
 * TapAt and Spread feed bare screen places for the tool panel and for gestures.
 */
using CSAppScripts;
using CSGames;
using DravikMusical;
using MusicEngine.Audio;
using StageEngine;
using StgComm;
using Xunit;
using static Games.VirtualInstruments;

namespace Games;

/// <summary>The 3D instruments and the 3D hands share the synthesiser with every game that comes after them.</summary>
[Collection("stage")]
public sealed class SolidGamesTests(Classroom room) : IClassFixture<Classroom>, ISampleTap
{
    /// <summary>
    /// Written by Hear and reset by PeakDuring, so one PeakDuring cannot run inside another.
    /// </summary>
    float peak;

    Child Child => room.Child;

    void ISampleTap.Hear(ReadOnlySpan<float> stereo)
    {
        foreach (float sample in stereo) peak = MathF.Max(peak, MathF.Abs(sample));
    }

    /// <summary>
    /// Only sound mixed while the action runs is heard, so the action has to let time pass.
    /// </summary>
    float PeakDuring(Action action)
    {
        peak = 0;
        AudioSystem.Mixer.AddTap(this);
        action();
        AudioSystem.Mixer.RemoveTap(this);
        return peak;
    }

    /// <summary>
    /// Only compared with an earlier count, so the number itself does not matter. Colliders,
    /// lights, hands and instruments are what a 3D game would leave behind.
    /// </summary>
    static int SolidsInMemory => Scenes.AllRoots
        .Sum(root => root.GetAllInChildren<Component>(true)
        .Count(part => part is Collider or Light or CHand or PianoMono or VirtualMusical));

    [Fact]
    public void Each_game_sounds_after_the_other_and_leaves_nothing_solid()
    {
        room.Enter();
        (int solids, Color ambient) = (SolidsInMemory, Light.Ambient);
        (string Card, string Part)[] visits =
            [("3D钢琴", "60"), ("钢琴指法", null), ("3D吉他", "String3"), ("3D三角铁", "Left"), ("3D非洲鼓", "Bass"), ("3D木琴", "60"), ("3D小提琴", "Bow")];
        // A card without a part is the fingering game, which has the number 111 and is started by
        // its play button instead of a press on the instrument.
        foreach ((string card, string part) in visits)
        {
            Assert.True(GameCatalog.Open(part == null ? 111 : 24, card));
            Child.WaitUntil(() => SceneObject.FindComponent<LittleGameBase>() is { IsRunning: true }, "game");
            Child.Wait(5.5f);
            // Silence before the touch shows that the sound measured next is this game's own and
            // not the rest of an earlier one.
            Assert.InRange(PeakDuring(() => Child.Wait(0.2f)), 0, 0.001f);
            float heard = PeakDuring(() =>
            {
                if (part == null) Child.Tap("m_playStopButton");
                else Feed(Child, Press(Child, part, 0.6f), TouchPhase.Ended);
                // Pressing a part already takes its 0.6 seconds, so only the game that plays by
                // itself needs more time.
                Child.Wait(part == null ? 2 : 0);
            });
            Assert.True(heard > 0.02f, $"{card} sounds at {heard}.");

            Child.Tap("Canvas/Back");
            Child.WaitUntil(() => Classroom.MenuIsInFront, "menu");
            Child.Wait(0.2f);
            // The card stands on both sides so that a failure names the game.
            Assert.Equal((card, solids, ambient), (card, SolidsInMemory, Light.Ambient));
        }

        // A flat game that plays its score by itself comes last.
        Assert.True(GameCatalog.Open(65));
        Child.WaitUntil(() => SceneObject.FindComponent<LittleGameBase>() is { IsRunning: true }, "game");
        Assert.True(PeakDuring(() => Child.Wait(6)) > 0.02f, "The flat game is silent.");
        room.TakePicture("flat after solid");
        Child.Tap("Canvas/Back");
        Child.WaitUntil(() => Classroom.MenuIsInFront, "menu");
        Assert.Empty(room.Faults);
    }

    [Fact]
    public void A_wrong_piano_key_rings_on_until_the_right_one_is_pressed()
    {
        room.Enter();
        Assert.True(GameCatalog.Open(24, "3D钢琴"));
        Child.Wait(6);
        // What still sounds one second after the key was tapped.
        float LeftOf(string key)
        {
            Tap(Child, key);
            Child.Wait(1);
            return PeakDuring(() => Child.Wait(0.2f));
        }
        // The piano asks for 60 first, so 61 is wrong and must still be heard after a second. The
        // right key then silences both itself and the wrong one, so the order of these two lines
        // matters.
        Assert.InRange(LeftOf("61"), 0.01f, 1);
        Assert.InRange(LeftOf("60"), 0, 0.001f);
        Child.Tap("Canvas/Back");
        Child.WaitUntil(() => Classroom.MenuIsInFront, "menu");
    }

    [Fact]
    public void The_tool_panel_shows_turns_and_scales_an_instrument_and_offers_more_time()
    {
        room.Enter();
        // Written before the scene opens, so that the xylophone finds this score in the data
        // folder instead of the sample's.
        File.WriteAllText(Directory.CreateDirectory(Platform.DataFolder + "/bgt") + "/Xylophone.bgt", """
            @Stave{\program 13}
            @M{\time 4/4 \tempo 100 \key C},
            `4 4 4 4 `,o c o e;  `4 4 4 4 `,f# g ~g o;
            """);
        CSceneManager.Open("Instruments");
        Child.Wait(1);
        // It is kept across scenes, where a child doesn't look.
        var panel = SceneObject.FindComponent<CanvasUITools>();
        // Gives null for a path that does not exist, which the checks on the dialog below rely on.
        SceneObject Node(string path) => panel.Transform.Find(path)?.Object;
        TapAt(new Vector2(30, 400));
        Child.Wait(2);
        panel.scrollRect.NormalizedPosition = Vector2.zero;
        Child.Wait(0.2f);
        room.TakePicture("tools list");
        Child.Tap(Node("List/Viewport/Content/Xylophone"));
        Child.Wait(5);
        // Neither a rest nor a held note takes a press of its own, also round the end. There is no bar for f#.
        Assert.Equal("60", Outlined);
        Assert.InRange(PeakDuring(() => Tap(Child, "60")), 0.01f, 1);
        // The score c, rest, e, f#, g, held g, rest leaves the presses 60, 64, 67. The first 60
        // was tapped above, so 64 comes next and the loop runs past the end into the second round.
        foreach (string bar in (string[])["64", "67", "60", "64"])
        {
            Assert.Equal(bar, Outlined);
            Tap(Child, bar);
        }

        Transform model = VirtualMusical.Instance.m_curMusical.Transform;
        // Zero when the model is not turned, at most 2 when it faces the other way.
        float Tilt() => Vector3.Distance(Vector3.forward, model.Rotation * Vector3.forward);
        Child.Tap(panel.toggle.Object);
        Spread(fingers: 1);
        Assert.True(Tilt() > 0.2f);
        // The fingers go from 200 to 280 apart, 1.4 times as far, so the model must grow by
        // clearly more than 1.2.
        Spread(fingers: 2);
        float scale = model.LocalScale.x;
        Assert.True(scale > 1.2f);
        room.TakePicture("tools turned");
        // This corner button turns the model back but keeps its size. With the toggle off again,
        // the next spread must change neither.
        TapCorner(25);
        Child.Tap(panel.toggle.Object);
        Spread(fingers: 2);
        Assert.Equal((0, scale), (Tilt(), model.LocalScale.x));

        const string Again = "PanelTools(Clone)/Panel/Button (1)";
        // Starts the timer of 30 seconds: after 29 there must be no dialog yet, after 30.5 there
        // must be one.
        TapCorner(300);
        Child.Wait(29);
        Assert.True(Node(Again) == null);
        Child.Wait(1.5f);
        room.TakePicture("tools dialog");
        Child.Tap(Node(Again));
        Assert.True(Node(Again) == null);
        Assert.Equal("30s", Child.Read("PanelCountDownTimer/Text"));

        // Without a score in the folder it plays the sample's.
        TapAt(new Vector2(30, 400));
        Child.Wait(2);
        // The other end of the list from where the xylophone was found.
        panel.scrollRect.NormalizedPosition = Vector2.up;
        Child.Wait(0.2f);
        Child.Tap(Node("List/Viewport/Content/Harp"));
        Child.Wait(1);
        Assert.StartsWith("Harp", VirtualMusical.Instance.m_curMusical.Object.Name);
        Assert.Empty(room.Faults);
        // The panel outlives its scene, so the classroom is restarted instead of led back to the
        // menu.
        room.Restart(() => { });
    }

    void TapCorner(float fromRight) => TapAt(new Vector2(Platform.ScreenWidth - fromRight, Platform.ScreenHeight - 25));

    void TapAt(Vector2 place)
    {
        Feed(Child, place, TouchPhase.Began);
        Feed(Child, place, TouchPhase.Ended);
    }

    /// <summary>The first finger goes to the right, the second to the left.</summary>
    void Spread(int fingers)
    {
        const int Steps = 10;
        for (int step = 0; step <= Steps; step++)
        {
            // Eleven feeds in all: the first puts the fingers down, the last lifts them.
            TouchPhase phase = step switch { 0 => TouchPhase.Began, Steps => TouchPhase.Ended, _ => TouchPhase.Moved };
            for (int finger = 0; finger < fingers; finger++)
                Touches.Feed(finger, new Vector2(700 + (1 - 2 * finger) * (100 + 4 * step), 120), phase);
            Child.Wait(0.05f);
        }
    }
}
