/*
 * Checks the scrolling lists: paging, pulling for new data, and above all that lists create
 * objects only for the rows in view. Tests take a prepared page from KitWorld or build the list in
 * code, move its content by finger or by setting its position, and then compare the log or the
 * living rows with the expected window. Each test has its own KitWorld, and the "stage" collection
 * keeps them from running at once.
 */
using CSAppScripts;
using StageEngine;
using UI00;
using Xunit;

namespace Tests.Toolkit;

[Collection("stage")]
public sealed class ListTests : IDisposable
{
    readonly KitWorld world = new();

    public void Dispose() => world.Dispose();

    [Theory]
    [InlineData("Cells")]
    [InlineData("Sheets")]
    public void A_short_swipe_turns_one_page_and_next_wraps_round(string name)
    {
        Transform node = world.Page("Pages").Find(name);
        SnappingScroller scroller = node.Get<SnappingScroller>();
        UiRect content = node.Get<ScrollView>().Content;
        // The force is the distance that turns a page: a swipe of 90 passes 40 and turns, one of
        // 36 falls short and springs back to page 1, which is reported again.
        scroller.SetDragForce(40);
        scroller.onCenter = index => world.Told.Add($"{index}");
        float start = KitWorld.Middle(content.Child(0)).x;

        world.Drag(KitWorld.Middle(node), -90, 0);
        world.Stage.Run(1);
        Assert.Equal(start, KitWorld.Middle(content.Child(1)).x, 0.1f);
        world.Drag(KitWorld.Middle(node), -36, 0);
        // Each MoveNext waits until the movement before it has come to rest. From page 1 the two
        // calls lead to 2 and then, past the last page, to 0.
        for (int i = 0; i < 2; i++)
        {
            world.Stage.Run(1);
            scroller.MoveNext();
        }
        world.Stage.Run(1);
        Assert.Equal("1 1 2 0", world.Take());
        Assert.Equal(start, KitWorld.Middle(content.Child(0)).x, 0.1f);
    }

    [Theory]
    [InlineData(-100)]
    [InlineData(-1800)]
    public void One_drag_moves_one_item_and_arrives_from_any_distance(float startY)
    {
        DragItemOnCenter snap = world.Page("Swipe").Object.GetInChildren<DragItemOnCenter>();
        snap.warp.Init(30);
        snap.Init();
        snap.OnBeginDrag(null);
        // The content is placed by hand between begin and end, 100 or 1800 units along. Both must
        // come to rest at 550, one item on, so the distance dragged decides nothing but the
        // direction.
        snap.warp.content.AnchoredPosition = new Vector2(0, -startY);
        snap.OnEndDrag(null);
        world.Stage.Run(2);
        Assert.Equal(550, snap.warp.content.AnchoredPosition.y, 0.2f);
    }

    [Fact]
    public void A_pulled_list_waits_for_its_data_and_asks_once()
    {
        MyDragScrollRect view = world.Page("Pull").Object.GetInChildren<MyDragScrollRect>();
        view.Get<UIWarpContent>().Init(12);
        view.Init();
        view.onDoRefrushData = type => world.Told.Add("ask " + type);
        Vector2 top = KitWorld.Middle(view.Rect) + new Vector2(0, 250);

        // Pulled far and pushed back, then across the axis: neither asks.
        world.Finger([.. ((int[])[0, 30, 300, 500, 500, 100, 100]).Select(down => top - new Vector2(0, down))]);
        world.Drag(top, 300, -280);
        world.Stage.Run(1);
        Assert.Equal("", world.Take());
        Assert.Equal(0, view.Content.AnchoredPosition.y, 0.1f);

        // The first pull asks and leaves the list open at -140. The second comes while the data is
        // still awaited, so it must not ask again, and the list returns to -140.
        for (int pull = 0; pull < 2; pull++)
        {
            world.Drag(top, 0, -550);
            world.Stage.Run(2);
            Assert.Equal(-140, view.Content.AnchoredPosition.y, 0.1f);
        }
        Assert.Equal("ask 0", world.Take());
        // Only this call ends the waiting and lets the list close to 0.
        view.DoRefrushComplete();
        world.Stage.Run(1);
        Assert.Equal(0, view.Content.AnchoredPosition.y, 0.1f);

        // A normalized position of zero is the list's lower end, and pulling up from there asks
        // with type 1 instead of 0.
        view.NormalizedPosition = Vector2.zero;
        world.Drag(top - new Vector2(0, 520), 0, 640);
        world.Stage.Run(1);
        Assert.Equal("ask 1", world.Take());
    }

