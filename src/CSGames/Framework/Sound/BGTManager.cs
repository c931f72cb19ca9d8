using com.quorble.BGT;
using com.quorble.BGT.structs;

namespace BGTAndMidiManager;

/// <summary>A score with its layout and the engine's handle, which the player needs.</summary>
public sealed class MusicScoreRenderInfo
{
    public MusicScoreRender musicScoreRender;
    public string bgtPath;
    public RenderInfor renderInfor;
    public IntPtr musicScorePtr;
}

/// <summary>Reads and lays out lists of scores.</summary>
public sealed class BGTManager : Singleton<BGTManager>
{
    public MusicScoreRenderInfo musicScoreRenderInfo;
    /// <summary>All that were read, earlier lists included.</summary>
    public readonly List<MusicScoreRenderInfo> MusicScoreRenderInfoList = [];

    public List<MusicScoreRenderInfo> ParseBGTFileList(List<string> urls)
    {
        foreach (string url in urls)
        {
            musicScoreRenderInfo = new()
            {
                bgtPath = LessonUtil.URLtoLessonPath(url, false),
                renderInfor = new RenderInfor
                {
                    baseNoteWidth = MusicNotationConfig.baseNoteWidth,
                    spaceHeight = 30,
                    viewWidth = 1334,
                    viewHeight = 750,
                    type = 1
                },
            };
            BGTParse.parse(musicScoreRenderInfo.bgtPath, new BgtConfig(0));
            musicScoreRenderInfo.musicScoreRender = BGTParse.render(musicScoreRenderInfo.renderInfor, null, null, -1, 1);
            // Only now: before, it is still the layout of the score read last.
            musicScoreRenderInfo.musicScorePtr = BGTParse.currentMSRenderPtr();
            MusicScoreRenderInfoList.Add(musicScoreRenderInfo);
        }
        return MusicScoreRenderInfoList;
    }

    public void FreeBGT() => BGTParse.bgt_free();
}
