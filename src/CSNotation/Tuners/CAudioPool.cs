using CSUtils;
using StageEngine;

namespace com.quorble.Tuner;

/// <summary>Plays short clips side by side, each under a key. A clip cuts off the one before it of the same key.</summary>
public sealed class CAudioPool
{
    readonly Stack<AudioSource> free = new();
    readonly Dictionary<string, (AudioSource Source, Tween Timer)> playing = [];
    SceneObject auParent;

    public void Init(SceneObject parent)
    {
        auParent = new SceneObject("m_audioPool");
        auParent.Transform.SetParent(parent.Transform, false);
    }

    /// <param name="isCanRepeat">The clip before is heard until this one begins.</param>
    /// <param name="callback">Runs when the clip's time is over, also if another has cut it off.</param>
    /// <param name="endTimeDelay">Seconds from the clip's end to the callback.</param>
    public void playAudio(AudioClip ac, string acKey, float delayTime, Action callback, bool isCanRepeat, float endTimeDelay)
    {
        if (ac == null)
        {
            CLog.i(nameof(CAudioPool), "无法播放音频.....");
            return;
        }
        string key = string.IsNullOrEmpty(acKey) ? ac.Name : acKey;
        CLog.i(nameof(CAudioPool), $"准备.播放音频.......{ac.Name}/{key}.....{ac.Length}");
        if (!isCanRepeat && End(key)) CLog.i(nameof(CAudioPool), "终止.播放音频..... ");
        if (delayTime <= 0) Play();
        else playing.TryAdd(key, (null, Tween.Delay(delayTime, Play, auParent)));

        void Play()
        {
            End(key);
            AudioSource source = free.Count > 0 ? free.Pop() : auParent.Add<AudioSource>();
            source.PlayOnce(ac);
            CLog.i(nameof(CAudioPool), $"开始.播放音频.......{ac.Name}.....{ac.Length}");
            Tween end = null;
            end = Tween.Delay(ac.Length + MathF.Max(endTimeDelay, 0), () => Finish(end), auParent);
            playing[key] = (source, end);
        }

        void Finish(Tween end)
        {
            CLog.i(nameof(CAudioPool), $"结束.播放音频.......{ac.Name}.....{ac.Length}");
            if (playing.GetValueOrDefault(key).Timer == end) End(key);
            callback?.Invoke();
        }
    }

    /// <summary>False when nothing plays or waits under this key.</summary>
    bool End(string key)
    {
        if (!playing.Remove(key, out var clip)) return false;
        if (clip.Source == null)
        {
            clip.Timer.Kill();
            return true;
        }
        clip.Source.Stop();
        free.Push(clip.Source);
        return true;
    }
}
