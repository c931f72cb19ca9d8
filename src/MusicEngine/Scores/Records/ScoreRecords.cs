/*
 * Fixes the memory layout of what passes between the app and the score engine. BgtConfig,
 * RenderInfor and PercussionInfor come in from the app; BgtInfor and MusicScoreRender go out to
 * it. A laid-out score points to its TrackRender records, a track to its MeasureRender records,
 * and both track and measure to beats. Arrays are bare pointers without a length of their own, so
 * the counts travel in other fields. Both sides compute the same offsets only while order, width
 * and padding agree.
 */
using com.quorble.BGT.structs;

namespace com.quorble.BGT;

// Measures, tracks, the whole score and the settings, as they lie in native memory: the order and the types of the fields are binding.
public static partial class BGTParse_Internal
{
    /// <summary>One measure of a track; its further voices are measures too.</summary>
    public unsafe struct MeasureRender
    {
        public int measureInforIndex, measureRenderIndex, numerator, denominator, tempo;
        /// <summary>
        /// Three padding bytes follow, because BGTPoint holds floats and aligns to 4: clef lies at
        /// offset 20, point at 24.
        /// </summary>
        public byte clef;
        public BGTPoint point;
        public float scaleX, scaleY;
        public BGTPoint* alterSplitPointArr, borderSplitPointArr;
        /// <summary>
        /// Signed because flat keys are negative: D minor is -11, which an unsigned byte would show
        /// as 245.
        /// </summary>
        public sbyte key;
        public byte triplet;
        public int length, beatOffsetLength;
        public float measureWidth, measureOffsetWidth, measureTime, measureOffsetTime;
        public int* lineGroupArr;
        public int lineGroupLength;
        public int* lineGroupTypeArr;
        /// <summary>
        /// A table of pointers to rows of different length; the table itself does not tell how long
        /// a row is.
        /// </summary>
        public int** lineGroupTypeIndexArrArr;
        public int* lineGroupTypeIndexLenArr;
        public int lineGroupTypeLength;
        public int* standGroupArr;
        public int standGroupLength;
        public int* startIndexArr;
        public int startIndexLength;
        public int* tupletArr, tupletIndexArr, tupletCountArr;
        public int tupletLength;
        public int* numArr, denArr, durationArr;
        /// <summary>
        /// These flags are ints, while those further down are single bytes. Changing one kind into
        /// the other moves all later fields.
        /// </summary>
        public int isEmpty, isChord, isMono, isResolve, isStroke, isResolveMix, isStrokeMix, isX, isS, resolveTypeIndex, strokeTypeIndex,
            resolveRhythmIndex, strokeRhythmIndex;
        public int* directionArr;
        public int validLength;
        public byte isBeginRepeat, endRepeatNum;
        /// <summary>
        /// Elements are single bytes, while Measure keeps its endings and jumps as int[]. The
        /// values have to be narrowed one by one: a block copy of the int 12 would read as 12, 0,
        /// 0, 0 on a little-endian machine.
        /// </summary>
        public byte* alternateNumArr;
        /// <summary>
        /// As a byte, the count can reach 255 at most.
        /// </summary>
        public byte alternateNumLength;
        public byte* jumpStartArr;
        public byte jumpStartLength;
        public byte* jumpEndArr;
        public byte jumpEndLength;
        public int* gameValueArr1, gameValueArr2;
        public int gameValueLen;
        public BeatRender* beatRenderArr;
        /// <summary>
        /// All four names are pointers, so this line takes four pointer slots and not one pointer
        /// and three floats.
        /// </summary>
        public float* beatWidthArr, beatWidthOffsetArr, beatTimeArr, beatTimeOffsetArr;
        public byte voiceNum;
        /// <summary>
        /// A pointer because a struct cannot contain itself; each voice is a full record of this
        /// same size.
        /// </summary>
        public MeasureRender* voiceArr;
        public byte* voiceIndexArr;
        public byte isLightLight, isTie, isReset, isWeak, numerator1, denominator1;
    }

