namespace MultiScore;

/// <summary>One shown row. The first is the main one, which the judge line and the cursor follow.</summary>
public sealed class TrackInfor
{
    /// <summary>Among the shown rows.</summary>
    public int index;
    public TrackType trackType;
    /// <summary>In the score.</summary>
    public int trackIndex;
    /// <summary>Of the drawing area, and of the free room above and below it.</summary>
    public float trackContentHeight, topContentHeight, bottomContentHeight;
    /// <summary>Of the drawing area, down from the top of the strip or the line.</summary>
    public float top;
    /// <summary>Its nodes in the horizontal strip; in the line modes each line has its own.</summary>
    public RowNodes nodes;

    internal RowDrawers Drawers;

    public bool IsStaff => trackType is TrackType.MusicalNotation or TrackType.JazzDrum;
    public bool HasLines => IsStaff || trackType == TrackType.GuitarTabs;
    public bool HasBeats => trackType is not (TrackType.ChordName or TrackType.Lyrics);
}
