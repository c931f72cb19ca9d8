using System.Collections;

namespace CSGames;

/// <summary>Plays a clip once and tells when it began and when it is over.</summary>
public sealed class PlayAudioManager : StgSingleton<PlayAudioManager>
{
    public AudioClip audioClip;
    public AudioSource audioSource;

    protected override void OnCreated() => audioSource = Object.GetOrAdd<AudioSource>();

    /// <summary>The end comes after the clip's length, also when the source was stopped.</summary>
    public void PlayAudioOneShot(AudioSource source, AudioClip clip, Action playCallBack = null, Action playEndcallback = null)
    {
        source.PlayOnce(clip);
        playCallBack?.Invoke();
        StartRoutine(AudioPlayFinished(clip.Length, playEndcallback));
    }

    static IEnumerator AudioPlayFinished(float seconds, Action callback)
    {
        yield return Wait.Seconds(seconds);
        callback?.Invoke();
    }

    public void PlayMp3ForUrl(string mp3Url, Action playCallBack = null, Action playEndCall = null)
    {
        audioClip = null;
        SoundClips.LoadOnce(mp3Url, (clip, error) =>
        {
            if (clip == null) Platform.Log(LogKind.Error, error);
            else PlayAudioOneShot(audioSource, audioClip = clip, playCallBack, playEndCall);
        });
    }
}
