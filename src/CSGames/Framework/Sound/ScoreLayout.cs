using com.quorble.BGT;
using com.quorble.BGT.structs;

namespace CSGames;

static class ScoreLayout
{
    /// <summary>Reads and lays out a score. The score engine holds one at a time: an earlier one is gone.</summary>
    public static MusicScoreRender Make(
        string path, int headNum, float baseNoteWidth, float spaceHeight, float viewWidth, float viewHeight, int type,
        int[] tracks)
    {
        BgtInfor header = BGTParse.parse(path, new BgtConfig(headNum));
        return BGTParse.render(
            new RenderInfor
            {
                viewHeight = viewHeight,
                viewWidth = viewWidth,
                spaceHeight = spaceHeight,
                baseNoteWidth = baseNoteWidth,
                type = type
            },
            tracks ?? [.. Enumerable.Range(0, header.trackNum)],
            null,
            -1,
            1);
    }
}
