namespace CSGames;

// When a round is over, and the next one begins.
public abstract partial class LittleGameBase
{
    /// <summary>A panel or the next game follows the round's result: no play button wakes this one until a round or question begins.</summary>
    [NotCopied]
    public bool IsRoundOver
    {
        get => field && !reading.IsLeftToChild;
        protected set;
    }

    /// <summary>When it is played on after its end, this game hands its result over again.</summary>
    protected virtual bool RepeatsResult => false;

    /// <summary>For hosts, which alone know what follows a result. It may still be on its way.</summary>
    public static void SetRoundOver(int gameType, bool isOver) =>
        On(gameType, game => game.IsRoundOver = isOver);

    /// <summary>
    /// What follows a result is shown at once; after homework, when the child has read that it was taken, and after another film, when
    /// that was sent.
    /// </summary>
    public static void ShowWhenRead(int gameType, Action show) => ShowsAfterRound(gameType)(show);

    /// <summary>
    /// The same for what waits for an answer first. Nothing is shown of a round whose film the child has meanwhile given up for another.
    /// </summary>
    public static Action<Action> ShowsAfterRound(int gameType) =>
        GetCurrGame(gameType) is { } game ? game.reading.Show : show => show();

    /// <summary>What the panel's buttons lead to begins with new data, or here.</summary>
    void BeginByButtons(GameResultInfo result)
    {
        if (result.nextQusetion is { } next) result.nextQusetion = () =>
        {
            IsRoundOver = false;
            next();
        };
        if (result.BtnOnClickCallBack is { } pressed) result.BtnOnClickCallBack = button =>
        {
            if (button >= ResultPanel.AgainButton) IsRoundOver = false;
            pressed(button);
        };
    }
}
