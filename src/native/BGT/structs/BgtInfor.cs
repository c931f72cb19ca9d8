/*
 * Gathers the facts of a score as plain values and prints them as one line of text, with List
 * writing out each array.
 */
using System.Globalization;

namespace com.quorble.BGT.structs;

/// <summary>What a score holds; the arrays have one entry for each track.</summary>
public struct BgtInfor
{
    public int trackNum, lyricsTrackIndex, measureRenderLength, measureInforLength;
    public int[] instrumentArr, presetArr, bankArr, partArr, capoArr, stringNumArr;
    public int[][] tuneArrArr;
    public float totalTime;
    public int tempo, key;

    /// <summary>
    /// The invariant culture keeps a totalTime of 12.5 as "12.5" where the system would write a
    /// decimal comma. tuneArrArr is tested first because Array.ConvertAll throws on null; rows
    /// {64,59} and null print as "[[64,59,],null,]".
    /// </summary>
    public override readonly string ToString() =>
        string.Create(
            CultureInfo.InvariantCulture,
            $"trackNum: {trackNum}, lyricsTrackIndex: {lyricsTrackIndex}, measureRenderLength: {measureRenderLength}, "
                + $"measureInforLength: {measureInforLength}, instrumentArr: {List(instrumentArr)}, presetArr: "
                + $"{List(presetArr)}, bankArr: {List(bankArr)}, partArr: {List(partArr)}, capoArr: {List(capoArr)}, "
                + $"stringNumArr: {List(stringNumArr)}, tuneArrArr: "
                + $"{List(tuneArrArr == null ? null : Array.ConvertAll(tuneArrArr, List))}, totalTime: {totalTime}, tempo: {tempo}, key: {key}");

    /// <summary>"[1,2,]", or "null" for a missing array.</summary>
    internal static string List<T>(T[] values) => values == null ? "null" : "[" + string.Concat(values.Select(v => v + ",")) + "]";
}
