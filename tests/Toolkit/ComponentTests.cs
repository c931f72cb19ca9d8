/*
 * Exercises the interface toolkit's windows, menus, lists, toggles, toasts and language tables
 * with simulated touches on a small stage. Callbacks add words to world.Told, and world.Take
 * returns them joined by spaces and empties the list, so one string checks both what was reported
 * and in which order. Time passes through world.Stage, by Step for a frame or Run for a span, so a
 * test must advance it before it looks at anything animated or timed. Managers such as UIManage
 * and SystemTipsUI are static, which is why panels are destroyed and settings removed at the end
 * of a use.
 */
using CSUtils;
using StageEngine;
using StgUtils;
using UI00;
using Xunit;

namespace Tests.Toolkit;

[Collection("stage")]
public sealed class ComponentTests : IDisposable
{
    readonly KitWorld world = new();

    public void Dispose() => world.Dispose();

    /// <summary>
    /// The cases show which names OpenStr accepts: the bare class name, one with its namespace, one
    /// in lower case, and that of a Base type. Registration has to come first.
    /// </summary>
    [Theory]
    [InlineData("UICompDirTree")]
    [InlineData("UI00.UICompList")]
    [InlineData("uicompselectbox")]
    [InlineData("UICompSelectBoxBase")]
    public void Each_registered_name_shows_a_panel(string name)
    {
        AutoCodeUI.RegisterUI_StgUtils.RegisterUIType();
        UIBase panel = UIManage.OpenStr(name);
        world.Stage.Run(0.3f);
        Assert.True(panel.m_isOpen);
        Assert.Equal((new Vector2(300, -100), new Vector2(600, 800)), (panel.m_rootRt.AnchoredPosition, panel.m_rootRt.Size));
        panel.SetDestroy();
    }

    [Fact]
    public void A_window_is_opened_by_command_moved_shrunk_and_closed()
    {
        AutoCodeUI.RegisterUI_StgUtils.RegisterUIType();
        RegisterCmd_StgUtils.Register();
        Command.Cmd("UIOpen", "uiName=UICompWindow");
        var window = (UICompWindow)UIManage.GetCurrUIObj("UICompWindow");
        SceneObject backdrop = world.Layer.Find("m_bg").Object;
        Assert.True(window.m_isOpen && backdrop.Active);

        world.Drag(new Vector2(600, 200), -60, 300);
        // The window starts at (300, -100), and a drag by (-60, 300) brings it to (240, 200).
        Assert.Equal(new Vector2(240, 200), window.m_rootRt.AnchoredPosition);
        world.Drag(KitWorld.Middle(window.m_dragViewSizeBtn.rootRt), -600, 120);
        // The height follows the finger, 800 - 120 = 680. The width would reach 600 - 600 = 0 but
        // stops at its lower limit of 140.
        Assert.Equal(new Vector2(140, 680), window.m_rootRt.Size);
        world.Drag(new Vector2(300, 600), 0, -300);
        world.Tap(window.m_closeBtn.rootRt);
        Assert.False(window.m_isOpen || backdrop.Active);
        window.SetDestroy();
    }

    [Fact]
    public void A_menu_drops_its_entries_and_folds_at_a_click_elsewhere()
    {
        var menu = new UIMenu();
        menu.Init(world.Layer, new Vector2(100, -100));
        // Both slash and backslash divide a path, and the two entries share one parent A, which is
        // why Assert.Single can hold below.
        menu.MenuAdd("A/B", () => world.Told.Add("B"));
        menu.MenuAdd("A\\C", () => world.Told.Add("C"));
        menu.Open();
        UIMenu.CMenu a = Assert.Single(menu.rootMenu.subMenuArr);
        world.Tap(a.m_btn.rootRt);
        Assert.Equal([-50f, -97], a.subMenuArr.Select(entry => entry.m_btn.rootRt.LocalPosition.y));
        world.Tap(a.subMenuArr[1].m_btn.rootRt);
        Assert.Equal("C", world.Take());
        world.Tap(world.Layer);
        // After the click elsewhere the top entry A stays visible while both of its entries are
        // hidden.
        Assert.Equal([true, false, false], a.subMenuArr.Prepend(a).Select(entry => entry.m_btn.rootRt.Object.Active));
    }

