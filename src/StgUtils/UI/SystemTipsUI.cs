/*
 * Static entry point for dialogs, toasts and the wait view. Most calls go through GetInstance,
 * which loads a template on first use, binds tipsView, toast and tipsWait to its children and
 * registers the result with CTips, where other code reaches it as ITips. Without a view such a
 * call does nothing, and the toast calls return null. A view whose root is gone is replaced at the
 * next call. The loader, the path, the repeat filter and the toast settings are static and go back
 * to their defaults at FrameLoop.Beginning.
 */
using CSUtils;
using StageEngine;
using UI00;

namespace StgUtils;

/// <summary>System dialogs, toasts and the wait view, above everything else. Does nothing off the main thread.</summary>
public sealed partial class SystemTipsUI : ITips
{
    const string OwnTemplate = "StagePlugins/SystemTipsUI";
    /// <summary>
    /// May outlive the objects it stands for, which is why GetInstance and PlaceToasts test its
    /// root as well.
    /// </summary>
    static SystemTipsUI _instance;

    /// <summary>Template path, parent, whether a missing one is logged. Without it the packaged template serves.</summary>
    public static Func<string, Transform, bool, SceneObject> onLoadGoEvent;
    public static string loadPath = OwnTemplate;
    /// <summary>Drops the next dialog when the same one already waits.</summary>
    public static bool isFilterRepeat;

    static SystemTipsUI() => FrameLoop.Beginning += () =>
    {
        (onLoadGoEvent, loadPath, isFilterRepeat) = (null, OwnTemplate, false);
        // Detaches the former view from CTips until GetInstance registers a new one. The field
        // _instance itself is left alone here and is replaced once its root is gone.
        CTips.Init(null);
        ToastManager.ToastParamer.Reset();
    };

    public CTipsView tipsView { get; } = new();
    public ToastManager toast { get; } = new();
    public WaitView tipsWait { get; } = new();
    public UiRect root { get; private set; }

    public static void __Init() => CEventManager.Instance.Register("e__NetCfgRefresh", "obj", RefreshData);
    public static void __Init2() { }

    /// <summary>
    /// Passes each present value along as the fallback for its key. A lifetime is read when a card
    /// opens, so cards already up keep theirs, and a new maximum takes effect with the next stacked
    /// toast.
    /// </summary>
    public static void RefreshData(object[] parameters)
    {
        ToastManager.ToastParamer.toastArray_deathTime = CSConfig.GetFloat("toastArray_deathTime",
            ToastManager.ToastParamer.toastArray_deathTime);
        ToastManager.ToastParamer.toastArray_maxNumber = CSConfig.GetInt("toastArray_maxNumber",
            ToastManager.ToastParamer.toastArray_maxNumber);
        ToastManager.ToastParamer.toastFixed_deathTime = CSConfig.GetFloat("toastFixed_deathTime",
            ToastManager.ToastParamer.toastFixed_deathTime);
    }

    public static SystemTipsUI GetInstance()
    {
        if (!FrameLoop.OnMainThread) return null;
        if (_instance != null && _instance.root != null) return _instance;

        SceneObject template = LoadTemplate();
        // Nothing is stored on failure, so the next call tries to load again.
        if (template == null) return null;

        _instance = new SystemTipsUI();
        _instance.Init(template);
        // Comes after Init, so that users of CTips get a view whose parts are bound already.
        CTips.Init(_instance);
        return _instance;
    }

    /// <summary>Those that are there already, after a place for them has come.</summary>
    internal static void PlaceToasts()
    {
        // Does not go through GetInstance, since that would build the whole view only to place
        // toasts that don't exist.
        if (_instance != null && _instance.root != null) _instance.toast.FindPlace();
    }

    static SceneObject LoadTemplate()
    {
        Func<string, Transform, bool, SceneObject> load = onLoadGoEvent ?? BuiltIn.LoadGo;
        Transform layer = UIBase.uiLayer6_front;
        // The default path is not empty, so normally this one load decides, and a miss is logged.
        // Only when loadPath has been set to null or empty are the three paths below tried in
        // turn, and then only the last one logs a miss.
        if (!string.IsNullOrEmpty(loadPath)) return load(loadPath, layer, true);
        return load("Utils/SystemTipsUI", layer, false) ?? load("StgUtils/DefSystemTipsUI", layer, false) ?? load(OwnTemplate, layer, true);
    }

