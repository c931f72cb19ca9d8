using StageEngine;
using StgComm;
using StgUtils;

namespace com.quorble.common;

/// <summary>
/// The scripts' player of MP3s and the four effects. Unlike <see cref="StgComm.AudioManager"/>,
/// it never reports the end of an MP3 that was stopped or replaced.
/// </summary>
public sealed class AudioManager : Mp3Player<AudioManager>
{
    readonly Dictionary<SoundEffect, AudioClip> cachedAudioClip = [];
    /// <summary>A piece that is made ready but not played stops its source, and would cut the effects off.</summary>
    AudioSource effects;

    protected override void OnCreated()
    {
        base.OnCreated();
        effects = Object.Add<AudioSource>();
    }

    public void PlayOpenSound() => PlaySoundEffect(SoundEffect.Open);
    public void PlayRightSound() => PlaySoundEffect(SoundEffect.Right);

    /// <summary>The first use of an effect replaces what plays, unless an MP3 loads after it; later ones mix over it.</summary>
    public void PlaySoundEffect(SoundEffect effectType)
    {
        ForgetCallbacks();
        if (cachedAudioClip.TryGetValue(effectType, out AudioClip clip)) effects.PlayOnce(clip);
        else playAndCacheSoundEffect(effectType, newestCall);
    }

    void playAndCacheSoundEffect(SoundEffect effect, int call)
    {
        string path = $"{Platform.PackagedFolder}/mp3/{effect}.mp3";
        Platform.Log(LogKind.Log, "playAndCacheSoundEffect________mp3Path" + path);
        SoundClips.Load(path, (clip, error) =>
        {
            if (clip == null)
            {
                Platform.Log(LogKind.Log, "playAndCacheSoundEffect________playLocalAudio failed" + error);
                return;
            }
            cachedAudioClip[effect] = clip;
            if (this != null && call == newestCall) PutOn(clip);
        });
    }

    /// <summary>The caller goes on owning the clip.</summary>
    public void PlayAudioClip(AudioClip clip)
    {
        ForgetCallbacks();
        if (clip == null) return;
        newestCall++;
        PutOn(clip);
    }
}
