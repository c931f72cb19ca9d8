using StageEngine;
using StgUtils;

namespace UI00;

/// <summary>A tree as a scrolling column of lines. A tap opens or closes a folder; only the lines in view have cards.</summary>
public partial class UICompDirTree : UICompBase
{
    public sealed class CParameter
    {
        /// <summary>Told of the tapped node, and before that of the folders that closed with it.</summary>
        public Action<UFileData> onClickCardEvent;
        public int cardNameFontSize = UICconst.cTextSize;
    }

    public readonly CParameter parameter = new();
    /// <summary>The lines that are open, from the top.</summary>
    public readonly List<UFileData> currShowTreeDataList = [];
    public UiRect m_root, m_bottom;
    public ScrollBar scrollbar;
    public UFileData treeRoot;
    readonly RowRecycler<CDirCard> recycler;
    CDirCard[] cards = [];
    UIScrollRect view;

    public UICompDirTree() => recycler = new((card, row) => card.SetNode(currShowTreeDataList[row], row));

    public int cardTotal => cards.Length;
    public CDirCard o_最高点Card => recycler.Rows.FirstOrDefault();
    public CDirCard o_最低点Card => recycler.Rows.LastOrDefault();

    protected override void _Open(Dictionary<string, object> paraDic) { }
    protected override void _Update() => IUpdate();

    /// <summary>Opened by name, it shows the sample tree.</summary>
    public override void Init(UiRect parent, string name, Rect rect)
    {
        Build(parent, name, rect);
        SetData(null);
    }

    public void Init(UiRect parent, string name, float width, float height) => Build(parent, name, new Rect(0, 0, width, height));

    void Build(UiRect parent, string name, Rect rect)
    {
        Remember(parent, name, rect);
        view = UIComponentEx.NewScrollColumn(parent, "DirTree_" + name, rect, rect.height + 30);
        (m_root, m_rootRt, m_bottom, scrollbar) = (view.m_root, view.m_root, view.m_bottom, view.m_verticalScrollbar);
        int count = (int)(view.o_bottomDefHight / UICconst.cLineHgit) + 2;
        cards = [.. Enumerable.Range(0, count).Select(_ => new CDirCard(m_bottom, this))];
        foreach (CDirCard card in cards) card.onClickEvent = () => Tap(card.fileData);
        currShowTreeDataList.Clear();
        _ChangeCard();
    }

    /// <summary>Adds the root's children to the lines; without a root, those of a sample tree.</summary>
    public void SetData(UFileData root)
    {
        treeRoot = root ?? Test02();
        treeRoot.dirIsOpen = true;
        currShowTreeDataList.AddRange(treeRoot.GetSubArr() ?? []);
        _ChangeCard();
    }

    /// <summary>To be called every frame.</summary>
    public void IUpdate() => recycler.Step(m_bottom, UICconst.cLineHgit, currShowTreeDataList.Count);

    void Tap(UFileData node)
    {
        node.dirIsOpen = !node.dirIsOpen;
        _Click(node);
        _ChangeCard();
    }

    void _Click(UFileData node)
    {
        UFileData[] children = node.GetSubArr() ?? [];
        if (node.dirIsOpen) InsertBelow(node, children);
        else Remove(children);
        parameter.onClickCardEvent?.Invoke(node);
    }

    void InsertBelow(UFileData node, UFileData[] children)
    {
        int at = currShowTreeDataList.IndexOf(node);
        foreach (UFileData child in children)
        {
            if (currShowTreeDataList.Contains(child))
            {
                Platform.Log(LogKind.Error, "错误......不能重复添加................");
                return;
            }
            currShowTreeDataList.Insert(++at, child);
        }
    }

    void Remove(UFileData[] children)
    {
        foreach (UFileData child in children)
        {
            if (!currShowTreeDataList.Remove(child) || !child.isDir || !child.dirIsOpen) continue;
            child.dirIsOpen = false;
            _Click(child);
        }
    }

    /// <summary>Binds from the first line on; the recycling brings the cards to where the view is.</summary>
    void _ChangeCard()
    {
        view.SetBottomHigh(currShowTreeDataList.Count * UICconst.cLineHgit + 50);
        recycler.Clear();
        foreach ((int row, CDirCard card) in cards.Index())
        {
            card.m_root.Object.Active = row < currShowTreeDataList.Count;
            if (!card.m_root.Object.Active) continue;
            card.SetNode(currShowTreeDataList[row], row);
            recycler.Rows.Add(card);
        }
    }

    /// <summary>Four levels of folders with a random number of entries.</summary>
    public static UTestData Test02()
    {
        var root = new UTestData { name = "root", isDir = true };
        TestAdd(root, 0);
        return root;
    }

    static void TestAdd(UTestData folder, int depth)
    {
        if (depth >= 4) return;
        for (int i = 0, folders = RandomSource.Range(6, 16); i < folders; i++)
        {
            var child = new UTestData { name = "dir_" + i, isDir = true };
            folder.subList.Add(child);
            TestAdd(child, depth + 1);
        }
        for (int i = 0, files = RandomSource.Range(6, 15); i < files; i++) folder.subList.Add(new UTestData { name = "file_" + i });
    }
}