    [Fact]
    public void A_selector_calls_back_only_when_the_choice_changed()
    {
        UISelectPopup selector = UIComponent_dsdsd.S_new_SelectPopup(world.Layer, "pick", new Rect(100, -50, 400, 50), ["a", "b", "c"]);
        selector.d_selectCallback = index => world.Told.Add($"{index}");
        Vector2 corner = selector.btn.rootRt.Position;
        // Rows are 45 high and the half aims at a row's middle, so row 2 is touched 112.5 below
        // the corner. Row 0 is the choice already made, the second 2 repeats the first, and 14
        // lies beyond the three entries, so just one call is expected.
        foreach (float row in (float[])[0, 2, 2, 14])
        {
            world.Tap(selector.btn.rootRt);
            world.Finger([corner + new Vector2(100, -45 * (row + 0.5f))]);
        }
        Assert.Equal(("2", "c"), (world.Take(), selector.btn.m_text.Value));
    }

    [Fact]
    public void Closing_a_folder_takes_the_lines_of_its_open_folders_along()
    {
        UICompDirTree.UTestData root = new() { name = "root" }, outer = new() { name = "outer" }, inner = new() { name = "inner" };
        // A DirectoryInfo can be made for a path that does not exist, so the tree must list such a
        // folder without failing.
        root.subList.AddRange([outer, new UICompDirTree.DirData(new DirectoryInfo("no such folder"))]);
        outer.subList.Add(inner);
        inner.subList.Add(new UICompDirTree.UTestData { name = "file" });
        var tree = new UICompDirTree();
        tree.Init(world.Layer, "tree", 600, 400);
        tree.parameter.onClickCardEvent = node => world.Told.Add(node.showPathName);
        tree.SetData(root);

        world.Tap(tree.m_bottom.Find("outer"));
        world.Tap(tree.m_bottom.Find("inner"));
        Assert.Equal(["outer", "inner", "file", "no such folder"], tree.currShowTreeDataList.Select(node => node.name));
        world.Take();
        world.Tap(tree.m_bottom.Find("outer"));
        // Closing outer reports inner first and then outer, so an open folder inside is closed
        // with an event of its own. The two lines left are outer and the missing folder.
        Assert.Equal(("/root/outer/inner /root/outer", 2), (world.Take(), tree.currShowTreeDataList.Count));
    }

    [Fact]
    public void A_select_box_reports_the_node_that_a_card_shows_after_scrolling_and_new_data()
    {
        UINodeData[] Nodes(string prefix, int count) =>
            [.. Enumerable.Range(0, count).Select(i => new UINodeData(i, prefix + i, (Sprite)null, node => world.Told.Add(node.o_name)))];
        var box = new UICompSelectBox();
        box.Init(world.Layer, "box", new Rect(0, 0, 45 + 3 * 58, 300), Nodes("a", 100));
        // The middle of the second card in the top row: columns are 58 wide and rows 67 high. With
        // three columns, scrolling by 20 rows puts node 20 × 3 + 1 = 61 there, and 26 rows put
        // node 79 there.
        var secondCard = new Vector2(58 + 29, 750 - 45 - 33);

        // The second place shows the card that was chosen at the first, with another node.
        foreach (int row in (int[])[20, 26])
        {
            box.m_bottom.AnchoredPosition = new Vector2(0, row * 67);
            for (int frame = 0; frame < 30; frame++)
            {
                box.UpdateCrad();
                world.Stage.Step();
            }
            world.Finger([secondCard]);
            world.Stage.Run(1);
            world.Finger([secondCard]);
        }
        // Each place was touched twice but reported once, so touching a chosen card again is
        // silent. 18 children for 100 nodes show that cards are reused, and a reused card must
        // report its new node.
        Assert.Equal(("a61 a79", 18), (world.Take(), box.m_bottom.ChildCount));

        box.ReSetData(Nodes("b", 2));
        box.m_bottom.AnchoredPosition = Vector2.zero;
        world.Stage.Step();
        world.Finger([secondCard]);
        Assert.Equal(("b1", 2), (world.Take(), box.m_bottom.Object.GetAllInChildren<Button>().Count));
    }

