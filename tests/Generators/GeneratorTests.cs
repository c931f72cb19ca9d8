/*
 * Generates record code for C#, C, C++, Java and JavaScript from one set of sample records, builds
 * and runs it, and compares what it prints with what the C# run-time gives. Compile turns the
 * sample records into an assembly, S_GenerateCode writes sources from it into a temporary folder,
 * and Run starts compilers and finished programs there. The generators keep their output places
 * and the hook in static members, so each test sets those it needs before it generates.
 */
using System.Diagnostics;
using System.Reflection;
using System.Runtime.Loader;
using CSUtils;
using CSUtils.Generators;
using Tests.Foundation;
using Xunit;

namespace Tests.Generators;

/// <summary>Each output goes through its language's real compiler and is run against a small stand-in of the run-time.</summary>
public sealed class GeneratorTests : IDisposable
{
    static readonly string Material = Path.Combine(AppContext.BaseDirectory, "Generators/Material");
    /// <summary>
    /// The lines a generated program prints first, id and name of each registered class. The quotes
    /// and the backslash in the first name show whether a generator escapes its string literals.
    /// </summary>
    static readonly string[] Registered = ["90.1.2.3 a \"song\"\\", "90.1.2.4 note"];
    /// <summary>
    /// Static because xUnit makes a new instance of the class for each test, while one compilation
    /// is enough for those that only read the sample.
    /// </summary>
    static Assembly sample;

    readonly TempFolder folder = new();

    public void Dispose() => folder.Dispose();

    Assembly Sample => sample ??= Compile();
    /// <summary>
    /// Called by reflection because the type exists only in the compiled assembly. The method is
    /// static, hence no target.
    /// </summary>
    static WeProto Filled(Assembly assembly) => (WeProto)assembly.GetType("Sample.Song").GetMethod("Filled").Invoke(null, null);

    string[] Run(string program, params string[] arguments)
    {
        using Process process = Process.Start(new ProcessStartInfo(program, arguments)
        {
            WorkingDirectory = folder.Path,
            RedirectStandardOutput = true,
            RedirectStandardError = true,
        });
        // Errors are read in the background while the output is read to its end. Read one after
        // the other, a program that fills the second pipe would wait for the test and the test for
        // it.
        Task<string> errors = process.StandardError.ReadToEndAsync();
        string printed = process.StandardOutput.ReadToEnd();
        process.WaitForExit();
        Assert.True(process.ExitCode == 0, $"{program}: {printed}{errors.Result}");
        // Blank lines are dropped, so the expected output need not mention them.
        return printed.Split(['\r', '\n'], StringSplitOptions.RemoveEmptyEntries);
    }

    /// <summary>
    /// The extra arguments go to the compiler as they are, so they can be options as well as
    /// further source files.
    /// </summary>
    Assembly Compile(params string[] more)
    {
        string runtime = Path.GetDirectoryName(typeof(object).Assembly.Location);
        // The run-time lies in shared/Microsoft.NETCore.App/<version> of the dotnet folder, so
        // three steps up is where the sdk folder stands.
        string compiler = Directory.GetDirectories(runtime + "/../../../sdk", "10.*").Max() + "/Roslyn/bincore/csc.dll";
        string[] libraries = ["System.Private.CoreLib", "System.Runtime", "System.Collections",
            "System.Linq", "System.Diagnostics.StackTrace"];
        Run("dotnet", [
            compiler, "-nologo", "-warn:0", "-target:library", "-out:Sample.dll", "-r:" + typeof(WeProto).Assembly.Location,
            .. libraries.Select(name => $"-r:{runtime}/{name}.dll"), Material + "/Records.cs", .. more]);
        // Loaded from bytes into a context of its own: several assemblies named Sample can then
        // live side by side, and the file stays free to be written again.
        return new AssemblyLoadContext(null).LoadFromStream(new MemoryStream(File.ReadAllBytes(folder["Sample.dll"])));
    }

