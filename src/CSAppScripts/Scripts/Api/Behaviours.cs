using StageEngine;

namespace CSAppScripts.ScriptApi;

/// <summary>Tables of scripts that live on an object of the screen.</summary>
public static class Behaviours
{
    public static void add(SceneObject node, LuaTable table) => node.Add<LuaBehaviour>().Init(table);

    /// <summary>Kind is Button, Toggle, Slider, Scrollbar, ScrollRect or DropDown.</summary>
    public static void listen(SceneObject owner, SceneObject node, LuaFunction function, string kind) =>
        owner.Get<LuaBehaviour>().AddClick(node, function, kind);
}
