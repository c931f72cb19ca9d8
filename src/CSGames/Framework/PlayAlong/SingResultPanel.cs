using com.quorble.Audio;
using com.quorble.BGT.structs;
using com.quorble.MusicalNotation;

namespace CSGames;

/// <summary>The score of a finished run under the result panel, each beat coloured as it was judged.</summary>
public sealed class SingResultPanel : Component
{
    /// <summary>In place of a verdict: a beat that somebody else sang, and a rest.</summary>
    public const int NotJudged = 999, Rest = -1000;
    /// <summary>Of words below digits, from the bottom line. A digit may have dots and lines under it.</summary>
    public const float DigitWordsRow = -62;
    const float LeastShare = 0.2f;

    [TemplateField] public MusicalNotationGameLayer mnLayer;
    [TemplateField] Image paper;

    public MultiScore.TrackType trackType = MultiScore.TrackType.MusicalNotation;
    /// <summary>A note without a verdict is shown as wrong.</summary>
    public bool isNotContainUseRed;
    Dictionary<int, Dictionary<int, int>> beatColorsMap = [];

    bool IsNumbered => trackType == MultiScore.TrackType.NumberedNotation;

    /// <summary>Pitch, rhythm and completeness out of five. The shared shares are raised so that each has one at least.</summary>
    public static float[] Ratings()
    {
        ResultData data = ResultData.Instance;
        data.pitchRightPercent = MathF.Max(data.pitchRightPercent, LeastShare);
        data.rhythmRightPercent = MathF.Max(data.rhythmRightPercent, LeastShare);
        return [OutOfFive(data.pitchRightPercent), OutOfFive(data.rhythmRightPercent), OutOfFive(data.pitchRightPercent)];

        static float OutOfFive(float share) => MathF.Min(5, MathF.Ceiling(share * 5 - 0.0001f));
    }

    public static void AddIndex(Dictionary<int, Dictionary<int, int>> map, int trackIndex, int beatIndex, int status)
    {
        map.TryAdd(trackIndex, []);
        map[trackIndex][beatIndex] = status;
    }

    public void ChangeBeatColor(Dictionary<int, Dictionary<int, int>> colorDic) => mnLayer.beatColorsMap = beatColorsMap = colorDic;

    public void initUI(float baseNoteWidth, float lineSpaceHeight, float trackSpace,
        int headMeasureNum, bool multipleMode, float cursorOffset)
    {
        Object.Active = true;
        // Digits are white.
        paper.Color = IsNumbered ? Color.Parse("#4D8FEF") : Color.white;
        mnLayer.trackType = trackType;
        mnLayer.initUI(baseNoteWidth, lineSpaceHeight, trackSpace, headMeasureNum, multipleMode, cursorOffset, false, true, false);
        mnLayer.OnCreateBeatNodeEvent = CreateBeatNodeEvent;
        mnLayer.SetLyricsRow(IsNumbered ? DigitWordsRow : null);
        mnLayer.lyricColor = IsNumbered ? Color.white : Color.black;
    }

    /// <param name="hasOneStaff">Of a piano part the melody alone.</param>
    public void initData(string bgtPath, bool hasOneStaff)
    {
        mnLayer.initData(bgtPath);
        if (hasOneStaff) mnLayer.changeTrack(mnLayer.CurTrackIndex);
        mnLayer.RevealClef(mnLayer.Rect);
        mnLayer.hiddenCursorNode(true);
        mnLayer.setEnableScroll(true);
    }

    /// <summary>Back to the start of the score. Its notes keep their colours.</summary>
    public void ResetMNLayer()
    {
        if (mnLayer.TrackNum > 0) mnLayer.Reset();
    }

    public void ScrollToBegain()
    {
        if (mnLayer.TrackNum > 0) mnLayer.setPlayProgress(0);
    }

    /// <summary>Hides it, scrolled back to its beginning.</summary>
    public void Close()
    {
        if (Object.Active) ScrollToBegain();
        Object.Active = false;
    }

    void CreateBeatNodeEvent(TrackRender tr, int index, SceneObject beatobj, BeatRender br)
    {
        int status = BeatVerdict.Missed;
        bool isJudged = beatColorsMap.GetValueOrDefault(tr.trackIndex)?.TryGetValue(index, out status) ?? false;
        if (!isJudged && (!isNotContainUseRed || br.isEmpty == 1)) return;
        Color color = mnLayer.GetStatusColor(status, Color.black);
        foreach (SceneObject part in beatobj.getChildren())
            if (part.Name.EndsWith(IsNumbered ? "backNode1" : "doColor", StringComparison.Ordinal)) part.setColor(color);
    }
}
