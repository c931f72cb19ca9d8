namespace StgUtils;

/// <summary>Asks for a text where a phone would open its keyboard.</summary>
public static class CKeyboard
{
    public static void Open(string text, Action<bool, string> callback) =>
        SystemTipsUI.InputFieldView(null, "", text, "确定", "取消", (done, typed) => callback(done, done ? typed : text));
}
