/*
 * Plays game 119 through a simulated child and checks how it answers to tones. Each entry of Plays
 * pairs a script with the result text expected of it; HearFlute checks two sounds and then hands
 * over to Play, while Skip gets by with one sung note. The scripts steer by game.Wanted, which is
 * non-null while a bird waits for its note and null once it has flown.
 */
using System.Text.RegularExpressions;
using CSAppScripts;
using CSGames;
using StageEngine;
using Xunit;

namespace Games;

sealed class RescueBirdGame : IGamePlays
{
    const string Flock = "唱飞小鸟", Flute = "长笛唤小鸟";
    static readonly int[] song = [60, 64, 67, 69, 67];

    public IEnumerable<GamePlay> Plays =>
    [
        new(119, "sings every bird into the sky", child => Play(child, song.Length), "completed=0 getStar=3 score=1", Flock),
        new(119, "is silent at last", child => Play(child, song.Length - 1), "completed=0 getStar=1 score=0", Flock),
        new(119, "hears the material's own examples", HearFlute, "completed=0 getStar=3 score=5", Flute),
        new(119, "skips to the last bird by the developers' key", Skip, "completed=0 getStar=3 score=1", Flute),
    ];

    static void Skip(Child child)
    {
        var game = child.Find("Birds").GetInParents<GWait_RescueBirdGameLayer>();
        // Counts from 1 to 4, so four presses leave the fifth bird to be sung.
        for (int bird = 1; bird < song.Length; bird++)
        {
            child.WaitUntil(() => game.Wanted != null, "bird that waits", 30);
            child.PressDevelopersKey("W", works => Assert.Equal(works, game.Wanted == null));
        }
        child.WaitUntil(() => game.Wanted != null, "last bird", 30);
        // Half the frequency is the same note an octave lower, which has to count too.
        child.Sing(Bells.HertzOf(song[^1]) / 2);
        child.WaitUntil(() => game.Wanted == null, "flight", 3);
        child.Hush();
    }

    static void HearFlute(Child child)
    {
        string material = LittleGameBase.GetCurrGame(119).jsonDataStr;
        string example = LessonUtil.URLtoLessonPath(Regex.Match(material, "http[^\"]*flute60.mp3").Value, false);
        foreach (string sound in (string[])["rescue.mp3", Path.GetFileName(example)])
            child.WaitUntil(() => AudioManager.Instance.Get<AudioSource>().Clip?.Name.EndsWith(sound) == true, sound);
        Play(child, song.Length);
    }

    static void Play(Child child, int sung)
    {
        var game = child.Find("Birds").GetInParents<GWait_RescueBirdGameLayer>();
        for (int bird = 0; bird < song.Length; bird++)
        {
            if (bird > 0) child.GoOn();
            child.WaitUntil(() => game.Wanted != null, "bird that waits", 30);
            child.Wait(0.5f);
            // With sung = 4, birds 0 to 3 are sung and the last one meets 31 seconds of silence.
            if (bird >= sung)
            {
                child.Wait(31);
                return;
            }
            double hertz = Bells.HertzOf(song[bird]);
            // About two semitones low (2^(-2/12) ≈ 0.891): after 0.6 seconds of it the bird must
            // still be waiting.
            child.Sing(hertz * 0.89);
            child.Wait(0.6f);
            child.Pose($"low {bird}");
            Assert.NotNull(game.Wanted);
            child.Sing(hertz);
            child.WaitUntil(() => game.Wanted == null, "flight", 2);
            child.Hush();
            Assert.Equal($"{bird + 1}/{song.Length}", child.Read("scoreBg/Value"));
        }
    }
}
