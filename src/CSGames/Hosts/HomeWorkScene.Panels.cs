namespace CSGames;

// The result panels are drawn by scripts. They get a table with small numbers as keys and report the button by its index; 2 is "again".
public sealed partial class HomeWorkScene
{
    Dictionary<object, object> ResultTable(int stars)
    {
        isResultOpen = true;
        return coins.PanelTable(stars, "HomeWorkScene", AgainOr(GoOn));
    }

    void AddPictures(Dictionary<object, object> table)
    {
        if (resultSuccessImageUrl != "") table[8] = resultSuccessImageUrl;
        if (resultFailImageUrl != "") table[9] = resultFailImageUrl;
    }

    public void ShowResultPanel(int status, int getStar, bool isCanNextQuestion, Action nextQuestion, int isShowButton, Action share)
    {
        if (this == null) return;
        Dictionary<object, object> table = StarTable(status, getStar, isCanNextQuestion, nextQuestion);
        AddPictures(table);
        table[23] = isShowButton;
        if (share != null) table[24] = share;
        PanelManager.ShowPanel("LessonCompleteNewPanel2", null, table);
    }

    public void ShowResultPanel(GameResultInfo info)
    {
        if (this == null) return;
        Dictionary<object, object> table = ResultTable(info.getStar);
        HostCoins.AddButtons(table, info.status);
        AddPictures(table);
        if (Dialog == GameDialog.PianoClassDialogPanel) table[19] = 0;
        if (!info.IsPlayedScore)
        {
            PanelManager.ShowPanel("LessonCompleteNewPanel2", null, table);
            return;
        }
        table["isShowShare"] = info.isShowShare;
        table["isShowPlayBgMusic"] = info.isShowPlayBgMusic;
        table["resultPanelParent"] = info.resultPanelParent;
        table["BtnOnClickCallBack"] = (Action<int>)(button =>
        {
            if (button >= Again) isResultOpen = false;
            info.BtnOnClickCallBack?.Invoke(button);
        });
        table["score"] = info.score;
        table["rhythmRightPercent"] = info.rhythmRightPercent;
        table["pitchRightPercent"] = info.pitchRightPercent;
        table["OnShowResultComplete"] = info.OnShowResultComplete;
        PanelManager.ShowPanel("PianoResultRankPanel", info.resultPanelParent == null ? null : info.resultPanelParent.Transform, table);
    }

    public void showResultDialog(int status)
    {
        Dictionary<object, object> table = ResultTable(0);
        foreach ((object key, object value) in DialogTable(status)) table[key] = value;
        AddPictures(table);
        bool isUsual = ApplicationData.Instance.instrumentType == InstrumentType.enlightenment || Dialog == GameDialog.PianoClassDialogPanel;
        PanelManager.ShowPanel(isUsual ? "LessonCompleteNewPanel2" : DialogName, null, table);
    }

    public void ShowResult2021(GameResultInfo info)
    {
        Dictionary<object, object> table = ResultTable(info.status == 0 ? 1 : 2);
        table[2] = info.status == 0 ? "真棒！" : "继续努力呦！";
        PanelManager.ShowPanel("LessonCompleteNewPanel2", null, table);
    }

    public void ShowRecordTipPanel() => PanelManager.ShowPanel("RecordTipPanel", Transform.Parent, new Dictionary<object, object>
    {
        ["onThinkAgainCall"] = (Action)(() => onThinkAgain?.Invoke()),
        ["onRecordBeginCall"] = (Action)(() => onBeginRecord?.Invoke()),
        ["show_type"] = 1,
    });
}
