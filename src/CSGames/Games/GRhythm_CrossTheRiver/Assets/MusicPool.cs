/*
 * Plays sounds by key through a pool of audio sources, each going back to the pool when its timer
 * ends. Init has to run before a sound can play: it builds the pool and takes the two clip tables.
 * Sounds that may not repeat are kept in single, so that a new start can cut off the earlier one.
 * Rhythms are a coroutine over the single-sound method and use loop ids for the same purpose.
 * Clear drops the pool, which also makes timers still running end without effect.
 */
using System.Collections;
using com.quorble.BGT.structs;

namespace CrossTheRiver;

/// <summary>Plays the crossing's sounds by key, alone or as a rhythm.</summary>
public static class MusicPool
{
    const string tag = "MusicPool";

    public static EGameType currGameType;
    static StgObjectPool<string, AudioSource> musicPool;
    static Dictionary<string, AudioClip> m_durationAudioDic, m_currAudioDic;
    static readonly CLoopIdManager _loopIdManager = new();
    /// <summary>The sounds that a second start cuts off, with their timers.</summary>
    static readonly Dictionary<string, (AudioSource Source, Routine Timer)> single = [];

    /// <summary>
    /// These statics can outlive the objects they point to, so they are forgotten when a frame loop
    /// begins.
    /// </summary>
    static MusicPool() => FrameLoop.Beginning += () =>
    {
        musicPool = null;
        single.Clear();
    };

    public static void Init(Dictionary<string, AudioClip> common, Dictionary<string, AudioClip> ofScene, Transform parent)
    {
        Clear();
        (m_durationAudioDic, m_currAudioDic) = (common, ofScene);
        musicPool = new()
        {
            onObjCreateEvent = key => parent == null ? null : NewSource(key, parent),
            onObjDeathEvent = (_, source) => Silence(source),
            onObjDestroyEvent = (_, source) => EngineObject.Destroy(source == null ? null : source.Object),
        };
    }

    static AudioSource NewSource(string key, Transform parent)
    {
        // The holder starts inactive; PlayMusic turns it on and Silence turns it off again.
        var holder = new SceneObject("mp3-" + key) { Active = false };
        holder.Transform.SetParent(parent, false);
        return holder.Add<AudioSource>();
    }

    static void Silence(AudioSource source)
    {
        if (source == null) return;
        source.Stop();
        source.Object.Active = false;
    }

    public static void Clear()
    {
        musicPool?.SetToDeathList();
        musicPool?.Clear();
        (musicPool, m_durationAudioDic) = (null, null);
        single.Clear();
        ClearMoveId();
    }

    /// <summary>
    /// In a pitch scene the value 3 becomes pitch_octave_3_mp3, in a rhythm scene
    /// rhythm_note_3_mp3.
    /// </summary>
    public static string GetMusicKey(object value) => currGameType switch
    {
        EGameType.e01_pitch => $"pitch_octave_{value}_mp3",
        EGameType.e02_rhythm => $"rhythm_note_{value}_mp3",
        _ => $"{value}",
    };

    /// <summary>Looked up at each play, since every scene may bring its own sound for a key.</summary>
    static AudioClip ClipOf(string key)
    {
        // The plain key is tried in both tables before the key with _mp3 added, and for each name
        // the scene's table comes before the common one.
        foreach (string name in (string[])[key, key + "_mp3"])
            if (m_currAudioDic.TryGetValue(name, out AudioClip clip) || m_durationAudioDic.TryGetValue(name, out clip)) return clip;
        CLog.Ex(tag, $"超级错误...{key}..mp3文件不存在{currGameType}");
        return null;
    }

    /// <param name="duration">Seconds; 0 for the sound's own length.</param>
    /// <param name="callback">Runs at the sound's end; never, when there is no such sound.</param>
    public static Routine PlayMusic(string key, float volume, float duration, bool isCanRepeat, Action callback)
    {
        if (CLogCat.isShowTestLog) CLog.i(tag, $"PlayMusic.......{key}....{volume}....{duration}....{isCanRepeat}");
        StgObjectPool<string, AudioSource> pool = musicPool;
        AudioClip clip = pool == null ? null : ClipOf(key);
        AudioSource source = clip == null ? null : pool.GetObj(key);
        if (source == null)
        {
            CLog.E(tag, pool == null ? "错误............" : "音乐文件==null,..........." + key);
            return null;
        }
        // The earlier timer is stopped before its source goes back, so the callback of a sound
        // that is cut off does not run.
        if (!isCanRepeat && single.Remove(key, out var earlier))
        {
            earlier.Source.StopRoutine(earlier.Timer);
            pool.SetToDeathList(key, earlier.Source);
        }

        source.Object.Active = true;
        (source.Clip, source.Volume, source.Loop) = (clip, volume, duration > clip.Length);
        source.Play();
        // A clip of 1.2 seconds asked to last 3 is looped and stopped here at 3; asked for 0 it
        // plays once, for 1.2.
        Routine timer = source.After(duration == 0 ? clip.Length : duration, () =>
        {
            // After Clear or a new Init the pool is another one, so this old timer must not touch
            // it or call back.
            if (pool != musicPool) return;
            if (!isCanRepeat) single.Remove(key);
            pool.SetToDeathList(key, source);
            callback?.Invoke();
        });
        if (!isCanRepeat) single[key] = (source, timer);
        return timer;
    }

    public static void PlayMusic(string rhythmKey, BeatRender[] beatRenderArr, float volume, bool isCanRepeat, Action callback)
    {
        int id = isCanRepeat ? 0 : ResetLoopId(rhythmKey);
        // Runs on the asset manager's root, not on a source, because the sources change with each
        // beat.
        CrossTheRiverAssetManage.root.StartRoutine(Beats());

        IEnumerator Beats()
        {
            foreach (BeatRender beat in beatRenderArr)
            {
                // Tested before each beat: a newer start of the same rhythm has changed the id,
                // and this one then stops without its callback.
                if (musicPool == null || !isCanRepeat && !LoopIdIsEqual(rhythmKey, id)) yield break;
                // The note's duration picks the sound, while beatTime sets how long it is heard
                // and when the next beat starts.
                PlayMusic(GetMusicKey(beat.duration), volume, beat.beatTime, isCanRepeat, null);
                yield return Wait.Seconds(beat.beatTime);
            }
            callback?.Invoke();
        }
    }

    public static int ResetLoopId(string rhythmKey) => _loopIdManager.ResetLoopId(rhythmKey.GetHashCode());
    public static bool LoopIdIsEqual(string rhythmKey, int id) => _loopIdManager.isEqual(rhythmKey.GetHashCode(), id);
    public static void ClearMoveId() => _loopIdManager.Clear();
}
