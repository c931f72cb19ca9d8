using com.quorble.Audio;
using CSAppScripts;

namespace Games;

sealed class SinglePicture : IGamePlays
{
    const int Cards = 5;

    public IEnumerable<GamePlay> Plays =>
    [
        new(83, "plays every biscuit", child => Play(child, 0), "completed=0 getStar=3"),
        new(83, "errs, and uses a real piano first", child => Play(child, 1, isPiano: true), "completed=0 getStar=2"),
        new(115, "finds the black keys", child => Play(child, 0), "completed=0 getStar=3"),
        new(115, "errs three times", child => Play(child, 3), "completed=0 getStar=1"),
    ];

    static void Play(Child child, int mistakes, bool isPiano = false)
    {
        KeyboardManager piano = child.Find("Keyboard").Get<KeyboardManager>();
        CSGames.SinglePicturePlayGameLayer game = piano.Object.GetInParents<CSGames.SinglePicturePlayGameLayer>();
        for (int card = 1; card <= Cards; card++)
        {
            child.WaitUntil(() => game.isKeyDown, "biscuit");
            if (isPiano && card == 1)
            {
                child.Sing(AudioProcess.getFreNew(game.curPitchArr[0]));
                child.WaitUntil(() => !game.isKeyDown, "right tone");
                child.Hush();
                child.Pose("piano");
                child.GoOn();
                continue;
            }
            if (child.Sees("Cover")) child.Tap("Cover/Keys");
            for (int i = 0; i < mistakes; i++) child.Tap(piano.GetKeyForPitch(game.curPitchArr[0] + 2).Object);
            if (mistakes < 3) child.Tap(piano.GetKeyForPitch(game.curPitchArr[0]).Object);
            child.Pose("answered");
            if (card < Cards) child.GoOn();
        }
    }
}
