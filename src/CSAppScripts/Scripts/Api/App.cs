using System.Reflection;
using System.Text.Json.Nodes;
using CSUtils;
using StageEngine;
using StgComm;
using StgUtils;

namespace CSAppScripts.ScriptApi;

/// <summary>The program itself: its state, system messages, and what it hands over to the outside.</summary>
public static class App
{
    const BindingFlags Everywhere = BindingFlags.Public | BindingFlags.Instance | BindingFlags.Static;

    static FieldInfo Field(string name) => typeof(ApplicationData).GetField(name, Everywhere) ?? throw new ScriptException($"The app keeps nothing named '{name}'.");

    public static object get(string name) => Field(name).GetValue(ApplicationData.Instance);

    public static void set(string name, object value)
    {
        FieldInfo field = Field(name);
        field.SetValue(ApplicationData.Instance, value is long or double ? Convert.ChangeType(value, field.FieldType.IsEnum ? typeof(int) : field.FieldType, System.Globalization.CultureInfo.InvariantCulture) : value);
    }

    public static bool isDebug() => AppConfig.isDebug;
    public static string version() => Platform.AppVersion;
    public static int hour() => DateTime.Now.Hour;
    public static int day() => DateTime.Now.DayOfYear;
    /// <summary>The service runs on this machine, to try the program out.</summary>
    public static bool isLocalService() => Uri.TryCreate(CommParameter.baseURL, UriKind.Absolute, out Uri uri) && uri.IsLoopback;

    /// <summary>A JSON text as tables; nil when it is none.</summary>
    public static JsonNode json(string text) => JsonReading.Parse(text);

    public static void useUI(LuaTable manager) => PanelManager.Init(manager);
    public static void useCoupons(LuaTable manager) => CouponManager.Init(manager);

    public static void toast(string text) => SystemTipsUI.Toast(text);
    public static void wait(string text) => SystemTipsUI.WaitOpen(text, EWaitType.e01_rotateBox);
    public static void waitEnd() => SystemTipsUI.WaitClose();
    public static void openPage(string url) => NativeBridgeHelper.OpenURL(url);
    public static void copy(string text) => NativeBridgeHelper.CopyTextToClipboard(text);

    public static void log(string text) => Platform.Log(LogKind.Log, text, () => "");
    public static void logError(string text) => Platform.Log(LogKind.Warning, text, () => "");

    /// <summary>After so many seconds, however slow the game runs.</summary>
    public static void after(float seconds, LuaFunction function) => Tween.Delay(seconds, () => function.Run()).Unscaled();
}

public static class Events
{
    /// <summary>The function goes on hearing as long as the program runs.</summary>
    public static void on(string name, LuaFunction function) => CEventManager.Instance.Register(name, arguments => function.Run(arguments ?? []));
    public static void send(string name, params object[] arguments) => CEventManager.Instance.Send(name, arguments);
}

/// <summary>Small values that outlive the program.</summary>
public static class Store
{
    const string Prefix = "script_";
    public static string get(string key, string fallback = "") => Preferences.GetText(Prefix + key, fallback);

    public static void set(string key, string value)
    {
        Preferences.Set(Prefix + key, value);
        Preferences.Save();
    }
}

/// <summary>Calls to the web service. The function gets whether the service agreed, its answer and its message.</summary>
public static class Web
{
    public static void get(string call, Dictionary<string, string> fields, LuaFunction answered) => Send(APIRequest.kHttpMethodGET, call, fields, answered);
    public static void post(string call, Dictionary<string, string> fields, LuaFunction answered) => Send(APIRequest.kHttpMethodPOST, call, fields, answered);

    static void Send(EHttpMethod method, string call, Dictionary<string, string> fields, LuaFunction answered) =>
        APIRequest.Create().SetTimeOut(10, 10).Send(method, call, fields, (_, isSuccess, text) =>
        {
            JsonNode answer = isSuccess ? JsonReading.Parse(text) : null;
            bool isAgreed = answer != null && answer.Int("error", -1) == 0;
            answered?.Run(isAgreed, answer.At("data"), answer == null ? "网络错误！" : answer.Text("msg"));
        });
}

public static class Users
{
    public static bool isLogin() => UserHelper.Instance.isLogin;
    public static string name() => UserHelper.Instance.getUserName;
    public static string phone() => UserHelper.Instance.getSavedPhone;
    public static void logOut() => UserHelper.Instance.LogOut();
    /// <summary>The function gets whether it worked, and a message when it did not.</summary>
    public static void signIn(string phone, string code, LuaFunction answered) => SignIn.Send(phone, code, (isSuccess, message) => answered?.Run(isSuccess, message));
}
