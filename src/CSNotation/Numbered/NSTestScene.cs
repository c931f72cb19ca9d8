using StageEngine;

namespace CSNotation;

/// <summary>The workbench of numbered notation.</summary>
public sealed class NSTestScene : NumberedScene
{
    [TemplateField] InputField trackInput;

    public void onTrackButtonClick()
    {
        if (int.TryParse(trackInput.Value, null, out int track)) nsLayer.ChangeTrack(track);
    }

    public void onPlayButtonClick() => nsPractice.BranchPlay();
    public void onPauseButtonClick() => nsPractice.BranchPause();
    public void onResetButtonClick() => nsPractice.Reset();
    public void onBackButtonClick() => OnBackBtnClick();
}
