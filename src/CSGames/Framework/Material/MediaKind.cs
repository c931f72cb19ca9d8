namespace CSGames;

public enum MediaKind { Words, Picture, Sound }

public static class MediaText
{
    /// <summary>What a text of the material stands for. Cameras and recorders write their endings in capitals.</summary>
    public static MediaKind KindOf(string text)
    {
        bool Has(string ending) => text.Contains(ending, StringComparison.OrdinalIgnoreCase);
        return Has(".mp3") ? MediaKind.Sound : Has(".jpeg") || Has(".jpg") || Has(".png") ? MediaKind.Picture : MediaKind.Words;
    }
}
