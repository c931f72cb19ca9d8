using CSAppScripts;

namespace Games;

sealed class SnowMonster : IGamePlays
{
    const int Melodies = 2;

    public IEnumerable<GamePlay> Plays =>
    [
        new(87, "remembers both melodies and watches the film", Filmed, null),
        new(87, "switches the camera off and errs in each melody", child =>
        {
            child.Tap("RecordButton");
            Play(child, true);
        }, null, Leaves: true),
    ];

    static void Filmed(Child child)
    {
        Play(child, false);
        child.Find("GameEnd");
        child.Wait(1);
        child.Tap("Buttons/Sure");
    }

    static void Play(Child child, bool errs)
    {
        child.Tap("Cover/Keys");
        KeyboardManager piano = child.Find("Keyboard").Get<KeyboardManager>();
        CSGames.GWait_PianoGameSnowMonster game = piano.Object.GetInParents<CSGames.GWait_PianoGameSnowMonster>();
        for (int melody = 1; melody <= Melodies; melody++)
        {
            child.WaitUntil(() => game.Wanted.Count > 0, "turn");
            if (errs) child.Tap(piano.GetKeyForPitch(71).Object);
            child.Pose("turn");
            while (game.Wanted.Count > 0) child.Tap(piano.GetKeyForPitch(game.Wanted[0]).Object);
            child.GoOn();
            Xunit.Assert.Equal(errs ? "2" : "3", Classroom.Posted("getStar"));
        }
    }
}
