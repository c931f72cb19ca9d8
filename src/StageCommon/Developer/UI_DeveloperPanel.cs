/*
 * Builds a full-screen panel in code, with a close button and a menu whose entries edit the
 * settings file or delete the data folder after a second question. OpenView reuses one instance,
 * while the editor window is made on first use and then kept by the panel.
 */
using CSUtils;
using StageEngine;
using StgUtils;
using UI00;

namespace StgComm;

/// <summary>The hidden screen on which a developer edits the settings and wipes the sandbox.</summary>
public sealed class UI_DeveloperPanel : UIBase
{
    const int AboveOthers = 1000;

    static UI_DeveloperPanel instance;

    readonly UIMenu m_menu = new();
    TextEditorView _textEditorView;

    public static void OpenView()
    {
        // A panel whose root is gone can't be shown again, so it is replaced; otherwise the old
        // one is reopened with its editor.
        if (instance == null || instance.m_rootRt == null) instance = new UI_DeveloperPanel();
        instance.Open();
    }

    // Also when it is opened by name.
    protected override UiRect _LoadUI(string path, Transform parent)
    {
        UiRect root = StgUI_NewUtils.GetNewUI<Image>(uiLayer3_ui, "UI_DeveloperPanel").SetRectParentFull().Rect;
        // The high index puts the panel after its siblings in the layer, so it covers them.
        root.SiblingIndex = AboveOthers;
        return root;
    }

    protected override void _Init()
    {
        Image back = m_rootRt.Get<Image>();
        back.Sprite = null;
        back.Color = Color.Parse("808080");

        CButton close = UIComponentEx.GetNewBtn(m_rootRt, "关闭", Rect.zero);
        close.rootRt.SetRect(EAnchorType.e02_右上, 2 * UICconst.cLineHgit, UICconst.cLineHgit);
        close.onClickEvent = () => Close();

        m_menu.Init(m_rootRt, Vector2.zero);
        foreach (string spare in (string[])["ddd", "ddd2", "ddd3", "ddd4"]) m_menu.MenuAdd("工具/" + spare, null);
        m_menu.MenuAdd("编辑/AppConfig.txt", EditSettings);
        m_menu.MenuAdd("删除/删除沙盒全部数据", () => SystemTipsUI.TipsView2("再次确认", "真的要删除吗", isYes =>
        {
            if (isYes) DeleteSandbox();
        }));
    }

    protected override void _Open(Dictionary<string, object> paraDic) => m_menu.Open();

    void EditSettings()
    {
        Dictionary<string, object> parameters = new()
        {
            ["dataStr"] = AppConfig.GetAppConfigStr(),
            ["savePath"] = Platform.DataFolder + "/AppConfig.txt",
        };
        // The parameters are built anew each time, so a reopened editor shows the current settings
        // and not the text of its last use.
        if (_textEditorView == null) _textEditorView = TextEditorView.OpenView(m_rootRt, parameters);
        else _textEditorView.Open(parameters);
    }

    static void DeleteSandbox()
    {
        // They are written back when the program ends.
        Preferences.DeleteAll();
        // Quit is handed over only when the deletion succeeded; after a failure the program keeps
        // running and the message says files remain.
        if (CFile.DeleteDir(Platform.DataFolder, "删除沙盒全部数据...需要重新启动APP")) SystemTipsUI.TipsView("删除完成", "需要重新启动APP", Platform.Quit);
        else SystemTipsUI.TipsView("删除失败", "有些文件没有删除");
    }
}
