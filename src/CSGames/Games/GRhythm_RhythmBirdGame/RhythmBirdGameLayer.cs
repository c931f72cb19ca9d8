using System.Globalization;
using System.Text.Json;
using com.quorble.BGT.structs;

namespace CSGames;

/// <summary>
/// Several scores may follow each other. What stands in the first measures, as long as they are
/// empty, is only counted in; in six-eight time each third beat counts.
/// </summary>
public sealed class RhythmBirdGameLayer : RunnerGame
{
    const int Failed = 2, CompoundTime = 6, Group = 3;
    /// <summary>Layout units on both sides of a beat.</summary>
    const float Reach = 60, NoteWidth = 118;
    static readonly JsonSerializerOptions asItStands = new() { IncludeFields = true };

    JsonNode[] stages = [];
    StageOrder order;
    GameOverData gameOverDatas = new();
    int gameNums;

    bool IsCompound => mnLayer.GetMeasureRender(0, 0).numerator == CompoundTime;

    protected override int restNumber
    {
        get
        {
            if (IsCompound) return CompoundTime;
            int first = Array.FindIndex(mnLayer.getTrackRender(0).beatRenderArr, beat => beat.isEmpty != 1);
            return first < 0 ? int.MaxValue : mnLayer.GetBeatRender(0, first).measureRenderIndex * mnLayer.GetMeasureRender(0, 0).numerator;
        }
    }

    protected override bool Counts(int pulse) => base.Counts(pulse) && (!IsCompound || pulse % Group == 0);

    protected override float WindowOf(in BeatRender beat)
    {
        BeatRender first = mnLayer.GetBeatRender(0, 0);
        return 2 * Reach * first.beatTime / first.beatWidth;
    }

    protected override void _InitData(JsonNode node)
    {
        passPercentage = (float)node.Number("passRate") / 100;
        stages = [.. node.At("game_data").Items().SelectMany(game => game.At("material_data").Items())];
        order = new(stages.Length, passPercentage, stages.Length == 1 ? 0 : 2);
        gameOverDatas = new() { game_type = baseData.game_Type, game_id = baseData.game_id ?? "", resultArr = new int[stages.Length] };
        gameNums = 0;
        if (stages.Length > 0) LoadStage(); else logError("The material holds no score.");
    }

    void LoadStage()
    {
        JsonNode stage = stages[order.Current];
        LoadScore(stage.Text("bgt"), stage.Text("voice"), stages[0].Text("bg"), stages[0].Int("picture_type"), NoteWidth, 1334 / 3f);
    }

    protected override void EndRound()
    {
        bool isPassed = Rate >= passPercentage;
        gameOverDatas.resultArr[order.Current] = isPassed ? 1 : 0;
        if (gameNums < gameOverDatas.material_datasArr.Length) gameOverDatas.material_datasArr[gameNums++] = new() { correct_rate = Rate };
        gameOverDatas.max_rate = gameOverDatas.percentage = Rate;
        if (order.GoOn(isPassed))
        {
            order.Announce(Object);
            LoadStage();
            _BranchPlay();
            return;
        }
        int stars = Rate > 0.6f ? 3 : Rate > 0.1f ? 2 : 1;
        GameEnd(new GameResultInfo
        {
            status = order.Passed > 0 ? 0 : Failed,
            score = rightCount,
            passCut = order.Passed,
            allCut = stages.Length,
            getStar = stars,
            integral = stars,
            showIntegralTime = showIntegralTime,
            postToServerId = baseData.material_id.ToString(CultureInfo.InvariantCulture),
            isPostToServer = true,
            isShowDefaultPanel = false,
            isCanNext = false,
            jsonData = JsonSerializer.Serialize(gameOverDatas, asItStands),
            liveResultData = Rate.ToString(CultureInfo.InvariantCulture),
        });
    }
}