    /// <summary>One laid-out track.</summary>
    public unsafe struct TrackRender
    {
        public BeatRender* beatRenderArr;
        public int beatRenderLength;
        public float* beatWidthArr, beatWidthOffsetArr, beatTimeArr, beatTimeOffsetArr;
        public ChordRender* chordRenderArr;
        public int chordRenderLength;
        public float* chordWidthArr, chordWidthOffsetArr;
        public int hasChord;
        /// <summary>
        /// Six groups of the same shape start here: records, their count, two float arrays and an
        /// int flag. With 8-byte pointers a group takes 40 bytes, 8 of them padding, so this one
        /// starts at offset 88 and the next at 128.
        /// </summary>
        public RangeRender* octaveABRenderArr;
        public int octaveABRenderLength;
        public float* octaveABWidthArr, octaveABWidthOffsetArr;
        public int hasOctaveAB;
        public RangeRender* crescendoRenderArr;
        public int crescendoRenderLength;
        public float* crescendoWidthArr, crescendoWidthOffsetArr;
        public int hasCrescendo;
        public RangeRender* letRingRenderArr;
        public int letRingRenderLength;
        public float* letRingWidthArr, letRingWidthOffsetArr;
        public int hasLetRing;
        public RangeRender* vibratoRenderArr;
        public int vibratoRenderLength;
        public float* vibratoWidthArr, vibratoWidthOffsetArr;
        public int hasLetVibrato;
        public RangeRender* trillRenderArr;
        public int trillRenderLength;
        public float* trillWidthArr, trillWidthOffsetArr;
        public int hasTrill;
        public RangeRender* torusRenderArr;
        public int torusRenderLength;
        public float* torusWidthArr, torusWidthOffsetArr;
        public int hasTorus;
        /// <summary>
        /// Like the groups above but without the closing flag, so code that steps through them by a
        /// fixed size has to stop before this one.
        /// </summary>
        public LyricsRender* lyricsRenderArr;
        public int lyricsRenderLength;
        public float* lyricsWidthArr, lyricsWidthOffsetArr;
        public int majorTempo, minUnitDuration;
        public MeasureRender* measureRenderArr;
        public int measureRenderLength;
        public float totalWidth;
        public float* measureWidthArr, measureWidthOffsetArr;
        public int multipleLength;
        public int* multipleIndexArr;
        public int microBeatRenderLength;
        public float* microBeatWidthArr, microBeatWidthOffsetArr, microBeatTimeArr, microBeatTimeOffsetArr;
        public int** microBeatIndexArrArr;
        public int* microBeatIndexLenArr;
        public int tempoRenderLength;
        public float* tempoWidthOffsetArr, strYArr, yArr;
        public byte* name;
        public int instrument, preset, bank;
        public byte volume;
        public int stringNum, port, channel, channelE;
        public byte capo;
        /// <summary>
        /// Bytes here, but ints in the tuneArrArr of BgtInfor, so one array cannot serve both.
        /// </summary>
        public byte* tuneArr;
        public byte part;
        public int _adKey, flag1, flag2;
        public int* data1;
        public void* data2;
        public int emptyMeasureLength, monoMeasureLength, chordMeasureLength, rsMeasureLength, validBeatLength, standardBeatLength,
            resolveMeasureLength, strokeMeasureLength, resolveMixMeasureLength, strokeMixMeasureLength;
        /// <summary>
        /// Start and end are two parallel arrays, not an array of pairs.
        /// </summary>
        public int* resolveIndexStartArr, resolveIndexEndArr;
        public int resolveIndexLen;
        public int* strokeIndexStartArr, strokeIndexEndArr;
        public int strokeIndexLen;
        public int* resolveRhythmIndexArr;
        public int** resolveRhythmIndexArrArr;
        public int* resolveRhythmCountArr;
        public int resolveRhythmLen;
        public int* strokeRhythmIndexArr;
        public int** strokeRhythmIndexArrArr;
        public int* strokeRhythmCountArr;
        public int strokeRhythmLen;
        public int* resolveTypeIndexArr;
        public int** resolveTypeIndexArrArr;
        public int* resolveTypeCountArr;
        public int resolveTypeLen;
        public int* strokeTypeIndexArr;
        public int** strokeTypeIndexArrArr;
        public int* strokeTypeCountArr;
        public int strokeTypeLen;
        public float* resolveRhythmMinTimeArr, strokeRhythmMinTimeArr;
        public int voiceNum;
        public int* voiceIndexArr;
        public int trackIndex, voiceIndex;
        /// <summary>
        /// Untyped, yet still part of the record's size. Tracks lie one after another in
        /// trackRenderArr, so dropping these five pointers would misplace every track after the
        /// first.
        /// </summary>
        public void* __multiple_factorArr, __frame_widthArrArr, __frame_numArrArr, __frame_denArrArr, __frame_lenArr;
    }

