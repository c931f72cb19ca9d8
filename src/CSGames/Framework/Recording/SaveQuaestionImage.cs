namespace CSGames;

/// <summary>Keeps a panel of questions as a picture: in the album and at the service.</summary>
public sealed class SaveQuaestionImage : Component
{
    const string _tag = "SaveQuaestionImage";

    protected override void OnFirstFrame() => ShareWorksToWeChat.Instance.upLoadImageCall = UpLoadImage;

    /// <summary>Or the pictures of other screens would be reported as answers.</summary>
    protected override void OnDestroyed() => ShareWorksToWeChat.Instance.upLoadImageCall -= UpLoadImage;

    public void UpLoadAndSave(UiRect panel)
    {
        StartRoutine(UIManager.Instance.SaveTexture(panel));
        CLog.E(_tag, "保存图片");
    }

    public void UpLoadImage(string imageUrl, string localPath)
    {
        CLog.E(_tag, imageUrl);
        Dictionary<string, string> fields = new() { ["uid"] = UserHelper.Instance.UID, ["image_url"] = imageUrl };
        GameDataUnUploadManager.Post("exam/user_score/", fields, (_, isSuccess, text) =>
        {
            if (isSuccess) CLog.i(_tag, text);
        }, isAwaited: false);
    }
}
