/*
 * Wraps a native score engine behind static calls, marshalling arguments in and converting native
 * results into managed copies. A parse must come first: it creates the shared engine when there is
 * none, loads a score into it and swaps the kept native summary for the new one. A render then
 * lays out chosen tracks from that engine and remembers the native layout pointer for later use.
 * These handles live in static fields where 0 means none, so calls depend on one another's order.
 * The reuse helpers at the end stand apart and work out which entries of a scrolled row are
 * visible.
 */
using System.Globalization;
using System.Runtime.InteropServices;
using com.quorble.BGT.structs;
using com.quorble.common;
using CSUtils;
using StageEngine;

namespace com.quorble.BGT;

/// <summary>Asks how to beam a measure: one size for each group, of which the first outLen count.</summary>
public delegate int[] GenGroupCallback(int[] numArr, int[] denArr, int[] emptyArr, int length, int num, int den, out int outLen);

/// <summary>Reads scores and lays them out. One score at a time; all calls come from the main thread.</summary>
public static unsafe partial class BGTParse
{
    public static string buildDate = "2022-05-13-master";
    public static string gitSHA1 = "0000000000000000000000000000000000000000";

    /// <summary>How many entries the chord diagrams of the track being copied have.</summary>
    static int curTrackStringNum;
    /// <summary>
    /// Handles to the shared engine, the summary of the last parse and the last layout. The free
    /// methods test for 0 and reset to it, so a repeated free does nothing.
    /// </summary>
    static IntPtr bgtRenderPtr, bgtInforPtr, musicScoreRenderPtr;
    /// <summary>
    /// The native callback signature has no room for a caller's context, so the bridge finds the
    /// managed callback here. It must be set before the native parse starts.
    /// </summary>
    static GenGroupCallback staticGenGroupCallback;

    /// <summary>
    /// The calling convention has to match the unmanaged function pointer type that parse casts to.
    /// </summary>
    [UnmanagedFunctionPointer(CallingConvention.Cdecl)]
    delegate IntPtr GenGroupCallbackInternal(IntPtr numArr, IntPtr denArr, IntPtr emptyArr, int length, int num, int den, IntPtr outLen);
    /// <summary>
    /// Native code holds only a raw function pointer, which does not keep a delegate alive. This
    /// static reference stops the garbage collector from taking the delegate while the engine may
    /// call it.
    /// </summary>
    static readonly GenGroupCallbackInternal bridge = _genGroupCallbackInternal;

    static void Log(string text) => Platform.Log(LogKind.Log, "___BGTParse___ " + text);

    public static IntPtr newBgtRender()
    {
        // The native constructor writes the handle through this address.
        nint engine;
        BGTParse_Internal.bgtRender_new(&engine);
        return engine;
    }

    /// <exception cref="IOException">The file is missing or no score.</exception>
    public static BgtInfor parse(string fileName, BgtConfig? bgtConfig, int[][] weakArr = null, int[][] inflexionArr = null,
        int[][] directionArr = null, int[][] groupArr = null,
        GenGroupCallback genGroupCallback = null)
    {
        Log($"parse() bgt={fileName}  , BgtConfig=({bgtConfig}), genGroupCallback={genGroupCallback?.Method.Name ?? "null"}");
        if (!File.Exists(fileName)) throw new IOException("bgt file is not exists! [" + fileName + "]");

        // Set on each parse, null included, so a callback from an earlier parse is not left
        // behind.
        staticGenGroupCallback = genGroupCallback;
        if (bgtRenderPtr == 0) bgtRenderPtr = newBgtRender();
        // A null config becomes a zeroed struct here, but the native call then gets a null pointer
        // instead of that struct.
        var config = Native(bgtConfig);
        IntPtr name = Marshal.StringToCoTaskMemUTF8(fileName);
        using var weak = new Table(weakArr);
        using var inflexion = new Table(inflexionArr);
        using var direction = new Table(directionArr);
        using var group = new Table(groupArr);
        // The engine takes the row counts by address, so they are copied into locals. A null table
        // gives 0 rows and a null pointer.
        int weakRows = weak.Rows, inflexionRows = inflexion.Rows, directionRows = direction.Rows, groupRows = group.Rows;
        try
        {
            var ask = genGroupCallback == null
                ? null
                : (delegate* unmanaged[Cdecl]<int*, int*, int*, int, int, int, int*, int*>)Marshal.GetFunctionPointerForDelegate(bridge);
            return Keep(BGTParse_Internal.bgtRender_parse(bgtRenderPtr, (byte*)name, bgtConfig == null ? null : &config, &weakRows,
                weak.Pointer, &inflexionRows, inflexion.Pointer, &directionRows, direction.Pointer, &groupRows, group.Pointer,
                ask));
        }
        finally { Marshal.FreeCoTaskMem(name); }
    }

