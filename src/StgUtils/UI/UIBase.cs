/*
 * Runs the life of a panel: a subclass supplies _Init and _Open, may add a prefab path, a parent
 * and a periodic _Update, and UIBase decides when each is called. Open reads its parameters, gets
 * a root if there is none, shows it and calls _Open; Close hides the root but keeps it; SetDestroy
 * drops it, so the next Open starts afresh. Open enters the panel in UIManage by name, and a
 * static list holds it for DestroyAll. UIParemer.onLoadGo must be set before a panel loads from a
 * path. The canvas layers and a few helpers live here too.
 */
using CSUtils;
using StageEngine;
using StgUtils;

namespace UI00;

/// <summary>Runs routines on behalf of panels.</summary>
public sealed class UIBase_Mono : StgSingleton<UIBase_Mono>;

/// <summary>Loaders that the asset layer installs before any panel opens.</summary>
public static class UIParemer
{
    /// <summary>Template path, parent, whether a missing one is logged.</summary>
    public static Func<string, Transform, bool, SceneObject> onLoadGo;
    public static Func<string, Type, bool, EngineObject> onLoadEvent;
    public static Func<CInt4, Type, bool, EngineObject> onCint4LoadEvent;
}

/// <summary>A panel: its object is made at the first opening, shown and hidden afterwards.</summary>
public abstract class UIBase
{
    const string tag = "UIBase";
    const int MostCallsInOneFrame = 20;

    static readonly List<UIBase> uI_BasesList = [];
    static UiRect[] _uiLayerArr;
    static readonly string[] LayerNames =
    [
        "uiLayer0_back", "uiLayer1_back", "uiLayer2_uiMain", "uiLayer3_ui", "uiLayer4_uiFront", "uiLayer5_uiEffect",
        "uiLayer6_front"
    ];

    /// <summary>
    /// Open overwrites both from its parameters, with null where one is missing, so a handler put
    /// in the field beforehand is lost. Pass it as a parameter, or hand Close its own.
    /// </summary>
    public Action onOpenEvent, onCloseEvent;
    public Transform openBtn;
    public bool isUIAnim;
    public Dictionary<string, object> paraDic;
    public UIRegisterData uiData;
    public UiRect m_rootRt { get; protected set; }
    public Transform m_parent { get; protected set; }
    public string _updateEventStrKey { get; set; }
    bool hasUpdateEvent;
    int lastOpenFrame = -1;
    int callsInFrame;

    public string typeFullName => uiData?.typeFullName;
    public string[] tagNameArr => uiData?.tagNameArr;
    /// <summary>
    /// Follows the scene and not the calls: false while a parent is hidden, and still true during
    /// the closing animation.
    /// </summary>
    public bool m_isOpen => m_rootRt != null && m_rootRt.Object.ActiveInScene;

    protected virtual float __updataInternalTime => 0.1f;
    /// <summary>
    /// With true, UIManage.Open asks the factory again instead of reusing the panel that is current
    /// under the name.
    /// </summary>
    public virtual bool _isMultiObj => false;
    protected virtual string _GetUIPrefabPath() => null;
    protected virtual Transform _GetUIParent() => null;
    protected abstract void _Init();
    protected abstract void _Open(Dictionary<string, object> paraDic);
    protected virtual void _Update() { }
    protected virtual void _Close() { }
    protected virtual void _SetDestroy() { }
    public virtual void UIEvent(Dictionary<string, object> paraDic) { }

    protected virtual UiRect _LoadUI(string path, Transform parent)
    {
        SceneObject made = UIParemer.onLoadGo?.Invoke(path, parent, true);
        if (made == null) return null;
        UiRect rect = made.Rect;
        rect.LocalScale = Vector3.one;
        rect.LocalPosition = Vector3.zero;
        rect.SizeDelta = Vector2.zero;
        return rect;
    }

