using CSUtils;
using UI00;

namespace StgUtils;

/// <summary>Developer commands that open, close and address panels by name.</summary>
public static class RegisterCmd_StgUtils
{
    public static void Register()
    {
        Command.Register(UIManage.__UIClose, "UI关闭", "UIClose", "CloseUI");
        Command.Register(UIManage.__UIEvent, "UI事件", "UIEvent", "EventUI");
        Command.Register(UIManage.__UIOpen, "UI打开", "UIOpen", "OpenUI");
    }
}
