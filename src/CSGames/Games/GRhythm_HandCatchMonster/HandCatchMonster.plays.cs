using System.Text.Json.Nodes;
using CSGames;
using StageEngine;

namespace Games;

sealed class HandCatchMonster : IGamePlays
{
    public IEnumerable<GamePlay> Plays =>
    [
        new(81, "catches the monsters with both hands", child =>
        {
            Play(child, 0, 1);
            child.Reports("wrongNoteNum=0 missNote=0 game_type=81 percentage=100");
        }, "completed=0 getStar=3"),
        new(81, "has only the left hand free", child => Play(child, 0), "completed=0 getStar=2"),
        new(81, "finds no pictures in an unknown version", child =>
        {
            var game = child.Find("BeatOriPos").GetInParents<HandCatchMonsterController>();
            (float time, int hand) = game.Pending.Value;
            child.WaitUntil(() => game.timer >= time - 0.05f, "monster");
            child.Tap($"Buttons/Key{hand}/TouchArea");
            Xunit.Assert.Equal("10", child.Read("PanelScore/Value"));
            JsonNode material = JsonNode.Parse(game.jsonDataStr)["game_group"];
            material["game_data"][0]["material_data"][0]["version"] = 3;
            game.SetData(material);
            game.BranchPlay();
            Xunit.Assert.Equal(0, game.Pending.Value.Lane);
            Play(child, 0, 1);
            child.Reports("correctNoteNum=0 wrongNoteNum=0");
        }, "completed=0 getStar=1"),
        new(81, "gives ghost notes to the left hand, quick ones too", child =>
        {
            var game = child.Find("BeatOriPos").GetInParents<HandCatchMonsterController>();
            game.PlayOther(@"@Stave{} @M{\time 4/4 \tempo 50 \key C}, `1 `,o; `4 4 2 `,c_1L c c; `2. 16 16 8 `,c_1L c_1L c c;", version: 1);
            Play(child, 0);
            child.Reports("correctNoteNum=3 missNote=4 percentage=43");
        }, "completed=0 getStar=2"),
        new(81, "lets slow monsters come to the middle of their keys", child =>
        {
            var game = child.Find("BeatOriPos").GetInParents<HandCatchMonsterController>();
            game.PlayOther(@"@Stave{} @M{\time 4/4 \tempo 40 \key C}, `1 `,o; `8 8 4. 8 4 `,c d e f g;", version: 1);
            child.Wait(0.1f);
            for (int next = 0; game.Pending is (_, int hand); next++)
            {
                SceneObject key = child.Find("Buttons/Key" + hand), monster = child.Find("HandCatchMonsterBeatNote" + next);
                SceneObject picture = monster.GetChilds().Skip(1).First(child => child.Active);
                child.WaitUntil(() => Child.PlaceOf(picture).y <= Child.PlaceOf(key).y, "monster on its key");
                child.Tap(key);
            }
            child.Reports("missNote=0");
        }, "completed=0 getStar=3"),
        new(81, "catches quick monsters on the beat", child =>
        {
            var game = child.Find("BeatOriPos").GetInParents<HandCatchMonsterController>();
            game.PlayOther(@"@Stave{} @M{\time 4/4 \tempo 180 \key C}, `1 `,o; `4 4 4 4 `,c d e f;");
            while (game.Pending is (float time, int hand))
            {
                child.WaitUntil(() => game.timer >= time, "monster");
                child.Tap("Buttons/Key" + hand);
            }
            child.Reports("missNote=0");
        }, "completed=0 getStar=3"),
        new(81, "catches plain monsters", child => Play(child, 0, 1), "completed=0 getStar=3", "抓小怪兽"),
    ];

    static void Play(Child child, params int[] hands)
    {
        HandCatchMonsterController game = child.Find("BeatOriPos").GetInParents<HandCatchMonsterController>();
        while (game.Pending is (float time, int hand))
        {
            child.WaitUntil(() => game.timer >= time - 0.05f, "monster");
            if (hands.Contains(hand)) child.Tap("Buttons/Key" + hand);
            child.WaitUntil(() => game.timer > time + 0.2f, "next one");
        }
    }
}
