using System.Globalization;
using CSAppScripts;
using StageEngine;
using StgComm;
using StgUtils;

namespace CSNotation;

/// <summary>The title and the buttons around a djembe practice outside a lesson.</summary>
public abstract class DjembeScreen : Component, IInterruptible
{
    /// <summary>As far as the buttons know; the practice tells of no pause.</summary>
    [NotCopied] public bool bPlaying;

    [TemplateField] protected DrumDjembePractice drumStavePractice;
    [TemplateField] protected Text titleText;
    [TemplateField] SceneObject playImgObj, pauseImgObj;

    protected string bgtUrl, bgMusicUrl, videoUrl;
    protected int showType;

    protected override void OnCreated()
    {
        Platform.NeverSleep = true;
        ScreenResolution.setOrientation(false);
        (drumStavePractice.onGameOver, drumStavePractice.onGamePlayAgain) = (onGameOver, onGameAgain);
    }

    void IInterruptible.Interrupt()
    {
        if (bPlaying) onCtrl();
    }

    /// <summary>Takes what the loading screen has prepared.</summary>
    protected void ReadScore()
    {
        StavePracticeData data = StavePracticeData.Instance;
        (titleText.Value, videoUrl) = (data.scoreName ?? "", data.video_url);
        if (string.IsNullOrEmpty(data.scoreId)) return;
        _ = int.TryParse(CSceneManager.GetStrParams("show_type"), CultureInfo.InvariantCulture, out showType);
        (bgtUrl, bgMusicUrl) = (data.bgt_url, DrumPractice.BackingOf(data));
    }

    protected virtual void ShowPlaying(bool isPlaying)
    {
        bPlaying = pauseImgObj.Active = isPlaying;
        playImgObj.Active = !isPlaying;
    }

    public void onCtrl()
    {
        if (!bPlaying && !drumStavePractice.MayBegin) return;
        ShowPlaying(!bPlaying);
        if (bPlaying) drumStavePractice.BranchPlay();
        else drumStavePractice.BranchPause();
    }

    public void onGameAgain() => ShowPlaying(true);
    public virtual void onGameOver() => ShowPlaying(false);
    public void onBack() => CSceneManager.BackScene();
}
