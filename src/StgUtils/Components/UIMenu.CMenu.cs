/*
 * Holds one entry of the menu tree with its children, its action and its button. Child grows the
 * tree without making any widgets; ShowList has the buttons made when a list is first shown. A
 * click folds the whole menu and then SetClick opens the way from the entry up to the bar again.
 * The buttons come from the owning menu's pool and are entered in its dictionary, through which
 * CancelAll reaches them.
 */
using StageEngine;
using StgUtils;

namespace UI00;

public sealed partial class UIMenu
{
    /// <summary>One entry. It gets its button when it is first shown.</summary>
    public sealed class CMenu(UIMenu parentUI, string menuName, CMenu parentMenu)
    {
        static readonly Color color_selectFont = Color.Parse("006688"), color_selectBg = Color.white;
        static readonly Color color_defFont = Color.black, color_defBg = Color.Parse("AEAEAE");

        readonly OrderedDictionary<string, CMenu> subName_menuDic = [];

        public string menuName { get; } = menuName;
        public CMenu parentMenu { get; } = parentMenu;
        /// <summary>-1 for the unseen root, 0 in the bar.</summary>
        public int depth { get; } = parentMenu == null ? -1 : parentMenu.depth + 1;
        public CMenu[] subMenuArr { get; private set; } = [];
        public Action onMenuEvent { get; set; }
        public CButton m_btn { get; private set; }
        public int menuNameLen => (int)UICconst.GetDefStringLength(UICconst.cTextSize, FontStyle.Normal, menuName);

        public override string ToString() => menuName;

        internal CMenu Child(string name)
        {
            // A known name returns the same entry, so paths with a common beginning share their
            // parents.
            if (subName_menuDic.TryGetValue(name, out CMenu child)) return child;
            subName_menuDic[name] = child = new CMenu(parentUI, name, this);
            subMenuArr = [.. subName_menuDic.Values];
            return child;
        }

        public void SetActive(bool isShow) => m_btn?.SetActive(isShow);

        /// <summary>Shows the way to this entry and its own list, then runs its action.</summary>
        public void SetClick(bool isShow)
        {
            if (!isShow) return;
            Show(true);
            ShowList(null);
            // Walks up to the bar and marks the way. For A/B/C clicked at C, B's list is shown
            // with C marked, then A's list with B marked; A has depth 0 and ends the loop.
            for (CMenu onPath = this; onPath.depth > 0; onPath = onPath.parentMenu)
            {
                onPath.parentMenu.ShowList(onPath);
                onPath.parentMenu.Show(true);
            }
            onMenuEvent?.Invoke();
        }

        void ShowList(CMenu selected)
        {
            for (int i = 0; i < subMenuArr.Length; i++)
            {
                // The button must exist before Show, which does nothing without one.
                subMenuArr[i].LoadShowUI(i);
                subMenuArr[i].Show(subMenuArr[i] == selected);
            }
        }

        internal void Show(bool isSelected)
        {
            if (m_btn == null) return;
            m_btn.SetActive(true);
            m_btn.m_btnImg.Color = isSelected ? color_selectBg : color_defBg;
            m_btn.m_text.Color = isSelected ? color_selectFont : color_defFont;
        }

        void LoadShowUI(int index)
        {
            if (m_btn != null) return;
            m_btn = parentUI.m_btnPool.GetObj(0);
            m_btn.m_text.Value = menuName;
            m_btn.onClickEvent = () =>
            {
                // Folding first closes lists of other branches and clears their marks; SetClick
                // then shows only what belongs to this entry.
                parentUI.CancelAll();
                SetClick(true);
            };
            UiRect rect = m_btn.rootRt;
            rect.Name = $"{menuName}_{index}";
            int textLength = (int)CText.GetTextStringLength(m_btn.m_text, menuName);
            // One line height is added as room around the label. The width has to be final here,
            // because a sublist is placed by it.
            rect.SizeDelta = rect.SizeDelta with { x = textLength + UICconst.cLineHgit };
            parentUI.menu_allTranDic[this] = rect;
            // Entries of the bar have a parent without a button; RefreshUI places them.
            if (parentMenu.m_btn == null) return;

            UiRect above = parentMenu.m_btn.rootRt;
            Vector3 toList = depth == 1 ? new Vector3(0, -(above.Size.y + 5)) : new Vector3(above.Size.x, 0);
            // The first list hangs 5 below its bar entry, deeper ones stand to the right of their
            // parent. With a parent 30 high at y = 0 and rows of 30, the entry of index 1 lies at
            // -35 - 32 = -67. This is worked out once, when the button is made.
            rect.LocalPosition = above.LocalPosition + toList - new Vector3(0, (rect.Size.y + Gap) * index);
            // What the owner put into the window later must not cover the list.
            parentUI.m_rootRt.SetLast();
        }
    }
}
