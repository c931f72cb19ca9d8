/*
 * Fills the kit's pages whose controls are built with new instead of being found in a prefab: a
 * window, selection boxes, a folder tree and two recycling card lists. KitScene calls Window
 * directly and the other public methods with a page to fill. Most of those controls have an update
 * step that must be called again and again, which EveryFrame arranges through the page. Cell,
 * CellCard and TypedCard tie the two card lists to a copied template.
 */
using StageEngine;
using StgUtils;
using UI00;

namespace AppScripts;

/// <summary>The kit's pages with components that are built in code.</summary>
static class KitComponents
{
    /// <summary>
    /// PictureOf loads these by name, so each must be the name of a built-in sprite.
    /// </summary>
    static readonly string[] Instruments = ["violin", "guitar", "drum", "trumpet", "flute", "banjo"];

    public static void Window()
    {
        var window = new UICompWindow();
        window.Init(UIBase.uiLayer3_ui, "窗口", new Rect(60, -60, 560, 460));
        // Each call of Window builds a new one, so closing destroys it instead of hiding it. The
        // cast gives the method group a delegate type that the dictionary can hold.
        window.Open(new() { ["onCloseEvent"] = (Action)window.SetDestroy });
        foreach (string path in (string[])["乐谱/打开", "乐谱/最近/小星星", "乐谱/最近/欢乐颂", "帮助"]) window.m_menu.MenuAdd(path, () => KitPages.Say(path));
        window.m_menu.Open();

        UiRect body = window.m_rootRt;
        UIComponentEx.SetNew_InputField(body, "名字", new Rect(20, -130, 500, 56)).SetColor(Color.white, Color.black);
        string[] options = ["钢琴", "吉他", "尤克里里", "非洲鼓"];
        UISelectPopup selector = UIComponent_dsdsd.S_new_SelectPopup(body, "乐器", new Rect(20, -200, 500, 56), options);
        selector.d_selectCallback = index => KitPages.Say(options[index]);
        var group = new CToggle.CToggleGroup();
        // The index is both the toggle's key in the group and its place: x is 170, 290 and 410,
        // which leaves gaps of 10 between widths of 110.
        foreach ((int index, string label) in ((string[])["慢", "中", "快"]).Index())
            group.S_AddToggle(NewToggle(body, label, new Rect(170 + index * 120, -280, 110, 56)), index);
        // Key 1 is the middle choice; selecting it comes after the loop because the group must
        // know the toggle first.
        group.S_SelectToggle(1);
    }

    static CToggle NewToggle(UiRect parent, string label, Rect rect)
    {
        CToggle toggle = StgUI_NewUtils.GetNewUIEnd<Image, CToggle>(parent, label).SetRect(EAnchorType.e01_左上, rect);
        // A child that fills the toggle; the group's choice is shown by this green image.
        toggle.selectImage = StgUI_NewUtils.GetNewUI<Image>(toggle.Transform, "On").SetRectParentFull();
        toggle.selectImage.Color = Color.Parse("3DC98A");
        // The label keeps the toggle's size but drops its offset, which the parent already
        // applies.
        UIComponentEx.GetNewText(toggle.Transform, label, rect with { x = 0, y = 0 });
        return toggle;
    }

    /// <summary>
    /// Shows 200 nodes in a box with pictures and their names alone in a plainer one below it.
    /// </summary>
    public static void Boxes(UiRect page)
    {
        UINodeData[] nodes = [.. Enumerable.Range(0, 200)
            .Select(i => new UINodeData(i, $"{i + 1}", PictureOf(i), node => KitPages.Say(node.o_name)))];
        var box = new UICompSelectBox();
        box.Init(page, "乐器", new Rect(0, 0, 600, 340), nodes);
        var plain = new UICompSelectBoxBase();
        plain.Init(page, "卡片", new Rect(0, -360, 600, 240));
        plain.Refresh([.. nodes.Select(node => node.o_name)]);
        EveryFrame(page, box.UpdateCrad, plain.Update);
    }

    /// <summary>
    /// The six names repeat, so node 7 has the picture of node 1, the guitar.
    /// </summary>
    static Sprite PictureOf(int index) => BuiltIn.Load<Sprite>(Instruments[index % Instruments.Length]);

    public static void Tree(UiRect page)
    {
        var tree = new UICompDirTree();
        tree.Init(page, "目录", 600, 600);
        // The tree shows the program's own packaged folder, so its contents depend on the
        // installation.
        tree.SetData(new UICompDirTree.DirData(new DirectoryInfo(Platform.PackagedFolder)));
        EveryFrame(page, tree.IUpdate);
    }

    public static void Cards(UiRect page)
    {
        // One card from the page is the pattern for both lists, which copy it whenever they need
        // another.
        SceneObject look = page.Find("Card").Object;
        ScrollView upper = page.Find("Grid").Get<ScrollView>(), lower = page.Find("Typed").Get<ScrollView>();
        var grid = new UICompRollXYlList();
        (grid.paramer.m_bottom, grid.paramer.m_optionBox) = (upper.Content, upper.Rect);
        grid.Init();
        grid.SetAddData([.. Enumerable.Range(0, 1000).Select(i => new Cell(i, look))], Vector2.zero, 10, true);

        var typed = new UIComp_List();
        (typed.paramer.m_bottom, typed.paramer.m_optionBox, typed.paramer.isHorizontal) = (lower.Content, lower.Rect, true);
        // The list asks for a card by type; the copy is put straight into the lower list's content
        // and remembers its type.
        typed.paramer.onNewCardEvent = type => new TypedCard { m_root = EngineObject.Copy(look, lower.Content).Rect, cardType = type };
        // The type names must be those used in the data below, where every third entry from the
        // first is large: large, small, small, large.
        typed.paramer.SetCardTypeInfo("large", 180, 180);
        typed.paramer.SetCardTypeInfo("small", 110, 120);
        typed.Init();
        typed.SetCurrDataArr([.. Enumerable.Range(0, 100).Select(i => i % 3 == 0 ? "large" : "small")], true);
        EveryFrame(page, grid.UpdateCard, typed.UpdateCard);
    }

    /// <summary>
    /// Calls each step about sixty times a second through the page. Without it these controls would
    /// not get the updates they rely on.
    /// </summary>
    static void EveryFrame(UiRect page, params Action[] steps)
    {
        foreach (Action step in steps) page.Every(1 / 60f, step);
    }

    /// <summary>
    /// The data of one cell, 136 by 110. It carries the template along because the list asks the
    /// data, and not the page, for a new card.
    /// </summary>
    sealed class Cell(int index, SceneObject look) : UICompRollXYlList.CardData(index, 136, 110)
    {
        public override UICompRollXYlList.Card OnCreateCard(string prefabName) => new CellCard { m_rootRt = EngineObject.Copy(look).Rect };
    }

    sealed class CellCard : UICompRollXYlList.Card
    {
        /// <summary>
        /// Indexes count from zero and the labels from one, so cell 0 reads "1".
        /// </summary>
        public override void _ResetInitData(UICompRollXYlList.CardData cardData) =>
            KitPages.Write(m_rootRt.Object, $"{cardData.index + 1}");
        public override void _Discard() => KitPages.Write(m_rootRt.Object, "");
    }

    /// <summary>
    /// Like CellCard, but it reads its place from dataIndex and is not handed a data object.
    /// </summary>
    sealed class TypedCard : UIComp_List.Card
    {
        public override void _ResetInitData() => KitPages.Write(m_root.Object, $"{dataIndex + 1}");
        public override void _Discard() => KitPages.Write(m_root.Object, "");
    }
}
