using com.quorble.BGT.structs;
using com.quorble.MusicalNotation;

namespace MultiScore;

/// <summary>What falls into one line, and where it stands. Ranges include both ends; the arrays have an entry for each shown row.</summary>
public sealed class LineInfor
{
    public int page, index;
    public int measureStartIndex, measureEndIndex;
    public int microBeatStartIndex, microBeatEndIndex;
    public float lineHeight;
    /// <summary>Down from the top of the content.</summary>
    public float linePositionY;
    public int[] beatStartIndexArr, beatEndIndexArr;
    /// <summary>-1 where a row has none.</summary>
    public int[] chordStartIndexArr, chordEndIndexArr, lyricsStartIndex, lyricsEndIndex;
    /// <summary>What stands over several beats, with what began in a line above.</summary>
    public List<BeatMark>[] octaveABRenderListArr, crescendoRenderListArr, letRingRenderListArr;
    public List<BeatMark>[] vibratoRenderListArr, trillRenderListArr, torusRenderListArr;
    /// <summary>These six, in the order in which they are drawn.</summary>
    internal List<BeatMark>[][] MarkLists;

    /// <summary>Finds what each row has in the line's measures.</summary>
    internal void TakeRows(List<TrackInfor> rows, TrackRender[] tracks)
    {
        int count = rows.Count;
        (beatStartIndexArr, beatEndIndexArr) = (new int[count], new int[count]);
        (chordStartIndexArr, chordEndIndexArr) = (new int[count], new int[count]);
        (lyricsStartIndex, lyricsEndIndex) = (new int[count], new int[count]);
        foreach (TrackInfor row in rows) TakeRow(row.index, tracks[row.trackIndex]);

        MarkLists = Array.ConvertAll(BeatMark.Kinds, MarksOf);
        (octaveABRenderListArr, crescendoRenderListArr, letRingRenderListArr) = (MarkLists[0], MarkLists[1], MarkLists[2]);
        (vibratoRenderListArr, trillRenderListArr, torusRenderListArr) = (MarkLists[3], MarkLists[4], MarkLists[5]);

        List<BeatMark>[] MarksOf(string kind) =>
            [.. rows.Select(row => BeatMark.InLine(tracks[row.trackIndex], kind,
                beatStartIndexArr[row.index], beatEndIndexArr[row.index]))];
    }

    void TakeRow(int k, in TrackRender track)
    {
        ref MeasureRender lastMeasure = ref track.measureRenderArr[measureEndIndex];
        int first = track.measureRenderArr[measureStartIndex].beatOffsetLength;
        int last = lastMeasure.beatOffsetLength + lastMeasure.length - 1;
        (beatStartIndexArr[k], beatEndIndexArr[k]) = (first, last);

        ChordRender[] chords = track.hasChord == 1 ? track.chordRenderArr : null;
        (chordStartIndexArr[k], chordEndIndexArr[k]) = RangeOf(chords, chord => IsInside(chord.beatRenderIndex));
        (lyricsStartIndex[k], lyricsEndIndex[k]) = RangeOf(track.lyricsRenderArr, word => IsInside(word.beatRenderIndex));

        bool IsInside(int beat) => beat >= first && beat <= last;
    }

    static (int, int) RangeOf<T>(T[] items, Predicate<T> isInside) =>
        items == null ? (-1, -1) : (Array.FindIndex(items, isInside), Array.FindLastIndex(items, isInside));
}
