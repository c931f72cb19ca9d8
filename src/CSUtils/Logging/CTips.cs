/*
 * Hands messages, questions and waiting signs from code without a screen to the view that Init
 * installed. Each message method looks for that view first and passes its arguments on unchanged.
 * Otherwise it logs the call through CLog and, where it takes a callback, answers it at once.
 * Nothing is queued for a later view, so Init has to run before the first message that a user is
 * meant to see.
 */
namespace CSUtils;

public enum EToastType { Array = 0, Anim = 1, Fixed = 2 }

/// <summary>The view that shows messages to the user.</summary>
public interface ITips
{
    void __TipsView(string title, string content, Action endEvent);
    void __TipsView2(string title, string content, Action<bool> endEvent);
    void __TipsView2(string title, string content, string ok, string cnacel, Action<bool> endEvent);
    void __InputFieldView(string title, string content, string ok, string cnacel, Action<bool, string> callback);
    void __Toast(string content, EToastType type);
    void __WaitOpen(string title);
    void __WaitClose();
}

/// <summary>Message views for code that knows no screen. While no view is installed every question is answered with no.</summary>
public static class CTips
{
    const string tag = "CTips";
    public static ITips _tips;

    public static void Init(ITips tips) => _tips = tips;

    public static void TipsView(string title, string content, Action endEvent = null)
    {
        // The view now has to call endEvent, and must cope with null, which is the default here.
        if (_tips != null) { _tips.__TipsView(title, content, endEvent); return; }
        Missing("TipsView", title + "...." + content);
        endEvent?.Invoke();
    }

    public static void TipsView2(string title, string content, Action<bool> endEvent)
    {
        if (_tips != null) { _tips.__TipsView2(title, content, endEvent); return; }
        Missing("TipsView2", title + "...." + content);
        // Runs inside this call, so the caller's answer code is through before TipsView2 returns.
        endEvent?.Invoke(false);
    }

    public static void TipsView2(string title, string content, string ok, string cnacel, Action<bool> endEvent)
    {
        if (_tips != null) { _tips.__TipsView2(title, content, ok, cnacel, endEvent); return; }
        Missing("TipsView2", title + "...." + content);
        endEvent?.Invoke(false);
    }

    public static void InputFieldView(string title, string content, string ok, string cnacel, Action<bool, string> callback = null)
    {
        if (_tips != null) { _tips.__InputFieldView(title, content, ok, cnacel, callback); return; }
        Missing("InputFieldView", title + "...." + content);
        // The flag decides; the text is empty because nobody was asked.
        callback?.Invoke(false, "");
    }

    public static void Toast(string content, EToastType type = EToastType.Array)
    {
        if (_tips != null) _tips.__Toast(content, type);
        else Missing("Toast", content);
    }

    public static void WaitOpen(string title)
    {
        if (_tips != null) _tips.__WaitOpen(title);
        else Missing("WaitOpen", "");
    }

    public static void WaitClose()
    {
        if (_tips != null) _tips.__WaitClose();
        else Missing("WaitClose", "");
    }

    /// <summary>
    /// Logged as ExceptionError with the caller's stack; a Toast of "saved" reads
    /// "Toast.....tips==null......saved".
    /// </summary>
    static void Missing(string view, string text) => CLog.Ee(tag, view + ".....tips==null......" + text);
}
