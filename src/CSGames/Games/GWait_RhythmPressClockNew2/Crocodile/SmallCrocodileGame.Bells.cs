/*
 * Handles the row of bells on the screen and the listening for real ones, two ways to answer the
 * same card. InitDownObj maps the material's bells to their sound and digit; a tap is looked up
 * there, rings, and is judged alone or, on a chord card, together with CurrentClock. Real bells
 * are reported to audioEventCallBack, which startTune2 registers, while OnFrame keeps telling the
 * ear which beat to expect. Right answers of both kinds end in EndCard, and neither counts unless
 * IsWaiting holds.
 */
using com.quorble.Audio;
using com.quorble.BGT.structs;
using com.quorble.common;

namespace CSGames;

// The row of bells under the card, and real bells that the ear listens for.
public partial class SmallCrocodileGame
{
    /// <summary>Seconds in which the second bell of a chord has to follow, and after which the ear is asked again.</summary>
    const float ChordTime = 0.3f, maxTime = 0.5f;
    /// <summary>Hertz.</summary>
    const float BellTolerance = 14;

    readonly record struct ClockData(string mp3Url, int numbered);

    [TemplateField] SceneObject downObjGrid;

    readonly Dictionary<SceneObject, ClockData> Dic_ClockNumber = [];
    string clockRollCallMp3Url = "";
    /// <summary>The first right bell of a chord.</summary>
    SceneObject CurrentClock;
    float untilNextEvent;

    protected override void OnCreated()
    {
        base.OnCreated();
        foreach (SceneObject bell in downObjGrid.GetChilds()) bell.Get<Button>().Clicked.Add(() => ClockItemOnClick(bell));
    }

    void InitDownObj(JsonNode material)
    {
        // Emptied before the early return: without a row there are no entries, so ShowBellHints
        // has nothing to mark and taps find no data.
        Dic_ClockNumber.Clear();
        downObjGrid.Active = isNew && material.Flag("isShowClock");
        if (!downObjGrid.Active) return;
        foreach (SceneObject bell in downObjGrid.GetChilds()) bell.Active = false;
        foreach (JsonNode item in material.At("clockImgArr").Items())
        {
            int numbered = item.Int("numbered");
            // The row's children are found by these names: "Si" becomes "ti", and "Do" becomes
            // "hdo" only when its digit is that of the high do.
            string name = item.Text("clockName").ToLowerInvariant() switch
            {
                "do" when numbered == DeskBells.HighDo => "hdo",
                "si" => "ti",
                var other => other,
            };
            if (downObjGrid.GetChilds().FirstOrDefault(child => child.Name == name) is not { } bell) continue;
            // If two items name the same bell, the first one's sound and digit stay.
            Dic_ClockNumber.TryAdd(bell, new(item.Text("clockmp3_url"), numbered));
            bell.Active = true;
            bell.getChildByName("effect").Active = bell.getChildByName("arrowTips").Active = false;
            bell.getChildByName("effect/Text").Get<Text>().Value = item.Text("audioName");
            Image picture = bell.getChildByName("Picture").Get<Image>();
            ImageLoader.Instance.LoadImage(LessonUtil.SourceOf(item.Text("clockImg")), picture);
        }
    }

    /// <summary>Bells that say their own names only get an arrow.</summary>
    void ShowBellHints()
    {
        // A single bell with a url switches the whole row from effects to arrows.
        bool isHavaVoice = Dic_ClockNumber.Values.Any(data => data.mp3Url != "");
        foreach ((SceneObject bell, ClockData data) in Dic_ClockNumber)
        {
            bool isHinted = degrees.Contains(data.numbered);
            bell.getChildByName(isHavaVoice ? "arrowTips" : "effect").Active = isHinted;
            if (isHinted) log("显示提示");
        }
    }

