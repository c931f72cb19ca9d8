/*
 * Runs a timed round: an instrument is built from its pieces, then plays the melody of a score,
 * and the result goes out when the time is up. Take resets everything, loads the score, has
 * InitSetting prepare the instrument and leaves the game paused until _BranchPlay. The
 * instrument's onPuzzleMusicalComplete leads to PuzzleMusicalComplete, which slides in the strip
 * of notes and marks the tune as due. PlayDueTune starts it only while the game is not paused, so
 * a pause during the slide merely delays it. TimeIsUp ends the round whether or not the instrument
 * was finished.
 */
using System.Collections;
using System.Globalization;

namespace CSGames;

/// <summary>
/// The child puts an instrument together. Then it plays a tune by itself, and the child may play it until the time is up.
/// </summary>
public sealed class PuzzleMusical : LittleGameBase
{
    const float SlideTime = 1;

    [TemplateField] SceneObject transTopBar, transGameArea, transPanelData, transPanelPitchParent, transPanelPitchItem, playHint;
    [TemplateField] Text textTiteInfo, textCountDown;

    readonly List<SceneObject> bufferPitchCell = [];
    PuzzleMusicalBaseClass curPuzzleMusical;
    VandrelScoreData curMusicScore;
    Stroke[] strokes = [];
    InstrumentPresentID curInstrumentPresentID;
    Routine playback;
    /// <summary>
    /// The status is 1 until the instrument is whole and 0 from then on; TimeIsUp passes it to the
    /// host.
    /// </summary>
    int countDown, time_consumed, inLiveMode, gameStatus = 1;
    /// <summary>The finished instrument has yet to play its tune, or a pause has cut it short.</summary>
    bool isTuneDue, isTuneCut;

    RoundClock Clock => RoundClock.Of(this);
    CanvasGroup input => Get<CanvasGroup>();
    SceneObject mainPanel => transGameArea.Transform.Parent.Object;

    public static PuzzleMusical Create() => CreateHidden<PuzzleMusical>(28);

    public void SetInLiveMode(int mode) => inLiveMode = mode;

    // Setting up

    protected override void _InitData(JsonNode node) => Take(GameMaterial.EntryOf(node));

    /// <summary>The material names its score itself.</summary>
    public void SetData(string scorePath, string json) => Take(GameMaterial.Read(json).Entry);

    void Take(JsonNode material)
    {
        // Stops the clock and the tune of the last round before their data are replaced.
        BranchStop();
        countDown = (int)RoundClock.TimeIn(material);
        string word = material.Text("instrucment");
        // Upper and lower case do not matter, so "guitar" finds Guitar_ID. A word that matches no
        // instrument gives the piano.
        curInstrumentPresentID = Enum.TryParse(word + "_ID", true, out InstrumentPresentID id) ? id : InstrumentPresentID.Piano_ID;
        curMusicScore = VDMiDiManager.Instance.GetMusicScoreRenderData(
            LessonUtil.findBgtPath(LessonUtil.URLtoLessonPath(material.Text("bgt"), false)), 0, 60, 30, 1334, 750, 0);
        // Only the first track is played. Without any track there are no strokes, and then neither
        // chips nor a tune.
        strokes = curMusicScore.trackRenderArr is [var melody, ..] ? Stroke.Of(melody) : [];
        VDMiDiManager.Instance.InitMiDiToolBox(InstrumentType.ukulele, 24, 1);

        (gameStatus, time_consumed) = (1, 0);
        InitSetting();
        Clock.Set(countDown, left => textCountDown.Value = ClockText.Of(left), TimeIsUp);
        BranchPause();
    }

    void InitSetting()
    {
        textCountDown.Transform.Parent.Object.Active = inLiveMode == 0;
        // The old instrument must take its pieces back first. InitTransMusicalOperation destroys
        // what still lies in the places, and that would be the pieces themselves.
        curPuzzleMusical?.Free();
        mainPanel.Active = transTopBar.Active = transGameArea.Active = true;
        transPanelData.Active = false;
        foreach (SceneObject panel in (SceneObject[])[transGameArea, transPanelData])
        {
            // A slide of the last round may still be running and would move the panels away again.
            Tween.Kill(panel.Transform);
            panel.Transform.LocalPosition = Vector3.zero;
        }
        curPuzzleMusical = PuzzleMusicalBaseClass.GetInstance(curInstrumentPresentID, transGameArea);
        curPuzzleMusical.onPuzzleMusicalComplete += PuzzleMusicalComplete;
        curPuzzleMusical.InitTransMusicalOperation();
        curPuzzleMusical.InitTransMusicalPieces();
        curPuzzleMusical.BundleMusicalPiecesEvent();
    }

    // The host

    protected override void _BranchPlay()
    {
        OpenInput(true);
        Clock.Go();
        // What another window has cut short is heard again.
        isTuneDue |= isTuneCut && !IsPauseChosen;
        isTuneCut = false;
        PlayDueTune();
    }

    protected override void _BranchPause()
    {
        OpenInput(false);
        Clock.Rest();
        // Must be read before StopPlayback forgets the routine. Adding to the flag instead of
        // setting it keeps the interruption when a second pause finds nothing playing.
        isTuneCut |= playback is { IsDone: false };
        StopPlayback();
    }

    protected override void _BranchBack() => BranchStop();

    void OpenInput(bool isOpen) => input.BlocksHits = input.Interactable = isOpen;

    void StopPlayback()
    {
        if (playback != null) StopRoutine(playback);
        playback = null;
    }

