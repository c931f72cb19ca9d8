namespace CSGames;

/// <summary>A host's count of coins, and the table in which the result panel gets it. The panel's keys are small numbers.</summary>
public class HostCoins
{
    const int FullStars = 3;

    public int currencyCountDay, limitCountDay, defaultMaxCurrencyCount;
    /// <summary>The award of this result.</summary>
    public int maxCurrencyCount;
    public int totalIntegralCount, instrumentType = -1;
    public bool hasIntegral, isShowTips;

    public int AwardFor(int stars)
    {
        int award = stars >= FullStars ? defaultMaxCurrencyCount : stars;
        // The service expects what lies above the limit here; it keeps the limit itself.
        bool passesLimit = currencyCountDay < limitCountDay && currencyCountDay + award > limitCountDay;
        return passesLimit ? currencyCountDay + award - limitCountDay : award;
    }

    /// <summary>Where the answer to a result brings the coins itself.</summary>
    public void TakeFromResult(JsonNode data)
    {
        (maxCurrencyCount, totalIntegralCount) = (data.Int("integral"), data.Int("total_integral_count"));
        (instrumentType, hasIntegral) = (data.Int("instrument_type"), true);
    }

    /// <summary>What all result panels are told.</summary>
    public Dictionary<object, object> PanelTable(int stars, string screen, Action<int> button) => new()
    {
        [1] = stars,
        [5] = button,
        [10] = totalIntegralCount,
        [11] = maxCurrencyCount,
        [12] = instrumentType,
        [13] = hasIntegral,
        // Called later, when the total may have grown.
        [14] = (Action<SceneObject>)(label => IntegralDataHandle.CountUp(label, totalIntegralCount - maxCurrencyCount, totalIntegralCount)),
        [15] = screen,
        [18] = 1,
    };

    public static void AddButtons(Dictionary<object, object> table, int status)
    {
        table[3] = status == 0 ? "继续学习" : "跳过学习";
        table[4] = "再来一次";
        table[7] = 1;
    }

    /// <summary>A question without a star may bring a second try, although its record names no next question.</summary>
    public static bool OffersSecondTry(bool isCanNextQuestion, int getStar, Action nextQuestion) => !isCanNextQuestion && getStar == 0 && nextQuestion != null;

    /// <summary>For a panel that opens before the total has grown, and may lead to another question.</summary>
    public void AddProgress(Dictionary<object, object> table, int status, int gameType, bool isCanNextQuestion, Action nextQuestion)
    {
        AddButtons(table, status);
        table[10] = totalIntegralCount + maxCurrencyCount;
        if (LittleGameTypeList.Of(gameType).Dialog == GameDialog.PianoClassDialogPanel) table[19] = 0;
        table[20] = isCanNextQuestion;
        table[21] = nextQuestion;
        table[22] = isShowTips;
    }

    /// <summary>The recording, the ratings and the coloured score of a run.</summary>
    public static void AddScoreReview(Dictionary<object, object> table, GameResultInfo info)
    {
        table[26] = info.recordAudioUrl;
        table[27] = info.resultDataArr?.Index().ToDictionary(part => (object)(part.Index + 1), part => (object)part.Item);
        table[28] = info.panelShowAction;
        table[29] = info.musicLayerObj;
    }
}
