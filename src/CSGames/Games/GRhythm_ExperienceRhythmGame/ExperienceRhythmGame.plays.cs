using CSAppScripts;

namespace Games;

sealed class ExperienceRhythmGame : IGamePlays
{
    public IEnumerable<GamePlay> Plays =>
    [
        new(85, "plays the keys that light up", child => Play(child, pitch => pitch), "completed=0 getStar=3"),
        new(85, "plays white keys, and mends only the last one", child => Play(child, pitch => pitch - 1), "completed=0 getStar=1"),
        new(85, "runs out of time", child =>
        {
            var game = child.Find("FruitsContent").GetInParents<CSGames.ExperienceRhythmGameLayer>();
            string items = string.Join(',', Enumerable.Repeat("{}", 20));
            game.SetData($$"""{ "countdown": 90, "game_data": [{ "material_data": [{ "itemList": [{{items}}] }] }] }""");
            Xunit.Assert.Equal("01:00", child.Read("Times/Value"));
            game.BranchPause();
            game.BranchPlay();
            child.WaitUntil(() => game.Turn.Count > 0, "note of an animal that isn't told of");
            child.WaitUntil(() => Classroom.HasPosted("completed=1"), "end of the time", 62);
        }, "completed=1"),
    ];

    static void Play(Child child, Func<int, int> choose)
    {
        CSGames.ExperienceRhythmGameLayer game = child.Find("FruitsContent").GetInParents<CSGames.ExperienceRhythmGameLayer>();
        KeyboardManager piano = child.Find("Keyboard").Get<KeyboardManager>();
        for (int note = 0; note < 12 + 6 + 10; note++)
        {
            child.WaitUntil(() => game.Turn.Count > note, "note");
            Xunit.Assert.True(child.Sees("Lamp1"), $"Note {note} lights no key.");
            if (note == 23) child.Pose("rest and eighths");
            int pitch = choose(game.Turn.Pitch);
            bool isWrong = pitch != game.Turn.Pitch;
            child.Tap(piano.GetKeyForPitch(pitch).Object);
            Xunit.Assert.Equal(isWrong, child.Sees("Lamp1"));
        }
        child.Tap(piano.GetKeyForPitch(game.Turn.Pitch).Object);
        child.WaitUntil(() => !child.Sees("Canvas/PlayCtrl"), "end");
        // As when another window comes in front before the result does.
        game.BranchPause();
        game.BranchPlay();
        child.Reports(choose(game.Turn.Pitch) == game.Turn.Pitch ? "percentage=1" : "percentage=0.1");
    }
}
