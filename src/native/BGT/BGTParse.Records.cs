/*
 * Turns the engine's unmanaged score records into managed ones. convertMusicScoreRender copies the
 * score and the wanted tracks; each track gets either its notation or its rhythm analysis, and
 * notation goes down through measures, voices, beats and notes. Run copies plain values, Records
 * converts structs that need more than a copy, and Rows and Linked follow arrays of pointers.
 * convertTrackRender sets the shared curTrackStringNum before its beats and chords are read,
 * because their fret and finger arrays take their length from it. The engine's memory must stay
 * valid until the outermost call returns.
 */
using System.Runtime.CompilerServices;
using System.Runtime.InteropServices;
using com.quorble.BGT.structs;
using com.quorble.common;

namespace com.quorble.BGT;

// Copies the engine's records into the app's. Runs without entries become null, and so do texts that are not there.
public static unsafe partial class BGTParse
{
    /// <summary>
    /// Copies the run, so the result outlives the engine's memory. The count is taken as given and
    /// must not exceed what lies behind the pointer. No entries and no pointer look the same
    /// afterwards, so readers test for null before they take a length.
    /// </summary>
    static T[] Run<T>(T* run, int count) where T : unmanaged => count <= 0 || run == null ? null : new Span<T>(run, count).ToArray();
    /// <summary>A run of records that look alike on both sides.</summary>
    static T[] Run<T>(void* run, int count) where T : unmanaged => Run((T*)run, count);
    static T[] Records<T, N>(N* run, int count, ConvertDelegate<T> convert) where N : unmanaged =>
        PtrConvert.convertGenericArr<T, N>((IntPtr)run, count, convert);
    static int[] Wide(byte[] values) => values == null ? null : Array.ConvertAll(values, value => (int)value);
    static string Text(byte* text) => Marshal.PtrToStringUTF8((IntPtr)text);
    /// <summary>In sung words + and _ stand for blanks.</summary>
    static string Words(byte* text) => Text(text)?.Replace('+', ' ').Replace('_', ' ');

    /// <summary>Rows and notes behind pointers come in an array of their own, which may be empty.</summary>
    static int[][] Rows(int** rows, int* lengths, int count)
    {
        // A null pointer gives no rows. Otherwise count sizes the array directly, so unlike in Run
        // it must not be negative.
        var result = new int[rows == null ? 0 : count][];
        // Lengths 2, 0 and 1 give a row of two, a null and a row of one: an empty row keeps its
        // place, but is not an empty array.
        for (int i = 0; i < result.Length; i++) result[i] = Run(rows[i], lengths[i]);
        return result;
    }

    /// <summary>
    /// Each entry points to a note, which is converted into a copy of its own. A null entry becomes
    /// a default note, so the places still match the engine's.
    /// </summary>
    static NoteRender[] Linked(BGTParse_Internal.NoteRender** notes, int count)
    {
        var result = new NoteRender[notes == null ? 0 : count];
        for (int i = 0; i < result.Length; i++) result[i] = convertNoteRender((IntPtr)notes[i]);
        return result;
    }

    public static BgtInfor convertBgtInfor(IntPtr ptr)
    {
        if (ptr == 0) return default;
        var n = (BGTParse_Internal.BgtInfor*)ptr;
        // Each array has one entry per track; the tuning of track i has stringNumArr[i] strings,
        // read from the engine's own array.
        return new()
        {
            trackNum = n->trackNum,
            lyricsTrackIndex = n->lyricsTrackIndex,
            measureRenderLength = n->measureRenderLength,
            measureInforLength = n->measureInforLength,
            instrumentArr = Run(n->instrumentArr, n->trackNum),
            presetArr = Run(n->presetArr, n->trackNum),
            bankArr = Run(n->bankArr, n->trackNum),
            partArr = Run(n->partArr, n->trackNum),
            capoArr = Run(n->capoArr, n->trackNum),
            stringNumArr = Run(n->stringNumArr, n->trackNum),
            tuneArrArr = Rows(n->tuneArrArr, n->stringNumArr, n->trackNum),
            totalTime = n->totalTime,
            tempo = n->tempo,
            key = n->key,
        };
    }

