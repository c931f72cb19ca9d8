/*
 * Holds a whole score as nested values: arrays lead from here to tracks, from tracks to measures
 * and beats, and from beats to notes.
 */
namespace com.quorble.BGT.structs;

/// <summary>The laid-out score; only the requested tracks are filled.</summary>
public struct MusicScoreRender
{
    public int[] indexArr;
    public int indexLength;
    public int[] linearIndexArr;
    public int linearLength;
    /// <summary>
    /// The entries are structs and cannot be null; one left at its default shows by the null arrays
    /// inside it.
    /// </summary>
    public TrackRender[] trackRenderArr;
    public int trackNum, trackLength, measureRenderLength, measureInforLength;
    public float totalTime;
    public int lyricsTrackIndex;
    public string version, title, subtitle, interpret, album, author, copyright, tablatureAuthor, tablatureInfor;
    public int tempo;
    public sbyte key;
    public string lyrics;
    public byte velocita;
}
