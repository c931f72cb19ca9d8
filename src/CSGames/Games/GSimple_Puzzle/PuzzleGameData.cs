/*
 * Turns the JSON of a material into instruments with their pieces, and holds the counters that
 * PuzzleGameCtrl sends with its results.
 */
namespace CSGames;

/// <summary>The instruments that a material lets the child put together, in their order.</summary>
public sealed class PuzzleGameData
{
    public sealed record Piece(string realUrl, string outLineurl, string spicesAudioUrl);
    public sealed record Instrument(string instrumentName, int direction, string wholeImgUrl, string completeAudioUrl, List<Piece> Pieces);

    public string groupName = "";
    public List<Instrument> Instruments = [];

    /// <summary>
    /// Keeps the order of the JSON. That matters for the pieces, because PuzzleGameCtrl names each
    /// piece and its outline after their index in this list.
    /// </summary>
    public static PuzzleGameData Read(JsonNode material) => new()
    {
        groupName = material.Text("groupName"),
        Instruments = [.. material.At("instrumentArr")
            .Items()
            .Select(i => new Instrument(i.Text("name"), i.Int("direction"), i.Text("wholeImg"), i.Text("completeMusic"),
            [.. i.At("spices").Items().Select(p => new Piece(p.Text("realImg"), p.Text("outlineImg"), p.Text("audio")))]))],
    };
}

public sealed class PuzzleGameResuleDataClass
{
    public int totalTime, clickImageCount, dragImageCount, dragErrorCount, rePlayCount;
}
