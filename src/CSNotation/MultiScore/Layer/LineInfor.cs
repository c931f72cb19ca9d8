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
    /// <summary>Octave lines, hairpins, slurs and their kin, with those that began in a line above.</summary>
    public List<BeatMark>[] markListArr;

    /// <summary>Finds what each row has in the line's measures.</summary>
    internal void TakeRows(List<TrackInfor> rows, TrackRender[] tracks)
    {
        int count = rows.Count;
        (beatStartIndexArr, beatEndIndexArr) = (new int[count], new int[count]);
        (chordStartIndexArr, chordEndIndexArr) = (new int[count], new int[count]);
        (lyricsStartIndex, lyricsEndIndex) = (new int[count], new int[count]);
        markListArr = new List<BeatMark>[count];
        foreach (TrackInfor row in rows) TakeRow(row.index, tracks[row.trackIndex]);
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
        markListArr[k] = [];
        foreach (string kind in BeatMark.Kinds) markListArr[k].AddRange(BeatMark.InLine(track, kind, first, last));

        bool IsInside(int beat) => beat >= first && beat <= last;
    }

    static (int, int) RangeOf<T>(T[] items, Predicate<T> isInside) =>
        items == null ? (-1, -1) : (Array.FindIndex(items, isInside), Array.FindLastIndex(items, isInside));
}
