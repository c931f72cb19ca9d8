using CSUtils;
using StageEngine;
using StgComm;

namespace CSAppScripts;

/// <summary>The switch of eye protection. While it is on, every scene gets its veil; the first use after a start brings it back.</summary>
public sealed class SafeEyeUtil : Singleton<SafeEyeUtil>
{
    const string SaveKey = "SafeEyeSwitch";

    static SafeEyeUtil current;

    static SafeEyeUtil() => FrameLoop.Beginning += () =>
    {
        Scenes.Loaded -= Cover;
        current?._Release();
        current = null;
    };

    public bool isOn => Preferences.Has(SaveKey);

    public override void _Init()
    {
        current = this;
        if (isOn) turnOn();
    }

    public void turnOn()
    {
        CSceneManager.isSafeEye = true;
        Preferences.Set(SaveKey, 1);
        Preferences.Save();
        Scenes.Loaded -= Cover;
        Scenes.Loaded += Cover;
        LayerOnScreen().turnOn();
    }

    public void turnOff()
    {
        CSceneManager.isSafeEye = false;
        Preferences.Delete(SaveKey);
        Preferences.Save();
        Scenes.Loaded -= Cover;
        LayerOnScreen().turnOff();
    }

    /// <summary>The scene stack has heard of the scene before, and made it the active one.</summary>
    static void Cover(Scene scene, LoadMode mode) => LayerOnScreen();

    static SafeEyeCanvas LayerOnScreen()
    {
        SceneObject layer = Scenes.Active.Roots.Find(root => root.Name == nameof(SafeEyeCanvas));
        return layer != null ? layer.Get<SafeEyeCanvas>() : SafeEyeCanvas.Create();
    }
}
