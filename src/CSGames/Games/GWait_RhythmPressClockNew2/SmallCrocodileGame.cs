/*
 * Shows one note or chord per card and judges the answer, whether it comes from a key, a heard
 * frequency or a tapped bell. The material chooses between three forms: piano when isNew is off,
 * and otherwise hand bells or melodica by voiceType. _InitData reads it, finds the octave range of
 * the score and calls NextCard; Draw then works out the degrees of the card, against which bells
 * and tones are checked. Each kind of answer ends in AnswerRight or AnswerWrong, except that the
 * first bell of a chord waits for its partner.
 */
using System.Globalization;
using com.quorble.Audio;
using com.quorble.BGT.structs;

namespace CSGames;

/// <summary>
/// The numbers are those that the material writes as voiceType, since the value is cast directly.
/// </summary>
public enum VoiceType { AnZhong = 0, KouFengQin = 1 }

/// <summary>A small crocodile wants to hear the note of each fish that swims by: on a piano, on hand bells or on a melodica.</summary>
public sealed class SmallCrocodileGame : NoteCardGame
{
    /// <summary>
    /// HighDo continues the degrees 1 to 7 with the upper Do. Tables by degree are read at degree -
    /// 1, so it takes their eighth and last entry.
    /// </summary>
    const int FirstWhiteKey = 23, WhiteKeys = 7, MiddleC = 60, HighDo = 8, UsualTime = 15, UsualTolerance = 20;
    /// <summary>Seconds in which the second bell of a chord has to follow.</summary>
    const float ChordTime = 0.3f;
    /// <summary>By degree, from Do to the high Do.</summary>
    static readonly int[] bellPitches = [84, 86, 88, 89, 91, 93, 95, 96], bellSounds = [60, 62, 64, 65, 67, 69, 71, 72];
    /// <summary>
    /// In hertz and by degree, from Do to the high Do: the tone that JudgeCurFre expects from a
    /// melodica.
    /// </summary>
    static readonly float[] melodica = [525, 593, 661, 715, 795, 879, 1000, 1061];

    /// <summary>What is said about an instrument.</summary>
    [TemplateField]
    sealed class Words
    {
        public string ask, listen, onScreen;
    }

    [TemplateField] Words piano, bells, blown;
    [TemplateField] Text ask, listen, number;
    [TemplateField] SceneObject keysButton, downObjGrid, highDot;
    [TemplateField] Image notePicture, _bgImage;
    [TemplateField] Color calm, wrong, right;

    /// <summary>
    /// Holds only the bells that the material lists, by the name of their object; a tap on any
    /// other is ignored.
    /// </summary>
    readonly Dictionary<string, (int numbered, string mp3Url)> Dic_ClockNumber = [];
    JsonNode noteImgArr;
    VoiceType voiceType;
    int correctPitchValue, minOctav, maxOctav, firstBell;
    /// <summary>
    /// One for each note of the card, 1 to 7, or 8 for the high Do.
    /// </summary>
    int[] degrees = [];
    bool isNew;

    protected override bool SkipsRests => true;
    /// <summary>
    /// Folds a pitch into the octave from middle C, so 84 becomes 60 and 67 stays 67.
    /// </summary>
    protected override int KeyOf(int pitch) => MiddleC + pitch % Octave;
    bool HasBells => isNew && voiceType == VoiceType.AnZhong;

    protected override void OnCreated()
    {
        base.OnCreated();
        foreach (SceneObject bell in downObjGrid.GetChilds()) bell.Get<Button>().Clicked.Add(() => ClockItemOnClick(bell));
    }

    // The material

