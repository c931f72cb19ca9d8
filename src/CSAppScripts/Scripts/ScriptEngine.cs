using System.Collections.Concurrent;
using System.Reflection;
using System.Runtime.CompilerServices;
using System.Runtime.InteropServices;
using System.Text;
using KeraLua;
using StageEngine;
using NativeFunction = KeraLua.LuaFunction;

namespace CSAppScripts;

/// <summary>A script failed. The message names file and line and tells how it came there.</summary>
public sealed class ScriptException(string message) : Exception(message)
{
    /// <summary>Into the program's log as an exception, told by the script's own lines and not by ours.</summary>
    internal void Report(string text) => Platform.Log(LogKind.Exception, $"{text}__{Message}", () => "");
}

/// <summary>
/// The scripts' language, with nothing in reach of them but the language itself and the functions and classes that were handed over:
/// no files, no processes, no code from elsewhere. Objects of other classes are closed boxes to them. Main thread only.
/// </summary>
public sealed partial class ScriptEngine : IDisposable
{
    // An error may not jump across our own frames, so every call home answers whether it went well and the script raises.
    const string Prelude = """
        local call, release, describe, source, get, set, make = ...
        local error, select, tostring, traceback = error, select, tostring, debug.traceback

        local function check(ok, ...)
          if ok then return ... end
          error((...), 2)
        end

        local loaded = {}
        function require(name)
          if loaded[name] == nil then
            local result = check(source(name))(name)
            loaded[name] = result == nil and true or result
          end
          return loaded[name]
        end

        os = { time = os.time, clock = os.clock, date = os.date }
        string.dump = nil
        io, debug, package, load, loadfile, dofile, loadstring, collectgarbage = nil

        local object = { __gc = release, __metatable = "object" }
        function object.__tostring(o) return check(describe(o)) end
        function object.__index(o, name) return check(get(o, name)) end
        function object.__newindex(o, name, value) return check(set(o, name, value)) end
        function object.__call(...) return check(make(...)) end

        -- So that a script can compare what it was given.
        local wrapped = setmetatable({}, { __mode = "k" })

        return object,
          function(target)
            wrapped[target] = wrapped[target] or function(...) return check(call(target, ...)) end
            return wrapped[target]
          end,
          function(message) return traceback(tostring(message), 2) end
        """;

    readonly Lua main;
    readonly Func<string, byte[]> findModule;
    /// <summary>The native side keeps only their addresses.</summary>
    readonly NativeFunction[] natives;
    readonly int objectKind, wrap, traceback, boxes;
    readonly Dictionary<int, object> objects = [];
    readonly Dictionary<object, int> ids = new(ReferenceEqualityComparer.Instance);
    readonly ConcurrentQueue<int> dropped = new();
    /// <summary>Functions that a part of the screen calls.</summary>
    readonly List<(EngineObject Part, WeakReference<LuaFunction> Function)> listeners = [];
    readonly ScriptMembers members = new();
    int lastId;
    /// <summary>The thread of the script that is running.</summary>
    Lua lua;

    /// <param name="findModule">The text of a module that a script requires; null when there is none.</param>
    public ScriptEngine(Func<string, byte[]> findModule)
    {
        this.findModule = findModule;
        lua = main = new Lua { Encoding = Encoding.UTF8 };
        natives = [CallHome, Release, Describe, LoadModule, GetMember, SetMember, Make];
        Load(Encoding.UTF8.GetBytes(Prelude), "host");
        foreach (NativeFunction native in natives) lua.PushCFunction(native);
        if (lua.PCall(natives.Length, 3, 0) != LuaStatus.OK) throw new ScriptException(PopText());
        traceback = lua.Ref(LuaRegistry.Index);
        wrap = lua.Ref(LuaRegistry.Index);
        objectKind = lua.Ref(LuaRegistry.Index);
        // Boxes that a script still holds, so that the same object is always the same value.
        lua.NewTable();
        lua.NewTable();
        lua.PushString("v");
        lua.SetField(-2, "__mode");
        lua.SetMetaTable(-2);
        boxes = lua.Ref(LuaRegistry.Index);
    }

