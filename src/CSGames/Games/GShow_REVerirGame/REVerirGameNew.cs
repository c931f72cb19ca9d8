namespace CSGames;

/// <summary>The newer stage show, with a time limit or a demonstration to perform along with.</summary>
public sealed class REVerirGameNew : StageShowGame
{
    protected override SceneObject OverlayParent => Object;

    public void HideBackBtn() => SetBackOfMode(isHide: true);
    public void ShowBackBtn() => SetBackOfMode(isHide: false);

    void SetBackOfMode(bool isHide)
    {
        if (isHomeWork) SetBackObj(isHide);
        else SetBitBackObj(isHide);
    }

    public override void OnQiniuUploadProgressCallBack(float curProgress)
    {
        SetUploadObjState(true);
        base.OnQiniuUploadProgressCallBack(curProgress);
    }

    /// <param name="report">Sends what counts with the film.</param>
    public void OnSubmitJob(string video_url, Action<string> okAction, Action<string> errorAction, Action report = null)
    {
        ShowHandingIn(true);
        UploadChain.SubmitJob(
            video_url,
            UploadChain.Text(baseData.material_id),
            LessonData.Instance.getCurrentLessonId(),
            (isAccepted, words, _) =>
            {
                ShowHandingIn(false);
                (isAccepted ? okAction : errorAction)(words);
            },
            isOffered: false,
            report);
    }
}
