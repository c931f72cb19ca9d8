/*
 * Builds the same skeleton through three SkeletalAnimUtil calls on the first frame, from one
 * texture, JSON text and atlas text, so that the results can be compared by eye.
 */
namespace CrossTheRiver;

/// <summary>For developers: one skeleton, made in each of the three ways, side by side.</summary>
public sealed class Test_RhythmGrouping : Component
{
    public Sprite texture;
    public string skeletonJSON, atlasData;

    protected override void OnFirstFrame()
    {
        Component[] figures =
        [
            SkeletalAnimUtil.CreateSkeletalAnimation(texture.Texture, skeletonJSON, atlasData, "Animation"),
            SkeletalAnimUtil.CreateSkeletalGraphic(texture.Texture, skeletonJSON, atlasData, Transform, "Graphic"),
            SkeletalAnimUtil.CreateSkeletalAnimator(texture.Texture, skeletonJSON, atlasData, "Animator"),
        ];
        // They get x = 1, 2 and 3, so they do not cover one another.
        for (int i = 0; i < figures.Length; i++) CTransform.SetPositionX(figures[i], i + 1);
    }
}
