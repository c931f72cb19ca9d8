/*
 * Holds the level's switches and screen measures, wraps the static music players, and loads a
 * score into an object with its beats and measures. LoadBgt checks the file, frees the score
 * before it, has Lay parse and lay out the new one, creates the players and copies out what a
 * scene needs. Parser and players are static, so one score is open at a time. The flags isLoadBgt
 * and midiToolboxIsCreate record what has been created, and Free and midiToolbox_free act on them.
 * InitBaseData should run before a score is loaded, because loading reads isUseRhythmGrouping.
 */
using com.quorble.BGT;
using com.quorble.BGT.structs;
using com.quorble.Midi;
using CSGames;

namespace CrossTheRiver;

/// <summary>The switches and measures of the level; an object of it is the score of one scene.</summary>
public sealed class CrossTheRiverData
{
    const string _tag = "CrossTheRiverData";
    const string TestMaterial = "Assets/Games/GRhythm_CrossTheRiver/test/GRhythm_CrossTheRiver.json";
    public const int boxMaxNumber = 12;

    /// <summary>
    /// Set from the level by InitBaseData; Lay may also turn isUseRhythmGrouping on.
    /// </summary>
    public static bool gameIsOpenTips, isUseRhythmGrouping, boxInitIsCanFold;
    public static float screenWidth, screenHeight, rootUIScale;
    /// <summary>
    /// Decides whether the MIDI player is created, started, stopped and freed. It must not change
    /// while a score is open, or Free would skip a player that exists or free one that was never
    /// created.
    /// </summary>
    public static bool editorModeIsPalyBgt = true;
    public static readonly bool isShowLog = CLogCat.isShowTestLog;
    static bool isLoadBgt, midiToolboxIsCreate;

    /// <summary>Seconds of the score that the boxes stand for.</summary>
    public float useBgtTime;
    public BeatRender[] beatRenderArr = [];
    public MeasureRender[] measureRenderArr;
    public int[] lineGroupArr;

    /// <summary>
    /// Lowers the flags without freeing anything, so that after this event no score or toolbox
    /// counts as open.
    /// </summary>
    static CrossTheRiverData() => FrameLoop.Beginning += () => isLoadBgt = midiToolboxIsCreate = false;

    static string sf2SoundPath => SoundFonts.Default;

    /// <summary>A line for developers, written while the test log is on.</summary>
    public static void Trace(string tag, FormattableString text)
    {
        if (isShowLog) CLog.i(tag, FormattableString.Invariant(text));
    }

    /// <summary>
    /// A step of the game, always written and as an error, so that it stands out in the engine's log. Without the costly stack.
    /// </summary>
    public static void Report(string text) => Platform.Note(text);

    public static void InitBaseData(JsonNode level)
    {
        // A switch is on for the value 1 alone; other numbers leave it off.
        gameIsOpenTips = level.Int("gameIsOpenTips") == 1;
        isUseRhythmGrouping = level.Int("isUseRhythmGrouping") == 1;
        boxInitIsCanFold = level.Int("boxInitIsCanFold") == 1;
    }

    /// <summary>
    /// rootUIScale sets the figure's walking speed, and screenWidth the distance between scenes and
    /// the place of the tray.
    /// </summary>
    public static void SetRatio(float scale, float width, float height) =>
        (rootUIScale, screenWidth, screenHeight) = (scale, width, height);

    /// <summary>Where a file of the material lies; "" for one outside the lesson's and the app's own folders.</summary>
    public static string LocalPath(string address)
    {
        // Quotation marks and outer blanks are removed first, so that a quoted path is judged and
        // opened like a bare one.
        address = address.Replace("\"", "").Trim();
        if (WebCall.IsWebAddress(address)) return LessonUtil.URLtoLessonPath(address, false);
        string path = StgFile.DataPathFix(address);
        // An empty path or one with a null character is turned away before the folder test, since
        // .NET path methods throw on such input.
        if (path == "" || path.Contains('\0')) return "";
        string[] allowed = [AppContext.BaseDirectory, Platform.PackagedFolder,
            LessonUtil.lessonPath(LessonData.Instance.getCurrentLessonId())];
        // The path must lie inside one of the three folders. The "" given otherwise makes
        // File.Exists false, so HasBgt treats the file as missing.
        return allowed.Any(folder => SafePath.IsInside(folder, path)) ? path : "";
    }

    public static bool HasBgt(string bgtPath)
    {
        if (File.Exists(LocalPath(bgtPath))) return true;
        CLog.Ex(_tag, "bgt路径错误........" + bgtPath);
        return false;
    }

