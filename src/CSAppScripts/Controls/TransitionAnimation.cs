using StageEngine;

namespace CSAppScripts;

/// <summary>One screen leaves through a short dark, the next comes out of it.</summary>
public sealed class TransitionAnimation : Component
{
    const float HalfWay = 0.75f;

    Tween curTweener;
    Action curCallback;

    /// <param name="texture1">A picture of the old screen; without one the dark begins at once.</param>
    /// <param name="texture2">Not needed: the new screen stands behind.</param>
    public void DoTransition(Texture texture1, Texture texture2, Action callback,
        SceneObject TransitionQuadNode, SceneObject TransitionBGNode)
    {
        Stop();
        curCallback = callback;
        TransitionQuadNode.Get<RawImage>().Texture = texture1;
        TransitionQuadNode.Active = texture1 != null;
        TransitionBGNode.Active = true;
        TransitionQuadNode.Transform.SetLast();
        TransitionBGNode.Transform.SetLast();
        Image dark = TransitionBGNode.Get<Image>();
        dark.Color = Color.black.WithAlpha(texture1 == null ? 1 : 0);
        curTweener = Tween.Fade(dark, 1, HalfWay).SetEase(Ease.OutSine).OnEnd(() =>
        {
            TransitionQuadNode.Active = false;
            curTweener = Tween.Fade(dark, 0, HalfWay).SetEase(Ease.OutSine).OnEnd(() =>
            {
                TransitionBGNode.Active = false;
                Action then = curCallback;
                curCallback = null;
                then?.Invoke();
            });
        });
    }

    /// <summary>The callback never runs.</summary>
    public void Stop()
    {
        curTweener?.Kill();
        curTweener = null;
        curCallback = null;
    }
}