    /// <summary>
    /// Parses score text held in memory, using the same shared engine as parse but without beat
    /// tables or a grouping callback. A later render works on whichever score was parsed last.
    /// </summary>
    public static BgtInfor parseStr(string str, BgtConfig? bgtConfig = null)
    {
        Log("parseStr()  " + str);
        if (bgtRenderPtr == 0) bgtRenderPtr = newBgtRender();
        var config = Native(bgtConfig);
        IntPtr text = Marshal.StringToCoTaskMemUTF8(str);
        try { return Keep(BGTParse_Internal.bgtRender_parseStr(bgtRenderPtr, (byte*)text, bgtConfig == null ? null : &config)); }
        finally { Marshal.FreeCoTaskMem(text); }
    }

    /// <summary>Callers get a copy, so nobody can still need the summary before this one.</summary>
    static BgtInfor Keep(BGTParse_Internal.BgtInfor* summary)
    {
        BGTParse_Internal.bgtInfor_free(bgtInforPtr);
        // The new pointer is stored before the conversion, so if converting throws, the summary is
        // still owned and the next parse or bgt_freeBgtInfor releases it.
        return convertBgtInfor(bgtInforPtr = (IntPtr)summary);
    }

    static BGTParse_Internal.BgtConfig Native(BgtConfig? config)
    {
        var c = config.GetValueOrDefault();
        return new()
        {
            headNum = c.headNum,
            isNolinear = c.isNolinear,
            isGame = c.isGame,
            gameIndex = c.gameIndex,
            isTieLyrics = c.isTieLyrics,
        };
    }

    /// <summary>Rows of numbers in native memory, for the time of one call.</summary>
    readonly struct Table(int[][] rows) : IDisposable
    {
        public readonly int Rows = rows?.Length ?? 0;
        /// <summary>
        /// The copy is made on construction and released in Dispose, so a Table has to outlive the
        /// native call that reads its pointer.
        /// </summary>
        public readonly int** Pointer = rows == null ? null : (int**)PtrConvert.unConvertArrArr(rows);
        public void Dispose() => PtrConvert.FreeRows((IntPtr)Pointer, Rows);
    }

    /// <param name="indexArr">The tracks to lay out; null means track 0 only.</param>
    /// <param name="multipleWidth">Width of a line; 0 or less for one endless line.</param>
    public static MusicScoreRender render(RenderInfor renderInfor, int[] indexArr, int[] voiceArr = null,
        float multipleWidth = -1,
        int isNoTail = -1) =>
        _render(out musicScoreRenderPtr, bgtRenderPtr, renderInfor, default, indexArr, voiceArr, multipleWidth, isNoTail);

    public static MusicScoreRender render(RenderInfor renderInfor, RenderParams renderParams = null)
    {
        renderParams ??= new();
        return _render(
            out musicScoreRenderPtr, bgtRenderPtr, renderInfor, renderParams.percussionInfor, renderParams.indexArr,
            renderParams.voiceArr, renderParams.multipleWidth, renderParams.isNoTail);
    }

