using System.Globalization;
using com.quorble.Audio;
using CSAppScripts;
using CSUtils;
using StageEngine;
using StgComm;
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
    float cursorWay, sinceReading, deafUntil;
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
    public bool isDoTunering =>
        isListening && !isShowMatch && Time.Now >= deafUntil && !(hasLessonVoice && AudioManager.Instance.isPlaying);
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

    static TunerView() => FrameLoop.Beginning += () => instance = null;

    protected override void OnEnabled() => instance = this;

    protected override void OnDestroyed()
    {
        if (instance == this) instance = null;
    }

    public void setInTunerScene(bool isInScene) => isInTunerScene = isInScene;

    // Hearing

    public void startTune()
    {
        instance = this;
        AudioProcess.audioCallBackWith((TuneCallBackDelegate)tuneCallBack, APCallbackType.APCallbackType_Tune);
        AudioProcess.enableChordCal(false);
        AudioProcess.enableTuneCal(true);
        AudioProcess.enableCal(true);
        AudioProcess.setTuneType(TuneType);
        AudioProcess.enableES(0);
        isListening = true;
    }

    public void stopTune()
    {
        AudioProcess.enableTuneCal(false);
        isListening = false;
        resetCursor();
    }

    /// <summary>
    /// Says something by a chime, and returns how long it is. The ear is closed meanwhile: the microphone hears the loudspeaker too.
    /// </summary>
    protected float Say(string name, string folder = "Audios/")
    {
        if (name is not ("high" or "low")) lastHint = null;
        AudioClip clip = MainAssetsManager.Load<AudioClip>(folder + name);
        if (clip == null)
        {
            CLog.i(GetType().Name, "无法播放音频.....");
            return 0;
        }
        CLog.i(GetType().Name, $"开始.播放音频.......{clip.Name}.....{clip.Length}....停止识别");
        if (lastClip != null) CLog.E(GetType().Name, $"错误.......新的音频打断了老音频.....new={clip.Name}/last={lastClip}...");
        lastClip = clip.Name;
        DropWaits(LogSaid);
        After(clip.Length, LogSaid);
        deafUntil = MathF.Max(deafUntil, Time.Now + clip.Length);
        m_audioPool.playAudio(clip, name, 0, null, false, -1);
        OnSaid?.Invoke(name);
        return clip.Length;
    }

    void LogSaid()
    {
        CLog.i(GetType().Name, $"结束.播放音频.......{lastClip}....开始识别");
        lastClip = null;
    }

    /// <summary>Through the view's own source, which the next word cuts short.</summary>
    protected void PlayOwn(string path)
    {
        voice.Stop();
        if (MainAssetsManager.Load<AudioClip>(path) is not { } clip) return;
        deafUntil = MathF.Max(deafUntil, Time.Now + clip.Length);
        voice.PlayOnce(clip);
    }

    protected int VoiceCount => tunerData.voiceArr?.Length ?? 0;

    /// <summary>One of the voices that the lesson brings.</summary>
    protected void PlayVoice(int entry, Action end = null)
    {
        string address = tunerData.voiceArr[entry];
        hasLessonVoice = true;
        if (string.IsNullOrEmpty(address)) end?.Invoke();
        else if (address.Contains("://")) AudioManager.Instance.PlayUrl(address, null, end);
        else AudioManager.Instance.PlayMp3(address, null, end);
    }

    public static void tuneCallBack(float fre, float amp)
    {
        if (instance == null || !instance.isDoTunering) return;
        instance.LogSound(fre, amp);
        try { instance.updateCursor(instance.window.Add(new ToneData { fre = fre, freAmp = amp }).fre, true); }
        catch (Exception e) { CLog.Ee(ErrorTag, e); }
    }

    /// <summary>For developers: a frequency as if it had been heard.</summary>
    public void testChange(float fre)
    {
        if (!isListening) CLog.E(GetType().Name, "testChange_________________NotTunering!");
        updateCursor(fre, true);
    }

    /// <summary>The string that was tuned before goes on sounding when another one is chosen.</summary>
    bool RingsOn(float fre)
    {
        if (isAutoMode || !HasString || tunedBefore < 0 || tunedBefore >= ruleArr.Length || tunedBefore == currentIndex) return false;
        float before = ruleArr[tunedBefore].fre;
        if (MathF.Abs(fre - before) < RingingHertz && MathF.Abs(ruleArr[currentIndex].fre - before) > RingingHertz) return true;
        tunedBefore = -1;
        return false;
    }

    /// <summary>Of two strings with one pitch, the one that is not tuned yet.</summary>
    int getMatchPos(float fre, int[] practice)
    {
        int found = PitchUtil.FindString(ruleArr, fre, practice);
        for (int i = found; i < stringNameBtns.Count; i++)
            if (ruleArr[i].fre == ruleArr[found].fre && IsAskedFor(practice, i) && !stringNameBtns[i].getIsSelected()) return i;
        return found;
    }

    /// <summary>The reading may be no more than the sharp first moment of a string that is in tune.</summary>
    protected bool MayBeThePluck(float offset) => offset is > 0 and < PluckHertz && readingsAlike < PluckReadings;

    protected bool HasString => currentIndex >= 0 && currentIndex < stringNameBtns.Count;

    /// <summary>Takes a reading, be it heard, recorded or a pupil's elsewhere.</summary>
    protected void updateCursor(float fre, bool isReported)
    {
        if (isShowMatch || fre <= 0 || RingsOn(fre)) return;
        OnHeard(fre);
        if (isAutoMode) checkString(currentIndex = getMatchPos(fre, practiceRuleArr), true);
        float offset = HasString ? fre - ruleArr[currentIndex].fre : NoString;
        LogOffset(offset);
        if (isReported) Report(fre, (int)offset);
        if (HasString && MathF.Abs(offset) < ToleranceOf(currentIndex)) matchAnim(currentIndex);
        else ShowOffset(offset);
    }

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
        if (hint != lastHint) (readingsAlike, isHintSaid) = (0, false);
        lastHint = hint;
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
        Replay();
        // What was read last stands still while the ear is closed.
        if (isResting || isShowMatch || isListening && !isDoTunering) return;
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
        setTurnOn(bAuto);
        checkString(index, !bAuto);
    }

    /// <summary>Shows the switch of the automatic mode on or off, and changes no more than that.</summary>
    public void setTurnOn(bool isOn)
    {
        if (autoSwitch != null) autoSwitch.setTurnOn(isOn);
    }

    public void checkString(int index, bool bCheck)
    {
        if (index < 0 || index >= stringNameBtns.Count || stringNameBtns[index].isCheck == bCheck) return;
        if (bCheck)
            foreach (TunerKey other in stringNameBtns)
                if (other.isCheck) other.check(false);
        stringNameBtns[index].check(bCheck);
        if (bCheck) BLEHelper.instance.TurnOnLight(stringNameBtns.Count, index);
        OnChecked(bCheck ? index : -1);
    }

    protected virtual void onStringClick(int index, bool check)
    {
        // The button has changed itself already; its neighbours have not.
        stringNameBtns[index].check(!check);
        setAutoMode(!check, index);
        if (!isShowMatch) resetCursor();
        setIndexCallback?.Invoke(this, check ? index : -1, -1);
        if (!check) BLEHelper.instance.TurnAllLight(false);
    }

    /// <summary>Takes the buttons of the instrument's picture, which are named after their strings from 1.</summary>
    protected void initInstumentModel(string folder, int count)
    {
        stringNameBtns.Clear();
        for (int i = 0; i < count; i++)
        {
            var key = instrumentModelObj.getChildByName($"{folder}StringName{i + 1}").Get<TunerKey>();
            key.index = i;
            key.clickImpl = onStringClick;
            stringNameBtns.Add(key);
        }
        tunedBefore = -1;
        updateStringName();
        setAutoMode(true, 0);
    }

    /// <summary>A tuning with too few strings leaves the rules as they are.</summary>
    public void setTunerInfo(TunerInfo info)
    {
        if (titleText != null) titleText.Value = string.IsNullOrEmpty(info.name) ? usualTitle : info.name;
        if (PitchUtil.initSpecialTuner(info, 20) is not { Length: > 0 } rules || rules.Length < stringNameBtns.Count) return;
        ruleArr = rules[..stringNameBtns.Count];
        updateStringName();
    }

    public void updateStringName()
    {
        for (int i = 0; i < stringNameBtns.Count; i++) stringNameBtns[i].ShowRule(ruleArr[i]);
        clearButtonsStatus();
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
}