    void Put(string path, string text) => File.WriteAllText(WithFolder(folder[path]), text);
    void Bring(string name, string path = null) => Put(path ?? name, File.ReadAllText($"{Material}/{name}"));
    string[] Files(string pattern) => Directory.GetFiles(folder.Path, pattern, SearchOption.AllDirectories);

    /// <summary>
    /// WriteAllText fails when the folder is missing, so the path goes through here first.
    /// </summary>
    static string WithFolder(string path)
    {
        CTools.S_FixDir(path);
        return path;
    }

    /// <summary>The filled song as the app writes it, from the instance id on.</summary>
    string AppBytes()
    {
        WeProto song = Filled(Sample);
        // Fixed instance ids for the song and the record inside it make the bytes the same on each
        // call and comparable with what the other languages print.
        song.m__serializeId = 1;
        ((WeProto)song["first"]).m__serializeId = 2;
        CSUtils.Records.BinaryWriter writer = new();
        writer.WriteWeProto(song, out _);
        return Convert.ToHexString(writer.ToBytes()[5..]);
    }

    [Fact]
    public void Records_with_generated_members_register_themselves_and_keep_their_bytes_and_text()
    {
        static string Text(WeProto record)
        {
            System.Text.StringBuilder text = new();
            WeProtoStrTools.WriteStr(text, record, false);
            return text.ToString();
        }

        // Built without generated members. Its bytes and text are the measure for the assembly
        // that has them.
        Assembly plain = Compile("-define:ALL_KINDS");
        WeAssembly.SetAssemblySavaPath("Sample.dll", folder.Path);
        // The null among the assemblies has to be passed over.
        We_GenerateCode_Editor.S_GenerateCode(ECodeType.e12_cs, [null, plain]);
        WeProto song = Filled(plain);
        byte[] bytes = WeProto.SerializableByte(song);
        // The text of a new, empty record is kept for the comparison after Clear.
        string text = Text(song), fresh = Text(song.GetNewObj());

        // The folder holds no other C# sources than the generated ones, since the records
        // themselves are compiled from the material folder.
        Assembly completed = Compile(["-define:ALL_KINDS,NET", .. Files("*.cs")]);
        Assert.Equal(bytes, WeProto.SerializableByte(Filled(completed)));
        WeProto read = WeProto.DeSerializationByte<WeProto>(bytes);
        // The record read back must come from the completed assembly, which shows that its classes
        // registered themselves, and GetWeFieldDic must be the generated override, not the base
        // method.
        Assert.Same(completed, read.GetType().GetMethod(nameof(WeProto.GetWeFieldDic)).DeclaringType.Assembly);
        Assert.Equal(text, Text(read));
        Assert.Equal(bytes, WeProto.SerializableByte(read.CloneAndCopy()));
        read.Clear();
        // The instance id is set by hand so that the comparison with the new record is about what
        // Clear does to the fields.
        read.m__serializeId = -1;
        Assert.Equal(fresh, Text(read));
    }

    [Fact]
    public void A_hot_fix_modules_registration_waits_to_be_called_and_the_hook_adds_members()
    {
        WeAssembly.SetAssemblySavaPath("Sample", folder.Path);
        // The hook adds a constant with the number of fields to each class. It is static, so it is
        // taken away even when generating fails, or later tests would get the constant too.
        We_GenerateCode_Editor.d_generateCode = (_, record, text) => text.Append($"public const int Count = {record.weFieldArr.Length};\n");
        try { We_GenerateCode_Editor.S_GenerateCode(ECodeType.e12_cs, [Sample], null, ["Sample"]); }
        finally { We_GenerateCode_Editor.d_generateCode = null; }

        Assembly module = Compile(["-define:NET", .. Files("*.cs")]);
        Type note = module.GetType("Sample.Song+CNote");
        // Even making an instance, which runs the class's static set-up, must not register it. The
        // next line also holds when nothing is registered under the name.
        Activator.CreateInstance(note);
        Assert.NotEqual(note, WeProto.GetWeProtoObj("note", false)?.GetType());
        // The empty list of types picks the overload without parameters.
        module.GetType("AutoCodeWeProto.Register_Sample").GetMethod("RegisterWeProtoType", []).Invoke(null, null);

        Assert.IsType(note, WeProto.GetWeProtoObj("note", false));
        Assert.IsType(note, ILWeProtoUtils.Prototypes["note"]);
        // The note has one field, so the constant added by the hook is 1.
        Assert.Equal(1, note.GetField("Count").GetValue(null));
    }