    protected override void _InitData(JsonNode node)
    {
        JsonNode game = node.At("game_data").At(0), material = game.At("material_data").At(0);
        // Comes first, so that the old round's cards do not run on while the fields change under
        // them.
        StopCards();
        isNew = material.Flag("isNew");
        voiceType = isNew ? (VoiceType)material.Int("voiceType") : VoiceType.KouFengQin;
        // Zero and negative times fall back to 15 seconds. The tolerance below falls back to 20
        // only at 0.
        waitTime = material.Int("overTime") is >= 1 and int seconds ? seconds : UsualTime;
        correctPitchValue = material.Int("correct_pitch_value") is not 0 and int hertz ? hertz : UsualTolerance;
        noteImgArr = material.At("noteImgArr");
        // Falls back to the path already set, so a material without sounds keeps the current ones.
        ohYeahAudioPath = SoundOr(material.At("mp3_url").At(0).AsText(), ohYeahAudioPath);
        uhOhAudioPath = SoundOr(material.At("mp3_url").At(1).AsText(), uhOhAudioPath);
        string background = game.Text("bgImg") != "" ? game.Text("bgImg") : material.Text("bg_url");
        if (background != "") ImageLoader.Instance.LoadImage(MaterialPicture.FileOf(background), _bgImage);

        Words words = !isNew ? piano : HasBells ? bells : blown;
        (ask.Value, listen.Value) = (words.ask, words.listen);
        keysButton.getChildByName("Text").Get<Text>().Value = words.onScreen;
        // Hidden only for the melodica, which has no on-screen way to answer.
        keysButton.Active = pianoToggle.Object.Active = !isNew || HasBells;
        keyboard.Object.Active = !isNew;
        InitDownObj(material);
        BeginRound(FirstWhiteKey, WhiteKeys, HasBells ? PianoOrKey.isKeyBorad : PianoOrKey.isPiano);

        (minOctav, maxOctav) = (0, 0);
        // Both limits start at 0, so the range always includes octave 0: a score that lies wholly
        // in octave 1 gives 0 and 1. Draw needs the range, so this must be done before NextCard.
        foreach (ref BeatRender beat in ReadScore(material.Text("bgt")).beatRenderArr.AsSpan())
            (minOctav, maxOctav) = (Math.Min(minOctav, beat.octave), Math.Max(maxOctav, beat.octave));
        NextCard();
    }

    static string SoundOr(string url, string usual) => string.IsNullOrEmpty(url) ? usual : LessonUtil.URLtoLessonPath(url, false);

    void InitDownObj(JsonNode material)
    {
        Dic_ClockNumber.Clear();
        downObjGrid.Active = isNew && material.Flag("isShowClock");
        // All are hidden first, so bells of the previous material do not stay when this one leaves
        // them out.
        foreach (SceneObject bell in downObjGrid.GetChilds()) bell.Active = false;
        foreach (JsonNode item in material.At("clockImgArr").Items())
        {
            int numbered = item.Int("numbered");
            string name = item.Text("clockName").ToLowerInvariant();
            // Both Do bells can be named "do" in the material; the degree 8 tells the upper one
            // apart.
            if (name == "do" && numbered == HighDo) name = "hdo";
            SceneObject bell = downObjGrid.getChildByName(name);
            // Entries without a matching bell are skipped, as are degrees outside 1 to 8, which
            // would later read past the end of bellSounds.
            if (bell == null || numbered is < 1 or > HighDo) continue;
            Dic_ClockNumber[name] = (numbered, item.Text("clockmp3_url"));
            bell.Active = true;
            bell.getChildByName("Text").Get<Text>().Value = item.Text("audioName");
            MaterialPicture.Show(item.Text("clockImg"), bell.getChildByName("Picture").Get<Image>());
        }
    }

    // The fish

