using com.quorble.Audio;

namespace CSGames;

// From the microphone's samples to the line on the staff and the verdict.
public sealed partial class TouchBird
{
    /// <summary>Hertz that a note may be off.</summary>
    const float InTune = 7;
    const int CHECK_MAX_COUNT = 4;
    /// <summary>Seconds in which a voice may slide into its note, and of silence after which it begins anew.</summary>
    const float SlideTime = 0.3f, Breath = 0.1f;
    /// <summary>Staff positions between which the line stays.</summary>
    const float Lowest = -6, Highest = 13;
    /// <summary>Decibels that leave the microphone empty and fill it.</summary>
    const float minVolume = -150, maxVolume = -90;
    static readonly Color high = Color.Parse("#FF0000"), low = Color.Parse("#FFEB04");
    /// <summary>Steps of the staff above C, by semitone.</summary>
    static readonly float[] steps = [0, 0.5f, 1, 1.5f, 2, 3, 3.5f, 4, 4.5f, 5, 5.5f, 6];

    [TemplateField] VoiceMeter ear;
    /// <summary>Where the voice is.</summary>
    [TemplateField] SceneObject voiceLine;
    [TemplateField] Image voiceLineImg, circleImg, microphoneIma;
    [TemplateField] Text pitchTipText;
    /// <summary>"Too high" and "too low".</summary>
    [TemplateField] AudioClip[] List_Audio_H = [], List_Audio_L = [];

    readonly ToneWindow toneWindow = new(CHECK_MAX_COUNT);
    float lastWrong;
    /// <summary>When the voice began, and when it was last heard.</summary>
    double began, sung;
    bool isSinging;
    /// <summary>So often has the voice begun since the last hint.</summary>
    int beginnings;

    /// <summary>A bird waits for its note.</summary>
    public bool IsListening => IsClockRunning && !isSinging && !isShowMatch && current < group.Count && !ear.HearsGame;

    protected override void OnCreated() =>
        (ear.SampleHeard, ear.IsOtherSoundOn) = (dealWithFre, () => game != null && game.IsCountDownSounding);

    public void startTune()
    {
        game.log("startTune-----");
        ear.Listen();
        // In a lesson the ear may come from a practice that listened for chords over a backing track.
        AudioProcess.enableChordCal(0);
        AudioProcess.enableES(0);
        game.log("startTune-----");
    }

    public void stopTune()
    {
        ear.Stop();
        toneWindow.Clear();
    }

    protected override void OnFrame()
    {
        microphoneIma.FillAmount = Math.Clamp((ear.Level - minVolume) / (maxVolume - minVolume), 0, 1);
        if (AppConfig.isDebug && Keys.WentDown("T") && IsListening && IsTwoBird) VoiceController();
    }

    /// <summary>For developers: a pitch as if it were sung, through the filter or past it.</summary>
    public void testChange(float fre, bool bTestFilter = false)
    {
        if (!IsListening) game.logError("testChange_________________NotTunering!");
        else if (bTestFilter) dealWithFre(fre, 0);
        else if (fre >= 1) VoicesCheck((int)fre);
    }

    void dealWithFre(float fre, float amp)
    {
        if (!IsListening)
        {
            toneWindow.Clear();
            return;
        }
        float effectiveFre = toneWindow.Add(new ToneData { fre = fre, freAmp = amp }).fre;
        if (effectiveFre > 0) VoicesCheck(effectiveFre);
    }

    void VoicesCheck(float hertz)
    {
        if (Time.Now > sung + Breath) (began, beginnings) = (Time.Now, beginnings + 1);
        sung = Time.Now;
        int note = beats[first + current].pitchArr[0];
        float off = hertz - AudioProcess.getFreNew(note), offBelow = hertz - AudioProcess.getFreNew(note - 12);
        // Low voices may sing an octave below.
        if (IsTwoBird && MathF.Abs(offBelow) <= MathF.Abs(off)) (off, note) = (offBelow, note - 12);
        drawPointFre(hertz, note, off);
        if (MathF.Abs(off) < InTune)
        {
            VoiceController();
            return;
        }
        if (Time.Now < began + SlideTime) return;
        // A wrong note is one mistake, however long it is held or how often it is sung. Its hint comes again with every second
        // breath: beside it nobody is heard, and who begins a little off may have found the note by then.
        bool isNew = MathF.Abs(hertz - lastWrong) >= InTune, needsHint = isNew || beginnings > 1;
        lastWrong = hertz;
        if (needsHint) beginnings = 0;
        if (isNew) selectTime++;
        if (IsTwoBird && needsHint) PlayTipAudio(off > 0 ? List_Audio_H : List_Audio_L);
    }

    static void PlayTipAudio(AudioClip[] hints)
    {
        if (hints.Length == 0) return;
        AudioManager.Instance.StopMp3();
        AudioManager.Instance.Play(hints[RandomSource.Range(0, hints.Length)]);
    }

    /// <summary>Measured from the bird, so that it holds under every clef.</summary>
    void drawPointFre(float hertz, int target, float off)
    {
        float note = 69 + 12 * MathF.Log2(hertz / 440);
        int below = (int)MathF.Floor(note);
        float step = StepOf(below) + (StepOf(below + 1) - StepOf(below)) * (note - below);
        float position = Math.Clamp(PositionOf(current) + step - StepOf(target), Lowest, Highest);
        (Color color, string label) = off >= InTune ? (high, "高") : off <= -InTune ? (low, "低") : (Color.white, "准");
        SetVoiceLineColor(label, color);
        CanvasGroup whole = voiceLine.GetOrAdd<CanvasGroup>();
        if (!voiceLine.Active) whole.Alpha = 0;
        voiceLine.Active = true;
        voiceLine.Rect.AnchoredPosition = new(birdPosX + spaceX * current, position * staff.spaceHeight / 2);
        Tween.Kill(whole);
        Tween.Fade(whole, 1, 0.3f).OnEnd(() => Tween.Fade(whole, 0, 0.4f).SetDelay(0.2f));
    }

    void SetVoiceLineColor(string pitchName, Color color)
    {
        (pitchTipText.Value, voiceLineImg.Color, circleImg.Color) = (pitchName, color, color);
        pitchTipText.Color = color == high ? Color.white : BGSpriteSet.Ink;
    }

    static float StepOf(int note) => steps[(note % 12 + 12) % 12] + 7 * MathF.Floor(note / 12f);
}
