namespace StgUtils;

/// <summary>Asks for a text where a phone would open its keyboard.</summary>
public static class CKeyboard
{
    public static void Open(string text, Action<bool, string> callback)
    {
        Log("键盘打开");
        SystemTipsUI.GetInstance()?.tipsView.InputFieldView(null, "", "", "确定", "取消", Closed, text ?? "");

        void Closed(bool done, string typed)
        {
            Log(done ? "用户已完成输入。" : "屏幕键盘被取消。");
            callback(done, typed);
        }
    }

    static void Log(string text) => CSUtils.CLog.i(nameof(CKeyboard), text, false);
}
