/*
 * Turns one laid-out track into page lines and supplies key texts and a ready-made beam grouping.
 * The layout first breaks measures into lines by their least width, then stretches each line's
 * beats to fill it, and last hands lyrics and chords the places of their beats. That order
 * matters, because lyrics and chords copy positions which the stretching step has just written.
 * Breaking and stretching share one width rule, measured in units per beat, so a line that was
 * judged to fit still fits once it is placed. Results go into the track's own arrays as well as
 * the returned lines.
 */
using com.quorble.BGT.structs;
using StageEngine;

namespace com.quorble.BGT;

/// <summary>One line of a page. Index ranges include their last entry and point into the track's arrays.</summary>
public struct LineRender
{
    public int lineIndex;
    /// <summary>
    /// offsetY is the sum of the heights of the lines above, so the first line has 0.
    /// </summary>
    public float lineHeight, lineWidth, offsetY;
    public int stringNum;
    /// <summary>The width unit before the least width is applied.</summary>
    public float beatBaseWidth;
    /// <summary>
    /// Chord and lyrics heights stay 0 on a line where no beat has them, so such a line takes less
    /// room.
    /// </summary>
    public float chordHeight, topHeight, bottomHeight, lyricsHeight;
    public int measureStartIndex, measureEndIndex, measureLength, beatStartIndex, beatEndIndex, beatLength;
    public int lyricsStartIndex, lyricsEndIndex, lyricsLength, chordStartIndex, chordEndIndex, chordLength;
}

/// <summary>Key texts, the usual beam groups, and the layout of one track into the lines of a page.</summary>
public static class BGTUtil
{
    const float FirstChordWidth = 50, ChordHeight = 115, LyricsHeight = 40, EffectHeight = 40, StringsBottom = 20, FirstLineExtra = 100;

    /// <summary>
    /// Built on the first call of GetKeyName and kept from then on.
    /// </summary>
    static Dictionary<string, string> keyNameMap;

    /// <summary>
    /// Majors with sharps sit at 20 to 27 and with flats at -21 to -27; minors use 10 to 17 and -11
    /// to -17. So 22 gives "1=D", -11 gives "1=Dm", and a key outside these ranges gives an empty
    /// text.
    /// </summary>
    public static string GetKeyName(int key)
    {
        if (keyNameMap == null)
        {
            keyNameMap = [];
            string[] sharps = ["C", "G", "D", "A", "E", "B", "F#", "C#"], flats = ["F", "Bb", "Eb", "Ab", "Db", "Gb", "Cb"];
            string[] minorSharps = ["A", "E", "B", "F#", "C#", "G#", "D#", "A#"], minorFlats = ["D", "G", "C", "F", "Bb", "Eb", "Ab"];
            for (int i = 0; i < 8; i++)
            {
                keyNameMap[$"{20 + i}"] = "1=" + sharps[i];
                keyNameMap[$"{10 + i}"] = $"1={minorSharps[i]}m";
                // The flat lists have seven entries and the sharp lists eight, so the last round
                // must stop before indexing them.
                if (i == 7) continue;
                keyNameMap[$"{-21 - i}"] = "1=" + flats[i];
                keyNameMap[$"{-11 - i}"] = $"1={minorFlats[i]}m";
            }
        }
        return keyNameMap.GetValueOrDefault($"{key}", "");
    }

    /// <summary>Beams eighths in halves of the measure where both beats are made of them.</summary>
    public static int[] standardGroupCallback1(int[] numArr, int[] denArr, int[] emptyArr, int length, int num, int den, out int outLen)
    {
        Platform.Log(LogKind.Log, "use BGTUtil_standardGroupCallback1 ");
        outLen = 0;
        if ((num, den) == (2, 4))
        {
            // Decided by the number of notes alone: four notes make one group of two beats, any
            // other number two groups of one. The second entry is surplus when outLen is 1.
            outLen = length == 4 ? 1 : 2;
            return [length == 4 ? 2 : 1, 1];
        }
        // Other metres answer null with outLen still 0.
        if ((num, den) != (4, 4)) return null;

        int[] groups = [1, 1, 1, 1];
        outLen = 4;
        // Both checks below read four notes from each end, which needs at least four.
        if (length < 4) return groups;
        bool AreEighths(int from) => Enumerable.Range(from, 4).All(i => numArr[i] * 8 == denArr[i]);
        if (AreEighths(0)) { groups[0] = 2; outLen = 3; }
        // The slot for the second half depends on the first. If the first half was joined the
        // groups read [2, 2] with outLen 2; if not, they read [1, 1, 2] with outLen 3. Entries
        // beyond outLen are leftovers.
        if (AreEighths(length - 4)) { groups[groups[0] == 2 ? 1 : 2] = 2; outLen--; }
        return groups;
    }

