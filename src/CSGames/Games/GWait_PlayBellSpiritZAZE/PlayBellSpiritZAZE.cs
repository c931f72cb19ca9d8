/*
 * Sets up a round from the lesson's material and answers the host's play, pause and back.
 * _InitData stops what is running, reads the kind of game, has ParseBGT lay out the score and load
 * it into the player, then prepares the bells or the keyboard and the view. CalculateMeasureTime
 * turns the first track into list_MeasureTime, the measures that can be played. gameType must be
 * known before the score is read, since it picks the packaged score and, through PlacesOf, decides
 * what is playable. Play starts a count-in, whose end starts the game or resumes it.
 */
using com.quorble.BGT;
using com.quorble.BGT.structs;
using com.quorble.common;
using com.quorble.Midi;

namespace CSGames;

/// <summary>
/// A hotel desk full of bells: a measure sounds behind the shutter, then the child rings it back note by note, on the bells or on a
/// small keyboard.
/// </summary>
public sealed partial class PlayBellSpiritZAZE : LittleGameBase
{
    const int LowestKey = 60, HighestKey = 73, Octave = 12;

    public enum GameType { Game_Clock = 0, Game_Piano = 1 }

    /// <summary>A measure with notes; its index counts the empty ones too.</summary>
    sealed record MeasureRenderData(float startTime, float endTime, int measureIndex, Stroke[] Strokes);

    /// <summary>
    /// The static audio callbacks reach the game through this; the one created last takes the place
    /// of any before it.
    /// </summary>
    public static PlayBellSpiritZAZE Instance;

    [TemplateField] SpriteGetter spriteGetter;
    [TemplateField] AnimationController animationController;
    [TemplateField] MyKeyBoardManager keyboardManager;
    [TemplateField] SceneObject Item_Clocks;

    GameType gameType;
    MeasureRenderData[] list_MeasureTime = [];
    /// <summary>Bells or keys that can be played besides those of a measure, by its index.</summary>
    readonly Dictionary<int, int[]> mixed = [];
    BellRange range;
    /// <summary>Where the score writes the first bell.</summary>
    int lowestDo;
    int CurrentClockTrackIndex;
    bool IsGamePlayed_Clock, IsGamePlayed_Piano;
    CountIn countIn;

    bool IsPiano => gameType == GameType.Game_Piano;

    protected override void OnCreated()
    {
        Instance = this;
        countIn = new CountIn(this, () =>
        {
            if (IsGameInit) ResumeTimeInvoke();
            else GameStart();
        });
        InitParams();
    }

    protected override void OnDisabled() => StopSteps();

    protected override void OnDestroyed()
    {
        EndAudioTune();
        // These engines are shared and were claimed while a round was set up, so they are given
        // back with the game.
        SharedEngine.Scores.Release(this);
        SharedEngine.Notes.Release(this);
        SharedEngine.ScorePlayer.Release(this);
        base.OnDestroyed();
    }

    protected override void _InitData(JsonNode node)
    {
        // Old steps and a running count-in go first, or they could fire into the new round.
        StopSteps();
        StopCountDown();
        (IsGameInit, IsUserSelect, IsCanCheck, awaitsHost) = (false, false, false, false);
        ResetSecond();
        (CanPlayEffect, WaitThenCheck, NodeCount, Score) = (true, true, 0, 0);
        AskFor(0);
        JsonNode material = GameMaterial.EntryOf(node);
        log("bgtUrl:" + material.Text("bgt"));
        // Any value but 0 means the keyboard.
        gameType = material.Int("gameType") == 0 ? GameType.Game_Clock : GameType.Game_Piano;
        AddMixRenderIndex(material);
        InitAniData();
        ParseBGT(material.Text("bgt"));

        SharedEngine.Notes.Claim(this);
        (Item_Clocks.Active, keyboardManager.Object.Active) = (!IsPiano, IsPiano);
        if (IsPiano) InitPiano();
        else InitClock();
        ResetView();
        InitProgressUI();
        SetIsHidePauseButton(false);
    }

    void AddMixRenderIndex(JsonNode material)
    {
        // Entries of an earlier round must not linger. When two entries carry the same index,
        // TryAdd keeps the first.
        mixed.Clear();
        foreach (JsonNode measure in material.At("mixRenderArr").Items())
            mixed.TryAdd(measure.Int("index"), [.. measure.At("mixData").Items().Select(key => key.AsInt())]);
    }

