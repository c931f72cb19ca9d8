namespace StgUtils;

/// <summary>Asks for a text where a phone would open its keyboard.</summary>
public static class CKeyboard
{
    public static void Open(string text, Action<bool, string> callback)
    {
        Log("键盘打开");
        SystemTipsUI.InputFieldView(null, "", text, "确定", "取消", (done, typed) =>
        {
            Log(done ? "用户已完成输入。" : "屏幕键盘被取消。");
            callback(done, done ? typed : text);
        });
    }

    static void Log(string text) => CSUtils.CLog.i(nameof(CKeyboard), text, false);
}