    /// <summary>
    /// The template needs children named tipsView, toast and tipsWait. The root is stored first,
    /// because the parts are handed this object as their owner and reach the root through it, as
    /// ToFront does.
    /// </summary>
    void Init(SceneObject rootGo)
    {
        root = rootGo.Rect;
        rootGo.Active = true;
        root.SetLast();
        root.SizeDelta = Vector2.zero;
        tipsView.Init(this, root.Find("tipsView"));
        toast.Init(this, root.Find("toast"));
        tipsWait.Init(this, root.Find("tipsWait"));
    }

    internal void ToFront() => root.SetLast();

    // Dialogs

    const string DefaultTitle = "系统提示", Ok = "确定", Cancel = "取消";

    /// <summary>
    /// A single string is the message; with two or more the title comes first. The short forms fill
    /// in the default title, the button text and a null openBtn, and all end in the one that calls
    /// ShowMessage.
    /// </summary>
    public static void TipsView(string message, Action callback = null) => TipsView(null, DefaultTitle, message, Ok, callback);
    public static void TipsView(string title, string message, Action callback = null) => TipsView(null, title, message, Ok, callback);
    public static void TipsView(string title, string message, string ok, Action callback = null) =>
        TipsView(null, title, message, ok, callback);
    public static void TipsView(Transform openBtn, string title, string message, Action callback = null) =>
        TipsView(openBtn, title, message, Ok, callback);
    public static void TipsView(Transform openBtn, string title, string message, string ok, Action callback = null) =>
        GetInstance()?.tipsView.ShowMessage(openBtn, title, message, ok, callback);

    /// <summary>
    /// Same order of arguments as TipsView, with a second button and a callback that receives a
    /// bool. The chain ends in the overload with two colours, which are white unless given.
    /// </summary>
    public static void TipsView2(string message, Action<bool> callback) => TipsView2(null, DefaultTitle, message, Ok, Cancel, callback);
    public static void TipsView2(string title, string message, Action<bool> callback) =>
        TipsView2(null, title, message, Ok, Cancel, callback);
    public static void TipsView2(string title, string message, string ok, string cnacel, Action<bool> callback) =>
        TipsView2(null, title, message, ok, cnacel, callback);
    public static void TipsView2(Transform openBtn, string title, string message, Action<bool> callback) =>
        TipsView2(openBtn, title, message, Ok, Cancel, callback);
    public static void TipsView2(Transform openBtn, string title, string message, string ok, string cnacel, Action<bool> callback) =>
        TipsView2(openBtn, title, message, ok, cnacel, Color.white, Color.white, callback);
    public static void TipsView2(
        Transform openBtn, string title, string message, string ok, string cnacel, Color okBtnColor, Color cancleBtnColor,
        Action<bool> callback) =>
        GetInstance()?.tipsView.ShowMessage2(openBtn, title, message, ok, cnacel, okBtnColor, cancleBtnColor, callback);

    public static void InputFieldView(Transform openBtn, string title, string message, string ok, string cnacel,
        Action<bool, string> callback) => GetInstance()?.tipsView.InputFieldView(openBtn, title, message, ok, cnacel, callback);

    /// <summary>For the next dialog only.</summary>
    public static void TipsView_SetFontSize(int titleFontSize, int contentFontSize) =>
        GetInstance()?.tipsView.SetNextFontSize(titleFontSize, contentFontSize);

    /// <summary>For the next dialog only.</summary>
    public static void TipsView_SetShow(bool isShowCloseBtn, bool isAnimOpenView)
    {
        // Static fields, so this works before a view exists and doesn't build one, while the font
        // size above needs an instance to keep it.
        CTipsView.isShowCloseBtn = isShowCloseBtn;
        CTipsView.isAnimOpenView = isAnimOpenView;
    }

