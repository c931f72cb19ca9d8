/*
 * Init turns a group of beats into a picture: it makes a root under the given parent, has one
 * BeatData per beat draw itself with a shared stem length, and spreads them in a centred row, with
 * five thin staff lines added if isLineSpectrum is set.
 */
using com.quorble.BGT.structs;

namespace CrossTheRiver;

/// <summary>Draws one rhythm group as beamed notes.</summary>
public sealed class RhythmGrouping
{
    public static bool isLineSpectrum;
    public BeatRender[] beatRenderArr;
    public UiRect root;
    public BeatData[] beatDataArr;
    public Image[] m_lineSpectrumArr = [];

    internal static MNSpriteSet mnSpriteSet => MNSpriteSet.Instance;

    public RhythmGrouping Init(int index, BeatRender[] beatRenderArr, Transform parent, Color color)
    {
        this.beatRenderArr = beatRenderArr;
        string durations = string.Join(",_", beatRenderArr.Select(beat => beat.duration));
        CLog.i(nameof(RhythmGrouping), $"RhythmGrouping..绘制分组.....index={index}......durationArr={durations}");
        int count = beatRenderArr.Length;
        // The largest duration number is the shortest note. The appended 1 keeps Max from throwing
        // on an empty group.
        int shortest = RhythmUtils.GetIndex(beatRenderArr.Select(beat => beat.duration).Append(1).Max());
        // Durations up to 16 (index 4) give a stem of 3.5 spacings, and 32 (index 5) gives 4.5.
        float stem = (Math.Max(shortest - 4, 0) + 3.5f) * BeatData.cs_spacing;
        root = StgUIUtil.GetRectT("RhythmGrouping-" + index, parent);
        beatDataArr = [.. beatRenderArr.Select((beat, i) => new BeatData().Init(i, beat.duration, stem, this, color))];
        // Centres the row on the root: three beats stand at -1, 0 and 1 widths.
        for (int i = 0; i < count; i++) beatDataArr[i].root.LocalPosition = new(BeatData.cs_defWide * (i - (count - 1) * 0.5f), 0);
        if (isLineSpectrum) m_lineSpectrumArr = [.. Enumerable.Range(0, 5).Select(DrawLine)];
        return this;

        Image DrawLine(int line)
        {
            Image image = StgUIUtil.CreateImage(mnSpriteSet.unit44, "虚线", root, StgUIUtil.Centre);
            image.Color = color;
            return image.SetSize(BeatData.cs_defWide * count, 1).SetPos(0, (2 - line) * BeatData.cs_spacing);
        }
    }
}
