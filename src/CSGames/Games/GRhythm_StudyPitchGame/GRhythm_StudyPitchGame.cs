using com.quorble.common;
using com.quorble.MusicalNotation;

namespace CSGames;

/// <summary>
/// The notes of a song drift along the staff towards a fire, one by one. A monster rows along below and eats each one that the child
/// finds in time: on a real piano, on the keys of the screen, or among eight desk bells.
/// </summary>
public sealed partial class GRhythm_StudyPitchGame : LittleGameBase
{
    public enum GameType { game_Piano = 0, game_Clock = 1 }

    sealed record BeatInfo(SceneObject beatNode, int[] pitches);

    /// <summary>The staff is as long on every screen, and so is the way of a note.</summary>
    const float StartPlace = 0.8f * 1334;
    const float EndDelay = 1.2f, LineCut = 50, LineBolder = 2;
    const int MiddleC = 60;

    // Set by the template
    [TemplateField] MusicalNotationGamePractice mnPractice;
    [TemplateField] KeyboardManager keyboardManager;
    [TemplateField] PianoToggle pianoToggle;
    [TemplateField] SceneObject keyboardParent, ClockParent, keyBoradMask, mask;
    [TemplateField] VoiceMeter microphone;

    /// <summary>The notes still to play; the first is on its way.</summary>
    readonly List<BeatInfo> beatInfoList = [];
    CountIn countIn;
    GameType gameType;
    string loaclBgMusic, startAudioPath;
    int keyboardStartIndex, keyboardShowCount, beatLength;
    NoteTrack bellTrack;
    bool gameStart, isIntroduced, countDownIsNeedPlay, isPlayCutModeAudio, isSongCut;

    MusicalNotationGameLayer Staff => mnPractice.mnLayer;
    static AudioTuneManager Detector => AudioTuneManager.Instance;
    bool HasKeys => gameType == GameType.game_Piano;
    bool IsRealPiano => HasKeys && PianoToggle.PianoOrKey == PianoOrKey.isPiano;

    protected override void OnCreated()
    {
        countIn = new CountIn(this, EndCountDown01);
        for (int i = 0; i < ClockParent.Transform.ChildCount; i++)
        {
            SceneObject bell = ClockParent.Transform.Child(i).Object;
            bell.Get<StrokePad>().Down = _ => onClockClick(bell);
        }
    }

    protected override void OnEnabled() => PianoToggle.addListener += changeMode;

    protected override void OnDisabled()
    {
        PianoToggle.addListener -= changeMode;
        StopListening();
    }

    protected override void OnLeft()
    {
        if (HasKeys) pianoToggle.setState(true);
        Halt();
    }

    protected override void OnDestroyed()
    {
        SharedEngine.Notes.Release(this);
        base.OnDestroyed();
    }

    // The material

    protected override void _InitData(JsonNode node)
    {
        JsonNode material = GameMaterial.EntryOf(node);
        string FileOf(string key) => material.Text(key) == "" ? "" : LessonUtil.URLtoLessonPath(material.Text(key), false);

        (loaclBgMusic, startAudioPath) = (FileOf("bgMusic"), material.Text("yindaoAudio"));
        gameType = material.Int("gameType") == 1 ? GameType.game_Clock : GameType.game_Piano;
        bool hasWindow = material.Text("keyboardStartIndex") != "" && material.Text("keyboardShowCount") != "";
        (keyboardStartIndex, keyboardShowCount) = hasWindow
            ? (material.Int("keyboardStartIndex"), material.Int("keyboardShowCount"))
            : (16, 14);
        isIntroduced = false;
        InitUI(FileOf("bgt") is { Length: > 0 } score ? score : Platform.PackagedFolder + "/bgt/demo.bgt");
        keyboardParent.Active = pianoToggle.Object.Active = HasKeys;
        ClockParent.getParent().Active = !HasKeys;
        if (HasKeys) InitKeys(isPiano: material.Int("pianoOrKey") != 1);
        else bellTrack.Open(this, DeskBells.Bank, DeskBells.Preset);
        ResetGame();
    }

