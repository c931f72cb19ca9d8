using com.quorble.Audio;
using com.quorble.BGT.structs;
using com.quorble.common;

namespace CSAppScripts;

/// <summary>Tells the ear which beats it must hear, and remembers which beats each answer is about.</summary>
public sealed class StripEar
{
    /// <summary>The beats of both tracks by the key of their moment; -1 where a track has none.</summary>
    readonly Dictionary<int, (int Upper, int Lower)> beatIndexMap = [];
    /// <summary>The answers that are still to come about each moment that was asked for in several octaves.</summary>
    readonly Dictionary<int, int> octavesLeft = [];
    bool isFirst = true, detectedLastEnd;

    /// <summary>The record that was filled last.</summary>
    public AudioEvent Event;

    public static bool Exists => AudioProcess.AudioPtr != 0;

    /// <summary>Opens the microphone; an ear that exists is shared.</summary>
    public void Open(APMode mode, CallBackDelegate answer)
    {
        AudioProcess.resetAudioSession(12);
        SharedEngine.OpenEar(this, mode);
        AudioProcess.audioInit();
        Listen(answer);
        AudioProcess.start();
        AudioProcess.debugFree(1);
    }

    /// <summary>The answers come here from now on, on the main thread.</summary>
    public static void Listen(CallBackDelegate answer) => AudioProcess.audioCallBackWith(answer, APCallbackType.APCallbackType_Flow);

    /// <summary>The ear is freed when its last user lets go.</summary>
    public void Release() => SharedEngine.Ear.Release(this);

    public void Send()
    {
        // The same moment may have been asked for in several octaves before, when one hand played.
        octavesLeft.Remove(Event.beatIndex);
        if (Exists) AudioProcess.audioDispatch(Event);
    }

    /// <summary>
    /// Sends an event of pitches for a staff that any instrument may play. A tune for the guitar sounds as written on all others, and an
    /// octave lower on the guitar itself; recorders and melodicas sound an octave above what is written, and most organ sounds an octave
    /// below the key. All are right. Only chords need their own octave.
    /// </summary>
    public void SendForAll(in TrackRender track)
    {
        if (Event.sfft_referFreArr is { Length: 1 }) SendInOctaves(2, 0.5f);
        else if (track.IsWrittenHigher) SendInOctaves(2);
        else Send();
    }

    /// <summary>Sends an event for who sings: men do so an octave below what is written.</summary>
    public void SendForVoice() => SendInOctaves(0.5f);

    /// <param name="times">What the pitches are multiplied by for each octave besides their own.</param>
    void SendInOctaves(params ReadOnlySpan<float> times)
    {
        Send();
        if (!Exists) return;
        octavesLeft[Event.beatIndex] = 1 + times.Length;
        foreach (float factor in times)
        {
            // By pitch: the strings would say how the guitar sounds.
            float[] tones = Array.ConvertAll(Event.sfft_referFreArr, tone => factor * tone);
            AudioProcess.audioDispatch(Event with { _adKey = 0, sfft_referFreArr = tones });
        }
    }

    /// <summary>False for an answer that says nothing: another octave may still be heard, or was.</summary>
    public bool IsFinal(int key, int status)
    {
        if (!octavesLeft.TryGetValue(key, out int left)) return true;
        // Else another octave would take the next note for its own.
        if (status > 0) AudioProcess.forget(key);
        octavesLeft[key] = status > 0 ? 0 : left - 1;
        return left == 1 || left > 1 && status > 0;
    }

    // Moments of two tracks

    /// <summary>Joins the sounding beats of one frame, 0 the upper track's and 1 the lower one's, and keeps them under a key.</summary>
    public StripMoment Join(int key, Dictionary<int, BeatRender> beats)
    {
        bool hasUpper = beats.TryGetValue(0, out BeatRender upper), hasLower = beats.TryGetValue(1, out BeatRender lower);
        beatIndexMap[key] = (hasUpper ? upper.beatRenderIndex : -1, hasLower ? lower.beatRenderIndex : -1);
        return StripMoment.Of(key, hasUpper && hasLower ? [upper, lower] : [hasUpper ? upper : lower]);
    }

