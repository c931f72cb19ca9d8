using StageEngine;
using StgComm;

namespace CSAppScripts.ScriptApi;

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
