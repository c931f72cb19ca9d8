namespace CSWeb;

/// <summary>How a kind of file is shown in a listing. A new one takes over its suffixes.</summary>
public sealed class FileType
{
    public static readonly Dictionary<string, FileType> dic = [];

    public readonly string iconUrl, alt;
    public readonly string[] suffixArr;

    public FileType(string iconUrl, string alt, params string[] suffixArr)
    {
        this.iconUrl = iconUrl;
        this.alt = alt;
        this.suffixArr = suffixArr;
        foreach (string suffix in suffixArr) dic[suffix.ToLowerInvariant()] = this;
    }

    /// <summary>Null for an unknown suffix and for a name without one.</summary>
    public static FileType Get(string fileName)
    {
        int dot = fileName.LastIndexOf('.');
        return dot > 0 ? dic.GetValueOrDefault(fileName[dot..].ToLowerInvariant()) : null;
    }
}