    [Fact]
    public void A_group_of_toggles_wraps_refuses_repeats_and_lets_go_of_a_removed_one()
    {
        var group = new CToggle.CToggleGroup();
        CToggle[] toggles = [.. Enumerable.Range(0, 3).Select(_ => StgUI_NewUtils.GetNewUI<CToggle>(world.Layer, "toggle"))];
        foreach ((int id, CToggle toggle) in toggles.Index())
        {
            group.S_AddToggle(toggle, id);
            toggle.onSelectEvent += changed => world.Told.Add((changed.isSelected ? "+" : "-") + changed.o_id);
        }
        group.S_IsCanPepeatClick(false);
        group.S_SelectToggle(2);
        group.S_SelectToggle(2);
        group.S_RightMove();
        group.S_RemoveToggle(toggles[0]);
        toggles[0].S_Select();
        group.S_SelectToggle(1);
        // Moving right from 2 wraps to 0, and the old toggle reports before the new one. The
        // second choice of 2 adds nothing, nor does selecting toggle 0 again after its removal.
        Assert.Equal("+2 -2 +0 -0 +1", world.Take());
    }

    [Fact]
    public void A_drag_on_an_input_field_scrolls_its_list()
    {
        UIScrollRect view = UIComponentEx.SetNewScrollRect(world.Layer, "list", new Rect(0, 0, 500, 400));
        view.SetBottomHigh(2000);
        UIInputField field = UIComponentEx.SetNew_InputField(view.m_bottom, "name", new Rect(0, -200, 400, 60));
        field.SetDragRoot(view.m_scrollRect);
        world.Drag(KitWorld.Middle(field.Rect), 0, 180);
        // The field has to pass the drag on to the scroll view it was given. The range leaves room
        // for content that moves somewhat less or more than the finger's 180.
        Assert.InRange(view.m_bottom.AnchoredPosition.y, 140, 260);
    }

    [Fact]
    public void Toasts_follow_the_settings_and_live_their_own_time()
    {
        int Showing() => SystemTipsUI.GetInstance().root.Find("toastParent").Object.GetAllInChildren<Text>().Count;
        SystemTipsUI.Toast("first", EToastType.Anim);
        world.Stage.Run(3.7f);
        SystemTipsUI.Toast("second", EToastType.Anim);
        world.Stage.Run(3);
        // At this point the first toast is 6.7 seconds old and gone, while the second is 3 seconds
        // old and still there, so a new toast neither shortens nor prolongs another's time.
        Assert.Equal(1, Showing());
        world.Stage.Run(1);

        SystemTipsUI.__Init();
        CSConfig.RegisterData("toastArray_maxNumber", "3");
        CEventManager.Instance.Send(CEventName.cNetCfgRefresh);
        for (int i = 0; i < 5; i++) SystemTipsUI.Toast("many");
        // Removed before the assertion, so the setting does not stay in the static dictionary if
        // the check fails. Five toasts against a limit of 3 must leave 3.
        CSConfig.appCfgDic.Remove("toastArray_maxNumber");
        Assert.Equal(3, Showing());
    }

    [Fact]
    public void Toasts_go_to_the_place_that_a_panel_has_for_them_and_back()
    {
        UiRect stack = (UiRect)SystemTipsUI.GetInstance().root.Find("toastParent");
        SystemTipsUI.Toast("below");
        Vector2 usual = stack.AnchoredPosition;
        UiRect place = StgUI_NewUtils.GetNewUI(UIBase.uiLayer0_back, "Toasts");
        place.AnchoredPosition = new Vector2(0, 300);
        place.Object.Add<ToastPlace>();
        // No frame has run since the component was added, so the stack must move at once. After
        // the place is destroyed, the next toast brings it back.
        Assert.Equal(place.AnchoredPosition, stack.AnchoredPosition);
        EngineObject.DestroyNow(place.Object);
        SystemTipsUI.Toast("below again");
        Assert.Equal(usual, stack.AnchoredPosition);
    }

