using System.Collections;
using StageEngine;

namespace StgUtils;

/// <summary>Shows pictures one after another, again and again or once; after a single play it hides itself and reports.</summary>
public sealed class CImageSequence : Component
{
    public Sprite[] sprites = [];
    /// <summary>Seconds a picture.</summary>
    public float intervalTime = 0.1f;
    public bool isLoop = true;
    public Action d_PlayEndEvent;
    Image image;

    protected override void OnCreated() => image = Get<Image>();
    protected override void OnEnabled()
    {
        StopAllRoutines();
        StartRoutine(Play());
    }

    IEnumerator Play()
    {
        do
        {
            foreach (Sprite sprite in sprites)
            {
                image.Sprite = sprite;
                yield return Wait.Seconds(intervalTime);
            }
        }
        while (isLoop && sprites.Length > 0);
        Object.Active = false;
        d_PlayEndEvent?.Invoke();
    }

    public void S_SetRadius(float radius) => Rect.SetSize(new(2 * radius, 2 * radius));
}
