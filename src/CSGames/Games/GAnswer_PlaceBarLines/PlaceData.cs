namespace CSGames;

/// <summary>A question of the bar-line games.</summary>
public sealed class PlaceData
{
    public string question_id = "";
    public DataEntity data;
}

/// <summary>A picture of a score without its bar lines.</summary>
public struct DataEntity
{
    public string music_img, beat_img_url;
    public TargetArea[] target_area;
}

/// <summary>
/// A place in the picture for a bar line, or one that only looks like it. In parts of the picture, from its lower left corner.
/// </summary>
public sealed class TargetArea
{
    public float x, y, width, height;
    public int isCorrect;

    public Rect Place => new(x, y, width, height);

    public static TargetArea Read(JsonNode area) => new()
    {
        x = (float)area.Number("x"),
        y = (float)area.Number("y"),
        width = (float)area.Number("width"),
        height = (float)area.Number("height"),
        isCorrect = area.Int("isCorrect"),
    };
}