    public bool TryGetBeats(int key, out (int Upper, int Lower) beats) => beatIndexMap.TryGetValue(key, out beats);

    /// <summary>Forgets the keys, and what the ear still waits for: no answer about the run before counts in this one.</summary>
    /// <param name="marksFirst">The event that comes next is marked as the first.</param>
    public void BeginRun(bool marksFirst = true)
    {
        beatIndexMap.Clear();
        octavesLeft.Clear();
        (isFirst, detectedLastEnd) = (isFirst || marksFirst, false);
        VoiceMeter.BeginRun();
    }

    /// <summary>The event that comes next is marked as the first, in the same run.</summary>
    public void MarkNext() => isFirst = true;

    // Expected events

    /// <summary>What every event has; the frequencies stay as they were.</summary>
    public void Fill(in StripMoment moment, in TrackRender track)
    {
        Event.timeStamp = AudioProcess.getTimeStamp();
        (Event.beatIndex, Event.duration, Event.soundArr) = (moment.Key, moment.Duration, moment.Sounds);
        (Event._tuneArr, Event._adKey) = (track.tuneArr, track._adKey);
    }

    /// <summary>An event of the moment's pitches, as keys, bells and drums have them.</summary>
    public void Expect(in StripMoment moment, in TrackRender track) =>
        Expect(moment, track, AudioProcess.convertPitchArrToFreArr(moment.Pitches));

    public void Expect(in StripMoment moment, in TrackRender track, float[] frequencies)
    {
        Fill(moment, track);
        (Event.sfftFlag, Event.sfft_isFirst) = (1, isFirst ? 1 : 0);
        (Event.sfft_referFreArr, Event.sfft_tieFreArr, Event.sfft_validFreArr) = (frequencies, null, []);
        (Event.sfft_isBeforeSame, Event.sfft_enableDetectEndPoint) = (0, 0);
        isFirst = false;
    }

    /// <summary>An event of a plucked beat: its strings, those that still ring, and the open ones that may sound along.</summary>
    public void ExpectStrings(in TrackRender track, int beatIndex)
    {
        ref BeatRender beat = ref track.beatRenderArr[beatIndex];
        StripMoment moment = StripMoment.Of(WithoutMuted(beat));
        float[] own = AudioProcess.convertSoundArrToFreArr(track.tuneArr, moment.Sounds, 0);
        float[] ringing = AudioProcess.convertSoundArrToFreArr(track.tuneArr, RingingStrings(track, beatIndex), 0);
        Expect(moment, track, own);
        Event.sfft_tieFreArr = ringing;
        Event.sfft_validFreArr = AudioProcess.validFreArr(track.tuneArr, moment.Sounds, track.stringNum, 0, own, ringing);

        bool isRepeated = beatIndex > 0 && AudioProcess.isSameBeatSound(beat.soundArr, track.beatRenderArr[beatIndex - 1].soundArr);
        // Quick strums of one chord run into each other, so only every second one must have an attack of its own.
        detectedLastEnd = !(isRepeated && detectedLastEnd && IsQuickStrum(beat) && IsQuickStrum(track.beatRenderArr[beatIndex - 1]));
        (Event.sfft_isBeforeSame, Event.sfft_enableDetectEndPoint) = (isRepeated ? 1 : 0, detectedLastEnd ? 1 : 0);
    }

