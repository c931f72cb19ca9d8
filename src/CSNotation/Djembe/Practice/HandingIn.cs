using CSAppScripts;

namespace CSNotation;

/// <summary>What differs between the drum views when a run or its film is handed in.</summary>
public sealed record HandingIn
{
    /// <summary>Whether an edition that has no coins takes results.</summary>
    public Func<Appersion, bool> IsTakenIn { get; init; } = _ => true;
    /// <summary>The answer to a plain result may bring a coupon.</summary>
    public bool TakesCoupons { get; init; }
    /// <summary>A step of a sequence is sent with the usual fields when its host builds none.</summary>
    public bool SendsStepUnasked { get; init; }
    /// <summary>Who finishes without an upload gives the recording up.</summary>
    public bool ForgetsFilm { get; init; }
}
