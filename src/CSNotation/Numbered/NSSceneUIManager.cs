using CSAppScripts;
using StageEngine;
using StgComm;

namespace CSNotation;

/// <summary>The bar and the buttons around a numbered score of the library.</summary>
public sealed class NSSceneUIManager : NumberedScene, IInterruptible
{
    const float SlideSeconds = 0.5f, HiddenY = 70;

    [TemplateField] UiRect topContentNodeTrans;
    [TemplateField] Text titleLb;
    [TemplateField] Sprite pauseSp, playSp;
    [TemplateField] Image playBtnImg;

    bool isPlaying;

    protected override void OnFirstFrame()
    {
        base.OnFirstFrame();
        titleLb.Value = StavePracticeData.Instance.scoreName;
        ResultData.Instance.onClosePanelCallback = OnResetBtnClick;
    }

    protected override void OnDestroyed() => ResultData.Instance.onClosePanelCallback = null;

    /// <summary>The result panel begins a run too.</summary>
    protected override void OnFrame()
    {
        if (!isPlaying && (nsPractice.isCountingDown || nsPractice.IsPlaying)) ShowPlaying(true);
    }

    public void OnPlayAndStopClick()
    {
        if (isPlaying) nsPractice.BranchPause();
        else nsPractice.BranchPlay();
        ShowPlaying(!isPlaying);
    }

    void IInterruptible.Interrupt()
    {
        if (isPlaying) OnPlayAndStopClick();
    }

    public void OnResetBtnClick()
    {
        nsPractice.BranchPause();
        nsPractice.Reset();
        ShowPlaying(false);
    }

    public void OnTunerClick()
    {
        nsPractice.BranchPause();
        ShowPlaying(false);
        CSceneManager.Open("KalimbaTunerScene");
    }

    void ShowPlaying(bool playing)
    {
        isPlaying = playing;
        playBtnImg.Sprite = playing ? pauseSp : playSp;
        if (playing) HideTopContentNodeTrans();
        else ShowTopContentNodeTrans();
    }

    public void ShowTopContentNodeTrans() => SlideBarTo(0);
    public void HideTopContentNodeTrans() => SlideBarTo(HiddenY);

    void SlideBarTo(float y)
    {
        Tween.Complete(topContentNodeTrans);
        Tween.MoveAnchoredY(topContentNodeTrans, y, SlideSeconds);
    }
}