    void BranchStop()
    {
        (IsPaused, isTuneDue, isTuneCut) = (true, false, false);
        OpenInput(false);
        mainPanel.Active = false;
        Clock.Drop();
        // The tune stops before its chips are destroyed, because PlayNote reads them from the list
        // by number.
        StopPlayback();
        foreach (SceneObject chip in bufferPitchCell) Destroy(chip);
        bufferPitchCell.Clear();
    }

    protected override void OnDestroyed()
    {
        base.OnDestroyed();
        VDMiDiManager.Instance.DestroyMiDiBox();
    }

    // The whole instrument

    void PuzzleMusicalComplete()
    {
        log("拼装完成");
        gameStatus = 0;
        // With 60 seconds given and 41.7 left this is 60 - 41 = 19. It stays 0 if the instrument
        // is never finished.
        time_consumed = countDown - (int)Clock.Left;
        var fade = transPanelData.Get<CanvasGroup>();
        fade.Alpha = 0;
        transPanelData.Active = true;
        Tween.MoveLocal(transGameArea.Transform, new(0, -transPanelData.Rect.Size.y, 0), SlideTime);
        Tween.MoveLocal(transPanelData.Transform, new(0, Rect.Size.y / 2, 0), SlideTime);
        // The tune waits for the slide to end. Should the game be paused at that moment, isTuneDue
        // remains set and _BranchPlay starts it.
        Tween.Fade(fade, 1, SlideTime).OnEnd(() =>
        {
            isTuneDue = true;
            PlayDueTune();
        });
        playHint.Active = curInstrumentPresentID == InstrumentPresentID.Guitar_ID;
        transPanelPitchParent.Active = !playHint.Active;
        textTiteInfo.Value = curMusicScore.title;
        // One chip for each pitch, chords included, in playing order. PlayBGT counts through the
        // chips in the same order, so the index must match.
        foreach (int pitch in strokes.SelectMany(stroke => stroke.Pitches)) bufferPitchCell.Add(ChipFor(pitch));
        transPanelPitchParent.Rect.SizeDelta =
            transPanelPitchParent.Rect.SizeDelta with { x = bufferPitchCell.Count * (transPanelPitchItem.Rect.Size.x + 8) };
        FollowTune(0);
    }

    /// <summary>More notes than the strip has room for pass along with the tune.</summary>
    void FollowTune(int note) =>
        transPanelPitchParent.GetInParents<ScrollView>().NormalizedPosition = new(note / MathF.Max(1, bufferPitchCell.Count - 1), 0);

    void PlayDueTune()
    {
        if (IsPaused || !isTuneDue) return;
        isTuneDue = false;
        playback = StartRoutine(PlayBGT());
    }

    SceneObject ChipFor(int pitch)
    {
        SceneObject chip = Copy(transPanelPitchItem, transPanelPitchParent.Transform);
        chip.Active = true;
        chip.Name = pitch.ToString(CultureInfo.InvariantCulture);
        Color colour = PuzzleMusicalBaseClass.GetMusicalPitchItemColor(curInstrumentPresentID, curPuzzleMusical.ColourOf(pitch));
        chip.Get<Image>().Color = colour;
        var symbol = chip.GetInChildren<Text>(true);
        symbol.Value = PuzzleMusicalBaseClass.GetMusicalSymbol(curInstrumentPresentID, pitch);
        symbol.Color = IsLightColor(colour) ? Color.black : Color.white;
        return chip;
    }

    /// <summary>
    /// Weighs the channels by how bright they look. White gives 255 and gets black text; the
    /// guitar's (0, 1, 1) gives about 179, below 192, and gets white text.
    /// </summary>
    public static bool IsLightColor(Color c) => (0.299f * c.r + 0.587f * c.g + 0.114f * c.b) * 255 >= 192;

    IEnumerator PlayBGT()
    {
        int note = 0;
        for (int i = 0; i < strokes.Length; i++)
        {
            // A chord has a chip for each of its notes.
            for (int end = note + strokes[i].Pitches.Length; note < end; note++) PlayNote(note);
            // Waits from the start of one stroke to the start of the next, so rests are kept.
            // Strokes at 1.0 and 1.5 are half a second apart; the last one waits for its own end.
            float next = i < strokes.Length - 1 ? strokes[i + 1].Time : strokes[i].End;
            yield return Wait.Seconds(next - strokes[i].Time);
        }
    }

    void PlayNote(int note)
    {
        SceneObject chip = bufferPitchCell[note];
        FollowTune(note);
        PuzzleMusicalBaseClass.Sound(chip);
        // The scale is set back by hand at the end, so that rounding or an overlapping tween
        // leaves no chip enlarged.
        Tween.Scale(chip.Transform, 1.1f, 0.2f).Loops(2, LoopKind.ThereAndBack).OnEnd(() => chip.Transform.LocalScale = Vector3.one);
        curPuzzleMusical.React(int.Parse(chip.Name, CultureInfo.InvariantCulture));
    }

    void TimeIsUp()
    {
        log("时间到");
        string json = new JsonObject
        {
            ["title"] = curMusicScore.title,
            ["trackNum"] = curMusicScore.trackNum.ToString(CultureInfo.InvariantCulture),
            ["totalTime"] = curMusicScore.totalTime.ToString(CultureInfo.InvariantCulture),
            ["time_consumed"] = time_consumed.ToString(CultureInfo.InvariantCulture),
        }.ToJsonString();
        // Everything is stopped before the host hears of the result, so a new round started from
        // the callback is not stopped afterwards.
        BranchStop();
        _onResultCallback(gameStatus, 0, 0, 0, 0, 0, json, "", -1, 0);
    }
}
