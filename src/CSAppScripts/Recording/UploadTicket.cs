namespace CSAppScripts;

/// <summary>The service's leave to store one file, and what is said when it is shared.</summary>
public sealed record UploadTicket(string Key, string Token, string ShareContent, string Cover, string ShareUrl, string Title)
{
    /// <summary>Never the token.</summary>
    public override string ToString() => $"{Key} {ShareUrl}";
}

/// <summary>A ticket as six texts; all null when there is none.</summary>
public delegate void UploadTokenCallback(string key, string token, string shareContent,
    string shareCoverUrl, string shareUrl, string title);