    /// <param name="showTrackIndexArr">Only these tracks are filled; null fills all.</param>
    /// <param name="isExcavate">Copies the rhythm analysis in place of beats and measures.</param>
    public static MusicScoreRender convertMusicScoreRender(IntPtr ptr, int[] showTrackIndexArr = null, bool isExcavate = false)
    {
        if (ptr == 0) return default;
        var n = (BGTParse_Internal.MusicScoreRender*)ptr;
        var score = new MusicScoreRender
        {
            indexArr = Run(n->indexArr, n->indexLength),
            indexLength = n->indexLength,
            linearIndexArr = Run(n->linearIndexArr, n->linearLength),
            linearLength = n->linearLength,
            trackNum = n->trackNum,
            trackLength = n->trackLength,
            measureRenderLength = n->measureRenderLength,
            measureInforLength = n->measureInforLength,
            totalTime = n->totalTime,
            lyricsTrackIndex = n->lyricsTrackIndex,
            version = Text(n->version),
            title = Text(n->title),
            subtitle = Text(n->subtitle),
            interpret = Text(n->interpret),
            album = Text(n->album),
            author = Text(n->author),
            copyright = Text(n->copyright),
            tablatureAuthor = Text(n->tablatureAuthor),
            tablatureInfor = Text(n->tablatureInfor),
            tempo = n->tempo,
            key = n->key,
            lyrics = Words(n->lyrics),
            velocita = n->velocita,
            trackRenderArr = new TrackRender[n->trackNum],
        };
        // The array has trackNum entries whatever is asked for, so a track keeps its index. With
        // three tracks and [1] given, entries 0 and 2 stay default; an empty list fills none.
        for (int i = 0; i < n->trackNum; i++)
            if (showTrackIndexArr == null || Array.IndexOf(showTrackIndexArr, i) >= 0)
                score.trackRenderArr[i] = convertTrackRender((IntPtr)(n->trackRenderArr + i), isExcavate);
        return score;
    }

    static TrackRender convertTrackRender(IntPtr ptr, bool isExcavate)
    {
        if (ptr == 0) return default;
        var n = (BGTParse_Internal.TrackRender*)ptr;
        // convertBeatRender and convertChordRender use this as the length of their fret and finger
        // arrays. A track with four strings still reads six entries, one with seven reads seven,
        // and the engine's arrays must be that long. The value holds until the next track replaces
        // it, so tracks must not be converted at the same time.
        curTrackStringNum = Math.Max(6, n->stringNum);
        var track = new TrackRender
        {
            hasChord = n->hasChord,
            majorTempo = n->majorTempo,
            minUnitDuration = n->minUnitDuration,
            totalWidth = n->totalWidth,
            strYArr = Run(n->strYArr, n->stringNum),
            yArr = Run(n->yArr, n->stringNum),
            name = Text(n->name),
            instrument = n->instrument,
            preset = n->preset,
            bank = n->bank,
            volume = n->volume,
            stringNum = n->stringNum,
            port = n->port,
            channel = n->channel,
            channelE = n->channelE,
            capo = n->capo,
            tuneArr = Run(n->tuneArr, n->stringNum),
            part = n->part,
            _adKey = n->_adKey,
            flag1 = n->flag1,
            data1 = Run(n->data1, n->beatRenderLength),
            emptyMeasureLength = n->emptyMeasureLength,
            monoMeasureLength = n->monoMeasureLength,
            chordMeasureLength = n->chordMeasureLength,
            rsMeasureLength = n->rsMeasureLength,
            validBeatLength = n->validBeatLength,
            standardBeatLength = n->standardBeatLength,
            resolveMeasureLength = n->resolveMeasureLength,
            strokeMeasureLength = n->strokeMeasureLength,
            resolveMixMeasureLength = n->resolveMixMeasureLength,
            strokeMixMeasureLength = n->strokeMixMeasureLength,
            voiceNum = n->voiceNum,
            voiceIndexArr = Run(n->voiceIndexArr, n->voiceNum),
            trackIndex = n->trackIndex,
            voiceIndex = n->voiceIndex,
        };
        // One or the other: the fields of the part that is left out keep their defaults, null for
        // arrays and 0 for lengths, so a reader has to know the mode the track was converted with.
        if (isExcavate) CopyAnalysis(ref track, n);
        else CopyNotation(ref track, n);
        return track;
    }

