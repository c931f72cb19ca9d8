using com.quorble.Audio;
using com.quorble.common;

namespace CSGames;

// A single note is known by its pitch, several by the chord that they make.
public sealed partial class BounceField
{
    /// <summary>By how many hertz a pitch may be off, and as a share of it: on low strings that many reach the next fret.</summary>
    const float baseOffsetFre = 6, ThirdOfSemitone = 0.019f;
    const int ChordReportsNeeded = 2;
    const APMode Hearing =
        APMode.APMode_Tune | APMode.APMode_Chord | APMode.APMode_RhythmModeFlow | APMode.APMode_RecordVolume | APMode.APMode_RecordStream;

    [TemplateField] Image microPhoneImg;
    [TemplateField] Sprite microPhoneNormalSpr, microPhoneSpeakSpr;

    byte[] tuneArr;
    BounceOffMasterAudioCalType curAudioCalType;
    BounceOffMasterGameMicrophoneSprite curSprite;
    /// <summary>What is to be heard, and what was heard last and has not answered anything.</summary>
    float curPitchFre, pickPitchFre, inputVolume;
    int setTuneIndex, chordRightCount;
    bool isInCourse = true, chordAudioIsRight;
    [NotCopied] readonly Ringing ringing = new();

    void OpenEar()
    {
        if (!isInCourse)
        {
            AudioProcess.resetAudioSession(12);
            SharedEngine.OpenEar(this, Hearing);
            AudioProcess.audioInit();
            AudioProcess.start();
        }
        AudioProcess.setRecordVolumeCallback(OnVolume);
        AudioProcess.startRecordVolume();
        AudioProcess.enableRecordVolumeCal(1);
    }

    /// <summary>In the pause a tuner may have taken the ear.</summary>
    public void TakeEar()
    {
        OpenEar();
        if (selectIndex >= groups.Length) return;
        setTuneIndex = -1;
        SetTuneOrChordEnable();
    }

    protected override void OnDestroyed()
    {
        if (material == null || !StripEar.Exists) return;
        AudioProcess.enableRecordVolumeCal(0);
        AudioProcess.enableTuneCal(0);
        AudioProcess.enableChordCal(0);
        AudioProcess.enableCal(0);
        SharedEngine.Ear.Release(this);
    }

    void SetTuneOrChordEnable()
    {
        (pickPitchFre, chordAudioIsRight, chordRightCount) = (0, false, 0);
        bool isChord = groups[selectIndex].IsChord;
        curAudioCalType = isChord ? BounceOffMasterAudioCalType.Chord : BounceOffMasterAudioCalType.Tune;
        if (isChord)
        {
            AudioProcess.audioCallBackWith(new ChordToneCallBackDelegate(OnChord), APCallbackType.APCallbackType_Chord);
            AudioProcess.startChordTune();
            AudioProcess.setChordInfor([.. tuneArr.Select(pitch => (int)pitch)], 0, 0);
        }
        else
        {
            AudioProcess.audioCallBackWith(new TuneCallBackDelegate(OnTune), APCallbackType.APCallbackType_Tune);
            AudioProcess.startTune();
        }
        AudioProcess.enableChordCal(false);
        AudioProcess.enableTuneCal(!isChord);
        AudioProcess.enableCal(!isChord);
    }

    /// <summary>Marks the group that is to be answered, and tells the ear of it.</summary>
    void Select()
    {
        if (setTuneIndex == selectIndex) return;
        setTuneIndex = selectIndex;
        Paint(selectIndex - 1, Color.white);
        Paint(selectIndex, Selected);
        CrabGroup group = groups[selectIndex];
        if (curAudioCalType == BounceOffMasterAudioCalType.Tune)
        {
            OnTuneConverSoundToPitchFre(group.Pitch);
            AudioProcess.ask();
            return;
        }
        AudioProcess.setChordFreArr([.. group.Notes.SelectMany(note => new int[] { note.index, note.fret })], true);
        AudioProcess.enableChordCal(1);
        AudioProcess.enableCal(1);
    }

