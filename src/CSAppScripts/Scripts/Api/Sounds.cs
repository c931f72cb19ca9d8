using StageEngine;
using StgComm;

namespace CSAppScripts.ScriptApi;

public static class Sounds
{
    static AudioSource source;

    public static bool isPlaying() => source != null && source.IsPlayingOnce;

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

    /// <summary>Ends what <see cref="play"/> has begun.</summary>
    public static void stop()
    {
        if (source != null) source.Stop();
    }

    /// <summary>A recording of the app's own, or one at the service.</summary>
    public static void playFile(string path)
    {
        if (StgUtils.WebCall.IsWebAddress(path)) AudioManager.Instance.PlayUrl(path);
        else if (CSUtils.SafePath.IsInside(Platform.DataFolder, path)) AudioManager.Instance.PlayMp3(path);
    }

    public static void stopFile() => AudioManager.Instance.StopMp3();
}
