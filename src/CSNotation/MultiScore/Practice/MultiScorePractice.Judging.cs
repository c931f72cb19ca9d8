using com.quorble.Audio;
using com.quorble.BGT.structs;
using CSAppScripts;
using CSNotation;
using CSUtils;
using StageEngine;
using StgUtils;

namespace MultiScore;

// What is expected at each micro-beat, and what becomes of the ear's answers.
public sealed partial class MultiScorePractice
{
    /// <summary>Hertz by which a single note may be off while the practice waits for it.</summary>
    const float PitchTolerance = 7;
    /// <summary>Seconds by which awaited notes may be played before the judge line reaches them.</summary>
    const float Early = 0.25f;
    const float MostSecondsAtEnd = 0.6f;

    readonly StripEar ear = new();
    /// <summary>What the practice stands still for.</summary>
    AudioEvent? _curTuneAudioEvent;
    int[] lastSoundArr;
    int tuneOKTimes;
    /// <summary>Where the clock stood when the practice began to wait.</summary>
    float waitedAt;
    bool isWaitPaused;
    /// <summary>The micro-beat whose notes the ear listens for before they are due; else -1.</summary>
    int listensAheadFor = -1;
    /// <summary>The micro-beat that the ear was last asked for and has not answered; else -1.</summary>
    int unanswered = -1;
    float secondsAtEnd;

    /// <summary>Of the last beat that had to be played.</summary>
    public int[] LastPitchArr { get; private set; }
    public bool IsWaiting => _curTuneAudioEvent != null;

    TrackInfor MainRow => msLayer.trackInforList[0];

    // The ear

    void initAudioProcess()
    {
        ear.Open(APMode.APMode_Flow | APMode.APMode_Tune | APMode.APMode_Chord | APMode.APMode_RecordVolume, audioCallBack);
        AudioProcess.enableChordCal(0);
        AudioProcess.enableTuneCal(0);
        startAudioProcess();
    }

    void startAudioProcess()
    {
        StripEar.Listen(audioCallBack);
        AudioProcess.enableCal(1);
        TellEarOfBacking();
    }

    void TellEarOfBacking() => StripSound.TellEar(Sound.IsBackingOn, Sound.IsBackingOn || !PlatformUtil.isAndroid());

    public void stopAudioProcess()
    {
        if (PlatformUtil.isIOS()) ear.Release();
    }

    void startChordProcess()
    {
        AudioProcess.audioCallBackWith(new ChordToneCallBackDelegate(chordToneCallBack), APCallbackType.APCallbackType_Chord);
        AudioProcess.startChordTune();
        AudioProcess.enableChordCal(0);
        AudioProcess.enableCal(0);
        if (!msLayer.HasScore) return;
        TrackRender main = msLayer.getTrackRender(MainRow.trackIndex);
        AudioProcess.setChordInfor(Array.ConvertAll(main.tuneArr, pitch => (int)pitch), main._adKey, 0);
    }

    void setChordInfor(int[] soundArr)
    {
        // A score counts its strings from 1, the chord analyser from 0.
        AudioProcess.setChordFreArr([.. soundArr.Select((value, i) => i % 2 == 0 ? value - 1 : value)], false);
        AudioProcess.enableChordCal(1);
        AudioProcess.enableCal(1);
    }

    public void startTuneProcess()
    {
        AudioProcess.audioCallBackWith(new TuneCallBackDelegate(tuneCallBack), APCallbackType.APCallbackType_Tune);
        AudioProcess.enableTuneCal(1);
    }

    public void stopTuneProcess() => AudioProcess.enableTuneCal(0);

    // Expecting

    bool IsPlayedHand(int track) => msLayer.CurHandMode switch
    {
        HandMode.RightHand => track == MainRow.trackIndex,
        HandMode.LeftHand => msLayer.trackInforList is [_, var second, ..] && track == second.trackIndex,
        _ => true,
    };

    /// <summary>The beats of a micro-beat, rests included, that stand in a row of notes and belong to the chosen hands.</summary>
    IEnumerable<(int Track, int Voice, int Beat)> BeatsAt(int microBeat)
    {
        int count = msLayer.getBeatIndexWithMicroBeatIndex(microBeat, out int[] tracks, out int[] voices, out int[] beats);
        for (int i = 0; i < count; i++)
        {
            int track = tracks[i];
            if (IsPlayedHand(track) && msLayer.trackInforList.Exists(row => row.trackIndex == track && row.HasBeats))
                yield return (track, voices[i], beats[i]);
        }
    }

