namespace CSGames;

public enum MediaKind { Words, Picture, Sound }

public static class MediaText
{
    /// <summary>What a text of the material stands for. Cameras and recorders write their endings in capitals.</summary>
    public static MediaKind KindOf(string text)
    {
        bool Has(string ending) => text.Contains(ending, StringComparison.OrdinalIgnoreCase);
        if (Has(".mp3")) return MediaKind.Sound;
        if (Has(".jpeg") || Has(".jpg") || Has(".png")) return MediaKind.Picture;
        // These only at the end: a host may be called www.aachen.de.
        return Path.GetExtension(text.Split('?')[0].TrimEnd()).ToLowerInvariant() switch
        {
            ".m4a" or ".wav" or ".aac" or ".ogg" or ".wma" => MediaKind.Sound,
            ".webp" or ".gif" or ".bmp" => MediaKind.Picture,
            _ => MediaKind.Words,
        };
    }
}
