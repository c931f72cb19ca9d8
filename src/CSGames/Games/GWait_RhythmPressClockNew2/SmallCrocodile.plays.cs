using CSAppScripts;

namespace Games;

sealed class SmallCrocodile : IGamePlays
{
    const int Cards = 5;
    static readonly string[] tune = ["do", "mi", "sol", "la", "sol"], wrong = ["re", "fa", "la", "si", "mi"];

    public IEnumerable<GamePlay> Plays =>
    [
        new(86, "plays every fish", child => Play(child, (piano, pitch) => child.Tap(piano.GetKeyForPitch(pitch).Object)), "completed=0 getStar=3"),
        new(86, "errs once a fish", child => Play(child, (piano, pitch) =>
        {
            child.Tap(piano.GetKeyForPitch(pitch + 1).Object);
            child.Tap(piano.GetKeyForPitch(pitch).Object);
        }), "completed=0 getStar=2"),
        new(102, "rings the right bells", child => Ring(child, false), "completed=0 getStar=3"),
        new(102, "rings a wrong bell first", child => Ring(child, true), "completed=0 getStar=2"),
    ];

    static void Play(Child child, Action<KeyboardManager, int> answer)
    {
        child.Tap("Cover/Keys");
        KeyboardManager piano = child.Find("Keyboard").Get<KeyboardManager>();
        CSGames.NoteCardGame game = piano.Object.GetInParents<CSGames.NoteCardGame>();
        for (int card = 1; card <= Cards; card++)
        {
            child.WaitUntil(() => game.isKeyDown, "fish");
            answer(piano, game.curPitchArr[0]);
            child.Pose("answered");
            if (card < Cards) child.GoOn();
        }
    }

    static void Ring(Child child, bool errs)
    {
        CSGames.NoteCardGame game = child.Find("Bells").GetInParents<CSGames.NoteCardGame>();
        for (int card = 0; card < Cards; card++)
        {
            child.WaitUntil(() => game.isKeyDown, "fish");
            if (errs) child.Tap("Bells/" + wrong[card]);
            child.Tap("Bells/" + tune[card]);
            child.Pose("answered");
            if (card < Cards - 1) child.GoOn();
        }
    }
}
