/*
 * Gives the app plain functions over the score engine, with numbers as handles and raw pointers as
 * results. The usual path is bgtRender_new for a handle, a parse call that stores a PlayedScore in
 * the engine and returns a summary, then bgtRender_render for the layout. The engine and the
 * summary have separate lifetimes: bgtRender_free ends the first, bgtInfor_free the second. The
 * static dictionaries tie handles to engines, and summary addresses to the memory behind them.
 */
using System.Runtime.InteropServices;
using MusicEngine.Scores;

namespace com.quorble.BGT;

// What the app may ask of the score engine. Texts are UTF-8 with a closing zero; a null pointer means "not given".
public static unsafe partial class BGTParse_Internal
{
    static readonly Dictionary<nint, ScoreEngine> engines = [];
    static readonly Dictionary<nint, NativeArena> summaries = [];
    /// <summary>
    /// Counted up before use, so the first handle is 1 and 0 is not given out at the start.
    /// </summary>
    static nint lastEngine;

    public static int bgtRender_new(nint* renderPtr)
    {
        *renderPtr = ++lastEngine;
        return 0;
    }

    /// <summary>Screens make many engine objects that they never use, so one comes to life with its first score.</summary>
    static ScoreEngine Engine(nint handle) => engines.TryGetValue(handle, out var engine) ? engine : engines[handle] = new();

    /// <summary>The four tables are accepted and not used: what they would tell is worked out from the score.</summary>
    public static BgtInfor* bgtRender_parse(nint engine, byte* fileName, BgtConfig* config, int* weakLength, int** weak,
        int* inflexionLength, int** inflexion, int* directionLength, int** direction, int* groupLength, int** group,
        delegate* unmanaged[Cdecl]<int*, int*, int*, int, int, int, int*, int*> askGroups)
    {
        var document = ScoreFile.Read(Marshal.PtrToStringUTF8((nint)fileName));
        var score = Engine(engine).Score = Played(document, config);
        // Asks once per printed bar, not per played measure. Groups is keyed by the Bar object, so
        // all repeats of a bar share the answer.
        if (askGroups != null)
            foreach (var track in document.Tracks)
                for (int i = 0; i < track.Bars.Count; i++)
                    if (AskGroups(track.Bars[i], document.Measures[i], askGroups) is { } sizes) score.Groups[track.Bars[i]] = sizes;
        return Summary(score);
    }

    /// <summary>
    /// Asks for no beam groups, so Groups stays empty and the bars are grouped by the pulse.
    /// </summary>
    public static BgtInfor* bgtRender_parseStr(nint engine, byte* text, BgtConfig* config) =>
        Summary(Engine(engine).Score = Played(ScoreFile.Parse(Marshal.PtrToStringUTF8((nint)text)), config));

    /// <summary>
    /// Without settings there is no count-in and repeats are played out. headNum is clamped to 0 to
    /// 8 by PlayedScore, and only the exact value 1 keeps the printed order.
    /// </summary>
    static PlayedScore Played(ScoreDocument document, BgtConfig* config) =>
        config == null ? new(document) : new(document, config->headNum, config->isNolinear == 1);

    static int[] AskGroups(Bar bar, Measure measure, delegate* unmanaged[Cdecl]<int*, int*, int*, int, int, int, int*, int*> ask)
    {
        int count = bar.Beats.Count, found = 0;
        // Stack memory ends with this call, so the app must not keep these pointers. Having a
        // method of its own frees the space after each bar instead of piling it up over the whole
        // track.
        int* numerators = stackalloc int[count], denominators = stackalloc int[count], rests = stackalloc int[count];
        for (int i = 0; i < count; i++)
        {
            var (numerator, denominator) = NoteWriter.Fraction(bar.Beats[i].Ticks);
            (numerators[i], denominators[i], rests[i]) = (numerator, denominator, bar.Beats[i].IsRest ? 1 : 0);
        }
        int* groups = ask(numerators, denominators, rests, count, measure.Numerator, measure.Denominator, &found);
        if (groups == null) return null;

        // The reported count is held between 0 and the number of beats before anything is read:
        // for 8 beats, an answer of 9 reads 8 groups. The copy has to come before the release
        // below.
        int[] sizes = new Span<int>(groups, Math.Clamp(found, 0, count)).ToArray();
        // The answer now belongs to this side, so the app must allocate it with the allocator that
        // FreeHGlobal releases.
        Marshal.FreeHGlobal((nint)groups);
        // One bad size drops the whole answer: [4, 4] is kept, [2, 0, 2] gives null and leaves the
        // bar to the pulse.
        return sizes.Length > 0 && sizes.All(s => s > 0) ? sizes : null;
    }

