/*
 * Connects a BounceField with the mini-game host: the host's play and pause set the field's state,
 * and the field's end becomes a GameResultInfo. A first loss offers a restart; a later one is
 * final.
 */
namespace CSGames;

/// <summary>The defence of the beach as a mini-game; its host shows the result.</summary>
public sealed class BounceOffMasterMain : LittleGameBase
{
    int resultCunt;

    BounceField Field => Get<BounceField>();

    public static BounceOffMasterMain Create() => CreateHidden<BounceOffMasterMain>("GRhythm_BounceOffMasterGame/Prefabs/Prefabs/BounceOffMasterPrefab");

    protected override void OnCreated()
    {
        Field.Ended = OnEndGame;
        Field.Replaying = Field.Continuing = () => SetIsHidePauseButton(false);
    }

    /// <summary>
    /// Forgets the losses, so that the next visit has its second try again.
    /// </summary>
    protected override void OnLeft() => resultCunt = 0;

    protected override void _InitData(JsonNode node) => Field.Take(Material);
    protected override void _BranchPlay()
    {
        // The field takes the ear before the state becomes Playing, since its frames listen from
        // then on.
        Field.TakeEar();
        OnStartPlayGame();
    }

    protected override void _BranchPause() => OnPausePlayGame();

    public void setData(string material) => Field.setData(material);
    public void setInLiveMode(int mode) => Field.inLiveMode = mode;
    public void OnReplayGame() => Field.OnReplayGame();
    public void OnContinueGame() => Field.OnContinueGame();
    public void OnChangeGutar() => Field.ChangeInstrument(InstrumentType.guitar);
    public void OnChangeUklele() => Field.ChangeInstrument(InstrumentType.ukulele);
    public void OnStartPlayGame() => BounceField.SetPlaying(true);
    public void OnPausePlayGame() => BounceField.SetPlaying(false);

    void OnEndGame(BounceOffMasterGameOver over)
    {
        SetIsHidePauseButton(true);
        logError("百分率：" + Field.gameOverData.percentage);
        GameResultInfo result = ResultOf(0, null);
        if (over == BounceOffMasterGameOver.Failed)
        {
            // The first loss gives 0 stars and Restart as the next question; from the second on
            // there is 1 star and no further try.
            bool isFirst = resultCunt++ == 0;
            result.getStar = result.integral = isFirst ? 0 : 1;
            if (isFirst) (result.nextQusetion, result.isSecondTry) = (Restart, true);
        }
        GameEnd(result);
    }

    void Restart()
    {
        SetIsHidePauseButton(false);
        // Needed before playing: the state is still End, which SetPlaying refuses to change until
        // InItData has set Prepare.
        Field.InItData();
        OnStartPlayGame();
    }
}