    public void Open(Dictionary<string, object> parameters = null)
    {
        // Checked before any state changes, so a refused call leaves the panel as it was.
        if (TooManyCalls("Open().打开UI")) return;

        // A panel that did not come through UIManage has no register data yet. It goes under its
        // full type name, by which UIManage can find it from here on.
        uiData ??= new UIRegisterData(GetType().FullName, [GetType().FullName], null);
        _updateEventStrKey = $"UIBase.{typeFullName}__update";
        UIManage.CurrUIObjAdd(this);
        CLog.E(tag, "打开UI......" + typeFullName, false);

        paraDic = parameters == null ? [] : FieldGet_DictionarySO.ToKeyLower(parameters);
        ReadParameters();
        // Without a root the opening ends here, before onOpenEvent and _Open. m_rootRt is still
        // null then, so a later Open tries to load again.
        if (m_rootRt == null && !MakeRoot()) return;

        if (m_parent != null && m_rootRt.Parent != m_parent) m_rootRt.SetParent(m_parent, true);
        if (isUIAnim) UIMainExtend.AnimOpenView(m_rootRt, openBtn);
        else m_rootRt.Object.Active = true;
        m_rootRt.SetLast();
        onOpenEvent?.Invoke();
        _Open(paraDic);
    }

    /// <summary>
    /// openBtn and isUIAnim keep their last value when the parameters are silent; the two events
    /// and the parent are taken anew each time. A panel opened with isUIAnim true and then without
    /// parameters is animated both times.
    /// </summary>
    void ReadParameters()
    {
        Transform from = TransformOf("openBtn"), parent = TransformOf("parent");
        if (from != null) openBtn = from;
        isUIAnim = FieldGet_DictionarySO.GetBool(paraDic, "isUIAnim", isUIAnim);
        onOpenEvent = Value("onOpenEvent") as Action;
        onCloseEvent = Value("onCloseEvent") as Action;
        m_parent = parent != null ? parent : _GetUIParent();
    }

    object Value(string key) =>
        paraDic.TryGetValue(key, out object value) || paraDic.TryGetValue(key.ToLowerInvariant(), out value) ? value : null;

    /// <summary>
    /// Takes a SceneObject or any Component and gives its transform; a missing or dead value, or
    /// one of another type, gives null.
    /// </summary>
    Transform TransformOf(string key)
    {
        object value = Value(key);
        if (!value.IsAlive()) return null;
        return value switch { SceneObject go => go.Transform, Component c => c.Transform, _ => null };
    }

    bool MakeRoot()
    {
        if (!uI_BasesList.Contains(this)) uI_BasesList.Add(this);
        // A rootRt parameter adopts an object that already exists, and nothing is loaded.
        // Otherwise prefabPath goes before the panel's own path, and a panel without a parent is
        // loaded under the main canvas.
        m_rootRt = TransformOf("rootRt") as UiRect;
        if (m_rootRt == null)
        {
            string path = Value("prefabPath") as string;
            m_rootRt = _LoadUI(string.IsNullOrEmpty(path) ? _GetUIPrefabPath() : path,
                m_parent != null ? m_parent : CCanvas.m_canvas.Transform);
        }
        if (m_rootRt == null) return false;

        // Runs once for each root, before the first _Open. The update event stays in place while
        // the panel is hidden, which is why its callback asks m_isOpen.
        _Init();
        hasUpdateEvent = true;
        CMonoMonitor.UpdateEventAdd(_updateEventStrKey, __updataInternalTime, m_rootRt, () =>
        {
            if (m_isOpen) _Update();
        });
        return true;
    }

    public void OpenStr(params string[] objArr) => Open(UIManage.ParametersFromTexts(objArr));
    public void OpenObj(params object[] objArr) => Open(UIManage.ParametersFromPairs(objArr, 0));

    public void Close(bool _isUIAnim = false, Action _onCloseEvent = null)
    {
        if (m_rootRt == null || TooManyCalls("Close()")) return;

        // A true sticks: later openings are animated as well, until their parameters say
        // otherwise.
        isUIAnim |= _isUIAnim;
        if (_onCloseEvent != null) onCloseEvent = _onCloseEvent;
        if (isUIAnim)
        {
            UIMainExtend.AnimCloseView(m_rootRt, openBtn, onCloseEvent);
        }
        else
        {
            m_rootRt.Object.Active = false;
            onCloseEvent?.Invoke();
        }
        CLog.i(tag, $"关闭UI__{GetType().FullName}_____", false);
        // Called at once, even while an animated view is still on its way out. Without animation
        // onCloseEvent has already run by now; with it, the event waits for the end of the flight.
        _Close();
    }

