using com.quorble.Audio;
using CSAppScripts;

namespace Games;

sealed class SinglePianoBeat : IGamePlays
{
    const int Notes = 6;

    public IEnumerable<GamePlay> Plays =>
    [
        new(110, "plays every note", child => Play(child, (game, piano) => child.Tap(piano.GetKeyForPitch(game.C_Pitch).Object)), "completed=0 getStar=3"),
        new(110, "errs, and goes on at a real piano", child => Play(child, (game, piano) =>
        {
            if (!child.Sees("Cover")) child.Tap(piano.GetKeyForPitch(game.C_Pitch + 1).Object);
            if (!child.Sees("Cover")) child.Tap("PianoToggle");
            child.Sing(AudioProcess.getFreNew(game.C_Pitch + 2));
            child.Wait(0.6f);
            child.Pose("listens");
            child.Sing(AudioProcess.getFreNew(game.C_Pitch));
            child.WaitUntil(() => !game.IsBeatCanCheck, "right tone");
            child.Hush();
        }), "completed=0 getStar=2"),
    ];

    static void Play(Child child, Action<CSGames.SinglePianoBeat, KeyboardManager> answer)
    {
        KeyboardManager piano = child.Find("Keyboard").Get<KeyboardManager>();
        CSGames.SinglePianoBeat game = piano.Object.GetInParents<CSGames.SinglePianoBeat>();
        for (int note = 1; note <= Notes; note++)
        {
            child.WaitUntil(() => game.IsBeatCanCheck, "note");
            answer(game, piano);
            child.Pose("right");
            if (note < Notes) child.GoOn();
        }
    }
}
