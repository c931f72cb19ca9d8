using System.Text.Json.Nodes;
using CSAppScripts;
using CSGames;
using StageEngine;
using Xunit;

namespace Games;

sealed class PeckerGame : IGamePlays
{
    const float BeatTime = 60f / 76;
    const string Summary = """{"replayTimes":0,"percentage":0.17000000178813934,"peckerPlayData":[{"levelData":["""
        + """{"replayTipVoice":0,"correct":25,"clickTimes":4},{"replayTipVoice":1,"correct":14,"clickTimes":7},"""
        + """{"replayTipVoice":1,"correct":14,"clickTimes":7},{"replayTipVoice":0,"correct":14,"clickTimes":7}]}]}""";
    static readonly float[][] rhythms =
        [[0, 1, 2, 3], [0, 1, 2, 3, 4, 5, 6], [0, 0.5f, 1, 1.5f, 2, 2.5f, 3], [0, 1, 2, 4, 5, 6, 7.5f]];

    public IEnumerable<GamePlay> Plays =>
    [
        new(27, "taps each rhythm back", child => Play(child, InTime), "completed=0 getStar=3"),
        new(27, "taps the second note of each rhythm late", child => Play(child, SecondLate), "completed=0 getStar=3"),
        new(27, "taps as fast as possible", child => Play(child, Hurried), "completed=0 getStar=2"),
        new(27, "only listens for a long time", ListenForLong, "completed=0 getStar=3"),
        new(27, "is not asked for a score of rests", WithRests, "completed=0 getStar=3"),
        new(27, "passes at school, and once more", PlayTwice, null, Leaves: true, Edition: Appersion.InstitutionEdition),
        new(27, "fails at school, and the summary says so", PlayBadly, null,
            Leaves: true, Edition: Appersion.InstitutionEdition, Mode: LittleGameMode.MiniGame),
    ];

    static IEnumerable<float> InTime(int round) => rhythms[round].Select(beat => beat * BeatTime);
    static IEnumerable<float> SecondLate(int round) => InTime(round).Select((time, i) => i == 1 ? time + 0.13f : time);
    static IEnumerable<float> EachThirdLate(int round) => InTime(round).Select((time, i) => i % 3 == 2 ? time + 0.13f : time);
    static IEnumerable<float> Hurried(int round) => rhythms[round].Select((_, i) => i * 0.16f);

    static void Play(Child child, Func<int, IEnumerable<float>> times)
    {
        for (int round = 0; round < rhythms.Length; round++)
        {
            if (round > 0) child.GoOn();
            Answer(child, round, times(round));
        }
    }

    static void ListenForLong(Child child)
    {
        AudioSource voice = SceneObject.FindComponent<PeckerGameMain>().Get<AudioSource>();
        for (int reminder = 1; reminder <= 4; reminder++)
        {
            child.WaitUntil(() => voice.IsPlaying, $"reminder {reminder}");
            child.WaitUntil(() => !voice.IsPlaying, "end of it");
        }
        Play(child, InTime);
    }

    static void WithRests(Child child)
    {
        string rests = OtherScore.Fetched(@"@Stave{} @M{\time 4/4 \tempo 76 \key C}, `4 4 2 `,o o o;");
        var game = SceneObject.FindComponent<PeckerGameMain>();
        JsonNode material = JsonNode.Parse(game.jsonDataStr);
        JsonNode scores = material["game_group"]["game_data"][0]["material_data"][0]["bgtList"];
        (scores[0], scores[2]) = (rests, rests);
        game.setData(material.ToJsonString());
        game.BranchPlay();
        Answer(child, 1, InTime(1));
        child.GoOn();
        Answer(child, 3, InTime(3));
    }

    static void PlayBadly(Child child)
    {
        PlayAtSchool(child, Hurried, "2 -1 " + Summary);
        child.Tap("Canvas/Back");
    }

    static void PlayTwice(Child child)
    {
        PlayAtSchool(child, InTime, "0 0 ");
        var game = SceneObject.FindComponent<PeckerGameMain>();
        game.LevelEndReplayClick();
        // Some 70 %.
        PlayAtSchool(child, EachThirdLate, "0 0 ");
        string summary = "";
        game.onResultCallback = (_, _, _, _, _, _, json, _, _, _) => summary = json;
        game.PlayNextGameClick();
        Assert.Equal([4, 4], JsonNode.Parse(summary)["peckerPlayData"].AsArray().Select(attempt => attempt["levelData"].AsArray().Count));
        game.GamePlayAgainClick();
        child.Wait(1.4f);
        child.Pose("back down");
        Assert.False(child.Sees("Rounds/status0/Tick"));
        Answer(child, 0, InTime(0));
        Assert.Equal("4", child.Read("ResultPage/CurEatNum/CurEatNumText"));
        child.Tap("Canvas/Back");
    }

    static void PlayAtSchool(Child child, Func<int, IEnumerable<float>> times, string record)
    {
        List<string> records = [];
        LittleGameBase.GetCurrGame(27).onResultCallback = (status, _, _, _, _, mode, json, _, _, _) =>
            records.Add($"{status} {mode} {json}");
        for (int round = 0; round < rhythms.Length; round++)
        {
            Answer(child, round, times(round));
            SceneObject button = child.Find("ResultPage/ResultButton");
            child.Wait(0.6f);
            child.Pose($"page {round}");
            child.Tap(button);
            // Once more while the page shrinks.
            button.GetInParents<PeckerGameMain>().ResultOnClick();
            child.Wait(0.6f);
        }
        Assert.Equal([record], records);
    }

    static void Answer(Child child, int round, IEnumerable<float> times)
    {
        if (round == 1) child.Tap("TipButton");
        if (round == 2)
        {
            // The woodpecker repeats its rhythm too.
            child.Find("TipButton");
            child.Tap("PeckerAnim/Body");
        }
        child.Find("ClickImage");
        child.Pose($"round {round}");
        double begin = Time.Now;
        foreach (float time in times)
        {
            child.WaitUntil(() => Time.Now >= begin + time, "beat");
            child.Tap("ClickImage");
        }
    }
}