    void ClockItemOnClick(SceneObject bell)
    {
        if (!IsWaiting || !HasBells || !Dic_ClockNumber.TryGetValue(bell, out ClockData data)) return;
        Transform picture = bell.getChildByName("Picture").Transform;
        // A quick second tap would otherwise start its swing from the tilt at which the first was
        // cut off.
        Tween.Kill(picture);
        picture.LocalEulerAngles = Vector3.zero;
        Tween.Rotate(picture, new Vector3(0, 0, 12), 0.1f).Loops(4, LoopKind.ThereAndBack);
        // Set before judging, because RecordDelay and ShowMistake read it: with a url the delay is
        // 1 instead of 0, and a missed chord makes no mistake sound.
        clockRollCallMp3Url = data.mp3Url;
        PlayMidiToolBoxNode(data.numbered, data.mp3Url);

        if (curPitchArr.Length > 1) JudegMulitNoteRender(data, bell);
        else UpdatePicture(MathF.Abs(DeskBells.FrequencyOf(data.numbered) - DeskBells.FrequencyOf(degrees[0])) < correctPitchValue);
    }

    /// <summary>Rings a bell, or plays what it says instead.</summary>
    public static void PlayMidiToolBoxNode(int degree, string url)
    {
        if (url == "") DeskBells.Ring(degree);
        else AudioManager.Instance.PlayUrl(LessonUtil.SourceOf(url));
    }

    void JudegMulitNoteRender(ClockData data, SceneObject bell)
    {
        // On a card of digits 1 and 3, tapping 1 is remembered and 3 within 0.3 seconds completes
        // the chord; tapping 1 twice, or a 2, misses it. If only one note is newly struck, its
        // bell is enough.
        if (!JudgeSingleNoteRender(DeskBells.FrequencyOf(data.numbered)) || bell == CurrentClock) MissChord();
        else if (CurrentClock != null || IsAllThatIsStruck(data)) AnswerChord();
        else
        {
            CurrentClock = bell;
            After(ChordTime, MissChord);
        }
    }

    /// <summary>The other notes of the card are held on from the one before, and need not ring again.</summary>
    bool IsAllThatIsStruck(ClockData data) => Stroke.StruckOf(curBeatRender, degrees) is [int only] && only == data.numbered;

    /// <summary>A bell of this sound belongs to the card.</summary>
    public bool JudgeSingleNoteRender(float fre) => degrees.Any(degree => MathF.Abs(DeskBells.FrequencyOf(degree) - fre) < BellTolerance);

    /// <summary>A missed chord costs no star.</summary>
    void MissChord()
    {
        ForgetFirstBell();
        AnswerWrong(counts: false);
    }

    void AnswerChord()
    {
        // Cheers at once, which a single right bell does not do by itself.
        ShowRight();
        EndCard();
    }

    void ForgetFirstBell()
    {
        // The wait has to go together with the bell. EndCard, RemoveCard and a pause come through
        // here, so a leftover wait cannot report a miss on a later card.
        DropWaits(MissChord);
        CurrentClock = null;
    }

    // Real bells

    void startTune2()
    {
        // PlayGame calls this for bells in place of Pipeline.startTune, so the answers come as
        // matched beats through the callback, not as frequencies to be judged.
        SharedEngine.OpenEar(this, APMode.APMode_Flow);
        AudioProcess.audioInit();
        AudioProcess.start();
        AudioProcess.audioCallBackWith(audioEventCallBack, APCallbackType.APCallbackType_Flow);
        AudioProcess.setPlayType(0);
        AudioProcess.enableES(false);
        AudioProcess.setRecognizeType(0);
        AudioProcess.enableCal(true);
    }

    protected override void OnFrame()
    {
        if (!HasBells || !IsWaiting)
        {
            // Zero makes the first waiting frame ask for the new card immediately; after that the
            // request is repeated every 0.5 seconds.
            untilNextEvent = 0;
            return;
        }
        if (untilNextEvent <= 0)
        {
            UpdateBeatRender(curBeatRender);
            untilNextEvent = maxTime;
        }
        untilNextEvent -= Time.Delta;
    }

    /// <summary>Asks the ear for the bells of a beat.</summary>
    public void UpdateBeatRender(BeatRender beat) => DeskBells.Expect(beat, range.NormalFree(beat.noteRenderArr));

    void audioEventCallBack(int status, int beatIndex, int isExistEndPoint, int offsetTime, int packageLength, int collisionIndex)
    {
        if (this == null || !IsWaiting) return;
        log("status：" + status);
        // The index keeps a late report about an earlier beat from answering the current card. A
        // status below 1 is ignored and does not count as a mistake.
        if (status < 1 || beatIndex != curBeatRender.beatRenderIndex) return;
        if (curPitchArr.Length > 1) AnswerChord();
        else EndCard();
    }
}
