using CSAppScripts;
using StageEngine;

namespace Games;

sealed class TiTaGame : IGamePlays
{
    public IEnumerable<GamePlay> Plays =>
    [
        new(33, "taps every animal in time", child =>
        {
            int pulses = 0;
            Platform.Vibrator = () => pulses++;
            var game = child.Find("Content/NodeContent").GetInParents<CSGames.TiTaGameMain>();
            AudioSource music = game.Get<AudioSource>();
            child.WaitUntil(() => music.Clip != null, "music");
            string held = OtherScore.Fetched("""@Stave{\program 0} @M{\time 3/4 \tempo 60 \key C}, `4 4 4 `,c d e; @L "一 - 二" """);
            game.InitBGTData(CSGames.TimedGame.ConvertLessionUrl(held), "");
            child.Wait(0.1f);
            var notes = child.Find("Content/NodeContent").getChildren();
            Xunit.Assert.Equal(["一", "", "二"], notes.Select(note => note.Transform.Child(4).Get<Text>().Value));
            game.InitBGTData("", "");
            Xunit.Assert.Null(music.Clip);
            game.setData(game.jsonDataStr);
            child.WaitUntil(() => music.Clip != null, "music");
            game.BranchPlay();
            game.BranchPause();
            game.BranchPlay();
            Platform.Vibrator = null;
            Xunit.Assert.Equal(1, pulses);
            Play(child, early: 0.02f);
        }, "completed=0 getStar=3 pass_cut=1"),
        new(33, "can't wait", child => Play(child, early: 0.6f), "completed=0 getStar=1"),
        new(33, "taps slowly while the ball is still on the animals of a slow song", child =>
        {
            child.Find("Content/NodeContent").GetInParents<CSGames.TiTaGameMain>()
                .PlayOther(@"@Stave{} @M{\time 4/4 \tempo 30 \key C}, `1 `,o; `2 2 `,c d; `2 2 `,e f; `2 2 `,e d; `2 2 `,c d; `2 2 `,e c;");
            child.Wait(0.1f);
            Play(child, early: 0.5f, count: 1);
            Play(child, early: -0.25f);
        }, "completed=0 getStar=3"),
        new(33, "is counted into a song that begins at once", child =>
        {
            var game = child.Find("Content/NodeContent").GetInParents<CSGames.TiTaGameMain>();
            game.PlayOther(@"@Stave{} @M{\time 4/4 \tempo 60 \key C}, `2 2 `,c d; `2 2 `,e c;");
            child.Wait(2);
            Xunit.Assert.Equal(0, game.timer);
            child.WaitUntil(() => game.timer > 0, "start");
            Play(child, early: 0);
        }, "completed=0 getStar=3"),
        new(33, "plays in an institution", child =>
        {
            Play(child, early: 0.02f);
            child.Reports("Node_Wrong=0 Node_Right=26 Node_Empty=1 Correct_Rate=100");
        }, "completed=0 score=260 pass_cut=1", Edition: CSAppScripts.Appersion.InstitutionEdition),
    ];

    static void Play(Child child, float early, int count = int.MaxValue)
    {
        CSGames.TiTaGameMain game = child.Find("Content/NodeContent").GetInParents<CSGames.TiTaGameMain>();
        for (; count > 0 && game.Pending is (float time, SceneObject node); count--)
        {
            child.WaitUntil(() => game.timer >= time - early, "animal");
            if (node.Name == "Node_20") child.Pose("eighths");
            child.Tap(node.Transform.Child(1).Child(1).Object);
            Xunit.Assert.True(child.Sees(node.Name + (early > 0.5f ? "/Marks/Wrong" : "/Marks/Right")));
        }
    }
}
