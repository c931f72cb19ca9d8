/*
 * Lays out the requested tracks of a played score as linked unmanaged records with positions,
 * times, beams and tuplets. The constructor drops unusable track numbers and builds the grid of
 * columns; WriteScore then fills the head of the result, the columns and pulses that the tracks
 * share, and one record for each requested track. From there WriteTrack goes through the measures
 * in order, WriteMeasure writes the main beats and then the further voices, and WriteBeats places
 * the beats. The records take their memory from the arena that the caller passes in, and a new
 * instance serves each call of Write.
 */
using com.quorble.BGT.structs;
using static com.quorble.BGT.BGTParse_Internal;

namespace MusicEngine.Scores;

/// <summary>What a layout is asked for. Lengths are canvas units.</summary>
public sealed class LayoutRequest
{
    /// <summary>
    /// Indexes into the document's tracks. Numbers outside the document and repeated numbers are
    /// dropped, and the order given here is kept.
    /// </summary>
    public int[] Tracks = [0];
    /// <summary>An entry below 0 hides that further voice; null shows all.</summary>
    public int[] Voices;
    /// <summary>
    /// SpaceHeight is the distance between two neighbouring staff lines. A NoteWidth of 0 or less
    /// is replaced by 40 when the grid is built.
    /// </summary>
    public float SpaceHeight = 15, NoteWidth = 40;
    /// <summary>Width of a line; 0 or less for one endless line.</summary>
    public float LineWidth = -1;
    /// <summary>Staff positions of drum sounds, by program.</summary>
    public Dictionary<int, DrumStaff> Drums = [];
}

/// <summary>Where the sounds of a drum kit stand, by MIDI pitch.</summary>
public sealed class DrumStaff
{
    /// <summary>
    /// Takes the place of the track's string count when the program has an entry in Drums.
    /// </summary>
    public int Lines = 5;
    public Dictionary<int, int> Positions = [];
}

/// <summary>
/// Writes a score as the records that the notation and the games read: heights from the bottom staff line, times in seconds.
/// </summary>
public sealed unsafe partial class ScoreLayout
{
    readonly PlayedScore score;
    readonly LayoutRequest request;
    readonly NativeArena memory;
    readonly LayoutGrid grid;
    /// <summary>
    /// Document indexes of the tracks to write, not positions in the request. The array beatsBefore
    /// in WriteSteps runs parallel to it.
    /// </summary>
    readonly int[] tracks;
    /// <summary>
    /// Number of the next beam group. It runs on through all measures, voices and tracks, so no two
    /// groups of one layout share a number.
    /// </summary>
    int groupCount;

    ScoreLayout(PlayedScore score, LayoutRequest request, NativeArena memory)
    {
        (this.score, this.request, this.memory) = (score, request, memory);
        tracks = request.Tracks.Where(t => t >= 0 && t < score.Document.Tracks.Count).Distinct().ToArray();
        grid = new(score, tracks, IsShown, request.NoteWidth > 0 ? request.NoteWidth : 40, request.LineWidth, request.SpaceHeight);
    }

    /// <summary>
    /// The number counts the further voices from 0, so the main beats of a bar cannot be hidden.
    /// With Voices = [0, -1] the second further voice is hidden, while the first, and any from the
    /// third on, are shown.
    /// </summary>
    bool IsShown(int voice) => request.Voices == null || voice >= request.Voices.Length || request.Voices[voice] >= 0;

    /// <summary>
    /// The result holds pointers into the given arena, so it can be read only as long as that
    /// memory is kept.
    /// </summary>
    public static void Write(PlayedScore score, LayoutRequest request, NativeArena memory, MusicScoreRender* result) =>
        new ScoreLayout(score, request, memory).WriteScore(result);

