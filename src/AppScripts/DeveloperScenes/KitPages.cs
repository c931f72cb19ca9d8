/*
 * Fills the kit's pages that come ready-made in a template. KitScene loads the template, shows one
 * page and passes it to one of the public methods, which finds the controls by type or by child
 * name and attaches callbacks. Row callbacks get an index and write the matching text with Write,
 * while taps and choices mostly answer with a toast through Say. Where a control has an Init, its
 * row callback is set first so that the first rows are filled too.
 */
using CSAppScripts;
using CSUtils;
using StageEngine;
using StgUtils;

namespace AppScripts;

/// <summary>Brings the kit's pages with scrollers, controls and picture effects to life.</summary>
static class KitPages
{
    internal static void Write(SceneObject row, string text) => row.GetInChildren<Text>(true).Value = text;
    internal static void Say(string text) => SystemTipsUI.Toast(text, EToastType.Fixed);

    static void OnTap(Transform page, string button, Action action) => page.Find(button).Get<Button>().Clicked.Add(action);

    /// <summary>
    /// The number follows the first scroller only, while both buttons move all of them. The total
    /// of 3 is fixed text and must match the pages in the template.
    /// </summary>
    public static void Pages(UiRect page)
    {
        List<SnappingScroller> scrollers = page.Object.GetAllInChildren<SnappingScroller>();
        scrollers[0].onCenter = index => page.Find("Number").Get<Text>().Value = $"{index + 1} / 3";
        OnTap(page, "Next", () => scrollers.ForEach(scroller => scroller.MoveNext()));
        OnTap(page, "Previous", () => scrollers.ForEach(scroller => scroller.MovePrev()));
    }

    public static void Pull(UiRect page)
    {
        MyDragScrollRect view = page.Object.GetInChildren<MyDragScrollRect>();
        UIWarpContent list = view.Get<UIWarpContent>();
        Text hint = page.Find("Hint").Get<Text>();
        list.onInitializeItem = (row, index) => Write(row, $"第 {index + 1} 首");
        list.Init(12);
        view.Init();
        // State 0 asks the user to let go. In other states the hint to pull appears only beyond
        // 60: -80 shows it, -40 clears it.
        view.onScrollOverOffsetUp = (state, pulled) => hint.Value = state == 0 ? "松开刷新" : pulled < -60 ? "下拉刷新" : "";
        view.onDoRefrushData = type =>
        {
            hint.Value = type == 0 ? "正在刷新" : "";
            // Nothing is fetched; the new count simply arrives after 1.5 seconds.
            view.After(1.5f, () =>
            {
                // Type 0 starts again at 12 rows, any other type adds 6: 12, 18, 24.
                list.setDataCount(type == 0 ? 12 : list.SetCount + 6);
                list.refreshCurrentItem();
                // Comes last, so that the view ends its refresh with the new rows already in
                // place.
                view.DoRefrushComplete();
            });
        };
    }

    public static void Mixed(UiRect page)
    {
        const int count = 10000;
        ScrollView view = page.Object.GetInChildren<ScrollView>();
        var pool = new RefreshPool(view.Content) { space = 12 };
        pool.AddPrefab("song", page.Find("Song").Object);
        pool.AddPrefab("heading", page.Find("Heading").Object);
        // Every fifth item is a heading, so item 10 is lesson 3. Songs are numbered by their place
        // in the whole list, headings included: item 6 reads 7.
        pool.onItemInit = (row, key, index) => Write(row, key == "song" ? $"第 {index + 1} 首" : $"第 {index / 5 + 1} 课");
        // Sizes are given up front for all 10,000 items. Headings are 56 high and songs 72, 92 or
        // 112 by turns: item 7 is 92.
        for (int i = 0; i < count; i++)
            pool.AddItem(i % 5 == 0 ? "heading" : "song", i, new Vector2(600, i % 5 == 0 ? 56 : 72 + i % 3 * 20));
        // The pool does not watch the view itself, so each scroll has to tell it to refresh.
        view.Changed.Add(_ => pool.Refresh());
        OnTap(page, "End", () => view.NormalizedPosition = Vector2.zero);
    }

    public static void Swipe(UiRect page)
    {
        foreach (UIWarpContent list in page.Object.GetAllInChildren<UIWarpContent>())
        {
            list.onInitializeItem = (row, index) => Write(row, $"{index + 1}");
            list.Init(30);
        }
        page.Object.GetInChildren<ScrollRectSi>().horizontalDragAct = (row, _) => Say($"滑动了第 {row + 1} 行");
        DragItemOnCenter snap = page.Object.GetInChildren<DragItemOnCenter>();
        snap.onCenterItemAction = (_, index) => Say($"第 {index + 1} 张");
        snap.Init();
        MyScrollView culled = page.Object.GetInChildren<MyScrollView>();
        // The first child is the pattern for the 12 rows, which are made before Init so that the
        // view finds them there.
        UtilTools.InitChildByTransform(culled.Content.Child(0).Object, culled.Content, 12, (row, index) => Write(row, $"{index + 1}"));
        culled.Init();
    }

    public static void Calendar(UiRect page)
    {
        SceneObject panel = BuiltIn.LoadGo("Prefabs/CalendarPanel", page);
        CalendarManager.OpenSliderMode(panel, 100);
        CalendarManager calendar = CalendarManager.Get(panel);
        calendar.clickDay = day => Say($"{day.Year}年{day.Month}月{day.Day}日");
        // Once hidden, the calendar comes back, so closing it does not leave the page empty.
        calendar.clickClose = () => calendar.ShowOrHide(false, 0.3f, () => calendar.ShowOrHide(true, 0.3f));
    }

    public static void Gate(UiRect page) => BuiltIn.LoadGo("Prefabs/CircleSlier", page).Get<CircleSlier>().showTip = Say;

    public static void Effects(UiRect page)
    {
        string figure = Platform.PackagedFolder + "/figures/zaze";
        SkeletalAnimUtil.CreateSkeletalGraphic(figure + ".png", figure + ".json", figure + ".atlas", page.Find("Figure"), "Zaze");
        // The second animation borrows the first one's sprites, so both show the same steps.
        List<Sprite> steps = page.Object.GetInChildren<SpriteAnim>().sprites;
        page.Object.GetInChildren<AnimatorImage>().SetData(steps, 0.5f);
        OnTap(page, "Wait", () =>
        {
            // The wait view must have its sprite animation before it is opened in the mode that
            // plays it.
            SystemTipsUI.SetWaitSpriteArrAnim(page.Object.GetInChildren<CSpriteArrAnim>(true));
            SystemTipsUI.WaitOpen("正在准备乐谱", EWaitType.e05_spriteArrAnim, "", 2);
        });
    }

    public static void Guide(UiRect page)
    {
        GuideMask mask = page.Object.GetInChildren<GuideMask>();
        mask.Init();
        // The mask starts on the button "Here". Tapping that closes it, and "Beside" plays it
        // again on the same target.
        mask.Play((UiRect)page.Find("Here"));
        OnTap(page, "Here", mask.Close);
        OnTap(page, "Beside", () => mask.Play((UiRect)page.Find("Here")));
    }
}