    /// <summary>A panel that opens and closes itself in a circle is stopped within its frame.</summary>
    bool TooManyCalls(string label)
    {
        // Open and Close share the count, and the first call of a frame sets it to 0. So 21 calls
        // pass in one frame and the 22nd is refused.
        if (Time.Frame != lastOpenFrame) callsInFrame = 0;
        else if (++callsInFrame > MostCallsInOneFrame)
        {
            CLog.Ex(tag, $"调用死循环.........{typeFullName}.{label}");
            return true;
        }
        lastOpenFrame = Time.Frame;
        return false;
    }

    public void SetDestroy()
    {
        uI_BasesList.Remove(this);
        UIManage.CurrUIObjRemove(this);
        if (hasUpdateEvent) CMonoMonitor.UpdateEventRemove(_updateEventStrKey);
        // The subclass cleans up while m_rootRt is still there; only then is the object destroyed.
        _SetDestroy();
        if (m_rootRt != null) CObject.Destroy(m_rootRt.Object);
        m_rootRt = null;
    }

    public static void DestroyAll()
    {
        // Goes through a copy, because SetDestroy takes the panel out of the list.
        foreach (UIBase panel in uI_BasesList.ToArray()) panel.SetDestroy();
        uI_BasesList.Clear();
    }

    // Layers: seven full-screen rectangles in the main canvas, back to front.

    public static UiRect uiLayer0_back => uiLayerArr[0];
    public static UiRect uiLayer1_back => uiLayerArr[1];
    public static UiRect uiLayer2_uiMain => uiLayerArr[2];
    public static UiRect uiLayer3_ui => uiLayerArr[3];
    public static UiRect uiLayer4_uiFront => uiLayerArr[4];
    public static UiRect uiLayer5_uiEffect => uiLayerArr[5];
    public static UiRect uiLayer6_front => uiLayerArr[6];

    public static UiRect[] uiLayerArr
    {
        get
        {
            // The first layer stands for all seven: when it is null, the whole set is looked up or
            // made again.
            if (_uiLayerArr == null || _uiLayerArr[0] == null) SetUILayer(CCanvas.m_canvas, ref _uiLayerArr);
            return _uiLayerArr;
        }
    }

    public static void SetUILayer(Canvas canvas, ref UiRect[] uiLayerArr)
    {
        uiLayerArr = [.. LayerNames.Select(name => LayerOf(canvas.Transform, name))];
        CCanvas.CanvasSizeFix_ScreenSpaceCamera(canvas);
    }

    static UiRect LayerOf(Transform canvas, string name)
    {
        if (canvas.Find(name) is UiRect found && found != null) return found;
        return StgUI_NewUtils.GetNewUI(canvas, name).SetRectParentFull();
    }

    // Helpers

    public static UIBase_Mono mono => UIBase_Mono.Instance;

    /// <summary>The touch nearest to a point, in UI units.</summary>
    public static Vector3 GetNearbyTouch(Vector3 corePos)
    {
        if (Touches.Count == 0) return Vector3.zero;
        Vector3 nearest = Touches.At(0).Position;
        for (int i = 1; i < Touches.Count; i++)
        {
            // Distances are compared in touch units, so corePos must be given in those; only the
            // result is scaled. Of two equally near touches the earlier one stays.
            Vector3 other = Touches.At(i).Position;
            if (Vector3.Distance(other, corePos) < Vector3.Distance(nearest, corePos)) nearest = other;
        }
        Vector3 ratio = CCanvas.uiScreenRatio;
        return new Vector3(nearest.x * ratio.x, nearest.y * ratio.y);
    }

    static readonly Color[] colors = [.. new[]
    {
        "ff88ff", "FF9494", "FF9DF2", "9EAAFF", "8EFF6C", "E3FF5E", "9E83FF", "FF985E", "FF8DBA", "fA90D7", "ff95ff", "ff859f", "9f95ff", "ff45ff", "ff45ff",
    }.Select(Color.Parse)];

    /// <summary>
    /// The 15 colours repeat: 16 gives the second one again. A negative number can yield a negative
    /// index, which throws.
    /// </summary>
    public static Color GetCardColor(int ii) => colors[ii % colors.Length];

    public static bool o_isIphoneX =>
        Platform.DeviceModel is string model
            && (model.Contains("iPhone10,3", StringComparison.Ordinal) || model.Contains("iPhone10,6", StringComparison.Ordinal));
}
