namespace Games;

sealed class RhythmGame : IGamePlays
{
    public IEnumerable<GamePlay> Plays =>
    [
        new(68, "taps every note, then once more", child =>
        {
            CSGames.RhythmGame game = Game(child);
            float first = game.Pending.Value;
            child.WaitUntil(() => game.Pending > first && game.timer >= game.Pending - 0.02f, "the note after a missed one");
            for (int tap = 0; tap < 2; tap++)
            {
                child.Tap("TouchArea", 0.7f, 0.2f);
                // Tapped twice, it is still a hit.
                StageEngine.Color light = child.Find("Cycles/point").Get<StageEngine.Image>().Color;
                Xunit.Assert.True(light.g > light.r);
            }
            TapNotes(child, most: 2);
            child.Wait(0.4f);
            child.Pose("panel");
            Xunit.Assert.Equal(("8", "53"), (child.Read("Good/Percentage"), child.Read("Miss/Percentage")));
            child.Tap("ResultPanel/Panel/RestartBtn");
            TapNotes(child, most: 100);
            child.Tap("ResultPanel/Panel/ContinueBtn");
        }, "completed=0 result_data={\"goodCount\":61,\"missCount\":0,\"replayTimes\":1}", Leaves: true),
        new(68, "keeps still for a short rest at the end, and must be perfect", child =>
        {
            Game(child).PlayOther(@"@Stave{} @M{\time 4/4 \tempo 104 \key C}, `1 `,o; `4 4 4 8 8 `,c c c c o;", passScore: "SSS");
            TapNotes(child, most: 100);
            Xunit.Assert.Equal(("6", "0"), (child.Read("Good/Percentage"), child.Read("Miss/Percentage")));
            child.Tap("ResultPanel/Panel/ContinueBtn");
        }, "completed=0 result_data={\"goodCount\":6,\"missCount\":0,\"replayTimes\":0}", Leaves: true),
        new(68, "sleeps through the music", child =>
        {
            TapNotes(child, most: 0);
            child.Tap("ResultPanel/Panel/ContinueBtn");
        }, "completed=1", Leaves: true),
        new(68, "sleeps through a mini-game", child => child.Reports("goodCount=5 missCount=56 replayTimes=-1", status: 2),
            "completed=2 score=5",
            Mode: CSGames.LittleGameMode.MiniGame),
    ];

    static CSGames.RhythmGame Game(Child child) => child.Find("BeatOriPos").GetInParents<CSGames.RhythmGame>();

    static void TapNotes(Child child, int most)
    {
        CSGames.RhythmGame game = Game(child);
        for (int i = 0; i < most && game.Pending is float time; i++)
        {
            child.WaitUntil(() => game.timer >= time - 0.02f, "note");
            if (i == 0) Xunit.Assert.Equal(game.timer - 0.6f, game.Get<StageEngine.AudioSource>().Time, 0.2f);
            if (i == 0) Xunit.Assert.Equal(250, child.Find("BeatNote1").Rect.AnchoredPosition.y);
            if (game.Pending > 36 && i % 2 == 0) child.Pose($"heights {i}");
            child.Tap("TouchArea", 0.7f, 0.2f);
        }
        child.WaitUntil(() => child.Sees("ResultPanel"), "end of the round", 60);
    }
}