    public bool IsClosed { get; private set; }
    internal ScriptCallbacks Callbacks { get; } = new();

    public void Dispose()
    {
        if (IsClosed) return;
        IsClosed = true;
        main.Close();
    }

    public void CollectGarbage()
    {
        ForgetDestroyed();
        lua.GarbageCollector(LuaGC.Collect, 0);
    }

    /// <summary>
    /// A panel's button holds the function of a script, and that the panel or whom it tells of its end. Neither collector sees the whole
    /// ring, so it is cut here, when the panel is gone.
    /// </summary>
    void ForgetDestroyed()
    {
        foreach ((int id, object value) in objects)
        {
            if (value.IsAlive()) continue;
            objects.Remove(id);
            ids.Remove(value);
        }
        listeners.RemoveAll(listener =>
        {
            if (!listener.Function.TryGetTarget(out LuaFunction function)) return true;
            if (listener.Part.IsAlive()) return false;
            function.Release();
            return true;
        });
    }

    internal void ReleaseAfter(EngineObject part, LuaFunction function) => listeners.Add((part, new(function)));

    // Running

    /// <summary>Source text only: compiled code could break out of the language.</summary>
    void Load(byte[] text, string name)
    {
        if (lua.LoadBuffer(text, "@" + name, "t") != LuaStatus.OK) throw new ScriptException(PopText());
    }

    public object[] DoString(string chunk, string name = "chunk")
    {
        Load(Encoding.UTF8.GetBytes(chunk), name);
        return Run([]);
    }

    internal object[] Call(int function, object[] arguments)
    {
        lua.CheckStack(arguments.Length + 8);
        lua.RawGetInteger(LuaRegistry.Index, function);
        return Run(arguments);
    }

    /// <summary>The function lies on top of the stack.</summary>
    object[] Run(object[] arguments)
    {
        FreeDropped();
        int bottom = lua.GetTop() - 1;
        lua.RawGetInteger(LuaRegistry.Index, traceback);
        lua.Insert(bottom + 1);
        foreach (object argument in arguments) Push(argument);
        LuaStatus status = lua.PCall(arguments.Length, -1, bottom + 1);
        if (status != LuaStatus.OK)
        {
            string message = PopText();
            lua.SetTop(bottom);
            throw new ScriptException(message);
        }
        object[] results = new object[lua.GetTop() - bottom - 1];
        for (int i = 0; i < results.Length; i++) results[i] = Read(bottom + 2 + i);
        lua.SetTop(bottom);
        return results;
    }

    string PopText()
    {
        string text = lua.ToString(-1, false) ?? "A script failed without a message.";
        lua.Pop(1);
        return text;
    }

    /// <summary>Some globals are asked for in every frame; their names are encoded once.</summary>
    readonly Dictionary<string, byte[]> globalNames = [];

    public object this[string global]
    {
        get
        {
            if (!globalNames.TryGetValue(global, out byte[] name)) globalNames[global] = name = Encoding.UTF8.GetBytes(global);
            lua.PushGlobalTable();
            lua.PushBuffer(name);
            lua.RawGet(-2);
            object value = Read(-1);
            lua.Pop(2);
            return value;
        }
        set
        {
            lua.PushGlobalTable();
            SetField(global, value);
            lua.Pop(1);
        }
    }

    object GetField(object key)
    {
        Push(key);
        lua.RawGet(-2);
        object value = Read(-1);
        lua.Pop(1);
        return value;
    }

    void SetField(object key, object value)
    {
        Push(key);
        Push(value);
        lua.RawSet(-3);
    }

    internal object GetField(int table, object key)
    {
        lua.CheckStack(8);
        lua.RawGetInteger(LuaRegistry.Index, table);
        object value = GetField(key);
        lua.Pop(1);
        return value;
    }

    internal void SetField(int table, object key, object value)
    {
        lua.CheckStack(8);
        lua.RawGetInteger(LuaRegistry.Index, table);
        SetField(key, value);
        lua.Pop(1);
    }

