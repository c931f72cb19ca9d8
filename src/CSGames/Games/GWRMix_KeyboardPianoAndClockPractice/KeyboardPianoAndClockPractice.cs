/*
 * Runs a practice in which a melody from the material is played on piano or desk bells, in a mode
 * that waits or one that keeps time. _InitData reads the material, lays out the screen and calls
 * EnterMode, which picks the normal or the slow run, builds the parts and deals one of them. The
 * buttons change one setting, such as mode, instrument or hand, and then deal a part again through
 * EnterMode or Reset. Both of these set hasStarted and isCountDown before DealGameData, as the two
 * decide how the dealt part begins.
 */
using com.quorble.Midi;
using com.quorble.MusicalNotation;
using com.quorble.common;
using CSNotation;

namespace CSGames;

/// <summary>
/// A melody on the piano or the desk bells, real or on the screen. In wait mode the staff stops at each note; in rhythm mode it runs,
/// and a poor run is played once more, slowly.
/// </summary>
public sealed partial class KeyboardPianoAndClockPractice : PlayAlongGame
{
    public enum GameType { GameType_Piano, GameType_Clock }
    public enum GameMode { GameMode_Wait, GameMode_Rhythm }
    public enum PlayMode { PlayMode_Normal, PlayMode_Slow }

    /// <summary>
    /// These are positions in the array that PartsOfMode builds, so its order of normal, slow and
    /// prompt must stay in step with them.
    /// </summary>
    const int NormalPart = 0, SlowPart = 1, PromptPart = 2;
    const int LeftHand = 0, RightHand = 1, BothHands = 2;

    [TemplateField] SceneObject backPanelObj, handPanel;

    KeyboardPianoAndClockScene keyboardScene;
    JsonNode material;
    GameType gameType;
    GameMode curGameMode;
    PlayMode curPlayMode;
    int handMode, passTime;
    float waitTime;
    /// <summary>
    /// Reset and OnGoOn set hasStarted and EnterMode clears it; while it is set, PlaysStartMusic is
    /// false.
    /// </summary>
    bool isGrandStaff, hasStarted;
    /// <summary>The prompt before the slow run is said once.</summary>
    bool isFirstSlow = true;
    /// <summary>1 while parts begin with their guide; the prompt ends that.</summary>
    int startIndex = 1;

    bool IsBells => gameType == GameType.GameType_Clock;
    bool IsRhythm => curGameMode == GameMode.GameMode_Rhythm;
    bool IsOnScreen => isUseVirtualirtualInstruments;

    protected override bool RecordsSound => IsRhythm;
    protected override bool PlaysStartMusic => !hasStarted && startIndex == 1;
    protected override bool ResumesAtOnce => false;
    protected override bool HoldsStaff => isModePause;
    /// <summary>
    /// The slow music counts only when a tempo is asked for; with asked at 0 the piano table is
    /// used even if the part has a SlowMusicUrl.
    /// </summary>
    protected override TempoTable Tempos => (written, asked) =>
        asked > 0 && Part.SlowMusicUrl != "" ? TempoChoice.MouthOrgan(written, asked) : TempoChoice.Piano(written, asked);

    protected override void OnCreated()
    {
        base.OnCreated();
        chordEar = new ChordEar(chordTuneCallback);
        WireInstruments();
    }

    protected override void OnFirstFrame()
    {
        base.OnFirstFrame();
        keys.keyboardManager.SetBlackKeyUsingSpriteTips();
    }

    protected override void _InitData(JsonNode node)
    {
        material = GameMaterial.EntryOf(node);
        keyboardScene = Object.GetInParents<KeyboardPianoAndClockScene>();
        gameType = material.Int("gameType") == 0 ? GameType.GameType_Piano : GameType.GameType_Clock;
        (isGrandStaff, isUseVirtualirtualInstruments) = (material.Int("is_max_stave") == 1, material.Int("isVirtual") == 1);
        (waitTime, passTime, startIndex) = ((float)material.Number("wait_time"), material.Int("pass_time"), 1);
        // Only a grand staff leaves a choice of hands: a handMode of 5 is clamped to 2, and on a
        // single staff the value is ignored for BothHands.
        handMode = isGrandStaff ? Math.Clamp(material.Int("handMode"), LeftHand, BothHands) : BothHands;
        if (KeyboardPianoAndClockScene.isQuPuScene)
            curGameMode = keyboardScene != null && keyboardScene.StartsInRhythm ? GameMode.GameMode_Rhythm : GameMode.GameMode_Wait;

        mnPractice.recognizeType = IsBells ? 1 : 0;
        if (IsBells) createMidiToolbox();
        CloseResult();
        LayOut();
        EnterMode(isCounted: false);
    }

    protected override void SetBacking(string path)
    {
        bool hasSlowMusic = Part.Tempo > 0 && Part.SlowMusicUrl != "";
        // Slow music of the part's own passes without the table. Otherwise HasBacking decides:
        // written at 50 it takes 55, 60 or 70 but not 50 or 65, written at 65 it takes none, and
        // written at 80 it takes every tempo. A refusal ends here, before base.SetBacking.
        if (!hasSlowMusic && !HasBacking(Layer.Tempo, Part.Tempo)) return;
        base.SetBacking(path);
    }

    /// <summary>Pieces are accompanied at the tempos that their tracks were made for.</summary>
    public static bool HasBacking(int written, int asked) => written switch
    {
        < 60 => asked is <= 0 or 60 or 70 || asked < 60 && asked != written,
        60 or 70 => asked is <= 0 or 60 or 70,
        _ => written > 70,
    };

