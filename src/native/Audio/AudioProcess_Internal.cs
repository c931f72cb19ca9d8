/*
 * Gives callers number handles for audio engines and latency tests, and passes calls on to the
 * object behind the handle. Both kinds live in one dictionary from their creation until
 * audioProcess_free removes and disposes them. Settings go to the engine or its analyser; results
 * return through the handlers that audioProcess_audioCallBackWith connects, chord readings as
 * unmanaged records. audioProcess_setChordInfor has to come before audioProcess_setChordFreArr,
 * which computes the chord from the tuning, capo and key it stored.
 */
using System.Collections.Concurrent;
using System.Runtime.InteropServices;
using com.quorble.common;
using MusicEngine.Analysis;
using MusicEngine.Audio;
using StageEngine;

namespace com.quorble.Audio;

/// <summary>The entry points of the audio component. Calls with a null handle, or that of another kind of object, have no effect.</summary>
static unsafe class AudioProcess_Internal
{
    [StructLayout(LayoutKind.Sequential)]
    public struct ToneData
    {
        public float fre, fre1, freAmp, correctFre, power;
        /// <summary>
        /// Both arrays have chord_length entries and lie right behind the record in the same block,
        /// so they are freed with it.
        /// </summary>
        public int* chord_statusArr;
        public float* chord_freArr;
        public int chord_status, chord_length, chord_validStatus;
    }

    /// <summary>An engine with the settings that only matter at this border.</summary>
    sealed class Host(AudioEngine engine) : IDisposable
    {
        public readonly AudioEngine Engine = engine;
        /// <summary>
        /// Pitches of the open strings, the first at index 0. Empty until
        /// audioProcess_setChordInfor fills it.
        /// </summary>
        public int[] Tuning = [];
        public int Capo, Key;
        public IntPtr ChordTones;
        public RecordStreamCallBack StreamReceiver;

        /// <summary>Hands the samples over on the main thread as 16-bit numbers, valid for the length of that call.</summary>
        public void Stream(float[] samples)
        {
            // Clamps before the cast, as 1.0 would give 32768, one more than a short holds; 0.5
            // gives 16384. The result is a new array, so the posted action does not depend on the
            // samples.
            short[] block = Array.ConvertAll(samples, sample => (short)Math.Clamp(sample * 32768, short.MinValue, short.MaxValue));
            AudioSystem.Post(() =>
            {
                // Asked when the action runs, not when it is posted: streaming may have ended or
                // the host been disposed in between.
                if (Engine.Streamed == null) return;
                fixed (short* first = block) StreamReceiver?.Invoke((IntPtr)first, block.Length);
            });
        }

        public void Dispose()
        {
            // Comes first, so blocks still waiting for the main thread are dropped by the test in
            // Stream.
            Engine.Streamed = null;
            Engine.Dispose();
            Marshal.FreeHGlobal(ChordTones);
        }
    }

    // Recordings are started from other threads.
    static readonly ConcurrentDictionary<IntPtr, object> objects = [];
    /// <summary>
    /// Raised before use, so the first handle is 1 and 0 stays free to mean no object.
    /// </summary>
    static long lastHandle;

    static IntPtr Keep(object thing)
    {
        var handle = (IntPtr)(++lastHandle);
        objects[handle] = thing;
        return handle;
    }

    /// <summary>
    /// An unknown handle gives null, and so does a latency test, through the cast. The callers'
    /// tests turn that null into no effect.
    /// </summary>
    static Host Find(IntPtr h) => objects.GetValueOrDefault(h) as Host;
    static Analyser Ear(IntPtr h) => Find(h)?.Engine.Analyser;
    public static AudioEngine Engine(IntPtr h) => Find(h)?.Engine;

    public static IntPtr audioProcess_new(int rate, int mode) =>
        Keep(new Host(
            new AudioEngine
            {
                Failed = text => AudioSystem.Post(() => Platform.Log(LogKind.Error, AudioProcess.Prefix + text)),
            }));

    /// <summary>
    /// Decibels become a linear amplitude: 0 gives 1, -20 gives 0.1, -40 gives 0.01.
    /// </summary>
    public static void setFilterDB(IntPtr h, float decibels) { if (Ear(h) is { } ear) ear.Gate = MathF.Pow(10, decibels / 20); }

    public static void audioProcess_setAudioDelay(IntPtr h, float seconds) { if (Find(h) is { } host) host.Engine.MeasuredDelay = seconds; }

    public static void audioProcess_start(IntPtr h) => Find(h)?.Engine.Start();
    public static void audioProcess_pause(IntPtr h) => Find(h)?.Engine.Pause();

