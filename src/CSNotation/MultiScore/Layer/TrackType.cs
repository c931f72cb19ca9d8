namespace MultiScore;

/// <summary>How a track is written.</summary>
public enum TrackType { MusicalNotation, GuitarTabs, NumberedNotation, JazzDrum, ChordName, Lyrics }
