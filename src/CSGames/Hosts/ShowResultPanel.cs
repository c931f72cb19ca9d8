namespace CSGames;

/// <summary>The result panel for a screen that hosts no game itself.</summary>
public sealed class ShowResultPanel : HostCoins
{
    const string Panel = "LessonCompleteNewPanel2";

    public int gameType = -1;
    public Action gameEndCallBack;

    /// <summary>Whether a panel opened.</summary>
    public bool onResultCallback(GameResultInfo info, Action endCallBack)
    {
        gameEndCallBack = endCallBack;
        PanelManager.ClosePanel("VideoCaptureResultPanel");
        if (!UserHelper.Instance.isLogin) return false;
        gameType = info.gameType;
        if (info.mode != 5 || info.isPostToServer) return false;
        ResultPanel(info.status, info.getStar, info.isCanNextQuestion);
        return true;
    }

    public void ResultPanel(int status, int getStar, bool isCanNextQuestion)
    {
        Dictionary<object, object> table = PanelTable(Math.Min(getStar, 3), "MoreVideoHomeWorkScene", button =>
        {
            PanelManager.PopPanel();
            if (button == 2) CLog.E(nameof(ShowResultPanel), "重新再来一次");
            else gameEndCallBack?.Invoke();
        });
        AddProgress(table, status, gameType, isCanNextQuestion, () => PanelManager.ClosePanel(Panel));
        PanelManager.ShowPanel(Panel, null, table);
    }
}
