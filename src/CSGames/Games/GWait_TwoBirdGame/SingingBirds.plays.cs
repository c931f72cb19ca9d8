/*
 * Sings to the birds of two games and checks how many get free, what the voice line says and how
 * the result turns out. Sing is the common path: for each note it waits for a listening bird,
 * sings until the count of free birds rises, and is silent again before the next. The other ways
 * bring the game to a certain bird, often through Sing, and then do something odd there, such as
 * singing too high, breathing or keeping silent.
 */
using com.quorble.Audio;
using CSAppScripts;
using CSGames;
using StageEngine;
using Xunit;

namespace Games;

/// <summary>Of both games in which birds are set free by singing.</summary>
sealed class SingingBirds : IGamePlays
{
    static readonly int[][] pairs = [[60, 64], [67, 64], [60, 67]], fives = [[60, 62, 64, 65, 67], [67, 64, 67, 64, 60]];

    public IEnumerable<GamePlay> Plays =>
    [
        new(2, "sings the notes of each pair", child => Sing(child, pairs), "completed=0 score=6 getStar=3 pass_cut=0"),
        new(2, "slides into each note from below", child => Sing(child, pairs, slide: 3), "completed=0 score=6 getStar=3"),
        new(2, "sings the last note too high at first", TooHigh, "completed=0 score=6 getStar=2"),
        new(2, "begins a little low with each breath, and then finds the note", FindNote, "completed=0 score=6 getStar=3"),
        new(2, "sings pair after pair at school", child => Sing(child, [[.. pairs.SelectMany(pair => pair)]]),
            "completed=0 score=6 integral=3",
            Edition: Appersion.InstitutionEdition),
        new(2, "sings a sharp under the bass clef, and the last note an octave low", child => Sing(child, [[62, 61, 62], [64, 48]]),
            "completed=0 score=5 getStar=3", "低音泡泡鸟"),
        new(2, "is silent until both groups have flown", Silent, "completed=1 score=0 getStar=1", "低音泡泡鸟"),
        new(2, "is helped by a developer", Helped, "completed=0 score=5 getStar=3", "低音泡泡鸟"),
        new(9, "sings five birds free", child => Sing(child, fives), "completed=0 score=10 getStar=3"),
        new(9, "sings an octave low until the time is over", OctaveLow, "completed=1 score=0"),
    ];

    static TouchBird Birds => SceneObject.FindComponent<TouchBird>();

    /// <param name="slide">Semitones.</param>
    static void Sing(Child child, int[][] groups, int slide = 0)
    {
        foreach (int[] group in groups)
        {
            // Groups compare by reference, so only the first one passed starts without going on. A
            // caller that resumes in the middle of a group passes the rest of it first.
            if (group != groups[0]) child.GoOn();
            foreach (int note in group)
            {
                child.WaitUntil(() => Birds.IsListening, "bird that waits for its note");
                if (note == group[0]) child.Pose("waiting " + note);
                // The count is taken before the voice starts, so the wait below sees this bird's
                // release and not an earlier one.
                int free = Birds.correctNum;
                if (slide > 0)
                {
                    // The voice goes from the low tone straight into the note, without a hush
                    // between, as a slide does. With 3, a 60 is approached from 57.
                    child.Sing(AudioProcess.getFreNew(note - slide));
                    child.Wait(0.15f);
                }
                child.Sing(AudioProcess.getFreNew(note));
                child.WaitUntil(() => Birds.correctNum > free, "bird set free");
                child.Hush();
            }
        }
    }

    static void TooHigh(Child child)
    {
        // The last pair is cut after its 60, which leaves the bird that wants 67, about 392 Hz.
        // The 470 Hz sung below lie some three semitones above that.
        Sing(child, [pairs[0], pairs[1], [60]]);
        child.WaitUntil(() => Birds.IsListening, "last bird");
        child.Sing(470);
        child.WaitUntil(() => AudioManager.Instance.isPlaying, "hint");
        Assert.Equal(("高", Color.Parse("#FF0000")), (child.Read("VoiceLine/TipText"), child.Find("VoiceLine/Line").Get<Image>().Color));
        child.Pose("too high");
        child.WaitUntil(() => !AudioManager.Instance.isPlaying, "end of the hint");
        // The wrong tone is still held through this second, and a held tone must bring its hint
        // only once. After a breath the same tone may bring it again.
        for (int i = 0; i < 10; i++)
        {
            child.Wait(0.1f);
            Assert.False(AudioManager.Instance.isPlaying, "The hint comes again.");
        }
        child.Hush();
        child.Wait(0.5f);
        child.Sing(470);
        child.WaitUntil(() => AudioManager.Instance.isPlaying, "hint after a breath");
        child.Hush();
        Sing(child, [[67]]);
    }

    static void FindNote(Child child)
    {
        child.WaitUntil(() => Birds.IsListening, "first bird");
        // A breath may end before the bird is free, so up to five are tried. The sixth round fails
        // the play instead of looping for ever.
        for (int breaths = 0; Birds.correctNum == 0; breaths++)
        {
            Assert.True(breaths < 5, "The bird is still not free.");
            // The note wanted is 60, about 262 Hz, so this begins a little over a semitone low.
            child.Sing(244);
            child.Wait(0.6f);
            child.Sing(AudioProcess.getFreNew(pairs[0][0]));
            child.Wait(1);
            child.Hush();
            child.Wait(0.5f);
        }
        // Only the rest of the first pair is left, and as the first group here it is sung without
        // going on.
        Sing(child, [pairs[0][1..], .. pairs[1..]]);
    }

    static void Helped(Child child)
    {
        Sing(child, [[62, 61, 62]]);
        child.GoOn();
        child.WaitUntil(() => Birds.IsListening, "fourth bird");
        // The fourth bird wants 64, which is about 330 Hz, so the given frequency sets it free
        // without a voice.
        Birds.testChange(330);
        child.WaitUntil(() => Birds.IsListening, "last bird");
        // Where the developer's key works it frees the fifth bird; elsewhere the count stays at
        // four.
        child.PressDevelopersKey("T", works => Assert.Equal(works ? "5/5" : "4/5", child.Read("BirdNumBG/ResuceText")));
    }

    static void Silent(Child child)
    {
        child.Wait(23);
        child.GoOn();
        // The first group has three birds and the second two. Birds that flew off by themselves
        // count here too, though the score stays 0.
        Assert.Equal("3/5", child.Read("BirdNumBG/ResuceText"));
        child.Wait(19);
    }

    static void OctaveLow(Child child)
    {
        child.WaitUntil(() => Birds.IsListening, "first bird");
        // The first bird wants 60, and here the octave below does not count as the same note.
        child.Sing(AudioProcess.getFreNew(48));
        child.Wait(1);
        Assert.Equal("低", child.Read("VoiceLine/TipText"));
        child.Hush();
        child.Wait(58);
        // It was heard, so the microphone is not to blame.
        child.AwaitPanel();
        Assert.Equal("", child.Read("View/Content"));
    }
}
