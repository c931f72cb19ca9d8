using com.quorble.Audio;
using com.quorble.BGT;
using com.quorble.common;
using CSNotation;

namespace CSGames;

/// <summary>Notes pass a cursor as picture cards, and the child plays each on a real piano or on the keys of the screen.</summary>
public sealed partial class MovePicturePlayGameLayer : ScoreStrip
{
    public enum PlayMode { none, playDemonstration, playWholeDemonstration, playFollow, playSlow, playWhole, playSegment, playVideo }

    public const int WholePiece = -1;
    const int FirstWhiteKey = 16, WhiteKeys = 15, LowestKey = 48, HighestKey = 72, CountFrom = 3;
    /// <summary>Of the strip: above the keys, and below a film.</summary>
    const float StripAboveKeys = 64, StripBelowFilm = -205;

    [TemplateField] Image bgImg, cursorImg;
    [TemplateField] KeyboardManager keyboard;
    [TemplateField] SceneObject keyboardObj, playBackHearPanelObj;
    [TemplateField] MovePictureResultPanel resultPanel;

    public PlayMode playMode;
    [NotCopied] public Action<GameResultInfo> onGameEnd;
    /// <summary>A segment or the piece is through; with its score.</summary>
    [NotCopied] public Action<int> onGameOverCallback;
    [NotCopied] public Action gameOverAction, rePlayCallBack, nextCallBack;
    /// <summary>The record of the scorer, when the run begins anew and when a piece that stands alone is over.</summary>
    [NotCopied] public Action<GameScore> onGameScoreChanged, onStaveGameOverEvent;
    [NotCopied] public Action onResetVideoCallback, onPauseVideoCallback, onPlayVideoCallback;
    [NotCopied] public SceneObject bitPauseBtnObj, bitBackBtnObj;
    /// <summary>The practice speaks, and the piano cannot be changed.</summary>
    [NotCopied] public bool isPlayAudio;

    readonly VoiceTake recording = new();
    readonly StripSound sound;
    readonly StripScore scorer;
    CountDownPanel countDown;
    string curJsonStr, musicUrl = "";
    int curSegmentIndex = WholePiece;
    Color lineInk;
    Vector2 lineSize;
    /// <summary>It stands alone in its scene.</summary>
    bool isMusic;
    bool isPlay, isGameEnd;

    public MovePicturePlayGameLayer()
    {
        sound = new StripSound(Clock) { PlaysMidi = false };
        scorer = new StripScore(now => onGameScoreChanged?.Invoke(now))
        {
            Points = [40, 50, 60],
            Rules = [[1, 5, 40, 50, 60], [1, 10, 40, 50, 60]],
        };
    }

    [NotCopied] public int starNum { get; private set; } = 1;
    [NotCopied] public int correctScore { get; private set; }
    public bool enableBackAudioPlay => sound.PlaysBacking;
    public bool IsCountingDown => countDown.isRuning();
    bool isPlayDemo => playMode is PlayMode.playDemonstration or PlayMode.playWholeDemonstration or PlayMode.playVideo;
    bool isSegment => curSegmentIndex >= 0 && curSegmentIndex + 1 < eachSegmentContentPosXArr.Length;
    /// <summary>The run whose sound and results are kept.</summary>
    bool IsKept => playMode == PlayMode.playSlow && !isSegment;
    float StartPlace => isSegment ? eachSegmentContentPosXArr[curSegmentIndex] : 0;

    public bool GetRunStatus() => isRun == 1;

    protected override void OnCreated()
    {
        scorer.Init();
        (lineInk, lineSize) = (cursorImg.Color, cursorImg.Rect.SizeDelta);
        countDown = CountDownPanel.Create(Object, new CountDownPanel.Parameter(CountFrom, 1, Play));
        microphone.PitchHeard = tuneCallBack;
        keyboard.onKeyDownToPitch = OnKeyDownCallBack;
        resultPanel.onButtonClickCallback = OnResultButton;
        // Also while a film hides the cards.
        pianoToggle.Changed += ShowPiano;
    }

    protected override void OnEnabled() => scorer.Resume();

    protected override void OnDestroyed()
    {
        pianoToggle.Changed -= ShowPiano;
        recording.Free();
        sound.ClearBacking();
        ear.Release();
        scorer.Release();
        SharedEngine.Scores.Release(this);
    }

    // Materials and modes