    void InitUI(string score)
    {
        DropNotes();
        Staff.initUI(42, 24, 180, 0, false, 200, false, true, false);
        Staff.hiddenMeasureSplitNode(true);
        // The notes come one by one.
        Staff.hiddenMeasureEffect(true);
        Staff.initData(score);
        Staff.setEnableScroll(false);
        Staff.hiddenLyricsNode(true);
        Staff.hiddenCursorNode(true);
        SetLine(Staff.GetstringContentNode1());
        SetLine(Staff.GetstringContentNode2());
    }

    static void SetLine(SceneObject lines)
    {
        // The notes come from the edge of the screen, however short the song is.
        lines.setPositionOffsetRight(0);
        foreach (SceneObject line in lines.getChildren())
        {
            line.setContentSize(-LineCut, line.Rect.SizeDelta.y + LineBolder);
            line.Rect.AnchoredPosition = line.Rect.AnchoredPosition with { x = -LineCut / 2 };
        }
    }

    void InitKeys(bool isPiano)
    {
        isPlayCutModeAudio = false;
        pianoToggle.setState(isPiano);
        isPlayCutModeAudio = true;
        keyBoradMask.Active = IsRealPiano;
        keyboardManager.onKeyDownToPitch = KeyDownPitch;
        keyboardManager.SetSongNameShowHide(false);
        keyboardManager.ShowCentralC();
        // The keys are stretched sideways, and their label with them.
        keyboardManager.GetKeyForPitch(MiddleC).Transform.Child(0).Child(0).LocalScale = new Vector3(0.7f, 1.7f, 1);
    }

    void DropNotes()
    {
        foreach (BeatInfo note in beatInfoList) Destroy(note.beatNode);
        beatInfoList.Clear();
    }

    void CreatBeatNode()
    {
        DropNotes();
        for (int track = 0; track < Math.Min(2, Staff.TrackNum); track++)
        {
            // Without a second staff the notes of the second track travel on the first.
            SceneObject row = Staff.GetbeatContentNode(Staff.CombineFlag ? track : 0);
            for (int i = 0; i < row.Transform.ChildCount; i++) row.Transform.Child(i).Object.Active = false;
            foreach (Stroke stroke in Stroke.Of(Staff.getTrackRender(track)))
            {
                if (!AnswersTo(stroke.Pitches).Any()) continue;
                SceneObject note = Staff.createBeatNode(stroke.Beat, track);
                float height = note.Transform.LocalPosition.y;
                note.setParent(row);
                note.Name = "note";
                note.Transform.LocalPosition = new Vector3(StartPlace, height, 0);
                note.Active = false;
                beatInfoList.Add(new(note, stroke.Pitches));
            }
        }
        beatLength = beatInfoList.Count;
        Staff.GetScrollViewNode().Active = false;
    }

    // The flow

    void Halt()
    {
        (gameStart, countDownIsNeedPlay, mask.Active) = (false, true, true);
        StopAllRoutines();
        StopSound();
        StopListening();
    }

    void StopSound()
    {
        AudioManager.Instance.StopMp3();
        // The end of a spoken guide has begun the count.
        countIn.Stop();
    }

    public void ResetGame()
    {
        Halt();
        CreatBeatNode();
        SetIsHidePauseButton(true);
        ResetTravel();
    }

    protected override void _BranchPlay() => PlayGame();
    protected override void _BranchPause() => PauseGame();

    public void PlayGame()
    {
        IsPaused = false;
        if (!isIntroduced) PlayThenCount(LessonUtil.SourceOf(startAudioPath));
        else if (countDownIsNeedPlay) CountAnew();
        // The rest of the song has it once more, without going round.
        else if (gameStart && isSongCut && File.Exists(loaclBgMusic)) AudioManager.Instance.PlayMp3(loaclBgMusic);
        (isIntroduced, isSongCut) = (true, false);
        // In the pause a tuner may have taken the ear.
        if (gameStart) Listen();
    }

