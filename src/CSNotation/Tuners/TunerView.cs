using com.quorble.Audio;
using CSAppScripts;
using CSUtils;
using StageEngine;
using StgComm;

namespace com.quorble.Tuner;

/// <summary>
/// What all tuners share: a string or tine is heard and found among the rules, and the cursor shows how far it is off, and which way,
/// until it is in tune.
/// </summary>
public abstract class TunerView : Component
{
    const string ErrorTag = "错误", Templates = "Common/Prefabs/Tuner/";
    /// <summary>Seconds in which a reading fades, and those of the sign that a string is in tune.</summary>
    const float FadeTime = 1.601f, SignGrows = 0.5f, SignStays = 1, SignFades = 0.5f;
    /// <summary>The cursor goes this part of its way in a second, over and over: quick, but it never trembles.</summary>
    const float Haste = 16;
    /// <summary>A string is a little sharp in the moment when it is plucked: only a few readings that agree are worth a word.</summary>
    const int ReadingsForHint = 4;
    /// <summary>By so much a string that was in tune may stray while it fades.</summary>
    const float RingingHertz = 4;

    [TemplateField] Image cursor;
    [TemplateField] Text offsetObj;
    [TemplateField] CanvasGroup match_flag;
    [TemplateField] protected SceneObject insContainerObj;
    [TemplateField] protected ToggleSwitch autoSwitch;
    [TemplateField] protected AudioSource voice;
    /// <summary>How much larger the cursor's way is drawn than the rules say.</summary>
    [TemplateField] float cursorScale = 1;

    static readonly Color Waiting = Color.Parse("#B9C6D8"), InTune = Color.Parse("#3DC98A");
    protected static readonly Color Low = Color.Parse("#FFC93C"), High = Color.Parse("#FF6B6B");

    readonly ToneWindow window;
    readonly Vector2 way;
    readonly float longestWay;
    CanvasGroup cursorLook;
    Vector2 cursorHome;
    float cursorWay, wantedWay, sinceReading, deafUntil;
    bool isListening, isResting = true, isShowMatch;
    string lastHint;
    int readingsAlike, tunedBefore = -1;

    protected TunerRule[] ruleArr = [];
    protected readonly List<TunerKey> stringNameBtns = [];
    protected SceneObject instrumentModelObj;

    /// <summary>The string that is being tuned.</summary>
    [NotCopied] public int currentIndex { get; protected set; }
    /// <summary>The string follows from what is heard.</summary>
    [NotCopied] public bool isAutoMode { get; protected set; } = true;
    /// <summary>Nothing is judged while the tuner itself makes a sound.</summary>
    public bool isDoTunering => isListening && Time.Now >= deafUntil;

    /// <summary>Gets the name of what is said by a chime, for those who show it in words.</summary>
    [NotCopied] public Action<string> OnSaid { protected get; set; }

    /// <param name="way">The direction of a string that is too high.</param>
    protected TunerView(ToneWindow window, Vector2 way, float longestWay) => (this.window, this.way, this.longestWay) = (window, way, longestWay);

    /// <summary>Hertz that a string may be off.</summary>
    protected abstract float ToleranceOf(int index);
    protected abstract void OnInTune(int index);
    /// <summary>0 when the last reading has faded.</summary>
    protected virtual void OnHeard(float fre) { }
    /// <summary>At each reading while a string stays too high or too low.</summary>
    /// <param name="hint">"high" or "low".</param>
    protected virtual void OnOffTune(string hint) { }
    /// <summary>Whenever another string is tuned; -1 for none.</summary>
    protected virtual void OnChecked(int index) { }

    protected override void OnCreated()
    {
        cursorLook = cursor.Object.GetOrAdd<CanvasGroup>();
        cursorHome = cursor.Rect.AnchoredPosition;
        resetCursor();
    }

    // Hearing

    public void startTune()
    {
        AudioProcess.audioCallBackWith((TuneCallBackDelegate)tuneCallBack, APCallbackType.APCallbackType_Tune);
        AudioProcess.enableChordCal(false);
        AudioProcess.enableTuneCal(true);
        AudioProcess.enableCal(true);
        AudioProcess.enableES(0);
        isListening = true;
    }

    public void stopTune()
    {
        AudioProcess.enableTuneCal(false);
        isListening = false;
        resetCursor();
    }

    /// <summary>Says something by a chime, and returns how long it is. The ear is closed meanwhile: the microphone hears the loudspeaker too.</summary>
    protected float Say(string name, string folder = "Audios/")
    {
        if (name is not ("high" or "low")) lastHint = null;
        AudioClip clip = MainAssetsManager.Load<AudioClip>(folder + name);
        if (clip == null) return 0;
        deafUntil = MathF.Max(deafUntil, Time.Now + clip.Length);
        voice.PlayOnce(clip);
        OnSaid?.Invoke(name);
        return clip.Length;
    }

    void tuneCallBack(float fre, float amp)
    {
        if (this == null || !isDoTunering) return;
        try { Hear(new ToneData { fre = fre, freAmp = amp }); }
        catch (Exception e) { CLog.Ee(ErrorTag, e); }
    }

    void Hear(ToneData tone)
    {
        tone = window.Add(tone);
        if (isShowMatch) window.Clear();
        else if (tone.fre > 0) updateCursor(tone.fre);
    }

