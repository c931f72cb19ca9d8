/*
 * Opens, closes and finds panels by name. One table holds the registered types with their
 * factories, another the panel that is current under each name. Open takes the current panel or
 * has the factory make one, and the panel enters itself in the second table from its own Open;
 * SetDestroy takes it out again, while Close leaves it there for reuse. Types must be registered
 * before they can be made by name.
 */
using CSUtils;
using StageEngine;

namespace UI00;

/// <summary>A panel type under the names by which it is opened.</summary>
public sealed record UIRegisterData(string typeFullName, string[] tagNameArr, Func<UIBase> onGetUIObj);

/// <summary>Panels by name: which types there are, and which one is open now.</summary>
public static class UIManage
{
    const string tag = "UIManage";
    static readonly Dictionary<string, UIRegisterData> register_uiName_UIObjDic = [];
    static readonly Dictionary<string, string[]> register_uiName_paraDic = [];
    static readonly Dictionary<string, UIBase> uiName_currUIObjDic = [];

    public static void RegisterUI(UIRegisterData uiData)
    {
        foreach (string name in uiData.tagNameArr) _RegisterUI(name, uiData);
    }

    public static void _RegisterUI(string uiName, UIRegisterData uiData)
    {
        if (string.IsNullOrEmpty(uiName) || uiData == null) return;
        // Stored as written and in lower case: "Bag" can be looked up here as "Bag" or "bag", but
        // not as "BAG". A later registration of the same name replaces the earlier one.
        register_uiName_UIObjDic[uiName] = register_uiName_UIObjDic[uiName.ToLowerInvariant()] = uiData;
    }

    public static void RegisterUIOpenPara(string uiName, string[] uiParaArr) =>
        register_uiName_paraDic[uiName] = register_uiName_paraDic[uiName.ToLowerInvariant()] = uiParaArr;

    public static UIBase Open(string uiName, Dictionary<string, object> paraDic = null)
    {
        UIBase panel = GetCurrUIObj(uiName);
        // A hidden panel is still current and is shown again with its old root. Only a name
        // without a panel, or a panel with _isMultiObj, goes to the factory. An unknown name is
        // logged and gives null.
        if (panel == null || panel._isMultiObj) panel = GetRegisterUIObj(uiName);
        panel?.Open(paraDic);
        return panel;
    }

    public static UIBase OpenStr(string uiName, params string[] objArr) => Open(uiName, ParametersFromTexts(objArr));

    /// <summary>The panel's name, then keys and values in turn.</summary>
    public static UIBase OpenObj(params object[] objArr) =>
        objArr == null || objArr.Length == 0 ? null : Open(objArr[0]?.ToString(), ParametersFromPairs(objArr, 1));

    internal static Dictionary<string, object> ParametersFromTexts(string[] texts)
    {
        // A placeholder pair stands in for a missing or empty list, so the parser gets at least
        // one entry.
        if (texts == null || texts.Length == 0) texts = ["__temp=__value"];
        Command.GetCmd_ParaArr(texts, 0, out List<string> pairs);
        return ParametersFromPairs([.. pairs], 0);
    }

    internal static Dictionary<string, object> ParametersFromPairs(object[] pairs, int from)
    {
        var parameters = new Dictionary<string, object>();
        // Keys are put in lower case, and a repeated key keeps its last value. A last key without
        // a value is left out: from 1, ("Bag", "Page", 2, "Tab") gives only page = 2. A null list
        // gives no parameters, but a null key throws.
        for (int i = from; i + 1 < (pairs?.Length ?? 0); i += 2) parameters[pairs[i].ToString().ToLowerInvariant()] = pairs[i + 1];
        return parameters;
    }

    public static UIBase GetCurrUIObj(string uiName)
    {
        if (!string.IsNullOrEmpty(uiName)) return uiName_currUIObjDic.GetValueOrDefault(uiName);
        Platform.Log(LogKind.Error, "GetCurrUIObj..无法获取.........." + uiName);
        return null;
    }

    public static UIBase GetRegisterUIObj(string uiName)
    {
        if (string.IsNullOrEmpty(uiName))
        {
            Platform.Log(LogKind.Error, "GetCurrUIObj..无法获取........" + uiName);
            return null;
        }
        if (!register_uiName_UIObjDic.TryGetValue(uiName, out UIRegisterData data))
        {
            CLog.Ex(tag, "GetCurrUIObj..无法获取.UI不在列表中........." + uiName);
            return null;
        }
        UIBase panel = data.onGetUIObj?.Invoke();
        // Set before the panel opens, so that it enters itself under its registered names and not
        // under its type name.
        if (panel != null) panel.uiData = data;
        return panel;
    }

    /// <summary>
    /// Finds or makes a panel without opening it. One made here is not current yet: it takes its
    /// names only in its own Open.
    /// </summary>
    public static UIBase GetUIObj(string uiName)
    {
        UIBase panel = GetCurrUIObj(uiName) ?? GetRegisterUIObj(uiName);
        if (panel == null) CLog.Ex(tag, $"UI不存在.....uiName={uiName}.....需要注册才能使用");
        return panel;
    }

    public static UIBase Close(string uiName)
    {
        UIBase panel = GetCurrUIObj(uiName);
        // A hidden panel is not closed twice, so its close event does not fire again. The panel is
        // returned either way.
        if (panel != null && panel.m_isOpen) panel.Close();
        return panel;
    }

    public static void Destroy(string uiName) => GetCurrUIObj(uiName)?.SetDestroy();

    public static UIBase UIEvent(string uiName, Dictionary<string, object> paraDic = null)
    {
        UIBase panel = GetCurrUIObj(uiName);
        panel?.UIEvent(paraDic);
        return panel;
    }

    public static void CurrUIObjAdd(UIBase panel)
    {
        CurrUIObjRemove(panel);
        foreach (string name in panel.tagNameArr) uiName_currUIObjDic[name] = panel;
    }

    public static void CurrUIObjRemove(UIBase panel)
    {
        // A panel destroyed before it was ever opened may have no register data, hence no names.
        foreach (string name in panel.tagNameArr ?? []) uiName_currUIObjDic.Remove(name);
    }

    public static void CurrUIObjRemove(string uiName)
    {
        if (GetCurrUIObj(uiName) is UIBase panel) CurrUIObjRemove(panel);
    }

    /// <summary>
    /// The typed calls use the full type name, so the type must be registered under it or have a
    /// current panel there. A panel of another type under that name comes back as null.
    /// </summary>
    public static T Open<T>(Dictionary<string, object> paraDic) where T : UIBase => Open(typeof(T).FullName, paraDic) as T;
    public static T Open<T>(params object[] objArr) where T : UIBase => Open(typeof(T).FullName, ParametersFromPairs(objArr, 0)) as T;
    public static T GetUIObj<T>() where T : UIBase => GetUIObj(typeof(T).FullName) as T;
    public static T Close<T>() where T : UIBase => Close(typeof(T).FullName) as T;

    /// <summary>
    /// For callers that have only a dictionary: the panel's name is read from its "uiName" entry,
    /// and the whole dictionary goes on to the panel.
    /// </summary>
    public static void __UIOpen(Dictionary<string, object> paraDic) => Open(NameIn(paraDic), paraDic);
    public static void __UIClose(Dictionary<string, object> paraDic) => Close(NameIn(paraDic));
    public static void __UIEvent(Dictionary<string, object> paraDic) => UIEvent(NameIn(paraDic), paraDic);

    static string NameIn(Dictionary<string, object> paraDic) => FieldGet_DictionarySO.GetStr(paraDic, "uiName", "");
}