    /// <summary>Ends an engine or a latency test, whichever has this handle.</summary>
    public static void audioProcess_free(IntPtr h)
    {
        // TryRemove gives the object to one caller, so freeing a handle twice disposes once. What
        // goes into Keep must be disposable, or this cast throws.
        if (objects.TryRemove(h, out object ended)) ((IDisposable)ended).Dispose();
    }

    public static IntPtr audioProcess_createAudioDelayTest(string path)
    {
        try { return Keep(new LatencyTest(path)); }
        catch (Exception e) when (e is IOException or InvalidDataException or UnauthorizedAccessException)
        {
            Platform.Log(LogKind.Error, $"{AudioProcess.Prefix}The latency test can't play {path}: {e.Message}");
            return 0;
        }
    }

    public static LatencyTest DelayTest(IntPtr h) => objects.GetValueOrDefault(h) as LatencyTest;
    public static void audioProcess_startAudioDelayTest(IntPtr h) => DelayTest(h)?.Start();

    public static void audioProcess_destroyAudioDelayTest(IntPtr h) => audioProcess_free(h);

    /// <summary>
    /// The type number and the delegate's own type must fit together. Other pairs change nothing,
    /// and neither does null, so a handler can be replaced here but not removed. A latency test
    /// goes by the delegate's type alone.
    /// </summary>
    public static void audioProcess_audioCallBackWith(IntPtr h, Delegate handler, int type)
    {
        if (objects.GetValueOrDefault(h) is LatencyTest test && handler is AudioDelayCallbackDelegate delay)
            test.Measured = seconds => delay(seconds);
        if (Ear(h) is not { } ear) return;
        switch ((APCallbackType)type, handler)
        {
            case (APCallbackType.APCallbackType_Flow, CallBackDelegate flow):
                // Some receivers paint other values than these two as wrong notes.
                ear.EventJudged = j => flow(j.Heard ? BeatVerdict.Heard : BeatVerdict.Missed, j.Beat, 0, j.Offset, 0, 0);
                break;
            case (APCallbackType.APCallbackType_RecordStream, RecordStreamCallBack stream): Find(h).StreamReceiver = stream; break;
            case (APCallbackType.APCallbackType_Tune, TuneCallBackDelegate tune):
                ear.PitchRead = (hertz, amplitude) => tune(hertz, amplitude);
                break;
            case (APCallbackType.APCallbackType_Chord, ChordToneCallBackDelegate chord):
                ear.ChordRead = reading => chord(Write(reading), 1);
                break;
        }
    }

    public static void audioProcess_setRecordVolumeCallBack(IntPtr h, RecordVolumeDelegate handler)
    {
        // Null removes the handler, unlike in audioProcess_audioCallBackWith.
        if (Ear(h) is { } ear) ear.LevelMeasured = handler == null ? null : level => handler(level);
    }

    public static void audioProcess_enableCal(IntPtr h, int flag)
    {
        if (Ear(h) is not { } ear) return;
        // Cleared before the events are forgotten, so that audioProcess_audioDispatch adds none
        // afterwards.
        ear.JudgesEvents = flag != 0;
        if (flag == 0) ear.ForgetEvents();
    }

    public static void audioProcess_beginRun(IntPtr h) => Ear(h)?.BeginRun();
    public static void audioProcess_forget(IntPtr h, int beat) => Ear(h)?.Forget(beat);
    public static void audioProcess_ask(IntPtr h) => Ear(h)?.Ask();
    public static bool audioProcess_isDeaf(IntPtr h) => Ear(h) is { IsDeaf: true };
    public static bool audioProcess_isFaint(IntPtr h) => Ear(h) is { IsFaint: true };

    public static void audioProcess_enableTuneCal(IntPtr h, int flag) { if (Ear(h) is { } ear) ear.ReadsPitch = flag != 0; }
    public static void audioProcess_enableChordCal(IntPtr h, int flag) { if (Ear(h) is { } ear) ear.MatchesChord = flag != 0; }
    public static void audioProcess_enableRecordVolumeCal(IntPtr h, int flag) { if (Ear(h) is { } ear) ear.MetersLevel = flag != 0; }
    public static void audioProcess_enableRecordStreamCal(IntPtr h, int flag)
    {
        if (Find(h) is { } host) host.Engine.Streamed = flag != 0 ? host.Stream : null;
    }

    public static void audioProcess_startRecordVolume(IntPtr h) => audioProcess_enableRecordVolumeCal(h, 1);

