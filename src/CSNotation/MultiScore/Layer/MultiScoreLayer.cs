/*
 * Loads a score, or takes one that its caller has read, picks the tracks to show as rows and has
 * them laid out. Loading keeps a summary in bgtInfor; ChooseRows turns that summary and the wanted
 * score type into trackInforList; renderBGT then lays out the tracks of those rows and gives each
 * row its RowDrawers, which measure the finished layout. The steps need this order, since each
 * reads what the one before has left. Row 0 is the main row, and the total width is that of its
 * track.
 */
using com.quorble.BGT;
using com.quorble.BGT.structs;
using CSUtils;
using StageEngine;

namespace MultiScore;

/// <summary>
/// Shows several tracks of one score at once, each in its own notation, as a strip, in lines or on pages, and walks through them
/// in time. It judges nothing: it tells its owner what has been reached, and colours what it is told to.
/// Load with <see cref="initData"/> or <see cref="initScoreStr"/>, then call <see cref="initUI"/>.
/// </summary>
public sealed partial class MultiScoreLayer : Component
{
    const string tag = "MultiScoreLayer";
    /// <summary>
    /// ChooseRows also looks for this number in the first two tracks to find a score with two drum
    /// parts.
    /// </summary>
    public const int DrumInstrument = 118;

    public delegate void BeatCreateDelegate(int trackIndex, int beatIndex, SceneObject node);
    public delegate void VoiceBeatCreateDelegate(int trackIndex, int measureIndex, int voiceIndex, int beatIndex, SceneObject node);

    public sealed class MSLayerParams
    {
        /// <summary>Above the first line; 0 or less means 200.</summary>
        public float topMargin = -1;
        public float baseNoteWidth = 40;
        /// <summary>Distance of two staff lines or strings.</summary>
        public float spaceHeight = 15;
        /// <summary>Of the horizontal strip's cursor.</summary>
        public float cursorOffset = 200;
        public bool resetToFirst = true;
        /// <summary>Further voices are drawn.</summary>
        public bool isShowVoice = true;
    }

    /// <summary>
    /// The pitch and position lists run in parallel with 30 entries each, so change them together:
    /// pitch 38 has position 5, pitch 44 has -1. A pitch that is listed twice, such as 36, has the
    /// same position both times.
    /// </summary>
    static readonly PercussionInfor DrumStaff = new()
    {
        instrumentArr = [DrumInstrument],
        presetArr = [DrumInstrument],
        bankArr = [0],
        stringNumArr = [5],
        pitchArrArr = [[36, 38, 42, 45, 48, 50, 51, 55, 37, 91, 92, 46, 44, 35, 36, 50, 48,
            47, 45, 43, 93, 51, 53, 55, 52, 49, 57, 99, 56, 102]],
        positionArrArr = [[1, 5, 9, 3, 6, 7, 8, 10, 5, 5, 9, 9, -1, 0, 1, 7, 6, 4, 3, 2, 8, 8, 8, 10, 11, 10, 9, 7, 8, 9]],
    };

    public VoidDelegate onGamePausedDelegate, onGameOverDelegate, onGameWaitDelegate, onGameGoOnDelegate, onSectionOverDelegate;
    public CollisionDelegate onMicroBeatCollisionDelegate, onTempoCollisionDelegate;
    public OnScrollValueChangeDelegete onScrollValueChange;
    /// <summary>Told of each new beat of a staff, and asked for its colour in a report.</summary>
    public BeatCreateDelegate onMNBeatCreateDelegate;
    public VoiceBeatCreateDelegate onVoiceBeatCreateDelegate;

