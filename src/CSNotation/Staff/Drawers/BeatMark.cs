using com.quorble.BGT.structs;

namespace com.quorble.MusicalNotation;

/// <summary>One mark over a run of beats, whichever of the six records it came from.</summary>
/// <param name="Kind">The record's name.</param>
/// <param name="Value">0 for the gaps between marks.</param>
public readonly record struct BeatMark(string Kind, byte Value, int Index, int Start, int End, float Offset)
{
    /// <summary>In the order in which they are drawn.</summary>
    public static readonly string[] Kinds =
        [nameof(OctaveABRender), nameof(CrescendoRender), nameof(LetRingRender),
            nameof(VibratoRender), nameof(TrillRender), nameof(TorusRender)];

    public static implicit operator BeatMark(OctaveABRender r) =>
        new(Kinds[0], r.value, r.index, r.beatRenderStartIndex, r.beatRenderEndIndex, r.offsetWidth);
    public static implicit operator BeatMark(CrescendoRender r) =>
        new(Kinds[1], r.value, r.index, r.beatRenderStartIndex, r.beatRenderEndIndex, r.offsetWidth);
    public static implicit operator BeatMark(LetRingRender r) =>
        new(Kinds[2], r.value, r.index, r.beatRenderStartIndex, r.beatRenderEndIndex, r.offsetWidth);
    public static implicit operator BeatMark(VibratoRender r) =>
        new(Kinds[3], r.value, r.index, r.beatRenderStartIndex, r.beatRenderEndIndex, r.offsetWidth);
    public static implicit operator BeatMark(TrillRender r) =>
        new(Kinds[4], r.value, r.index, r.beatRenderStartIndex, r.beatRenderEndIndex, r.offsetWidth);
    public static implicit operator BeatMark(TorusRender r) =>
        new(Kinds[5], r.value, r.index, r.beatRenderStartIndex, r.beatRenderEndIndex, r.offsetWidth);

    /// <summary>An unknown kind gives an empty octave mark.</summary>
    public static BeatMark At(in TrackRender track, string kind, int index) => kind switch
    {
        nameof(OctaveABRender) => track.octaveABRenderArr[index],
        nameof(CrescendoRender) => track.crescendoRenderArr[index],
        nameof(LetRingRender) => track.letRingRenderArr[index],
        nameof(VibratoRender) => track.vibratoRenderArr[index],
        nameof(TrillRender) => track.trillRenderArr[index],
        nameof(TorusRender) => track.torusRenderArr[index],
        _ => new OctaveABRender(),
    };

    /// <summary>Where the marks of a kind begin; null when the track has none.</summary>
    public static float[] OffsetsOf(in TrackRender track, string kind) => kind switch
    {
        nameof(OctaveABRender) when track.hasOctaveAB == 1 => track.octaveABWidthOffsetArr,
        nameof(CrescendoRender) when track.hasCrescendo == 1 => track.crescendoWidthOffsetArr,
        nameof(LetRingRender) when track.hasLetRing == 1 => track.letRingWidthOffsetArr,
        nameof(VibratoRender) when track.hasLetVibrato == 1 => track.vibratoWidthOffsetArr,
        nameof(TrillRender) when track.hasTrill == 1 => track.trillWidthOffsetArr,
        nameof(TorusRender) when track.hasTorus == 1 => track.torusWidthOffsetArr,
        _ => null,
    };

    /// <summary>The marks that reach into a line. One that began above stands so far left that it goes on at the line's start.</summary>
    public static List<BeatMark> InLine(in TrackRender track, string kind, int firstBeat, int lastBeat)
    {
        List<BeatMark> marks = [];
        for (int i = 0; i < (OffsetsOf(track, kind)?.Length ?? 0); i++)
        {
            BeatMark mark = At(track, kind, i);
            if (mark.Value == 0 || mark.End < firstBeat || mark.Start > lastBeat) continue;
            marks.Add(mark.Start < firstBeat ? mark with { Offset = -track.beatWidthArr[mark.Start..firstBeat].Sum() } : mark);
        }
        return marks;
    }
}