    /// <summary>A chord that is strummed as a whole, without a score.</summary>
    /// <param name="frets">From the first string on; below 0 for one that is silent.</param>
    public static AudioEvent ChordEvent(int index, float duration, IReadOnlyList<int> frets, byte[] tuning, int capo)
    {
        int strings = Math.Min(frets.Count, tuning.Length);
        int[] sounds = [.. Enumerable.Range(0, strings).Where(s => frets[s] >= 0).SelectMany(s => new[] { s + 1, frets[s] })];
        var expected = new AudioEvent
        {
            timeStamp = AudioProcess.getTimeStamp(),
            duration = duration,
            soundArr = sounds,
            beatIndex = index,
            _tuneArr = tuning,
        };
        if (!ApplicationData.Instance.sfftFlag) return expected;
        (expected.sfftFlag, expected.sfft_enableDetectEndPoint) = (1, 1);
        (expected.sfft_referFreArr, expected.sfft_tieFreArr) = (AudioProcess.convertSoundArrToFreArr(tuning, sounds, capo), []);
        expected.sfft_validFreArr = AudioProcess.validFreArr(tuning, sounds, strings, capo, expected.sfft_referFreArr, []);
        return expected;
    }

    /// <summary>The strings that ring. Where all are muted, they are asked for as if they did.</summary>
    public static BeatRender WithoutMuted(BeatRender beat)
    {
        if (beat._isDead != 1 || Stroke.IsMuted(beat)) return beat;
        NoteRender[] notes = beat.noteRenderArr;
        beat.soundArr = [.. beat.soundArr.Where((_, i) => notes[i / 2].isDead != 1)];
        beat.pitchArr = [.. beat.pitchArr.Where((_, i) => notes[i].isDead != 1)];
        beat.noteRenderArr = Array.FindAll(notes, note => note.isDead != 1);
        return beat;
    }

    static bool IsQuickStrum(in BeatRender beat) => beat.beatTime < 0.2f && (beat.upStroke != 0 || beat.downStroke != 0);

    /// <summary>Pairs of string and fret that were played shortly before a beat, on strings that it does not strike.</summary>
    public static int[] RingingStrings(in TrackRender track, int beatIndex)
    {
        ref BeatRender beat = ref track.beatRenderArr[beatIndex];
        int[] struck = Stroke.StruckOf(beat, beat.soundArr, 2);
        var frets = new SortedDictionary<int, int>();
        for (int n = 0; n + 1 < beat.soundArr.Length; n += 2) frets.TryAdd(beat.soundArr[n], beat.soundArr[n + 1]);
        for (int i = beatIndex - 1; i >= 1; i--)
        {
            ref BeatRender earlier = ref track.beatRenderArr[i];
            if (earlier.isEmpty == 1 || AudioProcess.isSameBeatSound(beat.soundArr, earlier.soundArr)) continue;
            float since = beat.beatOffsetTime - earlier.beatOffsetTime;
            bool isNear = beat.beatTime > 0.25f ? since < 0.75f : since - earlier.beatTime < 1 - beat.beatTime;
            if (!isNear) break;
            for (int n = 0; n + 1 < earlier.soundArr.Length; n += 2) frets.TryAdd(earlier.soundArr[n], earlier.soundArr[n + 1]);
        }
        for (int n = 0; n + 1 < struck.Length; n += 2) frets.Remove(struck[n]);
        return [.. frets.SelectMany(pair => new[] { pair.Key, pair.Value })];
    }

    /// <summary>A beat that only holds on to the one before has that one's result, once there is one.</summary>
    public static bool TryGetTiedResult(in TrackRender track, int beatIndex, Dictionary<int, int> results, out int status)
    {
        status = 0;
        return Stroke.IsTied(track, beatIndex) && results.TryGetValue(beatIndex - 1, out status);
    }

    /// <summary>
    /// Keeps the answer to a beat and returns what counts.
    /// A held beat may have been asked for before the answer to the one that it holds came.
    /// </summary>
    public static int Keep(in TrackRender track, int beatIndex, Dictionary<int, int> results, int status) =>
        results[beatIndex] = TryGetTiedResult(track, beatIndex, results, out int held) ? held : status;
}
