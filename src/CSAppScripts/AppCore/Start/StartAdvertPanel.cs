/*
 * Shows the advert that the service's answer describes, counts its seconds down and hides it
 * again. Answered hands the data to ShowPanel on the shared instance, which fills the fields,
 * turns the screen, starts the countdown and loads the picture or film. The panel ends through
 * Close, either from the skip button or when time reaches 0; a tap on the advert goes through
 * Follow and leaves it open. Close also undoes the turning of the screen, so it has to run before
 * the fields are filled anew.
 */
using System.Text.Json.Nodes;
using CSUtils;
using StageEngine;
using StgComm;
using StgUtils;

namespace CSAppScripts;

/// <summary>The advert of the start: a picture or a film over all screens, for a few seconds or until it is skipped.</summary>
public sealed partial class StartAdvertPanel : Component
{
    const string tag = "StartAdvertPanel", Place = "开屏广告";
    const int ToPage = 0, IntoApp = 1, ToApplet = 2;

    /// <summary>
    /// Set in the first frame. While it is null, Answered drops an advert that arrives and logs a
    /// warning.
    /// </summary>
    public static StartAdvertPanel instance;

    [TemplateField] Image _bg;
    [TemplateField] Button _jumpBtn;
    [TemplateField] Text _jumpTxt;
    [TemplateField] Transform _video, _videoBtn;
    [TemplateField] MediaPlayer midiPlayer;

    /// <summary>
    /// time holds the seconds left, not the length of the advert: CountDown lowers it.
    /// </summary>
    int jump_type, time;
    string jump_url, applet_name, _id;
    /// <summary>The screen that the advert has turned.</summary>
    Scene turned;

    [NotCopied] public bool show { get; private set; }

    protected override void OnCreated() => KeepAcrossScenes(Object);

    protected override void OnFirstFrame()
    {
        // The launch screen was opened a second time.
        if (instance != null) Destroy(instance.Object);
        instance = this;
        _jumpBtn.Clicked.Add(Close);
        _bg.Get<Button>().Clicked.Add(Follow);
        _videoBtn.Get<Button>().Clicked.Add(Follow);
        LogFileShare.ShareLogFileClick(_bg.Object, 2.8f);
        Close();
    }

    public void ShowPanel(JsonNode jsondata)
    {
        if (this == null) return;
        // Stops the film of an earlier advert and turns the screen back while turned still belongs
        // to that advert.
        Close();
        time = jsondata.Int("second");
        jump_type = jsondata.Int("jump_type");
        jump_url = jsondata.Text("jump_url");
        applet_name = jsondata.Text("applet_name");
        _id = jsondata.Text("_id");
        string kind = jsondata.Text("advertising_type").Trim();
        // A slow service may answer when the child already plays.
        if (!CSceneManager.IsFirstInFront || !UserHelper.Instance.isLogin || time <= 0 || kind == "") return;

        show = true;
        Turn();
        Object.Active = _jumpBtn.Object.Active = Transform.Find("StartAdvert").Object.Active = true;
        _video.Object.Active = kind == "video";
        // Until its own picture has come, an advert must not stand under that of the one before.
        _bg.Sprite = null;
        CountDown();
        // An empty address means that nothing was loaded, so no view is reported.
        string address = kind switch
        {
            "image" => ShowImage(jsondata),
            "video" => ShowVideo(jsondata.Text("advertising_url")),
            _ => "",
        };
        if (address != "") SendPV(jump_url, "view", Place, _id);
    }

    static bool IsUpright => !PlatformUtil.isRaviVuraziRaro()
        && ApplicationData.Instance.appType is not (Appersion.TeachingEdition or Appersion.InstitutionEdition);

    void Turn()
    {
        if (PlatformUtil._isIpad) return;
        // Must be read before setOrientation changes the answer. If the screen already stands as
        // wanted, turned stays default and TurnBack has nothing to undo.
        turned = ScreenResolution.isPortrait == IsUpright ? default : CSceneManager.GetCurrentScene();
        ScreenResolution.setOrientation(IsUpright, true);
        ScreenResolution.SetRealAppropriateResolution();
    }

    /// <summary>The menu may have been held the other way.</summary>
    void TurnBack()
    {
        // If another scene is current by now, its orientation is left alone. Clearing turned
        // afterwards keeps a repeated Close from turning the screen again.
        if (turned.IsValid && turned == CSceneManager.GetCurrentScene()) ScreenResolution.setOrientation(!IsUpright, true);
        turned = default;
    }

    string ShowImage(JsonNode advert)
    {
        // && binds before ||, so Android takes the small picture whatever its size, and elsewhere
        // a phone that is no iPad does.
        bool isSmall = PlatformUtil.isAndroid() || Platform.Code == PlatformCode.Phone && !PlatformUtil._isIpad;
        string address = advert.Text(isSmall ? "small_img_url" : "advertising_url");
        if (address != "") ImageLoader.Instance.LoadImage(address, _bg);
        return address;
    }

    string ShowVideo(string address)
    {
        if (address != "") midiPlayer.OpenMedia(address, true);
        return address;
    }

    void CountDown()
    {
        _jumpTxt.Value = "跳过 " + time;
        // With 5 seconds the label runs from 5 to 0 and the fifth tick closes the panel. Play is
        // repeated at every tick, so a film that Follow paused goes on with the next one.
        Every(1, () =>
        {
            if (_video.Object.Active) midiPlayer.Play();
            _jumpTxt.Value = "跳过 " + --time;
            if (time <= 0) Close();
        });
    }

    void Follow()
    {
        // The film pauses only if Jump led somewhere; the click is reported in either case.
        if (jump_url != "" && Jump() && _video.Object.Active) midiPlayer.Pause();
        SendPV(jump_url, "click", Place, _id);
    }

    /// <summary>Whether it led somewhere.</summary>
    bool Jump()
    {
        switch (jump_type)
        {
            case ToPage:
                NativeBridgeHelper.OpenURL(jump_url);
                return true;
            case IntoApp:
                CLog.i(tag, "跳转App内");
                return true;
            // Without an applet name the guard fails and the default case answers false.
            case ToApplet when applet_name != "":
                bool isInstalled = NativeBridgeHelper.IsWechatInstalled();
                if (isInstalled) NativeBridgeHelper.OpenWeChatApplet(applet_name, jump_url);
                else PanelManager.ShowToast(1, "未检测到微信");
                return isInstalled;
            default:
                return false;
        }
    }

    public void Close()
    {
        midiPlayer.CloseMedia();
        TurnBack();
        Object.Active = _jumpBtn.Object.Active = show = false;
    }
}
