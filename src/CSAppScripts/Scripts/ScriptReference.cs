using StageEngine;

namespace CSAppScripts;

/// <summary>A value of the scripts' language that the program holds.</summary>
public abstract class ScriptReference(ScriptEngine engine, int reference)
{
    internal ScriptEngine Engine { get; } = engine;
    internal int Reference { get; } = reference;

    ~ScriptReference() => Engine.Drop(Reference);
}

public sealed class LuaTable : ScriptReference
{
    internal LuaTable(ScriptEngine engine, int reference) : base(engine, reference) { }

    public object this[object key]
    {
        get => Engine.GetField(Reference, key);
        set => Engine.SetField(Reference, key, value);
    }

    public LuaFunction Function(string name) => this[name] as LuaFunction;
    public List<KeyValuePair<object, object>> Pairs() => Engine.Pairs(Reference);
}

public sealed class LuaFunction : ScriptReference
{
    internal LuaFunction(ScriptEngine engine, int reference, nint address) : base(engine, reference) => Address = address;

    /// <summary>The same for all who hold the same function.</summary>
    internal nint Address { get; }

    bool isOver;

    /// <summary>Only this part of the screen calls it, so the scripts get it back when that is gone.</summary>
    internal void EndWith(EngineObject part) => Engine.ReleaseAfter(part, this);

    internal void Release()
    {
        if (isOver) return;
        isOver = true;
        GC.SuppressFinalize(this);
        Engine.Drop(Reference);
    }

    /// <summary>Throws a <see cref="ScriptException"/> when the script fails.</summary>
    public object[] Call(params object[] arguments) => Engine.IsClosed || isOver ? [] : Engine.Call(Reference, arguments);

    /// <summary>The first result. A failure is logged, and the caller goes on with nothing.</summary>
    public object Run(params object[] arguments) => RunFor("致命错误", arguments);

    internal object RunFor(string text, object[] arguments)
    {
        try { return Call(arguments) is [object first, ..] ? first : null; }
        catch (ScriptException e)
        {
            e.Report(text);
            return null;
        }
    }
}
