/*
 * Lets a simulated child play one melody along a staff and checks how the staff responds. Notes
 * are given in beats, which Quarter turns into the seconds of the staff's CurPlayTime. InTime and
 * NoteByNote wait for the start and then hand over to AlongTheStaff and AtEachStop, which do no
 * such waiting themselves. How a note is made is left to the Action passed in, for instance one
 * that calls Press or Sound.
 */
using com.quorble.MusicalNotation;
using CSAppScripts;
using StageEngine;
using Xunit;

namespace Games;

/// <summary>How a child plays the little star along with a staff: one empty measure, then fourteen notes at 96.</summary>
static class LittleStar
{
    /// <summary>
    /// Seconds of a beat at 96 a minute: 60 / 96 = 0.625, so beat 4, the first after the empty
    /// measure, comes at 2.5.
    /// </summary>
    public const float Quarter = 0.625f;

    /// <summary>
    /// Beats must ascend, since AlongTheStaff waits for them in turn; a note placed too late in the
    /// list would be played at once.
    /// </summary>
    public static readonly (float Beat, int Pitch)[] Melody =
    [
        (4, 60), (5, 60), (6, 67), (7, 67), (8, 69), (9, 69), (10, 67), (12, 65), (13, 65),
        (14, 64), (15, 64), (16, 62), (17, 62), (18, 60),
    ];
    public static readonly (float Beat, int Pitch)[] LeftHand = [(4, 48), (8, 53), (10, 52), (12, 50), (14, 48), (16, 55), (18, 52)];

    public static MusicalNotationGameLayer Staff => SceneObject.FindComponent<MusicalNotationGameLayer>();

    public static void Press(this Child child, int pitch) =>
        child.Tap(SceneObject.FindComponent<KeyboardManager>().GetKeyForPitch(pitch).Object.Name, 0.5f, 0.15f);

    public static void Sound(this Child child, int pitch)
    {
        // Counts semitones from 69 at 440 Hz, so 60 gives about 261.6. Dividing by 12 instead of
        // 12.0 would leave only whole octaves.
        child.Sing(440 * Math.Pow(2, (pitch - 69) / 12.0));
        child.Wait(0.35f);
        child.Hush();
    }

    /// <summary>Until the cover has gone and the staff runs from its start.</summary>
    public static void AwaitStart(this Child child) =>
        child.WaitUntil(() => Staff != null && Staff.IsRun == 1 && Staff.CurPlayTime < 2
            && child.Sees("Keyborad") && !child.Sees("MaskPanel"), "start", 40);

    /// <param name="late">Seconds of the score.</param>
    public static void InTime(this Child child, Action<int> play, IEnumerable<(float Beat, int Pitch)> notes = null, float late = 0)
    {
        child.AwaitStart();
        AlongTheStaff(child, play, notes, late);
    }

    public static void AlongTheStaff(Child child, Action<int> play, IEnumerable<(float Beat, int Pitch)> notes = null, float late = 0)
    {
        foreach ((float beat, int pitch) in notes ?? Melody)
        {
            child.WaitUntil(() => Staff.CurPlayTime >= beat * Quarter + late, "note");
            play(pitch);
            if (beat == 9) child.Pose("playing");
        }
    }

    /// <summary>The staff must stand at each note, also after a wrong one.</summary>
    public static void NoteByNote(this Child child, Action<int> play)
    {
        child.AwaitStart();
        AtEachStop(child, play);
    }

    public static void AtEachStop(Child child, Action<int> play)
    {
        foreach ((float beat, int pitch) in Melody)
        {
            child.WaitUntil(() => Staff.IsRun == 0, "stop at a note");
            if (beat == 6) play(62);
            child.Wait(0.3f);
            // Beat 6 stands at 3.75 seconds. A staff that ran on after the wrong 62 would have
            // left the tolerance of 0.05 during the wait of 0.3.
            Assert.Equal(beat * Quarter, Staff.CurPlayTime, 0.05f);
            if (beat == 6) child.Pose("waiting");
            play(pitch);
        }
        // Ten points for each of the fourteen notes; the wrong one at beat 6 takes nothing away.
        Assert.Equal("140", child.Points());
    }

    public static string Points(this Child child) => child.Read("ScoreBg/Value");

    public static void AwaitPost(this Child child, string fields) =>
        child.WaitUntil(() => Classroom.HasPosted(fields), "result with " + fields, 30);

    /// <summary>A play of a game that posts twice, first without stars.</summary>
    public static GamePlay Posting(int type, string story, Action<Child> play, string fields, string card) => new(type, story, child =>
    {
        play(child);
        // Waits for a post with just these fields, so an earlier one without them does not end the
        // play.
        child.AwaitPost(fields);
    }, null, card);

    public static void AwaitPanel(this Child child) =>
        child.WaitUntil(() => child.Sees("LessonCompleteNewPanel2") || child.Sees("PianoResultRankPanel"), "result", 30);
}
