namespace CSGames;

/// <summary>A recording on its way from <see cref="Part_VideoRecording"/> to its preview.</summary>
public sealed class RecordVideoData
{
    public GameResultInfo resultInfo;
    public string songName;
    public int videoDuration;
    public string recordVideoPath;
    /// <summary>It is left over from an earlier opening of the game.</summary>
    public bool isLastVideo;
    public LittleGameBase gameObj;
    public JsonNode gameInitNode;
    public bool isShowBackBtn;
}