    /// <summary>
    /// Arrays of one group run side by side: entry i of widths, offsets and times belongs to entry
    /// i of the render array. An array added here needs the count of its own group, or it is cut
    /// short or read past its end.
    /// </summary>
    static void CopyNotation(ref TrackRender track, BGTParse_Internal.TrackRender* n)
    {
        track.beatRenderArr = Records(n->beatRenderArr, n->beatRenderLength, convertBeatRender);
        track.beatRenderLength = n->beatRenderLength;
        track.beatWidthArr = Run(n->beatWidthArr, n->beatRenderLength);
        track.beatWidthOffsetArr = Run(n->beatWidthOffsetArr, n->beatRenderLength);
        track.beatTimeArr = Run(n->beatTimeArr, n->beatRenderLength);
        track.beatTimeOffsetArr = Run(n->beatTimeOffsetArr, n->beatRenderLength);
        track.chordRenderArr = Records(n->chordRenderArr, n->chordRenderLength, convertChordRender);
        track.chordRenderLength = n->chordRenderLength;
        track.chordWidthArr = Run(n->chordWidthArr, n->chordRenderLength);
        track.chordWidthOffsetArr = Run(n->chordWidthOffsetArr, n->chordRenderLength);
        // Copied byte for byte, so OctaveABRender has to match the native record field for field.
        // The same goes for the crescendo, let-ring, vibrato, trill and torus records below.
        track.octaveABRenderArr = Run<OctaveABRender>(n->octaveABRenderArr, n->octaveABRenderLength);
        track.octaveABRenderLength = n->octaveABRenderLength;
        track.octaveABWidthArr = Run(n->octaveABWidthArr, n->octaveABRenderLength);
        track.octaveABWidthOffsetArr = Run(n->octaveABWidthOffsetArr, n->octaveABRenderLength);
        track.hasOctaveAB = n->hasOctaveAB;
        track.crescendoRenderArr = Run<CrescendoRender>(n->crescendoRenderArr, n->crescendoRenderLength);
        track.crescendoRenderLength = n->crescendoRenderLength;
        track.crescendoWidthArr = Run(n->crescendoWidthArr, n->crescendoRenderLength);
        track.crescendoWidthOffsetArr = Run(n->crescendoWidthOffsetArr, n->crescendoRenderLength);
        track.hasCrescendo = n->hasCrescendo;
        track.letRingRenderArr = Run<LetRingRender>(n->letRingRenderArr, n->letRingRenderLength);
        track.letRingRenderLength = n->letRingRenderLength;
        track.letRingWidthArr = Run(n->letRingWidthArr, n->letRingRenderLength);
        track.letRingWidthOffsetArr = Run(n->letRingWidthOffsetArr, n->letRingRenderLength);
        track.hasLetRing = n->hasLetRing;
        track.vibratoRenderArr = Run<VibratoRender>(n->vibratoRenderArr, n->vibratoRenderLength);
        track.vibratoRenderLength = n->vibratoRenderLength;
        track.vibratoWidthArr = Run(n->vibratoWidthArr, n->vibratoRenderLength);
        track.vibratoWidthOffsetArr = Run(n->vibratoWidthOffsetArr, n->vibratoRenderLength);
        track.hasLetVibrato = n->hasLetVibrato;
        track.trillRenderArr = Run<TrillRender>(n->trillRenderArr, n->trillRenderLength);
        track.trillRenderLength = n->trillRenderLength;
        track.trillWidthArr = Run(n->trillWidthArr, n->trillRenderLength);
        track.trillWidthOffsetArr = Run(n->trillWidthOffsetArr, n->trillRenderLength);
        track.hasTrill = n->hasTrill;
        track.torusRenderArr = Run<TorusRender>(n->torusRenderArr, n->torusRenderLength);
        track.torusRenderLength = n->torusRenderLength;
        track.torusWidthArr = Run(n->torusWidthArr, n->torusRenderLength);
        track.torusWidthOffsetArr = Run(n->torusWidthOffsetArr, n->torusRenderLength);
        track.hasTorus = n->hasTorus;
        // Not a plain copy like the groups above, as each entry points to its text.
        track.lyricsRenderArr = Records(n->lyricsRenderArr, n->lyricsRenderLength, convertLyricsRender);
        track.lyricsRenderLength = n->lyricsRenderLength;
        track.lyricsWidthArr = Run(n->lyricsWidthArr, n->lyricsRenderLength);
        track.lyricsWidthOffsetArr = Run(n->lyricsWidthOffsetArr, n->lyricsRenderLength);
        // Each measure converts beats of its own, apart from the track's list above, so a change
        // to a beat in one list does not show in the other.
        track.measureRenderArr = Records(n->measureRenderArr, n->measureRenderLength, convertMeasureRender);
        track.measureRenderLength = n->measureRenderLength;
        track.measureWidthArr = Run(n->measureWidthArr, n->measureRenderLength);
        track.measureWidthOffsetArr = Run(n->measureWidthOffsetArr, n->measureRenderLength);
        track.multipleLength = n->multipleLength;
        track.multipleIndexArr = Run(n->multipleIndexArr, n->multipleLength);
        track.microBeatRenderLength = n->microBeatRenderLength;
        track.microBeatWidthArr = Run(n->microBeatWidthArr, n->microBeatRenderLength);
        track.microBeatWidthOffsetArr = Run(n->microBeatWidthOffsetArr, n->microBeatRenderLength);
        track.microBeatTimeArr = Run(n->microBeatTimeArr, n->microBeatRenderLength);
        track.microBeatTimeOffsetArr = Run(n->microBeatTimeOffsetArr, n->microBeatRenderLength);
        track.microBeatIndexArrArr = Rows(n->microBeatIndexArrArr, n->microBeatIndexLenArr, n->microBeatRenderLength);
        track.microBeatIndexLenArr = Run(n->microBeatIndexLenArr, n->microBeatRenderLength);
        track.tempoRenderLength = n->tempoRenderLength;
        track.tempoWidthOffsetArr = Run(n->tempoWidthOffsetArr, n->tempoRenderLength);
    }