    /// <summary>The laid-out score. Its address stays valid for the life of the process.</summary>
    public unsafe struct MusicScoreRender
    {
        public int* indexArr;
        public int indexLength;
        public int* linearIndexArr;
        public int linearLength;
        /// <summary>
        /// The records themselves, not pointers to them: the next track begins one full TrackRender
        /// further on.
        /// </summary>
        public TrackRender* trackRenderArr;
        public int trackNum, trackLength;
        /// <summary>
        /// Without a type this cannot be indexed in C#; it has to be cast first. It holds its
        /// pointer slot either way.
        /// </summary>
        public void* measureRenderArr;
        public int measureRenderLength, measureInforLength;
        public float totalTime;
        public int lyricsTrackIndex, _type;
        public void* render, renderStave, strYArr, yArr;
        public float borderSplitScaleY, alterSplitScaleY, totalWidth;
        public void* measureWidthArr, measureWidthOffsetArr;
        public int strCount;
        public void* _renderInfor;
        public float speed;
        /// <summary>
        /// Nine separate text pointers. The texts end with a zero byte, so their length is counted
        /// in UTF-8 bytes and not in characters.
        /// </summary>
        public byte* version, title, subtitle, interpret, album, author, copyright, tablatureAuthor, tablatureInfor;
        public int tempo;
        public sbyte key;
        public byte* lyrics;
        public byte velocita;
    }

    /// <summary>What a score holds, before any layout.</summary>
    public unsafe struct BgtInfor
    {
        /// <summary>
        /// measureRenderLength counts measures as played, measureInforLength as printed: four
        /// measures played twice after one count-in measure give 9 and 4.
        /// </summary>
        public int trackNum, lyricsTrackIndex, measureRenderLength, measureInforLength;
        /// <summary>
        /// One entry per track, in document order. instrumentArr and presetArr are both filled from
        /// Program.
        /// </summary>
        public int* instrumentArr, presetArr, bankArr, partArr, capoArr, stringNumArr;
        /// <summary>
        /// One row per track, as long as its entry in stringNumArr says.
        /// </summary>
        public int** tuneArrArr;
        /// <summary>
        /// Seconds to the end of the last played measure, count-in and repeats included, narrowed
        /// from double.
        /// </summary>
        public float totalTime;
        /// <summary>
        /// Both are taken from the first measure only; later changes do not show here.
        /// </summary>
        public int tempo, key;
    }

    /// <summary>How a score is read.</summary>
    public unsafe struct BgtConfig
    {
        /// <summary>
        /// Played reads headNum for the count-in and isNolinear for the printed order.
        /// </summary>
        public int headNum, isNolinear, isGame, gameIndex, isTieLyrics;
    }

    /// <summary>The measures of the paper.</summary>
    public unsafe struct RenderInfor
    {
        public int baseTempo;
        public float baseWidth, viewHeight, viewWidth, top, bottom, detMargin;
        public BGTSize fingerSize, fingerMarginSize, backgroundSize;
        public void* strSizeArr, validStrHeightArr, rawStrSizeArr, rawValidStrHeightArr;
        public int rawStrCount;
        public void* strCountArr, indexArrArr, strSizeArrArr, validStrHeightArrArr;
        public int strCount;
        public BGTSize borderSplitSize, alterSplitSize;
        /// <summary>
        /// The two values bgtRender_render takes from this record. With 8-byte pointers spaceHeight
        /// lies at offset 148, so a wrong width in any field above would make it read something
        /// else.
        /// </summary>
        public float spaceHeight, baseNoteWidth;
        public int type;
    }

    /// <summary>Where drum sounds stand on the staff.</summary>
    public unsafe struct PercussionInfor
    {
        public int* instrumentArr, presetArr, bankArr;
        /// <summary>
        /// Parallel rows: entry p of a pitch row belongs to entry p of the position row, and
        /// pitchLengthArr gives the length of both.
        /// </summary>
        public int** pitchArrArr, positionArrArr;
        /// <summary>
        /// stringNumArr may be null, and each staff then gets five lines; pitchLengthArr must be
        /// given whenever length is above 0.
        /// </summary>
        public int* pitchLengthArr, stringNumArr, layoutArr;
        /// <summary>
        /// The number of instruments, and so the length of the outer arrays that are read.
        /// </summary>
        public int length;
    }
}