    [Fact]
    public void A_wheel_that_jumps_to_an_end_of_a_list_leaves_no_row_empty()
    {
        UIWarpContent list = world.Page("Pull").Object.GetInChildren<UIWarpContent>();
        list.Init(30);
        // Forty notches overshoot the 30 rows by far in both directions, so the list must stop
        // with row 29 or row 0 bound and not run on into emptiness.
        foreach ((int notches, float push, int atEnd) in ((int, float, int)[])[(2, 110, 2), (2, -110, 0), (40, 110, 29), (40, -110, 0)])
        {
            for (int i = 0; i < notches; i++)
            {
                PointerDispatcher.Current.TurnWheel(KitWorld.Middle(list.Rect), new Vector2(0, push));
                world.Stage.Run(0.3f);
            }
            Assert.Contains(list.GetListItem, item => item.Index == atEnd);
        }
    }

    [Fact]
    public void A_mixed_list_has_objects_for_what_is_in_view_through_jumps_and_edits()
    {
        UiRect page = world.Page("Mixed");
        UiRect content = page.Object.GetInChildren<ScrollView>().Content;
        var pool = new RefreshPool(content) { space = 10, startSpace = 5 };
        pool.AddPrefab("a", page.Find("Song").Object);
        pool.AddPrefab("b", page.Find("Heading").Object);
        // Every fourth item is a heading, and heights go round 50, 90 and 130, so positions cannot
        // be worked out from one fixed row height.
        for (int i = 0; i < 10000; i++) pool.AddItem(i % 4 == 0 ? "b" : "a", i, new Vector2(600, 50 + i % 3 * 40));

        // The offsets include small moves, a step back and the very end, where content.Size.y -
        // 490 puts the last item at the bottom of the 490 high view.
        foreach (float y in (float[])[0, 333, 701, 433, content.Size.y - 490, 1003])
        {
            content.AnchoredPosition = new Vector2(0, y);
            pool.Refresh();
            AssertInView();
        }
        // The edits are checked without a Refresh in between, so each must bring the view up to
        // date itself. Removing index 99999, which does not exist, must change nothing.
        pool.AddByIndex("a", 11, "b", -1, new Vector2(600, 33));
        AssertInView();
        pool.RemoveByIndex("a", 13, true);
        pool.RemoveByIndex("a", 99999, true);
        AssertInView();
        pool.ReviseByIndex("a", 1, new Vector2(600, 401));
        AssertInView();
        // Ten thousand items may leave at most 12 objects under the content, which proves that
        // they are reused.
        Assert.InRange(content.ChildCount, 1, 12);

        void AssertInView()
        {
            float top = content.AnchoredPosition.y;
            // One item has been added to the 10000, hence 10001 places to ask; places without an
            // item give null.
            var all = Enumerable.Range(0, 10001).Select(pool.GetItemByIndex).Where(item => item != null);
            // Positions run downwards as negative y, so -pos.y is the upper edge. An item is in
            // view when that edge is not below the window and its lower edge is still under the
            // top.
            var inView = all.Where(item => -item.pos.y <= top + 490 && -item.pos.y + item.size.y > top).ToArray();
            Assert.Equal(inView.Select(item => item.index).Order(), pool.GetAllVisibleItem().Select(item => item.index).Order());
            Assert.All(inView, item => Assert.Equal(item.pos, item.obj.Rect.AnchoredPosition));
        }
    }