    /// <summary>Also after the game was left or hidden in the middle of the song.</summary>
    void CountAnew()
    {
        ResetGame();
        countIn.Start();
    }

    /// <summary>The song from its start. Who played on the keys of the screen now gets the real piano.</summary>
    public void OnceAgain()
    {
        if (HasKeys && !IsRealPiano) pianoToggle.setState(true);
        else CountAnew();
    }

    public void PauseGame()
    {
        IsPaused = isSongCut = true;
        StopSound();
    }

    /// <summary>The staff may be gone already, so the notes are laid out again only by the next play.</summary>
    protected override void _BranchBack() => Halt();

    void PlayThenCount(string sound) => AudioManager.Instance.PlayMp3(sound, null, countIn.Start);

    void changeMode()
    {
        if (!HasKeys || !isPlayCutModeAudio) return;
        keyBoradMask.Active = IsRealPiano;
        ResetGame();
        if (!IsPaused) PlayThenCount($"{Platform.PackagedFolder}/mp3/Game/PictureGame/{(IsRealPiano ? "pianoTip" : "keyboardTip")}.mp3");
    }

    void EndCountDown01()
    {
        (countDownIsNeedPlay, curKeyDownPitch, mask.Active, gameStart) = (false, 0, false, true);
        PlayBgMusic();
        Listen();
    }

    void Listen()
    {
        if (!IsRealPiano) return;
        microphone.Listen();
        (Detector.isNeedFilterData, Detector.OnAudioTuneCall) = (true, OnAudioTune);
        Detector.StartAudioTune();
    }

    void StopListening()
    {
        if (Detector.OnAudioTuneCall != OnAudioTune) return;
        Detector.stopTune();
        (Detector.isNeedFilterData, Detector.OnAudioTuneCall, Detector.currentFre) = (false, null, 0);
        microphone.Stop();
    }

    /// <summary>Over and over, until the song is over or paused; once when it can't be read.</summary>
    void PlayBgMusic()
    {
        if (!gameStart || IsPaused || !File.Exists(loaclBgMusic)) return;
        AudioManager.Instance.onMp3PlayErr = () => loaclBgMusic = "";
        AudioManager.Instance.PlayMp3(loaclBgMusic, null, PlayBgMusic);
    }

    System.Collections.IEnumerator GameOver()
    {
        gameStart = false;
        StopListening();
        yield return Rest(EndDelay);
        AudioManager.Instance.StopMp3();
        int percent = beatLength == 0 ? 0 : scoreNum * 100 / (beatLength * PointsForNote);
        EndWithStars(percent switch { >= 60 => 3, > 20 => 2, _ => 1 }, "");
    }

    // Keys and bells

    void KeyDownPitch(int[] pitches)
    {
        if (!IsPaused && pitches is [int pitch, ..]) curKeyDownPitch = pitch;
    }

    SceneObject Bell(int number) => ClockParent.Transform.Child(number - 1).Object;

    public void onClockClick(SceneObject bell)
    {
        PlayMidiToolBoxNode(bell.Transform.SiblingIndex + 1);
        bell.getChildByName("top/Image").Get<ClipPlayer>().Play("an");
    }

    /// <summary>Middle C for a number that no bell has.</summary>
    public static int GetPitchByClockIndex(int number) => DeskBells.PitchOf(number);

    public void PlayMidiToolBoxNode(int number)
    {
        if (!IsPaused) curKeyDownPitch = GetPitchByClockIndex(number);
        DeskBells.Ring(number, bellTrack.Index);
    }

    /// <summary>0 puts all glows out.</summary>
    void SetClockEffectStateByPitch(int pitch)
    {
        for (int number = 1; number <= DeskBells.HighDo; number++)
            Bell(number).getChildByName("top/hintImg").Active = GetPitchByClockIndex(number) == pitch;
    }
}
