/*
 * Runs a game in which strumming the chord shown on the net catches passing fish until the rounds
 * or the time are over. _InitData reads material and score and leaves the game paused;
 * StartPlayGame sets it going, and OnFrame then drives the countdown, the fish and the catching.
 * The ear reports through SetChordStatus, which only sets isRight, and OnFrame acts on it.
 * ShowEndPanel closes the game once, and UploadData reports the result that RoundResult works out
 * from the failures so far.
 */
using com.quorble.Audio;
using com.quorble.BGT.structs;
using CSNotation;

namespace CSGames;

/// <summary>
/// The chord on the net catches the fish that passes it. A full net is emptied and comes back with the song's next chord.
/// </summary>
public abstract partial class ChordFishingGame : LittleGameBase
{
    protected const string Templates = "GWait_FishingGame/Prefabs/FishingGame/";
    /// <summary>
    /// The volume starts at -110 and the microphone turns green only above it, so it stays white
    /// until something is measured. LiveSeconds is one day, 24 * 3600.
    /// </summary>
    const float maxVolume = -110, LiveSeconds = 86400;
    const int Replays = -1, Passes = 0, GoesOn = 1;

    public bool isMiniGame;

    [TemplateField] SceneObject countDown, diagramHolder;
    [TemplateField] Text countDownText, chordText;
    [TemplateField] Image microphone;
    [TemplateField] Sprite chord_new_4_4, chord_new_4_5, chord_new_4_6;

    [NotCopied] protected FishingGameMainJsonData material;
    [NotCopied] protected TrackRender track;
    [NotCopied] protected ChordNode diagram;
    protected bool isGaming, isGameEnd;

    [NotCopied] readonly ChordEar ear;
    [NotCopied] ChordRender[] chordRenderArr = [];
    int maxPlayRoundCount = 2, oneRoundPlayTimes = 4;
    /// <summary>
    /// rightTimes counts the full nets and is also the index of the chord to play. resultCunt
    /// counts the results handed in without a pass.
    /// </summary>
    int rightTimes, inLiveMode, mode, replayCount, passReplayCount, resultCunt;
    float countDownTime = 300, audioVolumeResult = maxVolume;
    bool isArmed, isRight, isPass;

    protected ChordFishingGame() => ear = new ChordEar(SetChordStatus);

    protected abstract int[] Tuning { get; }
    /// <summary>A recorded game is not played again after its first failure.</summary>
    protected virtual bool IsRecorded => false;

    protected abstract ChordNode MakeDiagram(JsonNode entry, Transform holder);
    /// <summary>Starts a game that was prepared again.</summary>
    protected abstract void PlayAgain();
    protected virtual void OnChordShown(in ChordRender chord) { }
    protected virtual void Conclude() => UploadData();

    public void setInLiveMode(int liveMode) => inLiveMode = liveMode;

    protected static ChordNode MakeUkuleleDiagram(Transform holder) =>
        new UkuleleChordNode(Copy(LittleGameAssetsTools.Load<SceneObject>(Templates + "UkuleleChordNewFishGame"), holder),
            CCStaveSpriteSet.Instance);

    /// <summary>
    /// With the failures forgotten, the next visit offers a second try again.
    /// </summary>
    protected override void OnLeft() => resultCunt = 0;

    protected override void OnDisabled()
    {
        ear.Switch(false);
        if (!StripEar.Exists) return;
        AudioProcess.enableRecordVolumeCal(false);
        AudioProcess.enableCal(false);
    }

