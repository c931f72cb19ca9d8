/*
 * Checks the node helpers, the object pools, the long list and the queue to the main thread, each
 * on its own StageFixture. The pool is a singleton whose indexer takes a copy out when read and
 * puts one back when set, so these tests clear it before they end. The "stage" collection keeps
 * the tests from running in parallel on that shared state.
 */
using com.quorble.common;
using CSAppScripts;
using StageEngine;
using Xunit;

[Collection("stage")]
public class NodeTests
{
    [Fact]
    public void Removed_nodes_return_to_the_pool_their_name_begins_with()
    {
        using StageFixture stage = new();
        ObjectPool pool = ObjectPool.getInstance();
        pool.createPool("ccNode", 3, new SceneObject("template", typeof(UiRect)));
        var root = new SceneObject("root", typeof(UiRect));

        // Four are taken from a pool of three, so the last one has to be made on demand and must
        // be as usable as the others.
        List<SceneObject> taken = [.. Enumerable.Range(0, 4).Select(_ => root.clone<SceneObject>(true, "ccNode"))];
        Assert.All(taken, node => Assert.True(node.Active && node.Name == "ccNode"));
        Assert.Equal(4, taken.Distinct().Count());

        foreach (SceneObject node in taken) root.addChild(node);
        // The new name only begins with the pool's name, which must be enough for the node to find
        // its way back. The child without a pool must not get in the way.
        taken[3].Name = "ccNode17";
        taken[3].addChild(new SceneObject("loose"));
        root.removeAllChildren();
        Assert.Equal(0, root.getChildrenCount());
        Assert.All(taken, node => Assert.False(node.Active));
        Assert.Same(taken[3], pool["ccNode"]);
        pool.clear();
        Assert.Null(pool["ccNode"]);
    }

    [Fact]
    public void A_pool_skips_copies_that_died_with_their_scene()
    {
        using StageFixture stage = new();
        ObjectPool pool = ObjectPool.getInstance();
        pool.createPool("imageNode", 2, new SceneObject("template"));
        SceneObject first = (SceneObject)pool["imageNode"];
        pool["imageNode"] = first;
        // The destroyed copy is still listed in the pool, so the next read has to pass over it and
        // hand out a living one.
        EngineObject.DestroyNow(first);

        Assert.True(((SceneObject)pool["imageNode"]).Active);
        pool.clear();
    }

    [Fact]
    public void A_scene_opened_above_another_leaves_its_pools_alone()
    {
        using StageFixture stage = new();
        ObjectPool pool = ObjectPool.getInstance();
        Scene lesson = Scenes.Active;
        pool.createPool("ccNode", 2, new SceneObject("lesson node"));

        // Any scene name now loads as an empty scene, so the test needs no scene data.
        Scenes.Source = _ => () => [];
        Scenes.Load("Game", LoadMode.Additive);
        stage.Step();
        // Pools belong to the active scene. Once the second one is active the lesson's pool is out
        // of sight, and clear empties only the pools of the game scene.
        Scenes.Active = Scenes.At(1);
        Assert.False(pool.hasPool("ccNode"));
        pool.createPool("ccNode", 1, new SceneObject("game node"));
        pool.clear();

        Scenes.Active = lesson;
        Assert.NotNull(pool["ccNode"]);
        pool.clear();
    }

    [Fact]
    public void World_sprites_count_a_hundred_units_to_one()
    {
        using StageFixture stage = new();
        var sprite = new SceneObject("note", typeof(SpriteRenderer));
        sprite.Get<SpriteRenderer>().Sprite = new Sprite(new Texture(100, 50), new Rect(0, 0, 100, 50), new Vector2(0.5f, 0.5f));
        var widget = new SceneObject("widget", typeof(UiRect));

        // A sprite's scale of 1 is stored as 100, and getScaleX gives back the stored 100, not the
        // 1 that was set. A widget keeps 1.
        sprite.setScale(1);
        widget.setScale(1);
        Assert.Equal((100, 1), (sprite.getScaleX(), widget.getScaleX()));
        // The picture is 100 x 50, so 200 x 100 doubles both sides: 2 * 100 = 200.
        sprite.setContentSize(200, 100);
        Assert.Equal(new Vector3(200, 200, 1), sprite.Transform.LocalScale);
    }

