/*
 * Shows one packaged score in five kinds of sheet and three layouts, with two indices as its
 * state. The buttons move an index on and run Show, which loads the score again and then lays it
 * out.
 */
using StageEngine;
using StgComm;
using StgUtils;

namespace MultiScore;

/// <summary>The workbench of scores with several tracks: every kind of sheet in every layout, and a picture of it.</summary>
public sealed class MultiScoreBench : Component
{
    static readonly (string Name, ScoreType Type, int Track)[] Sheets =
    [
        ("钢琴", ScoreType.MusicalNotation, -1),
        ("吉他", ScoreType.GuitarTabs, -1),
        ("简谱", ScoreType.NumberedNotation, 1),
        ("鼓", ScoreType.JazzDrum, 4),
        ("和弦", ScoreType.ChordTabs, 0),
    ];
    /// <summary>
    /// The same number indexes these names and is cast to ShowMode, so they must stay in the order
    /// of that enum.
    /// </summary>
    static readonly string[] ModeNames = ["横向", "分行", "分页"];

    [TemplateField] MultiScoreLayer msLayer;
    [TemplateField] Text status;
    int sheet, mode = 1;

    static string ScorePath => Platform.PackagedFolder + "/bgt/band.bgt";

    protected override void OnCreated() => ScreenResolution.setOrientation(false);
    protected override void OnFirstFrame() => Show();

    void Show()
    {
        msLayer.initData(ScorePath, null, 0, true, 0);
        msLayer.initUI((ShowMode)mode, Sheets[sheet].Type, Sheets[sheet].Track, true, true);
        if (msLayer.HasLines) msLayer.SetTitle(msLayer.musicScoreRender.title);
        status.Value = Sheets[sheet].Name + " · " + ModeNames[mode];
    }

    public void OnSheet()
    {
        // The remainder leads from the last sheet back to the first: at index 4 of five, (4 + 1) %
        // 5 gives 0.
        sheet = (sheet + 1) % Sheets.Length;
        Show();
    }

    public void OnMode()
    {
        mode = (mode + 1) % ModeNames.Length;
        Show();
    }

    public void OnPlay()
    {
        if (msLayer.IsRun == 1) msLayer.Pause();
        else msLayer.Play();
    }

    public void OnCapture() => MNCaptureTools.Capture(ScorePath, msLayer.musicScoreRender.title, "钢琴伴奏", "小乐队", path =>
    {
        // The picture may be ready only after the scene was left, so the component is checked
        // before its text is touched.
        if (this != null) status.Value = path == null ? "没有保存" : Path.GetFileName(path);
    });

    public void OnBack() => CSceneManager.BackScene();
}