    protected override void _InitData(JsonNode node)
    {
        JsonNode entry = GameMaterial.EntryOf(node);
        if (entry != null) material = FishingGameMainJsonData.Of(entry);
        track = VDMiDiManager.Instance.GetMusicScoreRenderData(material.bgtUrl, 0, 110, 30, 1334, 750, 0).trackRenderArr[0];
        // A chord that is only named has no strings to strum.
        chordRenderArr =
        [
            .. (track.chordRenderArr ?? []).Where(chord => !string.IsNullOrEmpty(chord.markName) && chord.fretArr?.Any(fret => fret >= 0) == true),
        ];
        // UpdateChordUI reads the first chord without a check and relies on this.
        if (chordRenderArr.Length == 0) throw new InvalidDataException("The score has no chords.");
        LoadMusic(entry.Text("bgMusic"), () => isGaming && !isGameEnd);
        // On a second preparation the old diagram would otherwise remain in the holder beside the
        // new one.
        if (diagram != null) DestroyNow(diagram.chordGameObj);
        diagram = MakeDiagram(entry, diagramHolder.Transform);
        InitFishData();
        BranchPause();
    }

    /// <summary>
    /// Puts a round back to its start from the material already read, so it serves the first game
    /// and each replay. It leaves resultCunt alone, which is how a replay is known as the second
    /// try.
    /// </summary>
    protected void InitFishData()
    {
        DropWaits();
        ResetSea();
        Get<AudioSource>().Stop();
        countDown.Active = inLiveMode != 1;
        countDownTime = inLiveMode == 1 ? LiveSeconds : Positive(material.countdown, 300);
        ShowTime();
        (maxPlayRoundCount, fishDis) = (Positive(material.maxRound, 2), Positive(material.fishDistance, 400));
        oneRoundPlayTimes = Positive(material.notePlayNum, 4);
        (rightTimes, mode, isGameEnd, isRight, isPass) = (0, Passes, false, false, false);
        (audioVolumeResult, microphone.Color) = (maxVolume, Color.white);
        // Before Arm, which takes the frets to listen for from the diagram.
        UpdateChordUI();
        Arm();
    }

    /// <summary>
    /// "0", "-3", "2.5" and a missing text all give the usual value.
    /// </summary>
    static int Positive(string text, int usual) => int.TryParse(text, out int number) && number > 0 ? number : usual;

    void ShowTime() => countDownText.Value = ClockText.Of(countDownTime);

    // The chord

    bool HasRoundLeft => rightTimes < maxPlayRoundCount && rightTimes < chordRenderArr.Length;

    /// <summary>
    /// Needs rightTimes to be below the number of chords. Callers in mid-game ensure it: OnLanded
    /// redraws the current chord, and LowerNet asks HasRoundLeft first.
    /// </summary>
    void UpdateChordUI()
    {
        ChordRender chord = chordRenderArr[rightTimes];
        int strings = diagram.StringNumber;
        diagram.clearUI();
        diagram.updateChordStatus(0);
        chordText.Value = chord.markName;
        // Frets and fingers are cut to the strings of the diagram; missing fingers give an empty
        // list.
        diagram.initChordData("", [.. chord.fretArr.Take(strings)], [.. (chord.fingerArr ?? []).Take(strings)]);
        diagram.drawChordUI();
        if (strings == 4) ShowGrid();
        OnChordShown(chord);
    }

    /// <summary>The grid is drawn behind the level bars, in the game's own ink.</summary>
    void ShowGrid()
    {
        Image border = diagram.chordGameObj.getChildByName("chordBorder").Get<Image>();
        border.Color = Color.clear;
        diagram.chordGameObj.getChildByName("chordBG").Get<Image>().Sprite = border.Sprite.Name switch
        {
            "chord_new_4_5" => chord_new_4_5,
            "chord_new_4_6" => chord_new_4_6,
            _ => chord_new_4_4,
        };
    }

    /// <summary>
    /// May be called again at any time, as after each landed fish and each resume. The diagram has
    /// to show the current chord beforehand.
    /// </summary>
    void Arm()
    {
        isArmed = true;
        if (!StripEar.Exists) return;
        AudioProcess.setRecordVolumeCallback(OnVolume);
        AudioProcess.startRecordVolume();
        AudioProcess.enableRecordVolumeCal(true);
        AudioProcess.startChordTune();
        ear.Tune(Tuning, 0, 0);
        ear.Expect(diagram.Frets);
        ear.Switch(true);
        AudioProcess.enableCal(true);
    }

