namespace MultiScore;

/// <summary>One strip under a cursor, lines below each other, or lines on pages side by side.</summary>
public enum ShowMode { Horizontal, Vertical, Page }

/// <summary>What kind of sheet is wanted; it decides which tracks are shown, and how.</summary>
public enum ScoreType { MusicalNotation, GuitarTabs, NumberedNotation, ChordTabs, AITrainer, JazzDrum }

public enum HandMode { Hands, LeftHand, RightHand }
