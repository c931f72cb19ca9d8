namespace CSUtils;

/// <summary>What a device and the developers' log server say to each other.</summary>
public static class LogFrames
{
    public const int Port = 45580;
    /// <summary>Module and type of a device's hello, and of the server's question for it.</summary>
    public const byte Hello = 2;
    /// <summary>Modules of a log line, whose type is the entry's kind.</summary>
    public const byte Line = 6, OldLine = 5;
    public const char split01 = '▅';

    public static byte[] Of(byte kind, string tag, string time, string text, string stackTrace, string color) =>
        CBytes.MessageSerialize(Line, kind, string.Join(split01, tag, time, text, stackTrace, color));
}
