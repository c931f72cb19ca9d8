namespace CSGames;

/// <summary>One step of a play-along material.</summary>
/// <param name="Tempo">Quarters a minute; 0 for the score's own.</param>
/// <param name="Json">For what only one game reads.</param>
public sealed record PlayAlongPart(int Mode, int Tempo, string VideoUrl, string AudioUrl, string SlowMusicUrl, JsonNode Json)
{
    public const int Video = 1, Demonstration = 2, Waiting = 3, PlayAlong = 4, Prompt = 5;

    /// <summary>The score, played once as it is written.</summary>
    public static readonly PlayAlongPart Plain = new(PlayAlong, 0, "", "", "", null);

    public bool HasVideo => Mode is Video or Demonstration;
    public bool HasStaff => Mode is Demonstration or Waiting or PlayAlong;

    /// <param name="before">A part without a video or a prompt of its own keeps those of this one.</param>
    public static PlayAlongPart Read(JsonNode part, PlayAlongPart before) => new(
        part.Int("mode") is >= Video and <= Prompt ? part.Int("mode") : PlayAlong,
        (int)Math.Round(part.At("data").Number("temp")),
        part.Text("video_url") is { Length: > 0 } video ? video : before.VideoUrl,
        part.Text("audio_url") is { Length: > 0 } audio ? audio : before.AudioUrl,
        part.At("data").Text("slow_bgMusic"),
        part);
}
