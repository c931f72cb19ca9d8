/*
 * Checks the rules by which a pool of scene objects hands out, takes back and drops its objects,
 * kind by kind. One test walks through them in order, and each step builds on what the pool holds
 * after the one before.
 */
using CSGames;
using StageEngine;
using Xunit;

namespace Games;

[Collection("stage")]
public sealed class GameObjectPoolTests(Classroom room) : IClassFixture<Classroom>
{
    [Fact]
    public void The_first_template_of_a_kind_stays_and_the_oldest_object_comes_back_first()
    {
        room.Enter();
        GameObjectPool pool = new SceneObject("Pool").Add<GameObjectPool>();
        SceneObject first = pool.GetGameObject("fruit", PrefabsPath.flyStarPath),
            second = pool.GetGameObject("fruit", PrefabsPath.scoreTextPath);
        // The second path is ignored: the kind already has its template, which has an image.
        Assert.NotNull(second.Get<Image>());

        // An object given back under a foreign kind is refused and stays active.
        pool.StoreObj("other", first);
        Assert.True(first.Active);
        pool.StoreObj("fruit", first);
        pool.StoreObj("fruit", second);
        SceneObject reused = null;
        Assert.Same(first, pool.GetGameObject("fruit", GameObjectPool.CreateGameObject, again => reused = again));
        Assert.Same(first, reused);
        Assert.True(first.Active && !second.Active);

        pool.DestroyPool("fruit");
        SceneObject third = pool.GetGameObject("fruit", "");
        Assert.NotSame(second, third);
        foreach (SceneObject made in (SceneObject[])[first, second, third, pool.Object]) EngineObject.Destroy(made);
    }
}