    void WriteScore(MusicScoreRender* result)
    {
        var document = score.Document;
        // Tempo and key of the whole score come from the first measure, so the document must have
        // at least one.
        var first = document.Measures[0];
        *result = new()
        {
            indexArr = memory.Copy<int>(tracks),
            indexLength = tracks.Length,
            trackNum = document.Tracks.Count,
            trackLength = tracks.Length,
            measureRenderLength = score.Measures.Count,
            measureInforLength = document.Measures.Count,
            totalTime = (float)score.Seconds,
            totalWidth = grid.TotalWidth,
            lyricsTrackIndex = document.LyricsTrack,
            tempo = first.Tempo,
            key = (sbyte)first.Key,
            speed = 1,
            lyrics = memory.Text(document.Lyrics),
            title = memory.Text(document.Title),
            subtitle = memory.Text(document.Subtitle),
            interpret = memory.Text(document.Interpreter),
            album = memory.Text(document.Album),
            author = memory.Text(document.Author),
            copyright = memory.Text(document.Copyright),
            tablatureAuthor = memory.Text(document.TabAuthor),
            tablatureInfor = memory.Text(document.Info),
            trackRenderArr = memory.New<TrackRender>(document.Tracks.Count),
        };

        // Assigning the struct below copies its pointers, so the tracks read the same step and
        // pulse arrays. The pulses must therefore be in it before the loop, and each track must
        // get its copy before WriteTrack adds its own fields.
        var shared = WriteSteps();
        WritePulses(&shared);
        foreach (int track in tracks)
        {
            // The array has a place for each track of the document and is indexed by document
            // number. With three tracks and a request for [2], only entry 2 is filled, and
            // indexArr tells readers so.
            result->trackRenderArr[track] = shared;
            WriteTrack(&result->trackRenderArr[track], track);
        }
    }

    /// <summary>The columns that all tracks share, each with the beats that start in it.</summary>
    TrackRender WriteSteps()
    {
        int count = grid.StepCount;
        var render = new TrackRender
        {
            microBeatRenderLength = count,
            microBeatWidthArr = memory.New<float>(count),
            microBeatWidthOffsetArr = memory.New<float>(count),
            microBeatTimeArr = memory.New<float>(count),
            microBeatTimeOffsetArr = memory.New<float>(count),
            microBeatIndexArrArr = memory.NewPointers<int>(count),
            microBeatIndexLenArr = memory.New<int>(count),
            multipleLength = grid.LineStarts.Count,
            multipleIndexArr = memory.Copy<int>(grid.LineStarts.ToArray()),
            totalWidth = grid.TotalWidth,
        };
        // For each requested track, how many main beats its earlier measures hold. This gives main
        // beats the same index over the whole score as they get in beatRenderArr.
        var beatsBefore = new int[tracks.Length];
        // For each step of the current measure, a flat list of threes: track, voice and beat
        // index. Voice 0 stands for the main beats and v + 1 for further voice v. The lists are
        // cleared and used again for each measure, which works because their content is copied
        // into the arena first.
        var triples = new List<int>[64];
        for (int m = 0; m < grid.Columns.Length; m++)
        {
            var (column, measure) = (grid.Columns[m], score.Measures[m]);
            int steps = column.Starts.Length;
            if (triples.Length < steps) Array.Resize(ref triples, steps * 2);
            for (int i = 0; i < steps; i++) (triples[i] ??= []).Clear();

            for (int t = 0; t < tracks.Length; t++)
            {
                var bar = score.BarOf(tracks[t], measure);
                Collect(tracks[t], 0, bar.Beats, beatsBefore[t]);
                // Further voices start from 0 in each measure, since WriteMeasure gives each of
                // them its own arrays; only the main beats are numbered through the score.
                for (int v = 0; v < bar.Voices.Count; v++) if (IsShown(v)) Collect(tracks[t], v + 1, bar.Voices[v], 0);
                beatsBefore[t] += bar.Beats.Count;
            }

            for (int i = 0; i < steps; i++)
            {
                int step = column.FirstStep + i;
                // A step lasts until the next one starts, and the last step until the end of the
                // measure, whatever the lengths of the beats that start in it.
                long end = i + 1 < steps ? column.Starts[i + 1] : measure.Measure.Ticks;
                // X holds one more entry than there are steps, the last being the right edge of
                // the last step.
                render.microBeatWidthArr[step] = column.X[i + 1] - column.X[i];
                render.microBeatWidthOffsetArr[step] = column.Offset + column.X[i];
                render.microBeatTimeArr[step] = (float)measure.Measure.Seconds(end - column.Starts[i]);
                render.microBeatTimeOffsetArr[step] = (float)(measure.Start + measure.Measure.Seconds(column.Starts[i]));
                render.microBeatIndexArrArr[step] = memory.Copy<int>(System.Runtime.InteropServices.CollectionsMarshal.AsSpan(triples[i]));
                render.microBeatIndexLenArr[step] = triples[i].Count;
            }

            // Beats follow each other without gaps, so the start of each is the sum of the ticks
            // before it. Each start must be among column.Starts, in rising order, because the
            // search only moves forward and does not check for the end.
            void Collect(int track, int voice, List<Beat> beats, int firstIndex)
            {
                long at = 0;
                int step = 0;
                for (int b = 0; b < beats.Count; b++)
                {
                    while (column.Starts[step] < at) step++;
                    triples[step].Add(track);
                    triples[step].Add(voice);
                    triples[step].Add(firstIndex + b);
                    at += beats[b].Ticks;
                }
            }
        }
        return render;
    }