    /// <summary>
    /// Compares by cross-multiplying, which avoids rounding: 2/4 and 1/2 give 2 * 2 == 4 * 1, so
    /// the answer is 1.
    /// </summary>
    public static int duration_isEqual(int num1, int den1, int num2, int den2) => num1 * den2 == den1 * num2 ? 1 : 0;

    public static MusicScoreRender layoutMusicScoreRenderToVertical(
        MusicScoreRender msRender, RenderInfor renderInfor, out LineRender[] outLineRenderArr, bool playMode, int trackIndex)
    {
        // The score is returned as it came in, but the chosen track's beats, measures, lyrics and
        // chords now carry new positions, so laying out again overwrites the earlier ones.
        outLineRenderArr = layoutBeatsWithTrackRendere(
            renderInfor, msRender.trackRenderArr[trackIndex], renderInfor.baseWidth, renderInfor.baseNoteWidth,
            renderInfor.detMargin, playMode);
        return msRender;
    }

    /// <summary>Writes the new widths and places into the track's own arrays.</summary>
    internal static LineRender[] layoutBeatsWithTrackRendere(
        RenderInfor renderInfor, TrackRender trackRender, float maxLineWidth, float minNoteWidth, float margin,
        bool playMode)
    {
        if (trackRender.beatRenderArr == null || trackRender.measureRenderArr == null) return [];

        LineRender[] lines = BreakLines(renderInfor, trackRender, maxLineWidth, minNoteWidth, margin, playMode);
        Platform.Log(LogKind.Log, "lineIndex=" + (lines.Length - 1));
        float y = 0;
        for (int i = 0; i < lines.Length; i++)
        {
            // Needs the heights of the lines above, which PlaceLine works out, so lines are
            // handled from top to bottom.
            lines[i].offsetY = y;
            PlaceLine(ref lines[i], renderInfor, trackRender, maxLineWidth, minNoteWidth, margin, playMode);
            y += lines[i].lineHeight;
        }
        PlaceLyrics(trackRender, lines);
        PlaceChords(trackRender, lines);
        return lines;
    }

    /// <summary>A chord without a name is drawn too; its name is then empty.</summary>
    static bool HasChord(in BeatRender beat) => beat.chordName != null;

    /// <summary>
    /// Fills each line with as many whole measures as fit at the least note width. With a limit of
    /// 500, a margin of 20, a note width of 20 and measures of four plain quarters (4 * 1.5 * 20 =
    /// 120), four measures reach exactly 500 and stay together; a fifth would make 620 and starts
    /// the next line.
    /// </summary>
    static LineRender[] BreakLines(RenderInfor paper, TrackRender track, float maxLineWidth, float minNoteWidth, float margin,
        bool playMode)
    {
        var (beats, measures) = (track.beatRenderArr, track.measureRenderArr);
        var lines = new List<LineRender>();
        int firstMeasure = 0;
        while (firstMeasure < measures.Length)
        {
            int end = firstMeasure;
            float width = margin;
            for (int m = firstMeasure; m < measures.Length; m++)
            {
                int first = measures[m].beatOffsetLength;
                // Only the very first beat of the track gets this extra room, and PlaceLine has to
                // allow for it in the same way.
                if (m == 0 && HasChord(beats[0])) width += FirstChordWidth;
                for (int b = first; b < first + measures[m].length; b++)
                    width += calBeatWidthScale(beats[b], beats, playMode) * minNoteWidth;
                if (width > maxLineWidth)
                {
                    // The measure that overflows is left for the next line, unless it is the only
                    // one. Then it gets a line to itself although it is too wide, as otherwise the
                    // outer loop would never move on.
                    if (m > firstMeasure) break;
                    Platform.Log(LogKind.Log, $"只有一节还超宽了。。 measureRenderIndex={m} lineIndex={lines.Count}");
                    end = m;
                    break;
                }
                end = m;
            }
            // A measure's beatOffsetLength is the index of its first beat in the track, so offset
            // plus length minus one is its last.
            int firstBeat = measures[firstMeasure].beatOffsetLength, lastBeat = measures[end].beatOffsetLength + measures[end].length - 1;
            // The lyrics indexes start at -1 and stay so, with length 0, on a line that receives
            // no lyrics.
            lines.Add(new()
            {
                lineIndex = lines.Count,
                topHeight = paper.top,
                bottomHeight = paper.bottom,
                measureStartIndex = firstMeasure,
                measureEndIndex = end,
                measureLength = end - firstMeasure + 1,
                beatStartIndex = firstBeat,
                beatEndIndex = lastBeat,
                beatLength = lastBeat - firstBeat + 1,
                lyricsStartIndex = -1,
                lyricsEndIndex = -1,
            });
            firstMeasure = end + 1;
        }
        return [.. lines];
    }

