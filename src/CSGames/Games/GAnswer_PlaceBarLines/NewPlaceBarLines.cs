namespace CSGames;

/// <summary>Reports each question, except at an institution. Who runs out of time may try once more.</summary>
public sealed class NewPlaceBarLines : PlaceBarLines
{
    /// <summary>The current question is being played once more.</summary>
    bool isSecond;

    protected override float limite_time => 120;
    protected override int ShownSeconds => (int)limite_time - (int)curTime;
    protected override int ResultType => SeriesType;
    protected override bool CountsDownToEnd => false;
    protected override float LineRowY(bool isTablet) => isTablet ? 150 : 120;

    protected override void _InitData(JsonNode node) => Load(Material);
    public void setData(string material, int type) => Load(GameMaterial.Read(material));
    public void setGameData(string material, int type) => Load(GameMaterial.Read(material));

    protected override void Load(GameMaterial material)
    {
        isSecond = false;
        base.Load(material);
    }

    protected override void OnRight() => After(rightClip.Length, onCustomSuccess);

    protected override void TellRight()
    {
        int eggCoins = CalEggCoins(true);
        if (IsInstitution) base.TellRight();
        else PostGameResultToServer(eggCoins);
    }

    protected override void OnTimeOut()
    {
        int eggCoins = CalEggCoins(false);
        if (isSecond) curIndex++;
        if (IsInstitution) onGameEnd(1);
        else PostGameResultToServer(eggCoins);
    }

    public int CalEggCoins(bool isRight)
    {
        int eggCoins = isRight ? 3 : isSecond ? 1 : 0;
        log("eggCoins:" + eggCoins);
        return eggCoins;
    }

    protected override void onGameEnd(int status)
    {
        if (InTestLibrary) EndWithTimes(status);
        else GameEnd(new GameResultInfo
        {
            status = status,
            score = score,
            passCut = passCut,
            allCut = allCut,
            isPostToServer = true,
            isShowDefaultPanel = true,
            resultCallType = EGameResultCallType.onResultCallback_new,
        });
    }

    /// <summary>With the egg coins that the question earned; without any it comes again.</summary>
    void PostGameResultToServer(int eggCoins)
    {
        bool isOver = curIndex == allCut;
        log($"curIndex____{curIndex}allCut__________{allCut}");
        if (isOver && InTestLibrary)
        {
            onGameEnd(eggCoins == 3 ? 0 : 1);
            return;
        }
        GameResultInfo result = ResultOf(0, isOver ? null : () => GoOnAfter(eggCoins));
        result.getStar = result.integral = eggCoins;
        result.isSecondTry = eggCoins == 0;
        result.mode = isOver && LoadNextGameData.isChallenge ? ResultMode.ChallengeGoesOn : ResultMode.Usual;
        GameEnd(result);
    }

    void GoOnAfter(int eggCoins)
    {
        log(eggCoins switch { 3 => "答对了，下一节", 1 => "下一节", _ => "重复当前这一节" });
        isSecond = eggCoins == 0;
        setUp();
    }
}
