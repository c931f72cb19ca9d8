using CSUtils;
using StageEngine;

namespace CSAppScripts;

public enum ShareType { ShareUrl = 0, ShareImg = 1 }

/// <summary>A button for each place to share to. What is shared is set before the panel "SharePanel" is opened.</summary>
public sealed class SharePanel : Component
{
    public static ShareType shareType;
    public static string url, content;

    static SharePanel() => FrameLoop.Beginning += () => (shareType, url, content) = (ShareType.ShareUrl, null, null);

    public string imgPath => CTexture2D.SharePath;

    public void OnShareToWeibo() => Share(SSDKPlatformType.SSDKPlatformTypeSinaWeibo);
    public void OnShareToWeixin() => Share(SSDKPlatformType.SSDKPlatformSubTypeWechatSession);
    public void OnShareToTimeline() => Share(SSDKPlatformType.SSDKPlatformSubTypeWechatTimeline);
    public void OnShareToQQ() => Share(SSDKPlatformType.SSDKPlatformSubTypeQQFriend);
    public void OnShareToQzone() => Share(SSDKPlatformType.SSDKPlatformSubTypeQZone);

    /// <summary>The script that opened the panel closes it.</summary>
    public void OnCloseClick() => CLog.i(nameof(SharePanel), "___________________Close");

    void Share(SSDKPlatformType platform)
    {
        if (shareType == ShareType.ShareImg) NativeBridgeHelper.ShareImage(imgPath, platform);
        else NativeBridgeHelper.ShareUrl(url, content, platform);
    }
}
