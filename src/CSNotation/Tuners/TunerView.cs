using System.Globalization;
using com.quorble.Audio;
using CSAppScripts;
using CSUtils;
using StageEngine;
using StgUtils;

namespace com.quorble.Tuner;

/// <summary>
/// What all tuners share: a string or tine is heard and found among the rules, and the cursor shows how far it is off, and which way,
/// until it is in tune.
/// </summary>
public abstract partial class TunerView : ResourceView, IBITResourceTunerObject
{
    const string ErrorTag = "错误";
    protected internal const string Templates = "Common/Prefabs/Tuner/";
    protected const string Chime = "Audios/ok";
    /// <summary>Seconds in which a reading fades, and those of the sign that a string is in tune.</summary>
    const float FadeTime = 1.601f, SignGrows = 0.5f, SignStays = 1, SignFades = 0.5f;
    /// <summary>
    /// Only a few readings that agree are worth a written word; more of them while the string may be sharp from being plucked.
    /// </summary>
    const int ReadingsForHint = 4, PluckReadings = 15;
    const float PluckHertz = 3;
    /// <summary>The offset of a reading for which no string is chosen.</summary>
    const float NoString = -9999;
    /// <summary>By so much a string that was in tune may stray while it fades.</summary>
    const float RingingHertz = 4;
    /// <summary>Seconds after which it no longer sounds.</summary>
    const float LongestRing = 6;

    [TemplateField] protected Image cursor;
    [TemplateField] protected Text offsetObj;
    [TemplateField] Text titleText;
    [TemplateField] CanvasGroup match_flag;
    [TemplateField] protected SceneObject insContainerObj;
    [TemplateField] protected ToggleSwitch autoSwitch;
    [TemplateField] protected AudioSource voice;

    static readonly Color InTune = Color.Parse("#3DC98A");
    protected static readonly Color Low = Color.Parse("#FFC93C"), High = Color.Parse("#FF6B6B");

    protected readonly ToneWindow window;
    readonly CAudioPool m_audioPool = new();
    readonly Vector2 way;
    protected float longestWay;
    CanvasGroup cursorLook;
    string usualTitle;
    Vector2 cursorHome;
    float cursorWay, sinceReading;
    double deafUntil;
    bool isResting = true, isShowMatch, hasLessonVoice, isHintSaid;
    protected bool isListening;
    string lastHint, lastClip;
    int readingsAlike, tunedBefore = -1;

    protected TunerRule[] ruleArr = [];
    protected readonly List<TunerKey> stringNameBtns = [];
    protected SceneObject instrumentModelObj;

    /// <summary>The string that is being tuned.</summary>
    [NotCopied] public int currentIndex { get; protected set; }
    /// <summary>The string follows from what is heard.</summary>
    [NotCopied] public bool isAutoMode { get; protected set; } = true;
    /// <summary>
    /// Whether what is heard counts now: not while the tuner itself makes a sound, nor while it shows that a string is in tune.
    /// </summary>
    public bool isDoTunering => isListening && !isShowMatch && Time.Now >= deafUntil;
    /// <summary>On a screen of its own, where listening goes on when all is in tune.</summary>
    protected bool isInTunerScene { get; private set; }
    /// <summary>The one that listens. It is the last that was shown, and nobody hears for one that is gone.</summary>
    public static TunerView instance { get; private set; }

    /// <summary>Gets the name of what is said by a chime, for those who show it in words.</summary>
    [NotCopied] public Action<string> OnSaid { protected get; set; }

    /// <param name="way">The direction of a string that is too high.</param>
    protected TunerView(ToneWindow window, Vector2 way, float longestWay) =>
        (this.window, this.way, this.longestWay) = (window, way, longestWay);

    /// <summary>Hertz that a string may be off.</summary>
    protected abstract float ToleranceOf(int index);
    protected virtual void playMatchVoice(int index) { }
    /// <summary>A string has got its mark, by ear or from a recording.</summary>
    protected abstract void OnMatched();
    /// <summary>At each reading that is out of tune.</summary>
    protected virtual void calNeedPlayVoice(float offset) { }
    protected virtual string OffsetText(int hertz) => hertz.ToString("+0;-0;0", CultureInfo.InvariantCulture);
    protected virtual void Fade(float partLeft) => cursorLook.Alpha = partLeft;
    /// <summary>How the ear looks for pitches: 0 in strings, 1 in tines.</summary>
    protected virtual int TuneType => 0;
    /// <summary>0 when the last reading has faded.</summary>
    protected virtual void OnHeard(float fre) { }
    /// <summary>The cursor stays where it is for a reading that would move it by no more than this.</summary>
    protected virtual float DeadBand => 0;
    protected virtual void WriteOffset(string text) => offsetObj.Value = text;
    protected virtual void TintOffset(Color color) => offsetObj.Color = color;
    /// <summary>What the offset reads while nothing is heard.</summary>
    protected virtual string RestingText => "";
    /// <summary>Where the cursor stands for a string that is in tune.</summary>
    protected virtual float MatchedWay => 0;
    /// <summary>Else the cursor stays where the last reading has put it.</summary>
    protected virtual bool RestsInTheMiddle => true;
    /// <summary>What the log says of each sound, and of how far it is off.</summary>
    protected virtual void LogSound(float fre, float amp) { }
    protected virtual void LogOffset(float offset) { }
    /// <summary>Whenever another string is tuned; -1 for none.</summary>
    protected virtual void OnChecked(int index) { }

