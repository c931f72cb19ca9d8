using System.Reflection;
using System.Runtime.CompilerServices;

namespace CSAppScripts;

/// <summary>A class as scripts see it: its public members, static ones on the class and the others on its objects.</summary>
public sealed class ScriptClass(Type type)
{
    const BindingFlags Public = BindingFlags.Public | BindingFlags.Instance | BindingFlags.Static | BindingFlags.FlattenHierarchy;

    public const string Constructor = ".ctor";

    ILookup<string, MemberInfo> members;

    public Type Type { get; } = type;

    /// <summary>The global by which scripts know it. With dots in it, tables lead there.</summary>
    public string Name { get; init; } = type.Name;

    /// <summary>When given, no other member is in reach, also none that the class gets later.</summary>
    public string[] Only { get; init; }

    /// <summary>Out of reach, also on derived classes.</summary>
    public string[] Without { get; init; } = [];

    /// <summary>It opens files by their paths; see <see cref="ScriptPaths"/>. Scripts can't set its texts either.</summary>
    public bool OpensFiles { get; init; }

    /// <summary>What could be a file and is none: parameters, as "Method.parameter", and texts that scripts may set.</summary>
    public string[] NoFiles { get; init; } = [];

    internal IEnumerable<MemberInfo> Members(string name) =>
        (members ??= Type.GetMembers(Public).Where(IsOffered).ToLookup(m => m.Name))[name];

    bool IsOffered(MemberInfo member)
    {
        if (member.DeclaringType == typeof(object) || member.Name == nameof(GetType) || Only?.Contains(member.Name) == false) return false;
        return member switch
        {
            ConstructorInfo made => !Type.IsAbstract && !Type.IsAssignableTo(typeof(StageEngine.Component)) && Takes(made),
            // Of the hidden methods only those that add to and remove from an event.
            MethodInfo { IsSpecialName: true } method => method.Name.StartsWith("add_") || method.Name.StartsWith("remove_"),
            MethodInfo method => !method.IsGenericMethodDefinition && Takes(method) && CanCross(method.ReturnType),
            PropertyInfo property => property.GetIndexParameters().Length == 0 && CanCross(property.PropertyType),
            FieldInfo field => CanCross(field.FieldType),
            _ => false,
        };
    }

    static bool Takes(MethodBase method) =>
        method.GetParameters().All(p => CanCross(p.ParameterType.IsByRef ? p.ParameterType.GetElementType() : p.ParameterType));
    static bool CanCross(Type type) => !type.IsByRefLike && !type.IsByRef && !type.IsPointer && type != typeof(nint);

    internal static bool IsExtension(MemberInfo member) => member is MethodInfo && member.IsDefined(typeof(ExtensionAttribute));

    public override string ToString() => Name;
}
