using System.Text.RegularExpressions;

namespace CSGames;

/// <summary>A score file, known by the first number in its name.</summary>
public sealed class FilePath
{
    public readonly string filePath, fileName;
    /// <summary>The number as written; the whole name where there is none.</summary>
    public readonly string nameKey;
    public readonly int keyNumber;
    public int index;

    public FilePath(string filePath, int index)
    {
        (this.filePath, this.index) = (filePath, index);
        fileName = Path.GetFileNameWithoutExtension(filePath);
        string digits = Regex.Match(fileName, @"\d+").Value;
        (nameKey, keyNumber) = int.TryParse(digits, out int number) ? (digits, number) : (fileName, int.MaxValue);
    }

    public override string ToString() => nameKey;
}

public static class FilePathUtil
{
    /// <summary>Sorts the paths by their numbers. Of two files with one number the later stays.</summary>
    public static Dictionary<string, FilePath> GetPathNameKey(ref string[] pathArr)
    {
        Dictionary<string, FilePath> byKey = [];
        foreach (FilePath file in pathArr.Select((path, place) => new FilePath(path, place))) byKey[file.nameKey] = file;
        FilePath[] sorted = [.. byKey.Values.OrderBy(file => file.keyNumber)];
        foreach ((int place, FilePath file) in sorted.Index()) file.index = place;
        pathArr = Array.ConvertAll(sorted, file => file.filePath);
        return byKey;
    }
}
