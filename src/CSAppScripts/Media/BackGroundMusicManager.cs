using StageEngine;
using StgUtils;

namespace CSAppScripts;

/// <summary>Music behind the panels, fetched by address. Its end is told by the clock, not by the source.</summary>
public sealed class BackGroundMusicManager : StgSingleton<BackGroundMusicManager>
{
    public AudioSource audioPlayer;
    public Action completeAction;

    readonly Dictionary<string, AudioClip> Dic_Audio = [];
    AudioClip currentClip;
    /// <summary>Seconds played when it was paused.</summary>
    float currentLength;
    bool isPaused;
    int newestCall;

    protected override void OnCreated()
    {
        if (audioPlayer == null) audioPlayer = Object.GetOrAdd<AudioSource>();
        audioPlayer.PlayOnEnable = false;
    }

    public bool IsPlaying() => audioPlayer != null && audioPlayer.IsPlaying;

    public void Play(string url, bool isCache)
    {
        DropWaits();
        int call = ++newestCall;
        if (Dic_Audio.TryGetValue(url, out AudioClip kept))
        {
            Begin(kept);
            return;
        }
        SoundClips.LoadOnce(url, (clip, _) =>
        {
            if (clip == null || this == null) return;
            if (isCache) Dic_Audio.TryAdd(url, clip);
            if (call == newestCall) Begin(clip);
        });
    }

    void Begin(AudioClip clip)
    {
        if (clip != audioPlayer.Clip) (isPaused, currentLength) = (false, 0);
        audioPlayer.Clip = currentClip = clip;
        Play();
        WaitForEnd(clip.Length);
    }

    /// <summary>Goes on after a pause, else from the beginning.</summary>
    public void Play()
    {
        if (audioPlayer.IsPlaying || currentClip == null) return;
        if (isPaused) audioPlayer.Resume();
        else audioPlayer.Play();
        WaitForEnd(currentClip.Length - currentLength);
        (isPaused, currentLength) = (false, 0);
    }

    public void Pause()
    {
        DropWaits();
        if (!audioPlayer.IsPlaying) return;
        (isPaused, currentLength) = (true, audioPlayer.Time);
        audioPlayer.Pause();
    }

    /// <summary>The end is told all the same, when the music would have been over.</summary>
    public void Stop()
    {
        newestCall++;
        (isPaused, currentLength) = (false, 0);
        audioPlayer.Stop();
    }

    void WaitForEnd(float seconds)
    {
        DropWaits();
        After(seconds, () => completeAction?.Invoke());
    }
}
