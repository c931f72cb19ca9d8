using com.quorble.Audio;
using com.quorble.common;
using CSAppScripts;
using CSNotation;

namespace CSGames;

// A single note is known by its pitch, several by the chord that they make.
public sealed partial class BounceField
{
    /// <summary>Hertz.</summary>
    const float baseOffsetFre = 6;
    const int ChordReportsNeeded = 2;
    const APMode Hearing =
        APMode.APMode_Tune | APMode.APMode_Chord | APMode.APMode_RhythmModeFlow | APMode.APMode_RecordVolume | APMode.APMode_RecordStream;

    [TemplateField] Image microPhoneImg;
    [TemplateField] Sprite microPhoneNormalSpr, microPhoneSpeakSpr;

    byte[] tuneArr;
    BounceOffMasterAudioCalType curAudioCalType;
    BounceOffMasterGameMicrophoneSprite curSprite;
    float curPitchFre, pickPitchFre, inputVolume;
    int setTuneIndex, chordRightCount;
    bool isInCourse = true, bulletSpawnFlag, chordAudioIsRight;

    void OpenEar()
    {
        if (!isInCourse && !StripEar.Exists)
        {
            SharedEngine.Ear.Claim(this);
            AudioProcess.resetAudioSession(12);
            AudioProcess.create(32000, Hearing);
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
        if (selectIndex >= beatDataList.Count) return;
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
        bool isChord = beatDataList[selectIndex].length > 1;
        curAudioCalType = isChord ? BounceOffMasterAudioCalType.Chord : BounceOffMasterAudioCalType.Tune;
        if (isChord)
        {
            AudioProcess.audioCallBackWith(new ChordToneCallBackDelegate(OnChord), APCallbackType.APCallbackType_Chord);
            AudioProcess.startChordTune();
            AudioProcess.setChordInfor([.. tuneArr.Select(pitch => (int)pitch)], 0, 0);
        }
        else
        {
            AudioProcess.audioCallBackWith(new TuneCallBackDelegate((fre, _) => pickPitchFre = fre), APCallbackType.APCallbackType_Tune);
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
        VandrelBeatData beat = beatDataList[selectIndex];
        if (curAudioCalType == BounceOffMasterAudioCalType.Tune)
        {
            OnTuneConverSoundToPitchFre(beat.pitchArr[0]);
            return;
        }
        // The score counts its strings from 1, the ear from 0.
        AudioProcess.setChordFreArr([.. beat.soundArr.Select((value, i) => i % 2 == 0 ? value - 1 : value)], true);
        AudioProcess.enableChordCal(1);
        AudioProcess.enableCal(1);
    }

    /// <summary>The pitch that is to be heard next.</summary>
    public void OnTuneConverSoundToPitchFre(int pitch) => curPitchFre = SoundUtil.convertPitchToFre(pitch);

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
        if (!bulletSpawnFlag) return;
        bool isChord = curAudioCalType == BounceOffMasterAudioCalType.Chord;
        if (AppConfig.isDebug && Keys.WentDown("a")) Fire(1);
        else if (isChord ? chordAudioIsRight : MathF.Abs(curPitchFre - pickPitchFre) < baseOffsetFre) Fire(isChord ? 2 : 1);
    }

    void Fire(float secondsToRearm)
    {
        OnSpawnBullets();
        (bulletSpawnFlag, pickPitchFre) = (false, 0);
        if (++selectIndex < beatDataList.Count) SetTuneOrChordEnable();
        After(secondsToRearm, Rearm);
    }

    /// <summary>What was heard meanwhile must not answer the next beat.</summary>
    void Rearm() => (bulletSpawnFlag, chordAudioIsRight, pickPitchFre) = (true, false, 0);
}
