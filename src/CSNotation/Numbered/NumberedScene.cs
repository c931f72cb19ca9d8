using CSAppScripts;
using StageEngine;
using StgComm;
using StgUtils;

namespace CSNotation;

/// <summary>A scene that shows the score to be practised in numbered notation, over the whole screen.</summary>
public abstract class NumberedScene : Component
{
    [TemplateField] protected NumberedScorePractice nsPractice;

    protected NumberedScoreLayer nsLayer => nsPractice.numberedScoreLayer;

    protected override void OnCreated() => ScreenResolution.setOrientation(false);

    protected override void OnFirstFrame()
    {
        nsPractice.initAudioWarp();
        nsPractice.initData(StavePracticeData.Instance.bgt_url, StavePracticeData.Instance.mp3_url2, "");
        nsPractice.resetShowStyle(NumberedScorePractice.NSShowStyle.MusicScore);
        nsLayer.enableSelectBeat = true;
    }

    public void OnBackBtnClick() => CSceneManager.BackScene();
}
