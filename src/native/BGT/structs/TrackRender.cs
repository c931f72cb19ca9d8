/*
 * Plain data for one track, with two small tests on flag1. Beats, measures, chords, lyrics and
 * range marks each have an array of entries, a length and arrays of widths and offsets, so code
 * that fills or cuts one kind must keep these in step. The fields that start with "has" are stored
 * values, not worked out from the arrays.
 */
namespace com.quorble.BGT.structs;

/// <summary>One laid-out track.</summary>
public struct TrackRender
{
    /// <summary>
    /// MeasureRender has a beatRenderArr too. BeatRender is a struct, so unless both fields refer
    /// to the same array, a change to a beat in one is not seen in the other.
    /// </summary>
    public BeatRender[] beatRenderArr;
    public int beatRenderLength;
    public float[] beatWidthArr, beatWidthOffsetArr, beatTimeArr, beatTimeOffsetArr;
    public ChordRender[] chordRenderArr;
    public int chordRenderLength;
    public float[] chordWidthArr, chordWidthOffsetArr;
    public int hasChord;
    /// <summary>
    /// The first of six groups of one pattern, down to hasTorus. An entry with value 0 is a gap, so
    /// a filled array does not prove that there is a mark.
    /// </summary>
    public OctaveABRender[] octaveABRenderArr;
    public int octaveABRenderLength;
    public float[] octaveABWidthArr, octaveABWidthOffsetArr;
    public int hasOctaveAB;
    public CrescendoRender[] crescendoRenderArr;
    public int crescendoRenderLength;
    public float[] crescendoWidthArr, crescendoWidthOffsetArr;
    public int hasCrescendo;
    public LetRingRender[] letRingRenderArr;
    public int letRingRenderLength;
    public float[] letRingWidthArr, letRingWidthOffsetArr;
    public int hasLetRing;
    public VibratoRender[] vibratoRenderArr;
    public int vibratoRenderLength;
    public float[] vibratoWidthArr, vibratoWidthOffsetArr;
    /// <summary>
    /// Belongs to the vibrato group; only its name departs from the pattern of hasTrill and the
    /// others.
    /// </summary>
    public int hasLetVibrato;
    public TrillRender[] trillRenderArr;
    public int trillRenderLength;
    public float[] trillWidthArr, trillWidthOffsetArr;
    public int hasTrill;
    public TorusRender[] torusRenderArr;
    public int torusRenderLength;
    public float[] torusWidthArr, torusWidthOffsetArr;
    public int hasTorus;
    /// <summary>
    /// Unlike the chords and range marks, lyrics have no flag for their presence, which leaves the
    /// array and its length to ask.
    /// </summary>
    public LyricsRender[] lyricsRenderArr;
    public int lyricsRenderLength;
    public float[] lyricsWidthArr, lyricsWidthOffsetArr;
    public int majorTempo, minUnitDuration;
    public MeasureRender[] measureRenderArr;
    public int measureRenderLength;
    public float totalWidth;
    public float[] measureWidthArr, measureWidthOffsetArr;
    public int multipleLength;
    public int[] multipleIndexArr;
    public int microBeatRenderLength;
    public float[] microBeatWidthArr, microBeatWidthOffsetArr, microBeatTimeArr, microBeatTimeOffsetArr;
    public int[][] microBeatIndexArrArr;
    public int[] microBeatIndexLenArr;
    public int tempoRenderLength;
    public float[] tempoWidthOffsetArr, strYArr, yArr;
    public string name;
    public int instrument, preset, bank;
    public byte volume;
    public int stringNum, port, channel, channelE;
    public byte capo;
    public byte[] tuneArr;
    public byte part;
    /// <summary>
    /// Two bits of flag1 are read below: 1 for NamesClef and 2 for IsWrittenHigher. So 3 makes both
    /// true and 2 only the second; combine with | to keep the other bits.
    /// </summary>
    public int _adKey, flag1, flag2;
    public int[] data1, data2;
    public int emptyMeasureLength, monoMeasureLength, chordMeasureLength, rsMeasureLength, validBeatLength, standardBeatLength,
        resolveMeasureLength,
        strokeMeasureLength, resolveMixMeasureLength, strokeMixMeasureLength;
    public int[] resolveIndexStartArr, resolveIndexEndArr;
    public int resolveIndexLen;
    public int[] strokeIndexStartArr, strokeIndexEndArr;
    public int strokeIndexLen;
    public int[] resolveRhythmIndexArr;
    public int[][] resolveRhythmIndexArrArr;
    public int[] resolveRhythmCountArr;
    public int resolveRhythmLen;
    public int[] strokeRhythmIndexArr;
    public int[][] strokeRhythmIndexArrArr;
    public int[] strokeRhythmCountArr;
    public int strokeRhythmLen;
    public int[] resolveTypeIndexArr;
    public int[][] resolveTypeIndexArrArr;
    public int[] resolveTypeCountArr;
    public int resolveTypeLen;
    public int[] strokeTypeIndexArr;
    /// <summary>
    /// The rows here, as in the other nested arrays of the track, are separate arrays that may
    /// differ in length or be null.
    /// </summary>
    public int[][] strokeTypeIndexArrArr;
    public int[] strokeTypeCountArr;
    public int strokeTypeLen;
    public float[] resolveRhythmMinTimeArr, strokeRhythmMinTimeArr;
    public int voiceNum;
    public int[] voiceIndexArr;
    public int trackIndex, voiceIndex;

    /// <summary>Its first clef stands in the score.</summary>
    public readonly bool NamesClef => (flag1 & 1) != 0;
    /// <summary>The staff shows its notes an octave above their sound, as is usual for guitars and basses.</summary>
    public readonly bool IsWrittenHigher => (flag1 & 2) != 0;
}
