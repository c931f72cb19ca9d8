/*
 * Plays the pond run as a scripted child and pairs each script with the result text expected of
 * it, where completed=0 is a run that passes and completed=1 one that ends wet. All scripts but
 * the silent one go through the last Sing, which follows the strip's own clock instead of fixed
 * times, so it keeps step with whatever score is loaded.
 */
using System.Text.Json.Nodes;
using com.quorble.BGT.structs;
using com.quorble.MusicalNotation;
using CSAppScripts;
using CSGames;
using StageEngine;
using Xunit;

namespace Games;

sealed class PondRun : IGamePlays
{
    public IEnumerable<GamePlay> Plays =>
    [
        new(45, "sings over every pond", Sing, "completed=0"),
        new(45, "sings over every pond through slow sound devices", SingFromAfar, "completed=0"),
        new(45, "sings over every pond with a class that leaves no pause", SingTogether, "completed=0"),
        new(45, "says nothing and gets wet", StaySilent, "completed=1"),
        new(45, "gets wet in a very short pond at the end", child => EndShort(child, last: false), "completed=1"),
        new(45, "sings late over a very short pond at the end", child => EndShort(child, last: true), "completed=0"),
        new(45, "gets wet in a mini-game and starts afresh", Afresh, "completed=0 pass_cut=1", Mode: LittleGameMode.MiniGame),
    ];

    /// <summary>The microphone gives nothing at all, which is no fault of the child. One that hears the game is not missing.</summary>
    static void StaySilent(Child child)
    {
        // Nothing here waits for the panel, so the nine seconds must cover the count-in, the first
        // missed pond and the opening of the panel.
        child.Wait(9);
        Assert.Equal(!Classroom.HearsItself, child.Read("LessonCompleteNewPanel2/View/Content").Contains("麦克风"));
    }

    static void Afresh(Child child)
    {
        // The score is the number of jumps, hence 0 for a child that has not sung yet.
        child.WaitUntil(() => Classroom.HasPosted("completed=2 pass_cut=0 score=0"), "failure");
        child.Wait(1.5f);
        child.Tap("LessonCompleteNewPanel2/View/Again");
        Assert.Equal("00:00", child.Read("TimePanel/Text"));
        Sing(child);
        child.WaitUntil(() => Classroom.HasPosted("completed=0"), "success");
    }

    static void EndShort(Child child, bool last)
    {
        var game = SceneObject.FindComponent<QuaverJumpMain>();
        JsonNode material = JsonNode.Parse(game.jsonDataStr);
        // Three notes stand between rests, and the last is a sixteenth: at tempo 104 it lasts 60 /
        // 104 / 4, about 0.14 seconds. Singing two leaves that pond uncrossed; the third comes 0.1
        // seconds late, still within the note.
        material["game_group"]["game_data"][0]["material_data"][0]["bgt"] =
            OtherScore.Fetched(@"@Stave{} @M{\time 4/4 \tempo 104 \key C}, `1 `,o; `4 4 4 8. 16 `,b o b o b;");
        game.setData(material.ToJsonString());
        game.BranchPlay();
        Sing(child, last ? 3 : 2, late: 0.1f);
    }

    static void Sing(Child child) => Sing(child, int.MaxValue, late: 0);

    /// <summary>Their delay was measured.</summary>
    static void SingFromAfar(Child child)
    {
        const float delay = 0.2f;
        // The game adds this delay to its hearing time, so a voice 0.2 seconds late is judged as
        // on time. The instance is shared, so the value must go back even when the play fails;
        // below zero it adds nothing.
        ApplicationData.Instance.android_audio_delay = delay;
        try { Sing(child, int.MaxValue, delay); }
        finally { ApplicationData.Instance.android_audio_delay = -1; }
    }

    /// <summary>The first voice is early, and the last still sounds when the next note begins.</summary>
    static void SingTogether(Child child) => Sing(child, int.MaxValue, late: -0.2f, betweenNotes: 0.19);

    /// <summary>
    /// Sings the first notes up to the given number, each at its start plus the lateness, which may
    /// be negative. A loudness between notes keeps the voice sounding, so the game has to tell the
    /// next note by its swell or pitch and not by a pause.
    /// </summary>
    static void Sing(Child child, int most, float late, double betweenNotes = 0)
    {
        var strip = child.Find("mnPractice/mnLayer").Get<MusicalNotationGameLayer>();
        child.WaitUntil(() => strip.IsRun == 1, "start");
        int sung = 0;
        foreach (BeatRender beat in strip.getTrackRender(0).beatRenderArr.Where(beat => beat.isEmpty != 1).Take(most))
        {
            child.WaitUntil(() => strip.CurPlayTime >= beat.beatOffsetTime + late, "note");
            child.Sing();
            child.Wait(0.3f);
            if (sung == 2) child.Pose("up");
            if (betweenNotes > 0) child.Sing(loudness: betweenNotes);
            else child.Hush();
            // Counts from zero before the increment, so the second note gives "jump 2" and the
            // sixth "jump 6".
            if (sung++ % 4 == 1) child.Pose("jump " + sung);
        }
        child.WaitUntil(() => strip.IsRun == 0, "end");
    }
}
