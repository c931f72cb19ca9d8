/*
 * Plays the flower-naming game with a child's touches and pairs the plays with the results they
 * should end in. Play goes through the groups, and Name waits for the song to end before it drags
 * names onto the pots. The paths follow the names that AddButton and AddNode give their objects,
 * such as Bottom/1 and Pitch_0. The numbers in song have to match the notes of the material.
 */
using System.Text.RegularExpressions;
using CSGames;
using StageEngine;
using Xunit;

namespace Games;

sealed class ListenPitchGame : IGamePlays
{
    const string Plain = "花儿认音高", Recorded = "录下花儿的歌", Submit = "btns/Btn_SubmitB";
    static readonly int[][] song = [[1, 2, 3], [3, 2, 1], [1, 3, 5, 3], [5, 4, 3, 1]];

    public IEnumerable<GamePlay> Plays =>
    [
        new(124, "names every flower", child => Play(child, song, mistakes: 0), "completed=0 getStar=3", Plain),
        new(124, "takes one flower for another", child =>
        {
            // Leaves "do" on the first pot. Two pots are still empty, so no judging starts, and
            // Play drops the name there once more.
            CarryWithTwoFingers(child);
            Play(child, song, mistakes: 1);
        }, "completed=0 getStar=2", Plain),
        new(124, "is filmed and hands the video in", HandIn, null, Recorded, Leaves: true),
        new(124, "gets more groups than the song has notes", PlayShortSong, "completed=0 getStar=3", Plain),
    ];

    /// <summary>The second finger gets nothing, and leaves the first its name.</summary>
    static void CarryWithTwoFingers(Child child)
    {
        AwaitNames(child);
        Vector2 pot = Child.PlaceOf(child.Find("Pitch_0/Pot")), other = Child.PlaceOf(child.Find("Pitch_1/Pot"));
        void Move(int finger, Vector2 to, TouchPhase phase)
        {
            Touches.Feed(finger, to, phase);
            // Gives the game frames to handle this touch before the next one comes.
            child.Wait(0.1f);
        }

        Move(0, Child.PlaceOf(child.Find("Bottom/1")), TouchPhase.Began);
        Move(0, pot, TouchPhase.Moved);
        Move(1, Child.PlaceOf(child.Find("Bottom/3")), TouchPhase.Began);
        Move(1, other, TouchPhase.Moved);
        Move(1, other, TouchPhase.Ended);
        Assert.Equal("", child.Read("Pitch_1/Pot/Tag"));
        Move(0, pot, TouchPhase.Ended);
        Assert.Equal("do", child.Read("Pitch_0/Pot/Tag"));
    }

    /// <summary>
    /// The button's Interactable is set together with IsOpen, so it shows when names are accepted.
    /// </summary>
    static void AwaitNames(Child child) =>
        child.WaitUntil(() => child.Find("btn_Voice").Get<Button>().Interactable, "end of the song", 30);

    static void PlayShortSong(Child child)
    {
        LittleGameBase game = LittleGameBase.GetCurrGame(124);
        // The counts ask for 17 notes where song has 14. The group of 0 is dropped, the 5 gets the
        // 4 notes left and the 2 gets none, which leaves four groups.
        string material = Regex.Replace(game.jsonDataStr, @"(?<=""perMeasureCount"":\s*)\[[^\]]*\]", "[3, 0, 3, 4, 5, 2]");
        LittleGameBase.SetData(124, material, game.Object.Transform.Parent.Object, game.littleGameMode);
        // New material resets isGameStart, so the game has to be started again.
        game.BranchPlay();
        Assert.Equal("1/4", child.Read("image_Progress/Value"));
        Play(child, song, mistakes: 0);
    }

    static void HandIn(Child child)
    {
        child.Tap("RecordTipPanel/View/Right");
        Play(child, song[..2], mistakes: 1);
        child.WaitUntil(() => child.Sees(Submit), "preview", 600);
        child.Pose("preview");
        // Nothing may be posted for the last group until the child submits the film.
        Assert.False(Classroom.HasPosted("isCanNextQuestion=False"));
        child.Tap(Submit);
        child.WaitUntil(() => Classroom.HasPosted("isCanNextQuestion=False getStar=2"), "result after the upload", 600);
        child.AwaitPanel();
        child.Wait(1);
        child.Tap("LessonCompleteNewPanel2/View/Continue");
    }

    static void Play(Child child, int[][] groups, int mistakes)
    {
        for (int group = 0; group < groups.Length; group++)
        {
            if (group > 0) child.GoOn();
            // Mistakes belong in the last group because level starts anew with each group, and the
            // last result is the one compared.
            if (group == groups.Length - 1)
                for (int i = 0; i < mistakes; i++) Name(child, [.. groups[group].Select(numbered => numbered == 1 ? 2 : 1)]);
            Name(child, groups[group]);
        }
    }

    internal static void Name(Child child, int[] names)
    {
        AwaitNames(child);
        for (int i = 0; i < names.Length; i++) child.Drag($"Bottom/{names[i]}", $"Pitch_{i}/Pot");
        // The last drop closes the names at once, so the next AwaitNames cannot pass before the
        // judging is over.
        child.Wait(1.3f);
        child.Pose($"judged {names.Length}");
    }
}