    /// <summary>
    /// Resolve and stroke data have the same shape: index ranges as starts and ends, then groups by
    /// rhythm, then groups by type.
    /// </summary>
    static void CopyAnalysis(ref TrackRender track, BGTParse_Internal.TrackRender* n)
    {
        track.resolveIndexStartArr = Run(n->resolveIndexStartArr, n->resolveIndexLen);
        track.resolveIndexEndArr = Run(n->resolveIndexEndArr, n->resolveIndexLen);
        track.resolveIndexLen = n->resolveIndexLen;
        track.strokeIndexStartArr = Run(n->strokeIndexStartArr, n->strokeIndexLen);
        track.strokeIndexEndArr = Run(n->strokeIndexEndArr, n->strokeIndexLen);
        track.strokeIndexLen = n->strokeIndexLen;
        track.resolveRhythmIndexArr = Run(n->resolveRhythmIndexArr, n->resolveRhythmLen);
        // Group i lists resolveRhythmCountArr[i] indices: counts of 3 and 2 give a row of three
        // and a row of two. A count of 0 gives a null row.
        track.resolveRhythmIndexArrArr = Rows(n->resolveRhythmIndexArrArr, n->resolveRhythmCountArr, n->resolveRhythmLen);
        track.resolveRhythmCountArr = Run(n->resolveRhythmCountArr, n->resolveRhythmLen);
        track.resolveRhythmLen = n->resolveRhythmLen;
        track.strokeRhythmIndexArr = Run(n->strokeRhythmIndexArr, n->strokeRhythmLen);
        track.strokeRhythmIndexArrArr = Rows(n->strokeRhythmIndexArrArr, n->strokeRhythmCountArr, n->strokeRhythmLen);
        track.strokeRhythmCountArr = Run(n->strokeRhythmCountArr, n->strokeRhythmLen);
        track.strokeRhythmLen = n->strokeRhythmLen;
        track.resolveTypeIndexArr = Run(n->resolveTypeIndexArr, n->resolveTypeLen);
        track.resolveTypeIndexArrArr = Rows(n->resolveTypeIndexArrArr, n->resolveTypeCountArr, n->resolveTypeLen);
        track.resolveTypeCountArr = Run(n->resolveTypeCountArr, n->resolveTypeLen);
        track.resolveTypeLen = n->resolveTypeLen;
        track.strokeTypeIndexArr = Run(n->strokeTypeIndexArr, n->strokeTypeLen);
        track.strokeTypeIndexArrArr = Rows(n->strokeTypeIndexArrArr, n->strokeTypeCountArr, n->strokeTypeLen);
        track.strokeTypeCountArr = Run(n->strokeTypeCountArr, n->strokeTypeLen);
        track.strokeTypeLen = n->strokeTypeLen;
        // One time for each rhythm group, hence the rhythm length and not that of the types.
        track.resolveRhythmMinTimeArr = Run(n->resolveRhythmMinTimeArr, n->resolveRhythmLen);
        track.strokeRhythmMinTimeArr = Run(n->strokeRhythmMinTimeArr, n->strokeRhythmLen);
    }

