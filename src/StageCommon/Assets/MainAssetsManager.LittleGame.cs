using System.Runtime.CompilerServices;
using StageEngine;

namespace StgComm;

public static partial class MainAssetsManager
{
    /// <summary>The bundles of the mini-games, through hooks that their loader installs.</summary>
    public static class LittleGame
    {
        public static Action<int> onLoadAssetBundle;
        public static Action onUnLoadAssetBundle;
        public static Func<string, Type, bool> onHasObjEvent;
        public static Func<string, bool> onHasSceneEvent;
        /// <summary>Loads one of their scenes on top; true when it has started.</summary>
        public static Func<string, bool> onLoadSceneEvent;
        public static Func<string, Type, EngineObject> onLoadEvent;
        /// <summary>Finds one of their scenes for the engine; null when it is none of theirs.</summary>
        public static Func<string, SceneMaker> onFindSceneEvent;

        // The manager forgets all hooks when it begins, so it begins before the first is set.
        static LittleGame() => RuntimeHelpers.RunClassConstructor(typeof(MainAssetsManager).TypeHandle);

        internal static void Forget()
        {
            onLoadAssetBundle = null;
            onUnLoadAssetBundle = null;
            onHasObjEvent = null;
            onHasSceneEvent = onLoadSceneEvent = null;
            onLoadEvent = null;
            onFindSceneEvent = null;
        }

        public static void LoadAssetBundle(int gameType) => onLoadAssetBundle?.Invoke(gameType);
        public static void UnLoadAssetBundle() => onUnLoadAssetBundle?.Invoke();
        public static bool HasObj(string path, Type type) => onHasObjEvent?.Invoke(path, type) ?? false;
        public static bool HasScene(string path) => onHasSceneEvent?.Invoke(path) ?? false;
        public static bool LoadScene(string sceneName) => onLoadSceneEvent?.Invoke(sceneName) ?? false;
        public static EngineObject Load(string path, Type type) => onLoadEvent?.Invoke(path, type);
        public static EngineObject Load(string path) => Load(path, typeof(EngineObject));
        public static T Load<T>(string path) where T : EngineObject => Load(path, typeof(T)) as T;
        public static SceneObject LoadGo(string path, Transform parnet = null) =>
            Load<SceneObject>(path) is SceneObject template && template != null ? EngineObject.Copy(template, parnet) : null;
    }
}
