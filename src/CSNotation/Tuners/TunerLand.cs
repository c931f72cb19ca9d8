using System.Collections;
using CSAppScripts;
using StageEngine;

namespace com.quorble.Tuner;

/// <summary>The tuner for guitar and ukulele. It finds the string by its sound, or leads from string to string and says what to do.</summary>
public sealed class TunerLand : TunerView
{
    const int GUIDE_DEFLAUT = 0, GUIDE_AUDIO = 2;
    /// <summary>Seconds from one chime about the direction to the next.</summary>
    const float HintPause = 3.601f;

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
    static readonly Color LineNow = Color.Parse("#FFC400"), LineInTune = Color.Parse("#37CD5C");

    /// <summary>Another tuning than the usual one: the strings keep silent, their voices would be wrong.</summary>
    [NotCopied] public bool isSpecialTunerMode { get; set; }

    readonly List<Image> stringLines = [];
    /// <summary>Strings that were in tune at their last reading, and those that were so twice.</summary>
    readonly HashSet<int> _tunrOkStringDic = [], correctTunerIndexs = [];
    int guideMode, currentGuideIndex;
    float lastTick = -HintPause;
    bool isClickStringName;
    Routine guide;

    public TunerLand() : base(new(4), new(0, 1), 176.5f) { }

    protected override float ToleranceOf(int index) => 1;

    protected override void OnCreated()
    {
        base.OnCreated();
        autoSwitch.setCallBack(setAutoMode, isOn =>
        {
            clearButtonsStatus();
            if (isOn) OnSaid?.Invoke("any");
            else playGuide();
        });
    }

    // Instrument and tuning

    public void setTunerRule(int instrument, TunerRule[] data, int num)
    {
        ruleArr = data;
        updateInstrument(instruments[instrument]);
        stringNameBtns.Clear();
        stringLines.Clear();
        for (int i = 0; i < num; i++)
        {
            var button = instrumentModelObj.getChildByName($"StringName{i + 1}").Get<StringButton>();
            button.index = i;
            button.clickImpl = onStringClick;
            stringNameBtns.Add(button);
            stringLines.Add(instrumentModelObj.getChildByName($"Head/String{i + 1}").Get<Image>());
        }
        updateStringName();
        setAutoMode(true, 0);
    }

    public void setTunerInfo(TunerInfo info)
    {
        if (PitchUtil.initSpecialTuner(info, 20) is not { Length: > 0 } rules || rules.Length != stringNameBtns.Count) return;
        ruleArr = rules;
        updateStringName();
    }

    void updateStringName()
    {
        for (int i = 0; i < stringNameBtns.Count; i++) ((StringButton)stringNameBtns[i]).setStringName(ruleArr[i].resName);
        clearButtonsStatus();
    }

    public override void setAutoMode(bool bAuto, int index)
    {
        StopRoutine(guide);
        _tunrOkStringDic.Clear();
        correctTunerIndexs.Clear();
        guideMode = GUIDE_DEFLAUT;
        isClickStringName = false;
        base.setAutoMode(bAuto, index);
    }

    protected override void onStringClick(int index, bool check)
    {
        base.onStringClick(index, check);
        isClickStringName = true;
        if (check) playStringTipVoice(index);
    }

    protected override void OnChecked(int index)
    {
        for (int i = 0; i < stringLines.Count; i++)
        {
            stringLines[i].Object.Active = i == index;
            stringLines[i].Color = LineNow;
        }
        if (index >= 0) BLEHelper.instance.TurnOnLight(stringNameBtns.Count, index);
    }

    // What it says

    string Voices => stringNameBtns.Count == 6 ? "Audios/Tuner/guitar/" : "Audios/Tuner/";

    void playStringTipVoice(int index)
    {
        voice.Stop();
        string name = (stringNameBtns.Count == 6 ? "string_g" : "string_u") + (index + 1);
        if (isSpecialTunerMode) OnSaid?.Invoke(name);
        else Say(name, Voices);
    }

    protected override void OnOffTune(string hint)
    {
        _tunrOkStringDic.Remove(currentIndex);
        if (Time.Now - lastTick < HintPause) return;
        lastTick = Time.Now;
        Say(hint, Voices);
    }

    /// <summary>A string counts when it is in tune twice running; then the guide goes on to the next.</summary>
    protected override void OnInTune(int index)
    {
        stringLines[index].Object.Active = true;
        stringLines[index].Color = LineInTune;
        voice.Stop();
        bool goesOn = guideMode == GUIDE_AUDIO && !isClickStringName;
        if (_tunrOkStringDic.Add(index)) Say("confirm", Voices);
        else
        {
            Say("ok");
            guide = StartRoutine(Praise(correctTunerIndexs.Add(index), goesOn));
        }
    }

    IEnumerator Praise(bool isNew, bool goesOn)
    {
        float length = 0;
        if (isNew)
        {
            yield return Wait.Seconds(1);
            length = Say("correct", Voices);
        }
        if (!goesOn) yield break;
        yield return Wait.Seconds(length);
        bool isLast = --currentGuideIndex < 0;
        if (isLast) currentGuideIndex = stringNameBtns.Count - 1;
        checkString(currentIndex = currentGuideIndex, true);
        if (!isLast) yield return Introduce();
    }

    // Leading from string to string

    /// <summary>Begins with the last string.</summary>
    public void playGuide()
    {
        setAutoMode(false, stringNameBtns.Count - 1);
        guideMode = GUIDE_AUDIO;
        currentGuideIndex = currentIndex;
        OnSaid?.Invoke("guide");
        guide = StartRoutine(Introduce());
    }

    IEnumerator Introduce()
    {
        yield return Wait.Seconds(1);
        playStringTipVoice(currentGuideIndex);
    }
}
