using System.Text.RegularExpressions;
using CSAppScripts;
using CSGames;
using StageEngine;
using Xunit;

namespace Games;

sealed class StudyPitchGame : IGamePlays
{
    const string Keys = "钢琴认音高", Bells = "按钟认音高";
    static readonly string[] bells = ["Clock_Do", "Clock_Mi", "Clock_Sol", "Clock_Re", "Clock_Do_H"];

    public IEnumerable<GamePlay> Plays =>
    [
        new(89, "finds three keys of five", child => PlayKeys(child, [60, 65, 67, 60, 72], "30"), "completed=0 getStar=3", Keys),
        new(89, "gets a material without a window after one with high keys", child =>
        {
            LittleGameBase game = LittleGameBase.GetCurrGame(89);
            string material = game.jsonDataStr;
            foreach (string next in (string[])[Regex.Replace(material, @"(keyboardStartIndex\W+)16", "${1}30"),
                material.Replace("keyboardStartIndex", "none")])
            {
                LittleGameBase.SetData(89, next, game.Object.Transform.Parent.Object, game.littleGameMode);
                child.Wait(0.2f);
            }
            Assert.InRange(Child.PlaceOf(SceneObject.FindComponent<KeyboardManager>().GetKeyForPitch(60).Object).x,
                0, Platform.ScreenWidth);
            LittleGameBase.BranchPlay(89);
            PlayKeys(child, [60, 65, 67, 60, 72], "30");
        }, "completed=0 getStar=3", Keys),
        new(89, "finds one key of five", child => PlayKeys(child, [62, 65, 65, 62, 71], "10"), "completed=0 getStar=1", Keys),
        new(89, "plays the upper staff, then the lower", PlayHands, "completed=0 getStar=3", "双手认音高"),
        new(89, "finds two notes on a real piano", PlayPiano, "completed=0 getStar=2", Keys),
        new(89, "strikes fifths on a real piano", StrikeFifths, "completed=0 getStar=3", Keys),
        new(89, "rings every bell twice", child => Play(child, i => RingTwice(child, bells[i]), "50"), "completed=0 getStar=3", Bells),
        new(89, "rings one bell only", RingOne, "completed=0 getStar=1", Bells),
    ];

    static void PlayKeys(Child child, int[] pitches, string points) => Play(child, i =>
    {
        // The high do comes into view when it is near the fire.
        if (i == 4) child.Wait(3.9f);
        child.Pose($"note {i}");
        child.Press(pitches[i]);
    }, points);

    /// <summary>The second touch comes when the note is eaten.</summary>
    static void RingTwice(Child child, string bell)
    {
        child.Tap(bell);
        child.WaitUntil(() => Shown(child) == null, "end of the note", 2);
        child.Tap(bell);
    }

    static void PlayHands(Child child) => PlayKeys(child, [64, 66, 67, 48, 55], "50");

    static void PlayPiano(Child child)
    {
        int[] pitches = [60, 69, 67, 67, 60];
        child.WaitUntil(() => Shown(child) != null, "note", 30);
        child.Press(60);
        child.WaitUntil(() => child.Read("Score/Value") == "10", "points");
        child.WaitUntil(() => Shown(child) != null, "second note");
        LittleGameBase.BranchPause(89);
        child.Wait(10);
        Assert.NotNull(Shown(child));
        LittleGameBase.BranchPlay(89);
        child.Tap("PianoToggle");
        Assert.Equal("0", child.Read("Score/Value"));
        Play(child, i => child.Sound(pitches[i]), "20");
    }

    static void StrikeFifths(Child child)
    {
        LittleGameBase game = LittleGameBase.GetCurrGame(89);
        string fifths = OtherScore.Fetched(@"@Stave{} @M{\time 4/4 \tempo 90 \key C}, `4 4 2 `,c+g d+a e+b; `4 4 2 `,d+a c+g o;");
        string material = Regex.Replace(game.jsonDataStr, @"(""bgt""\W+)[^""]+", "$1" + fifths).Replace("pianoOrKey", "none");
        LittleGameBase.SetData(89, material, game.Object.Transform.Parent.Object, game.littleGameMode);
        LittleGameBase.BranchPlay(89);
        int[] lower = [60, 62, 64, 62, 60];
        Play(child, i =>
        {
            RealPiano.Device.Microphone = null;
            // The keys are held until the next fifth.
            child.Strike(lower[i], fading: 1);
            child.Strike(lower[i] + 7, fading: 1);
        }, "50");
        child.Hush();
    }

    /// <summary>Nothing begins in a pause, neither in the spoken guide nor in the song.</summary>
    static void RingOne(Child child)
    {
        LittleGameBase game = LittleGameBase.GetCurrGame(89);
        child.WaitUntil(() => StgComm.AudioManager.Instance.isPlaying, "guide");
        child.Pause(game, 5, ExpectSilence);
        child.WaitUntil(() => Shown(child) != null, "note", 30);
        child.Pause(game, 1, ExpectSilence);
        Play(child, _ => child.Tap("Clock_Mi"), "10");
    }

    static void ExpectSilence() => Assert.False(StgComm.AudioManager.Instance.isPlaying);

    static SceneObject Shown(Child child) => child.Look("beatContentNode/note") ?? child.Look("beatContentNode2/note");

    static void Play(Child child, Action<int> answer, string points)
    {
        for (int i = 0; i < bells.Length; i++)
        {
            child.WaitUntil(() => Shown(child) != null, "note", 30);
            SceneObject note = Shown(child);
            child.Wait(1.5f);
            answer(i);
            child.WaitUntil(() => note == null, "end of the note", 2);
        }
        Assert.Equal(points, child.Read("Score/Value"));
    }
}
