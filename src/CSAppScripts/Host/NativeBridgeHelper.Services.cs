/*
 * Carries requests for sharing, permissions, chat, sound, web pages and the recording size to the
 * host through Tell and Ask, and turns some of the host's messages into toasts, events and panels.
 * Where a reply comes later, a delegate waits in a static slot: ShowAlert fills the one for
 * onAlertCallback, OpenUrlWithCallback the one for OnWebViewClosed. A clicked message passes
 * through onMessageClick, which may first offer a change of instrument, and then msgJumpTo, which
 * opens the view. The recording size lives in recordingScreenSize and in the preferences, from
 * which init restores it.
 */
using System.Globalization;
using CSUtils;
using StageEngine;
using StgComm;

namespace CSAppScripts;

/// <summary>Where the host may share to.</summary>
public enum SSDKPlatformType
{
    /// <summary>
    /// The share calls cast these members to int for the host, so the numbers are part of the
    /// contract with it and must not be renumbered.
    /// </summary>
    SSDKPlatformTypeSinaWeibo = 1,
    SSDKPlatformSubTypeQZone = 6,
    SSDKPlatformSubTypeWechatSession = 22,
    SSDKPlatformSubTypeWechatTimeline = 23,
    SSDKPlatformSubTypeQQFriend = 24,
}

public sealed partial class NativeBridgeHelper
{
    const string RecordingSizeKey = "__recordingScreenSize";
    const int StoragePermission = 1, CameraPermission = 5;

    /// <summary>
    /// (0, 0) means that no size has been chosen; both the setter and the getter test for it.
    /// </summary>
    public static (int Width, int Height) recordingScreenSize;

    // Sharing

    public static void share(string imgUrl, string title, string url)
    {
        Platform.Log(LogKind.Log, "share url " + Secrets.Hide(imgUrl));
        Tell("share", imgUrl, 0);
    }

    public static void shareFile(string filePath)
    {
        Platform.Log(LogKind.Log, "shareFile  " + filePath);
        Tell("shareFile", filePath);
    }

    public static void ShareUrl(string url, string content, SSDKPlatformType type) => Tell("ShareUrl", url, content, (int)type);

    public static void ShareUrlFull(string url, string imageUrl, string title, string content, SSDKPlatformType type)
    {
        // Both addresses pass through Secrets.Hide for the log line, while the host below gets
        // them unchanged.
        string addresses = $"url={Secrets.Hide(url)}______imageUrl={Secrets.Hide(imageUrl)}";
        Platform.Log(LogKind.Log, $"微信分享__Share______{addresses}_____title={title}....content={content}....type={type}");
        // The order here differs from the method's own parameters: content comes second and title
        // fourth. The host receives the arguments by position, so keep it.
        Tell("ShareUrlFull", url, content, imageUrl, title, (int)type);
    }

    public static void ShareImage(string imagePath, SSDKPlatformType type) => Tell("ShareImage", imagePath, (int)type);

    public void onShared(string code)
    {
        if (string.IsNullOrEmpty(code)) return;
        // Codes without a text here give null and thus no toast, but the event below is still sent
        // with the code, so listeners hear of those too.
        string toast = code switch { "0" or "11" or "12" or "13" => "分享成功", "2" => "分享失败", "3" => "取消分享", _ => null };
        if (toast != null) PanelManager.ShowToast(1, toast, null, 3);
        CEventManager.Instance.Send("onShared", code);
    }

    // Permissions and dialogs

    /// <summary>1 storage, 2 place, 4 microphone, 5 camera.</summary>
    public static bool requestPermission(int mode)
    {
        CLog.i(tag, $"requestPermission..请求权限.......{mode}");
        LuaManager.StackLog($"请求权限.......{mode}");
        // Without a host the answer is true, so callers such as SaveToAlbum carry on as if the
        // permission were there.
        return Ask(true, "requestPermission", mode);
    }

