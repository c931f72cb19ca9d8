/*
 * Builds the page of buttons that tries out the kit, with a long recycled list beside them. Build
 * prepares settings and screen, loads the template and ties each entry of Buttons to a button in
 * it. An entry either shows a dialog, toast or window directly or goes through Open, which loads
 * the page template and lets a method of KitPages or KitComponents fill one panel.
 */
using CSAppScripts;
using CSUtils;
using StageEngine;
using StgComm;
using StgUtils;

namespace AppScripts;

/// <summary>Dialogs, toasts, the wait view, a long recycled list and a page for each ready-made control, opened by their buttons.</summary>
static class KitScene
{
    /// <summary>
    /// The order here is the order on the screen. A page name must be a child of "Panel" in the
    /// template; several entries share "Plain" and differ only in what fills it.
    /// </summary>
    static readonly (string Label, Action Show)[] Buttons =
    [
        ("问一问", Ask),
        ("告诉我", () => SystemTipsUI.TipsView("今天的练习已经完成了！")),
        ("写名字", () => SystemTipsUI.InputFieldView(null, "你叫什么名字？", "", "写好了", "取消", (_, name) => SystemTipsUI.Toast($"你好，{name}！"))),
        ("提示", () => SystemTipsUI.Toast("下载完成", EToastType.Anim)),
        ("等一等", () => SystemTipsUI.WaitOpen("正在准备乐谱", EWaitType.e01_rotateBox, "", 3)),
        ("转屏幕", () => UtilTools.AdjustUI(!ScreenResolution.isPortrait)),
        ("翻页", () => Open("Pages", KitPages.Pages)),
        ("下拉", () => Open("Pull", KitPages.Pull)),
        ("长列表", () => Open("Mixed", KitPages.Mixed)),
        ("滑动", () => Open("Swipe", KitPages.Swipe)),
        ("日历", () => Open("Plain", KitPages.Calendar)),
        ("家长", () => Open("Plain", KitPages.Gate)),
        ("图画", () => Open("Effects", KitPages.Effects)),
        ("引导", () => Open("Guide", KitPages.Guide)),
        ("卡片", () => Open("Cards", KitComponents.Cards)),
        ("窗口", KitComponents.Window),
        ("选择", () => Open("Plain", KitComponents.Boxes)),
        ("目录", () => Open("Plain", KitComponents.Tree)),
    ];

    /// <summary>
    /// The callback gets true for the first label, the one for leaving.
    /// </summary>
    static void Ask() =>
        SystemTipsUI.TipsView2("要离开吗？", "这首歌还没有唱完，现在离开的话，要从头开始哦。", "离开", "再唱一会儿", yes => SystemTipsUI.Toast(yes ? "再见！" : "继续唱吧"));

    internal static void Build()
    {
        // Settings and screen size come first, because the template is loaded into the canvas that
        // they prepare.
        CommInit.Init();
        CCanvas.SetScreenSize(750, 1334, false);
        ScreenResolution.SetAppropriateResolution();
        SceneObject screen = BuiltIn.LoadGo("Prefabs/Developer/Kit", CCanvas.m_canvas.Transform);
        screen.Transform.SetFirst();

        Transform buttons = screen.Transform.Find("Buttons");
        // When the template runs out of buttons, the one three places back is copied and becomes
        // child i: with 9 present, button 9 is a copy of 6. The template therefore needs at least
        // three.
        for (int i = 0; i < Buttons.Length; i++)
        {
            // Each row is a copy of the one above, colours and all.
            if (i == buttons.ChildCount) EngineObject.Copy(buttons.Child(i - 3).Object, buttons);
            CButton button = CButton.GetObj(buttons.Child(i));
            button.m_text.Value = Buttons[i].Label;
            button.onClickEvent = Buttons[i].Show;
        }

        UIWarpContent list = screen.GetInChildren<UIWarpContent>();
        list.onInitializeItem = (row, index) => KitPages.Write(row, $"第 {index + 1} 首");
        list.Init(10000);
    }

    /// <summary>Shows one page of the template over the screen, until its back button is tapped.</summary>
    static void Open(string name, Action<UiRect> fill)
    {
        SceneObject pages = BuiltIn.LoadGo("Prefabs/Developer/KitPages", UI00.UIBase.uiLayer2_uiMain);
        // The template is loaded anew for each opening, so going back destroys all of it and the
        // next visit starts fresh.
        pages.Transform.Find("Back").Get<Button>().Clicked.Add(() => EngineObject.Destroy(pages));
        var page = (UiRect)pages.Transform.Find("Panel/" + name);
        page.Object.Active = true;
        // The page has only just become active; its layout is worked out now so that the controls
        // set up by fill can rely on their sizes.
        Layout.RebuildNow(page);
        fill(page);
    }
}