    /// <summary>The x of every beat of the metre, where the metronome clicks.</summary>
    void WritePulses(TrackRender* render)
    {
        // One pulse for each unit of the numerator: a measure in 3/4 gives three, at 0, 1/3 and
        // 2/3 of its ticks. The number must match what the loops below write.
        render->tempoRenderLength = score.Measures.Sum(m => m.Measure.Numerator);
        render->tempoWidthOffsetArr = memory.New<float>(render->tempoRenderLength);
        int next = 0;
        for (int m = 0; m < grid.Columns.Length; m++)
        {
            var measure = score.Measures[m].Measure;
            for (int i = 0; i < measure.Numerator; i++)
                render->tempoWidthOffsetArr[next++] =
                    grid.Columns[m].Offset + grid.Columns[m].At(measure.Ticks * i / measure.Numerator, measure.Ticks);
        }
    }

    void WriteTrack(TrackRender* render, int index)
    {
        var track = score.Document.Tracks[index];
        var drums = request.Drums.GetValueOrDefault(track.Program);
        // A drum staff decides first, then the tuning; a track with neither gets 10 lines.
        int strings = drums?.Lines ?? track.Tuning?.Length ?? 10;

        render->name = memory.Text(track.Name);
        (render->instrument, render->preset, render->bank, render->volume) = (track.Program, track.Program, track.Bank, (byte)track.Volume);
        (render->stringNum, render->capo, render->_adKey, render->part, render->trackIndex, render->channel) =
            (strings, (byte)track.Capo, track.Capo, (byte)track.Part, index, index % 16);
        render->tuneArr = memory.New<byte>(strings);
        for (int i = 0; track.Tuning != null && i < strings; i++) render->tuneArr[i] = (byte)track.Tuning[i];
        render->strYArr = memory.New<float>(strings);
        render->yArr = memory.New<float>(strings);
        for (int i = 0; i < strings; i++) render->strYArr[i] = render->yArr[i] = i * request.SpaceHeight;
        render->majorTempo = score.Measures[0].Measure.Tempo;
        // The largest number of further voices in any bar, hidden ones included.
        render->voiceNum = track.Bars.Max(b => b.Voices.Count);
        render->voiceIndexArr = memory.Copy<int>(Enumerable.Range(0, render->voiceNum).ToArray());

        // Counts the beats of the bars as they are played, so a bar that is played twice has its
        // beats written twice, each time with its own place and time.
        int count = score.Measures.Sum(m => score.BarOf(index, m).Beats.Count), measures = score.Measures.Count;
        render->beatRenderLength = count;
        render->beatRenderArr = memory.New<BeatRender>(count);
        render->beatWidthArr = memory.New<float>(count);
        render->beatWidthOffsetArr = memory.New<float>(count);
        render->beatTimeArr = memory.New<float>(count);
        render->beatTimeOffsetArr = memory.New<float>(count);
        render->measureRenderLength = measures;
        render->measureRenderArr = memory.New<MeasureRender>(measures);
        render->measureWidthArr = memory.New<float>(measures);
        render->measureWidthOffsetArr = memory.New<float>(measures);

        // One writer serves all measures of the track, so WriteMeasure has to be called in playing
        // order.
        var writer = new NoteWriter(memory, track, drums, Math.Max(6, strings), OctaveShifts(index));
        // Bit 1 says that the track names its clef, bit 2 that the writer writes it higher; both
        // together give 3.
        render->flag1 = (track.NamesClef ? 1 : 0) | (writer.IsWrittenHigher ? 2 : 0);
        // Index of the measure's first main beat within the track. Measures of 4, 3 and 4 beats
        // start at 0, 4 and 7.
        int first = 0;
        for (int m = 0; m < measures; m++)
        {
            WriteMeasure(render, writer, index, m, first);
            first += score.BarOf(index, score.Measures[m]).Beats.Count;
        }
        WriteLyrics(render);
        WriteChords(render);
        WriteRanges(render, index);
    }

