using System.Text.Json.Nodes;
using StageEngine;
using Xunit;

namespace Games;

sealed class SnowMonster : IGamePlays
{
    static readonly int[][] melodies = [[60, 62, 64, 60], [60, 60, 67, 67]];

    public IEnumerable<GamePlay> Plays =>
    [
        new(87, "plays a real piano at tempo and watches the film, twice", child => Filmed(child, 2), null),
        new(87, "is not asked for a melody of rests", child =>
        {
            JsonNode material = JsonNode.Parse(Game.jsonDataStr)["game_group"];
            material["game_data"][0]["material_data"][0]["bgt"][0] =
                OtherScore.Fetched(@"@Stave{} @M{\time 4/4 \tempo 90 \key C}, `4 4 2 `,o o o;");
            Game.InitData(material);
            Game.BranchPlay();
            child.WaitUntil(() => Game.IsTurn, "turn", 30);
            child.Tap("Canvas/Back");
        }, null, Leaves: true),
        new(87, "plays a chord from above", PlayChord, null, Leaves: true),
        new(87, "sounds chords on a real piano",
            child => Sound(child, "`4 4 2 `,c+e d+f e+g;", [60, 64], [62, 65], [64, 67]), null, Leaves: true),
        new(87, "sounds a high melody as the monsters sing it, and as it is written",
            child => Sound(child, "`4 4 2 `,c' d' e';", [72], [62], [76]), null, Leaves: true),
        new(87, "misses the keys of a low melody by one at first", PlayLow, null, Leaves: true),
        new(87, "switches the camera off, changes to the keys and errs", Err, null, Leaves: true),
        new(87, "is called away, which nobody films", LeaveAlone, null, Leaves: true),
    ];

    static CSGames.GWait_PianoGameSnowMonster Game => SceneObject.FindComponent<CSGames.GWait_PianoGameSnowMonster>();

    static bool IsGreen(Child child, int pitch) =>
        child.Find("Keyboard").Get<CSAppScripts.KeyboardManager>().GetKeyForPitch(pitch).Get<Image>().Color != Color.white;

    static void Perform(Child child, int melody)
    {
        child.Wait(0.3f);
        foreach (int pitch in melodies[melody])
        {
            child.Strike(pitch, fading: 2.5);
            child.Wait(60 / 90f);
        }
    }

    static void Filmed(Child child, int rounds)
    {
        child.AnswerNotes(() => Game.IsTurn, melody => Perform(child, melody), 3, 3);
        Assert.Equal("80", child.Read("Score/Value"));
        child.GoOn();
        child.Find("GameEnd");
        child.Wait(1);
        if (rounds > 1)
        {
            child.Tap("Buttons/StartAgain");
            Filmed(child, rounds - 1);
        }
        else child.Tap("Buttons/Sure");
    }

    static void PlayInstead(Child child, string melody)
    {
        JsonNode material = JsonNode.Parse(Game.jsonDataStr)["game_group"];
        material["game_data"][0]["material_data"][0]["bgt"] =
            new JsonArray(OtherScore.Fetched(@"@Stave{} @M{\time 4/4 \tempo 90 \key C}, " + melody));
        Game.InitData(material);
        Game.BranchPlay();
        child.WaitUntil(() => Game.IsTurn, "turn", 30);
    }

    static void Sound(Child child, string melody, params int[][] strokes)
    {
        PlayInstead(child, melody);
        child.AnswerNotes(() => Game.IsTurn, _ =>
        {
            child.Wait(0.3f);
            foreach (int[] stroke in strokes)
            {
                foreach (int pitch in stroke) child.Strike(pitch, fading: 3);
                child.Wait(1.5f);
            }
        }, 3);
        child.Tap("LessonCompleteNewPanel2/Leave");
    }

    static void PlayChord(Child child)
    {
        PlayInstead(child, "`4 4 2 `,c+e d c;");
        child.Tap("PianoToggle");
        child.AnswerNotes(() => Game.IsTurn, _ =>
        {
            foreach (int pitch in (int[])[64, 60, 62, 60])
            {
                child.WaitUntil(() => Game.IsTurn, "turn");
                child.PressKey(pitch);
            }
        }, 3);
        child.Tap("LessonCompleteNewPanel2/Leave");
    }

    static void PlayLow(Child child)
    {
        PlayInstead(child, "`4 4 2 `,f, c, e,;");
        child.Wait(0.3f);
        foreach ((int pitch, string score) in ((int, string)[])[(52, "0"), (53, "10"), (47, "10"), (48, "20")])
        {
            child.Strike(pitch, fading: 3);
            child.Wait(1.5f);
            Assert.Equal(score, child.Read("Score/Value"));
        }
        child.Hush();
        child.Tap("Canvas/Back");
    }

    static void LeaveAlone(Child child)
    {
        static long Filmed() => CSAppScripts.NativeBridgeHelper.videoProcessGetCurrentTime();
        child.WaitUntil(() => Game.IsTurn, "turn");
        child.Wait(61);
        long before = Filmed();
        child.Wait(1);
        Assert.Equal(before, Filmed());
        child.Strike(60, fading: 4);
        child.Wait(1);
        Assert.True(Filmed() > before, "The film does not go on with the child.");
        child.Hush();
        child.Tap("Canvas/Back");
    }

    static void Err(Child child)
    {
        child.Tap("RecordButton");
        child.WaitUntil(() => Game.IsTurn, "turn");
        child.Wait(0.3f);
        child.Strike(60, fading: 4);
        child.Wait(0.4f);
        Assert.Equal("10", child.Read("Score/Value"));

        // The turn outlasts a tuner in the pause: the second note is next.
        child.TuneUnderCover(Game);
        Assert.False(Game.IsTurn);
        child.WaitUntil(() => Game.IsTurn, "turn after the pause");
        child.Wait(1);
        child.Strike(62, fading: 4);
        child.Wait(0.4f);
        Assert.Equal("20", child.Read("Score/Value"));
        child.Tap("PianoToggle");
        Assert.Equal("0", child.Read("Score/Value"));

        child.AnswerNotes(() => Game.IsTurn, melody =>
        {
            // A frozen key takes no second press.
            int[] wrong = melody == 0 ? [62, 62] : [71, 61];
            foreach (int pitch in wrong) child.PressKey(pitch);
            // A mistake shows the right key.
            child.Pose($"mistakes {melody}");
            Assert.Equal([60], new[] { 60, 62, 64, 67 }.Where(pitch => IsGreen(child, pitch)));
            foreach (int pitch in melodies[melody]) child.PressKey(pitch);
            child.TuneUnderCover(Game);
        }, 2, 1);
        int mode = 0;
        Game.onResultCallback_2021 += result => mode = result.mode;
        child.GoOn();
        child.WaitUntil(() => mode == 5, "final record");
    }
}
