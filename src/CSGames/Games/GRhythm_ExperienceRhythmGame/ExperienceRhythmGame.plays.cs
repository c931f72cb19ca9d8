using CSAppScripts;

namespace Games;

sealed class ExperienceRhythmGame : IGamePlays
{
    public IEnumerable<GamePlay> Plays =>
    [
        new(85, "plays the keys that light up", child => Play(child, pitch => pitch), "completed=0 getStar=3"),
        new(85, "plays white keys only", child => Play(child, pitch => pitch - 1), "completed=0 getStar=1"),
    ];

    static void Play(Child child, Func<int, int> choose)
    {
        CSGames.ExperienceRhythmGameLayer game = child.Find("FruitsContent").GetInParents<CSGames.ExperienceRhythmGameLayer>();
        KeyboardManager piano = child.Find("Keyboard").Get<KeyboardManager>();
        for (int note = 0; note < 12 + 6 + 8; note++)
        {
            child.WaitUntil(() => game.Turn.Count > note, "note");
            child.Tap(piano.GetKeyForPitch(choose(game.Turn.Pitch)).Object);
        }
    }
}