    void createMidiToolbox()
    {
        log("createMidiToolbox........");
        SharedEngine.Notes.Claim(this);
        MidiToolbox.create(SoundFonts.Default, DeskBells.Bank, DeskBells.Preset);
    }

    // Parts

    /// <param name="isCounted">False leaves the start to the host.</param>
    void EnterMode(bool isCounted)
    {
        // In rhythm mode an integral below FullStars picks the slow part; wait mode starts with
        // the normal one whatever the integral is.
        bool isSlow = IsRhythm && KeyboardPianoAndClockScene.integral < KeyboardPianoAndClockScene.FullStars;
        curPlayMode = isSlow ? PlayMode.PlayMode_Slow : PlayMode.PlayMode_Normal;
        ReadParts(PartsOfMode());
        (hasStarted, isCountDown) = (false, isCounted);
        DealGameData(isSlow ? SlowPart : NormalPart);
        // isCounted holds for this one deal only, so the flag is put back afterwards.
        isCountDown = true;
    }

    /// <summary>The material names two tempos; the prompt that leads to the slow one is a step of its own here.</summary>
    JsonObject PartsOfMode()
    {
        // A material with a single part uses the same data for both runs, since slow falls back to
        // normal.
        JsonNode normal = material.At("parts").At(0), slow = material.At("parts").At(1) ?? normal;
        var prompt = new JsonObject
        {
            ["mode"] = PlayAlongPart.Prompt,
            ["audio_url"] = slow.Text("audio_url") != "" ? slow.Text("audio_url") : normal.Text("audio_url"),
            ["next"] = new JsonArray(new JsonObject { ["index"] = SlowPart }),
        };
        return new()
        {
            ["bgMusic"] = material.Text("bgMusic"),
            ["startmusic"] = material.Text(IsRhythm ? "startmusic1" : "startmusic"),
            ["parts"] = new JsonArray(Played(normal), Played(slow), prompt),
        };

        // A JsonNode can have only one parent, so the data is cloned before it goes into the new
        // tree; the node itself still belongs to the material, and assigning it would throw.
        JsonObject Played(JsonNode part) => new()
        {
            ["mode"] = IsRhythm ? PlayAlongPart.PlayAlong : PlayAlongPart.Waiting,
            ["data"] = part.At("data")?.DeepClone(),
        };
    }

    protected override void Rewind()
    {
        voice.Drop();
        InitUI();
        // Both switches are false for the on-screen instrument, and they are set before
        // startAudioProcess is called.
        MusicalNotationGamePractice.needAudioCallBack = mnPractice.EnableAudioProcess = !IsOnScreen;
        mnPractice.startAudioProcess();
        onHandChangedMNLayerSetting(handMode);
    }

    /// <summary>The staff as before its first beat. It and the keys report to this practice.</summary>
    public void InitUI()
    {
        ListenToStaff();
        ForgetRun();
        flash.Clear();
        // This goes straight to the base version, so the override above, which calls InitUI, is
        // not entered again.
        base.Rewind();
    }

    /// <summary>The running part from its start, without the guide.</summary>
    public void Reset(bool isPlay)
    {
        backPanelObj.Active = handPanel.Active = false;
        (hasStarted, isCountDown) = (true, isPlay);
        DealGameData(curPlayMode == PlayMode.PlayMode_Slow ? SlowPart : NormalPart);
        isCountDown = true;
    }

    protected override void _BranchPlay()
    {
        // While the pause panel is open, a start from the host is ignored; OnGoOn closes the panel
        // and starts.
        if (!backPanelObj.Active) StartOrResume();
    }

    // Buttons

    public void onPauseButtonClick()
    {
        if (isAllGameOver) return;
        Choose(false);
        backPanelObj.Active = true;
        Pause();
        OnBranchPlayStatesChange(false);
    }

    public void OnGoOn()
    {
        Choose(true);
        (backPanelObj.Active, hasStarted) = (false, true);
        StartOrResume();
        OnBranchPlayStatesChange(true);
    }

    public void OnBack()
    {
        Halt();
        backPanelObj.Active = false;
        CSceneManager.BackScene();
    }

    public void OnReset()
    {
        Choose(true);
        Reset(true);
    }

    public void OnSwitchGameMode()
    {
        Choose(true);
        backPanelObj.Active = false;
        curGameMode = IsRhythm ? GameMode.GameMode_Wait : GameMode.GameMode_Rhythm;
        // EnterMode rebuilds the parts, because their way of playing and the start music depend on
        // IsRhythm.
        EnterMode(isCounted: true);
    }

    public void OnSwitchInstrument()
    {
        // IsOnScreen reads this very field, so the assignment toggles it before OnReset deals the
        // part anew.
        isUseVirtualirtualInstruments = !IsOnScreen;
        OnReset();
    }

    public void OnHandButton()
    {
        SkipGuide();
        handPanel.Active = !handPanel.Active;
    }

    public void onHandChanged(int index)
    {
        handMode = index;
        LayOut();
        OnReset();
    }

    protected override void OnLeft()
    {
        base.OnLeft();
        ForgetRun();
    }

    protected override void OnDestroyed()
    {
        voice.Free();
        if (IsBells) log("FreeMidiToolbox........");
        SharedEngine.Notes.Release(this);
        base.OnDestroyed();
    }
}
