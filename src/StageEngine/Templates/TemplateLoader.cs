using System.Reflection;
using System.Reflection.Metadata;
using System.Reflection.PortableExecutable;

namespace StageEngine;

/// <summary>Builds inactive prototypes from template text. Errors name file, line and node.</summary>
public static class TemplateLoader
{
    static readonly Dictionary<string, Type> types = [];
    static readonly HashSet<Assembly> known = [];
    static bool searched;

    /// <summary>Several roots in a scene, one in a template. Assets are asked for by the name written in the text.</summary>
    public static IReadOnlyList<SceneObject> Load(string xml, string fileName, IAssetSource assets)
    {
        var problems = new List<string>();
        var made = Build(new TemplateSource(assets as ITemplateFiles).Read(xml, fileName), assets, problems);
        return problems.Count == 0 ? made : throw new TemplateException(string.Join('\n', problems));
    }

    /// <summary>What can be built is built; the faults are added to the list.</summary>
    public static IReadOnlyList<SceneObject> Build(TemplateElement element, IAssetSource assets, List<string> problems)
    {
        var builder = new TemplateBuilder(assets);
        List<SceneObject> made = element.Tag == "scene" ? [.. element.Children.Select(builder.Build)] : [builder.Build(element)];
        problems.AddRange(builder.Problems);
        return made;
    }

    /// <summary>
    /// Components may be named in templates by their short type name, from these
    /// assemblies. Those beside the program are found without it.
    /// </summary>
    public static void AddTypes(Assembly assembly)
    {
        lock (types)
        {
            if (!known.Add(assembly)) return;
            foreach (var type in assembly.GetTypes())
            {
                if (!type.IsSubclassOf(typeof(Component)) || type.IsAbstract || type.IsGenericTypeDefinition) continue;
                types.TryAdd(type.Name, type);
                // In a template a small first letter would make a node.
                if (char.IsLower(type.Name[0])) types.TryAdd(char.ToUpperInvariant(type.Name[0]) + type.Name[1..], type);
                types[type.FullName.Replace('+', '.')] = type;
            }
        }
    }

    /// <summary>A component class by short or full name, or null.</summary>
    public static Type FindType(string name)
    {
        lock (types)
        {
            if (types.TryGetValue(name, out var type)) return type;
            foreach (var assembly in ProgramAssemblies()) AddTypes(assembly);
            return types.GetValueOrDefault(name);
        }
    }

    /// <summary>
    /// Everything that builds on the engine: loaded, or lying beside it until a template
    /// needs it. No code may have touched a game's assembly yet.
    /// </summary>
    static IEnumerable<Assembly> ProgramAssemblies()
    {
        var engine = typeof(Component).Assembly;
        yield return engine;
        foreach (var assembly in AppDomain.CurrentDomain.GetAssemblies())
            if (!assembly.IsDynamic && assembly.GetReferencedAssemblies().Any(r => r.Name == engine.GetName().Name)) yield return assembly;

        if (searched) yield break;
        searched = true;
        foreach (string file in Directory.EnumerateFiles(AppContext.BaseDirectory, "*.dll"))
            if (BuildsOnEngine(file)) yield return Assembly.Load(Path.GetFileNameWithoutExtension(file));
    }

    /// <summary>Read from the file's tables, without loading it.</summary>
    static bool BuildsOnEngine(string file)
    {
        using var reader = new PEReader(File.OpenRead(file));
        if (!reader.HasMetadata) return false;
        var tables = reader.GetMetadataReader();
        string engine = typeof(Component).Assembly.GetName().Name;
        return tables.AssemblyReferences.Any(r => tables.StringComparer.Equals(tables.GetAssemblyReference(r).Name, engine));
    }
}
