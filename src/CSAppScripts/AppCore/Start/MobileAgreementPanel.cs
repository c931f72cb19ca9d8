/*
 * Compares the version numbers kept in Preferences with those in ApplicationData, and shows either
 * the first-time text or the notice of a change. OnFirstFrame makes that choice and keeps it in
 * two flags, which later decide the kind of toast, the way out and what a refusal does. Agreeing
 * needs the tick; it then saves the consent and the versions, removes the panel and runs
 * agreeAction. A caller that waits for the consent must set agreeAction before a button is
 * pressed, because both handlers read it.
 */
using CSAdapter;
using StageEngine;

namespace CSAppScripts;

/// <summary>Asks for consent to the user agreement and the privacy policy: the first time, and when one of them has changed.</summary>
public sealed class MobileAgreementPanel : Component
{
    const string privacy_policy = "privacy_policy", service_agreement = "service_agreement", AgreedKey = "Agreement_Tip";
    /// <summary>
    /// Names of the link objects under "bg" and also the arguments by which OnHrefItemClick picks a
    /// page.
    /// </summary>
    const string PrivacyLink = "privaceText", AgreementLink = "userServerText";
    const float HintSeconds = 3;

    [TemplateField] SceneObject scrollRectDefault, scrollRectUpdate, okBtnObj, noBtnObj, ToastPanel;
    [TemplateField] Text text_ContentDefault, text_ContentUpdate, text_ToggleContent, text_Title;
    [TemplateField] Toggle toggle_Agreement;

    /// <summary>Runs once, after the user has agreed.</summary>
    [NotCopied] public Action agreeAction;

    bool isUpdatePrivacyPolicy, isUpdateForm;

    static ApplicationData State => ApplicationData.Instance;

    public static bool IsAgreed => Preferences.GetInt(AgreedKey) == 1;
    public static bool HasVersions => Preferences.Has(privacy_policy) && Preferences.Has(service_agreement);

    /// <summary>
    /// A stored 3 against "4" gives true, against "3" or "2" false. Without a stored number the
    /// answer is false too, so OnFirstFrame then shows the first-time text.
    /// </summary>
    public static bool CheckPrivacyPolicykUpdate() => HasRisen(privacy_policy, State.privacy_policy);
    public static bool CheckServiceAgreement() => HasRisen(service_agreement, State.service_agreement);

    /// <summary>A version that is no number counts as unchanged.</summary>
    static bool HasRisen(string key, string version) =>
        Preferences.Has(key) && int.TryParse(version, out int number) && Preferences.GetInt(key) < number;

    /// <summary>The service's present versions are those that later ones are compared with.</summary>
    public static void StoreVersions()
    {
        // A version that does not parse leaves the number stored before in place.
        if (int.TryParse(State.privacy_policy, out int policy)) Preferences.Set(privacy_policy, policy);
        if (int.TryParse(State.service_agreement, out int agreement)) Preferences.Set(service_agreement, agreement);
        Preferences.Save();
    }

    public void setAgreeAction(Action onAgreeAction) => agreeAction = onAgreeAction;

    protected override void OnFirstFrame()
    {
        // 1920 x 1080 is wide, since 1920 > 1620; 1024 x 768 is not, since 1024 < 1152.
        bool isWide = Platform.ScreenWidth > 1.5f * Platform.ScreenHeight;
        if (State.appType == Appersion.InstitutionEdition && isWide) Transform.Find("bg").LocalScale = Vector3.one * 0.8f;
        HideTotashPanel();
        toggle_Agreement.IsOn = false;

        isUpdatePrivacyPolicy = CheckPrivacyPolicykUpdate();
        isUpdateForm = isUpdatePrivacyPolicy || CheckServiceAgreement();
        scrollRectUpdate.Active = isUpdateForm;
        scrollRectDefault.Active = !isUpdateForm;
        text_Title.Value = isUpdateForm ? "用户协议/隐私政策更新通知" : "个人信息及隐私保护政策声明";
        if (isUpdateForm) text_ContentUpdate.Value = State.update_notification_txt ?? "";
        else text_ContentDefault.Value = State.default_notification_txt ?? "";
        text_ToggleContent.Size = 26;
        noBtnObj.GetInChildren<Text>().Value = isUpdateForm ? "暂不同意" : "不同意并退出";

        okBtnObj.Get<Button>().Clicked.Add(Agree);
        noBtnObj.Get<Button>().Clicked.Add(Refuse);
        foreach (string link in (string[])[PrivacyLink, AgreementLink])
            Transform.Find("bg/" + link).Get<Button>().Clicked.Add(() => OnHrefItemClick(link));
    }

    void Agree()
    {
        // Without the tick nothing is stored and agreeAction is kept, so the user can tick and
        // press again.
        if (!toggle_Agreement.IsOn)
        {
            if (isUpdatePrivacyPolicy) PanelManager.ShowToast(1, "请先勾选我已阅读并同意");
            else ShowToashPanel();
            return;
        }
        // Set before StoreVersions, whose Save then covers this key as well.
        Preferences.Set(AgreedKey, 1);
        StoreVersions();
        // Only a changed policy leaves through the panels; otherwise the panel stays among them, hidden.
        if (isUpdatePrivacyPolicy) Close();
        else Object.Active = false;
        // Cleared before the call, so a second press cannot run it again and an action that sets a
        // new one does not lose it.
        Action goOn = agreeAction;
        agreeAction = null;
        goOn?.Invoke();
    }

    void Refuse()
    {
        // Only a notice of a change that nobody waits for may be refused and closed. Nothing is
        // stored, so the versions still count as risen.
        if (isUpdateForm && agreeAction == null) Close();
        // The start waits for this consent, so nothing could follow.
        else Platform.Quit();
    }

    /// <summary>On the launch screen there are no scripts yet that could close it.</summary>
    void Close()
    {
        if (!PanelManager.PopPanel(nameof(MobileAgreementPanel))) Object.Active = false;
    }

    public static void OnHrefItemClick(string arg)
    {
        bool isClassroom = State.appType == Appersion.InstitutionEdition;
        string page = arg switch
        {
            PrivacyLink => isClassroom ? "classroompolicy.html" : "privacy_url.html",
            AgreementLink => isClassroom ? "classroomagreement.html" : "privacys.html",
            _ => null,
        };
        if (page != null) NativeBridgeHelper.OpenURL(CommParameterAdapter.WebHost + page);
    }

    public void ShowToashPanel()
    {
        ToastPanel.Active = true;
        // The wait of an earlier hint would hide this one too soon: with presses at 0 and 2
        // seconds the hint stays until 5, not 3.
        DropWaits();
        After(HintSeconds, HideTotashPanel);
    }

    public void HideTotashPanel() => ToastPanel.Active = false;
}
