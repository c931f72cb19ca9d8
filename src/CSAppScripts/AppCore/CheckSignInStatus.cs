using System.Text.Json.Nodes;
using CSUtils;
using StageEngine;
using StgComm;
using StgUtils;

namespace CSAppScripts;

/// <summary>Notices once a minute when the account was signed in on another device, pauses what is going on, and asks what to do.</summary>
public sealed class CheckSignInStatus : Singleton<CheckSignInStatus>
{
    const string tag = "CheckSignInStatus", MainScene = "MainUIScene", DialogName = "DialogPanel";
    const int SignOut = 1, SignInHere = 3;
    const float SecondsBetween = 60;

    /// <summary>The question, which goes with its screen.</summary>
    SceneObject alert;

    public void RegisterEvent()
    {
        CDelay.Delay(SecondsBetween, true, "__CheckSignInStatus").onDelayCallback = _ => CheckSignInStatusCallBack();
        CEventManager.Instance.Register("RefreshLoginStatus", AskSoon);
    }

    /// <summary>
    /// Any call may be the first to meet the end of the login. What follows its answer, such as a result panel, comes first. A screen that
    /// can't open without the answer closes itself and takes the question along, so it is asked until somebody has answered.
    /// </summary>
    void AskSoon(object[] _ = null)
    {
        if (UserHelper.Instance.LostLogin == null) return;
        CDelay.Delay(1, false, "__LostLogin").onDelayCallback = _ =>
        {
            Guard("轮询多设备登录顶号2", StopAndAsk);
            AskSoon();
        };
    }

    public void CheckSignInStatusCallBack()
    {
        if (!UserHelper.Instance.isLogin || ApplicationData.Instance.appType != Appersion.StandardEdition) return;
        APIRequest.Create().Quiet().Send(APIRequest.kHttpMethodGET, "user/check_login", null, (_, isSuccess, text) =>
        {
            if (!isSuccess) CLog.E(tag, text);
            else if (!string.IsNullOrEmpty(text)) Guard("轮询多设备登录顶号2", () => Read(text));
        });
    }

    static void Guard(string message, Action step)
    {
        try { step(); }
        catch (Exception e) { LogTracker.LogException(message, e.StackTrace); }
    }

    void Read(string text)
    {
        JsonNode answer = JsonReading.Parse(text);
        if (answer == null) CLog.E(tag, "ERROR：数据异常！");
        else if (answer.Int("error") == APIRequest.LoginLost) StopAndAsk();
    }

    void StopAndAsk()
    {
        // At the start there are no panels yet.
        if (UserHelper.Instance.LostLogin == null || LuaManager.Instance.GetLuaEnv() == null || alert != null) return;
        Guard("轮询多设备登录顶号", () => (LuaManager.Instance.GetLuaEnv()?["PlayVideoPanel"] as LuaTable)?.Function("Stop")?.Call());
        Scene scene = CSceneManager.GetCurrentScene();
        if (scene.Name == MainScene) PanelManager.HideView("ChallengeStartPanel");
        CSceneManager.Interrupt();
        // The loading screen asks when it is done.
        if (scene.Name != "LoadResourceScene") ShowAlert(scene.Name != MainScene, null);
    }

    public static SceneObject GetCurrentSceneCanvas(string name, Scene scene) => scene.Roots.Find(o => o.Name == name);

    /// <param name="doLoadResourceAction">Runs after a new sign-in here.</param>
    public void ShowAlert(bool needBackSence, Action doLoadResourceAction) =>
        alert = PanelManager.ShowPanel(DialogName, null, new Dictionary<object, object>
        {
            [1] = "账号提示",
            [2] = "该账号已在其他手机登录，\n如非本人，请立即重新登录并联系客服处理！",
            [3] = "我知道了",
            [8] = "1",
            [9] = 2,
            [5] = (Action<int>)(button =>
            {
                if (button == SignOut)
                {
                    UserHelper.Instance.LogOut();
                    PanelManager.ClosePanel(DialogName);
                    ShowSignIn(needBackSence);
                }
                else if (button == SignInHere) AskForCode(needBackSence, doLoadResourceAction);
            }),
        });

    /// <summary>The service has ended the login already; only the phone number is left of it. The alert stays below.</summary>
    void AskForCode(bool needBackSence, Action then)
    {
        string phone = UserHelper.Instance.getSavedPhone, zone = UserHelper.Instance.myUserData.zone;
        SystemTipsUI.InputFieldView(null, "重新登录", "请输入验证码：" + phone, "登录", "取消", (isSent, code) =>
        {
            if (!isSent) return;
            PanelManager.ShowLongWait("正在登录", null, StopWaiting);
            SignIn.Send(phone, code, (isSuccess, message) => SignedIn(isSuccess, message, needBackSence, then), zone);
        });
    }

    static void StopWaiting()
    {
        SignIn.Cancel();
        PanelManager.HideToast();
    }

    void SignedIn(bool isSuccess, string message, bool needBackSence, Action then)
    {
        PanelManager.HideToast();
        if (isSuccess)
        {
            PanelManager.ShowToast(1, "登录成功!");
            PanelManager.ClosePanel(DialogName);
            then?.Invoke();
        }
        else if (message == SignIn.NoNetwork) PanelManager.ShowToast(1, message);
        else
        {
            PanelManager.ClosePanel(DialogName);
            ShowSignIn(needBackSence);
            CSTimer.AddTimer(0.5f, "checkSignInshowMsg").OnCompleted(() => PanelManager.ShowToast(1, message));
        }
    }

    public void ShowSignIn(bool needBackSence)
    {
        if (needBackSence) CSceneManager.BackScene();
        PanelManager.ClearAllStackLayer();
        UserHelper.Instance.LogOut();
        bool isMainEdition = Platform.AppId.Equals("com.quorble.zentari", StringComparison.OrdinalIgnoreCase);
        CEventManager.Instance.Send(nameof(AIEventType.ChangeViewFromHomePanel), isMainEdition ? "HomePanel" : "QuestionGoodsPanel");
        CEventManager.Instance.Send("RefreshLoginStatus");
    }
}
