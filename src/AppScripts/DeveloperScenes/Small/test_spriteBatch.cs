/*
 * Each call hangs one new group under this object and fills it with sprite copies at random
 * places.
 */
using StageEngine;

namespace AppScripts;

/// <summary>Strews 400 copies of a sprite over the ground.</summary>
public sealed class test_spriteBatch : Component
{
    public Sprite sample;

    /// <summary>
    /// The child count is read before the new group joins, so from an empty parent the copies are
    /// numbered _0 first, then _1.
    /// </summary>
    public void StrewSample() => CreadeSprite(sample, sample.Name, Transform.ChildCount);

    public void CreadeSprite(Sprite sprite, string assetsPath, int count)
    {
        SceneObject group = new(Path.GetFileName(assetsPath));
        group.Transform.SetParent(Transform, false);
        for (int i = 0; i < 400; i++)
        {
            SceneObject copy = new($"{group.Name}_{count}.{i}");
            copy.Add<SpriteRenderer>().Sprite = sprite;
            copy.Transform.Position = new Vector3(RandomSource.Range(-100, 100), 0, RandomSource.Range(-100, 100));
            copy.Transform.SetParent(group.Transform, true);
        }
    }
}
