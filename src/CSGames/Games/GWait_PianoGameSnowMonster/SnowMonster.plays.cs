using CSAppScripts;

namespace Games;

sealed class SnowMonster : IGamePlays
{
    const int Melodies = 2;

    public IEnumerable<GamePlay> Plays =>
    [
        new(87, "remembers both melodies", child => Play(child, false), "completed=0 getStar=3"),
        new(87, "errs in each melody", child => Play(child, true), "completed=0 getStar=2"),
    ];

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
            if (melody < Melodies) child.GoOn();
        }
    }
}