    [Fact]
    public void A_class_is_found_without_a_run_and_takes_the_descriptions_of_a_record()
    {
        Assembly assembly = Compile();
        // A run over no assemblies, so the class below has to be found by S_Find alone.
        We_GenerateCode_Editor.S_GenerateCode(ECodeType.e07_mm, []);
        WeProto song = Filled(assembly);

        WeClass found = WeClass.S_Find(song.GetType());
        found.FixNullFields(song);

        // Compared by reference: the class must hold the very description objects of the record,
        // not equal copies. FixNullFields has to come first to fill them in.
        Assert.Equal(song.GetAFieldArr(), found.weFieldArr.Select(field => field.aField), ReferenceEqualityComparer.Instance);
        // SameId uses the same id as Song, and no class is found for it.
        Assert.Null(WeClass.S_Find(assembly.GetType("Sample.SameId")));
    }

    [Fact]
    public void A_faulty_class_is_reported_and_every_language_still_writes_it()
    {
        Assembly assembly = Compile("-define:FAULTY");
        WeAssembly.SetAssemblySavaPath("Sample", folder["cs"]);
        We_GenerateCodeEditor05_c.OutputFolder = folder["c"];
        We_GenerateCodeEditor13_java.OutputFolder = folder["java"];
        We_GenerateCodeEditor43_js.OutputFile = folder["records.js"];
        // Parts of the log lines expected for the missing parameterless constructor, the repeated
        // index and the two fields whose types cannot be written.
        string[] reports = ["没有无参构造方法.......Sample.Faulty", "index 1 more than once", "Faulty....shift....", "Faulty....map...."];
        (ECodeType, string, string)[] outputs =
        [
            (ECodeType.e12_cs, "cs/AutoGenCode/WeProto_Sample_Assistant.cs", "shift = new System.SByte();"),
            (ECodeType.e05_c, "c/Sample/Sample_Faulty.c", "Binary_WriteDic(binaryWriter,(uint)0);"),
            (ECodeType.e13_java, "java/WeProto/dto/Sample/Faulty.java", "错误的类型Map map;"),
            (ECodeType.e43_js, "records.js", "map = binaryReader.ReadUInt32();"),
        ];
        // Each language must report all the faults and still write the class, with a fallback for
        // what it cannot express: C, for example, writes a zero in place of the dictionary.
        foreach ((ECodeType language, string file, string fallback) in outputs)
        {
            var log = LogLines.During(() => We_GenerateCode_Editor.S_GenerateCode(language, [assembly]));

            foreach (string report in reports) Assert.Contains(log, line => line.Text.Contains(report));
            Assert.Contains(fallback, File.ReadAllText(folder[file]));
            Assert.Contains("\"Sample.Faulty\"", File.ReadAllText(folder[file]));
        }
    }

    [Fact]
    public void The_C_output_writes_the_apps_bytes_and_reads_them_back()
    {
        We_GenerateCodeEditor05_c.OutputFolder = folder["WeProto/dto"];
        Put("WeProto/dto/WeProto_Register.h", "");
        // This is not valid C. If the generator left it in the folder, the search for *.c below
        // would hand it to gcc and the build would fail.
        Put("WeProto/dto/Stale.c", "left by an earlier run");
        We_GenerateCode_Editor.S_GenerateCode(ECodeType.e05_c, [Sample]);
        Bring("main.c");
        Bring("runtime.h", "WeProto/WeProto.h");
        Put("WeProto/WeProtoTools.h", "");
        // Empty headers satisfy the includes of the generated code, since all it needs is in
        // runtime.h.
        foreach (string name in "CInt4 A_Attribute Binary/BinaryWriter Binary/BinaryReader c_baseType cpPlatform Array CLog".Split(' '))
            Put($"cLibrary/{name}.h", "");

        Run("gcc", ["-Werror", "-o", "program", .. Files("*.c")]);
        // After the registrations the program prints the bytes it wrote and then those of the
        // record it read back, so the same line is expected twice.
        Assert.Equal([.. Registered, AppBytes(), AppBytes()], Run(folder["program"]));
    }

