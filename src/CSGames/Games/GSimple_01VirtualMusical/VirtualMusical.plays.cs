using System.Text.Json.Nodes;
using com.quorble.Midi;
using DravikMusical;
using StageEngine;
using Xunit;

namespace Games;

sealed class VirtualInstruments : IGamePlays
{
    public IEnumerable<GamePlay> Plays =>
    [
        Play("follows the piano's outlines round the tune", "3D钢琴",
            child => Follow(child, [60, 60, 67, 67, 69, 69, 67, 65, 65, 64, 64, 62, 62, 60, 60])),
        Play("strikes wrong bars before the right ones", "3D木琴", child => Follow(child, [60, 62, 64, 60], wrong: 72)),
        Play("finds the piano of a mini-game", "3D钢琴", child => Follow(child, [60])) with { Mode = CSGames.LittleGameMode.MiniGame },
        Play("gets another tune in the middle of the first", "3D木琴", ChangeTune),
        Play("bows the violin, rests and goes on", "3D小提琴", Bow),
        Play("presses a valve of the trumpet", "3D小号", PressValve),
        .. new[] { ("大提琴", "Bow"), ("长号", "Slide"), ("萨克斯", "Keys"), ("单簧管", "Keys"),
            ("长笛", "Keys"), ("尤克里里", "Strings"), ("竖琴", "Strings") }
            .Select(row => Play($"holds the tune of {row.Item1}", "3D" + row.Item1, child => HoldTune(child, row.Item2))),
        .. new[] { ("吉他", "String3"), ("三角铁", "Left"), ("非洲鼓", "Bass") }
            .Select(row => Play($"takes the invitation of {row.Item1}", "3D" + row.Item1, child => TouchOnce(child, row.Item2))),
    ];

    static GamePlay Play(string story, string card, Action<Child> play) => new(24, story, child =>
    {
        child.Wait(0.2f);
        child.Pose("turning");
        child.Wait(5);
        child.Pose("front");
        play(child);
        child.WaitUntil(() => !VirtualMusical.Instance.canvasTip.Active, "end of the time", 45);
    }, "completed=0 getStar=3", card);

    static Musical Model => VirtualMusical.Instance.m_curMusical;
    static Transform PartNamed(string name) => Model.Object.GetAllInChildren<Collider>().Single(part => part.Name == name).Transform;
    internal static string Outlined =>
        string.Join(' ', Model.Object.GetAllInChildren<SolidOutline>().Where(mark => mark.Enabled).Select(mark => mark.Name));

    internal static Vector2 Press(Child child, string name, float seconds, Vector3 within = default)
    {
        Transform part = PartNamed(name);
        Vector2 place = Model.curCamera.WorldToScreen(part.ToWorldPoint(part.Get<Collider>().Center + within));
        Feed(child, place, TouchPhase.Began, seconds);
        return place;
    }

    internal static void Feed(Child child, Vector2 place, TouchPhase phase, float seconds = 0.05f)
    {
        Touches.Feed(0, place, phase);
        child.Wait(seconds);
    }

    internal static void Tap(Child child, string name, Vector3 within = default) =>
        Feed(child, Press(child, name, 0.05f, within), TouchPhase.Ended);

    static void Follow(Child child, int[] tune, int wrong = 61)
    {
        foreach (int pitch in tune)
        {
            Tap(child, $"{wrong}");
            Assert.Equal($"{pitch}", Outlined);
            Tap(child, $"{pitch}", new Vector3(0, 0.035f, -0.17f));
        }
    }

    static void ChangeTune(Child child)
    {
        Follow(child, [60, 62], wrong: 72);
        var host = SceneObject.FindComponent<CSGames.HomeWorkScene>();
        JsonNode material = JsonNode.Parse(host.gameData);
        // First the same one again, which goes on.
        foreach (int[] tune in (int[][])[[64], [67, 65, 64]])
        {
            host.showGame(24, material.ToJsonString());
            host.BranchPlay();
            child.Wait(5);
            Follow(child, tune, wrong: 72);
            material["game_group"]["game_data"][0]["material_data"][0]["bgtPath"] =
                OtherScore.Fetched(@"@Stave{} @M{\time 4/4 \tempo 90 \key C}, `4 4 4 4 `,g f e d;");
        }
    }

    static void Bow(Child child)
    {
        Feed(child, Press(child, "Bow", 3), TouchPhase.Ended, 2);
        Assert.False(MidiPlayer.isPlaying);
        Vector2 place = Press(child, "Bow", 0.05f);
        Assert.InRange(MidiPlayer.curTime, 2.9f, 3.3f);

        Vector2 halfBow = Vector2.right * (0.15f * Platform.ScreenWidth);
        Feed(child, place - halfBow, TouchPhase.Moved);
        Feed(child, place + halfBow, TouchPhase.Moved);
        Feed(child, place + halfBow * 1.5f, TouchPhase.Moved);
        Assert.InRange(PartNamed("Bow").LocalPosition.x, 0.1f, 1);

        // However many strokes go one way, the bow ends at the side of its box.
        foreach (int side in (int[])[1, -1])
        {
            for (int stroke = 0; stroke < 24; stroke++)
            {
                Feed(child, place, TouchPhase.Ended);
                place = Press(child, "Bow", 0.05f) + Vector2.right * (side * 100);
                Feed(child, place, TouchPhase.Moved);
            }
            Assert.Equal(side, PartNamed("Bow").LocalPosition.x, 3);
        }
        Feed(child, place, TouchPhase.Ended);
    }

    static void PressValve(Child child)
    {
        Vector2 place = Press(child, "Valve2", 0.1f);
        Assert.Equal(-0.02f, PartNamed("Valve2").LocalPosition.y);
        Feed(child, place, TouchPhase.Ended);
        Assert.Equal(0, PartNamed("Valve2").LocalPosition.y);
    }

    static void HoldTune(Child child, string part)
    {
        Assert.Equal(part, Outlined);
        Vector2 place = Press(child, part, 0.5f);
        Assert.True(MidiPlayer.isPlaying);
        Feed(child, place, TouchPhase.Ended, 0.2f);
        Assert.False(MidiPlayer.isPlaying);
        Assert.Empty(Outlined);
    }

    static void TouchOnce(Child child, string part)
    {
        Assert.NotEmpty(Outlined);
        int strokes = 0;
        Model.OnStageFingerDown += (_, _) => strokes++;
        Vector2 place = Press(child, part, 0.05f);
        // With a second fingertip.
        foreach (TouchPhase phase in (TouchPhase[])[TouchPhase.Began, TouchPhase.Ended])
        {
            Touches.Feed(1, place, phase);
            child.Wait(0.05f);
        }
        Feed(child, place, TouchPhase.Ended);
        Assert.Equal(1, strokes);
        Assert.Empty(Outlined);
    }
}
