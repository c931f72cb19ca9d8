/*
 * Connects one script table to one component. Init looks up the table's life functions once and
 * keeps them in fields, and the engine's overrides pass each step on through Tell. Controls go
 * another way: AddClick puts a listener on the control and the function into mButtonCallbacks, and
 * Answer asks that dictionary at every event whether the function still counts. Until Init has
 * been given a table, steps and AddClick do nothing.
 */
using CSUtils;
using StageEngine;

namespace CSAppScripts;

/// <summary>
/// Lets a script live on a scene object: its table hears the steps of the object's life and what is done to its controls.
/// </summary>
public sealed class LuaBehaviour : Component
{
    const string tag = "LuaBehaviour", Fatal = "致命错误";

    LuaTable mLuaTable;
    LuaFunction luaStart, luaOnDestroy, luaOnEnable, luaOnDisable, luaOnApplicationQuit, luaOnApplicationPause, luaOnApplicationFocus;
    readonly Dictionary<string, LuaFunction> mButtonCallbacks = [];

    public bool isCreated { get; private set; } = true;
    /// <summary>
    /// True only once a Start function has returned without a ScriptException; it stays false for a
    /// table that has no Start.
    /// </summary>
    public bool mIsStarted { get; private set; }

    public void Init(LuaTable tb)
    {
        mLuaTable = tb;
        if (tb == null)
        {
            Platform.Log(LogKind.Warning, "mLuaTable is null:" + Name);
            return;
        }
        // All lookups come before Awake runs, so a function that Awake puts into the table or
        // replaces there is not picked up by these fields.
        luaStart = tb.Function("Start");
        luaOnDisable = tb.Function("OnDisable");
        luaOnEnable = tb.Function("OnEnable");
        luaOnDestroy = tb.Function("OnDestroy");
        luaOnApplicationPause = tb.Function("OnApplicationPause");
        luaOnApplicationQuit = tb.Function("OnApplicationQuit");
        luaOnApplicationFocus = tb.Function("OnApplicationFocus");

        Tell(tb.Function("Awake"), tb);
        if (luaOnEnable == null) return;
        // The object was switched on before the script was there to hear it.
        isCreated = true;
        Tell(luaOnEnable, tb);
    }

    public bool CheckValid() => mLuaTable != null;
    public void DontDestroyOnLoadThis() => KeepAcrossScenes(Object);

    /// <summary>
    /// A step for which the table has no function is skipped here, as are all steps that come
    /// before Init.
    /// </summary>
    static void Tell(LuaFunction function, object argument) => function?.Run(argument);

    protected override void OnEnabled() => Tell(luaOnEnable, mLuaTable);

    protected override void OnFirstFrame()
    {
        if (luaStart == null) return;
        try
        {
            luaStart.Call(mLuaTable);
            mIsStarted = true;
        }
        catch (ScriptException e) { e.Report(Fatal); }
    }

    /// <summary>
    /// Pause and focus hand over the flag alone, while the other steps hand over the table.
    /// </summary>
    protected override void OnAppPause(bool paused) => Tell(luaOnApplicationPause, paused);
    protected override void OnAppFocus(bool focused) => Tell(luaOnApplicationFocus, focused);
    protected override void OnAppQuit() => Tell(luaOnApplicationQuit, mLuaTable);
    protected override void OnDisabled() => Tell(luaOnDisable, mLuaTable);
    protected override void OnDestroyed() => Tell(luaOnDestroy, mLuaTable);

    // Controls. A function is registered under its object's name, and the first one of a name stays.

    public void AddClick(SceneObject go, LuaFunction luafunc, string type)
    {
        // TryAdd stands last so that a refused call leaves no entry behind. A second object of the
        // same name is ignored until RemoveClick or ClearClick frees the name.
        if (!CheckValid() || go == null || luafunc == null || !mButtonCallbacks.TryAdd(go.Name, luafunc)) return;
        // The arguments differ by control: a Slider at 0.5 calls f(go, 0.5), a Button f(go), but a
        // ScrollRect or DropDown passes its value without the object.
        switch (type)
        {
            case "Button": go.Get<Button>().Clicked.Add(() => Answer(go, luafunc, go)); break;
            case "Toggle": go.Get<Toggle>().Changed.Add(on => Answer(go, luafunc, go, on)); break;
            case "Slider": go.Get<Slider>().Changed.Add(value => Answer(go, luafunc, go, value)); break;
            case "Scrollbar": go.Get<ScrollBar>().Changed.Add(value => Answer(go, luafunc, go, value)); break;
            case "ScrollRect": go.Get<ScrollView>().Changed.Add(at => Answer(go, luafunc, at)); break;
            case "DropDown": go.Get<Dropdown>().Changed.Add(index => Answer(go, luafunc, index)); break;
            default: CLog.E(tag, "类型错误"); break;
        }
    }

    /// <summary>
    /// The name is read at the time of the event, so the object has to keep the name it had in
    /// AddClick.
    /// </summary>
    void Answer(SceneObject go, LuaFunction function, params object[] arguments)
    {
        // The listener stays on the control when the function was taken away.
        if (mButtonCallbacks.GetValueOrDefault(go.Name) == function) function.Run(arguments);
    }

    /// <summary>
    /// Only the entry goes, which silences the listener through Answer and frees the name for
    /// another function.
    /// </summary>
    public void RemoveClick(SceneObject go)
    {
        if (go != null) mButtonCallbacks.Remove(go.Name);
    }

    public void ClearClick() => mButtonCallbacks.Clear();
}
