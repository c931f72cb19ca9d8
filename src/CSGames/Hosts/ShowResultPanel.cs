namespace CSGames;

/// <summary>The result panel for a screen that hosts no game itself.</summary>
public sealed class ShowResultPanel
{
    public int gameType = -1, totalIntegralCount, maxCurrencyCount, instrumentType = -1;
    public bool hasIntegral;
    public Action gameEndCallBack;

    /// <summary>Whether a panel opened.</summary>
    public bool onResultCallback(GameResultInfo info, Action endCallBack)
    {
        gameEndCallBack = endCallBack;
        PanelManager.ClosePanel("VideoCaptureResultPanel");
        if (!UserHelper.Instance.isLogin) return false;
        gameType = info.gameType;
        if (info.mode != ResultMode.Leave || info.isPostToServer) return false;
        ResultPanel(info.status, info.getStar, info.isCanNextQuestion);
        return true;
    }

    public void ResultPanel(int status, int getStar, bool isCanNextQuestion)
    {
        CoinsWon coins = new(maxCurrencyCount, totalIntegralCount + maxCurrencyCount, hasIntegral, instrumentType);
        NextStep next = isCanNextQuestion ? NextStep.Question : NextStep.None;
        new ResultPanel(getStar, () => gameEndCallBack?.Invoke(), () => CLog.E(nameof(ShowResultPanel), "重新再来一次"), next, coins)
        {
            IsPassed = status == 0,
            Screen = "MoreVideoHomeWorkScene",
            IsKeyboardGame = LittleGameTypeList.Of(gameType).Dialog == GameDialog.PianoClassDialogPanel,
            NextQuestion = () => PanelManager.ClosePanel(CSAppScripts.ResultPanel.Usual),
        }.Show();
    }
}