    public static MusicScoreRender _render(out IntPtr _musicScoreRenderPtr, IntPtr _bgtRenderPtr, RenderInfor renderInfor,
        PercussionInfor percussionInfor, int[] indexArr, int[] voiceArr, float multipleWidth, int isNoTail)
    {
        // Cleared first, so a render without an engine leaves 0 behind and not the pointer of an
        // older layout.
        _musicScoreRenderPtr = 0;
        if (_bgtRenderPtr == 0) return default;

        indexArr ??= [0];
        Log(string.Create(
            CultureInfo.InvariantCulture,
            $"bgtRender_render() baseNoteWidth={renderInfor.baseNoteWidth}, spaceHeight={renderInfor.spaceHeight}, "
                + $"viewHeight={renderInfor.viewHeight}, viewWidth={renderInfor.viewWidth}, type={renderInfor.type}, "
                + $"showIndexArr={BgtInfor.List(indexArr)}, voiceArr={BgtInfor.List(voiceArr)}, multipleWidth={multipleWidth}, isNoTail={isNoTail}"));
        var paper = new BGTParse_Internal.RenderInfor
        {
            spaceHeight = renderInfor.spaceHeight,
            baseNoteWidth = renderInfor.baseNoteWidth,
            type = renderInfor.type
        };
        // Counts are locals because the engine reads them by address.
        int trackCount = indexArr.Length, voiceCount = voiceArr?.Length ?? 0;
        // Arrays of arrays cannot be pinned as a whole, so these two are copied to native memory.
        // The flat arrays below are only pinned, and their pointers hold just inside the fixed
        // block.
        using var pitches = new Table(percussionInfor.pitchArrArr);
        using var positions = new Table(percussionInfor.positionArrArr);
        // Pinning a null or empty array yields a null pointer. An empty voiceArr therefore reaches
        // the engine just like a null one, with no count either.
        fixed (int* tracks = indexArr, voices = voiceArr, instruments =
            percussionInfor.instrumentArr, presets = percussionInfor.presetArr, banks = percussionInfor.bankArr,
            lengths =
                percussionInfor.pitchArrArr?.Select(row => row.Length).ToArray(), strings =
                    percussionInfor.stringNumArr, layouts = percussionInfor.layoutArr)
        {
            var drums = new BGTParse_Internal.PercussionInfor
            {
                instrumentArr = instruments,
                presetArr = presets,
                bankArr = banks,
                pitchArrArr = pitches.Pointer,
                positionArrArr = positions.Pointer,
                pitchLengthArr = lengths,
                stringNumArr = strings,
                layoutArr = layouts,
                length = percussionInfor.instrumentArr?.Length ?? 0,
            };
            // Optional values are passed as null pointers. A width of 800 with isNoTail -1 sends
            // the width alone; a width of -1 sends neither, even when isNoTail is 1, because the
            // tail setting goes along only with a line width.
            bool hasLines = multipleWidth > 0;
            _musicScoreRenderPtr = (IntPtr)
                BGTParse_Internal.bgtRender_render(_bgtRenderPtr, &paper, drums.length > 0 ? &drums : null, tracks, &trackCount,
                    voices, voices == null ? null : &voiceCount, hasLines ? &multipleWidth : null,
                    hasLines && isNoTail >= 0 ? &isNoTail : null);
        }
        // Uses indexArr after its null default was filled in, so the conversion sees the same
        // tracks as the engine did.
        return convertMusicScoreRender(_musicScoreRenderPtr, indexArr);
    }

    /// <summary>The last layout, as the score player takes it.</summary>
    public static IntPtr currentMSRenderPtr() => musicScoreRenderPtr;

    /// <summary>Where the last count-in beat ends.</summary>
    public static float getHeadMeasureTime(MusicScoreRender msRender, int headNum)
    {
        // The count-in is the first headNum measures of track 0, so headNum must not exceed that
        // track's measure count.
        if (headNum == 0) return 0;
        var track = msRender.trackRenderArr[0];
        // One past the last beat of the final count-in measure. With headNum 2 and four beats in
        // each measure this is 4 + 4 = 8, so the result is the start of beat 7 plus its duration.
        int end = track.measureRenderArr[headNum - 1].length + track.measureRenderArr[headNum - 1].beatOffsetLength;
        return end == 0 ? 0 : track.beatRenderArr[end - 1].beatOffsetTime + track.beatRenderArr[end - 1].beatTime;
    }

