/*
 * Starts the script engine and drives it from the engine's frame events. Init reads the bundle
 * into luaStringDic, builds a ScriptEngine that finds its modules there, binds the classes scripts
 * may use, runs "Main" and then keeps the global functions that "Main" left as beats. OnFrame,
 * OnFixedStep, OnLateFrame and OnGUI call those beats, while EndOfFrames looks up its function
 * anew each time. Script errors are reported and not passed on, so one failing frame doesn't end
 * the loop. StackLog goes the other way and brings the program's messages into the scripts' log.
 */
using System.Collections;
using CSUtils;
using StageEngine;
using StgComm;
using StgUtils;

namespace CSAppScripts;

/// <summary>Runs the scripts of "lua.ab": the module "Main" once, then the functions it left for every frame.</summary>
public sealed class LuaManager : StgSingleton<LuaManager>
{
    const string tag = "LuaManager", Fatal = "致命错误";
    const int FramesBetweenCollections = 50, LongestLogLine = 300;

    /// <summary>What begins and ends the name of a script's asset around its module name; the first rule that fits counts.</summary>
    static readonly (Func<string, bool> Fits, string Before, string After)[] keyRules =
    [
        (n => n.StartsWith("assets/lua_tmp/", StringComparison.Ordinal), "assets/lua_tmp/", ".lua.bytes"),
        (n => n.StartsWith("assets/lua/tmp/", StringComparison.Ordinal), "assets/lua/tmp/", ".lua.bytes"),
        (n => n.EndsWith("bytes", StringComparison.Ordinal), "assets/tmplua/", ".lua.bytes"),
        (_ => true, "assets/lua/", ".lua"),
    ];

    /// <summary>A script's part in every frame.</summary>
    public delegate void UpdateBeat();

    /// <summary>
    /// Script bytes by module key, in lower case with slashes, as ModuleKey makes them.
    /// </summary>
    public readonly Dictionary<string, byte[]> luaStringDic = [];
    ScriptEngine luaenv;
    UpdateBeat updateCallBack, lateUpdateCallBack, _luaUpdate, fixedUpdateCallBack, onGUICallBack;
    bool isInit;

    /// <summary>"Main" has run to its end.</summary>
    public bool IsReady { get; private set; }

    /// <summary>Null before the start.</summary>
    public ScriptEngine GetLuaEnv() => luaenv;

    public void Init(bool isForceInit = false)
    {
        CCanvas.CParameter.onLuaLog = (kind, text) => StackLog(text, kind == LogKind.Error);
        if (isInit && !isForceInit) return;
        // Set before the attempt, so a start that failed is repeated only with isForceInit.
        isInit = true;
        try
        {
            // This comes before Dispose: if the bundle can't be loaded, the exception leaves an
            // engine from an earlier start in place.
            ReadModules();
            luaenv?.Dispose();
            // The name is brought into the form of ModuleKey: require 'UI.Panel' looks for
            // "ui/panel" and gets null if there is none. The field is set before "Main" runs, so
            // DoString and StackLog already work for it.
            luaenv = new ScriptEngine(name => luaStringDic.GetValueOrDefault(name.Replace('.', '/').ToLowerInvariant()));
            LuaCustomExport.BindAll(luaenv);
            CLog.E(tag, "加载lua，，，，，，，，，，，，，，，，，");
            luaenv.DoString("return require 'Main'");
            // The beats are globals that "Main" defines, so they can be read only after it has
            // run.
            updateCallBack = Beat("Update");
            fixedUpdateCallBack = Beat("FixedUpdate");
            lateUpdateCallBack = Beat("LateUpdate");
            _luaUpdate = Beat("_luaUpdate");
            onGUICallBack = Beat("OnGUI");
            if (onGUICallBack != null) DevGui.Pass += OnGUI;
            StartRoutine(EndOfFrames(luaenv));
            IsReady = true;
        }
        catch (ScriptException e) { e.Report(Fatal); }
        catch (Exception e) { Platform.Log(LogKind.Exception, $"{Fatal}__{e.Message}", e); }
    }