    public static void TipsView_setFilterRepeat() => isFilterRepeat = true;

    // Toasts and the wait view

    public static ToastManager.CToastCard Toast(
        string message, EToastType toastType = EToastType.Array, int fontSize = -1, float lerp = 0.5f, float upTime = -1) =>
        Toast(Vector3.zero, message, toastType, fontSize, lerp, upTime);
    /// <summary>
    /// Only the Anim kind uses openPos. The overload without one passes zero, which ToastManager
    /// takes as no position given. A fontSize or upTime below zero stands for the template's size
    /// and 2 seconds. The result is null when there is no view or no card for the kind.
    /// </summary>
    public static ToastManager.CToastCard Toast(
        Vector3 openPos, string message, EToastType toastType = EToastType.Array, int fontSize = -1, float lerp = 0.5f,
        float upTime = -1) =>
        GetInstance()?.toast.Open(openPos, message, toastType, fontSize, lerp, upTime);
    /// <summary>
    /// Defaults to Anim, unlike Toast, because the other kinds would ignore the component's
    /// position. That position is read before GetInstance is asked, so uiComp must not be null even
    /// where no toast can appear.
    /// </summary>
    public static ToastManager.CToastCard Toast2D(
        Component uiComp, string message, EToastType toastType = EToastType.Anim, int fontSize = -1, float lerp = 0.5f,
        float upTime = -1) =>
        Toast(uiComp.Transform.Position, message, toastType, fontSize, lerp, upTime);

    public static void WaitOpen(string title, EWaitType eWaitAnimType = EWaitType.e01_rotateBox, string bgColor = "", float timeout = -1) =>
        GetInstance()?.tipsWait.Open(title, eWaitAnimType, bgColor, timeout);
    /// <summary>
    /// Uses the same wait view as WaitOpen, with an empty title and the e00_null kind, so WaitClose
    /// applies to it too.
    /// </summary>
    public static void ButtonCheckWait(float timeout) => WaitOpen("", EWaitType.e00_null, "", timeout);
    /// <summary>For the wait that is open.</summary>
    public static void WaitWayOut(Action stop) => GetInstance()?.tipsWait.OfferWayOut(stop);
    public static void WaitClose() => GetInstance()?.tipsWait.Close();
    public static void LoadProgre(float progre, string msg) => GetInstance()?.tipsWait.LoadProgre(progre, msg);
    public static void SetWaitSpriteArrAnim(CSpriteArrAnim spriteArrAnim)
    {
        // Null is logged and dropped before GetInstance is called, so it doesn't build a view.
        if (spriteArrAnim == null) CLog.Ee("SystemTipsUI", "SetWaitSpriteArrAnim....空对象无法设置");
        else GetInstance()?.tipsWait.SetWaitSpriteArrAnim(spriteArrAnim);
    }

    /// <summary>
    /// Asks without building a view, so it is false before the first one is made.
    /// </summary>
    public static bool tipsWaitIsOpen => _instance != null && _instance.tipsWait.isOpen;

    // What code below the UI asks for

    void ITips.__TipsView(string title, string content, Action endEvent) => TipsView(title, content, endEvent);
    /// <summary>
    /// These members go through the static calls and not through this object. A caller that still
    /// holds an earlier view therefore reaches the present one.
    /// </summary>
    void ITips.__TipsView2(string title, string content, Action<bool> endEvent) => TipsView2(title, content, endEvent);
    void ITips.__TipsView2(string title, string content, string ok, string cnacel, Action<bool> endEvent) =>
        TipsView2(title, content, ok, cnacel, endEvent);
    /// <summary>
    /// The interface has no opening button, so null is passed for it.
    /// </summary>
    void ITips.__InputFieldView(string title, string content, string ok, string cnacel, Action<bool, string> callback) =>
        InputFieldView(null, title, content, ok, cnacel, callback);
    void ITips.__Toast(string content, EToastType type) => Toast(content, type);
    void ITips.__WaitOpen(string title) => WaitOpen(title);
    void ITips.__WaitClose() => WaitClose();
}