    BeatRender RenderOf((int Track, int Voice, int Beat) at, int microBeat) => at.Voice == 0
        ? msLayer.getBeatRender(at.Track, at.Beat)
        : msLayer.getVoiceBeatRender(at.Track, msLayer.MeasureOf(microBeat), at.Voice - 1, at.Beat);

    /// <summary>The beats in which something is struck: no rests, and none that only hold on what sounds.</summary>
    List<(int Track, int Voice, int Beat)> StruckAt(int microBeat) =>
        [.. BeatsAt(microBeat).Where(at => IsStruck(RenderOf(at, microBeat)))];

    /// <summary>On drums a cross is a stroke like any other.</summary>
    bool IsStruck(in BeatRender beat) =>
        beat.isEmpty == 0 && !Stroke.IsHeld(beat) && (MainRow.trackType == TrackType.JazzDrum || !Stroke.IsMuted(beat));

    /// <summary>What of those beats can be heard.</summary>
    List<BeatRender> SoundingOf(List<(int Track, int Voice, int Beat)> struck, int microBeat) => struck.ConvertAll(at =>
        MainRow.trackType == TrackType.JazzDrum ? RenderOf(at, microBeat) : StripEar.WithoutMuted(RenderOf(at, microBeat)));

    /// <summary>The moments in which nothing is struck, but notes of this one are held on: they share its result.</summary>
    IEnumerable<int> HeldFrom(int microBeat)
    {
        HashSet<(int, int)> held = [.. StruckAt(microBeat).Select(at => (at.Track, at.Voice))];
        for (int next = microBeat + 1; next < msLayer.MicroBeatCount && held.Count > 0; next++)
        {
            var beats = BeatsAt(next).ToList();
            foreach (var at in beats)
                if (!Stroke.IsHeld(RenderOf(at, next))) held.Remove((at.Track, at.Voice));
            var sounding = beats.FindAll(at => RenderOf(at, next).isEmpty == 0);
            if (sounding.Count > 0 && StruckAt(next).Count == 0 && held.Contains((sounding[0].Track, sounding[0].Voice))) yield return next;
        }
    }

    void ExpectBeat(int microBeat)
    {
        if (_curPlayMode == PlayMode.Listen) return;
        var sounding = StruckAt(microBeat);
        if (sounding.Count == 0)
        {
            if (_curPlayMode != PlayMode.PlayWait) return;
            (_curTuneAudioEvent, tuneOKTimes) = (null, 0);
            onGameGoOnDelegate?.Invoke();
            return;
        }

        StripMoment moment = StripMoment.Of(microBeat, SoundingOf(sounding, microBeat));
        bool isPlucked = MainRow.trackType == TrackType.GuitarTabs && sounding is [(var track, 0, >= 1)] && track == MainRow.trackIndex;
        FillEvent(moment, isPlucked ? sounding[0].Beat : -1);
        (lastSoundArr, LastPitchArr) = (moment.Sounds, moment.Pitches);
        if (enableAudioProcess) HandToEar();
        onBeatCollisionDelegate?.Invoke(ear.Event, moment.Pitches);
    }

    /// <param name="pluckedBeat">The beat of a tablature into which earlier strings may still ring; else -1.</param>
    void FillEvent(in StripMoment moment, int pluckedBeat)
    {
        TrackRender main = msLayer.getTrackRender(MainRow.trackIndex);
        if (pluckedBeat >= 1)
        {
            ear.ExpectStrings(main, pluckedBeat);
            ear.Event.beatIndex = moment.Key;
        }
        else
        {
            ear.Expect(moment, main);
            ear.Event.sfft_enableDetectEndPoint = 1;
        }
        ear.Event.sfft_isBeforeSame = lastSoundArr != null && AudioProcess.isSameBeatSound(moment.Sounds, lastSoundArr) ? 1 : 0;
    }

    void HandToEar()
    {
        _curTuneAudioEvent = null;
        if (_curPlayMode is PlayMode.Play or PlayMode.Section)
        {
            unanswered = ear.Event.beatIndex;
            if (MainRow.trackType == TrackType.MusicalNotation) ear.SendForAll(msLayer.getTrackRender(MainRow.trackIndex));
            else ear.Send();
        }
        if (_curPlayMode != PlayMode.PlayWait) return;
        _curTuneAudioEvent = ear.Event;
        (waitedAt, isWaitPaused) = (msLayer.CurPlayTime, false);
        bool listensAlready = listensAheadFor == ear.Event.beatIndex;
        msLayer.Wait();
        if (!listensAlready) setChordInfor(ear.Event.soundArr);
    }

