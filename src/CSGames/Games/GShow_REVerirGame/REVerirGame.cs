namespace CSGames;

/// <summary>The stage show: the child performs to an accompaniment in front of the camera.</summary>
public sealed class REVerirGame : StageShowGame
{
    public REVerirGame() => uploadingTipStr = UploadChain.Uploading;

    protected override SceneObject OverlayParent => Object.getParent();

    // Homework that waits for its upload. It is kept by material; the type says nothing.

    public bool isContainsKey(int game_Type) => File.Exists(getJobUploadVidedoPath(game_Type));
    public string getJobUploadVidedoPath(int game_Type) => jobUploadVideoPathDic.GetValueOrDefault(jobVideoPathTag);
    public void deleteJobUploadVideo(int game_Type) => DeleteJobUploadVideo();
    public void setJobUploadVidedoDic(int game_Type, string videoPath) => AddJobUploadVideo(videoPath);
    public void SubmitJob(string video_url, bool isOnlyShare, Action<bool> answered = null) =>
        OnSubmitJobCallBack(video_url, isOnlyShare, answered);
}
