using com.quorble.BGT.structs;
using com.quorble.common;
using com.quorble.Midi;

namespace CSGames;

public enum VoiceType { AnZhong = 0, KouFengQin = 1 }

/// <summary>A small crocodile wants to hear the note of each fish that swims by: on a piano, on hand bells or on a melodica.</summary>
public partial class SmallCrocodileGame : NoteCardGame
{
    const int FirstWhiteKey = 23, WhiteKeys = 7, UsualTime = 15, UsualTolerance = 20;
    /// <summary>So far a bench without keys or bells sinks out of the picture.</summary>
    const float EmptyBench = -140;

    /// <summary>What is said about an instrument.</summary>
    [TemplateField]
    sealed class Words
    {
        public string ask, listen;
    }

    [TemplateField] Words piano, bells, blown;
    [TemplateField] Text ask, listen, selectPianoText;
    [TemplateField] Image _bgImage;
    [TemplateField] UiRect bench;
    /// <summary>Where the cards wait, and what they are made of.</summary>
    [TemplateField] SceneObject singlePictureBeatContentNode, cardTemplate, pictureTemplate;
    [TemplateField] Sprite scoreSpr;

    readonly SmallCrocodilePictureNode _ddSinglePictureNode = new();

    JsonNode noteImgArr;
    BellRange range;
    /// <summary>So much higher than a guitar sounds its tune is written.</summary>
    int higher;
    VoiceType voiceType;
    string ohYeahAudioPath, uhOhAudioPath;
    int pictureType, passRate;

    /// <summary>Hertz that a tone may be off.</summary>
    protected int correctPitchValue;
    /// <summary>The cards show the material's pictures instead of digits.</summary>
    protected bool isNew;

    /// <summary>Answers count, a second after each start.</summary>
    [NotCopied] public bool isPlay { get; private set; }

    protected override bool HasBegun => isPlay;
    protected bool HasBells => voiceType == VoiceType.AnZhong;
    protected override bool HasKeys => !isNew;

    // The material

    protected override void _InitData(JsonNode node)
    {
        JsonNode game = node.At("game_data").At(0), material = game.At("material_data").At(0);
        StopCards();
        (isPlay, clockRollCallMp3Url) = (false, "");
        isNew = material.Flag("isNew");
        voiceType = isNew ? (VoiceType)material.Int("voiceType") : VoiceType.KouFengQin;
        waitTime = material.Int("overTime") is >= 1 and int seconds ? seconds : UsualTime;
        correctPitchValue = material.Int("correct_pitch_value") is not 0 and int hertz ? hertz : UsualTolerance;
        (pictureType, passRate, noteImgArr) = (material.Int("picture_type"), node.Int("passRate"), material.At("noteImgArr"));
        log("passRate:" + passRate);
        ohYeahAudioPath = SoundOr(material.At("mp3_url").At(0).AsText(), "PianoGame/ohYeah");
        uhOhAudioPath = SoundOr(material.At("mp3_url").At(1).AsText(), "PianoGame/uhOh");
        string background = game.Text("bgImg") == "" && isNew ? material.Text("bg_url") : game.Text("bgImg");
        MaterialPicture.ShowBackdrop(background, _bgImage);

        Words words = !isNew ? piano : HasBells ? bells : blown;
        (ask.Value, listen.Value) = (words.ask, words.listen);
        MakeSound();
        SmallCrocodilePictureNode.MakePools(cardTemplate, pictureTemplate);
        InitDownObj(material);
        InitPanel(material);
        BeginRound(HasKeys ? PianoIfHeard : PianoOrKey.isPiano);
        TrackRender track = ReadScore(material.Text("bgt"));
        higher = track.IsWrittenHigher ? Octave : 0;
        range = BellRange.Of(track.beatRenderArr.Where(beat => beat.isEmpty != 1)
            .Select(beat => OctaveOf(beat, beat.noteRenderLinearArr[^1])));
    }

    static string SoundOr(string url, string usual) => string.IsNullOrEmpty(url) ? PathOf(usual) : LessonUtil.URLtoLessonPath(url, false);

    protected virtual void InitPanel(JsonNode material)
    {
        keyboard.Object.Active = pianoToggle.Object.Active = HasKeys;
        pianoToggle.Get<Toggle>().Interactable = false;
        keyboardMask.getChildByName("Bar/Keys").Active = HasKeys;
        keyboardMask.Get<Image>().Enabled = HasKeys;
        bench.AnchoredPosition = new Vector2(0, HasKeys || downObjGrid.Active ? 0 : EmptyBench);
        if (HasKeys) keyboard.InitKeyboard(FirstWhiteKey, WhiteKeys);
    }

    protected override void ChangeMode()
    {
        base.ChangeMode();
        // Bells can be tapped and heard alike, and their row needs the room.
        keyboardMask.Active &= HasKeys || !HasBells && !downObjGrid.Active;
        if (selectPianoText != null) selectPianoText.Value = IsPiano ? "有钢琴" : "无钢琴";
    }

    // Playing and pausing

    protected override void _BranchPlay() => PlayGame();

    protected void PlayGame()
    {
        base._BranchPlay();
        DropWaits(ChangeCilckState);
        After(1, ChangeCilckState);
        if (HasBells)
        {
            startTune2();
            return;
        }
        log("识别模式：" + (voiceType == VoiceType.KouFengQin ? 0 : 1));
        Pipeline.startTune();
    }

    void ChangeCilckState() => isPlay = pianoToggle.Get<Toggle>().Interactable = true;

    protected override void _BranchPause()
    {
        isPlay = pianoToggle.Get<Toggle>().Interactable = false;
        DropWaits(ChangeCilckState);
        ForgetFirstBell();
        base._BranchPause();
    }

    protected override void _BranchBack() => DropWaits();

    protected override void OnLeft()
    {
        StopCards();
        isPlay = false;
    }

    protected override void OnDestroyed()
    {
        SharedEngine.Notes.Release(this);
        SharedEngine.Ear.Release(this);
        base.OnDestroyed();
    }

    void MakeSound()
    {
        SharedEngine.Notes.Claim(this);
        MidiToolbox.create(SoundFonts.Default, HasBells ? DeskBells.Bank : 0, HasBells ? DeskBells.Preset : 0);
    }
}
