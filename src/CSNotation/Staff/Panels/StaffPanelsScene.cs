/*
 * Opens a score in the staff layer for listening and leads to the track and reverb panels.
 * Switches of the track panel come back here: `Hear` turns a voice on or off, `ShowChosenTracks`
 * has the layer combine the tracks that are marked as shown.
 */
using CSNotation;
using StageEngine;
using StgComm;
using StgUtils;

/// <summary>The workbench of the staff that judges on its own, with its voices, its two panels and the font of symbols.</summary>
public sealed class StaffPanelsScene : Component
{
    [TemplateField] MusicalNotationLayer mnLayer;
    [TemplateField] MNTrackPanel trackPanel;
    [TemplateField] MNReverbPanel reverbPanel;

    protected override void OnCreated() => ScreenResolution.setOrientation(false);

    protected override void OnFirstFrame()
    {
        mnLayer.isNolinear = 1;
        mnLayer.initData(Platform.PackagedFolder + "/bgt/staffSigns.bgt", "", "");
        mnLayer.setGameMode(MNGameMode.Listen);
    }

    public void OnReverb() => reverbPanel.Object.Active = true;
    public void OnTracks() => trackPanel.showWithData(mnLayer.trackSettingsArr, Hear, (_, _) => ShowChosenTracks());
    public void OnBack() => CSceneManager.BackScene();

    void Hear(int track, bool isOn)
    {
        if (isOn) mnLayer._turnOnTrack(track, -1);
        else mnLayer._turnOffTrack(track, -1);
    }

    void ShowChosenTracks()
    {
        // The panel has already changed the flags. Tracks 0 and 2 shown give 0 and 2; track 2
        // alone gives 2 and -1, as the second search starts behind the first find and comes up
        // empty.
        mnLayer.curTrackIndex = Array.FindIndex(mnLayer.trackSettingsArr, track => track.isShow);
        mnLayer.combineTrackIndex = Array.FindIndex(mnLayer.trackSettingsArr, mnLayer.curTrackIndex + 1, track => track.isShow);
        mnLayer.combineTrack();
    }
}