    public static bool requestCameraPermission()
    {
        CLog.i(tag, "requestCameraPermission..请求权限");
        return requestPermission(CameraPermission);
    }

    public static bool getRecordPermisson() => Ask(true, "getRecordPermisson");
    public static void gotoPermissionSetting() => Tell("gotoPermissionSetting");

    public static void ShowAlert(string title, string message, string okButton, string cancelButton, Action<bool> clickCallback)
    {
        // Stored before the dialog is asked for, so that the answer finds it. There is one slot: a
        // second alert replaces the action of the first.
        onAlertClickCallBack = clickCallback;
        Tell("showAndroidDialog", title, message, okButton, cancelButton);
    }

    // Messages and notices

    public static void LoginEaseMob(string uid, string token, string nickname, string avatar) =>
        Tell("loginEaseMob", uid, token, nickname, avatar);
    public static void LogoutEaseMob() => Tell("logoutEaseMob");
    public static void UpdateUserInfo(string uid, string token, string nickname, string avatar) =>
        Tell("updateUserInfo", uid, token, nickname, avatar);
    public static void SetEaseMobSound(bool open) => Tell("setEaseMobSound", open);
    public static void OpenChatWithUID(string uid)
    {
        Platform.Log(LogKind.Log, "OpenChatWithUID " + uid);
        Tell("OpenChatWithUID", uid);
    }
    public static void SendTextToTeacher(string tid, string content) => Tell("sendTextToTeacher", tid, content);
    public static void SendWorkToTeacher(string tid, string wokrId, string workName, string imageUrl, string shareUrl) =>
        Tell("sendWorkToTeacher", tid, wokrId, workName, imageUrl, shareUrl);
    public static void setUnreadNoticeCount(int cut, long time, string content) => Tell("setUnreadNoticeCount", cut, time, content);
    public static void addJPushTag(string tag) => Tell("addTag", tag);
    public static void deleteJPushTag(string tag) => Tell("deleteTag", tag);
    public static void cleanJPushTag() => Tell("cleanTag");
    public static void setJPushTags(IEnumerable<string> tags) => Tell("setTags", tags);
    public static string getRegistrationID() => Ask("", "getRegistrationID");
    /// <summary>
    /// Listeners learn just that there is a notice; title, content and extras are not passed on.
    /// </summary>
    public void onNewNotice(string title, string content, string extras) => CEventManager.Instance.Send(nameof(AIEventType.OnGetNewNotice));

    /// <summary>Type, "-", value, and perhaps "-" and the instrument that it is meant for.</summary>
    public void onMessageClick(string text)
    {
        if (string.IsNullOrEmpty(text)) return;
        string[] parts = text.Split('-');
        if (parts.Length < 2) return;
        // "0-12-3" gives type "0", value "12" and instrument 3. With two pieces, or a third that
        // is no number, the instrument is -1, which means any, and the jump happens without a
        // question.
        int instrument = parts.Length == 3 && int.TryParse(parts[2], NumberStyles.AllowLeadingSign, CultureInfo.InvariantCulture, out int i)
            ? i
            : -1;
        if (instrument == -1 || instrument == ApplicationData.Instance.instrumentTypeInt)
        {
            msgJumpTo(parts[0], parts[1]);
            return;
        }
        CLog.E(tag, "乐器类型不一致，是否切换乐器————————————————————————————————————————————");
        // The dialog answers later, so the jump sits in its callback. Index 1 goes on; any other
        // index just closes the panel. The change of instrument is sent before the jump, so that
        // the view is opened after listeners have been told of the new instrument.
        PanelManager.ShowDialogPanel(index =>
        {
            AudioManager.Instance.PlayOpenSound();
            PanelManager.PopPanel();
            if (index != 1) return;
            CEventManager.Instance.Send("ExecuteChangeInstrument", instrument);
            msgJumpTo(parts[0], parts[1]);
        }, "提示", "是否切换乐器类型？", "确定", "取消");
    }

