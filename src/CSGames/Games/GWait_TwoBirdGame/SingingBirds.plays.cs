using CSGames;
using StageEngine;

namespace Games;

/// <summary>Of both games in which birds are set free by singing.</summary>
sealed class SingingBirds : IGamePlays
{
    public IEnumerable<GamePlay> Plays =>
    [
        new(2, "sings the notes of each pair", child => Sing(child, 3, 2), "completed=0 score=6 getStar=3"),
        new(2, "sings the last note too high at first", child => Sing(child, 3, 2, errs: true), "completed=0 score=6 getStar=2"),
        new(9, "sings five birds free", child => Sing(child, 2, 5), "completed=0 score=10 getStar=3"),
        new(9, "sings too high for the last of five", child => Sing(child, 2, 5, errs: true), "completed=0 score=10 getStar=2"),
    ];

    static void Sing(Child child, int groups, int birds, bool errs = false)
    {
        for (int i = 1; i <= groups * birds; i++)
        {
            TouchBird task = SceneObject.FindComponent<TouchBird>();
            child.WaitUntil(() => task.IsListening, "bird that waits for its note");
            if (errs && i == groups * birds)
            {
                child.Sing(task.pitch * 1.2f);
                child.Wait(1);
                child.Pose("too high");
                child.Hush();
                child.Wait(0.5f);
            }
            child.Sing(task.pitch);
            child.WaitUntil(() => !task.IsListening, "bird set free");
            if (i == 1) child.Pose("free");
            child.Hush();
            if (i % birds == 0 && i < groups * birds) child.GoOn();
        }
    }
}
