using com.quorble.Audio;
using com.quorble.BGT;
using com.quorble.BGT.structs;
using com.quorble.common;
using com.quorble.Tuner;
using CSNotation;

namespace CSGames;

/// <summary>The beats of a strummed score slide over a line, where each one is listened for and turns green or red.</summary>
public sealed partial class GRhythm_GuitarVerbGame : LittleGameBase
{
    const int Points = 10;
    /// <summary>Seconds by which the accompaniment is ahead of the score, and those after it in which the last verdict may come.</summary>
    const float differenceTime = 0.1f;

    [TemplateField] SceneObject pauseList, mark, musicOpen, musicClose, metronomeOpen, metronomeClose;
    [TemplateField] Text markText, scoringModeText, textLineSpectrum;

    [NotCopied] readonly StripClock clock = new();
    [NotCopied] readonly StripEar ear = new();
    [NotCopied] readonly StripSound sound;
    [NotCopied] JsonNode material;
    [NotCopied] TrackRender track;
    /// <summary>By beat.</summary>
    [NotCopied] readonly Dictionary<int, int> results = [];
    CountDownPanel countDownPanel;
    string musicPath;
    float totlaTime, averageMesureTime;
    int distinguishTitleIndex, beatCorrectCount, winVictoryNum, trackNum;
    bool isSixPattern = true, isPattern, isPatternMode, isPlay, isPlayEnd, hasMidiStarted, isMuted, isMetronomeOn;
    ClickGuard musicClicks, metronomeClicks;

    public GRhythm_GuitarVerbGame() => sound = new StripSound(clock) { HeadTime = -differenceTime };

    /// <summary>Seconds of the score; below 0 during the measure that leads in.</summary>
    public float PlayTime => clock.Time;

    protected override void OnCreated() => countDownPanel = CountDownPanel.Create(Object, new(3, 1, StartGame));

    protected override void _InitData(JsonNode node)
    {
        material = node ?? throw new BadMaterialException("数据为空。。");
        // A lesson may have hidden the piece before while it was practised, which ends without a result, or with the ukulele.
        if (isPattern) SwitchPattern();
        if (EntryOf(isSixPattern).Text("bgt") == "") isSixPattern = true;
        InitMode();
    }

    /// <summary>Reads the score of the chosen instrument and stands at its start.</summary>
    public void InitMode()
    {
        Halt();
        JsonNode entry = EntryOf(isSixPattern);
        musicPath = LessonUtil.URLtoLessonPath(entry.Text("music"), false);
        SharedEngine.Scores.Claim(this);
        BGTParse.parse(LessonUtil.URLtoLessonPath(entry.Text("bgt"), false), new BgtConfig { headNum = 0 });
        var paper = new RenderInfor
        {
            spaceHeight = 60,
            baseNoteWidth = 2 * MusicNotationConfig.baseNoteWidth,
            viewWidth = ScreenResolution.width,
            viewHeight = 20,
        };
        MusicScoreRender score = BGTParse.render(paper, [0], null, -1, 1);
        (track, trackNum, totlaTime) = (score.trackRenderArr[0], score.trackNum, score.totalTime);
        if (track.tuneArr is not [> 0, ..]) throw new InvalidDataException("The score is not written for strings.");

        int sounding = track.beatRenderArr.Count(beat => !Stroke.IsSilent(beat));
        if (sounding == 0) throw new InvalidDataException("The score has no notes.");
        // Rests count too, but never ask for more hits than there are notes.
        int beats = track.beatRenderArr.Count(beat => !Stroke.IsMuted(beat));
        winVictoryNum = Math.Min(beats - beats * 3 / 10, sounding);
        averageMesureTime = totlaTime / track.measureRenderLength;
        clock.Follow(track);
        InitMIDI();
        GetChlid();
        Rewind();
    }

    /// <summary>The score player brings the metronome.</summary>
    public void InitMIDI() => sound.LoadMidi(BGTParse.currentMSRenderPtr(), trackNum);

    JsonNode EntryOf(bool isGuitar) => material.At("game_data").At(0).At("material_data").At(isGuitar ? 0 : 1);

    void Rewind()
    {
        Halt();
        ear.BeginRun();
        results.Clear();
        clock.Time = -averageMesureTime;
        beatCorrectCount = 0;
        InitCyrrentObj();
        isPlayGame = isPlayEnd = isPatternMode = pauseList.Active = false;
        (markText.Value, mark.Active) = ("0", !isPattern);
        SetSoundPanel();
    }

    /// <summary>The next beat to be judged is the first that has not crossed the line.</summary>
    public void InitCyrrentObj() => distinguishTitleIndex = track.beatRenderArr.Count(beat => beat.beatOffsetTime < clock.Time);

    // Playing

    protected override void _BranchPlay()
    {
        log("-------------开始-------------");
        if (material == null) return;
        if (isPlayEnd || isPatternMode) Rewind();
        pauseList.Active = false;
        Listen();
        if (isPlayGame) StartGame();
        else PlayDownPanel();
    }

    /// <summary>The tuner may have had the ear meanwhile.</summary>
    void Listen()
    {
        AudioProcess.start();
        StripEar.Listen(audioEventCallBack);
        StripSound.TellEar(true, true);
        AudioProcess.setRecognizeType(0);
        AudioProcess.enableCal(1);
    }