    void WriteMeasure(TrackRender* track, NoteWriter writer, int index, int m, int first)
    {
        var (played, column) = (score.Measures[m], grid.Columns[m]);
        var (measure, bar) = (played.Measure, score.BarOf(index, played));
        MeasureRender* render = &track->measureRenderArr[m];
        Describe(render, played, m, bar.Clef);
        // The main beats are stored once: the measure points into the arrays of the track, so what
        // WriteBeats writes through the measure also fills the track. Further voices get arrays of
        // their own below.
        render->beatRenderArr = track->beatRenderArr + first;
        render->beatWidthArr = track->beatWidthArr + first;
        render->beatWidthOffsetArr = track->beatWidthOffsetArr + first;
        render->beatTimeArr = track->beatTimeArr + first;
        render->beatTimeOffsetArr = track->beatTimeOffsetArr + first;
        track->measureWidthArr[m] = column.Width;
        track->measureWidthOffsetArr[m] = column.Offset;

        // Called once for the measure, before the main beats and the further voices, and not again
        // for each voice.
        writer.BeginMeasure(measure.Fifths, bar.Clef);
        // With several voices on one staff the first has its stems up and the second down.
        bool isShared = bar.Voices.Where((_, v) => IsShown(v)).Any();
        // 1 asks for stems up and 0 for no fixed direction. A hidden further voice does not count,
        // so the main beats then keep their free stems.
        WriteBeats(render, writer, bar, bar.Beats, first, m, isShared ? 1 : 0);

        render->voiceNum = (byte)bar.Voices.Count;
        render->voiceArr = memory.New<MeasureRender>(bar.Voices.Count);
        render->voiceIndexArr = memory.New<byte>(bar.Voices.Count);
        // Hidden voices are written here too; hiding a voice keeps it out of the step lists and
        // out of the choice of stems.
        for (int v = 0; v < bar.Voices.Count; v++)
        {
            MeasureRender* voice = &render->voiceArr[v];
            var beats = bar.Voices[v];
            Describe(voice, played, m, bar.Clef);
            voice->beatRenderArr = memory.New<BeatRender>(beats.Count);
            voice->beatWidthArr = memory.New<float>(beats.Count);
            voice->beatWidthOffsetArr = memory.New<float>(beats.Count);
            voice->beatTimeArr = memory.New<float>(beats.Count);
            voice->beatTimeOffsetArr = memory.New<float>(beats.Count);
            render->voiceIndexArr[v] = (byte)v;
            // Further voices alternate, beginning with stems down: voice 0 gets -1, voice 1 gets
            // 1. They pass no bar, so they have no asked groups, and their beat numbers start from
            // 0 as in WriteSteps.
            WriteBeats(voice, writer, null, beats, 0, m, v % 2 == 0 ? -1 : 1);
        }
    }

    /// <summary>
    /// Fills what the measure and each of its further voices have in common. A negative Source,
    /// which names no measure of the document, is written as 0.
    /// </summary>
    void Describe(MeasureRender* render, PlayedMeasure played, int m, int clef)
    {
        var (measure, column) = (played.Measure, grid.Columns[m]);
        (render->measureInforIndex, render->measureRenderIndex) = (Math.Max(0, played.Source), m);
        (render->numerator, render->denominator, render->tempo, render->key, render->clef) =
            (measure.Numerator, measure.Denominator, measure.Tempo, (sbyte)measure.Key, (byte)clef);
        (render->numerator1, render->denominator1) = ((byte)measure.Numerator, (byte)measure.Denominator);
        (render->measureWidth, render->measureOffsetWidth) = (column.Width, column.Offset);
        (render->measureTime, render->measureOffsetTime) = ((float)played.Seconds, (float)played.Start);
        (render->isBeginRepeat, render->endRepeatNum) = ((byte)(measure.RepeatStart ? 1 : 0), (byte)measure.RepeatEnd);
        render->alternateNumArr = Flags(measure.Voltas, out render->alternateNumLength);
        render->jumpStartArr = Flags(measure.JumpStarts, out render->jumpStartLength);
        render->jumpEndArr = Flags(measure.JumpEnds, out render->jumpEndLength);
        (render->scaleX, render->scaleY) = (1, 1);

        // The inner pulse borders, measured from the left edge of the measure: a numerator of 4
        // gives three points, a numerator of 1 gives none.
        render->alterSplitPointArr = memory.New<BGTPoint>(measure.Numerator - 1);
        for (int i = 1; i < measure.Numerator; i++)
            render->alterSplitPointArr[i - 1].x = column.At(measure.Ticks * i / measure.Numerator, measure.Ticks);
        render->borderSplitPointArr = memory.New<BGTPoint>(2);
        render->borderSplitPointArr[1].x = column.Width;
    }

    /// <summary>
    /// A missing or empty list gives a null pointer and a count of 0, so readers must look at the
    /// count first.
    /// </summary>
    byte* Flags(int[] flags, out byte count)
    {
        count = (byte)(flags?.Length ?? 0);
        return count == 0 ? null : memory.Copy<byte>(flags.Select(f => (byte)f).ToArray());
    }

