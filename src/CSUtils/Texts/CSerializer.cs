/*
 * Turns objects into bytes or XML and back. The byte form names its own type, which
 * S_BytesDeserialize resolves through Loaded and Known before it reads the JSON behind it. The XML
 * pair works with the type the caller has, and logs failures instead of throwing: reading then
 * gives null, writing whatever text was produced so far.
 */
using System.Globalization;
using System.Reflection;
using System.Text;
using System.Text.Json;
using System.Xml.Serialization;

namespace CSUtils;

/// <summary>Whole objects as bytes or XML.</summary>
public static class CSerializer
{
    const string tag = "CSerializer";
    /// <summary>
    /// Used for writing and reading alike; by default the serializer skips public fields.
    /// </summary>
    static readonly JsonSerializerOptions fields = new() { IncludeFields = true };

    /// <summary>The type's name, a line end, then the object as JSON.</summary>
    public static byte[] S_BytesSerialize(object obj) => obj == null ? null :
        [.. Encoding.UTF8.GetBytes(obj.GetType().AssemblyQualifiedName + "\n"),
            .. JsonSerializer.SerializeToUtf8Bytes(obj, obj.GetType(), fields)];

    public static object S_BytesDeserialize(byte[] bytes)
    {
        int end = Array.IndexOf(bytes, (byte)'\n');
        if (end < 0) throw new InvalidDataException("The bytes name no type.");
        // Both callbacks also run for type arguments, so List of int needs the list and int to
        // pass. A null from Known becomes an exception through throwOnError.
        Type type = Type.GetType(Encoding.UTF8.GetString(bytes, 0, end), Loaded, Known, throwOnError: true);
        return JsonSerializer.Deserialize(bytes.AsSpan(end + 1), type, fields);
    }

    /// <summary>
    /// Compares simple names among assemblies already in memory, so versions don't matter and none
    /// is loaded for the sake of the bytes.
    /// </summary>
    static Assembly Loaded(AssemblyName name) =>
        Array.Find(AppDomain.CurrentDomain.GetAssemblies(), loaded => loaded.GetName().Name == name.Name);

    /// <summary>Bytes may come from anywhere, so they bring to life only the program's own types, plain values and collections.</summary>
    static Type Known(Assembly home, string name, bool ignoresCase)
    {
        Type type = home?.GetType(name);
        Assembly own = typeof(CSerializer).Assembly;
        // An assembly that references this one counts as the program's own too.
        bool isOwn = home == own || home != null && Array.Exists(home.GetReferencedAssemblies(), used => used.Name == own.GetName().Name);
        return isOwn || type is { IsPrimitive: true } || type?.Namespace == "System.Collections.Generic"
            || type == typeof(string) || type == typeof(decimal) || type == typeof(DateTime) ? type : null;
    }

    public static string S_XmlSerializer(object obj)
    {
        var text = new StringWriter(new StringBuilder(), CultureInfo.InvariantCulture);
        try { new XmlSerializer(obj.GetType()).Serialize(text, obj); }
        catch (Exception e) { CLog.E(tag, "S_XmlSerializer出错__" + CLog.GetInfo(e)); }
        return text.ToString();
    }

    public static T S_XmlDeserialize<T>(string xml) where T : class
    {
        try { return (T)new XmlSerializer(typeof(T)).Deserialize(new StringReader(xml)); }
        catch (Exception e)
        {
            CLog.E(tag, "S_XmlDeserialize出错__" + CLog.GetInfo(e));
            return null;
        }
    }
}
