/*
 * Tests the script engine mostly by itself, with modules served from memory instead of a bundle.
 * The engine is given a loader, chunks run through DoString, and the checks cover what scripts can
 * reach, where errors are located and how values cross between C# and Lua. One test needs the
 * whole app, to show that a script failing in each frame does not stop it, and the last one covers
 * how asset paths turn into module names.
 */
using System.Text;
using System.Text.Json.Nodes;
using CSAppScripts;
using StageEngine;
using Xunit;

namespace Tests.App;

[Collection("stage")]
public class ScriptTests
{
    static readonly Dictionary<string, string> modules = new()
    {
        ["good"] = "return { name = 'good' }",
        ["bad"] = "local x = 1\nlocal function deep() return x.y.z end\nreturn { run = function() return (deep()) end }",
        ["typo"] = "return {\n  a = = 1 }",
    };

    /// <summary>
    /// For an unknown name the loader returns null, so require has nothing to load and fails.
    /// </summary>
    static ScriptEngine New() => new(name => modules.TryGetValue(name, out string text) ? Encoding.UTF8.GetBytes(text) : null);

    /// <summary>
    /// An attempt passes if it yields nothing. pcall gives false for a refused call, and "ok or
    /// nil" turns that into nil, while a call that went through returns true and fails the test.
    /// </summary>
    [Theory]
    [InlineData("return io")]
    [InlineData("return os.execute")]
    [InlineData("return os.remove")]
    [InlineData("return os.getenv")]
    [InlineData("return debug")]
    [InlineData("return package")]
    [InlineData("return load or loadstring or loadfile or dofile")]
    [InlineData("return string.dump")]
    [InlineData("return getmetatable(node).__index")]
    [InlineData("local ok = pcall(function() return node:GetType() end); return ok or nil")]
    [InlineData("local ok = pcall(function() return node.Name end); return ok or nil")]
    [InlineData("local ok = pcall(setmetatable, node, {}); return ok or nil")]
    [InlineData("local ok = pcall(require, '../../secret'); return ok or nil")]
    public void Scripts_reach_nothing_but_what_they_were_given(string attempt)
    {
        using StageFixture stage = new();
        using ScriptEngine engine = New();
        engine["node"] = new SceneObject("box");
        object got = engine.DoString(attempt) is [object first, ..] ? first : null;
        Assert.True(got is null or "object", $"{attempt} gave {got}");
    }

    [Fact]
    public void Errors_name_file_and_line()
    {
        using ScriptEngine engine = New();
        var bad = (LuaTable)engine.DoString("return require 'bad'")[0];
        string message = Assert.Throws<ScriptException>(() => bad.Function("run").Call()).Message;
        Assert.StartsWith("bad.lua:2:", message);
        Assert.Contains("bad.lua:3:", message);
        Assert.Contains("typo.lua:2:", Assert.Throws<ScriptException>(() => engine.DoString("require 'typo'")).Message);

        // A fault of the program is raised at the script's line, and the script may catch it.
        engine["fail"] = (Action<int>)(n => throw new InvalidOperationException("no " + n));
        Assert.StartsWith("page:2: InvalidOperationException: no 7",
            Assert.Throws<ScriptException>(() => engine.DoString("\nfail(7)", "page")).Message);
        Assert.Equal(false, engine.DoString("return (pcall(fail, 7))")[0]);
    }

    [Fact]
    public void Values_cross_over_and_back()
    {
        using StageFixture stage = new();
        using ScriptEngine engine = New();
        SceneObject box = new("box");
        engine["data"] = new Dictionary<object, object>
        {
            [1] = "一",
            ["list"] = new[] { 3, 4 },
            ["json"] = JsonNode.Parse("""{"a":[true,null,1.5]}"""),
            ["node"] = box,
            ["add"] = (Func<int, float, float>)((a, b) => a + b)
        };

        // Scripts count from 1, in C# arrays and JSON arrays alike: list[2] is 4 and a[3] is 1.5.
        // The text '1' is converted for the int parameter, so add gives 1 + 2.5 = 3.5.
        Assert.Equal(["一", 4L, 1.5, true, 3.5],
            engine.DoString("return data[1], data.list[2], data.json.a[3], data.json.a[1], data.add('1', 2.5)"));
        Assert.Same(box,
            engine.DoString("assert(data.node == same(data.node)); return data.node".Replace("same", "(function(n) return n end)"))[0]);
        // A destroyed object still has a C# reference but reaches the script as nil.
        EngineObject.DestroyNow(box);
        engine["gone"] = box;
        Assert.Equal([null], engine.DoString("return gone"));
    }

    [Fact]
    public void A_script_that_fails_every_frame_stops_nothing()
    {
        using AppRun app = new();
        app.ToMenu();
        LuaManager scripts = LuaManager.Instance;
        int frames = 0;
        scripts.GetLuaEnv()["count"] = (Action)(() => frames++);
        // Frame functions are taken over when "Main" has run; only the last one is looked up each time.
        scripts.DoString("function EndOfFrameUpdate() count() local nothing = nil; nothing.x = 1 end");
        app.World.Stage.ExpectsErrors = true;
        app.World.Stage.Steps(5);
        // count() comes before the faulty statement, so five calls in five steps show that the
        // function is still run after it has failed.
        Assert.Equal(5, frames);
        Assert.Contains(app.Errors, e => e.Contains("chunk:1:"));
        app.Tap("先玩一玩");
        Assert.False(AppRun.Shows("先玩一玩"));
    }

    /// <summary>
    /// The folder prefix and the .lua or .lua.bytes ending are cut off, and the first row shows
    /// that capitals become small letters.
    /// </summary>
    [Theory]
    [InlineData("Assets/Lua/Main.lua", "main")]
    [InlineData("assets/lua_tmp/ui/login.lua.bytes", "ui/login")]
    [InlineData("assets/lua/tmp/main.lua.bytes", "main")]
    [InlineData("assets/tmplua/common/util.lua.bytes", "common/util")]
    public void Script_assets_become_modules(string asset, string module) => Assert.Equal(module, LuaManager.ModuleKey(asset));
}