    /// <summary>
    /// Writes one voice of one measure, placing its beats end to end. The beats must be filled
    /// before the groups are formed, because Beams.SetStems works on the written records.
    /// </summary>
    void WriteBeats(MeasureRender* render, NoteWriter writer, Bar bar, List<Beat> beats, int first, int m, int stems)
    {
        var (played, column) = (score.Measures[m], grid.Columns[m]);
        var measure = played.Measure;
        (render->length, render->beatOffsetLength) = (beats.Count, first);
        long at = 0;
        for (int b = 0; b < beats.Count; b++)
        {
            BeatRender* beat = &render->beatRenderArr[b];
            long end = at + beats[b].Ticks;
            writer.Write(beat, beats[b], first + b);
            (beat->measureInforIndex, beat->measureRenderIndex, beat->beatInMeasureIndex, beat->beatRenderIndex) = (
                render->measureInforIndex, m, b, first + b);
            beat->beatOffsetMeasureWidth = column.At(at, measure.Ticks);
            // A beat that reaches or passes the end of the measure is drawn up to its right edge.
            // The time below is not cut in this way and follows the full ticks.
            beat->beatWidth = (end >= measure.Ticks ? column.Width : column.At(end, measure.Ticks)) - beat->beatOffsetMeasureWidth;
            beat->beatOffsetWidth = column.Offset + beat->beatOffsetMeasureWidth;
            beat->beatTime = (float)measure.Seconds(end - at);
            beat->beatOffsetTime = (float)(played.Start + measure.Seconds(at));
            render->beatWidthArr[b] = beat->beatWidth;
            render->beatWidthOffsetArr[b] = beat->beatOffsetWidth;
            render->beatTimeArr[b] = beat->beatTime;
            render->beatTimeOffsetArr[b] = beat->beatOffsetTime;
            if (!beats[b].IsRest) render->validLength++;
            at = end;
        }
        render->isEmpty = render->validLength == 0 ? 1 : 0;

        // The sizes of consecutive groups. Sizes of 2, 1 and 2 cover beats 0 to 1, beat 2 and
        // beats 3 to 4, and a single beat uses up a group number as well.
        int[] groups = [.. Beams.Group(beats, measure, bar == null ? null : score.Groups.GetValueOrDefault(bar))];
        render->lineGroupArr = memory.Copy<int>(groups);
        render->lineGroupLength = groups.Length;
        int from = 0;
        foreach (int size in groups)
        {
            Beams.SetStems(render->beatRenderArr + from, size, request.SpaceHeight, stems);
            for (int i = 0; i < size; i++) render->beatRenderArr[from + i].groupNum = groupCount;
            groupCount++;
            from += size;
        }
        WriteTuplets(render, beats);
    }

    /// <summary>Notes of one number in a row belong together until their time is full.</summary>
    void WriteTuplets(MeasureRender* render, List<Beat> beats)
    {
        var found = new List<(int Number, int From, int Count)>();
        for (int i = 0; i < beats.Count; i++)
        {
            if (beats[i].Tuplet == 0) continue;
            int from = i;
            // The shortest note decides how long the whole bracket is, or a multiple of it.
            long time = 0, full = long.MaxValue;
            // Leaves in one of three ways: the time is full and i is on the last member, another
            // number follows and i is one too far, or the list ends and i equals its count.
            for (; i < beats.Count && beats[i].Tuplet == beats[from].Tuplet; i++)
            {
                // Worked anew with each note, since a shorter one may follow. With a span of 2, a
                // quarter lasting Whole/6 gives a full time of Whole/2; an eighth of Whole/12
                // after it lowers that to Whole/4, which the sum just reaches, so the two form one
                // bracket.
                full = Math.Min(full, Beat.Whole / beats[i].Duration * beats[i].TupletSpan);
                time += beats[i].Ticks;
                if (time % full == 0) break;
            }
            // Brings i back to the last member in each of the three cases, so that the outer loop
            // goes on right behind it. The clamp must come first, or the next line would read past
            // the list. A bracket whose time is not full is still recorded.
            i = Math.Min(i, beats.Count - 1);
            if (beats[i].Tuplet != beats[from].Tuplet) i--;
            found.Add((beats[from].Tuplet, from, i - from + 1));
        }
        // Three parallel arrays, one entry a bracket; From counts beats within this measure.
        render->tupletLength = found.Count;
        render->tupletArr = memory.Copy<int>(found.Select(t => t.Number).ToArray());
        render->tupletIndexArr = memory.Copy<int>(found.Select(t => t.From).ToArray());
        render->tupletCountArr = memory.Copy<int>(found.Select(t => t.Count).ToArray());
    }
}
