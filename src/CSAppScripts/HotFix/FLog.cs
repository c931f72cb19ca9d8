extern alias Cecil;

using System.Diagnostics;
using CSUtils;
using Cecil::Mono.Cecil;
using Cecil::Mono.Cecil.Cil;
using StageEngine;

namespace CSAppScripts;

/// <summary>Where the log calls of hot-fix modules lead: their entries have colours of their own and always a stack.</summary>
public static class FLog
{
    const string ModuleTag = "hoxfix", Green = "008877", Brown = "993400";

    /// <summary>
    /// The module, with every log call turned to the method here that takes the same arguments,
    /// and its components to <see cref="ModuleComponents"/>.
    /// </summary>
    internal static (byte[] Code, byte[] Symbols) RegisterCrossBinding(byte[] code, byte[] symbols)
    {
        using DefaultAssemblyResolver resolver = new();
        resolver.AddSearchDirectory(AppContext.BaseDirectory);
        using ModuleDefinition module = ModuleDefinition.ReadModule(new MemoryStream(code), new ReaderParameters
        {
            AssemblyResolver = resolver,
            SymbolReaderProvider = new PortablePdbReaderProvider(),
            SymbolStream = new MemoryStream(symbols),
        });
        IEnumerable<MethodDefinition> methods = module.GetTypes().SelectMany(type => type.Methods).Where(method => method.HasBody);
        foreach (Instruction step in methods.SelectMany(method => method.Body.Instructions))
        {
            if (step.Operand is GenericInstanceMethod made && ModuleComponents.InPlaceOf(made, module) is { } component)
                (step.OpCode, step.Operand) = (OpCodes.Call, component);
            else if (step.Operand is MethodReference called && HandlerOf(called) is { } handler)
                step.Operand = module.ImportReference(handler);
        }

        using MemoryStream newCode = new(), newSymbols = new();
        module.Write(newCode, new WriterParameters { SymbolWriterProvider = new PortablePdbWriterProvider(), SymbolStream = newSymbols });
        return (newCode.ToArray(), newSymbols.ToArray());
    }

    static System.Reflection.MethodInfo HandlerOf(MethodReference called)
    {
        string owner = called.DeclaringType.FullName;
        if (owner != typeof(CLog).FullName && owner != typeof(Platform).FullName) return null;
        string name = called.DeclaringType.Name + "_" + called.Name;
        IEnumerable<string> arguments = called.Parameters.Select(p => p.ParameterType.FullName);
        return typeof(FLog).GetMethods()
            .FirstOrDefault(method => method.Name == name
                && method.GetParameters().Select(p => p.ParameterType.FullName).SequenceEqual(arguments));
    }

    static void Write(byte type, string tag, string message, string color, Exception exception = null)
    {
        string stack = new StackTrace(1, true).ToString();
        CLog._FunLog(type, tag, CLog.currTimeStr, message, exception == null ? stack : CLog.GetInfo(exception, "", 2, stack), color);
    }

    public static void Platform_Log(LogKind kind, string text, Exception exception)
    {
        if (kind == LogKind.Log) Debug_Log(text);
        else if (kind == LogKind.Error) Debug_LogError(text);
        else Platform.Log(kind, text, exception);
    }

    public static void Debug_Log(object message) => Write(TLogType.Log, ModuleTag, $"{message}", Green);
    public static void Debug_LogError(object message) => Write(TLogType.Error, ModuleTag, $"{message}", Brown);

    public static void CLog_i(string tag, string msg, bool isShowStackTrace, string colorStr) =>
        Write(TLogType.Log, tag, msg, colorStr ?? Green);
    public static void CLog_E(string tag, string msg, bool isShowStackTrace, string colorStr) =>
        Write(TLogType.Error, tag, msg, colorStr ?? Brown);

    public static void CLog_Ex(string tag, string msg, Exception exception, string colorStr) =>
        Write(TLogType.Exception, tag, msg, colorStr ?? Green, exception);
    public static void CLog_Ex(string tag, string msg, Exception exception, StackTrace lastStackTrace, string colorStr) =>
        CLog_Ex(tag, msg, exception, colorStr);

    public static void CLog_Ee(string tag, string msg, bool isShowStackTrace, string colorStr) => CLog_Ee(tag, msg, null, true, colorStr);
    public static void CLog_Ee(string tag, string msg, Exception exception, bool isShowStackTrace, string colorStr) =>
        Write(TLogType.ExceptionError, tag, msg, colorStr ?? Brown, exception);
}