    void PlayDownPanel()
    {
        sound.ClearBacking();
        sound.AddBacking(musicPath, true);
        ShowSwitches();
        countDownPanel.Play(0);
    }

    void StartGame()
    {
        isPlayGame = isPlay = true;
        sound.PlayBacking();
    }

    void Halt()
    {
        isPlay = hasMidiStarted = false;
        countDownPanel.Stop();
        sound.Stop();
    }

    protected override void _BranchPause()
    {
        log("-------------暂停-------------");
        Halt();
        pauseList.Active = !isPlayEnd || isPattern;
    }

    protected override void _BranchBack()
    {
        log("退出");
        Halt();
        sound.ClearBacking();
    }

    protected override void OnDestroyed()
    {
        sound.StopBacking();
        sound.Release();
        SharedEngine.Scores.Release(this);
        base.OnDestroyed();
    }

    protected override void OnFrame()
    {
        if (!isPlay) return;
        if (!hasMidiStarted && clock.Time >= 0)
        {
            hasMidiStarted = true;
            sound.PlayMidi();
        }
        sound.Step();
        clock.Advance(Time.Delta);
        MoveStrip();
        if (distinguishTitleIndex < track.beatRenderLength && track.beatRenderArr[distinguishTitleIndex].beatOffsetTime < clock.Time)
            SendOutAudio(distinguishTitleIndex++);
        if (clock.Time <= totlaTime + differenceTime) return;
        isPlayEnd = true;
        if (isPattern) SetPlaying(false);
        else GameOver();
    }

    void SetPlaying(bool plays)
    {
        Choose(plays);
        if (plays) BranchPlay();
        else BranchPause();
    }

    // Judging

    void SendOutAudio(int beat)
    {
        if (track.beatRenderArr[beat].isEmpty == 1) return;
        if (StripEar.TryGetTiedResult(track, beat, results, out int held))
        {
            Mark(beat, held);
            return;
        }
        ear.ExpectStrings(track, beat);
        ear.Event._adKey = 0;
        ear.Send();
    }

    public void audioEventCallBack(int status, int beatIndex, int isExistEndPoint, int offsetTime, int packageLength, int collisionIndex)
    {
        if (this != null) Mark(beatIndex, AudioProcess.getNewStatus(status, offsetTime));
    }

    void Mark(int beat, int answer)
    {
        if (!customObjectDic.TryGetValue(beat, out GuitarVerbTitle title)) return;
        // Muted strings look like any others here: who strums them is right, and so is who mutes them. They count for neither.
        bool counts = !Stroke.IsMuted(track.beatRenderArr[beat]);
        if (StripEar.Keep(track, beat, results, answer) <= 0)
        {
            if (counts) ChangeErrorObj(title);
            return;
        }
        title.beatObj.setColor(Color.green);
        if (!isPattern && counts) markText.Value = UploadChain.Text(++beatCorrectCount * Points);
    }

    /// <summary>Shows a title as missed.</summary>
    public void ChangeErrorObj(GuitarVerbTitle title) => title.beatObj.setColor(titleColors[Missed]);

    void GameOver()
    {
        Halt();
        GameEnd(new GameResultInfo
        {
            status = beatCorrectCount < winVictoryNum ? 1 : 0,
            isShowDefaultPanel = true,
            integral = integral,
            showIntegralTime = showIntegralTime,
            resultCallType = EGameResultCallType.onResultCallbackNormal,
        });
    }

    // The pause menu

    public void restart()
    {
        log("--------重新开始---------");
        Rewind();
        SetPlaying(true);
    }

    public void SwitchPattern()
    {
        (isPattern, isPatternMode) = (!isPattern, true);
        scoringModeText.Value = isPattern ? "评分模式" : "练习模式";
    }

    /// <summary>A material may have a score for the guitar alone.</summary>
    public void SwitchMode()
    {
        if (EntryOf(!isSixPattern).Text("bgt") == "") return;
        isSixPattern = !isSixPattern;
        if (BadMaterial.Guard(this, InitMode)) pauseList.Active = true;
    }

    public void SwitchTuner()
    {
        // Above the host's buttons, which lie where the tuner has its own.
        UtilTools.ShowOnAlertCanvas(TunerScene.Open(Transform, isSixPattern ? "guitar" : "ukulele"), 1);
    }

    public void ButtonMusic()
    {
        if (musicClicks.IsSecondClick()) return;
        isMuted = !isMuted;
        ShowSwitches();
    }

    public void ButtonMetronome()
    {
        if (!metronomeClicks.IsSecondClick()) SwitchMetronome(!isMetronomeOn);
    }

    public void TurnOnMetronome() => SwitchMetronome(true);
    public void TurnOffMetronome() => SwitchMetronome(false);

    void SwitchMetronome(bool isOn)
    {
        isMetronomeOn = isOn;
        ShowSwitches();
    }

    /// <summary>Each switch shows the button that turns it the other way.</summary>
    void ShowSwitches()
    {
        (musicOpen.Active, musicClose.Active) = (isMuted, !isMuted);
        (metronomeOpen.Active, metronomeClose.Active) = (!isMetronomeOn, isMetronomeOn);
        if (sound.HasBacking) sound.TurnBacking(0, !isMuted);
        sound.TurnMetronome(isMetronomeOn);
    }
}