    /// <summary>
    /// Holds on to the function found now; a script that later assigns another one to the global
    /// doesn't change the beat.
    /// </summary>
    UpdateBeat Beat(string name) => luaenv[name] is LuaFunction function ? () => function.Call() : null;

    static void Run(UpdateBeat beat)
    {
        try { beat?.Invoke(); }
        catch (ScriptException e) { e.Report(Fatal); }
    }

    void ReadModules()
    {
        Bundle bundle = MainAssetsManager.LoadAssetBundle("lua.ab")
            ?? throw new InvalidDataException("The bundle with the scripts can't be read.");
        if (bundle.AssetNames.Count == 0) CLog.E(tag, "加载错误......lua脚本不存在...");
        foreach (string name in bundle.AssetNames) luaStringDic[ModuleKey(name)] = ((TextAsset)bundle.Get(name)).Bytes;
    }

    /// <summary>
    /// "Assets/Lua/UI/Panel.lua" gives "ui/panel" by the last rule. The two tmp rules must stay
    /// ahead of the "bytes" rule, which would fit their names as well but leave their folder in the
    /// key.
    /// </summary>
    public static string ModuleKey(string assetName)
    {
        string name = assetName.ToLowerInvariant();
        var rule = keyRules.First(r => r.Fits(name));
        return name.Replace(rule.Before, "").Replace(rule.After, "");
    }

    /// <summary>Null when the chunk fails, which is logged.</summary>
    public object[] DoString(string chunk)
    {
        if (luaenv == null)
        {
            CLog.E(tag, "The scripts have not started, so this one can't run: " + chunk);
            return null;
        }
        try { return luaenv.DoString(chunk); }
        catch (ScriptException e)
        {
            e.Report(Fatal);
            return null;
        }
    }

    // Frames

    protected override void OnFrame()
    {
        if (luaenv == null) return;
        if (Time.Frame % FramesBetweenCollections == 0) luaenv.CollectGarbage();
        // Both share one try, so an error in Update skips _luaUpdate for that frame.
        try
        {
            updateCallBack?.Invoke();
            _luaUpdate?.Invoke();
        }
        catch (ScriptException e) { e.Report(Fatal); }
    }

    protected override void OnFixedStep() => Run(fixedUpdateCallBack);
    protected override void OnLateFrame() => Run(lateUpdateCallBack);
    void OnGUI() => Run(onGUICallBack);

    /// <summary>
    /// The engine is a parameter because a forced Init replaces the field; each loop ends with the
    /// engine it was started for.
    /// </summary>
    IEnumerator EndOfFrames(ScriptEngine engine)
    {
        while (!engine.IsClosed)
        {
            yield return Wait.EndOfFrame;
            (engine["EndOfFrameUpdate"] as LuaFunction)?.RunFor("错误", []);
        }
    }

    protected override void OnDestroyed()
    {
        if (onGUICallBack != null) DevGui.Pass -= OnGUI;
        luaenv?.Dispose();
    }

    // Log

    public static void StackLog(string log, bool isError = false) => StackLog("", log, isError);

    /// <summary>One line into the scripts' own log, in debug builds.</summary>
    public static void StackLog(string logTag, string log, bool isError)
    {
        // Logging calls into the script engine, so it is limited to the main thread and to the
        // time when there is an engine.
        if (!AppConfig.isDebug || !FrameLoop.OnMainThread || running == null || running.luaenv == null) return;
        // Hide gets the whole text, before the cut. The limit counts the characters before the
        // replacements: 300 with one line break among them become 303.
        log = Secrets.Hide(log);
        string line = log.Length > LongestLogLine ? log[..LongestLogLine] : log;
        line = line.Replace("\n", "--\t\t").Replace('"', ' ').Replace("\\", "--");
        (running.luaenv[isError ? "LogError" : "Log"] as LuaFunction)?.Run($"{logTag}--{line}");
    }

    /// <summary>
    /// Leads the static StackLog to the instance that has the engine.
    /// </summary>
    static LuaManager running;
    protected override void OnCreated() => running = this;
}