    /// <summary>
    /// Goes over the beats twice: first to add up units and find which extra heights the line
    /// needs, then to give each beat its width and place, which requires the finished sum.
    /// </summary>
    static void PlaceLine(ref LineRender line, RenderInfor paper, TrackRender track, float maxLineWidth, float minNoteWidth,
        float margin, bool playMode)
    {
        var (beats, measures) = (track.beatRenderArr, track.measureRenderArr);
        float units = 0;
        for (int i = line.beatStartIndex; i <= line.beatEndIndex; i++)
        {
            units += calBeatWidthScale(beats[i], beats, playMode);
            // Once the height has been raised the comparison fails, so the remaining beats skip
            // the costlier check.
            if (line.topHeight == paper.top && checkTopEffect(beats[i], beats)) line.topHeight = paper.top + EffectHeight;
            if (HasChord(beats[i])) line.chordHeight = ChordHeight;
            if (!string.IsNullOrEmpty(beats[i].lyrics)) line.lyricsHeight = LyricsHeight;
        }
        line.stringNum = track.stringNum;
        line.bottomHeight = paper.bottom + StringsBottom;

        float extra = line.lineIndex == 0 && HasChord(beats[0]) ? FirstChordWidth : 0;
        // Spreads the usable width over all units. With a limit of 500, a margin of 20 and two
        // measures of four plain quarters, 480 / 12 gives 40 per unit, so each quarter becomes 60
        // wide.
        line.beatBaseWidth = (maxLineWidth - margin - extra) / units;
        // The least width wins when a lone measure is too wide, and the line then runs past the
        // limit. x counts from the start of the line, inMeasure from the start of the measure, and
        // total adds up finished measures.
        float unit = Math.Max(line.beatBaseWidth, minNoteWidth), x = margin, inMeasure = margin, total = 0;
        for (int i = line.beatStartIndex; i <= line.beatEndIndex; i++)
        {
            ref BeatRender beat = ref beats[i];
            // The first measure of a line takes the margin into its own width, so measure widths
            // add up to the line width. The reset must come before the chord room is added below.
            if (beat.beatInMeasureIndex == 0) inMeasure = i == line.beatStartIndex ? margin : 0;
            if (i == 0) { x += extra; inMeasure += extra; }
            beat.beatWidth = unit * calBeatWidthScale(beat, beats, playMode);
            beat.beatOffsetWidth = x;
            beat.beatOffsetMeasureWidth = inMeasure;
            inMeasure += beat.beatWidth;
            x += beat.beatWidth;

            ref MeasureRender measure = ref measures[beat.measureRenderIndex];
            // True except on the last beat of a measure, where the running width is complete and
            // can be stored.
            if (measure.beatOffsetLength + measure.length != i + 1) continue;
            measure.measureWidth = inMeasure;
            measure.measureOffsetWidth = total;
            total += inMeasure;
        }
        line.lineWidth = x;
        line.lineHeight =
            line.chordHeight
            + line.lyricsHeight
            + line.bottomHeight
            + line.topHeight
            + paper.detMargin
            + paper.spaceHeight * track.stringNum
            + (line.lineIndex == 0 ? FirstLineExtra : 0);
    }

    /// <summary>
    /// Copies each lyric's place and width from its beat, so PlaceLine must have run for all lines
    /// before.
    /// </summary>
    static void PlaceLyrics(TrackRender track, LineRender[] lines)
    {
        int Place(int i)
        {
            ref LyricsRender lyric = ref track.lyricsRenderArr[i];
            BeatRender beat = track.beatRenderArr[lyric.beatRenderIndex];
            (lyric.lyricsOffsetWidth, lyric.lyricsWidth) = (beat.beatOffsetWidth, beat.beatWidth);
            return beat.measureRenderIndex;
        }
        Share(lines, track.lyricsRenderLength, Place, (ref LineRender line, int first, int last) =>
            (line.lyricsStartIndex, line.lyricsEndIndex, line.lyricsLength) = (first, last, last - first + 1));
    }

