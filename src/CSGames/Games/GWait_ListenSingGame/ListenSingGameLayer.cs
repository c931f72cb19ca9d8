using System.Collections;
using System.Globalization;
using com.quorble.Audio;

namespace CSGames;

/// <summary>ZAZE sits in the bathtub and blows bubbles. Each holds a note, which shows its name when the child sings it.</summary>
public sealed class ListenSingGameLayer : SingGame
{
    /// <summary>Middle C and each step above it, where they would lie on a staff.</summary>
    const float LowestDoY = -108, StepHeight = 36;
    const float InTune = 10, Spacing = 200, BubbleRoom = 180, Rise = 1.5f, FirstReminder = 10, NextReminder = 5,
        LeaveTime = 2, EndDelay = 3, FlowerTime = 1.5f;
    /// <summary>
    /// ZAZE's leap out of the tub at the end of a group: its top above the screen's lower edge, and the seconds of one way.
    /// </summary>
    const float LeapY = 260, LeapTime = 0.4f, DesignHeight = 750;
    /// <summary>Semitones within which a voice that goes on still sings the same note.</summary>
    const float SameNote = 0.7f;
    /// <summary>Seconds from a note's first pitch until it is sure.</summary>
    const float Attack = 0.15f;
    /// <summary>Decibels by which a voice sinks between two notes, and by which it rises again with the next.</summary>
    const float Sinks = 8, Rises = 4;
    /// <summary>A loud note may swell, and is too soft for a few pitches, but never for so many.</summary>
    const int SwellingPitches = 12;
    const string Invitation = "轮到你啦，唱出来！";
    /// <summary>Hertz that the developers' key sings.</summary>
    const float TestTone = 80;
    static readonly Color missed = Color.Parse("#C04237");

    [TemplateField] Text scoreText;
    [TemplateField] GroupProgress progress;
    [TemplateField] Toggle restartTog;
    [TemplateField] Image tipImg;
    [TemplateField] Sprite[] allRightTipSpriteArr = [], notAllRightTipSpriteArr = [];
    [TemplateField] SceneObject blowFlowerObj;

    /// <summary>For developers: <see cref="testChange"/> goes through the pitch filter.</summary>
    public bool bTestFilter;

    /// <summary>Of all notes that were asked for so far, in both passes.</summary>
    int rightCount;
    int currentGroupRightCount, score;
    /// <summary>Hertz that were judged last, and when they began.</summary>
    float judged;
    double judgedAt;
    /// <summary>A wrong tone at the beginning of a sound, from which the voice may still slide into its note; 0 for none.</summary>
    float doubtful;
    /// <summary>Levels of the note that is being sung, and of the gap behind it.</summary>
    float loudest, faintest;
    double silentAt;
    /// <summary>So many pitches were too soft since a loud one, less the samples without a pitch.</summary>
    int softPitches;
    float iosVolume;
    /// <summary>Seconds until the child is called.</summary>
    float keepTimeAllTime;
    bool isKeepTime, hasContinueToneData;
    CountIn countIn;

    protected override float EntryGap => 0.5f;
    protected override string ListenText => "听一听泡泡里的音！";

    protected override void _InitData(JsonNode node)
    {
        iosVolume = (float)ReadSong(node).Number("ios_volume");
        if (iosVolume <= 0) iosVolume = 100;
        countIn?.Stop();
        (rightCount, currentGroupRightCount, score) = (0, 0, 0);
        (scoreText.Value, prompt.Value) = ("0", ListenText);
        tipImg.Object.Active = blowFlowerObj.Active = hasContinueToneData = false;
        OfferRestart(false);
        progress.InitProgress((notes.Length + currentShowBeatCount - 1) / currentShowBeatCount);
    }

    protected override void _BranchPlay()
    {
        SetKeepTime(FirstReminder, true);
        // What a pause cut short goes on after the count.
        IsPaused = true;
        (countIn ??= new CountIn(this, OnCountedIn)).Start();
    }

    void OnCountedIn()
    {
        IsPaused = false;
        base._BranchPlay();
    }

    protected override void _BranchPause()
    {
        countIn?.Stop();
        base._BranchPause();
    }

    static SceneObject NameOf(SceneObject figure) => figure.getChildByName("RollCallImg");
    static SceneObject CueOf(SceneObject figure) => figure.getChildByName("Cue");