    /// <summary>Null when the file is missing.</summary>
    public static CrossTheRiverData LoadBgt(string bgtPath)
    {
        if (!HasBgt(bgtPath)) return null;
        // Stands after the check, so a missing file leaves the open score untouched, and before
        // Lay, which begins a new render.
        Free();
        MusicScoreRender score = Lay(LocalPath(bgtPath));
        CLog.i(_tag, $"MidiPlayer.createWithMSRender............editorModeIsPalyBgt={editorModeIsPalyBgt}");
        if (editorModeIsPalyBgt)
        {
            // Takes the pointer of the render that Lay has just made, so Lay has to run first.
            MidiPlayer.createWithMSRender(BGTParse.currentMSRenderPtr(), sf2SoundPath);
            MidiPlayer.turnOffTrack(score.trackNum);
        }

        var data = new CrossTheRiverData();
        // The first track with beats supplies the score. Arrays it lacks become empty ones below,
        // so readers of beats and measures need no null test.
        TrackRender track = score.trackRenderArr.FirstOrDefault(each => each.beatRenderArr is { Length: > 0 });
        data.beatRenderArr = track.beatRenderArr ?? [];
        LogBeats(data.beatRenderArr);
        data.measureRenderArr = track.measureRenderArr ?? [];
        // Asked after Lay, which may have turned the switch on. The groups of the measures are
        // joined in order: [2, 2] and [4] become [2, 2, 4]. With the switch off lineGroupArr stays
        // null.
        if (isUseRhythmGrouping) data.lineGroupArr = [.. data.measureRenderArr.SelectMany(measure => measure.lineGroupArr ?? [])];
        MidiToolbox.create(sf2SoundPath, 0, 0);
        isLoadBgt = midiToolboxIsCreate = true;
        CLog.i(_tag, "bgt 加载完成..............");
        return data;
    }

    static void LogBeats(BeatRender[] beats)
    {
        foreach ((int i, BeatRender beat) in beats.Index())
        {
            // Beats may come without notes or pitches, so null arrays are logged as empty.
            IEnumerable<string> notes = (beat.noteRenderArr ?? [])
                .Select(note => $"{note.octave}__{note.numbered}__{BgtExtend.pitchNameArr[note.numbered]}___{note.positionIndex}");
            CLog.i(_tag, $"..{i}....{beats.Length}.........isEmpty={beat.isEmpty}......beatTime=={beat.beatTime}.....是否浮点={beat.isDotted}"
                + $"......是否双浮点={beat.isDoubleDotted}.....duration=={beat.duration}..........pitchArr=={string.Join(',', beat.pitchArr ?? [])}"
                + $".......noteRenderArr.numbered=={string.Join(',', notes)}.........");
        }
    }

    static MusicScoreRender Lay(string path)
    {
        BGTParse.newBgtRender();
        if (path.EndsWith(".txt", StringComparison.OrdinalIgnoreCase))
        {
            // Text scores use rhythm grouping whatever the level says. The switch is static and
            // stays on for later scores until InitBaseData sets it again.
            isUseRhythmGrouping = true;
            BGTParse.parseStr(File.ReadAllText(path), new BgtConfig());
        }
        else BGTParse.parse(path, new BgtConfig());
        var layout = new RenderInfor
        {
            viewHeight = 240,
            viewWidth = ScreenResolution.width,
            spaceHeight = 60,
            baseNoteWidth = MusicNotationConfig.baseNoteWidth,
            type = 1,
        };
        return BGTParse.render(layout, [0], null, -1, 1);
    }

    public static void Free()
    {
        // Makes repeated calls harmless: LoadBgt, going back and the game's release can each call
        // this without freeing twice.
        if (!isLoadBgt) return;
        CLog.i(_tag, "CrossTheRiverData..free().......释放. .............");
        if (editorModeIsPalyBgt)
        {
            // The player is stopped and freed before the parser's data, from whose render it was
            // created.
            MidiPlayer.stop();
            MidiPlayer.free();
        }
        BGTParse.bgt_free();
        isLoadBgt = false;
    }

    public static void MidiPlayer_startAtTime(float seconds)
    {
        CLog.i(_tag, $"MidiPlayer_startAtTime............editorModeIsPalyBgt={editorModeIsPalyBgt}...........{seconds}");
        if (editorModeIsPalyBgt) MidiPlayer.startAtTime(seconds);
    }

    public static void MidiPlayer_stop()
    {
        CLog.i(_tag, $"MidiPlayer_stop............editorModeIsPalyBgt={editorModeIsPalyBgt}");
        if (editorModeIsPalyBgt) MidiPlayer.stop();
    }

    /// <summary>Ends a little early, so that the same note can be struck again.</summary>
    public static void midiToolbox_playNode(int[] pitchArr, int[] dynamicArr, int trackIndex, float duration)
    {
        // A note asked for 1.5 seconds is played for 1.45.
        duration -= 0.05f;
        CLog.E(_tag, $"midiToolbox_playNode......pitchArr={string.Join(",_", pitchArr)}....dynamicArr={string.Join(",_", dynamicArr)}"
            + $"...trackIndex={trackIndex}...duration={duration}");
        MidiToolbox.midiToolbox_playNode(pitchArr, dynamicArr, trackIndex, duration);
    }

    public static void midiToolbox_free()
    {
        // The flag lets both going back and the later release call this; the second call does
        // nothing.
        if (midiToolboxIsCreate) MidiToolbox.midiToolbox_free();
        midiToolboxIsCreate = false;
    }

    /// <summary>Its paths keep their placeholders until they are opened.</summary>
    public static JsonNode test_GetData() =>
        JsonReading.Parse(StgUIUtil.MiniFy(File.ReadAllText(Path.Combine(Platform.PackagedFolder, TestMaterial))));
}
