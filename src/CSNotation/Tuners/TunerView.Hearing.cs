using com.quorble.Audio;
using CSAppScripts;
using CSUtils;
using StageEngine;
using StgComm;

namespace com.quorble.Tuner;

// What is heard, and what the tuner itself says: while it speaks the ear is closed.
public abstract partial class TunerView
{
    /// <summary>Seconds by which the room and the way through the loudspeakers make a word longer.</summary>
    const float SpeechTail = 0.6f;
    /// <summary>A knock on a table that rings gives so many steady readings. A low string lasts longer, but a tine may not.</summary>
    const int ReadingsOfKnock = 10;
    /// <summary>Hertz. Tables ring lower. A nylon string above it may fade as soon, and then counts once, by its last reading.</summary>
    const float HighestKnock = 350;
    int steadyReadings;
    float lastSteady;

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
        // Another tuner may have opened over this one.
        if (instance == null || instance == this) AudioProcess.enableTuneCal(false);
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
        deafUntil = Math.Max(deafUntil, Time.Now + clip.Length + SpeechTail);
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
        deafUntil = Math.Max(deafUntil, Time.Now + clip.Length + SpeechTail);
        voice.PlayOnce(clip);
    }

    protected int VoiceCount => tunerData.voiceArr?.Length ?? 0;

    /// <summary>One of the voices that the lesson brings.</summary>
    protected void PlayVoice(int entry, Action end = null)
    {
        string address = LessonUtil.SourceOf(tunerData.voiceArr[entry]);
        hasLessonVoice = true;
        if (string.IsNullOrEmpty(address)) end?.Invoke();
        else if (address.Contains("://")) AudioManager.Instance.PlayUrl(address, null, end);
        else AudioManager.Instance.PlayMp3(address, null, end);
    }

    public static void tuneCallBack(float fre, float amp)
    {
        if (instance == null || !instance.isDoTunering) return;
        instance.LogSound(fre, amp);
        try { instance.Hear(instance.window.Add(new ToneData { fre = fre, freAmp = amp }).fre); }
        catch (Exception e) { CLog.Ee(ErrorTag, e); }
    }

    void Hear(float fre)
    {
        // Only on instruments with such strings: voices and knocks would move a guitar's needle.
        bool hasFaded = TuneType == 0 && fre == 0 && steadyReadings is > 3 and <= ReadingsOfKnock;
        if (hasFaded && lastSteady > HighestKnock && ruleArr.Any(rule => rule.fre > HighestKnock)) updateCursor(lastSteady, true);
        (steadyReadings, lastSteady) = (fre > 0 ? steadyReadings + 1 : 0, fre);
        if (TuneType != 0 || steadyReadings > ReadingsOfKnock) updateCursor(fre, true);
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

    void ForgetRinging() => tunedBefore = -1;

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
}