    public static void audioProcess_enableES(IntPtr h, int flag) { if (Find(h) is { } host) host.Engine.SuppressesEcho = flag != 0; }
    public static void audioProcess_keepES(IntPtr h) => Find(h)?.Engine.KeepSuppressingEcho();

    public static void audioProcess_setRecognizeType(IntPtr h, int* type) { if (Ear(h) is { } ear) ear.Recognition = (Recognition)(*type); }

    public static void audioProcess_audioDispatch(IntPtr h, in AudioEvent e)
    {
        if (Ear(h) is { JudgesEvents: true } ear) ear.Expect(Expected(e));
    }

    /// <summary>
    /// Takes the expected tones either from strings, frets and capo or from the event's own
    /// frequencies, then brings the tied and allowed tones to the same height. Null arrays count as
    /// empty.
    /// </summary>
    static ExpectedEvent Expected(in AudioEvent e)
    {
        int[] sounds = e.soundArr ?? [];
        byte[] tuning = e._tuneArr ?? [];
        float[] given = e.sfft_referFreArr ?? [], tied = e.sfft_tieFreArr ?? [], allowed = e.sfft_validFreArr ?? [];
        // Where the open strings hold the whole chord, a child that presses none would pass.
        if (allowed.Length > 0 && IsInOpenStrings(tuning, sounds)) allowed = [];

        // With a capo the strings know the sounding pitch best; some screens give their frequencies without it.
        bool isFromStrings = sounds.Length > 1 && tuning.Length > 0 && (e.sfftFlag == 0 || given.Length == 0 || e._adKey != 0);
        float[] tones = isFromStrings ? AudioProcess.convertSoundArrToFreArr(tuning, sounds, e._adKey) : given;
        // A semitone is about 6 %, so a gap of more than 2 % points to a missing capo, not to
        // rounding. With _adKey 2, a given 440 Hz and a computed 493.9 Hz differ by 11 %, and the
        // other lists are raised by 2^(2/12), about 1.122.
        if (isFromStrings && given.Length > 0 && tones.Length > 0 && MathF.Abs(given[0] / tones[0] - 1) > 0.02f)
        {
            float up = MathF.Pow(2, e._adKey / 12f);
            tied = Array.ConvertAll(tied, f => f * up);
            allowed = Array.ConvertAll(allowed, f => f * up);
        }
        // Six numbers are three pairs, so only chords of three notes or more get this. Strings
        // count from 1 here, hence 4 for the fourth; the chord pairs in Beside count from 0 and
        // use 3.
        if (sounds.Length >= 6 && tuning is [69, 64, 60, 67]) allowed = [.. allowed, .. LowFourth(sounds, 4, e._adKey)];
        return new ExpectedEvent
        {
            Time = e.timeStamp / 1e6,
            Duration = e.duration,
            Beat = e.beatIndex,
            Tones = tones,
            Tied = tied,
            Allowed = allowed,
            MayGoOn = e.sfft_isBeforeSame != 0 && e.sfft_enableDetectEndPoint == 0,
        };
    }

    /// <summary>
    /// Octaves do not matter: pitch 72 fits an open 60, as 12 % 12 is 0, and so does 48 with -12.
    /// Without pitches All is true.
    /// </summary>
    static bool IsInOpenStrings(byte[] tuning, int[] sounds) =>
        SoundUtil.convertSoundArrToPitchArr(tuning, sounds, 0).All(pitch => tuning.Any(open => (pitch - open) % 12 == 0));

    public static ulong audioProcess_getTimeStamp() => (ulong)AudioSystem.Micros;

    public static void audioProcess_setChordInfor(IntPtr h, int* tuning, int count, int capo, int key)
    {
        if (Find(h) is { } host) (host.Tuning, host.Capo, host.Key) = (PtrConvert.convertIntArr((IntPtr)tuning, count) ?? [], capo, key);
    }

    /// <param name="alternatives">The ear does not take them: the open strings would pass for C.</param>
    /// <returns>One frequency for each pair, owned by the engine until the next call.</returns>
    public static float* audioProcess_setChordFreArr(IntPtr h, int* pairs, int count, int* alternatives, int alternativeCount)
    {
        if (Find(h) is not { } host) return null;
        int[] chord = PtrConvert.convertIntArr((IntPtr)pairs, count) ?? [];
        float[] tones = Tones(host, chord);
        host.Engine.Analyser.ExpectChord(tones, Beside(host, chord, tones));
        Marshal.FreeHGlobal(host.ChordTones);
        // unConvertArr has to allocate with AllocHGlobal, as FreeHGlobal ends the block.
        host.ChordTones = PtrConvert.unConvertArr(tones);
        return (float*)host.ChordTones;
    }

