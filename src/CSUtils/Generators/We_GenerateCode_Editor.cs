using System.Reflection;
using System.Text;

namespace CSUtils.Generators;

public enum ECodeType
{
    e05_c = 5, e06_cpp = 6, e07_mm = 7, e12_cs = 12, e13_java = 13, e40_python = 40, e41_php = 41, e43_js = 43,
    e45_lua = 45,
}

/// <summary>Writes the record classes of assemblies as source of one language. For development tools; one run at a time.</summary>
public static class We_GenerateCode_Editor
{
    /// <summary>May add members to each class of the C# output.</summary>
    public static Action<ECodeType, WeClass, StringBuilder> d_generateCode;

    /// <param name="initRegisterIgnoreArr">Assemblies whose C# registration does not start by itself.</param>
    /// <param name="ilRuntimeArr">The same, and they register with the hot-fix host too.</param>
    public static void S_GenerateCode(ECodeType codeType, Assembly[] assemblyArr, string[] initRegisterIgnoreArr = null,
        string[] ilRuntimeArr = null)
    {
        WeAssembly.o_byte4_register.Clear();
        WeAssembly.o_tag_register.Clear();
        Assembly[] assemblies = [.. assemblyArr.Where(assembly => assembly != null)];
        CBaseType_WeProtoExtend.AddAssembly(assemblies);

        // All codecs first: a field's kind depends on them, whichever assembly brings them.
        WeAssembly[] models = [.. assemblies.Select(_ => new WeAssembly())];
        foreach (var (model, assembly) in models.Zip(assemblies)) model.RegisterType(assembly);
        foreach (var (model, assembly) in models.Zip(assemblies)) model.Init(assembly);

        // The other languages have no output.
        switch (codeType)
        {
            case ECodeType.e05_c: We_GenerateCodeEditor05_c.S_GenerateCode(codeType, models); break;
            case ECodeType.e06_cpp: We_GenerateCodeEditor06_cpp.S_GenerateCode(codeType, models); break;
            case ECodeType.e12_cs: We_GenerateCodeEditor12_cs.GenerateCode(codeType, models, initRegisterIgnoreArr, ilRuntimeArr); break;
            case ECodeType.e13_java: We_GenerateCodeEditor13_java.S_GenerateCode(codeType, models); break;
            case ECodeType.e43_js: We_GenerateCodeEditor43_js.S_GenerateCode(codeType, models); break;
        }
        CLog.E(nameof(We_GenerateCode_Editor), $"生成结束.............{codeType}");
    }
}