    /// <summary>Count-in measures before the score.</summary>
    public int HEAD_MEASURE_NUM;
    [NotCopied] public MusicScoreRender musicScoreRender;
    [NotCopied] public BgtInfor bgtInfor;
    /// <summary>The layout as the score player takes it.</summary>
    [NotCopied] public IntPtr musicScoreRenderPtr;
    [NotCopied] public RenderInfor mnRenderInfor;
    [NotCopied] public int trackNum, lyricsTrackIndex, tempo, curTrainerTrackIndex, _curMainTrackIndex;
    [NotCopied] public float totalWidth, totalHeight, totalTime;
    [NotCopied] public ScoreType _curScoreType;
    /// <summary>
    /// Looked up by voice index: a voice counts as shown while its entry is 0 or more. The layout
    /// and the drawers get the same array.
    /// </summary>
    [NotCopied] public int[] voiceShowArr = [0, 1, 2];
    [NotCopied] public List<TrackInfor> trackInforList = [];

    /// <summary>The layer's own reader, so that other screens keep their scores; 0 while it shows what another has read.</summary>
    IntPtr engine;
    /// <summary>
    /// Serves renderBGT as a switch that is tested against 0; the layout itself is converted from
    /// musicScoreRenderPtr.
    /// </summary>
    IntPtr _bgtRenderPtr;
    /// <summary>
    /// Tracks of part 1 among the staves, gathered anew by ChooseStaves.
    /// </summary>
    readonly List<int> _pianoPartList = [];

    public MusicScoreRender MusicScoreRender => musicScoreRender;
    public IntPtr MusicScoreRenderPtr => musicScoreRenderPtr;
    public BgtInfor BgtInfor => bgtInfor;
    public int TrackNum => trackNum;
    public int LyricsTrackIndex => lyricsTrackIndex;
    public int CurMainTrackIndex => _curMainTrackIndex;
    public float TotalTime => totalTime;
    public float TotalWidth => totalWidth;
    public float TotalHeight => totalHeight;
    public List<TrackInfor> ShowTrackList => trackInforList;
    /// <summary>False before <see cref="initUI"/>, and when the score could not be read.</summary>
    public bool HasScore => trackInforList.Count > 0;

    /// <summary>
    /// Throws on an empty list, so ask HasScore first.
    /// </summary>
    TrackInfor MainRow => trackInforList[0];
    /// <summary>
    /// A reference into the layout's array, looked up by the track's index in the score and not by
    /// the row's. It needs a layout.
    /// </summary>
    ref TrackRender Main => ref musicScoreRender.trackRenderArr[MainRow.trackIndex];

    public TrackRender getTrackRender(int trackIndex) => musicScoreRender.trackRenderArr[trackIndex];
    public BeatRender getBeatRender(int trackIndex, int beatIndex) => musicScoreRender.trackRenderArr[trackIndex].beatRenderArr[beatIndex];

    /// <param name="voiceIndex">Counts the further voices from 0.</param>
    public BeatRender getVoiceBeatRender(int trackIndex, int measureIndex, int voiceIndex, int beatIndex) =>
        musicScoreRender.trackRenderArr[trackIndex].measureRenderArr[measureIndex].voiceArr[voiceIndex].beatRenderArr[beatIndex];

    protected override void OnDestroyed()
    {
        CLog.i(tag, "MultiScoreLayer OnDestroy");
        BGTParse.FreeOwn(ref engine);
    }

    // Loading

    /// <param name="isStaves">Beams in the standard groups.</param>
    public void initData(string bgtPath, string audioPath, int isTieLyrics, bool isStaves, int headNum)
    {
        BGTParse.FreeOwn(ref engine);
        HEAD_MEASURE_NUM = headNum;
        Read(() => BGTParse.parse(bgtPath, new BgtConfig(headNum), genGroupCallback: isStaves ? BGTUtil.standardGroupCallback1 : null));
    }

    /// <summary>
    /// The count-in is whatever HEAD_MEASURE_NUM holds, be it set by the caller or left by an
    /// earlier initData.
    /// </summary>
    public void initScoreStr(string str, bool isJianpu) => Read(() => BGTParse.parseStr(str, new BgtConfig(HEAD_MEASURE_NUM)));

