namespace CSGames;

/// <summary>What the service is told about the scores of a material.</summary>
public interface IStageRecord
{
    void Begin(int stages, int gameType, string gameId);
    /// <param name="attempt">Counted from 0. Only the first three keep an entry of their own.</param>
    void Note(int attempt, float rate, float seconds);
    void Mark(int stage, bool isPassed);
}

/// <summary>Leads through the scores of a material, keeps the record of them, and knows how it ends.</summary>
public sealed class StageRun<TRecord> where TRecord : IStageRecord, new()
{
    const int NotPassed = 2;

    readonly int count, gameType;
    readonly string gameId;
    int attempts;

    public StageRun(int count, float passRate, int gameType, string gameId, int moreAttempts = 2)
    {
        (this.count, this.gameType, this.gameId) = (count, gameType, gameId);
        Order = new(count, passRate, moreAttempts);
        NewRecord();
    }

    public StageOrder Order { get; }
    public TRecord Record { get; private set; }
    /// <summary>The record as it was when a rate was last noted.</summary>
    public string Json { get; private set; } = "";
    /// <summary>The last one noted: of a score, or at the end of more than two the part of them that was passed.</summary>
    public float Rate { get; private set; }
    public int Stars => Rate > 0.6f ? 3 : Rate > 0.1f ? 2 : 1;
    /// <summary>For the result. Without a pass rule nobody fails.</summary>
    public int Status { get; private set; }

    void NewRecord()
    {
        (attempts, Record) = (0, new());
        Record.Begin(count, gameType, gameId);
    }

    public void Note(float rate, float seconds = 0)
    {
        Rate = rate;
        Record.Note(attempts++, rate, seconds);
        Json = BirdRecords.ToJson(Record);
    }

    /// <summary>Ends a score under the pass rule. False when it was the last; else <see cref="Order"/> says which one follows.</summary>
    public bool GoOn(bool isPassed, float rate, float seconds = 0)
    {
        Note(rate, seconds);
        if (Order.GoOn(isPassed))
        {
            // Of two scores each has a record of its own.
            if (!Order.IsRetry && count == 2) NewRecord();
            return true;
        }
        if (count > 2) Note(Order.Share, seconds);
        Status = Order.IsPassed ? 0 : NotPassed;
        return false;
    }
}
