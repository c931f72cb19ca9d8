using System.Collections;
using System.Globalization;

namespace CSGames;

/// <summary>Shows a badge after each question, the better the faster it was, and reports once at the end.</summary>
public class PlaceBarLines : BarLineGame
{
    const float perfect_time = 60, great_time = 80;
    const int ResultTime = 5;

    // Set by the template
    public SceneObject resultObj, resultBg1Obj, resultGoodeObj, resultGreatObj, resultPerfectObj;
    public Text nextText;

    protected override float limite_time => 180;
    /// <summary>It counts up.</summary>
    protected override int ShownSeconds => (int)curTime;
    protected override JsonNode QuestionsOf(JsonNode material) => baseData.inMiniGame && material is JsonArray ? material : material.At("game_data");

    protected override void _InitData(JsonNode node)
    {
        resultObj.Active = false;
        base._InitData(node);
    }

    protected override void OnRight()
    {
        curIndex++;
        passCut++;
        score += curScore;
        StartRoutine(ShowResult());
    }

    IEnumerator ShowResult()
    {
        resultGoodeObj.Active = curTime > great_time;
        resultGreatObj.Active = curTime is > perfect_time and <= great_time;
        resultPerfectObj.Active = curTime <= perfect_time;
        resultObj.Active = true;
        resultBg1Obj.Transform.LocalScale = Vector3.zero;
        Tween.Scale(resultBg1Obj.Transform, 1, 0.3f).SetEase(Ease.OutBack);
        for (int left = ResultTime; left > 0; left--)
        {
            nextText.Value = string.Create(CultureInfo.InvariantCulture, $"继续({left})");
            yield return Wait.Seconds(1);
        }
        GoOn();
    }

    /// <summary>By itself after a while, or at once by the button.</summary>
    public void GoOn()
    {
        StopAllRoutines();
        resultObj.Active = false;
        if (curIndex == allCut)
        {
            onGameEnd(0);
            return;
        }
        PlayCurrent();
    }

    protected override void OnTimeOut() => onGameEnd(1);

    protected virtual void onGameEnd(int status) => _onResultCallback(status, score, 0, passCut, allCut, 0, ResultText(), "", -1, 0);

    string ResultText() => new JsonObject { ["total_time"] = totalTime, ["game_type"] = baseData.game_Type, ["game_id"] = baseData.game_id }.ToJsonString();
}

/// <summary>Reports each question. Who runs out of time may try once more.</summary>
public sealed class NewPlaceBarLines : PlaceBarLines
{
    bool isSecond;

    protected override float limite_time => 120;
    protected override int ShownSeconds => (int)limite_time - (int)curTime;

    protected override JsonNode QuestionsOf(JsonNode material) => BarLineSeries.QuestionsOf(jsonDataStr);

    protected override void _InitData(JsonNode node)
    {
        isSecond = false;
        base._InitData(node);
    }

    protected override void OnRight()
    {
        if (IsInstitution) base.OnRight();
        else Report(3);
    }

    protected override void OnTimeOut()
    {
        if (IsInstitution) onGameEnd(1);
        else Report(isSecond ? 1 : 0);
    }

    protected override void onGameEnd(int status) => GameEnd(new GameResultInfo
    {
        status = status,
        score = score,
        passCut = passCut,
        allCut = allCut,
        isPostToServer = true,
        isShowDefaultPanel = true,
        resultCallType = EGameResultCallType.onResultCallback_new,
    });

    /// <summary>With the egg coins that the question earned; without any it comes again.</summary>
    void Report(int eggCoins)
    {
        isSecond = eggCoins == 0;
        if (eggCoins > 0) curIndex++;
        bool isOver = curIndex == allCut;
        GameEnd(new GameResultInfo
        {
            status = 0,
            getStar = eggCoins,
            integral = eggCoins,
            showIntegralTime = showIntegralTime,
            isCanNext = false,
            isPostToServer = true,
            isShowDefaultPanel = false,
            postToServerId = baseData.material_id.ToString(CultureInfo.InvariantCulture),
            mode = isOver && ApplicationData.Instance.isChallenge ? 10 : 0,
            isCanNextQuestion = !isOver,
            nextQusetion = isOver ? null : PlayCurrent,
        });
    }
}

/// <summary>A series of topics, each reported with its stars and with how many are finished.</summary>
public sealed class NewPlaceBarLines2 : BarLineGame
{
    /// <summary>How often the time of this topic ran out.</summary>
    int topicPlayCount;

    protected override float limite_time => 120;
    protected override JsonNode QuestionsOf(JsonNode material) => BarLineSeries.QuestionsOf(jsonDataStr);

    protected override void _InitData(JsonNode node)
    {
        topicPlayCount = 0;
        base._InitData(node);
    }

    protected override void OnRight() => Finish(3);

    protected override void OnTimeOut()
    {
        // What lies right when the time is over counts.
        if (IsRight) Finish(3);
        else if (++topicPlayCount > 1) Finish(1);
        else Report(0);
    }

    void Finish(int stars)
    {
        topicPlayCount = 0;
        curIndex++;
        passCut++;
        Report(stars);
    }

    void Report(int stars)
    {
        bool isOver = curIndex == allCut;
        GameEnd(new GameResultInfo
        {
            status = 0,
            passCut = passCut,
            allCut = allCut,
            getStar = stars,
            integral = stars,
            showIntegralTime = -1,
            isPostToServer = true,
            isShowDefaultPanel = true,
            isCanNextQuestion = !isOver,
            nextQusetion = isOver ? null : PlayCurrent,
        });
    }
}

static class BarLineSeries
{
    /// <summary>At the top of the material or in its group.</summary>
    public static JsonNode QuestionsOf(string material)
    {
        JsonNode whole = JsonReading.Parse(material);
        return whole.At("game_data").Items().Any() ? whole.At("game_data") : whole.At("game_group").At("game_data");
    }
}
