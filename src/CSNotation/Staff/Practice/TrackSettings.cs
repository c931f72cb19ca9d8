/// <summary>Whether a track of the score is heard and seen.</summary>
public struct TrackSettings
{
    public int instrument;
    public string instrumentName, trackName;
    public bool isPlay, isShow;
}
