namespace com.quorble.BGT.structs;

/// <summary>A place in a laid-out score.</summary>
public struct BGTPoint { public float x, y; }
