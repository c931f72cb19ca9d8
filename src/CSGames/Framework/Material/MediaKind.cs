namespace CSGames;

public enum MediaKind { Words, Picture, Sound }

public static class MediaText
{
    /// <summary>What a text of the material stands for.</summary>
    public static MediaKind KindOf(string text) =>
        text.Contains(".mp3") ? MediaKind.Sound
        : text.Contains(".jpeg") || text.Contains(".jpg") || text.Contains(".png") ? MediaKind.Picture
        : MediaKind.Words;
}