    [Fact]
    public void A_row_makes_and_removes_only_what_enters_and_leaves()
    {
        var rows = new ReuseLayoutController
        {
            onItemCreateCallback = (_, index, _) => world.Told.Add("+" + index),
            onItemRemoveCallback = (_, index, _) => world.Told.Add(index < 0 ? "all" : "-" + index),
        };
        rows.initLayout("beats", 200, null, [.. Enumerable.Range(0, 20).Select(i => i * 100f)]);
        (float, string)[] moves = [(0, "all +0 +1 +2 +3"), (10, ""), (210, "-0 -1 +4 +5"), (0, "-4 -5 +1 +0"), (1850, "all +18 +19")];
        foreach ((float x, string told) in moves)
        {
            rows.updateLayoutWithPoint("beats", x);
            Assert.Equal(told, world.Take());
        }
    }

    sealed class Item(UICompRollList list, float high) : UICompRollList.CardData(list, "item", 600, high)
    {
        public override UICompRollList.Card OnCreateCard(string prefabName) =>
            new ItemView { m_rootRt = StgUtils.StgUI_NewUtils.GetNewUI(_uiCompRoll.paramer.m_bottom, prefabName) };
    }

    sealed class ItemView : UICompRollList.Card
    {
        public override void _ResetInitData(UICompRollList.CardData cardData) { }
        public override void _Discard() { }
    }

    [Fact]
    public void A_long_item_keeps_its_view_while_any_of_it_shows()
    {
        ScrollView view = world.Page("Cards").Find("Grid").Get<ScrollView>();
        var list = new UICompRollList();
        (list.paramer.m_bottom, list.paramer.m_optionBox) = (view.Content, view.Rect);
        list.Init();
        Item[] items = [new(list, 100), new(list, 2000), new(list, 100), new(list, 900)];
        // The length is the heights plus three gaps: 100 + 2000 + 100 + 900 + 30 = 3130.
        Assert.Equal(3130, list.SetDataArr(items, Vector2.zero, 10, true));
        // With gaps of 10 the items start at 0, 110, 2120 and 2230. At 2000 item 1 still shows its
        // last 110 units, so it must stay although its start has long scrolled away.
        foreach ((float y, string shown) in ((float, string)[])[(0, "01"), (1500, "1"), (2000, "123"), (2700, "3"), (0, "01")])
        {
            view.Content.AnchoredPosition = new Vector2(0, y);
            list.UpdateCard();
            Assert.Equal(shown, string.Concat(items.Where(item => item._cardObj != null).Select(item => item.__index)));
        }
    }

    sealed class TypedView(List<string> told) : UIComp_List.Card
    {
        public override void _ResetInitData() => told.Add("+" + dataIndex);
        public override void _Discard() => told.Add("-" + dataIndex);
    }

    [Fact]
    public void A_typed_list_binds_its_window_only_also_beyond_its_end()
    {
        ScrollView view = world.Page("Cards").Find("Typed").Get<ScrollView>();
        var list = new UIComp_List();
        (list.paramer.m_bottom, list.paramer.m_optionBox, list.paramer.isHorizontal) = (view.Content, view.Rect, true);
        list.paramer.onNewCardEvent = type => new TypedView(world.Told) { m_root = StgUtils.StgUI_NewUtils.GetNewUI(view.Content, type) };
        list.paramer.SetCardTypeInfo("card", 290, 100);
        list.Init();
        list.SetCurrDataArr([.. Enumerable.Repeat("card", 10)], true);
        // Cards are 290 wide, so at 1000 the first in view is 1000 / 290 = 3. An offset of 5000
        // lies beyond the end at 2900, where the last card, 9, stays bound.
        foreach ((float x, string told) in ((float, string)[])[(1000, "+3 +4 +5"), (1300, "-3 +6"), (5000, "-6 -4 -5 +9")])
        {
            view.Content.AnchoredPosition = new Vector2(-x, 0);
            list.UpdateCard();
            // Sorting both sides leaves the order of binding and discarding open; only which cards
            // come and go is compared.
            Assert.Equal(told.Split(' ').Order(), world.Take().Split(' ').Order());
        }
    }
}
