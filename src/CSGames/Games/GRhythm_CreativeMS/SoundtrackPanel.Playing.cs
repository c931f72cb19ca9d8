using com.quorble.BGT.structs;

namespace CSGames;

// Playing the work, and showing it once it is finished.
public sealed partial class SoundtrackPanel
{
    const float LeadIn = 0.012f;

    [TemplateField] Image beatingBrodImg;
    [TemplateField] Sprite[] beatingBrodSpriteList;

    Showing showing;
    int[] measureTimesList;
    float startPlayAudiooffsetX;
    bool _isPlaying, isMidiTurnOn, isMidiTrackChanged;

    public bool isShowResult => showing is { IsOn: true };

    public bool isPlaying() => _isPlaying;

    public void PlayOrPause(bool play)
    {
        if (play)
        {
            Hush();
            msLayer.Play();
            _creativeMSPlayer.Play(isShowResult ? 0 : msLayer.curPlayTime);
        }
        else
        {
            msLayer.Pause();
            _creativeMSPlayer.Stop();
        }
        topController.SetPlayButtonStatus(play);
        _isPlaying = play;
    }

    void PlayChoices()
    {
        if (!track.HasMelody && !isShowResult) return;
        ApplyMelody();
        ResetAudioPlayerData(withBackground: false);
        PlayOrPause(true);
        ShowChoices();
    }

    void ApplyMelody()
    {
        isMidiTurnOn = track.HasMelody && track.curMidiPresetId >= 1;
        if (isMidiTurnOn) _creativeMSPlayer.ChangeMidiPreset(track.curMidiPresetKey);
        _creativeMSPlayer.TurnOnMidiPlayer(isMidiTurnOn);
    }

    void ResetAudioPlayerData(bool withBackground)
    {
        if (!isMidiTrackChanged) return;
        isMidiTrackChanged = false;
        _creativeMSPlayer.clearAudioTrack();
        if (withBackground && bgMusicPath != "") _creativeMSPlayer.addAudioTrackName(bgMusicPath);
        int[] measures = [.. Enumerable.Range(0, Math.Min(track.MeasureCount, measureTimesList.Length))
            .Where(i => File.Exists(track.ClipOf(i)))];
        if (!Steps.HasEffects || measures.Length == 0) return;
        _creativeMSPlayer.addAudioTrackNameArr1(Array.ConvertAll(measures, track.ClipOf),
            Array.ConvertAll(measures, i => measureTimesList[i]));
    }

    void JumpEmptyMeasure()
    {
        BeatRender first = Array.Find(msLayer.getTrackRender(0).beatRenderArr, beat => beat.isEmpty != 1);
        startPlayAudiooffsetX = Math.Abs(first.beatOffsetWidth / msLayer.TotalWidth) - LeadIn;
        msLayer.SetProgress(startPlayAudiooffsetX);
    }

    void ONGameOverEvent()
    {
        PlayOrPause(false);
        msLayer.SetProgress(startPlayAudiooffsetX);
        if (!isShowResult)
        {
            PlayOrPause(true);
            return;
        }
        _creativeMSPlayer.clearAudioTrack();
        track.ForgetMelody();
        playMode = SoundtrackStep.Melody;
        EndShowing();
        _creativeMSGame.ShowResult(_msString);
    }

    void ONBeatCollisionEvent(int microBeatIndex, int[] unused)
    {
        if (isMidiTurnOn) return;
        int count = msLayer.getBeatIndexWithMicroBeatIndex(microBeatIndex, out int[] tracks, out _, out int[] beats);
        int at = count == 0 ? -1 : Array.IndexOf(tracks, 0, 0, count);
        if (at >= 0) _creativeMSPlayer.PlayBeatMidi(msLayer.getBeatRender(0, beats[at]), -1, false);
    }

    void OnMNLayerScrollViewChangedEvent(float offset)
    {
        stageWarpContent.content.Object.setPositionX(offset);
        msLayer.onScrollValueChange = null;
    }

    void BeginShowing()
    {
        showing.Begin();
        isMidiTrackChanged = true;
        ResetAudioPlayerData(withBackground: true);
        ShowChoices();
        Say(Tip.Appreciation, () => showing.Clap(PlayFinishedProductExhibition));
    }

    void PlayFinishedProductExhibition()
    {
        msLayer.SetProgress(0);
        PlayChoices();
    }

    void EndShowing()
    {
        if (!isShowResult) return;
        showing.End();
        SetDoneBtnState();
    }
}
