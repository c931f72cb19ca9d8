namespace CSGames;

/// <summary>One note of a melody to be written down. Times in seconds, widths as the score was laid out.</summary>
public sealed class DictationBGTData
{
    public float totalTime;
    /// <summary>Its place in the melody; rests are not counted.</summary>
    public int beatPlaceIndex;
    public string mp3Path = "";
    /// <summary>2 is a half note.</summary>
    public int duration;
    public float beatTime, offsetTime, beatWidth, beatOffsetWidth;
    /// <summary>The step: 1 is C4, 8 is C5.</summary>
    public int numbered;
    /// <summary>Half spaces above the bottom line.</summary>
    public int positionIndex;
}

/// <summary>The place of one note on the staff.</summary>
public sealed class BeatPosData
{
    /// <summary>A piece sits here.</summary>
    public bool isDragUp;
    public bool isCorrect;
    /// <summary>The step and the duration that belong here.</summary>
    public int correctBeredNum, beatDuartionNum;
    /// <summary>Which piece sits here; -1 after it has left.</summary>
    public int beatRenderIndex;
    public Vector2 correctPos;
}

/// <summary>An entry of the answer key.</summary>
public readonly record struct PlaceIndexData(int numbered, int duartion);
