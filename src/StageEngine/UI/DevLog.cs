namespace StageEngine;

/// <summary>What developers' panels tell: plain lines of the engine's log.</summary>
public static class DevLog
{
    public static void Log(object text) => Platform.Log(LogKind.Log, $"{text}");
    public static void LogError(object text) => Platform.Log(LogKind.Error, $"{text}");
}
