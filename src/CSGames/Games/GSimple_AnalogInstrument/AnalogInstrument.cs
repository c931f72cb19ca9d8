namespace CSGames;

/// <summary>A traditional instrument that plays its piece for as long as a finger lies on it. Nothing is judged.</summary>
public sealed class AnalogInstrument : LittleGameBase
{
    sealed record GameJson(string BgtUrl, AnalogInstrumentCtrl.InstrumentType InstrumentType, float CountDown)
    {
        public bool IsMp3 => BgtUrl.Split('?')[0].EndsWith(".mp3", StringComparison.OrdinalIgnoreCase);
    }

    public float rotateDuration = 4;
    /// <summary>Dances along; the second picture shows it while the instrument sounds.</summary>
    [TemplateField] Image dancer;
    [TemplateField] List<Sprite> dancerPictures = [];
    [TemplateField] SceneObject _transMessage;

    SceneObject gameArea;
    Text _textCountDown;
    AudioSource _audioSource;
    AnalogInstrumentCtrl instrument;
    GameJson _curGameJson;
    float _playDuration, _playTotalTime;
    bool isTouched, hasScore;

    RoundClock Clock => RoundClock.Of(this);
    CanvasGroup input => Get<CanvasGroup>();
    bool IsMp3 => _curGameJson.IsMp3;

    /// <summary>Seconds left.</summary>
    [NotCopied]
    public int CurCountDown
    {
        get;
        set
        {
            field = value;
            _textCountDown.Value = ClockText.Of(value);
        }
    }

    public static AnalogInstrument Create() => CreateHidden<AnalogInstrument>(69);

    public void ShowMessage(string message, float duration) => FadingMessage.Show(_transMessage, message, duration);
    public void ShowAnima(bool isScale) => instrument.ShowAnima(rotateDuration, isScale);

    protected override void OnCreated()
    {
        gameArea = Object.getChildByName("Background/GameArea");
        _textCountDown = Object.getChildByName("Background/PanelWidget/PanelCountDown/TextCountDown").Get<Text>();
        _audioSource = Object.GetOrAdd<AudioSource>();
    }

    // The material

    protected override void _InitData(JsonNode node)
    {
        Clock.Drop();
        Silence();
        _curGameJson = GetGameData(node.At("game_data").At(0));
        (_playDuration, _playTotalTime, hasScore) = (0, 0, false);
        _audioSource.Clip = null;
        InitGameScene(_curGameJson.InstrumentType);

        Clock.Set(_curGameJson.CountDown, left => CurCountDown = (int)left, End);
        BranchPause();
        ShowAnima(isScale: true);
    }

    GameJson GetGameData(JsonNode game)
    {
        JsonNode material = game.At("material_data").At(0);
        string name = material.Text("instrument");
        bool isKnown = Enum.GetNames<AnalogInstrumentCtrl.InstrumentType>().Contains(name);
        if (!isKnown) logError("未能转换指定乐器名称 : " + name);
        var type = isKnown ? Enum.Parse<AnalogInstrumentCtrl.InstrumentType>(name) : AnalogInstrumentCtrl.InstrumentType.erhu;
        return new GameJson(material.Text("bgt").Trim(), type, RoundClock.TimeIn(game));
    }

    void InitGameScene(AnalogInstrumentCtrl.InstrumentType type)
    {
        foreach (SceneObject o in gameArea.GetChilds()) o.Active = o.Name == "Instrument_" + type;
        instrument = gameArea.getChildByName("Instrument_" + type).Get<AnalogInstrumentCtrl>();
        (instrument.onDown, instrument.onDrag, instrument.onUp) = (Touch, Stroke, Silence);
    }

    void InitRes()
    {
        string path = LessonUtil.URLtoLessonPath(_curGameJson.BgtUrl, false);
        if (!IsMp3)
        {
            if (!hasScore) _playTotalTime = VDMiDiManager.Instance.GetMusicScoreRenderData(path, 0, 110, 30, 1334, 750, 0).totalTime;
            if (!hasScore) VDMiDiManager.Instance.InitMiDiPlayer("");
            hasScore = true;
        }
        else if (_audioSource.Clip == null) SoundClips.Load(path, (clip, error) =>
        {
            if (this == null) return;
            if (clip == null) logError("playLocalAudio failed ===> " + error);
            _audioSource.Clip = clip;
            _audioSource.Loop = true;
            if (isTouched) _audioSource.Play();
        });
    }

    // The host

    protected override void _BranchPlay()
    {
        OpenInput(true);
        Clock.Go();
        InitRes();
    }

    protected override void _BranchPause()
    {
        Clock.Rest();
        Silence();
        OpenInput(false);
    }

    protected override void _BranchBack()
    {
        Clock.Drop();
        Silence();
        _audioSource.Stop();
        OpenInput(false);
        log("释放完毕");
    }

    void OpenInput(bool isOpen) => input.BlocksHits = isOpen;

    // Playing

    void Touch()
    {
        if (isTouched) return;
        instrument.HideHighlight();
        isTouched = true;
        ShowDancer();
        if (!IsMp3) VDMiDiManager.Instance.PlayMidiAtTime(_playDuration);
        else if (_audioSource.Time > 0) _audioSource.Resume();
        else if (_audioSource.Clip != null) _audioSource.Play();
    }

    void Silence()
    {
        if (!isTouched) return;
        isTouched = false;
        ShowDancer();
        if (IsMp3) _audioSource.Pause();
        else VDMiDiManager.Instance.StopMiDiPlayer();
    }

    void ShowDancer()
    {
        dancer.Sprite = dancerPictures[isTouched ? 1 : 0];
        Tween.Kill(dancer.Transform);
        dancer.Transform.LocalEulerAngles = new(0, 0, isTouched ? -7 : 0);
        if (isTouched) Tween.Rotate(dancer.Transform, new(0, 0, 7), 0.4f).SetEase(Ease.InOutSine).Loops(-1, LoopKind.ThereAndBack);
    }

    /// <summary>The place in a score at which the next touch goes on moves only with the finger.</summary>
    void Stroke()
    {
        if (!isTouched || IsMp3) return;
        _playDuration += Time.Delta;
        if (_playDuration >= _playTotalTime) VDMiDiManager.Instance.PlayMidiAtTime(_playDuration = 0);
    }

    void End()
    {
        GameEnd(new GameResultInfo
        {
            level = 0,
            integral = 3,
            status = 0,
            score = 0,
            getStar = 3,
            passCut = 0,
            allCut = 0,
            jsonData = new JsonObject { ["status"] = 0 }.ToJsonString(),
            isShowDefaultPanel = true,
            isCanNext = false,
            showIntegralTime = -1,
        });
        BranchBack();
    }
}