    [Fact]
    public void The_Java_output_writes_the_apps_bytes_and_reads_and_copies_them()
    {
        We_GenerateCodeEditor13_java.OutputFolder = folder.Path;
        We_GenerateCode_Editor.S_GenerateCode(ECodeType.e13_java, [Sample]);
        Bring("Main.java");
        // One paragraph a class, behind its path.
        foreach (string paragraph in File.ReadAllText(Material + "/Runtime.java.txt").ReplaceLineEndings("\n").Split("\n\n"))
        {
            // Split at the first ": " only, so that later ones stay in the code. A paragraph "a/B:
            // class B {}" becomes java_util/a/B.java in the package java_util.a.
            string[] parts = paragraph.Split(": ", 2);
            string package = parts[0][..parts[0].LastIndexOf('/')].Replace('/', '.');
            Put($"java_util/{parts[0]}.java", $"package java_util.{package}; import java.util.*; public {parts[1]}");
        }

        Run("javac", ["-encoding", "UTF-8", "-d", "classes", .. Files("*.java")]);
        Assert.Equal([.. Registered, AppBytes(), AppBytes()], Run("java", "-cp", "classes", "WeProto.dto.Sample.Main"));
    }

    [Fact]
    public void The_Cpp_output_registers_each_class()
    {
        We_GenerateCodeEditor06_cpp.OutputFolder = folder["WeProto/dto"];
        We_GenerateCode_Editor.S_GenerateCode(ECodeType.e06_cpp, [Sample]);
        Bring("main.cpp");
        Bring("runtime.hpp", "WeProto/WeProto.h");
        foreach (string name in "WeProto/WeProtoTools coo_util/CByte4 coo_util/CInt4 coo_util/A_Attribute".Split(' ')) Put(name + ".h", "");

        // Only main.cpp is handed over, so the generated code has to reach the compiler through
        // its includes.
        Run("g++", "-std=c++17", "-o", "program", "main.cpp");
        Assert.Equal(Registered, Run(folder["program"]));
    }

    [Fact]
    public void The_script_registers_each_class_writes_its_fields_and_reads_text()
    {
        We_GenerateCodeEditor43_js.OutputFile = folder["records.js"];
        We_GenerateCode_Editor.S_GenerateCode(ECodeType.e43_js, [Sample]);
        Bring("main.js");

        // The third line begins with the parts of the song's id, 90.1.2.3. The last one comes from
        // text and has a percent sign and quotes that must survive the reading.
        Assert.Equal([.. Registered, "90 1 2 3 1 | 1 true 5 -5 11 la 13 2 250 4", "7 100% \"on\""], Run("node", "main.js"));
    }

    [Fact]
    public void Repeated_ids_and_tags_are_logged_and_a_folder_with_foreign_files_is_left_alone()
    {
        // Fetched before the log is recorded, so that a compilation does not fall into it.
        Assembly assembly = Sample;
        Put("work/letter.txt", "keep me");
        We_GenerateCodeEditor05_c.OutputFolder = folder["work"];

        var log = LogLines.During(() => We_GenerateCode_Editor.S_GenerateCode(ECodeType.e05_c, [assembly]));

        Assert.Contains(log, line => line.Text.Contains("CByte4重复___.90_01_002_003.___.Sample.SameId..........Sample.Song"));
        Assert.Contains(log, line => line.Text.Contains("tag重复") && line.Text.Contains("Sample.SameTag"));
        // The letter is neither deleted nor joined by generated files, although the run itself
        // goes through and logs its findings.
        Assert.Equal(["letter.txt"], Directory.GetFileSystemEntries(folder["work"]).Select(Path.GetFileName));
    }
}
