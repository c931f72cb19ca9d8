using StageEngine;
using StgComm;
using StgUtils;

namespace CSAppScripts.ScriptApi;

/// <summary>The device's screen and the screens of the app.</summary>
public static class Screens
{
    public static bool isUpright() => ScreenResolution.isPortrait;

    /// <summary>Called whenever the device was turned.</summary>
    public static void turned(LuaFunction function) => ScreenResolution.onChangeCall += (isPortrait, _, _, _) => function.Run(isPortrait);

    /// <summary>The canvas of the screen in front.</summary>
    public static SceneObject canvas()
    {
        List<SceneObject> roots = CSceneManager.GetCurrentScene().Roots;
        return roots.Find(o => o.Name == "Canvas") ?? roots.Find(o => o.Get<Canvas>() != null);
    }

    public static string front() => CSceneManager.GetCurrentScene().Name;
    public static bool has(string scene) => Scenes.Has(scene);
    public static void open(string scene, Dictionary<string, object> parameters = null) => CSceneManager.Open(scene, parameters ?? []);
    public static void back() => CSceneManager.BackScene();
}