    protected override void OnCreated()
    {
        cursorLook = cursor.Object.GetOrAdd<CanvasGroup>();
        cursorHome = cursor.Rect.AnchoredPosition;
        if (titleText != null) usualTitle = titleText.Value;
        m_audioPool.Init(Object);
        if (coverObj != null) ClickListener.Get(coverObj).onClick = onCoverClick;
        resetCursor();
    }

    protected override void OnEnabled() => (instance, lastSteady) = (this, 0);

    public void setInTunerScene(bool isInScene) => isInTunerScene = isInScene;

    // The cursor

    void ShowOffset(float offset)
    {
        (isResting, sinceReading) = (false, 0);
        float target = Math.Clamp(HasString ? offset * ruleArr[currentIndex].cursorStep : offset, -longestWay, longestWay);
        if (target * cursorWay == 0 || MathF.Abs(target - cursorWay) > DeadBand) moveCursor(target);
        // Also where it stays: it may still look as it did for the string in tune, or for the other direction.
        DressAsOff(offset < 0);
        WriteOffset(OffsetText(Math.Clamp((int)offset, -999, 999)));
        string hint = offset > 0 ? "high" : "low";
        if (hint + currentIndex != lastHint) (readingsAlike, isHintSaid) = (0, false);
        lastHint = hint + currentIndex;
        if (++readingsAlike >= ReadingsForHint && !isHintSaid && !MayBeThePluck(offset))
        {
            isHintSaid = true;
            OnSaid?.Invoke(hint);
        }
        calNeedPlayVoice(offset);
    }

    void matchAnim(int index)
    {
        CLog.i(GetType().Name, "updateCursor___________Match____________" + index);
        isShowMatch = true;
        isResting = false;
        window.Clear();
        (tunedBefore, lastHint) = (index, null);
        // Another string may have been taken for this one. It is to be heard again once its own key is tapped.
        DropWaits(ForgetRinging);
        if (isAutoMode) After(LongestRing, ForgetRinging);
        DressAsInTune();
        WriteOffset("");
        cursorLook.Alpha = match_flag.Alpha = 1;
        moveCursor(MatchedWay);
        match_flag.Object.Active = true;
        match_flag.Transform.LocalScale = Vector3.one * 0.5f;
        Tween.Scale(match_flag.Transform, 1.2f, SignGrows).SetEase(Ease.OutBounce)
            .OnEnd(() => Tween.Fade(match_flag, 0, SignFades).SetDelay(SignStays).OnEnd(() => EndMatch(index)));
        matchOne(index);
        playMatchVoice(index);
    }

    void matchOne(int index)
    {
        stringNameBtns[index].setSelect(true);
        OnMatched();
    }

    void EndMatch(int index)
    {
        isShowMatch = false;
        resetCursor();
        if (isAutoMode) checkString(index, false);
    }

    /// <summary>Nothing was heard yet, or not for a while.</summary>
    public void resetCursor()
    {
        isResting = true;
        DressAtRest();
        TintOffset(Color.white);
        cursorLook.Alpha = 1;
        WriteOffset(RestingText);
        match_flag.Object.Active = isShowMatch;
        if (RestsInTheMiddle) moveCursor(0);
        OnHeard(0);
    }

    protected override void OnFrame()
    {
        // A string that sounded as the ear was closed must not pass for one that fades when it opens.
        if (!isDoTunering) lastSteady = 0;
        Replay();
        if (hasLessonVoice && AudioManager.Instance.isPlaying) deafUntil = Math.Max(deafUntil, Time.Now + SpeechTail);
        if (isResting || isShowMatch) return;
        sinceReading += Time.Delta;
        if (sinceReading < FadeTime) Fade(1 - sinceReading / FadeTime);
        else resetCursor();
    }

    protected virtual void moveCursor(float distance)
    {
        cursorWay = distance;
        cursor.Rect.AnchoredPosition = cursorHome + way * distance;
    }

    protected virtual void DressAsOff(bool isLow)
    {
        cursor.Color = isLow ? Low : High;
        TintOffset(cursor.Color);
    }

    protected virtual void DressAsInTune() => cursor.Color = InTune;
    protected virtual void DressAtRest() => cursor.Color = Color.white;
}
