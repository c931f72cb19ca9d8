using CSAppScripts;
using CSUtils;
using StageEngine;
using StgComm;
using StgUtils;

namespace AppScripts;

/// <summary>Dialogs, toasts, the wait view and a long recycled list, opened one after another by their buttons.</summary>
static class KitScene
{
    static readonly (string Label, Action Show)[] Buttons =
    [
        ("问一问", () => SystemTipsUI.TipsView2("要离开吗？", "这首歌还没有唱完，现在离开的话，要从头开始哦。", "离开", "再唱一会儿", yes => SystemTipsUI.Toast(yes ? "再见！" : "继续唱吧"))),
        ("告诉我", () => SystemTipsUI.TipsView("今天的练习已经完成了！")),
        ("写名字", () => SystemTipsUI.InputFieldView(null, "你叫什么名字？", "", "写好了", "取消", (_, name) => SystemTipsUI.Toast($"你好，{name}！"))),
        ("提示", () => SystemTipsUI.Toast("下载完成", EToastType.Anim)),
        ("等一等", () => SystemTipsUI.WaitOpen("正在准备乐谱", EWaitType.e01_rotateBox, "", 3)),
        ("转屏幕", () => ScreenResolution.setOrientation(!ScreenResolution.isPortrait)),
    ];

    internal static void Build()
    {
        CommInit.Init();
        CCanvas.SetScreenSize(750, 1334, false);
        ScreenResolution.SetAppropriateResolution();
        SceneObject screen = BuiltIn.LoadGo("Prefabs/Developer/Kit", CCanvas.m_canvas.Transform);
        screen.Transform.SetFirst();
        Transform buttons = screen.Transform.Find("Buttons");
        for (int i = 0; i < Buttons.Length; i++)
        {
            CButton button = CButton.GetObj(buttons.Child(i));
            button.m_text.Value = Buttons[i].Label;
            button.onClickEvent = Buttons[i].Show;
        }
        UIWarpContent list = screen.GetInChildren<UIWarpContent>();
        list.onInitializeItem = (row, index) => row.getChildByName("Text").setText($"第 {index + 1} 首");
        list.Init(10000);
    }
}
