using System.Collections;
using CSUtils;
using StageEngine;
using StgComm;

namespace com.quorble.Tuner;

// What the tuner says, and how it leads from the last string to the first.
public partial class TunerLand
{
    public const int GUIDE_AUDIO = 2, GUIDE_NO_AUDIO = 3, GUIDE_IN_Class_AUDIO = 4;
    /// <summary>Seconds from one word about the direction to the next.</summary>
    const float HintPause = 3.601f;
    const int MissesForHint = 4;
    /// <summary>Places among the lesson's voices. Those that name the strings begin at the introduction's.</summary>
    const int HighVoice = 0, LowVoice = 1, ConfirmVoice = 2, TipsVoice = 3;

    /// <summary>Strings that were in tune at their last reading, and those that were so twice.</summary>
    readonly HashSet<int> _tunrOkStringDic = [], correctTunerIndexs = [];
    double lastTick = -HintPause;
    int _curWrongTimes;
    bool isClickStringName;

    string Voices => stringNameBtns.Count == 6 ? "Audios/Tuner/guitar/" : "Audios/Tuner/";
    bool IsInClass => guideMode is GUIDE_NO_AUDIO or GUIDE_IN_Class_AUDIO;

    public override void setAutoMode(bool bAuto, int index)
    {
        _tunrOkStringDic.Clear();
        correctTunerIndexs.Clear();
        isClickStringName = false;
        base.setAutoMode(bAuto, index);
    }

    protected override void onStringClick(int index, bool check)
    {
        base.onStringClick(index, check);
        isClickStringName = true;
        if (check) playStringTipVoice(index);
        else OnSaid?.Invoke("any");
    }

    public override void setRecognizeEnable(bool enable)
    {
        base.setRecognizeEnable(enable);
        if (enable && guideMode == GUIDE_IN_Class_AUDIO && Object.ActiveInScene) Lead(Introduce());
    }

    // Voices

    void playStringTipVoice(int index)
    {
        if (!isInTunerScene) return;
        string name = (stringNameBtns.Count == 6 ? "string_g" : "string_u") + (index + 1);
        OnSaid?.Invoke(name);
        if (!isSpecialTunerMode) PlayOwn(Voices + name);
    }

    void playStringTipMp3(int index)
    {
        if (VoiceCount < (instrumentIndex == 1 ? 8 : 10)) playStringTipVoice(index);
        else PlayVoice(TipsVoice + index);
    }

    /// <summary>The lesson's introduction; the tuner listens from its end on.</summary>
    public void playTipsVoice()
    {
        if (VoiceCount <= TipsVoice || string.IsNullOrEmpty(tunerData.voiceArr[TipsVoice])) return;
        AudioManager.Instance.OnMp3PlayCall = clip =>
        {
            AudioManager.Instance.OnMp3PlayCall = null;
            if (clip != null && this != null && Object.Active) After(clip.Length - 0.1f, BranchPlay);
        };
        PlayVoice(TipsVoice);
    }

    protected override void calNeedPlayVoice(float offset)
    {
        if (MayBeThePluck(offset)) return;
        _tunrOkStringDic.Remove(currentIndex);
        if (++_curWrongTimes < MissesForHint || Time.Now - lastTick < HintPause) return;
        (_curWrongTimes, lastTick) = (0, Time.Now);
        if (VoiceCount > LowVoice) PlayVoice(offset > 0 ? HighVoice : LowVoice);
        else Say(offset > 0 ? "high" : "low", Voices);
    }

    /// <summary>A string counts when it is in tune twice running; in class, and with a video, once is enough.</summary>
    protected override void playMatchVoice(int index)
    {
        stringLines[index].Object.Active = true;
        stringLines[index].Color = LineInTune;
        voice.Stop();
        if (IsLedByVideo)
        {
            PraiseByVideo(index);
            return;
        }
        if (IsInClass) Lead(GoOn());
        if (_tunrOkStringDic.Add(index))
        {
            if (!IsInClass) AskOnceMore();
            return;
        }
        bool isNew = correctTunerIndexs.Add(index);
        // A string that was praised may ring on until the guide has reached the next one.
        if (!isNew && (IsInClass || IsLeading)) return;
        if (isNew && !isInTunerScene) AudioManager.Instance.StopMp3();
        Say("ok");
        if (IsInClass) StartRoutine(Praise());
        else Lead(PraiseAndGoOn(isNew));
    }

    void AskOnceMore()
    {
        if (VoiceCount <= ConfirmVoice)
        {
            Say("confirm", Voices);
            return;
        }
        Say("ok");
        After(1, () => PlayVoice(ConfirmVoice));
    }

    IEnumerator Praise()
    {
        yield return Wait.Seconds(1);
        if (VoiceCount <= ConfirmVoice)
        {
            Say("correct", Voices);
            yield break;
        }
        bool hasEnded = false;
        PlayVoice(ConfirmVoice, () => hasEnded = true);
        // A voice that fails to load never ends.
        for (double until = Time.Now + HintPause; !hasEnded && (Time.Now < until || AudioManager.Instance.isPlaying);) yield return null;
    }

    IEnumerator PraiseAndGoOn(bool isNew)
    {
        if (isNew) yield return Praise();
        // Only the lesson's own voice leads on from a string that the child has chosen.
        if (isAutoMode || isClickStringName && !(isNew && VoiceCount > ConfirmVoice)) yield break;
        yield return Wait.Seconds(MainAssetsManager.Load<AudioClip>(Voices + "correct").Length);
        yield return GoOn();
    }

    void PraiseByVideo(int index)
    {
        guideMode = GUIDE_VEDIO;
        CLog.i(LogName, "playMatchVoice_________isVideoGuiding____________________________" + isVideoGuiding);
        if (isVideoGuiding || IsLeading) return;
        AudioManager.Instance.StopMp3();
        PlayOwn(Chime);
        CLog.i(LogName, "playMatchVoice__________dispatchTunePath_____________" + TuneTipsState.Correct);
        Lead(updateVideoGuide(index, SegmentDelay, () => StartRoutine(playVideo(0, 0))));
    }

    // Leading from string to string

    public void playGuide()
    {
        setAutoMode(false, currentGuideIndex = getMaxStringIndex());
        guideMode = GUIDE_AUDIO;
        OnSaid?.Invoke("guide");
        Lead(Introduce());
    }

    /// <param name="type">The guide mode; an unknown one leaves it as it is.</param>
    public void playInClassAudioGuide(int type) => BeginGuide(type is >= GUIDE_DEFLAUT and <= GUIDE_IN_Class_AUDIO ? type : guideMode);

    IEnumerator GoOn()
    {
        currentGuideIndex = StringBelow(currentGuideIndex);
        bool isLast = currentGuideIndex < 0;
        if (isLast) currentGuideIndex = getMaxStringIndex();
        GoToGuideString();
        if (!isLast && guideMode != GUIDE_NO_AUDIO) yield return Introduce();
    }

    IEnumerator Introduce()
    {
        yield return Wait.Seconds(1);
        if (guideMode == GUIDE_IN_Class_AUDIO) playStringTipMp3(currentGuideIndex);
        else playStringTipVoice(currentGuideIndex);
    }
}