    /// <summary>The ear only takes what is struck after it was asked, so it is asked a little before the beat.</summary>
    void ListenAhead()
    {
        int next = msLayer.CurMicroBeatIndex;
        if (_curPlayMode != PlayMode.PlayWait || next == listensAheadFor || next >= msLayer.MicroBeatCount) return;
        if (msLayer._offsetTimeWithMicroBeatIndex(next) - msLayer.CurPlayTime > Early) return;
        var struck = StruckAt(next);
        if (struck.Count > 0) setChordInfor(StripMoment.Of(next, SoundingOf(struck, next)).Sounds);
        listensAheadFor = next;
    }

    /// <summary>Once a finger has chosen another place, the notes of that one are awaited.</summary>
    void LeaveAwaitedBeat()
    {
        (_curTuneAudioEvent, tuneOKTimes) = (null, 0);
        if (!isWaitPaused) msLayer.GoOn();
    }

    // Answers, all on the main thread

    /// <summary>That a note was missed is only known when it is over, and the last one must count too.</summary>
    bool AwaitsLastAnswer()
    {
        if (unanswered < 0 || secondsAtEnd > MostSecondsAtEnd) return false;
        if (secondsAtEnd == 0) Sound.Stop();
        secondsAtEnd += Time.Delta;
        return true;
    }

    static void Answer(Action<MultiScorePractice> take)
    {
        if (msPractice == null || !msPractice.msLayer.IsRunning) return;
        try { take(msPractice); }
        catch (Exception fault) { CLog.Ex("错误", fault); }
    }

    public static void audioCallBack(int status, int microBeatIndex, int isExistEndPoint,
        int offsetTime, int packageLength, int collisionIndex) =>
        Answer(practice =>
        {
            int heard = AudioProcess.getNewStatus(status, offsetTime);
            if (practice.ear.IsFinal(microBeatIndex, heard)) practice.TakeResult(heard, microBeatIndex, offsetTime);
        });

    public static void chordToneCallBack(IntPtr toneDataPtr, int length)
    {
        if (AudioProcess.convertToneDataArr(toneDataPtr, length) is not [var tone, ..]) return;
        chordCallBack(tone.chord_statusArr, tone.chord_freArr, tone.chord_status, tone.chord_length, tone.chord_validStatus);
    }

    public static void chordCallBack(int[] statusArr, float[] freArr, int status, int length, int validStatus) =>
        Answer(practice => practice.TakeChord(status == 1 && validStatus == 0, freArr?.Length ?? 0));

    public static void tuneCallBack(float fre, float amp) => Answer(practice =>
    {
        if (practice._curTuneAudioEvent?.sfft_referFreArr.Any(wanted => MathF.Abs(wanted - fre) < PitchTolerance) == true)
            practice.Confirm();
    });

    /// <summary>A single note is heard by chance more easily than a chord, so it must be heard twice.</summary>
    void TakeChord(bool isRight, int noteCount)
    {
        if (!IsWaiting) return;
        tuneOKTimes = isRight ? tuneOKTimes + 1 : 0;
        if (tuneOKTimes >= (noteCount > 1 ? 1 : 2)) Confirm();
    }

    void Confirm()
    {
        TakeResult(BeatVerdict.OnTime, _curTuneAudioEvent.Value.beatIndex, 0);
        tuneOKTimes = 0;
        msLayer.GoOn();
    }

    void TakeResult(int status, int microBeat, int offsetTime)
    {
        if (!msLayer.HasScore) return;
        if (microBeat == unanswered) unanswered = -1;
        Mark(status, microBeat, offsetTime);
        foreach (int held in HeldFrom(microBeat)) Mark(status, held, offsetTime);
    }

    void Mark(int status, int microBeat, int offsetTime)
    {
        onAudioCallbackDelegate?.Invoke(microBeat, status);
        score.Add(status);
        foreach ((int track, int voice, int beat) in BeatsAt(microBeat))
        {
            playResultDict[KeyOf(track, msLayer.MeasureOf(microBeat), voice, beat)] = new PlayResult(status, offsetTime);
            if (_curPlayMode != PlayMode.Play)
                msLayer.changeBeatNodeColor(status, track, voice, beat, microBeat, true, msLayer.LineOf(microBeat), false);
        }
    }

    string KeyOf(int track, int measure, int voice, int beat) =>
        voice == 0 ? $"{track}-{beat}" : $"{msLayer._lineIndexWithMeasureIndex(measure)}-{track}-{measure}-{voice}-{beat}";

    void ShowResult(string key, SceneObject node)
    {
        bool isShown = _curPlayMode != PlayMode.Play || _showPlayResultMode;
        if (isShown && playResultDict.TryGetValue(key, out PlayResult result))
            msLayer.changeBeatNodeObjColor(node, result.status, _showPlayResultMode);
    }
}