    void ParseBGT(string url)
    {
        // Played when the material names no score of its own.
        string packaged = Platform.PackagedFolder + (IsPiano ? "/bgt/piano.bgt" : "/bgt/按钟测试.bgt");
        SharedEngine.Scores.Claim(this);
        MusicScoreRender score = ScoreLayout.Make(url == "" ? packaged : LessonUtil.URLtoLessonPath(url, false),
            0, 60.090088f, 30, 1334, 750, 0, [0]);

        SharedEngine.ScorePlayer.Claim(this);
        // The player is built from the current score, so this has to follow ScoreLayout.Make.
        MidiPlayer.createWithMSRender(BGTParse.currentMSRenderPtr(), SoundFonts.Default);
        MidiPlayer.midi_changeTrackInstrument(0, 1, IsPiano ? 0 : DeskBells.Bank);
        // The track behind the last one is the metronome.
        MidiPlayer.turnOffTrack(score.trackNum);
        MidiPlayer.midi_changeTrackVolume(0, 127);
        MidiPlayer.stop();
        CalculateMeasureTime(score.trackRenderArr[0]);
    }

    void CalculateMeasureTime(TrackRender track)
    {
        Stroke[] strokes = Stroke.Of(track);
        range = BellRange.Of(track.beatRenderArr);
        // A track without pitches counts as middle C, because Min throws on an empty sequence.
        int lowest = strokes.SelectMany(stroke => stroke.Pitches).DefaultIfEmpty(DeskBells.MiddleC).Min();
        // Rounds down to the C at or below the lowest pitch, but not below middle C: 76 gives 76 /
        // 12 * 12 = 72, while 55 gives 48 and is raised to 60.
        lowestDo = Math.Max(DeskBells.MiddleC, lowest / Octave * Octave);
        // Comes after lowestDo, which PlacesOf needs for bells. Strokes that no bell or key can
        // play are left out, and with them measures that have no others, so a place in this list
        // can differ from measureIndex: with notes only in measures 0 and 2, entry 1 has
        // measureIndex 2.
        list_MeasureTime =
        [
            .. strokes.Where(stroke => PlacesOf(stroke.Pitches).Any()).GroupBy(MeasureOf).Select(group =>
            {
                MeasureRender measure = track.measureRenderArr[group.Key];
                float start = measure.measureOffsetTime;
                return new MeasureRenderData(start, start + measure.measureTime, group.Key, [.. group]);
            }),
        ];

        int MeasureOf(Stroke stroke) => track.beatRenderArr[stroke.Beat].measureRenderIndex;
    }

    /// <summary>The bells, or the keys, that sound these pitches.</summary>
    int[] PlacesOf(int[] pitches) => IsPiano ? [.. pitches.Select(KeyOf).Distinct()] : BellsOf(pitches);
    /// <summary>
    /// Pitches without a bell give no positive number and are dropped; two pitches on the same bell
    /// count once.
    /// </summary>
    int[] BellsOf(int[] pitches) => [.. pitches.Select(pitch => DeskBells.BellOf(pitch, lowestDo)).Where(bell => bell > 0).Distinct()];

    /// <summary>A note beyond the keyboard is played on the nearest key of its name.</summary>
    static int KeyOf(int pitch) => KeyTouches.Shown(pitch, LowestKey, HighestKey);

    /// <summary>
    /// Finds the bells a track in the toolbox: track 0 when the toolbox is created here, otherwise
    /// a new one, unless IsGamePlayed_Clock is set and the index from before still holds.
    /// </summary>
    void InitClock()
    {
        if (!MidiToolbox.isCreated)
        {
            MidiToolbox.create(SoundFonts.Default, DeskBells.Bank, DeskBells.Preset);
            CurrentClockTrackIndex = 0;
        }
        else if (!IsGamePlayed_Clock)
        {
            // Taken before addTrack, the count is the index of the track about to be added: with
            // tracks 0 and 1 present, the new one is 2.
            CurrentClockTrackIndex = MidiToolbox.trackCount;
            MidiToolbox.addTrack(DeskBells.Preset, DeskBells.Bank);
        }
        // A game with keys may have changed it since.
        MidiToolbox.midiToolbox_changeTrackPreset(CurrentClockTrackIndex, DeskBells.Preset, DeskBells.Bank);
        foreach (SceneObject bell in Item_Clocks.getChildren()) SetClockState(true, bell);
    }

    void InitPiano()
    {
        keyboardManager.Init(LowestKey, 8);
        // Adding a track in every round would pile them up, so this depends on IsGamePlayed_Piano.
        if (!IsGamePlayed_Piano) keyboardManager.AddMidiTrack();
    }

    // The host

    protected override void _BranchPlay()
    {
        if (!awaitsHost) countIn.Start();
    }

    protected override void _BranchPause()
    {
        // A count-in left running would start or resume the game in the middle of the pause.
        StopCountDown();
        GamePause();
    }

    public void StopCountDown() => countIn.Stop();
    public void GamePause() => PauseTimeInvoke();

    protected override void _BranchBack() => PauseTimeInvoke();
}
