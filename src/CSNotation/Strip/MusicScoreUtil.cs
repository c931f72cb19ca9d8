using com.quorble.BGT;
using com.quorble.BGT.structs;
using StgUtils;

namespace CSNotation;

/// <summary>The papers that tablature and numbered scores are laid out on.</summary>
public static class MusicScoreUtil
{
    public static RenderInfor DefaultRenderInfor => Paper(ScreenResolution.height, 32);
    public static RenderInfor HalfScreenRenderInfor => Paper(MathF.Max(0, 2f * ScreenResolution.height / 5), 20);
    public static RenderInfor NumberedScoreRenderInfor => DefaultRenderInfor;

    static RenderInfor Paper(float height, float spaceHeight) =>
        new()
        {
            viewWidth = ScreenResolution.width,
            viewHeight = height,
            baseNoteWidth = ScreenResolution.width / 22.2f,
            spaceHeight = spaceHeight,
        };

    /// <summary>Reads a score and lays out all its tracks; <see cref="BGTParse.currentMSRenderPtr"/> is its handle.</summary>
    /// <exception cref="IOException">The file is missing or no score.</exception>
    public static MusicScoreRender LayOut(string path, RenderInfor paper, int countInMeasures)
    {
        BgtInfor score = BGTParse.parse(path, new BgtConfig { headNum = countInMeasures });
        return BGTParse.render(paper, [.. Enumerable.Range(0, score.trackNum)], null, -1, 1);
    }
}