    /// <summary>
    /// Who strums over all strings also strikes those that the chord leaves out. What they have of its tones within a hand's reach is right.
    /// </summary>
    static float[] Beside(Host host, int[] chord, float[] tones)
    {
        if (tones.Length < 3) return [];
        // Even places hold the string numbers. With four strings, the pairs 0,3,1,0,2,0 leave
        // string 3.
        var leftOut = Enumerable.Range(0, host.Tuning.Length).Except(chord.Where((_, i) => i % 2 == 0));
        int[] places = [.. leftOut.SelectMany(s => Enumerable.Range(0, 5).SelectMany(fret => new[] { s, fret }))];
        float[] lower = host.Tuning is [69, 64, 60, 67] ? LowFourth(chord, 3, host.Capo + host.Key) : [];
        return [.. Tones(host, places).Where(tone => tones.Any(own => ChordCheck.HaveOneName(tone, own))), .. lower];
    }

    /// <summary>The tuner also offers a ukulele whose fourth string is an octave lower.</summary>
    /// <param name="fourth">That string's number in these pairs of string and fret.</param>
    static float[] LowFourth(int[] pairs, int fourth, int up) =>
        [.. pairs.Chunk(2).Where(pair => pair[0] == fourth).Select(pair => AudioProcess.getFreNew(55 + pair[1] + up))];

    /// <summary>
    /// Open pitch, fret, capo and key add up: a string tuned to 69 with fret 3, capo 2 and key 0
    /// gives pitch 74. An unknown string counts as 0, so there is still one tone for each pair, in
    /// order.
    /// </summary>
    static float[] Tones(Host host, int[] pairs)
    {
        var tones = new float[pairs.Length / 2];
        for (int i = 0; i < tones.Length; i++)
        {
            int open = pairs[2 * i] >= 0 && pairs[2 * i] < host.Tuning.Length ? host.Tuning[pairs[2 * i]] : 0;
            tones[i] = AudioProcess.getFreNew(open + pairs[2 * i + 1] + host.Capo + host.Key);
        }
        return tones;
    }

    // Receivers may read a record a frame or two after they were given it, even when the engine is gone by then.
    static readonly IntPtr[] written = new IntPtr[32];
    /// <summary>
    /// The slot that is written next. The ring is shared by all engines and has no lock, so Write
    /// must stay on one thread; a record lives until the 32nd write after it.
    /// </summary>
    static int next;

    static IntPtr Write(ChordReading reading)
    {
        // With 64-bit pointers the head is 56 bytes; three tones make 80, with the strengths at 56
        // and the frequencies at 68.
        int count = reading.Heard.Length, head = sizeof(ToneData);
        Marshal.FreeHGlobal(written[next]);
        IntPtr block = written[next] = Marshal.AllocHGlobal(head + count * 8);
        next = (next + 1) % written.Length;
        // The two flags run opposite ways: 1 in chord_status means right, 0 in chord_validStatus
        // means fresh.
        var tone = new ToneData
        {
            chord_statusArr = (int*)(block + head),
            chord_freArr = (float*)(block + head + count * 4),
            chord_length = count,
            chord_status = reading.IsRight ? 1 : 0,
            chord_validStatus = reading.IsFresh ? 0 : 1,
            fre = reading.Heard.FirstOrDefault(f => f > 0),
        };
        // Strengths may not be longer than Heard, whose length sizes both spans, or CopyTo throws.
        reading.Strengths.CopyTo(new Span<int>(tone.chord_statusArr, count));
        reading.Heard.CopyTo(new Span<float>(tone.chord_freArr, count));
        *(ToneData*)block = tone;
        return block;
    }

    static string VideoSound => Path.Combine(Platform.DataFolder ?? Path.GetTempPath(), "videoSound.wav");

    /// <summary>Begins a new sound file for a video, which waits until it is switched on.</summary>
    public static void audioProcess_resetWriteRecordFile(IntPtr h)
    {
        if (Find(h) is not { } host) return;
        host.Engine.Capture.Start(VideoSound);
        host.Engine.Capture.Pause();
    }

    public static void audioProcess_enableWriteRecordFile(IntPtr h, int flag)
    {
        if (Find(h) is not { } host) return;
        // Acts on the file that audioProcess_resetWriteRecordFile began, so that call comes first.
        if (flag != 0) host.Engine.Capture.Resume();
        else host.Engine.Capture.Pause();
    }
}