    [Fact]
    public void A_long_list_keeps_few_objects_and_shows_the_right_ones()
    {
        using StageFixture stage = new();
        var canvas = new SceneObject("Canvas", typeof(UiRect), typeof(Canvas));
        SceneObject New(string name, SceneObject parent, params Type[] types)
        {
            var made = new SceneObject(name, [typeof(UiRect), .. types]);
            parent.addChild(made);
            return made;
        }
        SceneObject view = New("List", canvas, typeof(ScrollView));
        view.setContentSize(600, 500);
        SceneObject content = New("Content", view);
        content.setAnchorsPoint(new Vector2(0, 1));
        content.setAnchorPoint(new Vector2(0, 1));
        content.setContentSize(600, 0);
        ScrollView scroll = view.Get<ScrollView>();
        (scroll.Content, scroll.Viewport, scroll.Horizontal, scroll.Movement, scroll.Inertia) =
            (content.Rect, view.Rect, false, ScrollMovement.Clamped, false);

        UIWarpContent list = view.Add<UIWarpContent>();
        (list.scrollRect, list.content, list.goItemPrefab) = (scroll, content.Rect, new SceneObject("Row", typeof(UiRect)));
        (list.arrangement, list.cellHeight, list.viewCount) = (UIWarpContent.Arrangement.Vertical, 50, 12);
        var shown = new Dictionary<SceneObject, int>();
        // Rows are reused, so the map keeps the index last bound to each object, and that must
        // match the index the list itself holds.
        list.onInitializeItem = (row, index) => shown[row] = index;
        list.Init(10000);

        foreach (int line in new[] { 0, 7, 5000, 9980, 40 })
        {
            // The content hangs from its top left corner, so a positive y scrolls down; the extra
            // 10 leaves the first row partly in view.
            content.setPositionY(line * 50 + 10);
            stage.Steps(2);
            Assert.Equal(12, content.getChildrenCount());
            Assert.Equal(Enumerable.Range(line, 12), list.GetListItem.Select(i => i.Index).Order());
            Assert.All(list.GetListItem, item => Assert.Equal(item.Index, shown[item.Object]));
        }
        // One row out and one row in leave the count as it was, so the window must again hold 40
        // to 51 without gaps or doubles.
        list.DelItem(45);
        list.AddItem(42);
        Assert.Equal(Enumerable.Range(40, 12), list.GetListItem.Select(i => i.Index).Order());
        Assert.Contains("40➜Row(Clone)", content.getChildren().Select(c => c.Name));
    }

    [Fact]
    public void Calls_from_eight_threads_run_in_order_on_the_main_thread()
    {
        using StageFixture stage = new();
        // Touched here first, so that it is set up on the main thread before other threads use it.
        _ = StgComm.Loom.Current;
        var order = new List<int>[8];
        int main = Environment.CurrentManagedThreadId;
        Parallel.For(0, 8, thread =>
        {
            order[thread] = [];
            for (int i = 0; i < 125; i++)
            {
                // The loop variable is shared by all lambdas of the loop, so each call needs its
                // own copy of the number.
                int number = i;
                // A call run on a wrong thread adds -1 and breaks the sequence. Each thread has
                // its own list, so order is only demanded within a thread, not between threads.
                StgComm.Loom.QueueOnMainThread(() => order[thread].Add(Environment.CurrentManagedThreadId == main ? number : -1));
            }
        });
        stage.Step();
        Assert.All(order, numbers => Assert.Equal(Enumerable.Range(0, 125), numbers));
    }
}