    static BgtInfor* Summary(PlayedScore score)
    {
        var memory = new NativeArena();
        var document = score.Document;
        int* Each(Func<Track, int> value) => memory.Copy<int>(document.Tracks.Select(value).ToArray());
        BgtInfor* summary = memory.New<BgtInfor>();
        *summary = new()
        {
            trackNum = document.Tracks.Count,
            lyricsTrackIndex = document.LyricsTrack,
            measureRenderLength = score.Measures.Count,
            measureInforLength = document.Measures.Count,
            instrumentArr = Each(t => t.Program),
            presetArr = Each(t => t.Program),
            bankArr = Each(t => t.Bank),
            partArr = Each(t => t.Part),
            capoArr = Each(t => t.Capo),
            stringNumArr = Each(t => t.Tuning?.Length ?? 10),
            tuneArrArr = memory.NewPointers<int>(document.Tracks.Count),
            totalTime = (float)score.Seconds,
            tempo = document.Measures[0].Tempo,
            key = document.Measures[0].Key,
        };
        // A track without strings gets ten zeros, to match the 10 that stringNumArr reports for
        // it.
        for (int i = 0; i < summary->trackNum; i++) summary->tuneArrArr[i] = memory.Copy<int>(document.Tracks[i].Tuning ?? new int[10]);
        // The address is the only key to this memory; without the entry bgtInfor_free could not
        // find it.
        summaries[(nint)summary] = memory;
        return summary;
    }

    public static MusicScoreRender* bgtRender_render(
        nint engine, RenderInfor* paper, PercussionInfor* drums, int* tracks, int* trackCount, int* voices, int* voiceCount,
        float* lineWidth, int* isNoTail)
    {
        var request = new LayoutRequest
        {
            SpaceHeight = paper->spaceHeight,
            NoteWidth = paper->baseNoteWidth,
            LineWidth = lineWidth == null ? -1 : *lineWidth,
        };
        // trackCount is read only when tracks is given; otherwise the request keeps its own
        // default.
        if (tracks != null) request.Tracks = new Span<int>(tracks, *trackCount).ToArray();
        if (voices != null) request.Voices = new Span<int>(voices, *voiceCount).ToArray();
        for (int i = 0; drums != null && i < drums->length; i++)
        {
            var staff = new DrumStaff { Lines = drums->stringNumArr == null ? 5 : drums->stringNumArr[i] };
            // A pitch may stand in the table twice; the first place counts.
            for (int p = 0; p < drums->pitchLengthArr[i]; p++)
                staff.Positions.TryAdd(drums->pitchArrArr[i][p], drums->positionArrArr[i][p]);
            // An instrument listed twice ends with its last staff, while for a pitch within a
            // staff the first place wins.
            request.Drums[drums->instrumentArr[i]] = staff;
        }
        return Engine(engine).Render(request);
    }

    public static nint bgtRender_free(nint engine)
    {
        // A handle that never got an engine has nothing to release. Using a freed handle again
        // makes a fresh engine without the old score.
        if (engines.Remove(engine, out var old)) old.FreeLayout();
        return 0;
    }

    public static nint bgtInfor_free(nint summary)
    {
        // An unknown address, or one already freed, finds no entry and nothing happens.
        if (summaries.Remove(summary, out var memory)) memory.Dispose();
        return 0;
    }
}