    static MeasureRender convertMeasureRender(IntPtr ptr)
    {
        if (ptr == 0) return default;
        var n = (BGTParse_Internal.MeasureRender*)ptr;
        MeasureRender measure = default;
        // Brings the fields that both records have in common; the lines below add what lies behind
        // pointers, which needs a length.
        SharedFields.Copy(n, ref measure);
        // One fewer than the numerator: 4 gives three entries, 1 gives none and so null.
        measure.alterSplitPointArr = Run(n->alterSplitPointArr, n->numerator - 1);
        measure.borderSplitPointArr = Run(n->borderSplitPointArr, 2);
        measure.lineGroupArr = Run(n->lineGroupArr, n->lineGroupLength);
        measure.lineGroupTypeArr = Run(n->lineGroupTypeArr, n->lineGroupTypeLength);
        measure.lineGroupTypeIndexArrArr = Rows(n->lineGroupTypeIndexArrArr, n->lineGroupTypeIndexLenArr, n->lineGroupTypeLength);
        measure.lineGroupTypeIndexLenArr = Run(n->lineGroupTypeIndexLenArr, n->lineGroupTypeLength);
        measure.standGroupArr = Run(n->standGroupArr, n->standGroupLength);
        measure.startIndexArr = Run(n->startIndexArr, n->startIndexLength);
        measure.tupletArr = Run(n->tupletArr, n->tupletLength);
        measure.tupletIndexArr = Run(n->tupletIndexArr, n->tupletLength);
        measure.tupletCountArr = Run(n->tupletCountArr, n->tupletLength);
        // Here length counts the beats of the measure: these four arrays, the beats and their
        // widths and times have one entry for each.
        measure.numArr = Run(n->numArr, n->length);
        measure.denArr = Run(n->denArr, n->length);
        measure.durationArr = Run(n->durationArr, n->length);
        measure.directionArr = Run(n->directionArr, n->length);
        measure.alternateNumArr = Run(n->alternateNumArr, n->alternateNumLength);
        measure.jumpStartArr = Run(n->jumpStartArr, n->jumpStartLength);
        measure.jumpEndArr = Run(n->jumpEndArr, n->jumpEndLength);
        measure.gameValueArr1 = Run(n->gameValueArr1, n->gameValueLen);
        measure.gameValueArr2 = Run(n->gameValueArr2, n->gameValueLen);
        measure.beatRenderArr = Records(n->beatRenderArr, n->length, convertBeatRender);
        measure.beatWidthArr = Run(n->beatWidthArr, n->length);
        measure.beatWidthOffsetArr = Run(n->beatWidthOffsetArr, n->length);
        measure.beatTimeArr = Run(n->beatTimeArr, n->length);
        measure.beatTimeOffsetArr = Run(n->beatTimeOffsetArr, n->length);
        // Voices are measure records themselves, so this leads back into convertMeasureRender. It
        // ends where a voice has no voices; a record that led back to itself would never end.
        measure.voiceArr = Records(n->voiceArr, n->voiceNum, convertMeasureRender1);
        measure.voiceIndexArr = Run(n->voiceIndexArr, n->voiceNum);
        return measure;
    }

    static MeasureRender1 convertMeasureRender1(IntPtr ptr)
    {
        if (ptr == 0) return default;
        var n = (BGTParse_Internal.MeasureRender*)ptr;
        MeasureRender measure = convertMeasureRender(ptr);
        MeasureRender1 voice = default;
        // Two sources, in this order: first the engine's record for plain values, then the
        // converted measure, whose arrays are already managed. Where both have a field, the second
        // copy wins.
        SharedFields.Copy(n, ref voice);
        SharedFields.Copy(ref measure, ref voice);
        voice.alternateNumArr = Wide(measure.alternateNumArr);
        voice.jumpStartArr = Wide(measure.jumpStartArr);
        voice.jumpEndArr = Wide(measure.jumpEndArr);
        // A voice has no voices of its own.
        voice.voiceNum = 0;
        return voice;
    }

