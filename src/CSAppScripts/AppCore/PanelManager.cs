using CSUtils;
using StageEngine;

namespace CSAppScripts;

/// <summary>
/// Opens the panels, dialogs and toasts that the scripts draw. The scripts hand their functions over when they start;
/// until then, and for what they leave out, nothing happens.
/// </summary>
/// <remarks>Data for a panel is a plain dictionary; delegates in it become functions of the script.</remarks>
public sealed class PanelManager : Singleton<PanelManager>
{
    const string tag = "PanelManager";

    public delegate void DialogCallback(int index);

    static LuaFunction showPanel, closePanel, popPanel, showView, hideView, showToast, hideToast;
    static LuaTable _UIManagerTable;

    static PanelManager() => FrameLoop.Beginning += () => Bind(null);

    public static void Init(LuaTable tb)
    {
        if (tb != null) Bind(tb);
    }

    static void Bind(LuaTable tb)
    {
        _UIManagerTable = tb;
        showPanel = tb?.Function("ShowPanel");
        popPanel = tb?.Function("PopStackLayer");
        showView = tb?.Function("ShowView");
        hideView = tb?.Function("HideView");
        showToast = tb?.Function("ShowToast");
        hideToast = tb?.Function("HideToast");
        closePanel = tb?.Function("ClosePanel");
    }

    static Transform PlaceOf(SceneObject parent) => parent == null ? null : parent.Transform;

    // Scripts know nodes, not their transforms. A panel that fails must not break the end of the game that opened it.
    static object Ask(LuaFunction function, string panelName, Transform parent, params object[] more) =>
        function?.RunFor(panelName, [panelName, parent == null ? null : parent.Object, .. more]);

    /// <summary>The panel's object, or null when it could not be opened.</summary>
    public static SceneObject ShowPanel(string panelName, Transform parent = null, object data = null, object showType = null)
    {
        if (showPanel == null)
        {
            CLog.Ex(tag, "无法弹窗..showPanel==null...." + panelName);
            return null;
        }
        if (Ask(showPanel, panelName, parent, data, showType) is LuaTable panel) return panel["gameObject"] as SceneObject;
        CLog.E(tag, $"调用lua打开界面失败.......{panelName}.....{parent}......{showType}");
        return null;
    }

    public static void ShowView(string panelName, Transform parent = null, object data = null) => Ask(showView, panelName, parent, data);
    public static void HideView(string panelName, object param = null) => hideView?.Run(panelName, param);
    public static void ClosePanel(string panelName) => closePanel?.Run(panelName);
    /// <summary>Closes the panel of this name, or the top one.</summary>
    public static bool PopPanel(string panelName = null) => popPanel?.Run(panelName) is true;

    /// <summary>The callback gets 1 for the right button, 2 for the left one.</summary>
    public static void ShowDialogPanel(
        DialogCallback callback, string title, string content, string rightBtnText, string leftBtnText,
        SceneObject parent = null) =>
        Ask(
            showPanel,
            "DialogPanel",
            PlaceOf(parent),
            new Dictionary<object, object> { [1] = title, [2] = content, [3] = rightBtnText, [4] = leftBtnText, [5] = callback },
            null);

    public static void ShowIntegralPanel(int integral, SceneObject parent, int totalIntegral)
    {
        if (integral != 0)
            Ask(
                showPanel,
                "IntegralTipPanel",
                PlaceOf(parent),
                new Dictionary<object, object> { [1] = "+" + integral, [2] = totalIntegral },
                null);
    }

    public static void ShowIntegralTipPanel(int contentType, int integral, SceneObject parent) { }

    /// <summary>Type 1 is a plain message, 2 and 5 one that waits until it is hidden. Without a time the scripts choose.</summary>
    public static void ShowToast(int type, string content, SceneObject parent = null, float time = 0)
    {
        Dictionary<object, object> toast = new() { ["type"] = type, ["data"] = content };
        if (time != 0) toast["time"] = time;
        showToast?.RunFor(content, [toast, parent]);
    }

    public static void HideToast()
    {
        CLog.i(tag, "HideToast......................");
        if (hideToast == null) CLog.i(tag, "HideToast.......hideToast==null........");
        hideToast?.Run(false);
        CLog.i(tag, "HideToast.........关闭完成...........");
    }

    public static void JumpToLayer(string layerName, bool removeself, bool hideUp)
    {
        _UIManagerTable?.Function("JumpStackLayer")?.Run(layerName, hideUp);
        if (removeself) PopPanel();
    }

    public static void ClearAllStackLayer() => _UIManagerTable?.Function("ClearAllStackLayer")?.Run();
}
