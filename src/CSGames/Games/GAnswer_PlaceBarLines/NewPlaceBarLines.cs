using System.Collections;

namespace CSGames;

/// <summary>Reports each question, except at an institution. Who runs out of time may try once more.</summary>
public sealed class NewPlaceBarLines : PlaceBarLines
{
    bool isSecond;

    protected override float limite_time => 120;
    protected override int ShownSeconds => (int)limite_time - (int)curTime;
    protected override bool CountsDownToEnd => false;
    protected override float LineRowY(bool isTablet) => isTablet ? 150 : 120;

    protected override void _InitData(JsonNode node) => setData(jsonDataStr, 0);
    public void setData(string material, int type) => LoadText(material);
    public void setGameData(string material, int type) => LoadText(material);

    protected override void LoadText(string material)
    {
        isSecond = false;
        base.LoadText(material);
    }

    protected override void OnRight() => StartRoutine(onCustomSuccess());

    IEnumerator onCustomSuccess()
    {
        yield return Wait.Seconds(rightClip.Length);
        CountRightAnswer();
        if (IsInstitution) StartRoutine(ShowResult());
        else PostGameResultToServer(3);
    }

    protected override void OnTimeOut()
    {
        if (isSecond) curIndex++;
        if (IsInstitution) onGameEnd(1);
        else PostGameResultToServer(isSecond ? 1 : 0);
    }

    protected override void onGameEnd(int status)
    {
        if (InTestLibrary) EndWithTimes(status, SeriesType, true);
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
        isSecond = eggCoins == 0;
        bool isOver = curIndex == allCut;
        if (isOver && InTestLibrary)
        {
            onGameEnd(eggCoins == 3 ? 0 : 1);
            return;
        }
        GameResultInfo result = ResultOf(0, isOver ? null : PlayCurrent);
        result.getStar = result.integral = eggCoins;
        result.mode = isOver && LoadNextGameData.isChallenge ? 10 : 0;
        GameEnd(result);
    }
}
