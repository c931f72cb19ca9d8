using System.Collections;
using StageEngine;

namespace StgUtils;

public static class CSAudio
{
    /// <summary>Hands over the clip of a file or address, or none when it can't be had.</summary>
    public static void LoadAudio(string filePath, Action<AudioClip> callback) => CMono.mono.StartRoutine(_LoadAudio(filePath, callback));

    /// <summary>The same as steps for a routine of the caller's; one that is given up calls nobody back.</summary>
    public static IEnumerator _LoadAudio(string filePath, Action<AudioClip> callback)
    {
        (bool isOver, AudioClip clip, string error) = (false, null, null);
        SoundClips.LoadOnce(filePath, (loaded, reason) => (isOver, clip, error) = (true, loaded, reason));
        yield return Wait.Until(() => isOver);
        if (clip == null) Platform.Log(LogKind.Error, error);
        callback(clip);
    }

    /// <summary>Tells of each start and stop until the source has no clip any more.</summary>
    public static void ListenerPlayEvent(AudioSource audioSource, Action<bool> callback) =>
        CMono.mono.StartRoutine(_ListenerPlayEvent(audioSource, callback));

    public static IEnumerator _ListenerPlayEvent(AudioSource audioSource, Action<bool> callback)
    {
        bool isPlaying = audioSource != null && audioSource.IsPlaying;
        while (audioSource != null && audioSource.Clip != null)
        {
            if (audioSource.IsPlaying != isPlaying)
            {
                isPlaying = !isPlaying;
                callback(isPlaying);
            }
            yield return Wait.NextFrame;
        }
    }
}