    protected override void Place(SceneObject figure, Tone note, int at, int count)
    {
        if (at == 0) ShowProgress();
        Tween.Complete(companion.Transform);
        Tween.Scale(companion.Transform, 1.12f, EntryGap / 2).SetEase(Ease.InOutSine).Loops(2, LoopKind.ThereAndBack);
        NameOf(figure).Active = CueOf(figure).Active = false;
        NameOf(figure).getChildByName("Text").Get<Text>().Value = BgtExtend.StepName(note.step);
        figure.Rect.AnchoredPosition = new Vector2(0, -130);
        figure.Transform.LocalScale = new Vector3(0.1f, 0.1f, 1);
        Tween.Scale(figure.Transform, 1, Rise).SetEase(Ease.OutQuad);
        float spacing = MathF.Min(Spacing, (Rect.Size.x - BubbleRoom) / Math.Max(1, count - 1));
        Tween.MoveAnchored(figure.Rect, new Vector2((at - (count - 1) / 2f) * spacing, LowestDoY + Step(note.pitch) * StepHeight), Rise)
            .SetEase(Ease.OutQuad);
        Play("bubble");
    }

    void ShowProgress()
    {
        if (first > 0) progress.SetProgressUI(first / currentShowBeatCount);
    }

    protected override void ShowExample(SceneObject figure) => Pop(figure);

    static void Pop(SceneObject figure)
    {
        Tween.Complete(figure.Transform);
        Tween.Scale(figure.Transform, 1.2f, Rise).From().SetEase(Ease.OutQuart);
    }

    protected override IEnumerator Invite()
    {
        OfferRestart(true);
        return Say(prompt.Value, "xiaopengyoudaonile");
    }

    protected override void Listen()
    {
        prompt.Value = Invitation;
        // Talk and examples before do not tell how loud the child sings.
        VoiceMeter.BeginRun();
        softPitches = 0;
        SetKeepTime(FirstReminder, true);
        Cue();
    }

    protected override void OnClickCall(SceneObject figure, Tone note)
    {
        base.OnClickCall(figure, note);
        SetKeepTime(NextReminder, true);
    }

    void Cue()
    {
        for (int i = 0; i < figures.Count; i++) CueOf(figures[i]).Active = isDoTunering && first + i == current;
    }

    // Hearing the group again

    void OfferRestart(bool isOffered)
    {
        restartTog.SetSilently(false);
        restartTog.Interactable = isOffered;
    }

    public void OnRestart(bool isOn)
    {
        if (IsPaused)
        {
            restartTog.SetSilently(!isOn);
            return;
        }
        if (isOn) RestartSing();
        Proceed(isOn ? PlayRollCallMusic(first, GroupEnd) : ListenSoon());
    }

    void RestartSing()
    {
        rightCount -= currentGroupRightCount;
        (current, currentGroupRightCount, isDoTunering) = (first, 0, false);
        foreach (SceneObject figure in figures) NameOf(figure).Active = false;
        Cue();
    }

    IEnumerator ListenSoon()
    {
        yield return Rest(1);
        isDoTunering = true;
        Listen();
    }

    protected override void OnFrame()
    {
        base.OnFrame();
        if (ear.Level < -iosVolume) EndSound();
        FollowLevel();
        if (Wanted == null) return;
        KeepTimeTip();
        if (AppConfig.isDebug && Keys.WentDown("W")) ChangeBeatColor(TestTone);
    }

    /// <summary>Calls the child after so many seconds of silence, or stops that together with a call that is heard.</summary>
    public void SetKeepTime(float allTime, bool isKeepTime)
    {
        (keepTimeAllTime, this.isKeepTime) = (allTime, isKeepTime);
        if (!isKeepTime) AudioManager.Instance.StopMp3();
    }

    void KeepTimeTip()
    {
        if (!isKeepTime) return;
        keepTimeAllTime -= Time.Delta;
        if (keepTimeAllTime > 0) return;
        keepTimeAllTime = NextReminder;
        prompt.Value = "小朋友，还在吗？唱给我听吧！";
        Play("xiaopangyouhaizaima");
    }

    /// <summary>For developers: as if this pitch were sung.</summary>
    public void testChange(float fre)
    {
        if (Wanted == null) log("testChange_________________NotTunering!");
        else if (bTestFilter) dealWithFre(fre);
        else if (fre >= 0) ChangeBeatColor(fre);
    }

    public void DebugLogErr(string text, bool needTimestamp) => logError(needTimestamp ? $"{DateTime.Now:T}: {text}" : text);

    // Singing

    void EndSound()
    {
        if (doubtful > 0 && Wanted != null) ChangeBeatColor(doubtful);
        (doubtful, hasContinueToneData, silentAt) = (0, false, Time.Now);
    }

