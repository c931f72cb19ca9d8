using CSUtils;
using StageEngine;
using StgUtils;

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
    /// <summary>A panel's name, its parent, its data and how it is shown; answers with the panel.</summary>
    public delegate LuaTable LuaFunctionDel(params object[] arguments);
    public delegate bool PopLuaFuncDel(string panelName);
    public delegate void ShowToastFunction(Dictionary<object, object> toast, Transform parent);
    public delegate void HideToastFunction(bool isDestroy);

    static LuaFunctionDel showPanel, showView, hideView;
    static Action<string> closePanel;
    static PopLuaFuncDel popPanel;
    static ShowToastFunction showToast;
    static HideToastFunction hideToast;
    static LuaTable _UIManagerTable;

    static PanelManager() => FrameLoop.Beginning += () => Bind(null);

    public static void Init(LuaTable tb)
    {
        if (tb != null) Bind(tb);
    }

    static void Bind(LuaTable tb)
    {
        _UIManagerTable = tb;
        showPanel = PanelFunction("ShowPanel");
        showView = PanelFunction("ShowView");
        hideView = PanelFunction("HideView");
        popPanel = tb?.Function("PopStackLayer") is { } pop ? panelName => pop.Run(panelName) is true : null;
        closePanel = tb?.Function("ClosePanel") is { } close ? panelName => close.Run(panelName) : null;
        showToast = tb?.Function("ShowToast") is { } show
            ? (toast, parent) => show.RunFor((string)toast["data"], [toast, NodeOf(parent)])
            : null;
        hideToast = tb?.Function("HideToast") is { } hide ? isDestroy => hide.Run(isDestroy) : null;
    }

    // A panel that fails must not break the end of the game that opened it.
    static LuaFunctionDel PanelFunction(string name) =>
        _UIManagerTable?.Function(name) is { } function ? arguments => function.RunFor((string)arguments[0], arguments) as LuaTable : null;

    /// <summary>Scripts know nodes, not their transforms.</summary>
    static SceneObject NodeOf(Transform place) => place == null ? null : place.Object;
    static Transform PlaceOf(SceneObject parent) => parent == null ? null : parent.Transform;

    /// <summary>
    /// The panel's object, or null when it could not be opened. While another screen covers its parent, a panel waits: it would go with
    /// that screen.
    /// </summary>
    public static SceneObject ShowPanel(string panelName, Transform parent = null, object data = null, object showType = null) =>
        ShowPanelOf(panelName, parent, () => data, showType);

    /// <summary>The same with data that are put together only when it opens.</summary>
    public static SceneObject ShowPanelOf(string panelName, Transform parent, Func<object> data, object showType = null)
    {
        SceneObject opened = null;
        if (parent != null && parent.IsPresent) parent.WhenInFront(Open);
        else Open();
        return opened;

        void Open()
        {
            if (showPanel == null) CLog.Ex(tag, "无法弹窗..showPanel==null...." + panelName);
            else if (showPanel(panelName, NodeOf(parent), data(), showType) is { } panel) opened = panel["gameObject"] as SceneObject;
            else CLog.E(tag, $"调用lua打开界面失败.......{panelName}.....{parent}......{showType}");
        }
    }

    public static void ShowView(string panelName, Transform parent = null, object data = null) =>
        showView?.Invoke(panelName, NodeOf(parent), data);
    public static void HideView(string panelName, object param = null) => hideView?.Invoke(panelName, param);
    public static void ClosePanel(string panelName) => closePanel?.Invoke(panelName);
    /// <summary>Closes the panel of this name, or the top one.</summary>
    public static bool PopPanel(string panelName = null) => popPanel?.Invoke(panelName) == true;

    /// <summary>The callback gets 1 for the right button, 2 for the left one.</summary>
    public static void ShowDialogPanel(
        DialogCallback callback, string title, string content, string rightBtnText, string leftBtnText,
        SceneObject parent = null) =>
        ShowPanel(
            "DialogPanel",
            PlaceOf(parent),
            new Dictionary<object, object> { [1] = title, [2] = content, [3] = rightBtnText, [4] = leftBtnText, [5] = callback });

    public static void ShowIntegralPanel(int integral, SceneObject parent, int totalIntegral)
    {
        if (integral != 0)
            showPanel?.Invoke("IntegralTipPanel", parent,
                new Dictionary<object, object> { [1] = "+" + integral, [2] = totalIntegral }, null);
    }

    public static void ShowIntegralTipPanel(int contentType, int integral, SceneObject parent) { }

    /// <summary>Type 1 is a plain message, 2 and 5 one that waits until it is hidden. Without a time the scripts choose.</summary>
    public static void ShowToast(int type, string content, SceneObject parent = null, float time = 0)
    {
        Dictionary<object, object> toast = new() { ["type"] = type, ["data"] = content };
        if (time != 0) toast["time"] = time;
        showToast?.Invoke(toast, PlaceOf(parent));
    }

    /// <summary>A waiting one that the service may hold up for long. It lies over the screen's own arrow, so it has one: it leads back.</summary>
    public static void ShowLongWait(string content, SceneObject parent, Action leave, int type = 2)
    {
        ShowToast(type, content, parent);
        SystemTipsUI.WaitWayOut(leave);
    }

    public static void HideToast()
    {
        CLog.i(tag, "HideToast......................");
        if (hideToast == null) CLog.i(tag, "HideToast.......hideToast==null........");
        hideToast?.Invoke(false);
        CLog.i(tag, "HideToast.........关闭完成...........");
    }

    public static void JumpToLayer(string layerName, bool removeself, bool hideUp)
    {
        _UIManagerTable?.Function("JumpStackLayer")?.Run(layerName, hideUp);
        if (removeself) PopPanel();
    }

    public static void ClearAllStackLayer() => _UIManagerTable?.Function("ClearAllStackLayer")?.Run();
}
