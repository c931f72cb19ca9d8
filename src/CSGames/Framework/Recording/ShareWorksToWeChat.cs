namespace CSGames;

/// <summary>Shares a finished work, a recording or a picture, and uploads it first when it must.</summary>
public sealed class ShareWorksToWeChat : Singleton<ShareWorksToWeChat>
{
    const string _tag = "ShareWorksToWeChat";
    const int WaitingToast = 2;

    public delegate void upLoadImageEvent(string imageUrl, string localPath);

    public upLoadImageEvent upLoadImageCall;
    /// <summary>Of the picture that was uploaded last.</summary>
    public string imageUrl = "";
    /// <summary>The last work is stored. Whoever writes a new one to the same file clears this.</summary>
    public bool upLoadOk;
    public string share_url = "";

    string curShareTitle = "", curShareContent = "";
    Take work = new("");
    string pictureOnItsWay;

    public void setURLData(string title, string content) => (curShareTitle, curShareContent) = (title, content);

    /// <param name="screen">On which the child shares.</param>
    /// <param name="route">Which view the share page shows.</param>
    /// <param name="workName">With one the page shows the last uploaded picture under this name, without one it plays the work.</param>
    public void OnShareBtnClick(Component screen, string workPath, string route, string workName = "")
    {
        bool isStored = upLoadOk && workPath == work.Path;
        CLog.E(_tag, isStored ? "作品已经上传" : "作品未上传将重新上传");
        if (isStored) OpenSharePanel(screen);
        else UploadRecord(screen, workPath, route, workName);
    }

    public void UploadRecord(Component screen, string workPath, string route, string workName = "")
    {
        if (work.IsBusy) return;
        (work, upLoadOk) = (new Take(workPath), false);
        work.UploadBehindToast(new UploadPlan(this) { Speaks = false, Failure = "作品上传失败" }, WaitingToast, outcome =>
        {
            upLoadOk = outcome == UploadOutcome.Uploaded;
            if (!upLoadOk) return;
            share_url = string.IsNullOrEmpty(workName)
                ? UploadChain.WorkLink(work.Ticket, route)
                : UploadChain.PictureLink(imageUrl, workName, route);
            OpenSharePanel(screen);
        });
    }

    public void OpenSharePanel(Component screen) =>
        UploadChain.ShareWork(screen, work.Ticket, curShareTitle, curShareContent, share_url);

    /// <summary>Uploads a picture for an address; <see cref="upLoadImageCall"/> hears of it when the service took it.</summary>
    public void GetUpLoadImageToken(string pictureName, string picturePath)
    {
        if (pictureOnItsWay == picturePath) return;
        pictureOnItsWay = picturePath;
        APIRequest.Create().Quiet().TakenOnceAs(picturePath).Send(APIRequest.kHttpMethodPOST, "upload_material/",
            new() { ["material"] = picturePath }, Answered, picturePath);

        void Answered(APIRequest request, bool isSuccess, string text)
        {
            CLog.E(_tag, $"{pictureName}: {text}");
            pictureOnItsWay = null;
            JsonNode answer = APIRequest.AnswerOf(isSuccess, text);
            if (!APIRequest.IsAgreed(answer))
            {
                if (!request.WasLeft) PanelManager.ShowToast(1, APIRequest.RefusalOf(answer));
                return;
            }
            imageUrl = answer.Text("data");
            upLoadImageCall?.Invoke(imageUrl, picturePath);
        }
    }
}
