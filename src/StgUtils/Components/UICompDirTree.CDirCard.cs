/*
 * Draws one tree node on a card that is reused for other nodes as the column scrolls. The
 * constructor builds the parts once; SetNode then fills in a node and moves the card to its row. A
 * tap only raises onClickEvent, whose receiver finds the node in fileData.
 */
using CSUtils;
using StageEngine;
using StgUtils;
using static StgUtils.StgUI_NewUtils;

namespace UI00;

public partial class UICompDirTree
{
    /// <summary>One line: icon, name, and for a folder how much it holds.</summary>
    public sealed class CDirCard
    {
        const int Indent = 20, LongestName = 35;

        public readonly UiRect m_root, m_arrow;
        public readonly Image m_icon;
        public readonly Text m_name, m_time, m_subNumber;
        public Action onClickEvent;
        readonly UiRect parent;

        public UFileData fileData { get; private set; }
        public int o_listIndexPos { get; private set; }

        static int Line => UICconst.cLineHgit;

        public CDirCard(UiRect content, UICompDirTree tree)
        {
            parent = content;
            Image back = GetNewUI<Image, Button>(content, "DirCard");
            back.Sprite = null;
            // The lambda reads onClickEvent at the tap, so the tree can assign it after
            // construction.
            back.Get<Button>().Clicked.Add(() => onClickEvent?.Invoke());
            m_root = back.Rect.SetRect(EAnchorType.e01_左上, content.Size.x - Line, Line);
            m_icon = GetNewUI<Image>(m_root, "m_icon").SetRect(EAnchorType.e01_左上, Line, Line, Vector2.zero);
            m_name = UIComponentEx.NewLabel(m_root, "m_name", TextAlign.MiddleLeft, tree.parameter.cardNameFontSize);
            m_name.SetRect(EAnchorType.e15_全部拉满, new Rect(Line, 0, content.Size.x - 2 * Line, Line));
            m_time = UIComponentEx.NewLabel(m_root, "m_time", TextAlign.MiddleCenter).SetRectParentFull();
            m_subNumber = UIComponentEx.NewLabel(m_root, "m_subNumber", TextAlign.MiddleRight).SetRectParentFull();
            m_arrow = GetNewUI(m_root, "m_arrow").SetRectParentFull();
        }

        public void SetNode(UFileData node, int row)
        {
            (fileData, o_listIndexPos) = (node, row);
            m_name.Value = $"{CString.DirNameLengthLimit(node.name, LongestName)}__(({row}";
            // Counting asks the node for its children, which for a device folder reads the disk
            // the first time, even while the folder is closed.
            m_subNumber.Value = node.isDir ? $"{node.GetSubArr()?.Length ?? 0}项" : "";
            m_arrow.Object.Active = node.isDir;
            m_icon.Sprite = node.icon;
            m_icon.Color = node.icon != null ? Color.white : new Color(0, 1, 0);
            m_root.Name = node.name;
            // Children of the root have depth 1 and no indent; depth 3 gives 40.
            float x = (node.dirDepth - 1) * Indent, height = m_root.Size.y;
            // Rows go down from the top with a twentieth of a row as offset: height 40 and row 2
            // give -82.
            m_root.LocalPosition = new Vector3(x, -height * (row + 0.05f));
            // The width shrinks by the indent, so the right edges stay aligned at every depth.
            m_root.SizeDelta = new Vector2(parent.Size.x - x - Line, height);
        }
    }
}