    /// <summary>
    /// A caught fish in flight, the net's trip, a pause and the end each make the game deaf.
    /// </summary>
    bool Listens => isArmed && isGaming && !isGameEnd;

    void OnVolume(float decibels)
    {
        if (Listens) audioVolumeResult = decibels + (PlatformUtil.isAndroid() ? ApplicationData.Instance.androidVolumeOffset : 0);
    }

    void SetChordStatus(ChordVerdict verdict)
    {
        if (!Listens || verdict.StatusArr == null) return;
        // Kept until OnFrame uses it, so a wrong verdict arriving before the next frame does not
        // wipe out a right one.
        isRight |= verdict.IsRight;
        ear.ShowOn(diagram, verdict, verdict.IsRight);
    }

    // Playing

    protected void StartPlayGame()
    {
        isGaming = true;
        // In the pause a tuner may have taken the ear.
        if (isArmed) Arm();
        // If a fish was in flight or the net on its way, nothing is armed above; the resumed
        // tweens do that when they end.
        Tween.Resume(chain);
        if (!isGameEnd) PlayMusic();
    }

    protected override void _BranchPause()
    {
        isGaming = false;
        Tween.Pause(chain);
        Get<AudioSource>().Pause();
    }

    protected override void OnFrame()
    {
        if (!isGaming || isGameEnd) return;
        countDownTime -= Time.Delta;
        ShowTime();
        // Checked before the catch, so when the time ends in the same frame as a right chord, the
        // time decides.
        if (countDownTime <= 0)
        {
            ShowEndPanel(hasPassed: false);
            return;
        }
        microphone.Color = maxVolume < audioVolumeResult ? Color.green : Color.white;
        Swim();
        if (!isRight) return;
        // Used up whether or not a fish is there. A chord strummed at an empty zone catches
        // nothing later, and the game stays armed.
        isRight = false;
        if (inNetFishObjList.Count > 0) Catch();
        else diagram.matchFlag.Active = false;
    }

    // The end

    void ShowEndPanel(bool hasPassed)
    {
        // The first end counts. The clock runs on during the net's last trip, so time that runs
        // out there still means a failure.
        if (isGameEnd) return;
        (isGameEnd, isPass) = (true, hasPassed);
        Get<AudioSource>().Stop();
        if (isMiniGame) mode = hasPassed ? Passes : Replays;
        After(1, isMiniGame ? UploadData : Conclude);
    }

    public void RestartClick()
    {
        (mode, replayCount) = (Replays, replayCount + 1);
        UploadData();
    }

    public void PassRestartClick()
    {
        (mode, passReplayCount) = (Replays, passReplayCount + 1);
        UploadData();
    }

    public void NextGameClick()
    {
        mode = GoesOn;
        UploadData();
    }

    protected void UploadData()
    {
        log(new JsonObject { ["replayCount"] = replayCount, ["passReplayCount"] = passReplayCount }.ToJsonString());
        // Taken before resultCunt rises, because RoundResult asks how many failures came earlier.
        GameResultInfo result = RoundResult();
        if (!isPass) resultCunt++;
        GameEnd(result);
        // Only a mini game restarts itself here; otherwise the second try comes through Replay.
        if (mode == Replays && isMiniGame) InitFishData();
    }

    protected GameResultInfo RoundResult()
    {
        GameResultInfo result = ResultOf(0, null);
        if (isPass) return result;
        // The first failure gives 0 stars and a second try, the next one 1 star, later ones -1. A
        // recorded game gets 1 star at its first failure, with no second try.
        bool mayRetry = resultCunt == 0 && !IsRecorded;
        (result.getStar, result.integral) = mayRetry ? (0, 0) : resultCunt <= 1 ? (1, 1) : (-1, integral);
        if (mayRetry) (result.nextQusetion, result.isSecondTry) = (Replay, true);
        return result;
    }

    protected void Replay()
    {
        InitFishData();
        // PlayAgain has to find a paused, freshly prepared game, as after _InitData.
        BranchPause();
        PlayAgain();
    }
}