    internal List<KeyValuePair<object, object>> Pairs(int table)
    {
        List<KeyValuePair<object, object>> pairs = [];
        lua.CheckStack(8);
        lua.RawGetInteger(LuaRegistry.Index, table);
        lua.PushNil();
        while (lua.Next(-2))
        {
            pairs.Add(new(Read(-2), Read(-1)));
            lua.Pop(1);
        }
        lua.Pop(1);
        return pairs;
    }

    /// <summary>From any thread: a value of the language is no longer held here.</summary>
    internal void Drop(int reference) => dropped.Enqueue(reference);

    void FreeDropped()
    {
        while (dropped.TryDequeue(out int reference)) lua.Unref(LuaRegistry.Index, reference);
    }

    // What the program hands over

    /// <summary>Gives scripts a global table with every public method that the class declares.</summary>
    public void Bind(string table, Type functions)
    {
        Dictionary<object, object> bound = [];
        foreach (MethodInfo method in functions.GetMethods(BindingFlags.Public | BindingFlags.Static | BindingFlags.DeclaredOnly))
            if (!method.IsSpecialName) bound[method.Name] = new HostFunction([method]);
        this[table] = bound;
    }

    /// <summary>Gives scripts a class under its name, and opens its objects to them.</summary>
    public void Bind(ScriptClass listed)
    {
        members.Add(listed);
        if (listed.Type.IsGenericType) return;
        string[] steps = listed.Name.Split('.');
        this[steps[0]] = steps[1..].Reverse().Aggregate((object)listed, (inner, step) => new Dictionary<object, object> { [step] = inner });
    }

    /// <summary>What the script passed after its first value.</summary>
    object[] ReadRest()
    {
        object[] values = new object[lua.GetTop() - 1];
        for (int i = 0; i < values.Length; i++) values[i] = Read(i + 2);
        return values;
    }

    int CallHome(nint state) => Home(state, () => ((HostFunction)Read(1)).Call(ReadRest()));
    int GetMember(nint state) => Home(state, () => members.Get(Read(1), $"{Read(2)}"));
    int Make(nint state) => Home(state, () => members.Make(Read(1), ReadRest()));

    int SetMember(nint state) => Home(state, () =>
    {
        members.Set(Read(1), $"{Read(2)}", Read(3));
        return null;
    });

    int LoadModule(nint state) => Home(state, () =>
    {
        string name = lua.ToString(1, false);
        byte[] text = findModule(name) ?? throw new ScriptException($"There is no script named '{name}'.");
        Load(text, name.Replace('.', '/') + ".lua");
        return OnStack;
    });

    int Describe(nint state) => Home(state, () => Read(1)?.ToString() ?? "gone");

    static readonly object OnStack = new();

    /// <summary>Runs our code for a script. Whatever is thrown goes back as a text.</summary>
    int Home(nint state, Func<object> work)
    {
        Lua before = lua;
        try
        {
            lua = Lua.FromIntPtr(state);
            lua.Encoding = Encoding.UTF8;
            lua.CheckStack(16);
            object result = work();
            int top = lua.GetTop();
            lua.PushBoolean(true);
            if (ReferenceEquals(result, OnStack))
            {
                lua.Insert(top);
                return 2;
            }
            object[] results = result switch
            {
                HostFunction.Several several => several.Values,
                ITuple tuple => [.. Enumerable.Range(0, tuple.Length).Select(i => tuple[i])],
                _ => [result],
            };
            foreach (object each in results) Push(each);
            return 1 + results.Length;
        }
        catch (Exception e)
        {
            lua.PushBoolean(false);
            Push(e is ScriptException ? e.Message : $"{e.GetType().Name}: {e.Message}");
            return 2;
        }
        finally { lua = before; }
    }

    int Release(nint state)
    {
        int id = Marshal.ReadInt32(Lua.FromIntPtr(state).ToUserData(1));
        if (objects.Remove(id, out object value) && ids.TryGetValue(value, out int current) && current == id) ids.Remove(value);
        return 0;
    }
}
