using com.quorble.BGT;
using com.quorble.MusicalNotation;

namespace CSGames;

/// <summary>
/// A score that is played along with: the material's parts one after the other, each with its count-in, tempo and backing track,
/// and the microphone recorded meanwhile. A game adds its screen and its result. See docs/play-along.md.
/// </summary>
public abstract partial class PlayAlongGame : LittleGameBase
{
    /// <summary>What the running part does. Ready: it stands, or speaks its prompt.</summary>
    protected enum Phase { Ready, StartMusic, CountIn, Playing, Paused, Over }

    [TemplateField] public MusicalNotationGamePractice mnPractice;
    /// <summary>For the parts' videos; a game without such parts leaves it out.</summary>
    [TemplateField] protected MediaPlayer mediaPlayAudio;

    protected readonly RuleControl ruleControl = new();
    protected PlayAlongJudge judge;
    protected CountDownPanel _countDownPanel;
    /// <summary>The material's first entry.</summary>
    protected JsonNode jsonNode;
    /// <summary>The backing track at the score's tempo and the music before the count-in, as files.</summary>
    protected string bgMusicPath = "", startMusic = "";
    /// <summary>A part counts in by itself; the first one waits for the host.</summary>
    protected bool isCountDown;
    protected Phase phase;
    /// <summary>From then on there is no start music, and a pause ends without a count-in.</summary>
    protected bool hasPrompted;

    bool isSounding, hasFilm;
    /// <summary>The last part that the child played to its end, whose result the material ends with.</summary>
    PlayAlongPart played;
    object verdicts;
    /// <summary>Of the staff; 1 is the score's own.</summary>
    protected float speedValue = 1;
    /// <summary>The player tells of a sound's end also when it is stopped; only the last one started still matters.</summary>
    int soundNumber;

    protected PlayAlongPart Part { get; private set; } = PlayAlongPart.Plain;
    protected MusicalNotationGameLayer Layer => mnPractice.mnLayer;
    /// <summary>The child plays in this part, and the score decides what follows.</summary>
    bool IsJudged => curMode is PlayAlongPart.Waiting or PlayAlongPart.PlayAlong;
    protected int PartCount => jsonNode.At("parts").Items().Count();
    protected bool isGamePlay => phase == Phase.Playing;
    protected bool isPause => phase == Phase.Paused;
    protected bool isAllGameOver => phase == Phase.Over;
    protected bool IsCountingIn => phase is Phase.StartMusic or Phase.CountIn;

    // What a game writes

    protected abstract TempoTable Tempos { get; }
    /// <summary>A game that judges by itself takes the practice's events in place of the <see cref="judge"/>.</summary>
    protected virtual void ListenToStaff() => judge.Listen();
    /// <summary>Shows what belongs to <see cref="Part"/>; nothing runs yet.</summary>
    protected abstract void ShowPart();
    /// <summary>The game was started, paused or stopped.</summary>
    protected abstract void ShowPlaying();
    /// <summary>A part that the child played is over; the rules choose the next one afterwards.</summary>
    protected virtual void OnScored(PlayAlongScore score) { }
    /// <summary>What the rules compare with their "precent".</summary>
    protected virtual float PartScore => judge.scoreNum;
    /// <summary>The staff of a demonstration has come to its end.</summary>
    protected virtual void OnDemonstrated(PlayAlongScore score) { }
    /// <summary>No part follows.</summary>
    protected abstract void OnMaterialEnd();

    protected override void OnCreated()
    {
        judge = new PlayAlongJudge(mnPractice);
        ListenToStaff();
        mnPractice.onGameOverEvent = heard =>
        {
            if (IsJudged) (played, verdicts) = (Part, judge.Verdicts);
            OnGameOver(heard);
        };
        mnPractice.EnableMidiPlay = false;
        _countDownPanel = CountDownPanel.Create(Object, new(3, 1, Play));
        (ruleControl.DealGameData, ruleControl.GameOver) = (DealGameData, ruleGameover);
        if (mediaPlayAudio != null) mediaPlayAudio.Events.Add(onVideoPlayEnd);
    }

    protected static string FileOf(string url) => string.IsNullOrEmpty(url) ? "" : LessonUtil.URLtoLessonPath(url, false);

    /// <summary>Takes the material's entry; the game then lays out its score and calls <see cref="DealGameData"/>.</summary>
    protected void ReadParts(JsonNode entry)
    {
        Halt();
        voice.Forget();
        ruleControl.curJsonNode = jsonNode = entry;
        (bgMusicPath, startMusic) = (FileOf(entry.Text("bgMusic")), FileOf(entry.Text("startmusic")));
        judge.waitTime = (float)entry.Number("wait_time");
        (Part, played, hasPrompted) = (PlayAlongPart.Plain, null, false);
    }

    // Parts

    /// <summary>Starts a part; one that the material does not have ends the game.</summary>
    public void DealGameData(int index, int previousMode = 0, int mode = 0)
    {
        Halt();
        if (index < 0 || index >= Math.Max(1, PartCount))
        {
            ruleGameover(true, false);
            return;
        }
        ruleControl.curModeIndex = index;
        Part = PlayAlongPart.Read(jsonNode.At("parts").At(index), Part);
        (curMode, phase, IsRoundOver) = (Part.Mode, Phase.Ready, false);
        log($"{index}         {curMode}");
        if (curMode is PlayAlongPart.Video or PlayAlongPart.PlayAlong) log($"mode{curMode}****************************");
        if (curMode == PlayAlongPart.Demonstration) log($"mode{curMode}****************************{Part.Tempo}");
        ShowPart();
        if (Part.HasStaff) SetBgtSpeed();
        Rewind();

        if (curMode == PlayAlongPart.Video) Play();
        else if (curMode == PlayAlongPart.Prompt) initAudio();
        else if (isCountDown) CountDownEnd();
    }

