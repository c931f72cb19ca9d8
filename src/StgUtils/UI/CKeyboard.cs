namespace StgUtils;

/// <summary>Asks for a text where a phone would open its keyboard.</summary>
public static class CKeyboard
{
    public static void Open(string text, Action<bool, string> callback)
    {
        Log("键盘打开");
        var asked = new SystemTipsUI.CTipsView.CMsg(null, "", "") { ok = "确定", cnacel = "取消", typed = text ?? "", onInputFieldCallback = Closed };
        SystemTipsUI.GetInstance()?.tipsView.Request(asked);

        void Closed(bool done, string typed)
        {
            Log(done ? "用户已完成输入。" : "屏幕键盘被取消。");
            callback(done, typed);
        }
    }

    static void Log(string text) => CSUtils.CLog.i(nameof(CKeyboard), text, false);
}
