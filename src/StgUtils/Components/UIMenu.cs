/*
 * Runs a menu from its paths to its clicks. Init must come first, as it creates the root entry
 * that MenuAdd builds on. Open then takes the settings and RefreshUI makes, shows and lines up the
 * top entries. From then on button clicks open lists, while IUpdate folds them on a release
 * elsewhere and lets the menu follow a moving place.
 */
using CSUtils;
using StageEngine;
using StgUtils;

namespace UI00;

/// <summary>A menu bar whose entries are given as paths. A click opens an entry's list; a click elsewhere folds all.</summary>
public sealed partial class UIMenu
{
    public sealed class CParameter
    {
        public int fontSize = -1;
        public bool isHorizontal = true;
        /// <summary>Where in the world the menu stands, asked every frame.</summary>
        public Func<Vector2> onPosRefreshEvent;
    }

    const int Gap = 2;

    public readonly CParameter parameter = new();
    public CMenu rootMenu;
    public UiRect parentRt, m_rootRt;
    readonly StgObjectPool<int, CButton> m_btnPool = new();
    /// <summary>
    /// The entries that have a button. LoadShowUI adds to it, so no list may be opened while
    /// CancelAll runs through it.
    /// </summary>
    readonly Dictionary<CMenu, Transform> menu_allTranDic = [];

    public bool isInitEnd { get; private set; }

    public void Init(UiRect parentRt, Vector2 posOffect)
    {
        if (isInitEnd) return;
        isInitEnd = true;
        this.parentRt = parentRt;
        m_rootRt = StgUI_NewUtils.GetNewUI(parentRt, "m_menuParent").SetRect(EAnchorType.e01_左上, 10, 10, posOffect);
        rootMenu = new CMenu(this, "", null);
        m_btnPool.onObjCreateEvent = NewButton;
        CMonoMonitor.UpdateEventAdd("UICompMenu.update_" + GetHashCode(), 0, m_rootRt, () =>
        {
            // A menu inside a hidden window neither folds nor moves.
            if (m_rootRt != null && m_rootRt.Object.ActiveInScene) IUpdate();
        });
    }

    CButton NewButton(int ii)
    {
        // Read when a button is made, so a size changed later applies only to buttons made after
        // that.
        int fontSize = parameter.fontSize > 0 ? parameter.fontSize : 20;
        CButton button = UIComponentEx.GetNewBtn(m_rootRt, "menu-" + ii, new Rect(60, 0, 60, UICconst.cLineHgit), fontSize);
        button.m_btnImg.Sprite = null;
        // Stays hidden until Show switches it on.
        button.SetActive(false);
        return button;
    }

    public void MenuAdd(string menu, Action menuEvent)
    {
        string[] path = menu.Split(['\\', '/'], StringSplitOptions.RemoveEmptyEntries);
        // Missing entries are made on the way and only the last gets the action, so "A//B" gives A
        // and, below it, B with the action. The same path again replaces the action; a path
        // without names is ignored.
        if (path.Length > 0) path.Aggregate(rootMenu, (entry, name) => entry.Child(name)).onMenuEvent = menuEvent;
    }

    public void Open(Dictionary<string, object> paraDic = null)
    {
        // Keys are compared in lower case, so callers may write them in any case.
        paraDic = FieldGet_DictionarySO.ToKeyLower(paraDic ?? []);
        parameter.fontSize = FieldGet_DictionarySO.GetInt(paraDic, "fontSize", parameter.fontSize);
        parameter.isHorizontal = FieldGet_DictionarySO.GetBool(paraDic, "isHorizontal", true);
        // Left out or of another type, this becomes null and the menu stays where it is. A font
        // size left out keeps its former value instead.
        parameter.onPosRefreshEvent = paraDic.GetValueOrDefault("onPosRefreshEvent".ToLowerInvariant()) as Func<Vector2>;
        RefreshUI();
    }

    public void OpenStr(params string[] objArr) => Open(UIManage.ParametersFromTexts(objArr));
    public void OpenObj(params object[] objArr) => Open(UIManage.ParametersFromPairs(objArr, 0));

    public void RefreshUI()
    {
        // Clicking the unseen root shows the top entries unmarked and makes their missing buttons,
        // which the loop below relies on.
        rootMenu.SetClick(true);
        float along = Gap;
        foreach (CMenu entry in rootMenu.subMenuArr)
        {
            UiRect button = entry.m_btn.rootRt;
            button.LocalPosition = parameter.isHorizontal ? new Vector3(along, 0) : new Vector3(0, -along);
            // Sizes vary with the labels, so places are summed up: widths of 60 and 80 start at 2
            // and 64.
            along += (parameter.isHorizontal ? button.Size.x : button.Size.y) + Gap;
        }
    }

    public void IUpdate()
    {
        // The mouse is the first finger.
        if (Touches.Count > 0 && Touches.At(0).Phase == TouchPhase.Ended)
        {
            // Buttons are direct children of the menu's root. A release on one is left to its own
            // click, which folds and reopens the lists itself.
            if (UITools.IsClickUIObj(hit => hit.Transform.Parent == m_rootRt)) return;
            CancelAll();
        }
        if (parameter.onPosRefreshEvent != null) m_rootRt.Position = parameter.onPosRefreshEvent();
    }

    /// <summary>A row keeps its top entries; a column disappears altogether.</summary>
    public void CancelAll()
    {
        foreach (CMenu entry in menu_allTranDic.Keys)
        {
            if (parameter.isHorizontal && entry.depth < 1) entry.Show(false);
            else entry.SetActive(false);
        }
    }

    public void Close() => CancelAll();
}
