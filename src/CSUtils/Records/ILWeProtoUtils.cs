namespace CSUtils;

/// <summary>
/// Which record types came with hot-fix modules. Their generated registration enters them here after it has entered them
/// in <see cref="WeProto"/>'s registry, through which files are read as for any other record.
/// </summary>
public static class ILWeProtoUtils
{
    static readonly Dictionary<string, WeProto> prototypes = [];

    /// <summary>By tag; a module loaded later replaces an earlier one's.</summary>
    public static IReadOnlyDictionary<string, WeProto> Prototypes => prototypes;

    public static void RegisterWeProtoType(int aa, int bb, int cc, int dd, WeProto weObj, string weTag, object linkObj = null) =>
        prototypes[weTag] = weObj;
}
