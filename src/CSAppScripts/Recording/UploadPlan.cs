namespace CSAppScripts;

public enum UploadOutcome { Uploaded, NoFile, NoToken, Failed }

/// <summary>What differs from one upload of a <see cref="Take"/> to another.</summary>
/// <param name="Owner">Nothing is called back once this is destroyed.</param>
public sealed record UploadPlan(object Owner)
{
    public string TokenCall { get; init; } = UploadChain.TokenCall;
    public Dictionary<string, string> TokenFields { get; init; }
    /// <summary>Asks for the ticket in place of the two above; answers null when it got none, and has told the child then.</summary>
    public Action<Action<UploadTicket>> AskTicket { get; init; }
    /// <summary>The file is there and the work begins: time for an overlay.</summary>
    public Action Starting { get; init; }
    /// <summary>From 0 to 1.</summary>
    public Action<float> Progress { get; init; }
    /// <summary>What the child is told of a failure, in place of the usual words.</summary>
    public string Failure { get; init; }
    /// <summary>A voice asks the child to wait.</summary>
    public bool Speaks { get; init; } = true;
    /// <summary>The material under which the statistics hear of success or failure; null tells them nothing.</summary>
    public string StatisticsId { get; init; }
}