    public void setData(string bgtPath, string musicPath, string bgPath, string coursePath, string material_type)
    {
        (isMusic, isStave, musicUrl) = (true, true, musicPath);
        pictureType = material_type switch { "0" => 0, "1" => PictureCard.NoteValues, _ => pictureType };
        Open(bgtPath);
        if (!string.IsNullOrEmpty(bgPath)) ImageLoader.Instance.LoadImage(bgPath, bgImg);
        ShowCursor(coursePath);
        SetGame(PlayMode.playSlow, WholePiece, "", 0);
    }

    public void InitData(JsonNode json)
    {
        played = 0;
        string text = json.AsText();
        if (text == curJsonStr)
        {
            ResetData();
            return;
        }
        curJsonStr = text;
        JsonNode game = json.At("game_data").At(0), material = game.At("material_data").At(0);
        (pictureType, isStave, waitTime) =
            (material.Int("picture_type"), material.Int("is_stave") == 1, (float)material.Number("wait_time"));
        musicUrl = FileOf(material.Text("bgMusic"));
        Open(FileOf(material.Text("bgt")));
        MaterialPicture.ShowBackdrop(game.Text("bgImg"), bgImg);
        ShowCursor(LessonUtil.SourceOf(material.Text("cursor")));
    }

    /// <summary>A picture of the material's own takes the place of the line, and is as high.</summary>
    void ShowCursor(string path)
    {
        (cursorImg.Sprite, cursorImg.Color, cursorImg.Rect.SizeDelta) = (null, lineInk, lineSize);
        ImageLoader.Instance.LoadImage(path, cursorImg, false, () =>
        {
            cursorImg.Color = Color.white;
            cursorImg.SetNativeSize();
            cursorImg.Rect.SizeDelta *= lineSize.y / cursorImg.Rect.SizeDelta.y;
        });
    }

    public static string FileOf(string url, bool isVideo = false) =>
        string.IsNullOrEmpty(url) ? "" : LessonUtil.URLtoLessonPath(url, isVideo);

    void Open(string bgtPath)
    {
        Object.Active = keyboardObj.Active = true;
        keyboard.InitKeyboard(FirstWhiteKey, WhiteKeys);
        curSegmentIndex = WholePiece;
        initData(bgtPath);
        ResetData();
        pianoLabel.Value = "无键盘";
    }

    /// <param name="mode">Of a part: 1 film, 2 demonstration, 3 follow, 4 slow, 5 segment, 6 whole.</param>
    /// <param name="speed">The tempo at which <paramref name="bgMusic"/> was recorded.</param>
    public void FingGameMode(int mode, int part_index, string bgMusic, float speed)
    {
        PlayMode[] modes = [PlayMode.playVideo, PlayMode.playDemonstration, PlayMode.playFollow,
            PlayMode.playSlow, PlayMode.playSegment, PlayMode.playWhole];
        // A part of an unknown kind is played like the one before it; after a film, which has no cards, as a whole piece.
        PlayMode usual = playMode == PlayMode.playVideo ? PlayMode.playWhole : playMode;
        SetGame(mode is >= 1 and <= 6 ? modes[mode - 1] : usual, part_index, bgMusic, speed);
    }

    public void SetGame(PlayMode mode, int part_index, string bgMusic, float speed)
    {
        (playMode, curSegmentIndex) = (mode, part_index);
        Clock.StopsAtNotes = Follows;
        Rewind();
        float share = speed / Main.measureRenderArr[0].tempo;
        if (speed <= 0 || share >= 1) addAudioTrackName(musicUrl, 1);
        else if (!string.IsNullOrEmpty(bgMusic)) addAudioTrackName(bgMusic, share);

        bool isUnderFilm = mode is PlayMode.playDemonstration or PlayMode.playWholeDemonstration;
        contentPanel.setPositionY(isUnderFilm ? StripBelowFilm : StripAboveKeys);
        bgImg.Enabled = mode != PlayMode.playDemonstration;
        keyboardObj.Active = !isPlayDemo;
        UpdateSelectPianoButton();
        Object.Active = mode != PlayMode.playVideo;
    }

    /// <summary>Stands before the first card of a segment, or of the <see cref="WholePiece"/>.</summary>
    public void SetGamePlaySegment(int segmentIndex)
    {
        curSegmentIndex = segmentIndex;
        if (cards != null) reload(StartPlace);
    }

    void UpdateSelectPianoButton() => pianoToggle.Object.Active = playMode != PlayMode.playDemonstration;