    /// <summary>In a room with noise there is no silence between two notes, but the voice sinks and rises again.</summary>
    void FollowLevel()
    {
        faintest = MathF.Min(faintest, ear.Level);
        bool isNext = faintest < loudest - Sinks && ear.Level > faintest + Rises;
        if (isNext && Time.Now > judgedAt + Attack) judged = 0;
        if (isNext || ear.Level > loudest) loudest = faintest = ear.Level;
    }

    protected override void Sung(float fre)
    {
        SetKeepTime(FirstReminder + 1, true);
        softPitches = ear.Level <= -iosVolume ? softPitches + 1 : 0;
        if (softPitches > 0)
        {
            // Something loud may have been a knock or the teacher, but a loud child is heard again soon.
            bool isFaint = AudioProcess.isFaint() || Time.Now > judgedAt + FirstReminder;
            if (softPitches > SwellingPitches && isFaint) prompt.Value = "声音太小，离麦克风近一点吧！";
        }
        else if (Time.Now > silentAt + 2 * Attack || IsRight(fre, InTune))
        {
            doubtful = 0;
            ChangeBeatColor(fre);
        }
        // After a break the ear still tells the note before.
        else if (Time.Now > silentAt + Attack) doubtful = fre;
    }

    /// <summary>A soft voice may tremble, and talk in the room is no voice that sings.</summary>
    protected override void Unsung() => softPitches = Math.Max(0, softPitches - 1);

    void ChangeBeatColor(float fre)
    {
        float apart = MathF.Abs(12 * MathF.Log2(fre / judged));
        bool isAttack = Time.Now < judgedAt + Attack;
        // At its attack a note may be heard an octave off.
        if (isAttack && MathF.Abs(apart - 12) < SameNote) (judged, apart) = (fre, 0);
        // A held note is one note, also where the song repeats it.
        if ((hasContinueToneData || isAttack) && apart < SameNote) return;
        if (IsRight(fre, InTune))
        {
            (judged, judgedAt) = (fre, Time.Now);
            rightCount++;
            currentGroupRightCount++;
            Reveal(ColorOf(notes[current]));
        }
        else if (!hasContinueToneData)
        {
            (judged, judgedAt) = (fre, Time.Now);
            Reveal(missed);
        }
    }

    void Reveal(Color color)
    {
        prompt.Value = Invitation;
        hasContinueToneData = true;
        NameOf(Figure).Active = true;
        NameOf(Figure).Get<Image>().Color = color;
        Pop(Figure);
        if (++current == GroupEnd) StartRoutine(EndGroup());
        Cue();
    }

    IEnumerator EndGroup()
    {
        isDoTunering = false;
        OfferRestart(false);
        SetIsHidePauseButton(true);
        if (IsLastPass && GroupEnd == notes.Length) StartRoutine(GameOver());
        yield return ShowTip(currentGroupRightCount == GroupEnd - first);
        currentGroupRightCount = 0;
        foreach (SceneObject figure in figures) Tween.MoveAnchoredY(figure.Rect, 560, LeaveTime).SetEase(Ease.InQuad);
        yield return Rest(LeaveTime);
        if (MoveBeatContent()) SetIsHidePauseButton(false);
    }

    IEnumerator ShowTip(bool isPerfect)
    {
        score += isPerfect ? 10 : 5;
        scoreText.Value = score.ToString(CultureInfo.InvariantCulture);
        Sprite[] tips = isPerfect ? allRightTipSpriteArr : notAllRightTipSpriteArr;
        int tip = RandomSource.Range(0, tips.Length);
        tipImg.Sprite = tips[tip];
        tipImg.Object.Active = blowFlowerObj.Active = true;
        Tween.Scale(tipImg.Transform, 0.3f, 0.3f).From().SetEase(Ease.OutBack);
        Tween.Delay(FlowerTime, () => blowFlowerObj.Active = false, this);
        if (isPerfect) companion.Cheer();
        else companion.Wonder();
        Tween.Complete(companion.Transform);
        Tween.MoveAnchoredY(companion.Rect, LeapY - DesignHeight / 2, LeapTime).Loops(4, LoopKind.ThereAndBack);
        yield return Say(isPerfect ? "全都唱对了，真棒！" : "不错哦，继续加油！", (isPerfect ? "perfect_" : "keepTrying_") + tip);
        tipImg.Object.Active = false;
    }

    IEnumerator GameOver()
    {
        progress.Finish();
        yield return Rest(EndDelay);
        ear.Stop();
        integral = rightCount >= notes.Length ? 3 : 2;
        GameEnd(new GameResultInfo { getStar = integral, integral = integral, showIntegralTime = showIntegralTime });
    }
}
