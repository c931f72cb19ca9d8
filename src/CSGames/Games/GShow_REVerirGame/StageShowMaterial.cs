namespace CSGames;

/// <summary>What a stage show is told. Pictures and sounds are addresses; videos are ready to be opened, or "".</summary>
public sealed class StageShowMaterial(JsonNode data)
{
    public readonly string bgpath = data.Text("bg"), padBg = data.Text("padBg"), biankuangPath = data.Text("photo_frame_url");
    public readonly string avPath = MaterialVideo.AddressOf(data.Text("video"));
    public readonly string musicPath = data.Text("bgMusic"), resultAudio = data.Text("resultAudio");
    public readonly string songName = data.Text("songName"), shareTitle = data.Text("title"), shareContent = data.Text("content");
    /// <summary>Seconds; 0 for no limit.</summary>
    public readonly int recordDuration = data.Int("recordDuration");

    // The newer show alone

    public readonly bool hasDemo = data.Text("demoVideoUrl") != "";
    public readonly string demoVideoUrl = MaterialVideo.AddressOf(data.Text("demoVideoUrl"));
    public readonly string newPhoneBg = data.Text("iPhonebg"), newPadBg = data.Text("ipadBg");

    public string Background(bool isDemo)
    {
        string own = PlatformUtil._isIpad ? (isDemo ? newPadBg : padBg) : (isDemo ? newPhoneBg : "");
        return own != "" ? own : bgpath;
    }
}