    static BeatRender convertBeatRender(IntPtr ptr)
    {
        if (ptr == 0) return default;
        var n = (BGTParse_Internal.BeatRender*)ptr;
        BeatRender beat = default;
        // Has to come first: the assignments below replace some of what it brings, baseFret among
        // them.
        SharedFields.Copy(n, ref beat);
        // Only the chord symbol above the beat tells its fret.
        beat.baseFret = 0;
        beat.tremoloBarRender = convertBendRender((IntPtr)n->tremoloBarRender);
        // These notes lie in a row as records, while the next array reaches its notes through
        // pointers. Each array converts its notes separately, so a change in one does not show in
        // the other.
        beat.noteRenderArr = Records(n->noteRenderArr, n->length, convertNoteRender);
        beat.noteRenderLinearArr = Linked(n->noteRenderLinearArr, n->length);
        // A grace beat is a beat record too, so this comes back to convertBeatRender. A null
        // pointer gives the default and ends the recursion.
        beat.graceRender = convertBeatRender1((IntPtr)n->graceRender);
        beat.markName = Text(n->markName);
        beat.chordName = Text(n->chordName);
        beat.rawName = Text(n->rawName);
        beat.lyrics = Words(n->lyrics);
        beat.text = Text(n->text);
        // As long as the track has strings, six at least, not as long as the beat has notes.
        beat.fretArr = Run(n->fretArr, curTrackStringNum);
        beat.fingerArr = Run(n->fingerArr, curTrackStringNum);
        // Two numbers for each note, but one for pitch and dynamic: three notes give 6, 3 and 3
        // entries. With no notes all three are null.
        beat.soundArr = Run(n->soundArr, 2 * n->length);
        beat.pitchArr = Run(n->pitchArr, n->length);
        beat.dynamicArr = Run(n->dynamicArr, n->length);
        return beat;
    }

    /// <summary>
    /// BeatRender holds its grace beat as a field, and a struct cannot contain a field of its own
    /// type, hence BeatRender1. A null pointer needs no test here: convertBeatRender returns a
    /// default record, and copying that leaves the default.
    /// </summary>
    static BeatRender1 convertBeatRender1(IntPtr ptr)
    {
        BeatRender beat = convertBeatRender(ptr);
        BeatRender1 grace = default;
        SharedFields.Copy(ref beat, ref grace);
        return grace;
    }

    static NoteRender convertNoteRender(IntPtr ptr)
    {
        if (ptr == 0) return default;
        var n = (BGTParse_Internal.NoteRender*)ptr;
        NoteRender note = default;
        SharedFields.Copy(n, ref note);
        note.fingerArr = Run(n->fingerArr, 2);
        // Both are single records behind pointers; a missing one becomes a default record, not
        // null.
        note.graceRender = convertGraceRender((IntPtr)n->graceRender);
        note.bendRender = convertBendRender((IntPtr)n->bendRender);
        return note;
    }

    static ChordRender convertChordRender(IntPtr ptr)
    {
        if (ptr == 0) return default;
        var n = (BGTParse_Internal.ChordRender*)ptr;
        // baseFret is kept here, while convertBeatRender sets it to 0. Frets and fingers are as
        // long as curTrackStringNum says, so the track's value must be set by then.
        return new()
        {
            markName = Text(n->markName),
            baseFret = n->baseFret,
            fretArr = Run(n->fretArr, curTrackStringNum),
            fingerArr = Run(n->fingerArr, curTrackStringNum),
            chordRenderIndex = n->chordRenderIndex,
            beatRenderIndex = n->beatRenderIndex,
            chordOffsetWidth = n->chordOffsetWidth,
            chordWidth = n->chordWidth,
        };
    }

    static LyricsRender convertLyricsRender(IntPtr ptr)
    {
        if (ptr == 0) return default;
        var n = (BGTParse_Internal.LyricsRender*)ptr;
        // The text goes through Words, so twin+kle arrives as twin kle.
        return new()
        {
            data = Words(n->data),
            lyricsRenderIndex = n->lyricsRenderIndex,
            beatRenderIndex = n->beatRenderIndex,
            lyricsOffsetWidth = n->lyricsOffsetWidth,
            lyricsWidth = n->lyricsWidth,
        };
    }

    /// <summary>
    /// Unsafe.Read does not demand an unmanaged type, so the compiler would not object to a
    /// reference or another layout in GraceRender: its fields must match the native ones.
    /// </summary>
    static GraceRender convertGraceRender(IntPtr ptr) => ptr == 0 ? default : Unsafe.Read<GraceRender>((void*)ptr);
    /// <summary>
    /// Only the type is taken over, as a character; without a bend the record is the default.
    /// </summary>
    static BendRender convertBendRender(IntPtr ptr) =>
        ptr == 0 ? default : new() { type = (char)((BGTParse_Internal.BendRender*)ptr)->type };
}
