namespace CSGames;

/// <summary>From D, which is level 0, to SSS.</summary>
public static class GameGrades
{
    static readonly string[] names = ["D", "C", "B", "A", "S", "SS", "SSS"];
    /// <summary>Parts of all points from which on each grade is reached.</summary>
    static readonly double[] bounds = [0.3, 0.4, 0.5, 0.6, 0.7, 0.8, 0.9];

    public static string NameOf(int level) => level >= 0 && level < names.Length ? names[level] : "S";

    public static int LevelOf(string name, int otherwise) => Array.IndexOf(names, name) is >= 0 and int level ? level : otherwise;

    /// <summary>-1 below the lowest. The bounds are double and the share is single: exactly seven tenths are an A.</summary>
    public static int Reached(float share) => Array.FindLastIndex(bounds, bound => share >= bound);
}
