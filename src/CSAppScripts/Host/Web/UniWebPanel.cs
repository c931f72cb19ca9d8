using CSUtils;
using StageEngine;
using StgUtils;

namespace CSAppScripts;

/// <summary>A web page over a screen. The page may ask for the whole screen, or close itself; so does a tap beside it.</summary>
public sealed class UniWebPanel : Component
{
    const float SideRoom = 624, TabletRoom = 125, PhoneRoom = 90, Rim = 15;

    public static UniWebPanel instance;

    UiRect maskRect, currentRect, uniRect;

    public void Init()
    {
        currentRect = Rect;
        maskRect = Transform.Find("mask").Rect;
        uniRect = Transform.Find("mask/rect").Rect;
        Object.Active = false;
        TakeView();
        EventTriggerListener.Get(Object).onClick = (tapped, _) => OnMaskClick(tapped);
        instance = this;
    }

    void TakeView()
    {
        UniWebViewTest.Init(uniRect, OnReceivedMessage).OnUnavailable = OpenOutside;
        if (ScreenResolution.width <= 0 || ScreenResolution.height <= 0) return;
        (float width, float height) = (ScreenResolution.originalWidth, ScreenResolution.originalHeight);
        // The device was measured once, and may have been turned since.
        if (width > height != ScreenResolution.width > ScreenResolution.height) (width, height) = (height, width);
        UniWebViewTest.SetScaleMult(width / ScreenResolution.width, height / ScreenResolution.height);
    }

    public void OpenUrl(string url)
    {
        Object.Active = true;
        // Another screen's panel may have had the view since.
        TakeView();
        SetSize(false);
        if (!UniWebViewTest.Open(url)) Close();
    }

    void OpenOutside(UniWebView view)
    {
        Close();
        bool isOnWeb = WebCall.IsWebAddress(view.Url);
        PanelManager.ShowToast(1, isOnWeb ? "这里不能显示网页，改用浏览器打开" : "没有找到可以显示网页的浏览器");
        if (isOnWeb) NativeBridgeHelper.OpenURL(view.Url);
    }

    public void Close()
    {
        UniWebViewTest.Close();
        Object.Active = false;
    }

    public void OnMaskClick(SceneObject tapped) => Close();

    public void SetSize(bool isfullScreen)
    {
        Rect whole = currentRect.LocalRect;
        Vector2 room = isfullScreen ? Vector2.zero : new Vector2(SideRoom, PlatformUtil.isIpad() ? TabletRoom : PhoneRoom);
        maskRect.Object.setContentSize(whole.width - room.x + Rim, whole.height - room.y + Rim);
        UniWebViewTest.UpdateFrame();
    }

    public void OnReceivedMessage(UniWebView view, UniWebViewMessage message)
    {
        if (message.Path == "close") Close();
        else if (message.Path == "screen" && message.Args.TryGetValue("full_screen", out string value)) SetSize(value == "1");
        CLog.E(nameof(UniWebPanel), "path___:" + message.Path);
    }
}
