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
    public static bool has(string scene) => Scenes.Source?.Invoke(scene) != null;
    public static void open(string scene, Dictionary<string, object> parameters = null) => CSceneManager.Open(scene, parameters ?? []);
    public static void back() => CSceneManager.BackScene();
}

public static class Sounds
{
    static AudioSource source;

    /// <summary>One of the shared sounds, by its short name.</summary>
    public static void play(string name)
    {
        if (source == null)
        {
            source = new SceneObject("ScriptSounds").Add<AudioSource>();
            EngineObject.KeepAcrossScenes(source.Object);
        }
        if (MainAssetsManager.Load<AudioClip>(name) is AudioClip clip) source.PlayOnce(clip);
    }
}

/// <summary>Sounds of the open lesson.</summary>
public static class Lessons
{
    /// <summary>From the lesson's folder when it was fetched, else from its address.</summary>
    public static void play(string url)
    {
        string file = LessonUtil.URLtoLessonPath(url, false);
        AudioManager.Instance.PlayMp3(File.Exists(file) ? file : url);
    }
}

/// <summary>What there is to learn and to play.</summary>
public static class Catalog
{
    /// <summary>A list of games, each with type, name, subject and picture.</summary>
    public static List<Dictionary<object, object>> games() => [.. GameCatalog.All.Select(g =>
        new Dictionary<object, object> { ["type"] = g.Type, ["name"] = g.Name, ["subject"] = g.Subject, ["picture"] = g.Picture })];

    public static bool playGame(int type, string name) => GameCatalog.Open(type, name);

    /// <summary>A list of lessons in their order, each with id, name, picture and progress from 0 to 1.</summary>
    public static List<Dictionary<object, object>> lessons() => [.. LessonCatalog.All.Select(l =>
        new Dictionary<object, object> { ["id"] = l.Id, ["name"] = l.Name, ["picture"] = l.Picture, ["progress"] = LessonCatalog.ProgressOf(l.Id) })];

    public static void playLesson(string id) => LessonCatalog.Open(id);
}
