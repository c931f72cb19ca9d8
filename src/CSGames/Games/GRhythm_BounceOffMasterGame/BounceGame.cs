/*
 * Wraps a BounceField for use without a host: it passes commands on to the field and turns its end
 * into a call of the result callback. As a mini-game it reports as soon as the round ends;
 * otherwise the field's panel is shown and the report waits for one of its buttons. Play and pause
 * go through the static Status, which all living fields share.
 */
using static CSGames.BounceOffMasterGameStatus;

namespace CSGames;

/// <summary>The defence of the beach without a host: it has its own result panel and reports to a callback.</summary>
public sealed class BounceGame : Component
{
    public bool isMiniGame;
    public SceneObject pauseBtnObj;

    MusicalBasisGameResultCallback resultCallback;

    BounceField Field => Get<BounceField>();

    public static BounceGame Create()
    {
        SceneObject copy = Copy(LittleGameAssetsTools.Load<SceneObject>("GWait_RhythmPressClockNew2/Prefabs/BouncePrefab"));
        copy.Active = false;
        return copy.Get<BounceGame>();
    }

    protected override void OnCreated()
    {
        Field.Ended = OnEndGame;
        // The button decides what is reported: replay counts as not passed, continue as passed.
        Field.Replaying = () => Leave(hasPassed: false);
        Field.Continuing = () => Leave(hasPassed: true);
    }

    public void setData(string material) => Field.setData(material);
    public void registerGameResultCallback(MusicalBasisGameResultCallback callback) => resultCallback = callback;
    public void setInLiveMode(int mode) => Field.inLiveMode = mode;
    public void BranchPlay() => BounceField.SetPlaying(true);
    public void BranchPause() => BounceField.SetPlaying(false);
    public void OnReplayGame() => Field.OnReplayGame();
    public void OnContinueGame() => Field.OnContinueGame();
    public void OnChangeGutar() => Field.ChangeInstrument(InstrumentType.guitar);
    public void OnChangeUklele() => Field.ChangeInstrument(InstrumentType.ukulele);

    /// <summary>
    /// Anything but Playing turns to Playing, so the first click in Prepare starts the game; after
    /// End it has no effect.
    /// </summary>
    public void OnPauseClick() => BounceField.SetPlaying(BounceField.Status != Playing);

    void OnEndGame(BounceOffMasterGameOver over)
    {
        if (pauseBtnObj != null) pauseBtnObj.Active = false;
        if (isMiniGame) Report(over == BounceOffMasterGameOver.Passed);
        else Field.ShowResultPanel(over);
    }

    void Leave(bool hasPassed)
    {
        Report(hasPassed);
        if (pauseBtnObj != null) pauseBtnObj.Active = true;
    }

    void Report(bool hasPassed)
    {
        // Before any round has ended there is no data, and zeros with the present replay count are
        // sent.
        BounceOffMasterGameData data = Field.gameOverData ?? new(0, 0, Field.replayNum, 0);
        var summary = new JsonObject
        {
            ["ReplayNum"] = data.replayNum,
            ["percentage"] = data.percentage,
            ["time_consumed"] = data.time_consumed,
        };
        resultCallback?.Invoke(hasPassed ? 0 : 2, 0, 0, hasPassed ? 1 : 0, 1, hasPassed ? 0 : -1, summary.ToJsonString(), "", -1, 0);
    }
}
