namespace CSGames;

/// <summary>How the hand gets to a step, numbered as the fingering engine does.</summary>
public enum PianoFingeringType
{
    e00_null, e01_FingerPiercing, e02_Interdigital, e03_FingerExtension, e04_FingerContraction, e05_FingerChange, e06_FingerShift,
}

public static class PianoFingering3DUtils
{
    static readonly string[] names = ["null指", "1穿指", "2跨指", "3扩指", "4缩指", "5换指", "6移指"];

    public static string GetTypeName(int type) => names.ElementAtOrDefault(type) ?? $"类型错误.{type}";
    public static string ToStr(this PianoFingeringType type) => GetTypeName((int)type);
}
