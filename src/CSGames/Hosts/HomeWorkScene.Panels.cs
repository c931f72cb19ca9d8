/*
 * Turns a finished result into the panel or dialog the child sees: the methods take a base panel,
 * add the homework's success and fail pictures where wanted, and pick how it is shown.
 */
namespace CSGames;

public sealed partial class HomeWorkScene
{
    ResultPanel WithPictures(ResultPanel panel) => panel with { Pictures = (resultSuccessImageUrl, resultFailImageUrl) };

    public void ShowResultPanel(GameResultInfo info)
    {
        if (this == null) return;
        ResultPanel panel = WithPictures(PanelOf(info));
        // A played score gets the panel with score, which also receives the button's callback.
        if (info.IsPlayedScore) panel.ShowWithScore(info, info.BtnOnClickCallBack);
        else panel.Show();
    }

    public void showResultDialog(int status)
    {
        // Enlightenment instruments and piano-class games share the usual dialog; the rest open
        // the one that DialogName gives.
        bool isUsual = ApplicationData.Instance.instrumentType == InstrumentType.enlightenment
            || Dialog == GameDialog.PianoClassDialogPanel;
        WithPictures(WordsFor(status)).ShowWords(isUsual ? ResultPanel.Usual : DialogName);
    }

    public void ShowResult2021(GameResultInfo info) =>
        (PanelOf(info) with { Words = info.status == 0 ? "真棒！" : "继续努力呦！" }).ShowWords(ResultPanel.Usual);

    public void ShowRecordTipPanel() => PanelManager.ShowPanel("RecordTipPanel", Transform.Parent, new Dictionary<object, object>
    {
        ["onThinkAgainCall"] = (Action)(() => onThinkAgain?.Invoke()),
        ["onRecordBeginCall"] = (Action)(() => onBeginRecord?.Invoke()),
        ["show_type"] = 1,
    });
}
