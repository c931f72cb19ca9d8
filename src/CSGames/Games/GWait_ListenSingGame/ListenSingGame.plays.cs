using CSGames;
using MusicEngine.Audio;
using Xunit;

namespace Games;

sealed class ListenSingGame : IGamePlays
{
    const string Once = "泡泡里的歌", Twice = "泡泡唱两遍";
    static readonly int[] song = [64, 62, 60, 62, 64, 64, 64, 62, 62, 62];

    public IEnumerable<GamePlay> Plays =>
    [
        new(113, "sings every bubble", child => Play(child, song.Chunk(4), 0, "30"), "completed=0 getStar=3", Once),
        new(113, "slides into every note from below", child => Play(child, song.Chunk(4), 0, "30", slide: 3), "completed=0 getStar=3", Once),
        new(113, "sings too high", child => Play(child, song.Chunk(4), 3, "15"), "completed=0 getStar=2", Once),
        new(113, "sings in a noisy room, with short breaks", SingInNoise, "completed=0 getStar=3", Once),
        new(113, "sings too softly after its teacher, and then comes closer", ComeCloser, "completed=0 getStar=3", Once),
        new(113, "begins with the sung names, and stops the examples", PlayTwice, "completed=0 getStar=3", Twice,
            Undisturbed: "The examples are stopped within a second."),
        new(113, "is helped out by a developer", PlayByHand, "completed=0 getStar=2", Once),
        new(113, "gets another song during the count", child =>
        {
            PianoWaterfall.StartAnew(child, 113);
            Assert.Equal(0, child.Find("Bubbles").Transform.ChildCount);
            LittleGameBase.BranchPlay(113);
            Play(child, song.Chunk(4), 0, "30");
        }, "completed=0 getStar=3", Once),
    ];

    static void SingInNoise(Child child)
    {
        double hertz = 0;
        Random noise = new(1);
        ((ManualAudioDevice)AudioSystem.Device).Microphone = time =>
            (float)(0.055 * (noise.NextDouble() - 0.5) + (hertz > 0 ? 0.2 * Math.Sin(2 * Math.PI * hertz * time) : 0));
        foreach (int[] group in song.Chunk(4))
        {
            AwaitTurn(child);
            foreach (int pitch in group)
            {
                hertz = Bells.HertzOf(pitch);
                child.Wait(0.4f);
                hertz = 0;
                child.Wait(0.1f);
            }
        }
        child.Hush();
    }

    static void ComeCloser(Child child)
    {
        AwaitTurn(child);
        Sing(child, song[0]);
        child.Sing(Bells.HertzOf(song[1]), loudness: 0.015);
        child.WaitUntil(() => child.Read("Sign/Prompt").StartsWith("声音太小"), "word that it is too soft");
        child.Hush();
        Sing(child, song[1]);
        Assert.Equal("轮到你啦，唱出来！", child.Read("Sign/Prompt"));
        Play(child, [song[2..4], song[4..8], song[8..]], 0, "30");
    }

    static void PlayByHand(Child child)
    {
        AwaitTurn(child);
        var game = child.Find("Bubbles").GetInParents<ListenSingGameLayer>();
        child.PressDevelopersKey("W", works => Assert.Equal(works, child.Sees("RollCallImg")));
        foreach (int pitch in song[1..4]) game.testChange((float)Bells.HertzOf(pitch));
        Assert.Equal("5", child.Read("scoreBg/Value"));
        Play(child, song[4..].Chunk(4), 0, "25");
    }

    static void PlayTwice(Child child)
    {
        AwaitTurn(child);
        Sing(child, song[0]);
        child.Tap("restatToggle");
        child.Wait(1);
        Assert.False(child.Sees("RollCallImg") || child.Sees("Cue"));
        child.Pose("examples again");
        child.Tap("restatToggle");
        child.WaitUntil(() => child.Sees("Cue"), "turn after the examples were stopped", 1.2f);
        Play(child, [song[..6], song[6..], song[6..]], 0, "30");
    }

    static void AwaitTurn(Child child)
    {
        child.WaitUntil(() => child.Sees("Cue"), "turn", 40);
        child.Wait(3);
    }

    static void Sing(Child child, int pitch, int slide = 0)
    {
        child.WaitUntil(() => !child.Sees("centerBg"), "end of the count after a pause");
        child.Wait(0.5f);
        if (slide > 0)
        {
            child.Sing(Bells.HertzOf(pitch - slide));
            child.Wait(0.15f);
        }
        child.Sound(pitch);
    }

    /// <param name="slide">Semitones.</param>
    static void Play(Child child, IEnumerable<int[]> groups, int off, string points, int slide = 0)
    {
        foreach (int[] group in groups)
        {
            AwaitTurn(child);
            foreach (int pitch in group) Sing(child, pitch + off, slide);
            Assert.True(child.Sees("TipImage"));
            child.Pose($"tip {group[0]} {group.Length}");
        }
        Assert.Equal(points, child.Read("scoreBg/Value"));
    }
}