    public static void bgt_free()
    {
        if (bgtRenderPtr != 0)
        {
            BGTParse_Internal.bgtRender_free(bgtRenderPtr);
            Log("bgtRender_free()");
        }
        // With the handle back at 0, the next parse builds a new engine, while a render before
        // that returns a default result.
        bgtRenderPtr = 0;
    }

    /// <summary>Reads or lays out with an engine of the caller's, made at first use; the shared one keeps its score.</summary>
    public static T WithOwn<T>(ref IntPtr engine, Func<T> work)
    {
        // The handle is written back through the ref, so the caller keeps the engine between calls
        // and must release it with FreeOwn.
        if (engine == 0) engine = newBgtRender();
        (IntPtr shared, IntPtr layout) = (bgtRenderPtr, musicScoreRenderPtr);
        // parse and render read the static field, so swapping it redirects whatever work calls.
        // The finally block restores both the engine and the layout pointer even when work throws.
        // The parse summary is not swapped; a parse inside work replaces it.
        bgtRenderPtr = engine;
        try { return work(); }
        finally { (bgtRenderPtr, musicScoreRenderPtr) = (shared, layout); }
    }

    public static void FreeOwn(ref IntPtr engine)
    {
        if (engine != 0) BGTParse_Internal.bgtRender_free(engine);
        engine = 0;
    }

    public static void bgt_freeRender() => bgt_free();

    public static void bgt_freeBgtInfor()
    {
        if (bgtInforPtr != 0)
        {
            BGTParse_Internal.bgtInfor_free(bgtInforPtr);
            Log("bgtInfor_free()");
        }
        bgtInforPtr = 0;
    }

    /// <summary>
    /// Runs when the engine asks for beam groups during a parse: copies the native arrays into
    /// managed ones, asks the stored callback and writes the group count back through outLen.
    /// </summary>
    static IntPtr _genGroupCallbackInternal(IntPtr numArr, IntPtr denArr, IntPtr emptyArr, int length, int num, int den, IntPtr outLen)
    {
        int found = 0;
        int[] groups = staticGenGroupCallback(
            PtrConvert.convertIntArr(numArr, length), PtrConvert.convertIntArr(denArr, length),
            PtrConvert.convertIntArr(emptyArr, length), length, num, den, out found);
        *(int*)outLen = found;
        // A count below 1 returns a null pointer before groups is touched, so a callback may
        // answer null together with a count of 0, as standardGroupCallback1 does for metres it
        // does not handle.
        return found < 1 ? 0 : PtrConvert.unConvertArr(groups);
    }

    /// <summary>Indexes of what shows in a window of a scrolled row; offsets ascend. Null when nothing does.</summary>
    public static int[] reuse_createArr(float offset, float[] offsetArr, float size)
    {
        if (offsetArr == null || offsetArr.Length == 0) return null;
        // An offset at or before the start begins at entry 0 without a search. A first index of 2
        // and a last of 4 give [2, 3, 4].
        int first = offset <= 0 ? 0 : RowSearch.IndexAt(offsetArr, offset), last = RowSearch.IndexAt(offsetArr, offset + size);
        if (last < first) return null;
        var window = new int[last - first + 1];
        for (int i = 0; i < window.Length; i++) window[i] = first + i;
        return window;
    }

    /// <summary>How many indexes two windows share.</summary>
    public static int reuse_calUnionLength(int[] preArr, int[] curArr)
    {
        if (preArr == null || curArr == null || preArr.Length == 0 || curArr.Length == 0) return 0;
        // Looks only at the ends, so both windows must be unbroken ascending runs such as
        // reuse_createArr returns. For [2, 3, 4, 5] and [4, 5, 6] this is 5 - 4 + 1 = 2; for
        // windows that do not touch the result is negative and becomes 0.
        return Math.Max(0, Math.Min(preArr[^1], curArr[^1]) - Math.Max(preArr[0], curArr[0]) + 1);
    }

    /// <summary>
    /// Two nulls do not count as equal, so an empty window never matches another empty one.
    /// </summary>
    public static bool reuse_isEqual(int[] arr1, int[] arr2) => arr1 != null && arr2 != null && arr1.AsSpan().SequenceEqual(arr2);
}