    public static void msgJumpTo(string type, string value)
    {
        // The types are the texts in front of the first "-" of a clicked message. One that is not
        // listed, such as "5" or "7", does nothing.
        switch (type)
        {
            case "0": ChangeView("RequiredCourse", value); break;
            case "1": ChangeView("BabyParadise", value); break;
            case "2": ChangeView("ElectiveCourse", value); break;
            case "3": PanelManager.ShowPanel("PracticeMenuPanel", null, value); break;
            case "4": OpenURL(value); break;
            case "6": PanelManager.ShowPanel("MyCouponPanel", null, value); break;
            // Opens the same view as type 2, but hands the value over as a table with the key
            // "tab" instead of as a bare text.
            case "8": ChangeView("ElectiveCourse", new Dictionary<object, object> { ["tab"] = value }); break;
        }
    }

    static void ChangeView(string view, object value) =>
        CEventManager.Instance.Send(nameof(AIEventType.ChangeViewFromHomePanel), view, value);

    // Sound, light, radio

    public static bool getHeadsetStatus() => Ask(0, "getHeadsetStatus") == 1;
    public static int getCurrentVolume() => Ask(0, "getCurrentVolume");
    public static int getMaxVolume() => Ask(0, "getMaxVolume");
    /// <summary>
    /// The host learns only the direction: true for a positive off, false for zero or less.
    /// updateBrightness, in contrast, passes the amount itself.
    /// </summary>
    public static int updateVolume(float off) => Ask(0, "updateVolume", off > 0);
    public static int updateBrightness(float off) => Ask(0, "updateBrightness", off);
    public static void registerHeadsetStatusReceiver() => Tell("registerHeadsetStatusReceiver");
    public static void unregisterHeadsetStatusReceiver() => Tell("unregisterHeadsetStatusReceiver");
    public static void registerVolumeChangeReceiver() => Tell("registerVolumeChangeReceiver");
    public static void unregisterVolumeChangeReceiver() => Tell("unregisterVolumeChangeReceiver");
    public static bool isBluetoothEnable() => Ask(true, "isBlueToothEnable");
    public static void enableBluetooth() => Tell("enableBluetooth");

    public static void startAudioRecord()
    {
        Platform.Log(LogKind.Log, "startAudioRecord");
        Tell("startAudioRecord");
    }

    public static int checkAudioRecordStatus()
    {
        Platform.Log(LogKind.Log, "checkAudioRecordStatus");
        int status = Ask(0, "checkAudioRecordStatus");
        // Self-recording is noted as needed for every status but 1. Without a host the status is
        // 0, so it is noted as needed there too.
        ApplicationData.Instance.savaAudioRecordStatus(status != 1);
        Platform.Log(LogKind.Log, "是否需要自采集：" + ApplicationData.Instance.isNeedSelfRecord);
        return status;
    }

    // Pages, shops, other programs

    public static void OpenURL(string url)
    {
        // Cleared before the empty check, so that an action left by an earlier page cannot run
        // when a later one closes.
        webViewCloseAction = null;
        if (string.IsNullOrEmpty(url)) return;
        if (Platform.LogsPlainLines) LuaManager.StackLog("NativeBridgeHelper.OpenURL______" + url);
        StartAdvertPanel.canOpen = false;
        // Trimmed first, or the addition below would land behind trailing blanks. "page" becomes
        // "page?t=417" and "page?a=1" becomes "page?a=1&t=417".
        url = url.Trim();
        // Pages are cached too long otherwise; those with "#/" do their own routing.
        if (!url.Contains("#/")) url += $"{(url.Contains('?') ? '&' : '?')}t={RandomSource.Range(0, 9999)}";
        CLog.E(tag, "html.打开网页: " + url);
        Tell("nativeBridge_openURL", url);
    }

    /// <summary>The action runs once the user has closed the page.</summary>
    public static void OpenUrlWithCallback(string url, Action closeAction)
    {
        OpenURL(url);
        // Has to follow OpenURL, which empties this slot; set earlier, the action would be lost.
        webViewCloseAction = closeAction;
    }

