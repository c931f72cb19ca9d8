using System.Text.Json.Nodes;
using CSUtils;
using StageEngine;

namespace CSAppScripts;

/// <summary>The score that is to be practised: filled by whoever opens a practice screen, read by that screen.</summary>
public sealed class StavePracticeData : Singleton<StavePracticeData>
{
    /// <summary>The score's record as the service gave it.</summary>
    public JsonNode jsonNode;
    public string scoreId, scoreName, bgt_url, video_url, bg_Url, cursor_Url, bg_frame_Url;
    public int instrument_type, diff;
    public string mp3_url1, mp3_url2;
    public int show_type;
    public string cover_url;

    static StavePracticeData() => FrameLoop.Beginning += () => Instance._Release();
}
