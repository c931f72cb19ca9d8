namespace CSAppScripts;

/// <summary>After NeedsLogin the line is good, but trying again does not help: the service takes films for an account only.</summary>
public enum UploadOutcome { Uploaded, NoFile, NoToken, NeedsLogin, Failed }

/// <summary>A film's question for the ticket to store it.</summary>
/// <param name="id">The same in all its repeats.</param>
/// <param name="signsGuestsIn">As in the <see cref="UploadPlan"/>.</param>
sealed class TicketQuestion(string id, bool signsGuestsIn)
{
    public string Id => id;
    public bool SignsGuestsIn => signsGuestsIn;
    /// <summary>How the upload ends when there is no ticket.</summary>
    public UploadOutcome Refusal { get; set; } = UploadOutcome.NoToken;
}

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
    /// <summary>Its screen itself answers to <see cref="UploadOutcome.NeedsLogin"/>, and words would lie over the sign-in.</summary>
    public bool SignsGuestsIn { get; init; }
    /// <summary>A voice asks the child to wait.</summary>
    public bool Speaks { get; init; } = true;
    /// <summary>The material under which the statistics hear of success or failure; null tells them nothing.</summary>
    public string StatisticsId { get; init; }
}
