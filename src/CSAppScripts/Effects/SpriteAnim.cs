/*
 * Steps through a list of sprites on the object's Image, driven by OnFrame, which adds up frame
 * time until one interval has passed. Setting play to false freezes both the picture and the time
 * gathered so far.
 */
using StageEngine;

namespace CSAppScripts;

/// <summary>Shows pictures in turn on its image, each at its own size.</summary>
public sealed class SpriteAnim : Component
{
    public List<Sprite> sprites = [];
    /// <summary>Pictures a second.</summary>
    public int speed;
    public bool play = true;
    Image image;
    float currentTime;
    /// <summary>
    /// Starts before the list so that the first step lands on picture 0, one interval after playing
    /// begins.
    /// </summary>
    int currIndex = -1;

    protected override void OnCreated()
    {
        image = Get<Image>();
        if (image == null) Platform.Log(LogKind.Error, "缺少 Image");
    }

    protected override void OnFrame()
    {
        if (!play || speed <= 0 || sprites.Count == 0 || image == null) return;
        currentTime += Time.Delta;
        if (currentTime < 1f / speed) return;
        // The surplus is dropped, not carried over: at speed 10 with frames of 0.04 s, the change
        // comes on the third frame, at 0.12 s, and counting restarts from 0.
        currentTime = 0;
        // The remainder keeps the index valid even if the list was shortened meanwhile.
        currIndex = (currIndex + 1) % sprites.Count;
        image.Sprite = sprites[currIndex];
        image.SetNativeSize();
    }
}
