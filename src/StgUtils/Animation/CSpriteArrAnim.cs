/*
 * Steps an image through sprites by adding up frame time; the array is tested for null and empty
 * at each use, so it may be filled later.
 */
using StageEngine;

namespace StgUtils;

/// <summary>The lighter flip-book: always loops, at so many pictures a second.</summary>
public sealed class CSpriteArrAnim : Component
{
    public Sprite[] spriteArr;
    public int speed = 12;
    /// <summary>The object's own unless set.</summary>
    public Image image;
    int playIndex = -1;
    float time;

    protected override void OnCreated()
    {
        if (image == null) image = Get<Image>();
    }

    protected override void OnEnabled()
    {
        if (spriteArr is { Length: > 0 }) image.Sprite = spriteArr[0];
        else image.Color = new(1, 1, 1, 0);
    }

    protected override void OnFirstFrame() => image.Color = Color.white;

    protected override void OnFrame()
    {
        time += Time.Delta;
        if (time <= 1f / speed || spriteArr is not { Length: > 0 }) return;
        time = 0;
        // The index starts at -1, so the first step gives 0 and three sprites then run 1, 2, 0.
        playIndex = (playIndex + 1) % spriteArr.Length;
        image.Sprite = spriteArr[playIndex];
    }
}
