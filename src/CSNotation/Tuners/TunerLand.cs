using CSAppScripts;
using StageEngine;

namespace com.quorble.Tuner;

/// <summary>
/// The tuner for guitar and ukulele. It finds the string by its sound, or leads from string to string and says what to do.
/// </summary>
public partial class TunerLand : GuidedTuner
{
    /// <summary>How far the cursor may go, and the seconds from the last tuned string to the result.</summary>
    const float LongestWay = 176.5f, ResultDelay = 2.5f;
    protected const float SteadyWithin = 16;
    /// <summary>Where the track and the number stand in a lesson with six strings.</summary>
    const float GuitarTrackX = -385, GuitarNumberX = -255;
    const string Cursors = "Organization/Tool/Tuner/";

    public static readonly TunerRule[] guitarRules =
    [
        new(0, "E", 329.6f, 288.01f, 440, 6, "e"), new(1, "B", 246.9f, 220.01f, 288, 6, "b"), new(2, "G", 196, 171.01f, 220, 6, "g"),
        new(3, "D", 146.8f, 129.01f, 171, 6, "d"), new(4, "A", 110, 95.01f, 129, 6, "a"), new(5, "E", 82.4f, 27, 95, 6, "e"),
    ];

    public static readonly TunerRule[] ukuleleRules =
    [
        new(0, "A", 440, 415.01f, 630, 6, "a"), new(1, "E", 329.6f, 293.01f, 358, 6, "e"),
        new(2, "C", 261.63f, 162.01f, 293, 6, "c"), new(3, "G", 392, 358.01f, 414, 6, "g"),
    ];

    static readonly string[] instruments = ["GuitarNewLandModel", "UkuleleLandModel", "DUVErodovoRoreVavuv"];
    static readonly Color Pale = new(1, 1, 1, 0.5f), LineNow = Color.Parse("#FFC400"), LineInTune = Color.Parse("#37CD5C");

    /// <summary>The small pointer on the cursor.</summary>
    [TemplateField] Image tick;
    /// <summary>
    /// Only in the template that is laid out anew for six strings: the track with all that belongs to it, and the guitar's backdrop.
    /// </summary>
    [TemplateField] SceneObject gauge, guitarBackground;

    /// <summary>Another tuning than the usual one: the strings keep silent, their voices would be wrong.</summary>
    bool isSpecialTunerMode;
    [NotCopied] public string materialId = "";

    readonly IntegralDataHandle integralControl = new();
    readonly List<Image> stringLines = [];
    int instrumentIndex;
    (float Instrument, float Gauge, float Number) usualX;

    public TunerLand() : this(new(0, 1)) { }
    protected TunerLand(Vector2 way) : base(new(4), way, LongestWay) { }

    public static TunerLand Create() => MakeTuner<TunerLand>("VIVEdureV");

    protected override string LogName => nameof(TunerLand);
    protected override int? ReportMode => 1;
    protected override float SegmentTail => 0.2f;
    protected override float DeadBand => ApplicationData.Instance.appType == Appersion.InstitutionEdition ? SteadyWithin : 0;
    protected override bool RestsInTheMiddle => false;
    protected override float ToleranceOf(int index) => 1;

    protected override void OnCreated()
    {
        base.OnCreated();
        autoSwitch.setCallBack(setAutoMode, OnSwitched);
        if (gauge != null)
            usualX = (insContainerObj.Rect.AnchoredPosition.x, gauge.Rect.AnchoredPosition.x, offsetObj.Rect.AnchoredPosition.x);
    }

    protected override void DressAsOff(bool isLow)
    {
        Dress(isLow ? "low" : "height", "error_chick_cursor");
        offsetObj.Color = Color.red;
    }

    protected override void DressAsInTune() => Dress("cursor", "right_chick_cursor");

    /// <summary>Nothing is right or wrong while nothing is heard.</summary>
    protected override void DressAtRest()
    {
        Dress("cursor", "right_chick_cursor");
        cursor.Color = Pale;
        tick.Object.Active = false;
    }