    /// <summary>The staff's speed and the backing track that go with the part's tempo.</summary>
    public void SetBgtSpeed()
    {
        mnPractice.ClearAudioTracks();
        TempoChoice choice = curMode == PlayAlongPart.Demonstration ? TempoChoice.AsWritten : Tempos(Layer.Tempo, Part.Tempo);
        speedValue = choice.Speed;
        mnPractice.SetRecordedSpeed(speedValue);
        // A demonstration's sound is that of its video.
        if (curMode != PlayAlongPart.Demonstration) ChooseTrack(IsSlowTrack(choice));
        log($"**************************速度{Layer.Tempo}          {Part.Tempo}");
    }

    /// <summary>At some tempos the material's own track stands in for a slow one that is not there.</summary>
    bool IsSlowTrack(TempoChoice choice) =>
        choice.IsSlowTrack && (File.Exists(FileOf(Part.SlowMusicUrl)) || !TempoChoice.SuitsOwnTrack(Layer.Tempo, Part.Tempo));

    /// <summary>The part's slow backing track, or the material's own. It joins a staff that moves.</summary>
    protected void ChooseTrack(bool isSlow)
    {
        SetBacking(isSlow ? FileOf(Part.SlowMusicUrl) : bgMusicPath);
        if (Layer.IsRun == 1) mnPractice.Play();
    }

    protected virtual void SetBacking(string path)
    {
        if (path == bgMusicPath) log("原速+***************************" + path);
        mnPractice.AddAudioTrackPath(path, true);
    }

    /// <summary>The running part as before its first beat.</summary>
    protected virtual void Rewind()
    {
        Halt();
        mnPractice.Reset();
        Layer.setEnableScroll(false);
        if (Part.HasStaff) judge.Begin(curMode);
        MusicalNotationGamePractice.needAudioCallBack = curMode == PlayAlongPart.PlayAlong;
        if (curMode == PlayAlongPart.PlayAlong) mnPractice.startAudioProcess();
        string film = Part.HasVideo && mediaPlayAudio != null ? MaterialVideo.AddressOf(Part.VideoUrl) : "";
        hasFilm = film != "" && mediaPlayAudio.OpenMedia(film, false);
        ShowPlaying();
    }

    /// <summary>Nothing runs or sounds any more, and nothing starts later.</summary>
    protected void Halt()
    {
        if (isGamePlay || IsCountingIn) phase = Phase.Ready;
        hasFilm = false;
        DropWaits(EndPart);
        StopSound();
        _countDownPanel.Reset();
        mnPractice.Pause();
        if (mediaPlayAudio != null) mediaPlayAudio.CloseMedia();
        judge.StopListening();
    }

    void initAudio()
    {
        hasPrompted = true;
        PlaySound(LessonUtil.SourceOf(Part.AudioUrl), () => After(0, EndPart));
    }

    void onVideoPlayEnd(MediaPlayer player, MediaPlayerEvent what, ErrorCode error)
    {
        if (!hasFilm || what is not (MediaPlayerEvent.FinishedPlaying or MediaPlayerEvent.Error)) return;
        hasFilm = false;
        // Without its video a demonstration still has its staff.
        if (what == MediaPlayerEvent.FinishedPlaying || curMode == PlayAlongPart.Video) EndPart();
    }

    /// <summary>The only way out of a part, also for who passes over it: the rules choose what follows.</summary>
    public void EndPart()
    {
        Halt();
        if (Part.HasVideo) log("视频播放完成*************" + Part.Json.At("next").At(0).Int("index"));
        if (!IsJudged) ruleControl.GoOnUnscored();
        else if (!ruleControl.GameOverCallback(PartScore)) ruleGameover(true, false);
    }

    protected virtual void OnGameOver(GameScore heard)
    {
        if (curMode == PlayAlongPart.Demonstration)
        {
            if (played == null) OnDemonstrated(judge.Score(heard));
            if (!hasFilm) After(0, EndPart);
            return;
        }
        Halt();
        mnPractice.ClearAudioTracks();
        OnScored(judge.Score(heard));
        EndPart();
    }

    protected void ruleGameover(bool isGameOver, bool isShowResult)
    {
        log($"isGameOver{isGameOver}*************isShowResult{isShowResult}");
        if (!IsJudged)
        {
            if (played == null)
            {
                backView();
                return;
            }
            // The result stands on the score that was played, and shows how. A demonstration has marked all notes as right.
            (Part, curMode) = (played, played.Mode);
            judge.TakeBack(verdicts);
            ShowPart();
        }
        phase = Phase.Over;
        MusicalNotationGamePractice.needAudioCallBack = false;
        voice.Finish();
        OnMaterialEnd();
    }

    /// <summary>The whole material once more, without the host.</summary>
    protected void StartOver()
    {
        voice.Drop();
        voice.Forget();
        (played, isCountDown) = (null, true);
        DealGameData(0);
    }

    public void backView() => _onResultCallback(0, 0, 0, 0, 0, ResultMode.PostAndLeave, "", "", -1, 0);

    protected override void OnFrame()
    {
        if (isGamePlay) judge.Step(Time.Delta);
    }
}
