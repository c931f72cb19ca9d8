using com.quorble.BGT;
using com.quorble.BGT.structs;
using CSUtils;
using StageEngine;
using StgUtils;

namespace CSAppScripts;

// The scores of a lesson, each laid out once: when somebody first asks for one of them, in the order of the document.
public static partial class BITParse
{
    const int Ukulele = 106;

    static readonly Dictionary<string, (MusicScoreRender Render, IntPtr Handle, string File)> bgtMusicScoreRenders = [];
    /// <summary>Of the document that was read last. A player's views lay out what they show at their own size.</summary>
    static readonly Queue<BITResource> waitingScores = [];

    public static RenderInfor renderInfor;

    static BITParse() => FrameLoop.Beginning += () =>
    {
        bgtMusicScoreRenders.Clear();
        waitingScores.Clear();
    };

    public static void initRenderInfor()
    {
        float width = ScreenResolution.width;
        renderInfor = new()
        {
            baseNoteWidth = width / 22.2f,
            spaceHeight = 32,
            viewWidth = width,
            viewHeight = 2 * ScreenResolution.height / 5f,
        };
        bgtMusicScoreRenders.Clear();
        waitingScores.Clear();
    }

    static Dictionary<string, (MusicScoreRender Render, IntPtr Handle, string File)> LaidOut
    {
        get
        {
            while (waitingScores.TryDequeue(out BITResource resource)) LayOutScoreOf(resource);
            return bgtMusicScoreRenders;
        }
    }

    static void LayOutScoreOf(BITResource resource)
    {
        // Numbered notation and the game's strip have layouts of their own.
        if (resource.type is ResourceType.ResourceType_NumberedScore or ResourceType.ResourceType_NumberedScoreVideo
            or ResourceType.ResourceType_StaveGame) return;
        int gameType = resource.type is ResourceType.ResourceType_MusicalNotation or ResourceType.ResourceType_MusicalNotationVideo ? 1 : 0;
        if (resource.data is StaveData stave)
            parseAndSaveMusicScoreRender(stave.bgtName, stave.startIndex, stave.endIndex, gameType, false);
        if (resource.data is VideoStaveData video)
            parseAndSaveMusicScoreRender(video.bgtName, video.startIndex, video.endIndex, gameType, false);
    }

    public static void parseAndSaveMusicScoreRender(string bgtName, int startIndex, int endIndex, int gameType, bool combineFlag)
    {
        if (string.IsNullOrEmpty(bgtName))
        {
            CLog.E(nameof(BITParse), "BGTName is NULLOrEmpty_____________________________");
            return;
        }
        string key = getMusicScoreRenderKeyname(LessonUtil.getLastPath(bgtName), startIndex, endIndex, gameType);
        if (bgtMusicScoreRenders.ContainsKey(key)) return;

        renderInfor.type = gameType == 1 ? 1 : 0;
        try
        {
            string file = LessonUtil.findBgtPath(LessonUtil.URLtoLessonPath(bgtName, false));
            BgtInfor score = BGTParse.parse(file, new BgtConfig { headNum = 1 });
            int[] tracks = TracksOf(score, combineFlag);
            bgtMusicScoreRenders[key] = (BGTParse.render(renderInfor, tracks, null, -1, 1), BGTParse.currentMSRenderPtr(), file);
        }
        catch (IOException fault)
        {
            // The rest of the lesson can be had; the view of this score says what is wrong.
            CLog.W(nameof(BITParse), $"The score {bgtName} cannot be read: {fault.Message}");
        }
    }

    static int[] TracksOf(in BgtInfor score, bool combineFlag)
    {
        if (score.trackNum > 1 && combineFlag) return [0, 1];
        if (score.lyricsTrackIndex < 1) return [.. Enumerable.Range(0, score.trackNum)];
        if (score.instrumentArr[0] == Ukulele) renderInfor.baseNoteWidth = ScreenResolution.width / 40f;
        return [0, score.lyricsTrackIndex];
    }

    /// <summary>An excerpt laid out as a staff is kept apart from the same one as a tablature.</summary>
    public static string getMusicScoreRenderKeyname(string bgtName, int startIndex, int endIndex, int gameType = 0) =>
        $"{bgtName}-{startIndex}-{endIndex}" + (gameType == 1 ? "-staff" : "");

    /// <param name="file">Another one of the same name has the same key.</param>
    public static bool hasMusicScoreRender(string key, string file) =>
        LaidOut.TryGetValue(key, out var laidOut) && SafePath.Same(laidOut.File, file);
    public static MusicScoreRender getMusicScoreRender(string key) => LaidOut[key].Render;
    public static IntPtr getMusicScoreRenderPtr(string key) => LaidOut[key].Handle;

    /// <summary>Scores are kept whole, so nothing is cut off before them.</summary>
    public static float getMusicScoreSlicedHeadTime(string key) => 0;
    public static float getMusicScoreSlicedOffsetTime(string key) => 0;

    public static void freeAllBgt() => BGTParse.bgt_free();
}
