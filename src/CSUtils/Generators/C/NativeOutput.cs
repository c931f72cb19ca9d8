using static CSUtils.Generators.Source;

namespace CSUtils.Generators;

/// <summary>What the C and the C++ output share: a folder that each run makes anew, and the start of the registration.</summary>
sealed class NativeOutput(string root)
{
    public const string RegisterHeader = "WeProto_Register.h";

    /// <summary>Null when there is no folder, or one with files that no earlier run has written.</summary>
    public static NativeOutput Open(string root, string tag)
    {
        if (!IsSet(root, tag)) return null;
        if (Directory.Exists(root))
        {
            if (Directory.EnumerateFileSystemEntries(root).Any() && !File.Exists($"{root}/{RegisterHeader}"))
            {
                CLog.E(tag, $"{root} holds files that were not generated; choose an empty folder. Nothing is written.");
                return null;
            }
            Directory.Delete(root, true);
        }
        return new(root);
    }

    /// <summary>The assemblies that have record classes.</summary>
    public static Xml_Assembly[] Describe(WeAssembly[] assemblies, string tag)
    {
        foreach ((int i, WeAssembly assembly) in assemblies.Index())
            CLog.i(tag, $"程序集__{i}_____{assembly.o_namespace}_____{assembly.o_savePath}");
        return [.. assemblies.Where(assembly => assembly.o_classList.Count > 0).Select(assembly => assembly.S_ToXml())];
    }

    /// <summary>In the block, @ stands for the way up to the root and ? for a double quote.</summary>
    public static string Includes(string block, string wayUp) => "\n\n\n\n\n" + Banner + block.Replace("@", wayUp).Replace('?', '"');

    /// <param name="headers">For each assembly the paths of its headers, without the extension.</param>
    public static string RegisterIncludes(IEnumerable<IEnumerable<string>> headers) =>
        $"\r\n\r\n\r\n#include \"{RegisterHeader}\"\r\n\r\n"
        + headers.Each(paths => "\n" + paths.Each(path => $"#include \"{path}.h\"\r\n"));

    public void Write(string path, params string[] pieces) => Save($"{root}/{path}", string.Concat(pieces), withByteOrderMark: true);
}