    void Read(Func<BgtInfor> parse)
    {
        // Rows go before the parsing, so after a failed read the list is empty and HasScore stays
        // false. An IOException ends here with an empty summary; other exceptions reach the
        // caller.
        ForgetRows();
        try { TakeSummary(BGTParse.WithOwn(ref engine, parse)); }
        catch (IOException fault)
        {
            CLog.W(tag, "The score cannot be shown. " + fault.Message);
            TakeSummary(default);
            musicScoreRenderPtr = 0;
        }
    }

    /// <summary>Shows a score that the caller has read.</summary>
    public void setBgtInfor(BgtInfor infor, IntPtr msRenderPtr, int trackIndex)
    {
        // With no reader of its own, the layer lets renderBGT call BGTParse directly, on the score
        // that the caller has read.
        BGTParse.FreeOwn(ref engine);
        TakeSummary(infor);
        (musicScoreRenderPtr, curTrainerTrackIndex) = (msRenderPtr, trackIndex);
    }

    /// <summary>Unless it is 0, the layout that the layer holds is shown and no new one is made.</summary>
    public void setBgtRenderPtr(IntPtr bgtRenderPtr) => _bgtRenderPtr = bgtRenderPtr;

    void TakeSummary(BgtInfor infor)
    {
        bgtInfor = infor;
        (trackNum, lyricsTrackIndex, totalTime) = (infor.trackNum, infor.lyricsTrackIndex, infor.totalTime);
        // Taken from the layout held so far, not from the summary; renderBGT sets it again from
        // the new layout.
        tempo = musicScoreRender.tempo;
    }

    void ForgetRows()
    {
        // A new list, not a cleared one: whoever still holds ShowTrackList keeps the old rows.
        trackInforList = [];
        multipleLineRenderArr = [];
        waitingLines.Clear();
        isRun = 0;
    }

    void renderBGT()
    {
        // Words often belong to a track that is also shown as notes. Rows on tracks 0, 0 and 2 ask
        // for [0, 2], so track 0 is laid out once.
        int[] tracks = [.. trackInforList.Select(row => row.trackIndex).Distinct()];
        // A new layout and its pointer are fetched in one step, under the same reader, so that the
        // two belong together. With a layout given from outside, conversion happens just when no
        // tracks have been converted yet.
        if (_bgtRenderPtr == 0)
        {
            var wish = new RenderParams
            {
                indexArr = tracks,
                voiceArr = voiceShowArr,
                percussionInfor = DrumStaff,
                multipleWidth = multipleWidth,
            };
            (MusicScoreRender, IntPtr) LayOut() => (BGTParse.render(mnRenderInfor, wish), BGTParse.currentMSRenderPtr());
            (musicScoreRender, musicScoreRenderPtr) = engine == 0 ? LayOut() : BGTParse.WithOwn(ref engine, LayOut);
        }
        else if (musicScoreRender.trackRenderArr == null) musicScoreRender = BGTParse.convertMusicScoreRender(musicScoreRenderPtr, tracks);

        (trackNum, lyricsTrackIndex) = (musicScoreRender.trackNum, musicScoreRender.lyricsTrackIndex);
        (totalTime, tempo, totalWidth) = (musicScoreRender.totalTime, musicScoreRender.tempo, Main.totalWidth);
        string instruments = string.Join(',', bgtInfor.instrumentArr);
        CLog.i(tag, $"{musicScoreRender.title} ,tempo={tempo}, instrumentArr={instruments}, lyricsIndex={bgtInfor.lyricsTrackIndex}");
        // Comes last because the constructor reads the layout and the row above. The common line
        // start is the maximum over the drawers of all rows, so it can be asked for only once this
        // loop is through.
        foreach (TrackInfor row in trackInforList) row.Drawers = new RowDrawers(this, row);
    }

    // Which tracks are shown

