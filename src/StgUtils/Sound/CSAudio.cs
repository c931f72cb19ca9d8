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
        Fetch(filePath, (loaded, reason) => (isOver, clip, error) = (true, loaded, reason));
        yield return Wait.Until(() => isOver);
        if (clip == null) Platform.Log(LogKind.Error, error);
        callback(clip);
    }

    static void Fetch(string filePath, Action<AudioClip, string> done)
    {
        if (!WebCall.IsWebAddress(filePath))
        {
            SoundClips.Load(filePath, done);
            return;
        }
        string file = Path.Combine(Path.GetTempPath(), Guid.NewGuid().ToString("N"));
        new WebCall("GET", filePath) { SavePath = file, Timeout = 60 }.Send(call =>
        {
            if (!call.IsSuccess) done(null, $"{filePath}: {call.State} {call.Code}");
            else SoundClips.Load(file, (clip, error) => { File.Delete(file); done(clip, error); });
        });
    }

    /// <summary>Tells of each start and stop until the source has no clip any more.</summary>
    public static void ListenerPlayEvent(AudioSource audioSource, Action<bool> callback) => CMono.mono.StartRoutine(_ListenerPlayEvent(audioSource, callback));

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