    protected override void Draw(in BeatRender beat)
    {
        // A Do in the highest octave becomes 8, but only if the score spans more than one octave.
        // With octaves 0 and 1, a 1 in octave 1 turns into 8, while a 2 there stays 2.
        degrees =
        [
            .. beat.noteRenderLinearArr.Select(note =>
                note.numbered1 == 1 && minOctav != maxOctav && note.octave1 == maxOctav ? HighDo : note.numbered1)
        ];
        // A half-played chord must not count towards the new card.
        firstBell = 0;
        int degree = degrees[0];
        number.Object.Active = !isNew;
        // The high Do is written as 1 and told apart by the dot above it.
        number.Value = (degree == HighDo ? 1 : degree).ToString(CultureInfo.InvariantCulture);
        highDot.Active = !isNew && degree == HighDo;
        notePicture.Object.Active = isNew;
        // The picture follows the first note only, and the last entry for a degree wins.
        JsonNode own = noteImgArr.Items().LastOrDefault(image => image.Int("numbered") == degree);
        if (isNew && own != null) MaterialPicture.Show(own.Text(degrees.Length > 1 ? "note2_url" : "note_url"), notePicture);
        foreach ((string name, (int numbered, _)) in Dic_ClockNumber)
            downObjGrid.getChildByName(name).getChildByName("effect").Active = degrees.Contains(numbered);
    }

    protected override void Show(bool? isRight) => card.Get<Image>().Color = isRight switch { null => calm, true => right, false => wrong };

    // Answers

    protected override void KeyDownCallBack(int[] pitches)
    {
        // Only the first pitches are compared, and the octave is ignored: key 72 answers a 60.
        if (KeyOf(pitches[0]) == KeyOf(curPitchArr[0])) AnswerRight();
        else AnswerWrong();
    }

    protected override void JudgeCurFre(float fre)
    {
        // A single frequency can't stand for a chord, so it counts neither for nor against one.
        if (curPitchArr.Length > 1) return;
        // For degree 5 the bells expect the frequency of pitch 91 and the melodica 795 hertz; the
        // piano takes the written pitch itself.
        float written = !isNew ? AudioProcess.getFreNew(curPitchArr[0])
            : HasBells ? AudioProcess.getFreNew(bellPitches[degrees[0] - 1])
            : melodica[degrees[0] - 1];
        if (IsHeard(curPitchArr[0], written, fre, correctPitchValue)) AnswerRight();
        else AnswerWrong();
    }

    void ClockItemOnClick(SceneObject bell)
    {
        if (!IsWaiting || !HasBells || !Dic_ClockNumber.TryGetValue(bell.Name, out (int numbered, string mp3Url) data)) return;
        // A quick second tap would otherwise start its swing from a tilted bell and leave it
        // crooked.
        Tween.Kill(bell.Transform);
        bell.Transform.LocalEulerAngles = Vector3.zero;
        Tween.Rotate(bell.Transform, new Vector3(0, 0, 12), 0.1f).Loops(4, LoopKind.ThereAndBack);
        AudioManager.Instance.PlayOneShot(data.mp3Url != ""
            ? LessonUtil.URLtoLessonPath(data.mp3Url, false)
            : Platform.PackagedFolder + $"/mp3/PressClock/voice{bellSounds[data.numbered - 1]}.mp3");

        // Tapping the first bell of a chord again is wrong, since the other note is still missing.
        bool isRight = degrees.Contains(data.numbered) && data.numbered != firstBell;
        // For a chord of 1 and 3, tapping 1 only stores it and starts the 0.3 seconds. Tapping 3
        // in time gets past this test and answers the card.
        if (isRight && degrees.Length > 1 && firstBell == 0)
        {
            firstBell = data.numbered;
            CallLater(EndChord, ChordTime);
            return;
        }
        // The pending call would otherwise report a mistake after the chord has already been
        // judged.
        CancelCalls(EndChord);
        firstBell = 0;
        // Mistakes in a chord are shown but not counted; only those on single notes are.
        if (isRight) AnswerRight();
        else AnswerWrong(counts: degrees.Length == 1);
    }

    /// <summary>The second bell has not come.</summary>
    void EndChord()
    {
        firstBell = 0;
        AnswerWrong(counts: false);
    }
}