    public static void openWebBrowse(string url) => Tell("launchWebBrowse", url);
    public static void openAppMarket(string url) => Tell("openAppMarket", url);
    public static void androidUpdate(string apkUrl) => Tell("updateApk", apkUrl);
    public static bool IsWechatInstalled() => Ask(false, "isWechatInstalled");
    public static void OpenWeChatApplet(string appletName, string path) => Tell("openWXApp", appletName, path);
    public static void OpenTaobaoId(string itemId) => Tell("nativeBridge_openTaobaoItemId", itemId);
    public static void SetWebCookie(string key, string value) => Tell("native_setCookie", key, value);
    public static void CallTelephone(string telephone) => Tell("callTelephone", telephone);
    public static void CopyTextToClipboard(string text) => Tell("CopyTextToClipboard", text);
    public static void OpenDelayCal() => Tell("OpenDelayCal");
    public static void deleteSelf() => Tell("deleteSelf");
    public static void OpenPhotoLibrary(string uid) => Tell("openPic");
    public static void OpenPhotoLibraryByVideo(string uid) => Tell("openVideoPic");

    // Scripts for other devices call these two; there is nothing to do for them here.
    public static void OpenFinder(object handle) { }
    public static void showEULA() { }

    /// <summary>
    /// Also the way on for onPictureUrl: the address the host reports goes back to it for cropping.
    /// </summary>
    public void sendUrl2Android(string url)
    {
        Platform.Log(LogKind.Log, "sendUrl2Android____________" + url);
        Tell("cropImageUri", url);
    }

    // Screen

    /// <summary>Stage 1 just before and 2 just after the device turns.</summary>
    public static void SetScreenOrientation(int stage, bool isPortrait) => Tell("adaptXKPDirection", stage, isPortrait ? 1 : 2);
    public static bool isCaptured() => Ask(false, "isScreenCasting");

    /// <summary>"1280x720"; anything else leaves the size as it is.</summary>
    public static void setRecordingScreenSize(string sizeStr)
    {
        if (string.IsNullOrEmpty(sizeStr)) return;
        // Lower case lets "1280X720" split at the same letter as "1280x720".
        string text = sizeStr.ToLowerInvariant();
        // The pattern needs at least two pieces and ignores further ones, so "1280x720x60" counts
        // as 1280 by 720. Trimming accepts "1280 x 720", the form that getRecordingScreenSizeStr
        // returns.
        if (text.Split('x', StringSplitOptions.RemoveEmptyEntries) is [string w, string h, ..]
            && int.TryParse(w.Trim(), out int width)
            && int.TryParse(h.Trim(), out int height))
        {
            recordingScreenSize = (width, height);
            // Saved as text rather than as two numbers, so that init_RecordingScreenSize can feed
            // it through this same method at the next start.
            Preferences.Set(RecordingSizeKey, text);
        }
        // Stands outside the block above: after an unreadable text the host is told the earlier
        // size again, provided there is one.
        if (recordingScreenSize != (0, 0)) Tell("setScreenResolution", recordingScreenSize.Width, recordingScreenSize.Height);
    }

    /// <summary>
    /// With nothing saved the text is empty and the setter returns at once, so the host is told
    /// nothing.
    /// </summary>
    static void init_RecordingScreenSize() => setRecordingScreenSize(Preferences.GetText(RecordingSizeKey));

    public static string getRecordingScreenSizeStr()
    {
        // As long as no size is chosen, the host's own text is returned as it comes and not
        // stored, so a later call asks again.
        if (recordingScreenSize == (0, 0) && HasHost) return Ask("", "getDefaultScreenSize");
        // Reached without a host. The default is kept in the field, so from here on a size counts
        // as chosen, though it is not written to the preferences.
        if (recordingScreenSize == (0, 0)) recordingScreenSize = (1280, 720);
        return $"{recordingScreenSize.Width} x {recordingScreenSize.Height}";
    }
}