    void addAudioTrackName(string path, float speed)
    {
        sound.ClearBacking();
        bool isThere = sound.AddBacking(path, true);
        CLog.i(nameof(MovePicturePlayGameLayer), isThere ? "背景音乐1 add backAudioPath = " + path : "背景音乐2");
        StripSound.TellEar(isThere, isThere);
        sound.RecordedSpeed = speedValue = speed;
    }

    public void ResetData()
    {
        if (isPlay) Pause();
        ShowHostButtons(true);
        resultPanel.Hide();
        SetBeatContent(contentPanel, false);
        keyboardObj.Active = !isPlayDemo;
        isPlayAudio = false;
        pianoToggle.SetState(PianoOrKey.isPiano);
        Rewind();
    }

    /// <summary>Stops, and stands before the first card with nothing judged.</summary>
    void Rewind()
    {
        countDown.Stop();
        Halt();
        recording.Drop();
        isGameEnd = false;
        ForgetJudging();
        scorer.Reset();
        onGameScoreChanged?.Invoke(scorer.Current);
        SetGamePlaySegment(curSegmentIndex);
    }

    void ShowHostButtons(bool isShown)
    {
        if (bitPauseBtnObj != null) bitPauseBtnObj.Active = isShown;
        if (bitBackBtnObj != null) bitBackBtnObj.Active = isShown;
    }

    // Running

    public void BranchPlay()
    {
        if (!isPlay) countDown.Play(0);
    }

    public void BranchPause() => Pause();

    public void Play()
    {
        (isPlay, isPlayAudio) = (true, false);
        startAudioProcess();
        if (IsKept) recording.Start();
        if (isCollision)
        {
            WaitTimeModeNote();
            return;
        }
        isRun = 1;
        if (playMode == PlayMode.playDemonstration) onPlayVideoCallback?.Invoke();
        else sound.PlayBacking();
    }

    public void Pause()
    {
        countDown.Stop();
        Halt();
        recording.Pause();
        onPauseVideoCallback?.Invoke();
    }

    void Halt()
    {
        (isRun, isPlay, afterTip) = (0, false, null);
        DelWaitTime();
        sound.StopBacking();
        microphone.Stop();
    }

    protected override void OnFrame()
    {
        if (isRun != 1) return;
        bool isOver = MoveOn();
        Collision();
        if (isRun != 1) return;
        sound.Step();
        if (isSegment) DealSegmentResult();
        else if (isOver) DealWholeResult();
    }

    void DealSegmentResult()
    {
        if (-ContentX > eachSegmentContentPosXArr[curSegmentIndex + 1]) DealWholeResult();
    }

    void DealWholeResult()
    {
        Halt();
        ClearHighLight();
        if (!isPlayDemo) played = score;
        if (isMusic) onGameOver();
        else onGameOverCallback?.Invoke(score);
    }

    public void onGameOver()
    {
        Halt();
        ClearHighLight();
        // A film or words may close the material.
        score = correctScore = played;
        isCollision = false;
        if (strokes.Length > 0) starNum = StarsFor(score, strokes.Length);
        recording.Finish();
        if (isMusic)
        {
            onStaveGameOverEvent?.Invoke(scorer.Current);
            ShowResult();
            return;
        }
        onGameEnd?.Invoke(new GameResultInfo { score = score, getStar = starNum, integral = starNum });
        gameOverAction?.Invoke();
    }

    public static int StarsFor(int score, int notes) => (score * 100 / (PointsForRight * notes)) switch { < 30 => 1, < 60 => 2, _ => 3 };

    void ShowResult()
    {
        isGameEnd = true;
        keyboardObj.Active = false;
        ShowHostButtons(false);
        resultPanel.ShowResultPanel([starNum, starNum, starNum, 1], score, recording.Mp3Path);
    }

    void OnResultButton(MovePictureResultPanel.ButtonType button)
    {
        if (button == MovePictureResultPanel.ButtonType.GoNext) nextCallBack?.Invoke();
        else if (button == MovePictureResultPanel.ButtonType.PlayAgain) rePlayCallBack?.Invoke();
        else
        {
            SetBeatContent(playBackHearPanelObj, true);
            reload(Beats.FirstOrDefault(beat => !IsRest(beat)).beatOffsetWidth);
        }
    }

    /// <summary>For a scene in which no host has opened the microphone.</summary>
    public void initAudioWarp() => ear.Open(APMode.APMode_Flow | APMode.APMode_Tune | APMode.APMode_RecordVolume, audioCallBack);
}