    static void PlaceChords(TrackRender track, LineRender[] lines)
    {
        int Place(int i)
        {
            ref ChordRender chord = ref track.chordRenderArr[i];
            BeatRender beat = track.beatRenderArr[chord.beatRenderIndex];
            (chord.chordOffsetWidth, chord.chordWidth) = (beat.beatOffsetWidth, beat.beatWidth);
            return beat.measureRenderIndex;
        }
        Share(lines, track.chordRenderLength, Place, (ref LineRender line, int first, int last) =>
            (line.chordStartIndex, line.chordEndIndex, line.chordLength) = (first, last, last - first + 1));
    }

    delegate void TakeRun(ref LineRender line, int first, int last);

    /// <summary>Tells each line which marks above or below the beats are its own.</summary>
    /// <param name="measureOf">Puts a mark to its beat and answers with the measure.</param>
    static void Share(LineRender[] lines, int count, Func<int, int> measureOf, TakeRun take)
    {
        // The search resumes at the line of the previous mark, so marks must come in ascending
        // measure order.
        int before = 0, first = 0;
        for (int i = 0; i < count; i++)
        {
            int line = lineIndexOfMeasureRenderIndex(lines, measureOf(i), before);
            if (line < 0) continue;
            if (line != before) first = i;
            take(ref lines[line], first, i);
            before = line;
        }
    }

    /// <summary>Width of a beat in units.</summary>
    internal static float calBeatWidthScale(in BeatRender beatRender, BeatRender[] beatRenderArr, bool playMode)
    {
        // In play mode width follows the note value alone, and lyrics and chords do not widen a
        // beat.
        if (playMode) return beatRender.duration switch { 1 => 8, 2 => 4, 4 => 2, 8 or 16 or 32 or 64 => 1, _ => 1.2f };

        float scale = beatRender.duration switch { 1 => 4, 2 => 2.5f, 4 => 1.5f, 64 => 1, _ => 1.2f };
        // Empty beats replace the scale chosen above with a narrower or equal one: a quarter drops
        // from 1.5 to 1.2.
        if (beatRender.isEmpty == 1)
            scale = beatRender.duration switch
            {
                1 => 2,
                64 when string.IsNullOrEmpty(beatRender.lyrics) => 1,
                _ => 1.2f,
            };
        // Lyrics and chords can only widen. A quarter with a four-letter lyric goes from 1.5 to 2.
        if (!string.IsNullOrEmpty(beatRender.lyrics)) scale = Math.Max(scale, calLyricsWidth(beatRender.lyrics));
        int next = beatRender.beatRenderIndex + 1;
        // Two neighbouring beats with chords need room for the first name. This relies on
        // beatRenderIndex being the beat's own position in the array.
        if (HasChord(beatRender) && next < beatRenderArr.Length && HasChord(beatRenderArr[next])) scale = Math.Max(scale, 2.2f);
        return scale;
    }

    /// <summary>Whether bends, slides or hammer-ons on the first string need room above it.</summary>
    internal static bool checkTopEffect(in BeatRender beatRender, BeatRender[] beatRenderArr)
    {
        if (beatRender.isEmpty == 1 || beatRender.noteRenderArr == null) return false;
        foreach (NoteRender note in beatRender.noteRenderArr)
        {
            if (note.index != 0) continue;
            if (note.bendRender.type != 0) return true;
            // A bend is enough by itself, but a slide or hammer-on counts only if the next beat
            // has a note on the same string at another fret. On the track's last beat it therefore
            // gives false.
            if (note.slide == 0 && note.isHammerOnOrPullOff == 0) continue;

            int next = beatRender.beatRenderIndex + 1;
            NoteRender[] following = next < beatRenderArr.Length ? beatRenderArr[next].noteRenderArr : null;
            return following != null && following.Any(n => n.index == 0 && n.fret != note.fret);
        }
        return false;
    }

    /// <summary>A Chinese character takes as much as three Latin letters.</summary>
    internal static int calLyricsWidth(string lyrics) => lyrics.Length == 1 ? 1 : (lyrics.Sum(c => c < 128 ? 1 : 3) + 2) / 3;

    /// <summary>
    /// Searches forward only, from lastLineIndex on. A measure on an earlier line or on none gives
    /// -1, and Share then skips the mark.
    /// </summary>
    internal static int lineIndexOfMeasureRenderIndex(LineRender[] lineRenderArr, int measureRenderIndex, int lastLineIndex)
    {
        for (int i = lastLineIndex; i < lineRenderArr.Length; i++)
            if (measureRenderIndex >= lineRenderArr[i].measureStartIndex
                && measureRenderIndex <= lineRenderArr[i].measureEndIndex)
                return i;
        return -1;
    }
}
