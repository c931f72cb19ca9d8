/*
 * Checks two pools: StgObjPool, which hands out scene object copies by name, and CObjectPool,
 * which makes its items through callbacks. The indexer of the first both takes and returns, so
 * reading it changes the pool. Scene objects need a running stage, so those tests open a fixture
 * first, while the callback pool works on plain strings.
 */
using CSUtils;
using StageEngine;
using StgComm;
using StgUtils;
using Xunit;

namespace Tests.Foundation;

[Collection("stage")]
public class PoolTests
{
    [Fact]
    public void NamedCopiesAreKeptUpToTheirNumber()
    {
        using StageFixture stage = new();
        List<string> console = [];
        Platform.Logged += (text, _, _) => console.Add(text);
        StgObjPool pool = StgObjPool.getInstance();
        pool.createPool("noteHead", 3, new SceneObject("template"));
        // One more than the pool holds: the fourth is still handed out, with a single log line.
        EngineObject[] taken = [.. Enumerable.Range(0, 4).Select(_ => pool["noteHead"])];
        Assert.Equal(["ObjectPool get [noteHead] left count 0 / 3"], console);
        Assert.All(taken, copy => Assert.True(((SceneObject)copy).Active));
        foreach (EngineObject copy in taken) pool["noteHead"] = copy;
        // A second return must not store the copy twice or move it to the front, so taken[2] comes
        // out next.
        pool["noteHead"] = taken[0];
        // The array still refers to the fourth copy, but a destroyed object compares equal to
        // null.
        Assert.Equal([true, true, true, false], taken.Select(copy => copy != null));
        Assert.Same(taken[2], pool["noteHead"]);

        pool.createPool("ccNode", 5, new SceneObject("node"));
        var text = (SceneObject)pool["ccNode"];
        text.Transform.LocalScale = new(3, 3, 3);
        // Returned under another name, the copy still lands in ccNode, with its scale back at one.
        pool["ccNodeText"] = text;
        Assert.Same(text, pool["ccNode"]);
        Assert.Equal(Vector3.one, text.Transform.LocalScale);
        Assert.Null(pool["nothing"]);
    }

    [Fact]
    public void CopiesThatWentWithTheirSceneAreNotHandedOut()
    {
        using StageFixture stage = new();
        StgObjPool pool = StgObjPool.getInstance();
        pool.createPool("a", 2, new SceneObject("template"));
        CObject.DestroyImmediate(pool.rootObject.Transform.Child(1).Object);
        // The first destruction moved the later children down, so index 1 is a different object
        // now.
        CObject.DestroyImmediate(pool.rootObject.Transform.Child(1).Object);
        Assert.True(pool["a"]);
        CObject.DestroyImmediate(pool.rootObject);
        Assert.False(pool.hasPool("a"));
        Assert.Null(pool["a"]);
        pool.createPool("a", 1, new SceneObject("template"));
        Assert.True(pool["a"]);
    }

    [Fact]
    public void KindsArePooledApart()
    {
        int made = 0, parked = 0;
        List<string> destroyed = [];
        var pool = new CObjectPool<string, string>
        {
            onObjCreateEvent = kind => kind + made++,
            onObjDeathEvent = (_, _) => parked++,
            onObjDestroyEvent = (_, item) => destroyed.Add(item),
        };
        string first = pool.GetObj("a"), second = pool.GetObj("a");
        // The first request makes five items at once, a0 to a4.
        Assert.Equal(("a0", "a1", 5), (first, second, made));
        pool.SetToDeathList("a", first);
        Assert.Single(LogLines.During(() => pool.SetToDeathList("a", first)));
        Assert.Equal(2, parked);
        pool.SetInfo("a", 4, 10);
        // Without an item, this returns what is still out, a1. Four are free already (a2, a3, a4,
        // a0), the limit set above, so a1 is destroyed.
        pool.SetToDeathList("a");
        Assert.Equal([second], destroyed);
        pool.IUpdate(10);
        Assert.Equal([second], destroyed);
        // The time limit of 10 must be exceeded, not just reached; then the four free items go and
        // the kind with them.
        pool.IUpdate(11);
        Assert.Equal(5, destroyed.Count);
        Assert.Empty(pool.o_poolDic);
    }
}
