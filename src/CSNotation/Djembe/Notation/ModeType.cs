namespace CSNotation;

/// <summary>How djembe notation is shown. Only <see cref="Simpleness"/>, the pictures for beginners, differs from the others.</summary>
public enum ModeType { None = 0, Simpleness = 1, Medium = 2, Difficulty = 3 }
