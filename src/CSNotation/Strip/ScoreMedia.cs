using CSAppScripts;

namespace CSNotation;

/// <summary>The files of a lesson's score resource on this device; empty where it has none.</summary>
/// <param name="VideoOffset">Milliseconds of the video at which the score begins.</param>
public sealed record ScoreMedia(string BgtName, string Score, string Backing, string Video,
    int VideoOffset, int StartIndex, int EndIndex, string Remark)
{
    public static ScoreMedia Of(BITResource resource) => resource.data switch
    {
        StaveData s => new(s.bgtName, Local(s.bgtName), Local(s.accompaniment_url), "", 0, s.startIndex, s.endIndex, s.remark),
        VideoStaveData v => new(
            v.bgtName, Local(v.bgtName), Local(v.accompaniment_url), Local(v.videoUrl, true),
            v.offsetTime, v.startIndex, v.endIndex, v.remark),
        _ => new("", "", "", "", 0, 0, 0, null),
    };

    static string Local(string url, bool isVideo = false) => LessonUtil.URLtoLessonPath(url, isVideo) ?? "";
}