    void ChooseRows(ScoreType scoreType, int mainTrackIndex, bool showJianpu, bool showLyrics)
    {
        // A negative index means that the caller names no track. It becomes 0 here, but the cases
        // below still test the original value.
        int main = Math.Max(mainTrackIndex, 0), words = bgtInfor.lyricsTrackIndex;
        (_curScoreType, _curMainTrackIndex) = (scoreType, main);
        // The rows themselves are not cleared here but appended to, so the list must have been
        // emptied before, as ForgetRows does.
        _pianoPartList.Clear();
        switch (scoreType)
        {
            case ScoreType.MusicalNotation:
                ChooseStaves();
                break;
            case ScoreType.GuitarTabs:
                // Without a named track the first one fit for tablature is taken. If there is none
                // this gives track 0, which the next line then writes on a staff.
                if (mainTrackIndex < 0) _curMainTrackIndex = main = Enumerable.Range(0, bgtInfor.trackNum).FirstOrDefault(ShowsAsTablature);
                AddRow(ShowsAsTablature(main) ? TrackType.GuitarTabs : TrackType.MusicalNotation, main);
                if (words > 0 && showJianpu) AddRow(TrackType.NumberedNotation, words);
                break;
            case ScoreType.NumberedNotation:
                AddRow(TrackType.NumberedNotation, main);
                // Words appear under numbered notation only when the caller has named a track.
                showLyrics &= mainTrackIndex >= 0;
                break;
            case ScoreType.ChordTabs:
                AddRow(TrackType.ChordName, main);
                (showLyrics, topMargin) = (true, 500);
                break;
            case ScoreType.AITrainer:
                // The trainer's track from setBgtInfor replaces the one passed in.
                AddRow(TrackType.GuitarTabs, _curMainTrackIndex = curTrainerTrackIndex);
                (showLyrics, topMargin) = (false, 30);
                break;
            case ScoreType.JazzDrum:
                AddRow(TrackType.JazzDrum, main);
                // Instruments [118, 118, 0] with main track 0 give two drum rows, tracks 0 and 1.
                // With main track 1 there is just one, as it would otherwise be shown twice.
                if (main != 1 && bgtInfor.instrumentArr is [DrumInstrument, DrumInstrument, ..]) AddRow(TrackType.JazzDrum, 1);
                (topMargin, topTitlePosY) = (100, -50);
                break;
            default:
                return;
        }
        // Added last, so that the words stand below the notes and row 0 stays the main row. A
        // words index of -1 adds nothing.
        if (showLyrics && words != -1) AddRow(TrackType.Lyrics, words);
    }

    void ChooseStaves()
    {
        // Instruments up to 9 qualify for staves. With instruments [0, 25, 1, 2] the candidates
        // are tracks 0, 2 and 3: without any part 1 the rows are 0 and 2, with parts [0, 0, 1, 1]
        // they are 2 and 3. If nothing qualifies, track 0 is shown.
        List<int> candidates = [.. Enumerable.Range(0, bgtInfor.trackNum).Where(track => bgtInfor.instrumentArr[track] <= 9)];
        _pianoPartList.AddRange(candidates.Where(track => bgtInfor.partArr[track] == 1));
        _curMainTrackIndex = candidates.FirstOrDefault();
        List<int> shown = _pianoPartList.Count > 0 ? _pianoPartList : candidates;
        foreach (int track in shown.Take(2).DefaultIfEmpty(0)) AddRow(TrackType.MusicalNotation, track);
    }

    bool ShowsAsTablature(int track)
    {
        int instrument = bgtInfor.instrumentArr[track];
        // Below 11 the answer is no, whatever the strings. 24 to 32 and 106 are accepted at once;
        // others need fewer than 9 strings, so instrument 40 passes with 4 and fails with 9.
        return instrument >= 11 && (instrument is >= 24 and <= 32 or 106 || bgtInfor.stringNumArr[track] < 9);
    }

    /// <summary>
    /// The count is read before the row is added, so index equals the place in the list. RowDrawers
    /// relies on that to find the row above.
    /// </summary>
    void AddRow(TrackType type, int track) =>
        trackInforList.Add(new TrackInfor { index = trackInforList.Count, trackType = type, trackIndex = track });
}