    [Fact]
    public void Toasts_at_the_upper_edge_stay_on_the_screen_when_more_come()
    {
        SystemTipsUI.ToastManager.CToastCard first = SystemTipsUI.Toast("first"), second = SystemTipsUI.Toast("second");
        world.Stage.Run(0.5f);
        Assert.True(first.m_root.Position.y > second.m_root.Position.y);

        UiRect place = StgUI_NewUtils.GetNewUI(UIBase.uiLayer0_back, "Toasts").SetRect(EAnchorType.e09_横向上, 0, 0, new Vector2(0, -29));
        place.Object.Add<ToastPlace>();
        SystemTipsUI.ToastManager.CToastCard third = SystemTipsUI.Toast("third");
        world.Stage.Run(0.5f);
        float top = CCanvas.m_currUIScreenSize.y;
        Assert.All([first, second, third], card => Assert.InRange(card.m_root.Position.y, top - 200, top));
        // The order has turned round: normally the first toast stands above the second, but at the
        // upper edge the newest is on top and older ones are pushed down, away from the edge.
        Assert.True(first.m_root.Position.y < second.m_root.Position.y && second.m_root.Position.y < third.m_root.Position.y);
    }

    [Fact]
    public void A_wait_shows_the_installed_pictures_and_no_old_timeout_closes_it()
    {
        SystemTipsUI.WaitOpen("one", EWaitType.e01_rotateBox, "", 1);
        SystemTipsUI.WaitOpen("two", EWaitType.e01_rotateBox, "", 2);
        SystemTipsUI.WaitClose();
        CSpriteArrAnim pictures = world.Page("Effects").Object.GetInChildren<CSpriteArrAnim>(true);
        SystemTipsUI.SetWaitSpriteArrAnim(pictures);
        SystemTipsUI.WaitOpen("three", EWaitType.e05_spriteArrAnim);
        // Three seconds outlast the limits of 1 and 2 given to the earlier waits, so a timer left
        // over from either would have closed the third by now.
        world.Stage.Run(3);

        Image shown = SystemTipsUI.GetInstance().root.Find("tipsWait/spriteArrAnimImg").Get<Image>();
        Assert.True(shown.IsRunning);
        Assert.Contains(shown.Sprite, pictures.spriteArr);
    }

    sealed class Language : CLanguageBase
    {
        Dictionary<string, Dictionary<string, string>> table;

        public override string GetLanguageDataPath() => "texts";
        public override Dictionary<string, Dictionary<string, string>> GetDataDicDic() => table;
        /// <summary>
        /// Takes the table that loading hands over and replaces the old one in a single step, so a
        /// load that throws before this call leaves the earlier texts in place.
        /// </summary>
        public override void S_LcadLanguageData(int LanguageType,
            Dictionary<string, Dictionary<string, string>> dataDic) => table = dataDic;
        public override void S_SettingDefaultLanguage(Transform root) { }
    }

    [Fact]
    public void A_language_file_is_read_whole_or_not_at_all()
    {
        Platform.SystemLanguage = 40;
        Assert.Equal(6, CLanguageBase.S_GetSystemLanguageType);
        var language = new Language();
        language.LcadData(6, "a )#=>( o\r\nne )#&--##unit*# )#=>( U @#*-+@\n");
        Assert.Throws<FormatException>(() => language.LcadData(6, "a )#=>( two"));
        // The line break inside "o\r\nne" is dropped, giving "one", which also shows that the
        // failed second load did not overwrite it. A text that is not found comes back as the word
        // "null", not as a null reference.
        Assert.Equal(["one", "null", "null"],
            [language.FindLanguage("U", "a"), language.FindLanguage("U", "b"), language.FindLanguage("U")]);
    }
}
