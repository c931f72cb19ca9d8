namespace CSGames;

// The result panels are drawn by scripts. They get a table with small numbers as keys and report the button by its index; 2 is "again".
public sealed partial class HomeWorkScene
{
    const int Again = 2;
    static readonly int[] keyboardGames = [74, 75, 76, 78, 79, 81, 82, 83, 84, 85];
    static readonly int[] literacyGames = [18, 19, 20, 21, 22, 23, 24, 25, 26, 47, 58, 60, 61, 62, 64, 100];

    /// <summary>What all result panels are told.</summary>
    Dictionary<object, object> ResultTable(object stars)
    {
        isResultOpen = true;
        return new()
        {
            [1] = stars,
            [5] = (Action<int>)OnPanelButton,
            [10] = totalIntegralCount,
            [11] = maxCurrencyCount,
            [12] = instrumentType,
            [13] = hasIntegral,
            // Called later, when the total may have grown.
            [14] = (Action<SceneObject>)(label => IntegralDataHandle.CountUp(label, totalIntegralCount - maxCurrencyCount, totalIntegralCount)),
            [15] = "HomeWorkScene",
            [18] = 1,
        };
    }

    void AddUsual(Dictionary<object, object> table, int status)
    {
        table[3] = status == 0 ? "继续学习" : "跳过学习";
        table[4] = "再来一次";
        table[7] = 1;
        if (resultSuccessImageUrl != "") table[8] = resultSuccessImageUrl;
        if (resultFailImageUrl != "") table[9] = resultFailImageUrl;
    }

    void OnPanelButton(int button)
    {
        PanelManager.PopPanel();
        if (this == null) return;
        if (button == Again) replay();
        else CSceneManager.BackScene();
    }

    public void ShowResultPanel(int status, int getStar, bool isCanNextQuestion, Action nextQuestion, int isShowButton, Action share)
    {
        if (this == null) return;
        Dictionary<object, object> table = ResultTable(Math.Min(getStar, 3));
        // As long as questions follow, the game is neither passed nor failed: this one was answered right.
        AddUsual(table, isCanNextQuestion ? 0 : status);
        table[10] = totalIntegralCount + maxCurrencyCount;
        if (keyboardGames.Contains(gameType)) table[19] = 0;
        table[20] = isCanNextQuestion;
        table[21] = (Action)(() =>
        {
            isResultOpen = false;
            nextQuestion?.Invoke();
        });
        table[22] = isShowTips;
        table[23] = isShowButton;
        if (share != null) table[24] = share;
        PanelManager.ShowPanel("LessonCompleteNewPanel2", null, table);
    }

    public void ShowResultPanel(GameResultInfo info)
    {
        if (this == null) return;
        Dictionary<object, object> table = ResultTable(info.getStar);
        AddUsual(table, info.status);
        if (keyboardGames.Contains(gameType)) table[19] = 0;
        if (info.ResulType != 1)
        {
            PanelManager.ShowPanel("LessonCompleteNewPanel2", null, table);
            return;
        }
        table["isShowShare"] = info.isShowShare;
        table["isShowPlayBgMusic"] = info.isShowPlayBgMusic;
        table["resultPanelParent"] = info.resultPanelParent;
        table["BtnOnClickCallBack"] = info.BtnOnClickCallBack;
        table["score"] = info.score;
        table["rhythmRightPercent"] = info.rhythmRightPercent;
        table["pitchRightPercent"] = info.pitchRightPercent;
        table["OnShowResultComplete"] = info.OnShowResultComplete;
        PanelManager.ShowPanel("PianoResultRankPanel", info.resultPanelParent == null ? null : info.resultPanelParent.Transform, table);
    }

    public void showResultDialog(int status)
    {
        (string text, string voice) = status switch
        {
            0 => ("恭喜你成功完成该练习", successAudio),
            1 => ("啊哦，时间用完了哦", timeOutAudio),
            4 => ("啊啊哦,没有通过哦", runOutAudio),
            _ => ("啊啊哦,次数用完了哦", runOutAudio),
        };
        Dictionary<object, object> table = ResultTable(status == 0 ? 1 : 2);
        AddUsual(table, status);
        table[2] = "亲爱的同学\n" + text;
        if (voice != "") table[6] = voice;
        bool isUsual = ApplicationData.Instance.instrumentType == InstrumentType.enlightenment || keyboardGames.Contains(gameType);
        PanelManager.ShowPanel(
            isUsual ? "LessonCompleteNewPanel2" : literacyGames.Contains(gameType) ? "LiteracyClassResultPanel" : "DialogPanel",
            null,
            table);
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
