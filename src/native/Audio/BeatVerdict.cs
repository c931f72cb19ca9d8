namespace com.quorble.Audio;

/// <summary>What was heard of a beat. Score, colour and tip go by it.</summary>
public static class BeatVerdict
{
    public const int Missed = 0;
    public const int Early = 1;
    /// <summary>Heard, but nobody measured when.</summary>
    public const int Heard = 2;
    public const int Late = 4;
    public const int OnTime = 5;
}