    void Dress(string cursorName, string tickName)
    {
        cursor.Color = Color.white;
        tick.Object.Active = true;
        cursor.Sprite = ResourceManager.getSprite(Cursors + cursorName);
        tick.Sprite = ResourceManager.getSprite(Cursors + tickName);
    }

    protected virtual void OnSwitched(bool isOn)
    {
        clearButtonsStatus();
        if (isOn) OnSaid?.Invoke("any");
        else playGuide();
    }

    // Instrument and tuning

    protected override void SetUpInstrument() => setInstument(tunerData.type == 0 ? 0 : 1);

    public void setSpecialTunerMode(bool isSpecial) => isSpecialTunerMode = isSpecial;

    /// <param name="index">1 for the ukulele.</param>
    public void setInstument(int index)
    {
        if (index == 1) setTunerRule(2, ukuleleRules, 4);
        else setTunerRule(0, guitarRules, 6);
    }

    /// <summary>A ukulele, until somebody chooses.</summary>
    public void initDeflautModel() => setInstument(1);

    public void setTunerRule(int instrument, TunerRule[] data, int num)
    {
        (instrumentIndex, ruleArr) = (instrument, data ?? ruleArr);
        updateInstrument(instruments[instrument]);
        stringLines.Clear();
        for (int i = 0; i < num; i++) stringLines.Add(instrumentModelObj.getChildByName($"Head/String{i + 1}").Get<Image>());
        initInstumentModel("", num);
        if (gauge != null) LayOut(num == guitarRules.Length && !isInTunerScene);
    }

    void LayOut(bool isLessonGuitar)
    {
        guitarBackground.Active = isLessonGuitar;
        (float instrument, float track, float number) = isLessonGuitar ? (0, GuitarTrackX, GuitarNumberX - GuitarTrackX) : usualX;
        insContainerObj.setPositionX(instrument);
        gauge.setPositionX(track);
        offsetObj.Object.setPositionX(number);
    }

    protected override void OnChecked(int index)
    {
        for (int i = 0; i < stringLines.Count; i++)
        {
            stringLines[i].Object.Active = i == index;
            stringLines[i].Color = LineNow;
        }
    }

    // As a practice

    public override void OpenBranch(BranchVisit visit)
    {
        (successCallback, materialId, isOnLive) = (visit.Succeed, visit.MaterialId, visit.IsOnLive);
        integralControl.GetCurrencyInfo(LessonData.Instance.getCurrentLessonId(), materialId);
        integralControl.place = Transform;
        integralControl.onAgain = () =>
        {
            OpenBranch(visit);
            BranchPlay();
        };
        Show(visit.Parent, visit.Resource, BITShowMode.BITShowMode_Branch);
        setPracticeRuleArr(visit.Rules);
        setAutoMode(true);
        setRecognizeEnable(visit.Event == null);
        int type = tunerData.guideType;
        if (type == GUIDE_VEDIO)
        {
            setMediaPlayer(visit.GuideVideo);
            playVideoGuide();
            return;
        }
        if (visit.Event == null) return;
        if (type is GUIDE_AUDIO or GUIDE_IN_Class_AUDIO) playTipsVoice();
        if (type is not (GUIDE_NO_AUDIO or GUIDE_IN_Class_AUDIO)) playInClassAudioGuide(type);
    }

    public override void Hidden()
    {
        integralControl.Leave();
        base.Hidden();
    }

    protected override void OnMatched()
    {
        // A video guide ends the practice by itself.
        if (hasSucceeded || IsLedByVideo || !checkTunerSuccess()) return;
        if (!isInTunerScene) isListening = false;
        if (successCallback == null) return;
        hasSucceeded = true;
        if (isInTunerScene) Post();
        else After(ResultDelay, Post);
    }

    void Post()
    {
        if (!isInTunerScene) stopTune();
        integralControl.PostToServer(() =>
        {
            if (this != null && Object.Active) successCallback?.Invoke();
        }, materialId, isInTunerScene);
    }
}