    /// <summary>The string that was tuned before goes on sounding when another one is chosen.</summary>
    bool RingsOn(float fre)
    {
        if (isAutoMode || tunedBefore < 0 || tunedBefore >= ruleArr.Length || tunedBefore == currentIndex) return false;
        float before = ruleArr[tunedBefore].fre;
        if (MathF.Abs(fre - before) < RingingHertz && MathF.Abs(ruleArr[currentIndex].fre - before) > RingingHertz) return true;
        tunedBefore = -1;
        return false;
    }

    void updateCursor(float fre)
    {
        if (RingsOn(fre)) return;
        OnHeard(fre);
        if (isAutoMode) checkString(currentIndex = PitchUtil.FindString(ruleArr, fre), true);
        if (currentIndex < 0 || currentIndex >= ruleArr.Length) return;
        float offset = fre - ruleArr[currentIndex].fre;
        if (MathF.Abs(offset) < ToleranceOf(currentIndex)) ShowInTune(currentIndex);
        else ShowOffset(offset);
    }

    // The cursor

    void ShowOffset(float offset)
    {
        (isResting, sinceReading) = (false, 0);
        wantedWay = Math.Clamp(offset * ruleArr[currentIndex].cursorStep * cursorScale, -longestWay, longestWay);
        cursor.Color = offset < 0 ? Low : High;
        int hertz = Math.Clamp((int)offset, -999, 999);
        offsetObj.Value = hertz > 0 ? "+" + hertz : hertz.ToString(System.Globalization.CultureInfo.InvariantCulture);
        string hint = offset > 0 ? "high" : "low";
        readingsAlike = hint == lastHint ? readingsAlike + 1 : 1;
        lastHint = hint;
        if (readingsAlike == ReadingsForHint) OnSaid?.Invoke(hint);
        if (readingsAlike >= ReadingsForHint) OnOffTune(hint);
    }

    void ShowInTune(int index)
    {
        isShowMatch = true;
        isResting = false;
        tunedBefore = index;
        cursor.Color = InTune;
        offsetObj.Value = "";
        cursorLook.Alpha = match_flag.Alpha = 1;
        wantedWay = 0;
        match_flag.Object.Active = true;
        match_flag.Transform.LocalScale = Vector3.one * 0.5f;
        Tween.Scale(match_flag.Transform, 1.2f, SignGrows).SetEase(Ease.OutBounce)
            .OnEnd(() => Tween.Fade(match_flag, 0, SignFades).SetDelay(SignStays).OnEnd(() => EndMatch(index)));
        stringNameBtns[index].setSelect(true);
        OnInTune(index);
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
        wantedWay = cursorWay = 0;
        cursor.Color = Waiting;
        cursorLook.Alpha = 1;
        offsetObj.Value = "";
        match_flag.Object.Active = isShowMatch;
        ShowWay(0);
        OnHeard(0);
    }

    protected override void OnFrame()
    {
        cursorWay += (wantedWay - cursorWay) * MathF.Min(1, Time.Delta * Haste);
        ShowWay(cursorWay);
        // What was read last stands still while the ear is closed.
        if (isResting || isShowMatch || isListening && !isDoTunering) return;
        sinceReading += Time.Delta;
        if (sinceReading < FadeTime) cursorLook.Alpha = 1 - sinceReading / FadeTime;
        else resetCursor();
    }

    protected virtual void ShowWay(float distance) => cursor.Rect.AnchoredPosition = cursorHome + way * distance;

    // Strings

    /// <summary>Puts another picture of an instrument in the place of the old one.</summary>
    protected void updateInstrument(string model)
    {
        SceneObject template = MainAssetsManager.LittleGame.Load<SceneObject>(Templates + model);
        if (template == null) return;
        if (instrumentModelObj != null) DestroyNow(instrumentModelObj);
        instrumentModelObj = Copy(template, insContainerObj.Transform);
        instrumentModelObj.Name = "instrumentModel";
        instrumentModelObj.Active = true;
    }

    public void setAutoMode(bool bAuto) => setAutoMode(bAuto, currentIndex);

    public virtual void setAutoMode(bool bAuto, int index)
    {
        (isAutoMode, currentIndex) = (bAuto, index);
        autoSwitch.setTurnOn(bAuto);
        checkString(index, !bAuto);
    }

    public void checkString(int index, bool bCheck)
    {
        if (index < 0 || index >= stringNameBtns.Count || stringNameBtns[index].isCheck == bCheck) return;
        if (bCheck)
            foreach (TunerKey other in stringNameBtns)
                if (other.isCheck) other.check(false);
        stringNameBtns[index].check(bCheck);
        OnChecked(bCheck ? index : -1);
    }

    protected virtual void onStringClick(int index, bool check)
    {
        // The button has changed itself already; its neighbours have not.
        stringNameBtns[index].check(!check);
        setAutoMode(!check, index);
        if (!isShowMatch) resetCursor();
    }

    public void clearButtonsStatus()
    {
        foreach (TunerKey key in stringNameBtns)
        {
            key.setSelect(false);
            key.check(false);
        }
        OnChecked(-1);
    }

    /// <summary>Every string was brought in tune.</summary>
    public bool checkTunerSuccess() => stringNameBtns.Count > 0 && stringNameBtns.TrueForAll(key => key.getIsSelected());
}