    /// <summary>The pitch that is to be heard next.</summary>
    public void OnTuneConverSoundToPitchFre(int pitch) => curPitchFre = SoundUtil.convertPitchToFre(pitch);

    /// <summary>What still rings of the last stroke has had its answer.</summary>
    void OnTune(float hertz, float amplitude) => pickPitchFre = ringing.IsOver(hertz, amplitude) ? hertz : 0;

    static bool IsSamePitch(float hertz, float other) => MathF.Abs(hertz - other) < MathF.Min(baseOffsetFre, other * ThirdOfSemitone);

    void OnChord(IntPtr records, int count)
    {
        try
        {
            ToneData tone = AudioProcess.convertToneDataArr(records, count)[0];
            AudioCallBackWithValidLocal(tone.chord_statusArr, tone.chord_freArr, tone.chord_status, count, tone.chord_validStatus);
        }
        catch (Exception fault)
        {
            CLog.Ex("错误", fault);
        }
    }

    /// <summary>Takes one report of the ear; a chord counts when two in a row agree.</summary>
    public void AudioCallBackWithValidLocal(int[] statusArr, float[] freArr, int status, int length, int validStatus)
    {
        chordRightCount = status == 1 && validStatus == 0 ? chordRightCount + 1 : 0;
        chordAudioIsRight |= chordRightCount >= ChordReportsNeeded;
    }

    void OnVolume(float decibels)
    {
        if (PlatformUtil.isAndroid()) decibels += ApplicationData.Instance.androidVolumeOffset;
        CLog.i(nameof(BounceField), FormattableString.Invariant($"分贝{decibels}"));
        inputVolume = decibels + 100;
    }

    void ShowMicrophone()
    {
        BounceOffMasterGameMicrophoneSprite changeSprite =
            inputVolume > 0 ? BounceOffMasterGameMicrophoneSprite.Speak : BounceOffMasterGameMicrophoneSprite.Normal;
        if (curSprite == changeSprite) return;
        curSprite = changeSprite;
        microPhoneImg.Sprite = curSprite == BounceOffMasterGameMicrophoneSprite.Speak ? microPhoneSpeakSpr : microPhoneNormalSpr;
    }

    void Answer()
    {
        bool isHeard = curAudioCalType == BounceOffMasterAudioCalType.Chord ? chordAudioIsRight : IsSamePitch(pickPitchFre, curPitchFre);
        if (!isHeard && !(AppConfig.isDebug && Keys.WentDown("a"))) return;
        OnSpawnBullets();
        ringing.Begin(groups[selectIndex].IsChord ? 0 : curPitchFre);
        if (++selectIndex < groups.Length) SetTuneOrChordEnable();
    }

    /// <summary>Tells the sound of the stroke that was answered last from a new one.</summary>
    sealed class Ringing
    {
        /// <summary>Reports of the ear, one in 16 ms, during which a stroke still grows.</summary>
        const int Growing = 6;
        const float Louder = 1.2f;
        float hertz, quietest;
        int reports;
        bool isOver = true;

        /// <param name="pitch">In hertz; 0 for a chord, in which any pitch may be heard.</param>
        public void Begin(float pitch) => (hertz, quietest, reports, isOver) = (pitch, float.MaxValue, 0, false);
        public void End() => isOver = true;

        /// <summary>A new stroke has another pitch, or is louder than what was left of the old one.</summary>
        public bool IsOver(float heard, float amplitude)
        {
            if (isOver) return true;
            if (++reports > Growing) quietest = MathF.Min(quietest, amplitude);
            bool isOther = hertz > 0 && heard > 0 && !IsSamePitch(heard, hertz);
            return isOver = isOther || amplitude > quietest * Louder;
        }
    }
}
