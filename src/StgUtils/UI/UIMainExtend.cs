/*
 * Animates the "view" child of a panel root, fades images and plays picture loops. AnimOpenView
 * and AnimCloseView chain tweens and use the view's layer as a lock: MovingLayer means busy, and
 * the last step sets the UI layer again before it calls the listener. Views that are closing also
 * stand in a table, since the layer alone does not tell the direction. Fades run as routines on
 * CMono, picture loops on a component of the image's own object.
 */
using System.Collections;
using System.Runtime.CompilerServices;
using CSUtils;
using StageEngine;

namespace StgUtils;

/// <summary>How panels and dialogs come and go: the child "view" grows out of a button, or flies back to it.</summary>
public static class UIMainExtend
{
    const string tag = "UIMainExtend";
    const int MovingLayer = 12;

    /// <summary>Views on their way out.</summary>
    static readonly ConditionalWeakTable<Transform, CEvent> closing = [];

    public sealed class CEvent { public Action onEndEvent; }

    public static bool IsClosing(Transform view) => closing.TryGetValue(view, out _);

    /// <summary>A view that is on its way, in or out, is left to it.</summary>
    public static CEvent AnimOpenView(Transform uiRoot, Transform openButton = null, float animTime = 0.4f)
    {
        // Handed back before the tweens end, so the caller can still set onEndEvent on it.
        var done = new CEvent();
        Transform view = ViewOf(uiRoot, "打开");
        if (view == null || view.Object.Layer == MovingLayer) return done;

        view.Object.Layer = MovingLayer;
        view.LocalPosition = Vector3.zero;
        if (openButton != null)
        {
            view.Position = openButton.Position;
            Tween.MoveLocal(view, Vector3.zero, animTime * 0.5f).Unscaled();
        }
        view.LocalScale = Even(0.1f);
        // With the default 0.4 the view grows to 0.3 in 0.2 seconds, while it travels from the
        // button to the middle, and to full size in another 0.4: 0.6 in all.
        Tween.Scale(view, 0.3f, animTime * 0.5f).Unscaled().OnEnd(() =>
            Tween.Scale(view, 1, animTime).SetEase(Ease.InOutBack).Unscaled().OnEnd(() =>
            {
                view.LocalPosition = Vector3.zero;
                // The lock is released before the listener is called, so that a listener may close
                // the panel again straight away.
                view.Object.Layer = StgUI_NewUtils.UiLayer;
                done.onEndEvent?.Invoke();
            }));
        return done;
    }

    public static CEvent AnimCloseView(Transform uiRoot, Transform openButton = null, Action onEndEvent = null, float animTime = 0.4f)
    {
        var done = new CEvent { onEndEvent = onEndEvent };
        Transform view = ViewOf(uiRoot, "关闭");
        if (view == null || view.Object.Layer == MovingLayer) return done;

        // Add throws on a key that is already there; the layer check above keeps out a view that
        // is still moving.
        closing.Add(view, done);
        view.Object.Layer = MovingLayer;
        Tween.Scale(view, 0.3f, animTime * 0.5f).SetEase(Ease.InBack).Unscaled().OnEnd(() =>
        {
            Tween.Scale(view, 0.1f, animTime);
            // Without a button the view leaves to x = -1700, at its own height and depth.
            Vector3 target = openButton != null ? openButton.Position : new Vector3(-1700, view.Position.y, view.Position.z);
            Tween.Move(view, target, animTime).Unscaled().OnEnd(() =>
            {
                // The shrinking to 0.1 lasts as long as the flight and may not be done yet; left
                // running, it would write over the scale set below.
                Tween.Kill(view);
                closing.Remove(view);
                view.LocalScale = Vector3.one;
                view.LocalPosition = Vector3.zero;
                // Hidden only after the view is back at full size and in its place, so the next
                // showing finds it ready even without an animation.
                uiRoot.Object.Active = false;
                view.Object.Layer = StgUI_NewUtils.UiLayer;
                done.onEndEvent?.Invoke();
            });
        });
        return done;
    }

    static Vector3 Even(float scale) => new(scale, scale, scale);

    /// <summary>
    /// Also switches the root on, since a hidden one could not show the animation. Gives null, with
    /// a log entry, when the root or its "view" child is missing.
    /// </summary>
    static Transform ViewOf(Transform uiRoot, string what)
    {
        if (uiRoot == null)
        {
            CLog.E(tag, $"错误.无法播放{what}UI动画____uiRoot==null");
            return null;
        }
        uiRoot.Object.Active = true;
        Transform view = uiRoot.Find("view");
        if (view == null) CLog.E(tag, $"错误.无法播放{what}UI动画____view==null");
        return view;
    }

    public static Image FDoFado(this Image image, float endValue, float duration)
    {
        if (image == null) return image;
        if (duration <= 0) image.Color = image.Color.WithAlpha(endValue);
        else CMono.mono.StartRoutine(Fade(image, endValue, duration));
        return image;
    }

    static IEnumerator Fade(Image image, float endValue, float duration)
    {
        double endTime = Time.Now + duration;
        // Alpha per second, negative when fading out: from 1 to 0 in 0.5 seconds is -2, or 0.04
        // less in a frame of 0.02 seconds.
        float speed = (endValue - image.Color.a) / duration;
        yield return Wait.NextFrame;
        while (image != null && Time.Now < endTime)
        {
            float alpha = image.Color.a + speed * Time.Delta;
            image.Color = image.Color.WithAlpha(alpha);
            if (speed > 0 ? alpha >= endValue : alpha <= endValue) yield break;
            yield return Wait.NextFrame;
        }
        // Reached when the time is up or the image is gone; time running out still lands on the
        // exact end value.
        if (image != null) image.Color = image.Color.WithAlpha(endValue);
    }

    public static Image SetAutoKill(this Image image) => image;

    /// <summary>Shows the pictures in turn, each with a small pulse, until the object is hidden.</summary>
    public static CLoopPlayEmoticon Play(this Image emoticon, Sprite[] sprites, float scale)
    {
        CLoopPlayEmoticon loop = emoticon.Object.GetOrAdd<CLoopPlayEmoticon>();
        loop.Begin(emoticon, sprites, scale);
        return loop;
    }

    public sealed class CLoopPlayEmoticon : Component
    {
        public Action<int> onEndEvent;

        internal void Begin(Image emoticon, Sprite[] sprites, float scale)
        {
            // On a hidden object no loop is started, and a listener left from an earlier one is
            // dropped.
            if (Object.ActiveInScene) StartRoutine(Loop(emoticon, sprites, scale));
            else onEndEvent = null;
        }

        IEnumerator Loop(Image emoticon, Sprite[] sprites, float scale)
        {
            // There must be at least one picture, and scale must not be zero, as it is divided by
            // below.
            for (int i = 0; ; i = (i + 1) % sprites.Length)
            {
                emoticon.Sprite = sprites[i];
                // With scale 1.25 the picture swells to 1.25 in 0.6 seconds and sinks to 1 in 0.2.
                // After 1.5 seconds it is set to 0.8, from where the next pulse starts.
                Tween.Scale(emoticon.Transform, scale, 0.6f)
                    .SetEase(Ease.InOutBack)
                    .OnEnd(() => Tween.Scale(emoticon.Transform, 0.8f * scale, 0.2f));
                yield return Wait.Seconds(1.5f);
                emoticon.Transform.LocalScale = Even(1 / scale);
                onEndEvent?.Invoke(i);
            }
        }

        /// <summary>Off and on again ends what runs on the object.</summary>
        public void Stop()
        {
            Object.Active = false;
            Object.Active = true;
        }
    }
}
